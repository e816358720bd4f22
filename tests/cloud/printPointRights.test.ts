/*
 * Runs the program against the test cloud and checks what an account may take out of it or write
 * back. Most steps call the page's API directly, so a refusal has to come from behind the screen.
 * The copy keys go through the display instead, to show which of them arrive in the page. For
 * shared templates a separate administrator client publishes first, and the program under test
 * then opens the result, so the later checks compare API answers with the file on the disk.
 */
import { execFileSync } from 'node:child_process'
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, it } from 'vitest'
import { buildTaskProject } from '@/core/cloudPackages/taskProject'
import { columnKeyToIndex } from '@/core/document/columnKeys'
import type { Project } from '@/core/document/records'
import { scratchFolder } from '@/testing/scratchFolder'
import { fail } from '@bridge/cloud/cloudResult'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { pressCtrl } from '../harness/mainWindow'
import { cellsOf, readProject, writeProject } from '../harness/projectFiles'
import { clickCell, typeInCell } from '../harness/sheet'
import {
  distributionRequest,
  revisionRequest,
  sampleProject,
  signIn,
  syncFully,
  valueOf,
} from './cloudSteps'
import { useCloud, useLiveProgram, useSignedInProgram, type LiveProgram } from './liveCloud'
import type { StandInCloud } from './standIn/standInCloud'
import { PATIENT, useClient } from './useClient'

/**
 * Compared with `toEqual`, so an answer that carried data besides the error would fail too.
 */
const REFUSED = { ok: false, error: { code: 'NO_PERMISSION' } }
/**
 * Two ways to copy and two to cut, in turn. The log is expected to name them in this order.
 */
const COPY_KEYS = ['ctrl+c', 'ctrl+x', 'ctrl+Insert', 'shift+Delete']

/** Presses them on the display's own keyboard, and answers what the page has heard of them. */
async function heardOf(page: Page, keys: string[]): Promise<string[]> {
  // A handle keeps the array in the page, where the listeners go on filling it after this call has
  // returned. A second call on the same page gets a list of its own.
  const heard = await page.evaluateHandle(() => {
    const list: string[] = []
    const hear = (event: Event) =>
      list.push(event instanceof KeyboardEvent ? event.key : event.type)
    // Capturing on the window hears the events before a handler further down can stop them.
    for (const type of ['keydown', 'copy', 'cut'])
      window.addEventListener(type, hear, { capture: true })
    return list
  })
  // Without a window manager the keys go to the window under the pointer. The last marks the end.
  const [x, y] = await page.evaluate(() => [screenX + 5, screenY + outerHeight - 5].map(String))
  execFileSync('xdotool', ['mousemove', x!, y!, 'key', ...keys, 'Pause'])
  // `xdotool` may be done before the page has handled its keys. Once Pause has arrived, whatever
  // was pressed before it has arrived or been held back.
  await page.waitForFunction((list) => list.includes('Pause'), {}, heard)
  // Takes out the modifiers and the end mark, so a Ctrl+C that gets through reads as `c`, `copy`.
  return (await heard.jsonValue()).filter((name) => !['Control', 'Shift', 'Pause'].includes(name))
}

/**
 * Hands back the signed-in client as well, because a later revision has to come from the
 * publisher.
 */
async function publishShared(cloud: StandInCloud, project: Project) {
  const office = useClient(cloud)
  await signIn(office, cloud, 'brenvik-admin')
  const { id } = valueOf(
    await office.distributions.create(distributionRequest(project)),
  ).distribution
  return { office, id }
}

/** Types a quantity into the first row of the file, saves it, and waits for it on the disk. */
async function saveQuantity({ program, page }: LiveProgram, path: string, quantity: string) {
  program.tell({ kind: 'openFile', path })
  const column = String(readProject(path).printConfig.qtyColumnKey)
  // The message to open a file brings no answer, so the first cell on the screen tells that the
  // sheet is there to type in.
  await page.waitForSelector(`::-p-text(${readProject(path).sheet.rows[0]?.cells[0]})`)
  await typeInCell(page, column, 2, quantity)
  await pressCtrl(page, 's')
  // Ctrl+S brings no answer either. Row 2 on the screen is `rows[0]` in the file.
  await expect
    .poll(() => readProject(path).sheet.rows[0]?.cells[columnKeyToIndex(column)], PATIENT)
    .toBe(quantity)
}

it('a printer without the export right takes nothing out', async () => {
  const cloud = await useCloud()
  const { program, page, api } = await useSignedInProgram(cloud, 'brenvik-print')
  const { manifest, templateText, datasetText, workingCopyPath } = valueOf(
    await api.cloud.openTask(MOCK_IDS.taskNew),
  )
  // The same valid text is written to the working copy and then outside it, so the refusals below
  // depend on the place and not on the content.
  const text = JSON.stringify(
    buildTaskProject(manifest, templateText, datasetText, MOCK_IDS.printer),
  )
  const outside = scratchFolder()
  expect(await api.file.write(workingCopyPath, text)).toMatchObject({ ok: true })
  expect([
    await api.file.write(join(outside, 'task.bvkp'), text),
    await api.file.saveDialog('task.bvkp'),
    await api.file.exportSheetDialog('task.xlsx'),
    await api.file.writeSpreadsheet(join(outside, 'task.xlsx'), 'AAAA'),
    await api.file.writeTemplate(join(outside, 'task.bvkt'), templateText),
  ]).toEqual(Array.from({ length: 5 }, () => REFUSED))
  const size = { width: 40_000, height: 30_000 }
  expect([
    await api.export.pdf('<p>', size, 'a'),
    await api.export.png('<p>', size, 300, 'a'),
  ]).toMatchObject([{ status: 'rejected' }, { status: 'rejected' }])
  // A refusal must leave no trace: no file outside, and no dialog opened before the answer.
  expect([readdirSync(outside), program.dialogs.count]).toEqual([[], 0])

  // The guard outlasts a new load of the page.
  await api.store.set('lastOpenedFile', workingCopyPath)
  // The wait starts before the reload, or a quick navigation could be over before anyone listens
  // for it.
  await Promise.all([page.waitForNavigation(), page.evaluate(() => location.reload())])
  await page.waitForSelector('::-p-text(00125)')
  await clickCell(page, 'A', 2)
  // An empty list means that not even the keydown reached the page, while Pause, pressed right
  // after, did.
  expect(await heardOf(page, COPY_KEYS)).toEqual([])
  const log = () => readFileSync(join(program.dataFolder, 'logs', 'app.log'), 'utf8')
  // Picks the word after `:"` in each line about a refused copy key. For the four keys that gives
  // copy, cut, copy, cut.
  await expect
    .poll(() => log().match(/(?<=拒绝了复制快捷键.*:")\w+/g), PATIENT)
    .toEqual(['copy', 'cut', 'copy', 'cut'])

  await clickCell(page, 'B', 2)
  await page.keyboard.type('12')
  // Inside a cell that is being edited copying stays allowed: Shift+Home selects the typed 12, and
  // Ctrl+C then gives both the key and the copy event.
  expect(await heardOf(page, ['shift+Home', 'ctrl+c'])).toEqual(['Home', 'c', 'copy'])
}, 120_000)

// The counterpart to the blocked keys: the same listener hears the copy when the account may make
// it.
it("an administrator's Ctrl+C reaches the page", async () => {
  const cloud = await useCloud()
  const files = [writeProject(scratchFolder(), 'own.bvkp', ['YR-1'])]
  const { page } = await useSignedInProgram(cloud, 'brenvik-admin', { files })
  await clickCell(page, 'A', 2)
  expect(await heardOf(page, ['ctrl+c'])).toEqual(['c', 'copy'])
})

it('a shared template with every kind of element is saved as the page holds it', async () => {
  const cloud = await useCloud()
  const project = sampleProject()
  // Two more samples lend their elements, so that one template holds all their kinds. New ids keep
  // elements from different samples from clashing.
  const others = ['symbologies', 'long-texts'].flatMap(
    (name) => sampleProject(name).templates[0]!.elements,
  )
  project.templates[0]!.elements.push(
    ...others.map((element, index) => ({ ...element, id: `more_${index}` })),
  )
  const { id } = await publishShared(cloud, project)
  const live = await useSignedInProgram(cloud, 'brenvik-print')
  const { workingCopyPath } = valueOf(await live.api.cloud.distributions.openShared(id))
  await saveQuantity(live, workingCopyPath, '77')

  const saved = readFileSync(workingCopyPath, 'utf8')
  // Opening again must answer the saved bytes, not a text packed anew from the cloud's version.
  expect(valueOf(await live.api.cloud.distributions.openShared(id)).workingCopyText).toBe(saved)

  const changed: Project = JSON.parse(saved)
  // Moving one element by 1 touches the template rather than the quantities, and that is enough
  // for a refusal on a path that could be saved to a moment ago.
  changed.templates[0]!.elements[0]!.x += 1
  expect(await live.api.file.write(workingCopyPath, JSON.stringify(changed))).toEqual(REFUSED)

  // What somebody writes past the program neither opens nor keeps the user from saving.
  writeFileSync(workingCopyPath, JSON.stringify(changed))
  const read = await live.api.file.readWithDigest(workingCopyPath)
  const { content, sha256 } = read.ok ? read.data : { content: '', sha256: '' }
  // The read gives the last text saved through the program, though the disk now holds the changed
  // one. The digest belongs to that answer, so a save based on it goes through.
  expect(JSON.parse(content)).toEqual(JSON.parse(saved))
  expect(await live.api.file.writeIfDigest(workingCopyPath, content, sha256)).toMatchObject({
    ok: true,
  })
}, 120_000)

it('in the second product a shared template lies on the desktop and follows a new revision', async () => {
  const cloud = await useCloud()
  const project = sampleProject()
  const { office, id } = await publishShared(cloud, project)
  const [desktop, config] = [scratchFolder(), scratchFolder()]
  // Names a scratch folder as the desktop, so the received file stays off the desktop of whoever
  // runs the test.
  writeFileSync(join(config, 'user-dirs.dirs'), `XDG_DESKTOP_DIR="${desktop}"\n`)
  const live = await useLiveProgram(cloud, { brand: 'norlune', env: { XDG_CONFIG_HOME: config } })
  const { openShared } = live.api.cloud.distributions
  expect(await openShared(id, undefined, { mode: 'receive' })).toEqual(fail('NOT_LOGGED_IN'))
  await signIn(live.api.cloud, cloud, 'brenvik-print')
  const path = join(desktop, '共享 - 常用吊牌.nrlp')
  expect(valueOf(await openShared(id, undefined, { mode: 'receive' })).workingCopyPath).toBe(path)
  const typed = readProject(path)
  typed.sheet.rows[0]!.cells[columnKeyToIndex('G')] = '77'
  expect(await live.api.file.write(path, JSON.stringify(typed))).toMatchObject({ ok: true })

  project.sheet.rows[0]!.cells[0] = '第二版'
  // The 1 is the revision this one builds on. The result is revision 2, which the last line asks
  // for by number.
  valueOf(await office.distributions.publishRevision(id, revisionRequest(project, 1)))
  await syncFully(live.api.cloud)
  expect(valueOf(await openShared(id, undefined, { mode: 'update' })).desktopUpdate).toBe('updated')
  // The update replaces the file in place: the desktop still holds one file under the same name,
  // now with the new first cell.
  expect([readdirSync(desktop), cellsOf(path)[0]]).toEqual([[basename(path)], '第二版'])
  expect(valueOf(await openShared(id, 2, { mode: 'file', path })).access.isLatest).toBe(true)
}, 120_000)
