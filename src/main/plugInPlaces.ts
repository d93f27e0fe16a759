/**
 * What the start calls in parts of the application that may be missing from a build. Each part sets its own place
 * when it loads; while a place is empty, the start goes on without it.
 */
export const plugInPlaces: {
  commandLineClient?: (args: readonly string[]) => Promise<number>
} = {}
