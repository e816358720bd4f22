import { preparePackages } from './setup.mjs'

preparePackages()
const { loadModule } = await import('./loadModule.mjs')
const { StandInCloud } = await loadModule('tests/cloud/standIn/standInCloud.ts')
// A port may be given, so that programs find the service again after its restart.
const cloud = await new StandInCloud().start(Number(process.argv[2] ?? 0))
console.log(`VELMORA_CLOUD_URL=${cloud.url}`)
const users = cloud.teams.flatMap((team) => team.users)
console.log(`Accounts: ${users.map(({ loginName }) => loginName).join(', ')}`)
console.log('Their password is that of demo.env. All that is published is gone when this ends.')
