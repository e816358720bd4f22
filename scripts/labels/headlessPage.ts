/*
 * Bundles one script into a page of its own and opens it in a headless browser, so that Node can
 * call code that needs a real layout engine. The bundle and the page lie in a temporary folder,
 * which lives as long as the browser. The caller owns what it gets and must call close, which ends
 * the browser and removes the folder.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { chromium } from 'playwright'
import { build } from 'vite'
import { findBrowser } from '@shell/findBrowser.mjs'
import { aliases } from '../aliases.mjs'
import { pageCompiler } from '../pageCompiler.mjs'

export interface HeadlessPage {
  /** Calls the script's default export, which answers plain data. */
  call<Answer>(argument?: string): Promise<Answer>
  /** Processor time that the page's one thread has used so far, with layout and painting. */
  workMs(): Promise<number>
  close(): Promise<void>
}

const PUBLIC_FOLDER = new URL('../../src/renderer/public/', import.meta.url)

/** Labels are drawn in the real engine: its fonts measure texts, its canvas draws barcodes. */
export async function openHeadlessPage(script: URL): Promise<HeadlessPage> {
  const folder = await mkdtemp(join(tmpdir(), 'labels-'))
  const browser = await chromium.launch({ executablePath: findBrowser() })
  // The browser goes first, as it may still be reading files from the folder.
  const close = async () => {
    await browser.close()
    await rm(folder, { recursive: true })
  }
  try {
    await buildPage(fileURLToPath(script), folder)
    const page = await browser.newPage()
    const inspector = await page.context().newCDPSession(page)
    // With threadTicks the durations count the processor time of the thread, not the time that
    // passes while it waits.
    await inspector.send('Performance.enable', { timeDomain: 'threadTicks' })
    await page.goto(pathToFileURL(join(folder, 'page.html')).href)
    // The argument is written into the expression as JSON. Without one the text becomes
    // callPage(undefined), and evaluate waits for the promise that the script returns.
    return {
      call: (argument) => page.evaluate(`callPage(${JSON.stringify(argument)})`),
      async workMs() {
        const { metrics } = await inspector.send('Performance.getMetrics')
        // The metric is in seconds, so 0.25 becomes 250. If it is absent the answer is NaN, which
        // no comparison with a limit lets pass.
        return 1000 * (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? NaN)
      },
      close,
    }
  } catch (error) {
    await close()
    throw error
  }
}

async function buildPage(entry: string, outDir: string): Promise<void> {
  await build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    plugins: [pageCompiler.plugin()],
    resolve: { alias: aliases },
    define: pageCompiler.define,
    build: {
      outDir,
      emptyOutDir: false,
      lib: {
        entry,
        formats: ['iife'],
        name: 'callPage',
        fileName: () => 'page.js',
        cssFileName: 'page',
      },
      rolldownOptions: { output: { exports: 'default' } },
    },
  })
  // The program's fonts lie beside its pages.
  const [script, style] = ['page.js', 'page.css'].map((name) => pathToFileURL(join(outDir, name)))
  // The base makes relative addresses in the page lead to the public folder; script and style
  // therefore need full file addresses.
  const markup = [
    '<!DOCTYPE html><meta charset="UTF-8">',
    `<base href="${PUBLIC_FOLDER.href}"><link rel="stylesheet" href="${style}">`,
    `<script src="${script}"></script>`,
  ]
  await writeFile(join(outDir, 'page.html'), markup.join(''))
}
