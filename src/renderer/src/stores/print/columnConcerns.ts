import { toRaw } from 'vue'
import type { PlannedStart } from '@bridge/records'
import { brand } from '@brands/registry'
import { scene } from '@/config/scene'
import type { LabelElement, SheetColumn } from '@/core/document/records'
import { jobLayout } from '@/core/printJobs/jobLayout'
import type { JobRow, LabelSource } from '@/core/printJobs/labelSource'
import { findUnfilledColumns } from '@/core/printJobs/unfilledColumns'
import { rowNumberOf } from '@/core/quantity/printRange'
import {
  bindingIssues,
  checkBindings,
  unboundElements,
  type BindingIssue,
} from '@/core/templates/bindingCheck'
import { usePrinterPolicyStore } from '../printerPolicy/printerPolicyStore'
import { useSheetStore } from '../sheet/sheetStore'
import { showElement } from '../template/showElement'
import { usePrintStore } from './printStore'
import type { StartConcern } from './startConcerns'

const texts = scene.startConcerns

interface Design {
  readonly elements: readonly LabelElement[]
}

interface PrintedSheet {
  readonly columns: readonly SheetColumn[]
  readonly rows: readonly Pick<JobRow, 'cells'>[]
}

/** A column that labels print is not there, or another one stands in its place. */
export function missingColumns({ source }: PlannedStart): StartConcern | null {
  const { isPrinterMode } = usePrinterPolicyStore()
  const found = findMissing(templatesOf(source), source)
  const [first] = found
  if (!first) return null
  const lines = found.map(({ text }) => text)
  const advice = found.every(({ isUnbound }) => isUnbound) ? texts.chooseAdvice : texts.bindAdvice
  return {
    id: 'missing-columns',
    text: [...lines, isPrinterMode ? texts.officeAdvice : advice].join('\n'),
    actions: isPrinterMode
      ? []
      : [
          {
            text: scene.bindingCheck.showSource,
            run: () => showElement(first.elementId, 'dataSource'),
          },
        ],
  }
}

/** Rows whose workbook named its columns otherwise. */
export function unfilledColumns({ source }: PlannedStart): StartConcern | null {
  const started = new Set(source.rows.map(({ id }) => id))
  const found = unfilledTexts(templatesOf(source), (rowId) => started.has(rowId))
  return found.length === 0 ? null : { id: 'unfilled-columns', text: found.join('\n') }
}

/** Whether it is told already that a row leaves all these columns blank. */
export function toldUnfilled(
  templates: readonly Design[],
  columnNames: readonly string[],
): (rowId: string | undefined) => boolean {
  const told = findUnfilled(templates)
    .filter(({ printed }) => columnNames.every((name) => printed.includes(name)))
    .flatMap(({ rows }) => rows.map(({ id }) => id))
  const rowIds = new Set<string | undefined>(told)
  return (rowId) => rowIds.has(rowId)
}

/** What the labels of the open templates lack after an import. */
export function columnNotices(): string[] {
  const { columns, rows } = useSheetStore()
  const templates = usePrintStore().selectedTemplates
  return [
    ...findMissing(templates, { columns, rows: toRaw(rows) }).map(({ text }) => text),
    ...unfilledTexts(templates),
  ]
}

const templatesOf = (source: LabelSource) => jobLayout({ ...source, rows: [] }).templates

function findMissing(templates: readonly Design[], sheet: PrintedSheet) {
  const printed = templates.flatMap(({ elements }) => elements).filter(({ visible }) => visible)
  const unbound = unboundElements(printed)
  const others = printed.filter((element) => !unbound.includes(element))
  const issues = bindingIssues(checkBindings(others, sheet.columns), others)
  return [
    ...unbound.map(({ id, name }) => {
      return { elementId: id, text: texts.columnUnbound(name), isUnbound: true }
    }),
    ...issues.map((issue) => {
      return { elementId: issue.elementId, text: tellIssue(issue, sheet), isUnbound: false }
    }),
  ]
}

function tellIssue(
  { elementName, columnKey, columnName, result }: BindingIssue,
  { columns, rows }: PrintedSheet,
): string {
  const index = columns.findIndex(({ key }) => key === result.resolvedColumnKey)
  const column = columns[index]
  const wanted = columnName.trim() || columnKey
  if (!column) return texts.columnLost(elementName, wanted)
  const example = rows.map(({ cells }) => cells[index]?.trim()).find(Boolean) ?? ''
  const elsewhere = columns.find(({ name }) => name.trim() === wanted)?.key ?? null
  const tell = brand.features.bindsByColumnLetter ? texts.letterHasOther : texts.columnReplaced
  return tell({ elementName, wanted, key: column.key, name: column.name, example, elsewhere })
}

function unfilledTexts(templates: readonly Design[], isMeant = (_rowId: string) => true): string[] {
  return findUnfilled(templates).flatMap(({ printed, filled, rows }) => {
    const lacking = rows.filter(({ id }) => isMeant(id))
    const [first] = lacking
    return first ? texts.unfilled(first.rowNumber, lacking.length, printed, filled) : []
  })
}

function findUnfilled(templates: readonly Design[]) {
  const { columns, rows, importedTables: tables } = useSheetStore()
  const raw = toRaw(rows)
  return findUnfilledColumns({ columns, rows: raw, tables }, templates).map((found) => ({
    ...found,
    rows: found.rowIndexes.map((index) => ({
      id: raw[index]?.id ?? '',
      rowNumber: rowNumberOf(index),
    })),
  }))
}
