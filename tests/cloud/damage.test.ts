/*
 * Damages the files of a cloud data folder, and the answers of the service, and checks what the
 * client makes of them. useWorkedFolder fills a folder once and keeps a copy; damage() restores
 * that copy before it spoils one path, so each round starts from the same state with a single
 * fault. openAfterRecovery then syncs, signs in if need be, and opens one task and one
 * distribution to compare them with contentBeside. The later tests leave the folder alone and
 * falsify manifests, addresses, ids and contents at the service instead.
 */
import { randomBytes, randomUUID } from 'node:crypto'
import {
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { rm } from 'node:fs/promises'
import { join, relative } from 'node:path'
import { expect, it } from 'vitest'
import { buildTaskProject } from '@/core/cloudPackages/taskProject'
import { scratchFolder } from '@/testing/scratchFolder'
import type { Api } from '@bridge/api'
import { fail } from '@bridge/cloud/cloudResult'
import type { DistributionPackageManifest, TaskPackageManifest } from '@contract/index'
import { MOCK_IDS, mockId } from '@main/services/cloud/demo/fixtures/fixedValues'
import { printRecord, signIn, syncFully, valueOf } from './cloudSteps'
import { useCloud, useLiveProgram, useSignedInProgram } from './liveCloud'
import type { StandInCloud } from './standIn/standInCloud'
import { measure } from './standIn/teams'
import { filesBelow, useClient, useSignedInClient, type TestClient } from './useClient'

const PRINTER = 'brenvik-print'
const { taskNew, taskRevised, distributionNew } = MOCK_IDS

/** What the user has typed into both working copies. */
const QUANTITY = '"777"'

/**
 * Makes a damage out of a function from old bytes to new ones. The file is read before it is
 * written, so the noise can have the same length as the content it replaces.
 */
const overwrite = (contentOf: (bytes: Buffer) => Buffer | string) => (path: string) =>
  writeFileSync(path, contentOf(readFileSync(path)))

/**
 * Each entry takes the path of the file and may take a second path outside the data folder. Half a
 * length is rounded down when cutting: 101 bytes leave 50.
 */
const DAMAGES = {
  'cut short': overwrite((bytes) => bytes.subarray(0, bytes.length / 2)),
  emptied: overwrite(() => ''),
  'overwritten with noise': overwrite((bytes) => randomBytes(bytes.length)),
  'overwritten with other JSON': overwrite(() => '{"version":1}'),
  removed: (path: string) => rmSync(path),
  'exchanged for a link to elsewhere': (path: string, elsewhere: string) => {
    // The original bytes move away and the old path becomes a link to them. A client that wrote
    // through the link would change the moved file, which isElsewhereUntouched detects.
    renameSync(path, elsewhere)
    symlinkSync(elsewhere, path)
  },
}

/** A data folder with every kind of file under "cloud", and a way to get a damaged copy of it. */
async function useWorkedFolder() {
  const { cloud, client } = await useSignedInClient(PRINTER)
  const task = valueOf(await client.openTask(taskNew))
  const { manifest, templateText, datasetText } = task
  const taskProject = buildTaskProject(manifest, templateText, datasetText, MOCK_IDS.printer)
  await client.setScopedLastOpenedFile(task.workingCopyPath)
  const shared = valueOf(await client.distributions.openShared(distributionNew))
  // Only the first "3" of each text is replaced, quotes included, so one quantity per working copy
  // becomes "777". That value later tells a surviving copy from one that was lost.
  for (const [path, text] of [
    [task.workingCopyPath, JSON.stringify(taskProject)],
    [shared.workingCopyPath, shared.workingCopyText],
  ] as const)
    writeFileSync(path, text.replace('"3"', QUANTITY))
  client.dispose()
  for (const content of [{ taskId: taskNew }, { distributionId: distributionNew }])
    valueOf(await client.enqueuePrintRecord(printRecord(content)))
  const { dataFolder } = client
  const kept = scratchFolder()
  const elsewhere = join(scratchFolder(), 'elsewhere')
  // Taken after both working copies and both print records are written, so that every restored
  // folder contains them.
  cpSync(dataFolder, kept, { recursive: true })
  const [login] = cloud.logins.all
  const { refreshToken } = login!

  async function damage(path: string, how: (path: string, elsewhere: string) => void) {
    // The whole folder goes, not just the damaged file, because the client of the round before may
    // have added or changed others.
    await rm(dataFolder, { recursive: true, maxRetries: 5 })
    cpSync(kept, dataFolder, { recursive: true })
    // The copy holds the token of that time.
    Object.assign(login!, { refreshToken, endedWith: null })
    how(path, elsewhere)
  }
  const others = [taskRevised, MOCK_IDS.distributionRevised]
  // The revised task and the revised distribution are left out, since openAfterRecovery opens
  // neither of them and could not tell whether their files came back.
  const paths = filesBelow(join(dataFolder, 'cloud')).filter(
    (path) => !others.some((id) => path.includes(id)),
  )
  /** Of what a damage has moved out of the data folder. */
  const isElsewhereUntouched = (path: string) =>
    !existsSync(elsewhere) ||
    readFileSync(elsewhere).equals(readFileSync(join(kept, relative(dataFolder, path))))
  // The order is that of openAfterRecovery: the task in r1 first, then the distribution in v1. For
  // a path ending in r1/working.bvkp the quantities are expected to be false, true; for a file
  // that is no working copy, true, true. Both are expected to have the dataset text of the task.
  const contentBeside = (path: string) =>
    ['r1', 'v1'].map((revision) => ({
      datasetText,
      hasQuantities: !path.endsWith(join(revision, 'working.bvkp')),
    }))
  return { cloud, dataFolder, paths, damage, contentBeside, isElsewhereUntouched }
}

async function openAfterRecovery(client: Api['cloud'] | TestClient, cloud: StandInCloud) {
  // A login is made only if the sync does not end online, as it may when the damage hit what keeps
  // the session. Other damages have to heal without one.
  if ((await syncFully(client)).connection !== 'online') await signIn(client, cloud, PRINTER)
  const task = valueOf(await client.openTask(taskNew))
  const shared = valueOf(await client.distributions.openShared(distributionNew))
  // A working copy that is null counts as one without the quantities, so a lost copy and a copy
  // started afresh give the same result.
  return [task, shared].map(({ datasetText, workingCopyText }) => ({
    datasetText,
    hasQuantities: workingCopyText?.includes(QUANTITY) ?? false,
  }))
}

it.each(Object.entries(DAMAGES))(
  'with any one file %s, a login and a sync bring all back, but for the quantities in that file',
  async (_, how) => {
    const worked = await useWorkedFolder()
    const { cloud, dataFolder, paths, damage, contentBeside } = worked
    // Guards the loop: if the folder held fewer or other files than expected, the rounds below
    // could pass without having tried every kind.
    expect(paths).toHaveLength(16)
    for (const path of paths) {
      await damage(path, how)
      const client = useClient(cloud, { dataFolder })
      expect(await openAfterRecovery(client, cloud), path).toEqual(contentBeside(path))
      expect(await client.sharedReference(distributionNew, 1), path).not.toBeNull()
      expect(worked.isElsewhereUntouched(path), path).toBe(true)
      // The client has to let go of the folder before the next round deletes it.
      client.dispose()
    }
  },
  180_000,
)

// Now and then by hand: DAMAGED=. npx vitest run tests/cloud/damage.test.ts
const damagedFiles = new RegExp(process.env.DAMAGED ?? 'session.bin|r1.working')

// Starting the program takes far longer than making a client, so by default just the paths
// matching the expression are tried. Its dots match any character, so "r1.working" fits either
// path separator, and DAMAGED=. selects every file.
it('the program starts with such a file', async () => {
  const { cloud, dataFolder, paths, damage, contentBeside } = await useWorkedFolder()
  for (const path of paths.filter((each) => damagedFiles.test(each))) {
    await damage(path, DAMAGES['cut short'])
    const { program, api } = await useLiveProgram(cloud, { dataFolder })
    expect(await openAfterRecovery(api.cloud, cloud), path).toEqual(contentBeside(path))
    await program.killHard()
  }
}, 600_000)

it('what a hostile service or page sends ends in a code, and in no file', async () => {
  const cloud = await useCloud()
  const outer = scratchFolder()
  const dataFolder = join(outer, 'data')
  mkdirSync(dataFolder)
  const secret = join(outer, 'secret.txt')
  writeFileSync(secret, 'secret')
  // File downloads fail while the printer signs in, so that the openings below have to fetch the
  // files by the falsified manifests instead of finding them in the folder.
  const outage = cloud.disturb('fileDownload', { status: 503 })
  const { api } = await useSignedInProgram(cloud, PRINTER, { dataFolder })
  outage.end()
  // Lists names, not contents: those beside the data folder, where an id with "../" might lead,
  // and those of the files under "cloud".
  const snapshot = () => [...readdirSync(outer), ...filesBelow(join(dataFolder, 'cloud'))]
  const before = snapshot()

  type Manifest = TaskPackageManifest | DistributionPackageManifest
  // Falsifies both kinds of package alike and opens one of each. The codes are reduced to the
  // different ones, so a list of one code means that both were refused for the same reason; an
  // opening that succeeded would add true.
  async function codesWith(fault: (manifest: Manifest) => object) {
    const rewrite = (manifest: Manifest) => ({ ...manifest, ...fault(manifest) })
    const disturbances = (['getTaskPackage', 'getDistributionPackage'] as const).map((route) =>
      cloud.disturb(route, { rewrite }),
    )
    const results = [
      await api.cloud.openTask(taskNew),
      await api.cloud.distributions.openShared(distributionNew),
    ]
    // The faults end before the next call, or they would pile up and one case would be judged by
    // the fault of another.
    for (const { end } of disturbances) end()
    return [...new Set(results.map((result) => result.ok || result.code))]
  }
  const withId = (id: string) => (manifest: Manifest) => ({
    ['taskId' in manifest ? 'taskId' : 'distributionId']: id,
  })
  // The measures are those of the text in the file, so a wrong measure cannot be what stops it;
  // the address alone has to.
  const localFile = { url: `file://${secret}`, ...measure('secret') }
  expect(await codesWith(withId('../../../../../x'))).toEqual(['INTERNAL_ERROR'])
  expect(await codesWith(withId(randomUUID()))).toEqual(['INTERNAL_ERROR'])
  expect(await codesWith(() => ({ teamId: mockId(2, 1) }))).toEqual(['INTERNAL_ERROR'])
  expect(await codesWith(({ template }) => ({ template: { ...template, ...localFile } }))).toEqual([
    'CACHE_MISSING',
  ])
  // Here the address is valid but leads to other content, while the manifest keeps the measures of
  // the real dataset.
  expect(
    await codesWith(({ dataset }) => ({
      dataset: { ...dataset, url: cloud.files.sign('wrong', new URL(cloud.url)).url },
    })),
  ).toEqual(['HASH_MISMATCH'])

  for (const id of ['../x', '..\\x', '..'])
    expect(await api.cloud.openTask(id, 1)).toEqual(fail('VALIDATION_FAILED'))
  // One real task with a path for an id is enough to fail the sync. The snapshot taken before all
  // cases must still hold after it.
  cloud.disturb('syncChanges', {
    rewrite: (page) => ({ ...page, tasks: [{ ...cloud.team.tasks[0], id: '../../x' }] }),
  })
  expect((await syncFully(api.cloud)).lastError).toBe('INTERNAL_ERROR')
  expect(snapshot()).toEqual(before)
})

it('content that breaks the rules of its kind is called damaged', async () => {
  const cloud = await useCloud()
  const { team } = cloud
  // The measures are changed along with the content, so the download passes as intact and it is
  // the content itself that is refused.
  for (const version of team.datasetVersions) {
    team.contents.set(version.id, '{}')
    Object.assign(version, measure('{}'))
  }
  const client = useClient(cloud)
  await signIn(client, cloud, PRINTER)
  expect(await client.distributions.openShared(distributionNew)).toEqual(fail('PACKAGE_INVALID'))
})
