import { expect, it, vi } from 'vitest'
import { parseProject } from '@/core/document/parseProject'
import { conflictKey } from '@/core/productData/applyPlan'
import { updateBoundFile } from '@/core/productData/boundFileText'
import { columnPositions } from '@/core/productData/linkedColumns'
import type { StoredRow } from '@/core/sheet/data/storedRow'
import { seededRandom } from '@/testing/seededRandom'
import { garment, garments, SUPPLIERS } from '@tests/productData/catalogue'
import { dieInBody, refuse, sendWhole } from '@tests/productData/productServer'
import { packLaptop, type Laptop } from './testing/leaveOffice'
import { openProducts } from './testing/openProducts'

vi.hoisted(() => vi.stubEnv('VELMORA_BRAND', 'norlune'))

// Now and then by hand: SEEDS=100 npx vitest run --project node currentPrices
const seeds = Array.from({ length: Number(process.env.SEEDS ?? 2) }, (_, i) => i + 1)
const STEPS = 400
const TIMEOUT_MS = 120_000
const STYLES = ['1070000', '1070001', '1070002']
/** So few that each comes back, and that the user types what the source says, said or will say. */
const PRICES = ['159', '179', '199', '259'] as const
/** The address counts the source's changes: by it a row tells its age. */
const PRODUCTS = garments(4 * STYLES.length).map((product) => ({ ...product, origin: '0' }))

it.each(seeds)(
  'shows each price of the source, offers it or was told otherwise, and never goes back (seed %i)',
  { timeout: TIMEOUT_MS },
  async (seed) => {
    const opened = await openProducts(PRODUCTS, { pageSize: 5, isSortedBySku: true })
    const { server, page, project, sheet, products } = opened
    const path = page.path('a.nrlp')
    const { below, pick } = seededRandom(seed)
    const prices = new Map<string, string>(PRODUCTS.map(({ sku }) => [sku, '199']))
    const done: string[] = []
    /** By row and text: what was typed by hand stays until its user changes it. */
    const kept = new Set<string>()
    const isBound = seed % 2 === 0
    let changeCount = 0
    let typedCount = 0
    let laptop: Laptop | null = null
    let isAway = false

    const sku = () => garment(below(PRODUCTS.length)).sku
    const row = () => below(sheet.totalRows + 1)
    const positions = () =>
      project.productLink && columnPositions(project.productLink.columnKeys, sheet.columns)
    const keyOf = ({ id }: { id: string }, text: string) => `${id} ${text}`

    function changePrice(changed = garment(below(PRODUCTS.length))): void {
      const price = pick([...shownPrices(changed.sku), ...PRICES]) ?? ''
      prices.set(changed.sku, price)
      server.put({ ...changed, retail_price: price, origin: String(++changeCount) })
    }

    /** The source is about to agree with the user, or to go back. */
    function shownPrices(of: string): string[] {
      const at = positions()
      if (!at || at.sku === null || at.retailPrice === null) return []
      const rows = sheet.rows.filter(({ cells }) => cells[at.sku!] === of)
      return rows.map(({ cells }) => cells[at.retailPrice!] ?? '')
    }

    function remove(): void {
      const removed = sku()
      if (!prices.delete(removed)) return
      changeCount++
      server.remove(removed)
    }

    async function apply(): Promise<void> {
      await products.refreshDiff()
      const conflicts = (products.diff?.modified ?? []).flatMap(({ rowId, cells }) =>
        cells.filter(({ kind }) => kind === 'conflict').map((cell) => ({ rowId, ...cell })),
      )
      const choices = new Map(
        conflicts.map(({ rowId, column }) => [
          conflictKey(rowId, column),
          pick(['local', 'remote'] as const),
        ]),
      )
      const selection = below(3) === 0 ? new Set([sku(), sku(), sku()]) : null
      await products.apply(choices, selection)
    }

    function editPrice(): void {
      const at = positions()
      const rowIndex = row()
      const edited = sheet.rows[rowIndex]
      if (!at || at.retailPrice === null || !edited) return
      const text = pick([...PRICES, `特价${++typedCount}`])
      kept.add(keyOf(edited, text))
      sheet.setCell(rowIndex, at.retailPrice, text)
    }

    /**
     * A sheet knows one price of the source for each product. Where it has a product twice, that is the
     * older row's: the newer row is not told when the source goes back to it.
     */
    async function append(): Promise<void> {
      if (sheet.totalRows > 40) return
      const rowCount = sheet.totalRows
      await opened.load([pick(STYLES) ?? ''], 'append')
      const at = positions()
      if (!at || at.sku === null || at.retailPrice === null) return
      const ageOf = ({ cells }: StoredRow) => Number(cells[at.origin ?? -1])
      for (const added of sheet.rows.slice(rowCount)) {
        for (const held of sheet.rows.slice(0, rowCount)) {
          if (held.cells[at.sku] !== added.cells[at.sku]) continue
          const newer = ageOf(held) > ageOf(added) ? held : added
          kept.add(keyOf(newer, newer.cells[at.retailPrice] ?? ''))
        }
      }
    }

    function agesBySku(rows: readonly StoredRow[]): Map<string, number> {
      const at = positions()
      const ages = new Map<string, number>()
      if (!at || at.sku === null || at.origin === null) return ages
      for (const { cells } of rows) {
        const of = cells[at.sku] ?? ''
        ages.set(of, Math.max(ages.get(of) ?? 0, Number(cells[at.origin])))
      }
      return ages
    }

    async function saveAndOpen(): Promise<void> {
      page.choose(path)
      await project.save()
      await open()
    }

    async function open(): Promise<void> {
      await project.openProject(path)
      await products.check()
    }

    async function bind(): Promise<void> {
      await saveAndOpen()
      const supplier = pick([null, ...SUPPLIERS]) ?? null
      await products.saveBindings([{ path, supplier }])
    }

    async function travel(): Promise<void> {
      if (!laptop) return
      await saveAndOpen()
      isAway = !isAway
      if (isAway) laptop.sitDown()
      else laptop.goBack()
      await open()
    }

    /** Both computers look after the file, and the other one is behind. */
    async function updateElsewhere(): Promise<void> {
      if (!laptop || isAway) return
      await saveAndOpen()
      const content = await page.text('a.nrlp')
      const { rows: remote, status } = laptop
      const update = updateBoundFile({
        content,
        remote,
        supplier: null,
        dataVersion: status.dataVersion ?? '',
        dataTime: status.dataTime,
        now: new Date().toISOString(),
        isOpen: false,
      })
      if (update.kind !== 'write') return
      const [before, after] = [content, update.text].map((text) => parseProject(text).project.sheet)
      const ages = agesBySku(after!.rows)
      for (const [of, age] of agesBySku(before!.rows)) {
        expect(ages.get(of), `${of} was updated`).toBeGreaterThanOrEqual(age)
      }
      await page.put('a.nrlp', update.text)
      await open()
    }

    /** Until the source has nothing newer. */
    async function sync(): Promise<boolean> {
      for (;;) {
        const changesBefore = changeCount
        const result = await products.syncNow()
        if (!result.ok) return false
        if (result.skipped && changeCount === changesBefore) return true
      }
    }

    const steps: Record<string, () => unknown> = {
      changePrice,
      changePrices: () => [1, 2, 3].forEach(() => changePrice()),
      remove,
      refuse: () => void server.failAfter(below(4), refuse(503)),
      cut: () => void server.failAfter(below(4), dieInBody),
      changeMeanwhile: () =>
        void server.failAfter(below(4), (...answer) => {
          changePrice()
          sendWhole(...answer)
        }),
      load: () => opened.load(below(2) > 0 ? null : [pick(STYLES) ?? ''], 'overwrite'),
      append,
      apply,
      undo: () => sheet.undo(),
      undoMore: () => [1, 2, 3].forEach(() => sheet.undo()),
      redo: () => sheet.redo(),
      editPrice,
      editPrices: () => [1, 2, 3, 4, 5].forEach(editPrice),
      editName: () => {
        const colIndex = positions()?.productName
        if (colIndex != null) sheet.setCell(row(), colIndex, `名${below(99)}`)
      },
      deleteRow: () => sheet.deleteRows([row()]),
      insertColumn: () => sheet.columns.length < 20 && sheet.insertColumns(below(14), 1),
      deleteColumn: () => sheet.deleteColumns([below(14)]),
      sort: () => sheet.sortRows(below(14), 'asc'),
      saveAndOpen,
      async packLaptop() {
        if (isAway) return
        remove()
        if (await sync()) laptop = await packLaptop()
        // Products that only the office comes to know.
        PRODUCTS.filter(({ sku: of }) => !prices.has(of)).forEach((product) => changePrice(product))
        if (await sync()) await opened.load(null)
      },
      travel,
      ...(isBound && { bind, unbind: () => products.saveBindings([]), updateElsewhere }),
    }

    function silent(): string[] {
      const at = positions()
      if (!at || at.sku === null || at.retailPrice === null) return []
      const offered = new Set(
        products.banner &&
          products.diff?.modified.flatMap(({ rowId, cells }) =>
            cells.some(({ column }) => column === 'retailPrice') ? [rowId] : [],
          ),
      )
      return sheet.rows.flatMap(({ id, cells }) => {
        const [local = '', price] = [cells[at.retailPrice!], prices.get(cells[at.sku!] ?? '')]
        const isAnswered =
          price === undefined ||
          local === price ||
          // Its column was deleted, and came back with a load.
          local === '' ||
          kept.has(keyOf({ id }, local)) ||
          offered.has(id)
        return isAnswered ? [] : [`${cells[at.sku!]}: ${local}, not ${price}`]
      })
    }

    /** What the laptop offers although the sheet is ahead of it. */
    async function outdated(): Promise<string[]> {
      await products.refreshDiff()
      const ages = new Map(laptop?.rows.map(({ sku: of, fields }) => [of, Number(fields.origin)]))
      const { modified = [], removed = [] } = products.diff ?? {}
      const at = positions()?.origin
      if (at == null) return []
      return [...modified, ...removed].flatMap(({ sku: of, rowIndex }) => {
        const age = Number(sheet.rows[rowIndex]?.cells[at])
        const offeredAge = ages.get(of) ?? Number(laptop?.status.dataVersion) - PRODUCTS.length
        return offeredAge < age ? [`${of}: ${offeredAge} for ${age}`] : []
      })
    }

    for (let step = 0; step < STEPS; step++) {
      // Between two others: a price has to go and come back while its row stays.
      const name = pick(step % 2 ? ['changePrices', 'editPrices'] : Object.keys(steps)) ?? ''
      done.push(name)
      await steps[name]?.()
      if (below(3) > 0) continue
      const story = () => done.slice(-30).join(' ')
      if (isAway) {
        expect(await outdated(), story()).toEqual([])
        continue
      }
      const isCurrent = await sync()
      done.push(isCurrent ? 'sync' : 'failed sync')
      if (isCurrent) expect(silent(), story()).toEqual([])
    }
    await products.check()
  },
)
