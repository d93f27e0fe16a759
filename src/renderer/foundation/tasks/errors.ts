import { getNodeShimForCurrentThread } from '../system/nodeShim'

/**
 * The one value that means that the user cancelled: throw or return this object itself. It is recognised by
 * identity, so another error with the same message is a failure.
 */
export const UserCanceledError = new Error('Canceled by user')

/** The transcription queue doesn't raise it: it marks such words as scrunched, and has them heard once more. */
export const BadTranscriptTooManyWordsPerSecondError = new Error(
  'Bad transcript, vendor returned transcript with too many words per second',
)

/** Passes a cancellation on and lets every other failure be handled one by one. */
export function rethrowIfUserCanceledError(error: unknown) {
  if (error instanceof Error && (error === UserCanceledError || error.name === 'AbortError')) throw error
}

export function getErrorFromUnknown(value: unknown): Error {
  return value instanceof Error ? value : new Error(describeRejection(value))
}

type RejectionEvent = Pick<PromiseRejectionEvent, 'reason'>

export function getErrorFromPromiseRejectionEvent(event: RejectionEvent | undefined): Error {
  if (!event) {
    return new Error(
      'Caught unhandled rejection with no rejection event. Unfortunately, this means no details can be reported.',
    )
  }
  return event.reason instanceof Error ? event.reason : new Error(describeRejection(event.reason || event))
}

export function getErrorFromErrorEvent(event: Partial<ErrorEvent> | undefined): Error {
  if (!event) {
    return new Error(
      'Caught unhandled error with no error event. Unfortunately, this means no details can be reported.',
    )
  }
  if (event.error instanceof Error) return event.error
  const details = event.error || event
  const report = {
    message: event.message || 'UNSET',
    colno: event.colno || 'UNSET',
    lineno: event.lineno || 'UNSET',
    filename: event.filename || 'UNSET',
    errorDetails: serializeOr(details, () => `<Unable to serialize error details: ${details}>`),
  }
  const text = serializeOr(report, () => '<Unable to create a serialized reportable error>')
  return new Error(`Unhandled error - ${text}`)
}

const describeRejection = (value: unknown) =>
  serializeOr(value, () => `<Unable to serialize promise rejection reason: ${value}>`)

function serializeOr(value: unknown, describeFailure: () => string) {
  try {
    return customSerializer(value)
  } catch {
    return describeFailure()
  }
}

/** JSON where possible, with document nodes and windows named only, else the inspection text. */
export function customSerializer(value: unknown): string {
  try {
    return JSON.stringify(isRecord(value) ? copyWithInherited(value) : value, replacePageObject) ?? ''
  } catch {
    return getNodeShimForCurrentThread().util.inspect(value)
  }
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Events keep their facts in inherited properties, which JSON leaves out. */
function copyWithInherited(value: Record<string, unknown>) {
  const copy: Record<string, unknown> = {}
  for (const key in value) copy[key] = value[key]
  return copy
}

// Fails where there are no such classes: the main process then inspects the value.
function replacePageObject(_key: string, value: unknown) {
  if (value instanceof Node) return 'Node'
  if (value instanceof Window) return 'Window'
  return value
}
