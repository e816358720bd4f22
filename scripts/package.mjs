import { fileURLToPath } from 'node:url'
import { preparePackages, prepareSystem } from './setup.mjs'

if (process.platform !== 'linux' || process.arch !== 'x64') {
  console.error('Installers are made on Linux for x64.')
  process.exit(1)
}
preparePackages()
prepareSystem(['installer'])
const { runnerImport } = await import('vite')
const { aliases } = await import('./aliases.mjs')
const { module } = await runnerImport(
  fileURLToPath(new URL('./packaging/packageCommand.ts', import.meta.url)),
  { configFile: false, logLevel: 'warn', resolve: { alias: aliases } },
)
await module.runPackageCommand()
