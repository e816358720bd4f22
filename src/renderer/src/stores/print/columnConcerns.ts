import { toRaw } from 'vue'
import type { PlannedStart } from '@bridge/records'
import { brand } from '@brands/registry'
import { scene } from '@/config/scene'
import type { LabelElement, SheetColumn } from '@/core/document/records'
import { jobLayout } from '@/core/printJobs/jobLayout'
import type { JobRow } from '@/core/printJobs/labelSource'
import { findUnfilledColumns } from '@/core/printJobs/unfilledColumns'
import { rowNumberOf } from '@/core/quantity/printRange'
import { bindingIssues, checkBindings, type BindingIssue } from '@/core/templates/bindingCheck'
import { usePrinterPolicyStore } from '../printerPolicy/printerPolicyStore'
import { useSheetStore } from '../sheet/sheetStore'
import { showElement } from '../template/showElement'
import { usePrintStore } from './printStore'
import type { StartConcern } from './startConcerns'

const texts = scene.startConcerns

interface PrintedSheet {
  readonly columns: readonly SheetColumn[]
  readonly rows: readonly Pick<JobRow, 'cells'>[]
}

/** A column that labels print is not there, or another one stands in its place. */
export function missingColumns({ source }: PlannedStart): StartConcern | null {
  const { isPrinterMode } = usePrinterPolicyStore()
  const elements = jobLayout({ ...source, rows: [] }).templates.flatMap((template) => {
    return template.elements
  })
  const issues = issuesOf(elements, source.columns)
  const [first] = issues
  if (!first) return null
  const lines = issues.map((issue) => tellIssue(issue, source))
  return {
    id: 'missing-columns',
    text: [...lines, isPrinterMode ? texts.officeAdvice : texts.bindAdvice].join('\n'),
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
  const text = unfilledText((rowId) => started.has(rowId))
  return text === null ? null : { id: 'unfilled-columns', text: text + texts.unfilledAdvice }
}

/** What the labels of the open templates lack after an import. */
export function columnNotices(): string[] {
  const { columns, rows } = useSheetStore()
  const elements = usePrintStore().selectedTemplates.flatMap((template) => template.elements)
  const unfilled = unfilledText(() => true)
  return [
    ...issuesOf(elements, columns).map((issue) => tellIssue(issue, { columns, rows: toRaw(rows) })),
    ...(unfilled === null ? [] : [unfilled + texts.unfilledAdvice]),
  ]
}

function issuesOf(elements: readonly LabelElement[], columns: readonly SheetColumn[]) {
  const printed = elements.filter(({ visible }) => visible)
  return bindingIssues(checkBindings(printed, columns), printed)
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

function unfilledText(isMeant: (rowId: string) => boolean): string | null {
  const { columns, rows } = useSheetStore()
  const raw = toRaw(rows)
  const found = findUnfilledColumns(columns, raw, usePrintStore().selectedTemplates)
  const lacking = found?.rowIndexes.filter((index) => isMeant(raw[index]?.id ?? '')) ?? []
  const [first] = lacking
  if (!found || first === undefined) return null
  return texts.unfilled(rowNumberOf(first), lacking.length, found.printed, found.filled)
}
