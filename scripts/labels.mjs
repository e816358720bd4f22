import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'
import { aliases } from './aliases.mjs'

const [projectPath, pdfPath] = process.argv.slice(2)
if (!projectPath || !pdfPath) {
  console.error('Usage: npm run labels -- FILE.bvkp OUT.pdf')
  process.exit(1)
}
const { module } = await runnerImport(
  fileURLToPath(new URL('./labels/writeLabels.ts', import.meta.url)),
  { configFile: false, logLevel: 'warn', resolve: { alias: aliases } },
)
await module.writeLabels(projectPath, pdfPath)
