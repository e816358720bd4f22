import { fileURLToPath } from 'node:url'
import { build } from 'vite'

const FILE = 'sheetFiles.js'
const ENTRY = new URL(
  '../src/renderer/src/core/sheetFiles/worker/sheetFileCode.ts',
  import.meta.url,
)

/**
 * Puts the code for spreadsheet files beside the pages, which load its half megabyte with the first
 * file. It is one function: a worker is made from its text, and a page opened as a file could not
 * read that text from anywhere else.
 */
export function sheetFileScript(config) {
  return {
    name: 'sheet-file-script',
    async generateBundle() {
      this.emitFile({ type: 'asset', fileName: FILE, source: await scriptText(config) })
    },
    configureServer({ middlewares }) {
      middlewares.use(async ({ url }, response, next) => {
        if (!url?.endsWith(`/${FILE}`)) return next()
        response.setHeader('Content-Type', 'text/javascript')
        response.end(await scriptText(config))
      })
    },
  }
}

async function scriptText(config) {
  const [{ output }] = await build({
    ...config,
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    build: {
      write: false,
      lib: { entry: fileURLToPath(ENTRY), formats: ['iife'], name: 'code', fileName: () => FILE },
    },
  })
  return `function sheetFileCode() {\n${output[0].code}\nreturn code\n}`
}
