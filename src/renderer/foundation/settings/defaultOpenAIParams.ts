import { Settings } from './Settings'

/** What every request to a language model starts from. */
export const defaultOpenAIParams = {
  modelName: 'gpt-4.1-mini',
  apiVersion: '2025-01-01-preview',
  productName: 'Verbolo',
  temperature: 0,
  /** Follows the cloud environment. */
  get baseUrl() {
    return Settings.openAiBaseUrl
  },
}
