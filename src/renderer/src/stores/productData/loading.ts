import { productTexts } from '@/config/productTexts'
import { now } from '@/core/identifiers'
import { filterProductRows, type ProductImportScope } from '@/core/productData/importScopes'
import { cellAt, skusIn } from '@/core/productData/linkedColumns'
import {
  extendLink,
  importedColumnKeys,
  keptRows,
  loadableSheet,
} from '@/core/productData/loadPlan'
import { PRODUCT_COLUMNS, type ProductRow } from '@/core/productData/productColumns'
import { createProductLink, type ProductColumnKeys } from '@/core/productData/productLink'
import { isInPrintRange } from '@/core/quantity/printRange'
import type { ImportMode } from '@/core/sheet/data/prepareImport'
import { isAllOut } from '@/stores/printLog/isAllOut'
import { findPrintedRows } from '@/stores/printLog/printedRows'
import { sameProject } from '@/stores/project/projectLife'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useActivityStore } from '@/stores/ui/activityStore'
import type { LinkDiff } from './linkDiff'
import type { ProductSource } from './productSource'
import { useProductUpdates } from './productUpdates'

type ProductLoadResult = { ok: true; rows: number } | { ok: false; message: string }

const LOAD_FAILED = { ok: false, message: productTexts.loadFailed } as const
const SKU_LABEL = 'SKU号'

/** Product rows into the sheet, and the link that remembers them. */
export function loading(source: ProductSource, { refreshDiff }: Pick<LinkDiff, 'refreshDiff'>) {
  const project = useProjectStore()
  const sheet = useSheetStore()

  /** Of the recent rows only those that the sheet lacks: the others are updates to apply. */
  function rowsForImport(rows: readonly ProductRow[], scope: ProductImportScope, recent: boolean) {
    const scoped = filterProductRows(rows, [scope])
    if (!recent) return scoped
    const link = project.productLink
    const position = sheet.columns.findIndex(({ key, name }) =>
      link ? key === link.columnKeys.sku : name === SKU_LABEL,
    )
    const present = new Set(sheet.rows.map((row) => cellAt(row, position)))
    return scoped.filter(({ sku }) => !present.has(sku))
  }

  /** Rows that were left out, or are printing now, belong to an order that goes on. */
  function isOrderOut(): boolean {
    const { rows, printConfig } = sheet
    const isWhole = rows.every((row, rowIndex) => isInPrintRange(printConfig, rowIndex, row))
    return isWhole && isAllOut() && !useActivityStore().diskPrinting()
  }

  async function load(
    scope: ProductImportScope,
    mode: ImportMode,
    recent = false,
  ): Promise<ProductLoadResult> {
    const isSameProject = sameProject()
    const isUndisturbed = source.undisturbed()
    const rows = rowsForImport(await source.allRemoteRows(recent), scope, recent)
    const printed = await findPrintedRows()
    // The rows were meant for the project that was open when they were asked for.
    if (!isUndisturbed() || !isSameProject()) return LOAD_FAILED
    if (rows.length === 0) return { ok: false, message: productTexts.loadEmpty }

    const link = project.productLink
    const previous = mode === 'append' ? link : null
    const kept = link && !previous ? keptRows(rows, sheet, link, printed) : null
    // The prices of an order that is out are no matter of the next one.
    const reprintSkus = kept && !isOrderOut() ? kept.reprintSkus : []
    const heldSkus = previous ? skusIn(sheet, previous.columnKeys) : new Set<string>()
    const columnKeys = importProducts(rows, mode, kept?.rowIds)
    if (!columnKeys) return LOAD_FAILED
    if (kept) useProductUpdates().count++
    // Recent rows are picked by hand: they open no scope for later products.
    const styleNos = recent ? [] : scope.styleNos && [...scope.styleNos]
    const scopes = [{ styleNos, suppliers: [...scope.suppliers] }]
    const fresh = createProductLink(rows, styleNos, source.dataVersion.value, columnKeys, now())
    project.setProductLink(
      previous
        ? extendLink(previous, fresh, recent ? [] : scopes, heldSkus)
        : { ...fresh, importScopes: scopes, reprintSkus },
    )
    await refreshDiff()
    return { ok: true, rows: rows.length }
  }

  /** Answers where the product columns are now; null when the sheet refused. */
  function importProducts(
    products: readonly ProductRow[],
    mode: ImportMode,
    rowIds?: readonly (string | undefined)[],
  ): ProductColumnKeys | null {
    const { columnNames, rows } = loadableSheet(products)
    // Under whatever names the user gave to the linked columns; lost ones are found by their labels.
    const link = project.productLink
    const linkedKeys = link ? PRODUCT_COLUMNS.map(({ key }) => link.columnKeys[key]) : []
    if (!sheet.importRows(mode, columnNames, rows, linkedKeys, rowIds)) return null
    const match = mode === 'append' ? sheet.lastImportResult?.columnMatch : undefined
    return importedColumnKeys(match, match ? sheet.columns.length - match.newColumns.length : 0)
  }

  return {
    rowsForImport,
    load: (...choice: Parameters<typeof load>) => useProductUpdates().run(() => load(...choice)),
  }
}
