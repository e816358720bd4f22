/*
 * Breaks off syncs of 400 products in several ways and checks that a later one completes the data.
 * The faults come from the server, from the disk, or from the end of the page, the window or the
 * process. Each is arranged before the step that is to meet it. `openOffice` keeps one server and
 * one data folder for the whole test, so a program started later finds what an earlier one left
 * behind.
 */
import { readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, it, onTestFinished, vi } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { dataSourceMessages } from '@main/services/productData/dataSourceError'
import type { ProductSnapshot } from '@main/services/productData/snapshot/snapshotFile'
import { clickRole } from '../harness/controlBar'
import { useProgram } from '../harness/useProgram'
import { mountTinyDisk } from '../tinyDisk'
import { garments, rowOf } from './catalogue'
import { openProductDialog, shown } from './productDialogs'
import { dieInBody, refuse, send, sendWhole, stallInBody } from './productServer'
import { useProductServer } from './useProductServer'

vi.setConfig({ testTimeout: 120_000 })

const PRODUCTS = garments(400)

/** Twenty pages, and a program that can be started again and again on the same folder. */
async function openOffice() {
  const server = await useProductServer(PRODUCTS, { pageSize: 20 })
  const dataFolder = scratchFolder()
  const snapshotFolder = join(dataFolder, 'product-data')

  // Every start uses the same data folder; an earlier program should have ended before the next
  // one begins.
  async function start() {
    const env = { VELMORA_DATASOURCE_DEV_URL: server.url }
    const program = useProgram({ brand: 'norlune', dataFolder, env })
    const page = await program.mainPage()
    await openProductDialog(page)
    return { program, page }
  }

  async function expectWholeSync(page: Page): Promise<void> {
    await clickRole(page, 'product-sync')
    // The summary is filled when the sync is over, so the file is read only after that.
    await page.waitForSelector('[data-role="product-sync-summary"]:not(:empty)')
    await shown(page, '匹配到 100 个款号，共 400 行。')
    const text = readFileSync(join(snapshotFolder, 'snapshot.json'), 'utf8')
    const { rows }: ProductSnapshot = JSON.parse(text)
    // Compares all rows in their order, so a page that was lost or stored twice would show. The
    // time of change only has to be a string.
    expect(rows).toEqual(
      PRODUCTS.map((sent) => ({ ...rowOf(sent), updatedAt: expect.any(String) })),
    )
  }
  return { server, snapshotFolder, start, expectWholeSync }
}

it('says how the server failed, and goes on from there', async () => {
  const { server, start, expectWholeSync } = await openOffice()
  const { page } = await start()
  for (const [fault, sentence] of [
    [dieInBody, '现在连不上产品资料系统，且本机还没有同步过资料。'],
    [refuse(429), dataSourceMessages.RATE_LIMITED],
    [send('<html><body>网关维护中</body></html>'), dataSourceMessages.BAD_RESPONSE],
  ] as const) {
    // The fault is set before the click, and its promise is not needed, as the message in the
    // dialog tells when it has struck.
    void server.failAfter(3, fault)
    await clickRole(page, 'product-sync')
    await shown(page, sentence)
  }
  await expectWholeSync(page)
})

it('says that the disk is full, and saves all once there is room', async () => {
  const { snapshotFolder, start, expectWholeSync } = await openOffice()
  const disk = mountTinyDisk()
  // Where no disk may be mounted, a file in the folder's place refuses the write as well.
  if (disk) symlinkSync(disk.folder, snapshotFolder)
  else writeFileSync(snapshotFolder, '')
  // Registered before the program starts, so the disk is removed even if a later step fails.
  onTestFinished(() => disk?.remove())
  const { page } = await start()
  await clickRole(page, 'product-sync')
  await shown(page, dataSourceMessages.STORAGE_FAILED)

  // This removes the link or the file that stood in the way, not what the link points to, and
  // leaves the place free for a real folder.
  rmSync(snapshotFolder)
  await expectWholeSync(page)
})

it('outlives its page, its window and its process', async () => {
  const { server, start, expectWholeSync } = await openOffice()
  const first = await start()
  let goOn = () => {}
  // Holds back the answer after two pages, which are 40 rows, until the test calls `goOn`. The
  // program is thus certain to be in the middle of its sync when the page crashes.
  const held = server.failAfter(2, (...answer) => (goOn = () => sendWhole(...answer)))
  await clickRole(first.page, 'product-sync')
  await held
  const session = await first.page.createCDPSession()
  // A crashed page may not answer, so the call is not awaited and its failure is ignored.
  session.send('Page.crash').catch(() => {})
  ;(await first.program.dialogs.next()).click('重新载入')
  const reloaded = await first.program.mainPage()
  await openProductDialog(reloaded)
  // The count is still there in the new page, so the sync did not end with the old one.
  await shown(reloaded, '正在同步… 已收到 40 / 400 行')

  // The next fault is in place before the held answer is let go, or the sync could run past it.
  const stalled = server.failAfter(3, stallInBody)
  goOn()
  await stalled
  await first.program.closeMainWindow()
  // An exit code of 0 shows that a stalled answer does not keep the program from ending properly.
  expect(await first.program.ended).toBe(0)

  const second = await start()
  const stalledAgain = server.failAfter(7, stallInBody)
  await clickRole(second.page, 'product-sync')
  await stalledAgain
  // This time the process has no chance to put anything in order before it ends.
  await second.program.killHard()

  // Empties the record, so that its first entry is the first request of the third start.
  server.requests.length = 0
  await expectWholeSync((await start()).page)
  // A cursor of 200 shows that the third start goes on half way through the 400 products instead
  // of from the beginning.
  expect(server.requests[0]?.url.searchParams.get('cursor')).toBe('200')
})
