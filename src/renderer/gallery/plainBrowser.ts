// The gallery has no main process beside it: modules that look for its environment find an empty one.
Object.assign(globalThis, { process: { env: {} } })
