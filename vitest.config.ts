import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { aliases } from './scripts/aliases.mjs'
import { pageCompiler } from './scripts/pageCompiler.mjs'
import { sheetFileScript } from './scripts/sheetFileScript.mjs'
import { findBrowser } from './src/shell/findBrowser.mjs'

// Plain logic runs in Node; what needs a canvas, a layout or a component runs in the browser
// engine that ships the labels. The real program is driven by the tests below `tests/`.
// The three take turns: each of them fills the machine.
export default defineConfig({
  resolve: { alias: aliases },
  test: {
    projects: [
      {
        extends: true,
        test: {
          name: 'node',
          sequence: { groupOrder: 0 },
          include: ['{src,brands,cloud}/**/*.test.ts'],
          exclude: ['**/*.browser.test.ts'],
          testTimeout: 30_000,
        },
      },
      {
        extends: true,
        publicDir: 'src/renderer/public',
        define: {
          ...pageCompiler.define,
          __BRAND_ID__: JSON.stringify(process.env.VELMORA_BRAND ?? ''),
        },
        plugins: [pageCompiler.plugin(), sheetFileScript({ resolve: { alias: aliases } })],
        test: {
          name: 'browser',
          sequence: { groupOrder: 1 },
          include: ['src/**/*.browser.test.ts'],
          setupFiles: 'src/renderer/src/testing/parkPointer.ts',
          testTimeout: 60_000,
          browser: {
            commands: { parkPointer: ({ page }) => page.mouse.move(-1, -1) },
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              launchOptions: { executablePath: findBrowser() },
              // A test's frame is scaled down where it is larger than this, and its screenshots with it.
              contextOptions: { viewport: { width: 1920, height: 1440 } },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        extends: true,
        test: {
          name: 'program',
          sequence: { groupOrder: 2 },
          // Each file runs a program or two, and each program up to three browsers: this many fill
          // the machine. More take as long in all, and hold each test up until it misses its time.
          maxWorkers: '65%',
          include: ['tests/**/*.test.ts'],
          exclude: ['tests/windows/**'],
          setupFiles: 'tests/harness/beforeEachFile.ts',
          testTimeout: 60_000,
          hookTimeout: 60_000,
          expect: { poll: { timeout: 20_000 } },
        },
      },
    ],
  },
})
