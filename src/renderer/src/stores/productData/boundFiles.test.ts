/*
 * Tests how project files bound to the product data follow it, with a server and files on disk.
 * openBound prepares one file that is current and then changes a price on the server, so the next
 * check has one row to update. The tests interfere at chosen moments, through page.during or a
 * busy user, and then compare the notice with the bytes in the file. In most refusals the file
 * must stay exactly as it was.
 */
import { writeFileSync } from 'node:fs'
import { expect, it, onTestFinished, vi } from 'vitest'
import { productTexts } from '@/config/productTexts'
import { indexToColumnKey } from '@/core/document/columnKeys'
import { parseProject } from '@/core/document/parseProject'
import { garments, PRICE, tagProject } from '@tests/productData/catalogue'
import { openProducts } from './testing/openProducts'
import { CHECK_INTERVAL_MS } from './useProductData'

// Hoisted above the imports, because modules that read the brand while loading would otherwise
// miss it.
vi.hoisted(() => vi.stubEnv('VELMORA_BRAND', 'norlune'))
vi.setConfig({ testTimeout: 30_000 })

/** A bound file that is current, and a new price on the server. */
async function openBound({ isOpen = false } = {}) {
  const opened = await openProducts(garments(1))
  const { server, page, project, products } = opened
  const path = page.path('a.nrlp')
  await page.put('a.nrlp', JSON.stringify(tagProject(garments(1))))
  await products.saveBindings([{ path, supplier: null }])
  await products.check()
  if (isOpen) await project.openProject(path)
  // The sync and second check settle everything up to here, so that the price put next is the one
  // difference left.
  await products.syncNow()
  await products.check()
  server.put({ sku: '1070000-0', retail_price: '259' })

  // Runs one check and gives the notice stored for the file, or undefined if it has none.
  async function checked() {
    await products.check()
    return products.bindingResults.get(path)
  }
  return { ...opened, path, checked }
}

it('has the open project follow its file, which then counts as saved', async () => {
  const { server, page, project, sheet, checked, column } = await openBound({ isOpen: true })
  sheet.setCell(0, 1, '改过的')
  // With the price as the barcode, equal prices count as duplicates. That makes it visible below
  // whether the sheet recomputes them.
  sheet.setPrintConfig({ ...sheet.printConfig, barcodeColumnKey: indexToColumnKey(PRICE) })
  await project.save()
  // More products than come in one piece.
  const added = garments(2500).slice(1)
  // 2,499 new products and one new price, hence the notice of 2,499 added and 1 modified.
  server.put(...added, { sku: '1070000-0', retail_price: '259' })
  const { loadGeneration } = project
  const text = productTexts.autoDone(added.length, 1, 0)
  expect(await checked()).toBe(text)
  expect(column(PRICE)).toEqual(['259', ...added.map(() => '199')])
  // The added rows all share 199 and so are duplicates, while the one row at 259 is not.
  expect(sheet.duplicateRowIndexes.size).toBe(added.length)

  // The meta data is compared apart: a snapshot stamps a later time than the one written to the
  // file.
  const { meta, ...shown } = project.snapshot()
  const { meta: written, ...onDisk } = parseProject(await page.text('a.nrlp')).project
  expect(shown).toEqual(onDisk)
  expect(project.meta).toEqual(written)
  expect(meta.updatedAt > written.updatedAt).toBe(true)

  // The disk check must recognise the program's own write. An unchanged loadGeneration shows that
  // the project was not loaded again.
  await project.checkDisk()
  const saved = { isDirty: false, diskChanged: null, diskCheckPending: false, loadGeneration }
  expect(project).toMatchObject(saved)
  expect(project.warnings).toContain(text)
  // A step of before would bring back the old price.
  expect(sheet.canUndo).toBe(false)
})

it('lets the project first follow another program that has changed the open file', async () => {
  const { page, project, checked, column } = await openBound({ isOpen: true })
  await page.put('a.nrlp', JSON.stringify(tagProject(garments(2))))
  // The open project does not know the other program's version yet, so the update waits until the
  // disk check has brought it in.
  expect(await checked()).toBe(productTexts.autoDeferred)
  expect(project.diskCheckPending).toBe(true)
  await project.checkDisk()
  // No further check is called: 259 has to arrive by itself after the project has followed the
  // file.
  await expect.poll(() => column(PRICE)).toEqual(['259', '199'])
  expect(project.isDirty).toBe(false)
})

it('waits while the user is busy with the open file or has not saved it', async () => {
  const { page, project, sheet, user, checked } = await openBound({ isOpen: true })
  const before = await page.text('a.nrlp')
  user.isBusy = true
  expect(await checked()).toBe(productTexts.autoDeferred)
  user.isBusy = false
  // The edit falls between reading the file and writing it. It then stays unsaved, which is why
  // the following check is deferred as well.
  page.during('dataSource:planBoundFile', () => sheet.setCell(0, 1, '刚输入的'))
  expect(await checked()).toBe(productTexts.autoDeferred)
  expect(await checked()).toBe(productTexts.autoDeferred)
  expect(await page.text('a.nrlp')).toBe(before)

  await project.save()
  expect(await checked()).toBe(productTexts.autoDone(0, 1, 0))
  // The update changes the price and leaves the cell that the user typed.
  expect(sheet.rows[0]?.cells[1]).toBe('刚输入的')
})

// Covers both later requests of an update, so an edit is noticed right up to the write.
it.each(['dataSource:plannedChanges', 'dataSource:writeBoundFile'] as const)(
  'leaves the old file when the user types during %s',
  async (request) => {
    const { page, project, sheet, checked } = await openBound({ isOpen: true })
    const before = await page.text('a.nrlp')
    page.during(request, () => sheet.setCell(0, 1, '刚输入的'))
    expect(await checked()).toBe(productTexts.autoDeferred)
    expect(await page.text('a.nrlp')).toBe(before)
    // A deferred update must not leave the project believing that its file was changed by someone
    // else.
    expect([await project.save(), project.diskConflict]).toEqual([true, null])
  },
)

it('brings the files up to the sync that the user asks for during an update', async () => {
  const { server, page, products } = await openBound()
  let asked: Promise<unknown> | null = null
  // The second price arrives while the file is being written with the first. The run under way has
  // to notice the newer sync and go round again, or the file would end at 259.
  page.during('dataSource:writeBoundFile', () => {
    server.put({ sku: '1070000-0', retail_price: '299' })
    asked = products.syncNow()
  })
  await products.check()
  await asked
  expect(JSON.parse(await page.text('a.nrlp')).sheet.rows[0].cells[PRICE]).toBe('299')
})

it('keeps the bytes of a program that replaced the file between reading and writing', async () => {
  const { page, path, checked } = await openBound()
  const theirs = JSON.stringify(tagProject(garments(3)))
  // Written synchronously, so the other program's bytes are in place before the hook returns.
  page.during('dataSource:writeBoundFile', () => writeFileSync(path, theirs))
  expect(await checked()).toBe(productTexts.autoDeferred)
  expect(await page.text('a.nrlp')).toBe(theirs)
})

// Broken JSON, a version of 9.0 and an active template that does not exist: each must give the
// failure notice and leave the text untouched.
it.each([
  ['no project', '{'],
  ['of a newer version', JSON.stringify({ ...tagProject([]), version: '9.0' })],
  ['in need of repair', JSON.stringify({ ...tagProject([]), activeTemplateId: 'gone' })],
])('does not touch a file that is %s', async (_, text) => {
  const { page, checked } = await openBound()
  await page.put('a.nrlp', text)
  // The elements are evaluated in order, so the file is read after the check has ended.
  expect([await checked(), await page.text('a.nrlp')]).toEqual([productTexts.autoFailed, text])
})

it('writes nothing into a file that has lost a product column', async () => {
  const { project, sheet, checked } = await openBound({ isOpen: true })
  sheet.deleteColumns([2])
  // Saved first, since an unsaved edit would give the deferred notice instead of the invalid one.
  await project.save()
  expect(await checked()).toBe(productTexts.autoInvalid)
})

it('checks by itself every half hour, and asks nothing while nothing is linked', async () => {
  // Just the interval is faked. Promises and timeouts stay real, as the polling below depends on
  // them.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  onTestFinished(() => void vi.useRealTimers())
  const { server, products, load } = await openProducts()
  // Forgets what opening has already asked, so that the list shows the check's own requests.
  server.requests.length = 0
  await products.check()
  expect(server.requests).toEqual([])

  await load(null)
  server.remove('1070000-0')
  vi.advanceTimersByTime(CHECK_INTERVAL_MS)
  await expect.poll(() => products.banner?.removed, { timeout: 20_000 }).toBe(1)
})
