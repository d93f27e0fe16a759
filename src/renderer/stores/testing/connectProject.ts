import { vi } from 'vitest'

// The layout's store measures the window when it loads, and a test has none.
vi.stubGlobal('window', { innerWidth: 1400, innerHeight: 870, addEventListener() {} })
export const { connectProject } = await import('../connectProject')
vi.unstubAllGlobals()
