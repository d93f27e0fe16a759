import type { PageMessenger } from '../../../shell/Shell'
import { bridgeChannels, type PageFacts } from './bridgeProtocol'

/** What only some operating systems know. Elsewhere the answers have no value. */
export const createOsUtil = (messenger: PageMessenger, { operatingSystem, homeFolder }: PageFacts) => ({
  /** The folder that the applications of one group share on a Mac. */
  groupContainerPath: (identifier: string) =>
    operatingSystem.platform === 'darwin'
      ? `${homeFolder}/Library/Group Containers/${identifier}`
      : undefined,
  /** Of a Windows program file, such as "27.0.2.1234". */
  fileVersion: (path: string): Promise<string | undefined> =>
    messenger.invoke(bridgeChannels.fileVersion, path),
})
