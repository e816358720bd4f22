/*
 * Checks what the demonstration leaves on disk: working copies, queued print records, cached
 * packages, and nothing at all for a user who never signs in. Calls go through the page's "api",
 * while the tests read and damage the files directly, so both sides must mean the same folder;
 * signedInPrinter provides it. Sign-ins, logouts and offline phases are ordered so that a file is
 * changed when the program cannot simply replace it. The last test also reads the built program to
 * see which chunks load at the start.
 */
import { existsSync, readdirSync, readFileSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Page } from 'puppeteer-core'
import { describe, expect, it } from 'vitest'
import type { PrintRecordInput } from '@contract/index'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { valueOf } from '@main/services/cloud/testing/openDemo'
import { filesBelow } from '@main/services/cloud/testing/samplePackages'
import { taskRecord } from '@main/services/cloud/testing/sampleRecords'
import { buildTaskProject } from '@/core/cloudPackages/taskProject'
import { serializeProject } from '@/core/document/parseProject'
import { readDemoSettings } from '../../scripts/demoSettings.mjs'
import { DEMO_ENV, playDemo, printerFolder, signIn } from '../harness/demonstration'
import { useProgram } from '../harness/useProgram'

const ROOT = fileURLToPath(new URL('../..', import.meta.url))

/**
 * These helpers hand ids and records over as arguments, because the inner functions run in the
 * page and cannot see the variables of the test.
 */
const openTask = (page: Page, id: string) => page.evaluate((task) => api.cloud.openTask(task), id)
const openShared = (page: Page, id: string) =>
  page.evaluate((shared) => api.cloud.distributions.openShared(shared), id)
const enqueue = (page: Page, record: PrintRecordInput) =>
  page.evaluate((job) => api.cloud.enqueuePrintRecord(job), record)
const logout = (page: Page) => page.evaluate(() => api.cloud.logout())

async function signedInPrinter() {
  const program = useProgram({ env: DEMO_ENV })
  const page = await program.mainPage()
  await signIn(page, 'brenvik-print')
  return { program, page, folder: printerFolder(program.dataFolder) }
}

/**
 * Searches the raw bytes, so files that are not text are covered too. One of the words is enough
 * for a file to be listed, by its path relative to the folder.
 */
function filesHolding(folder: string, words: string[]): string[] {
  return filesBelow(folder).filter((file) => {
    const content = readFileSync(join(folder, file))
    return words.some((word) => content.includes(word))
  })
}

describe('a print point of the demonstration', () => {
  it('keeps its working copy, reports its print once, and locks the copy when it leaves', async () => {
    const { program, page } = await signedInPrinter()
    const task = valueOf(await openTask(page, MOCK_IDS.taskNew))
    // Opening a task does not create a working copy. The text is null until the page has written
    // one to the path it was given, and the second opening returns just that text.
    expect(task.workingCopyText).toBeNull()
    const { manifest, templateText, datasetText, workingCopyPath: path } = task
    const text = serializeProject(
      buildTaskProject(manifest, templateText, datasetText, MOCK_IDS.printer),
    )
    expect(
      await page.evaluate((to, content) => api.file.write(to, content), path, text),
    ).toMatchObject({ ok: true })
    expect(valueOf(await openTask(page, MOCK_IDS.taskNew)).workingCopyText).toBe(text)
    const read = () => page.evaluate((from) => api.file.read(from), path)
    expect(await read()).toEqual({ ok: true, data: text })

    // The same record is queued and synced twice, yet the administrator finds it once, since the
    // match also compares the length of the list. The 7 sent as permissionVersion is listed as 1,
    // so the page does not decide that value.
    const record = taskRecord({ permissionVersion: 7 })
    for (let round = 0; round < 2; round++) {
      expect(await enqueue(page, record)).toEqual({ ok: true })
      await page.evaluate(() => api.cloud.syncNow())
    }
    // No pending records means that the print was delivered before the logout and does not wait
    // for the next sign-in.
    expect(await logout(page)).toEqual({ ok: true, value: { pendingRecords: 0 } })
    await signIn(page, 'brenvik-admin')
    const listed = await page.evaluate((id) => api.cloud.listPrintRecords(id), MOCK_IDS.taskNew)
    expect(valueOf(listed).items).toMatchObject([
      { id: record.id, userId: MOCK_IDS.printer, permissionVersion: 1 },
    ])
    await page.evaluate((id) => api.cloud.team.resetPassword(id), MOCK_IDS.printer)

    await logout(page)
    // The file was readable by the same call while the printer was signed in. With nobody signed
    // in, the path alone no longer opens it.
    expect(await read()).toEqual({ ok: false, error: { code: 'CLOUD_CONTENT_FORBIDDEN' } })
    const passwords = Object.values(readDemoSettings())
    for (const folder of [join(program.dataFolder, 'logs'), join(ROOT, 'src'), join(ROOT, 'out')]) {
      expect(filesHolding(folder, passwords)).toEqual([])
    }
  })

  it('gets over damaged files, and lets no id lead out of its folder', async () => {
    const { program, page, folder } = await signedInPrinter()
    await enqueue(page, taskRecord())
    await logout(page)
    const queuePath = join(folder, 'queue.json')
    // Half of the JSON can no longer be parsed. The printer is logged out at this point, so the
    // next sign-in meets the damaged file.
    truncateSync(queuePath, Math.floor(readFileSync(queuePath).length / 2))
    await signIn(page, 'brenvik-print')
    const next = taskRecord()
    expect(await enqueue(page, next)).toEqual({ ok: true })
    // The queue starts again with the new record alone, and the damaged file is kept beside it
    // under another name.
    expect(JSON.parse(readFileSync(queuePath, 'utf8')).records).toMatchObject([{ id: next.id }])
    expect(
      readdirSync(folder).filter((name) => name.startsWith('queue.json.corrupt-')),
    ).toHaveLength(1)

    // Offline first, so that the changed dataset cannot be fetched again and the refusal becomes
    // visible. Once online, the same call brings back the original value.
    await playDemo(program, 'setOffline', true)
    const dataset = join(folder, 'shared', MOCK_IDS.distributionNew, 'v1', 'dataset.json')
    // One digit changes and the length stays the same, so the JSON remains valid and a check of
    // syntax or size would miss it.
    writeFileSync(dataset, readFileSync(dataset, 'utf8').replace('00125', '00126'))
    expect(await openShared(page, MOCK_IDS.distributionNew)).toEqual({
      ok: false,
      code: 'CACHE_MISSING',
    })
    await playDemo(program, 'setOffline', false)
    expect(valueOf(await openShared(page, MOCK_IDS.distributionNew)).workingCopyText).toContain(
      '00125',
    )

    const cloudFolder = join(program.dataFolder, 'cloud')
    const before = filesBelow(cloudFolder)
    // The two calls refuse in different ways: openTask answers with a code, openShared rejects
    // with an error naming the argument. Neither may add a file.
    for (const id of ['../x', '..\\x']) {
      expect(await openTask(page, id)).toEqual({ ok: false, code: 'NOT_FOUND' })
      await expect(openShared(page, id)).rejects.toThrow('distributionId')
    }
    expect(filesBelow(cloudFolder)).toEqual(before)
  })
})

it('leaves no trace of the cloud for somebody who never signs in', async () => {
  const program = useProgram()
  const page = await program.mainPage()
  expect(await page.evaluate(() => api.cloud.getState())).toMatchObject({
    mode: 'live',
    connection: 'logged_out',
    accounts: [],
  })
  // Even a call into the cloud must not create the folder while nobody is signed in.
  await page.evaluate(() => api.cloud.noteClipboardWrite())
  expect(existsSync(join(program.dataFolder, 'cloud'))).toBe(false)

  // The validators are in one chunk of the main process, which nothing imports at the start.
  const out = join(ROOT, 'out/brenvik')
  // The validators are found by a name that their library leaves in the built code. Exactly one
  // file may contain it, and the check after this one needs that file.
  const withValidators = filesHolding(out, ['$ZodError'])
  expect(withValidators).toEqual([expect.stringMatching(/^assets\//)])
  expect(staticImportsOf(out, /^(main|assets\/(bootstrap|createProgram)-.*)\.js$/)).not.toContain(
    withValidators[0],
  )
})

/**
 * Follows the imports from the entry files on. A Set visits members added during the loop and
 * takes each of them once, so the walk reaches indirect imports and still ends when files import
 * each other.
 */
function staticImportsOf(out: string, entries: RegExp): string[] {
  const reached = new Set(filesBelow(out).filter((file) => entries.test(file)))
  for (const file of reached) {
    // Matches import statements at the start of a line with a relative path. A dynamic import( )
    // does not match, which is the point: such chunks load later.
    const imports = readFileSync(join(out, file), 'utf8').matchAll(
      /^import (?:.* from )?"(\.[^"]+)"/gm,
    )
    // The path is relative to the importing file: "./b.js" in assets/a.js becomes assets/b.js, the
    // same form in which filesBelow lists it.
    for (const [, path = ''] of imports) reached.add(join(file, '..', path))
  }
  return [...reached]
}
