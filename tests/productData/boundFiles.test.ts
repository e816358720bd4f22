/*
 * Checks that tag files bound to product data are brought up to date, whether open in the window
 * or not. The first test binds two files through the dialog, changes the server's data and
 * compares the rows on disk with those in the page. The second writes the bindings straight into
 * config.json, kills the program at chosen moments of its writing, and then reads both files from
 * disk. Each file must hold the prices of a single data version.
 */
import { watch, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it, vi } from 'vitest'
import { parseProject, serializeProject } from '@/core/document/parseProject'
import type { Project } from '@/core/document/records'
import { parseProductLink } from '@/core/productData/productLink'
import { scratchFolder } from '@/testing/scratchFolder'
import { clickRole } from '../harness/controlBar'
import { projectInPage, shownFile } from '../harness/mainWindow'
import { readProject } from '../harness/projectFiles'
import { useProgram } from '../harness/useProgram'
import { garments, PRICE, QUANTITY, SUPPLIERS, tagProject } from './catalogue'
import { openProductDialog, shown } from './productDialogs'
import { useProductServer } from './useProductServer'

vi.setConfig({ testTimeout: 120_000 })

// Now and then by hand: KILLS=40 npx vitest run tests/productData/boundFiles.test.ts
const kills = Number(process.env.KILLS ?? 3)
/**
 * Time for one round: the usual three kills give the test 120 seconds.
 */
const KILL_TIMEOUT_MS = 40_000
/** The file that has just been touched: a temporary one, or one that it replaced. */
const KILL_MOMENTS = [/^b\.nrlp$/, /a\.nrlp.*tmp$/, /b\.nrlp.*tmp$/, /^a\.nrlp$/]

function writeTags(folder: string, name: string, rowCount: number): string {
  const path = join(folder, name)
  // The server's quantity is 1, so a 7 marks a quantity that came from the file.
  const products = garments(rowCount).map((product) => ({ ...product, print_qty: '7' }))
  // Passing the project through the parser and serializer gives the file the form these functions
  // produce, not the bare test object.
  writeFileSync(path, serializeProject(parseProject(JSON.stringify(tagProject(products))).project))
  return path
}

const linesOf = ({ sheet }: Project) =>
  sheet.rows.map(
    ({ checked, cells }) => `${checked ? '✓' : '·'} ${cells[PRICE]} ${cells[QUANTITY]}`,
  )

it('has two files follow a new data version, one of them open', async () => {
  const server = await useProductServer(garments(5))
  const folder = scratchFolder()
  const [open, closed] = [writeTags(folder, '春款.nrlp', 2), writeTags(folder, '华纺.nrlp', 5)]
  // Kept for the end of the test, where the updates must have left the templates as they were.
  const templates = [open, closed].map((path) => readProject(path).templates)
  const env = { VELMORA_DATASOURCE_DEV_URL: server.url }
  const program = useProgram({ brand: 'norlune', files: [open], env })
  const page = await program.mainPage()
  await shownFile(page, '春款.nrlp')
  await openProductDialog(page)
  await clickRole(page, 'product-bound-files')
  await clickRole(page, 'bound-file-check')

  for (const [path, scope = ''] of [
    [open, '全部产品'],
    [closed, SUPPLIERS[1]],
  ] as const) {
    await clickRole(page, 'bound-file-add')
    ;(await program.dialogs.next()).pick(path)
    // The input belonging to a file is found by the full path in the title of the element just
    // before it. An empty scope types nothing, and the click alone leads to the choice.
    await page.locator(`[title="${path}"] + div input`).click()
    await page.keyboard.type(scope)
    await page.keyboard.press('Enter')
  }
  await clickRole(page, 'bound-file-save')
  // Four of the five rows in the second file are sizes of style 1070000, which belongs to the
  // other supplier; these are the 4 that lose their check mark.
  await shown(page, '已自动更新：新增 0 行，更新 0 行，取消勾选 4 行。')

  server.put({ sku: '1070000-1', retail_price: '259' }, { sku: '1070001-0', retail_price: '99' })
  server.remove('1070000-0')
  await clickRole(page, 'bound-file-check')
  await shown(page, '已自动更新：新增 0 行，更新 1 行，取消勾选 0 行。')

  // The removed 1070000-0 stays as an unchecked row, and 1070000-1 takes the new price but keeps
  // its 7. The three products that the file lacked were added unchecked, with the server's
  // quantity of 1.
  expect(linesOf(readProject(open))).toEqual(['· 199 7', '✓ 259 7', '· 199 1', '· 199 1', '· 99 1'])
  // Only style 1070001 is in this file's scope, so 1070000-1 stays at 199 here although the server
  // now says 259.
  expect(linesOf(readProject(closed))).toEqual([...Array(4).fill('· 199 7'), '✓ 99 7'])
  expect(linesOf(await projectInPage(page))).toEqual(linesOf(readProject(open)))
  expect([open, closed].map((path) => readProject(path).templates)).toEqual(templates)
  await shownFile(page, '春款.nrlp')
})

it(
  'leaves each file as one whole version when killed',
  { timeout: kills * KILL_TIMEOUT_MS },
  async () => {
    const products = garments(2000)
    const server = await useProductServer(products)
    // The program's own data lies in another folder, so the watcher below sees changes beside the
    // two tag files only.
    const [dataFolder, folder] = [scratchFolder(), scratchFolder()]
    const paths = ['a.nrlp', 'b.nrlp'].map((name) => writeTags(folder, name, products.length))
    const productAutoBindings = paths.map((path) => ({ path, supplier: null }))
    writeFileSync(
      join(dataFolder, 'config.json'),
      JSON.stringify({ preferences: { productAutoBindings } }),
    )
    const env = { VELMORA_DATASOURCE_DEV_URL: server.url }

    for (let round = 1; round <= kills; round++) {
      // The price names its data version.
      const version = String((round + 1) * products.length)
      server.put(...products.map(({ sku }) => ({ sku, retail_price: version })))
      const watcher = watch(folder)
      // Round 1 takes the second moment, and round 4 comes back to the first; the usual three
      // rounds thus leave the first one out.
      const moment = KILL_MOMENTS[round % KILL_MOMENTS.length]
      // The listener is in place before the program starts, so an early write is not missed.
      const writing = new Promise<void>((resolve) => {
        watcher.on('change', (_, name) => moment?.test(String(name)) && resolve())
      })
      const program = useProgram({ brand: 'norlune', dataFolder, files: paths.slice(0, 1), env })
      await writing
      await program.killHard()
      watcher.close()

      // A file that no update has reached has no data version and must still show 199 throughout.
      // Otherwise every price must equal the version stored beside it; a mixture would mean that
      // the file was cut off between two versions.
      for (const { sheet, productData } of paths.map(readProject)) {
        const price = parseProductLink(productData)?.dataVersion ?? '199'
        expect(sheet.rows.map(({ cells }) => cells[PRICE])).toEqual(products.map(() => price))
      }
    }
  },
)
