import { defineConfig } from 'vitest/config'
import { aliases } from './scripts/aliases.mjs'

// The tests run here and start Windows programs under Wine: `npm run test:windows`.
export default defineConfig({
  resolve: { alias: aliases },
  test: {
    include: ['tests/windows/**/*.test.ts'],
    setupFiles: 'tests/harness/beforeEachFile.ts',
    testTimeout: 120_000,
    hookTimeout: 240_000,
  },
})
