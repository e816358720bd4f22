/*
 * Checks how a shared template becomes a file on the desktop and stays tied to it through
 * receiving, moving, reopening and updating. A signed-in client, a scratch folder as the desktop
 * and the desktop file store are joined in one helper, whose open function runs a request in the
 * mode receive, file or update. What one call leaves in these folders is what the next one finds,
 * so the tests edit, move or delete files between calls to set their scene.
 */
import { randomUUID } from 'node:crypto'
import { readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { readFile, rename } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { fail } from '@bridge/cloud/cloudResult'
import type { OpenedSharedTemplate } from '@bridge/cloud/contentRecords'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { desktopName, sharedDesktopOwner } from '@main/services/cloud/desktop/desktopProject'
import {
  openDesktopShared,
  type DesktopOpenRequest,
} from '@main/services/cloud/desktop/openDesktopShared'
import { SharedDesktopFiles } from '@main/services/cloud/desktop/sharedDesktopFiles'
import { markerOfProject } from '@main/services/cloud/guards/contentMarker'
import { sha256Of } from '@main/services/files/digest'
import { readProject } from '../harness/projectFiles'
import { signIn, valueOf } from './cloudSteps'
import { find } from './standIn/routeHandlers'
import { addPermissions } from './standIn/teamRoutes'
import { filesBelow, useSignedInClient } from './useClient'

const distributionId = MOCK_IDS.distributionNew

/** A print point's client with a desktop, as the second product has it. */
async function useDesktop() {
  const { cloud, client } = await useSignedInClient('brenvik-print', { sameTeamMultiAccount: true })
  const desktop = scratchFolder()
  const receipts = join(client.dataFolder, 'shared-desktop')
  const files = new SharedDesktopFiles({
    desktop: () => desktop,
    dataFolder: client.dataFolder,
    extension: 'nrlp',
  })

  // A request without an id means the new distribution; one that brings its own wins, since it is
  // spread last. The identity counts as unchanged unless a test passes its own stillCurrent.
  async function open(
    request: Omit<DesktopOpenRequest, 'distributionId'> & { distributionId?: string },
    stillCurrent = async () => true,
  ) {
    // Asked anew at each call, so that after another sign-in the next call acts for the new
    // account.
    const owner = sharedDesktopOwner(await client.getState())!
    const readChecked = (path: string) => readFile(path, 'utf8')
    return openDesktopShared(
      {
        files,
        distributions: client.distributions,
        owner,
        stillCurrent,
        readChecked,
        warn() {},
      },
      { distributionId, ...request },
    )
  }
  return { cloud, client, desktop, receipts, open }
}

// Separators and other characters unfit for a file name become gaps, trailing dots and spaces go,
// and number 2 adds its bracket. The last three rows show the length limits: 40 emoji, 160 bytes
// in UTF-8, stay whole, 80 Chinese characters are cut to 70, which is 210 bytes, and 150 Latin
// letters to 100.
it.each([
  ['a/b:c?', 1, '共享 - a b c.nrlp'],
  ['../..\\x. .', 2, '共享 - .. .. x (2).nrlp'],
  ['😀'.repeat(40), 1, `共享 - ${'😀'.repeat(40)}.nrlp`],
  ['吊'.repeat(80), 1, `共享 - ${'吊'.repeat(70)}.nrlp`],
  ['a'.repeat(150), 1, `共享 - ${'a'.repeat(100)}.nrlp`],
])('names the file of %s', (name, number, fileName) => {
  expect(desktopName(name, 'nrlp', number)).toBe(fileName)
})

it('writes over no other file, and finds its own again unless it is a link', async () => {
  const { desktop, open } = await useDesktop()
  const taken = join(desktop, '共享 - 新收到的共享模板.nrlp')
  writeFileSync(taken, 'mine')
  const { workingCopyPath: path, workingCopyText } = valueOf(await open({ mode: 'receive' }))
  expect([basename(path), readFileSync(taken, 'utf8')]).toEqual([
    '共享 - 新收到的共享模板 (2).nrlp',
    'mine',
  ])
  // The changed quantity plays the user's own edit: a second receive must hand it back, not write
  // the template again.
  const saved = workingCopyText.replace('"3"', '"30"')
  writeFileSync(path, saved)
  expect(valueOf(await open({ mode: 'receive' }))).toMatchObject({
    workingCopyPath: path,
    workingCopyText: saved,
  })

  // The link leads to a file with exactly the expected text, so comparing contents would not tell
  // them apart. With both earlier names taken, a third file is made.
  writeFileSync(taken, saved)
  rmSync(path)
  symlinkSync(taken, path)
  expect(valueOf(await open({ mode: 'receive' })).workingCopyPath).toContain('(3)')
})

it('gives a colleague the same file under his name, wherever it was moved', async () => {
  const { cloud, client, desktop, open } = await useDesktop()
  const first = valueOf(await open({ mode: 'receive' }))
  const path = join(desktop, 'moved.nrlp')
  await rename(first.workingCopyPath, path)
  // A copy of the printer's user with its own id and login name. The file still carries the first
  // user's marker until the colleague opens it by its path.
  const colleague = {
    ...find(cloud.team.users, MOCK_IDS.printer),
    id: randomUUID(),
    loginName: 'brenvik-night',
  }
  cloud.team.users.push(colleague)
  addPermissions(cloud.team, colleague)
  await signIn(client, cloud, colleague.loginName)
  const opened = valueOf(await open({ mode: 'file', path, revision: 1 }))
  expect(markerOfProject(JSON.parse(opened.workingCopyText))).toMatchObject({
    userId: colleague.id,
  })
  // This request gives no path. Finding the moved file shows that the opening by path has tied it
  // to the colleague.
  expect(valueOf(await open({ mode: 'update' }))).toMatchObject({
    workingCopyPath: path,
    desktopUpdate: 'updated',
  })
})

// The first row puts another team into the file's marker, the second leaves the file alone but
// names no revision, and the third claims revision 5 in both file and request, where it is the
// stored copy that is missing.
it.each([
  { change: { teamId: 'other' }, revision: 1, code: 'FORBIDDEN' },
  { change: {}, revision: undefined, code: 'FORBIDDEN' },
  { change: { revision: 5 }, revision: 5, code: 'CACHE_MISSING' },
] as const)('answers $code for a file with $change', async ({ change, revision, code }) => {
  const { open } = await useDesktop()
  const { workingCopyPath: path, workingCopyText } = valueOf(await open({ mode: 'receive' }))
  const project = JSON.parse(workingCopyText)
  writeFileSync(path, JSON.stringify({ ...project, cloud: { ...project.cloud, ...change } }))
  expect(await open({ mode: 'file', path, revision })).toEqual(fail(code))
})

it('leaves no file behind when the identity changes while it is made', async () => {
  const { desktop, open } = await useDesktop()
  // The check holds while the desktop is empty and fails as soon as a file lies there, so what was
  // written by then has to be taken back.
  expect(await open({ mode: 'receive' }, async () => readdirSync(desktop).length === 0)).toEqual(
    fail('DESKTOP_SHARED_WRITE_FAILED'),
  )
  expect(readdirSync(desktop)).toEqual([])
})

it('puts the next revision into its file as it was sent, and keeps the copy of the one before', async () => {
  const { client, desktop, open } = await useDesktop()
  const revised = { distributionId: MOCK_IDS.distributionRevised }
  const { workingCopyPath: path } = valueOf(
    await open({ ...revised, mode: 'receive', revision: 1 }),
  )
  writeFileSync(path, readFileSync(path, 'utf8').replace('"3"', '"30"'))
  const quantities = (file: string) => readProject(file).sheet.rows.map(({ cells }) => cells[1])
  let second: OpenedSharedTemplate | undefined
  // Runs inside the first update and starts another one for the same file, so the two truly
  // overlap. The inner one fails and the outer one finishes. The inner call uses the default check
  // and so nests no further.
  const first = await open({ ...revised, mode: 'update' }, async () => {
    // The new text lies beside the file and is about to replace it.
    if (readdirSync(desktop).length > 1)
      second = valueOf(await open({ ...revised, mode: 'update' }))
    return true
  })
  expect([valueOf(first).desktopUpdate, second?.desktopUpdate]).toEqual(['updated', 'failed'])
  const kept = join(client.printerFolder, 'shared', revised.distributionId, 'v1/working.bvkp')
  // The file now has the quantities as sent, while the edited 30 lives on in the printer's folder
  // under revision 1.
  expect([quantities(path), quantities(kept)]).toEqual([
    ['3', '5', '5'],
    ['30', '4', '5'],
  ])

  // A colleague has worked in the next revision since.
  writeFileSync(path, readFileSync(path, 'utf8').replace('"3"', '"29"'))
  // The file is at this revision already, so the update must leave the 29 alone.
  valueOf(await open({ ...revised, mode: 'update' }))
  expect(quantities(path)).toEqual(['29', '5', '5'])
})

it('reads the receipt of an older version, and fails on a damaged one', async () => {
  const { client, receipts, open } = await useDesktop()
  const { workingCopyPath } = valueOf(await open({ mode: 'receive' }))
  const { accountKey, teamId, userId } = sharedDesktopOwner(await client.getState())!
  // With the present receipts gone, only the older one written below can lead back to the file.
  for (const path of filesBelow(receipts)) rmSync(path)
  // The older file name is a hash over the four ids as a JSON array, so their order counts:
  // another order gives a name that is not looked for.
  const older = join(
    receipts,
    `${sha256Of(JSON.stringify([accountKey, teamId, userId, distributionId]))}.json`,
  )
  writeFileSync(older, JSON.stringify({ fileName: basename(workingCopyPath), revision: 1 }))
  expect(valueOf(await open({ mode: 'receive' })).workingCopyPath).toBe(workingCopyPath)
  // A name that leads out of the desktop folder counts as damage, and the call fails instead of
  // making a new copy.
  writeFileSync(older, JSON.stringify({ fileName: '../x.nrlp', revision: 1 }))
  expect(await open({ mode: 'receive' })).toEqual(fail('DESKTOP_SHARED_WRITE_FAILED'))
})
