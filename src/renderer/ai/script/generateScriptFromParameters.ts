/*
 * Has the language model write a script and returns it as cleaned-up lines. The prompt is built
 * from the parameters and sent within the modal work, where the answer is also parsed and cleaned.
 * Expected failures travel as error results to one place, which decides between giving up,
 * explaining the content filter and offering a retry. What is thrown instead is caught at the top,
 * logged and reported.
 */
import { err, ok, Result } from 'neverthrow'
import { reportErrorAsWarning } from '../../foundation/cloud/reporting/reportErrorAsWarning'
import { auth_service_default } from '../../foundation/cloud/signIn/authService'
import { sendCommand } from '../../foundation/commands/commandBus'
import { defaultOpenAIParams } from '../../foundation/settings/defaultOpenAIParams'
import { Settings } from '../../foundation/settings/Settings'
import { strings } from '../../resources/strings'
import { CustomAzureTokenCredential } from '../languageModel/CustomAzureTokenCredential'
import {
  getResponseForPrompt,
  type LanguageModelPrompt,
  type OpenAIParams,
} from '../languageModel/getResponseForPrompt'
import { createModelError, type LanguageModelError } from '../languageModel/LanguageModelError'
import type { ModalWork } from '../ModalWork'
import { ask, button, cancelButton, mainButton, withCause } from '../modelDialogs'
import { getUserPrompt, type ScriptGenParams } from './getUserPrompt'
import { parseResponseToArray } from './parseResponseToArray'

const texts = strings.openAI
const { errors, progressMessage } = strings.generateScript

/** The script, one line for each paragraph. What the user is to know of a failure has been shown. */
export async function generateScriptFromParameters(
  params: ScriptGenParams,
  work: ModalWork,
): Promise<Result<string, string>> {
  const prompt = getUserPrompt(params)
  if (Settings.printScriptGenPromptToConsole) console.debug('Prompt', prompt)
  try {
    const script = await getGeneratedScriptResponse(prompt, work, text =>
      toScript(parseResponseToArray(params, text)),
    )
    if (script.isErr()) console.error('Unable to generate a script:', script.error)
    return script
  } catch (error) {
    console.error(error)
    void reportErrorAsWarning(error)
    return err(errors.scriptGenerationFailed)
  }
}

/**
 * A paragraph of "One", an empty line and "Two" becomes two adjacent lines. Tabs turn into blanks
 * before the trim, so a line of tabs alone is dropped too.
 */
const toScript = (paragraphs: readonly string[]) =>
  paragraphs
    // Models like empty lines between paragraphs; typed, those would start scenes.
    .flatMap(paragraph => paragraph.split(/[\n\v\f\r\u0085\u2028\u2029]/))
    .map(line => line.replaceAll('\t', ' ').trim())
    .filter(Boolean)
    .join('\n')
    .replace(/[‘’]/g, "'")
    .replace(/[“”]/g, '"')

/**
 * Asks the model once, and a second time if the user wants it. When `readScript` throws, that
 * counts as a bad response and leads to the same question as a failed request.
 */
async function getGeneratedScriptResponse(
  prompt: LanguageModelPrompt,
  work: ModalWork,
  readScript: (response: string) => string,
): Promise<Result<string, string>> {
  // Otherwise the user would see nothing happen, and could not try again.
  const readScriptSafely = Result.fromThrowable(readScript, error => createModelError('BadResponse', error))
  // Kept outside the request, so that a retry reuses the credential if the first attempt got that
  // far.
  let credential: CustomAzureTokenCredential | undefined
  const request = () =>
    work.run(progressMessage, async cancelSignal => {
      credential ??= new CustomAzureTokenCredential(await auth_service_default.getAccessToken())
      const response = await getResponseWrapper(prompt, { ...defaultOpenAIParams, cancelSignal }, credential)
      // Cancelling wins over whatever came back: a late answer is dropped, and an error caused by
      // the abort isn't offered for a retry.
      return cancelSignal.aborted ? err(createModelError('Cancelled')) : response.andThen(readScriptSafely)
    })

  const response = await request()
  if (response.isOk()) return ok(response.value)
  const { type, fault } = response.error
  if (type === 'Cancelled' || type === 'UnhandledError') return err(texts.abortedByUserOperation)
  if (type === 'ContentFiltered') {
    await showContentFiltered()
    return err(type)
  }
  const message = withCause(texts.retryMessage, fault)
  const choice = await ask(texts.generationFailed, message, cancelButton, button('retry', strings.retry))
  // There is one retry at most. If it fails as well, its error type is returned without another
  // question.
  return choice === 'retry' ? (await request()).mapErr(error => error.type) : err(type)
}

async function getResponseWrapper(
  prompt: LanguageModelPrompt,
  params: OpenAIParams,
  credential: CustomAzureTokenCredential,
): Promise<Result<string, LanguageModelError>> {
  // Simulated errors take the place of the request and are handled like real ones. A retry meets
  // them again while the setting is on.
  const { scriptGenBadResponse, scriptGenContentFilter } = Settings.errorSimulation
  if (scriptGenBadResponse)
    return err(createModelError('BadResponse', strings.translation.errors.mockedTypeError))
  if (scriptGenContentFilter) return err(createModelError('ContentFiltered', errors.contentFiltered))
  return getResponseForPrompt(prompt, params, credential)
}

/**
 * Whichever button is chosen, the caller returns the failure; the choice only decides whether the
 * page about the filter is opened.
 */
async function showContentFiltered(): Promise<void> {
  const open = mainButton('open', texts.openLabel)
  const choice = await ask(texts.contentFilterTitle, texts.contentFilterMessage, cancelButton, open)
  if (choice === open.id) sendCommand('openExternal', Settings.deployment.Urls.openAiContentFilter)
}
