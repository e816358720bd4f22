/*
 * Command that puts a project's labels into a PDF, onto a printer, or both. The arguments are
 * checked before the slower preparation of packages, browser and fonts, which has to precede the
 * loading of outputLabels.
 */
import { resolve } from 'node:path'
import { parseArgs } from 'node:util'
import { preparePackages, prepareSystem } from './setup.mjs'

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
preparePackages()
prepareSystem(['browser', 'fonts'])
const { loadModule } = await import('./loadModule.mjs')
const { outputLabels } = await loadModule('scripts/labels/outputLabels.ts')
await outputLabels(projectPath, { pdfPath, printer: values.printer })
