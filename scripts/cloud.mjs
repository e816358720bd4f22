import { fileURLToPath } from 'node:url'
import { preparePackages } from './setup.mjs'

preparePackages()
const { runnerImport } = await import('vite')
const { aliases } = await import('./aliases.mjs')
const { module } = await runnerImport(
  fileURLToPath(new URL('../tests/cloud/standIn/standInCloud.ts', import.meta.url)),
  { configFile: false, logLevel: 'error', resolve: { alias: aliases } },
)
// A port may be given, so that programs find the service again after its restart.
const cloud = await new module.StandInCloud().start(Number(process.argv[2] ?? 0))
console.log(`VELMORA_CLOUD_URL=${cloud.url}`)
console.log(`Accounts: ${cloud.team.users.map(({ loginName }) => loginName).join(', ')}`)
console.log('Their password is that of demo.env. All that is published is gone when this ends.')
