import { captionPaths } from '../../../../protocols/captionService'
import { http_service_default } from '../../../foundation/cloud/httpService'
import { auth_service_default } from '../../../foundation/cloud/signIn/authService'
import { Settings } from '../../../foundation/settings/Settings'

export interface HubConnectionConfig {
  readonly signalRHubUrl: string
  readonly sessionId: string
  readonly realtimeConfigurationId: string
  readonly accessToken: string
}

export const getHubConnectionConfig = async (): Promise<HubConnectionConfig> => ({
  accessToken: (await auth_service_default.getAccessToken()).token,
  sessionId: await getCaptionServiceSessionId(),
  signalRHubUrl: Settings.captionServiceRealtimeHubUrl,
  realtimeConfigurationId: Settings.captionServiceRealtimeConfigurationId,
})

async function getCaptionServiceSessionId(): Promise<string> {
  const answer = await http_service_default.getWithNvxAuthToken<string | Record<string, string | undefined>>(
    Settings.captionServiceBaseUrl + captionPaths.sessionId,
  )
  const id = typeof answer === 'string' ? answer : answer?.sessionId || answer?.SessionId || answer?.id
  if (!id) {
    throw new Error(
      `Caption service generateId did not return a valid session ID. Response: ${JSON.stringify(answer)}`,
    )
  }
  console.info(`Generated realtime transcription session ID: ${id}`)
  return id
}
