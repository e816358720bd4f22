import { expect, it, vi } from 'vitest'
import { conflictKey } from '@/core/productData/applyPlan'
import { columnPositions } from '@/core/productData/linkedColumns'
import { seededRandom } from '@/testing/seededRandom'
import { garment, garments, SUPPLIERS } from '@tests/productData/catalogue'
import { dieInBody, refuse, sendWhole } from '@tests/productData/productServer'
import { openProducts } from './testing/openProducts'

vi.hoisted(() => vi.stubEnv('VELMORA_BRAND', 'norlune'))

// Now and then by hand: SEEDS=100 npx vitest run --project node currentPrices
const seeds = Array.from({ length: Number(process.env.SEEDS ?? 2) }, (_, i) => i + 1)
const STEPS = 400
const TIMEOUT_MS = 120_000
const STYLES = ['1070000', '1070001', '1070002']
const PRODUCTS = garments(4 * STYLES.length)

it.each(seeds)(
  'shows each price of the source, offers it or was told otherwise (seed %i)',
  { timeout: TIMEOUT_MS },
  async (seed) => {
    const opened = await openProducts(PRODUCTS, { pageSize: 5, isSortedBySku: true })
    const { server, page, project, sheet, products, load } = opened
    const path = page.path('a.nrlp')
    const { below, pick } = seededRandom(seed)
    const prices = new Map<string, string>(PRODUCTS.map(({ sku }) => [sku, '199']))
    const done: string[] = []
    /** What the user has seen, and kept in the sheet. */
    const kept = new Set<string>()
    /** What he typed, each text once, and the price that the product had then. */
    const typed = new Map<string, string | undefined>()
    let lastPrice = 1000

    const sku = () => garment(below(PRODUCTS.length)).sku
    const row = () => below(sheet.totalRows + 1)
    const positions = () =>
      project.productLink && columnPositions(project.productLink.columnKeys, sheet.columns)

    function changePrice(): void {
      const changed = garment(below(PRODUCTS.length))
      prices.set(changed.sku, String(++lastPrice))
      server.put({ ...changed, retail_price: String(lastPrice) })
    }

    function remove(): void {
      const removed = sku()
      if (prices.delete(removed)) server.remove(removed)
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
      const { ok } = await products.apply(choices, selection)
      if (!ok) return
      for (const { rowId, column, local, remote } of conflicts) {
        if (column === 'retailPrice' && choices.get(conflictKey(rowId, column)) === 'local') {
          kept.add(`${rowId} ${local} ${remote}`)
        }
      }
    }

    function editPrice(): void {
      const colIndex = positions()?.retailPrice
      const rowIndex = row()
      const { cells } = sheet.rows[rowIndex] ?? {}
      if (colIndex == null || !cells) return
      const text = `特价${typed.size}`
      typed.set(text, prices.get(cells[positions()?.sku ?? -1] ?? ''))
      sheet.setCell(rowIndex, colIndex, text)
    }

    async function saveAndOpen(): Promise<void> {
      page.choose(path)
      await project.save()
      await project.openProject(path)
      await products.check()
    }

    async function bind(): Promise<void> {
      await saveAndOpen()
      const supplier = pick([null, ...SUPPLIERS]) ?? null
      await products.saveBindings([{ path, supplier }])
    }

    /** Until the source has nothing newer. */
    async function sync(): Promise<boolean> {
      for (;;) {
        const priceBefore = lastPrice
        const result = await products.syncNow()
        if (!result.ok) return false
        if (result.skipped && lastPrice === priceBefore) return true
      }
    }

    const steps: Record<string, () => unknown> = {
      changePrice,
      changePrices: () => [1, 2, 3].forEach(changePrice),
      remove,
      refuse: () => void server.failAfter(below(4), refuse(503)),
      cut: () => void server.failAfter(below(4), dieInBody),
      changeMeanwhile: () =>
        void server.failAfter(below(4), (...answer) => {
          changePrice()
          sendWhole(...answer)
        }),
      load: () => load(below(2) > 0 ? null : [pick(STYLES) ?? '']),
      append: () => sheet.totalRows < 40 && load([pick(STYLES) ?? ''], 'append'),
      apply,
      undo: () => sheet.undo(),
      undoMore: () => [1, 2, 3].forEach(() => sheet.undo()),
      redo: () => sheet.redo(),
      editName: () => {
        const colIndex = positions()?.productName
        if (colIndex != null) sheet.setCell(row(), colIndex, `名${below(99)}`)
      },
      deleteRow: () => sheet.deleteRows([row()]),
      insertColumn: () => sheet.columns.length < 20 && sheet.insertColumns(below(14), 1),
      deleteColumn: () => sheet.deleteColumns([below(14)]),
      sort: () => sheet.sortRows(below(14), 'asc'),
      saveAndOpen,
      // A file that follows the source by itself keeps whatever was typed, and asks nobody.
      ...(seed % 2 ? { editPrice } : { bind, unbind: () => products.saveBindings([]) }),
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
          typed.get(local) === price ||
          kept.has(`${id} ${local} ${price}`) ||
          offered.has(id)
        return isAnswered ? [] : [`${cells[at.sku!]}: ${local}, not ${price}`]
      })
    }

    for (let step = 0; step < STEPS; step++) {
      const name = pick(Object.keys(steps)) ?? ''
      done.push(name)
      await steps[name]?.()
      if (below(3) > 0) continue
      const isCurrent = await sync()
      done.push(isCurrent ? 'sync' : 'failed sync')
      if (isCurrent) expect(silent(), done.slice(-30).join(' ')).toEqual([])
    }
    await products.check()
  },
)
