import { resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import { parseArgs } from 'node:util'
import { runnerImport } from 'vite'
import { aliases } from './aliases.mjs'

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { printer: { type: 'string' } },
})
// npm moves to the project's folder, but files are named from the user's.
const [projectPath, pdfPath] = positionals.map((path) => resolve(process.env.INIT_CWD ?? '', path))
if (!projectPath || !(pdfPath || values.printer)) {
  console.error('Usage: npm run labels -- FILE.bvkp [OUT.pdf] [--printer NAME]')
  process.exit(1)
}
const { module } = await runnerImport(
  fileURLToPath(new URL('./labels/outputLabels.ts', import.meta.url)),
  { configFile: false, logLevel: 'warn', resolve: { alias: aliases } },
)
await module.outputLabels(projectPath, { pdfPath, printer: values.printer })
