/*
 * Makes installers: it refuses other platforms first, then prepares packages and installer tools
 * before loading the packaging command that needs them.
 */
import { preparePackages, prepareSystem } from './setup.mjs'

if (process.platform !== 'linux' || process.arch !== 'x64') {
  console.error('Installers are made on Linux for x64.')
  process.exit(1)
}
preparePackages()
prepareSystem(['installer'])
const { loadModule } = await import('./loadModule.mjs')
const { runPackageCommand } = await loadModule('scripts/packaging/packageCommand.ts')
await runPackageCommand()
