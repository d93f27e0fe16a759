import { defineConfig } from 'vitest/config'

/** Tests in real windows. `npm run test:unit` holds the rest. */
export default defineConfig({
  test: {
    include: ['e2e/**/*.e2e.ts'],
    environment: 'node',
    silent: 'passed-only',
    globalSetup: ['e2e/temporaryFolder.ts', 'e2e/display.ts'],
    maxWorkers: 3,
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // A busy machine draws late.
    expect: { poll: { timeout: 10_000 } },
  },
})
