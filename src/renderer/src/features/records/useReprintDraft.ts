import { computed, reactive, ref } from 'vue'
import { scene } from '@/config/scene'
import { clamp } from '@/core/clamp'
import type { PrintLog, SheetColumn, Template } from '@/core/document/records'
import { loggedTemplateIds } from '@/core/printLogs/loggedLabels'
import { resolve } from '@/core/printLogs/reprintResolution'
import { unsentLabels } from '@/core/printLogs/unsentLabels'
import { rowNumberOf } from '@/core/quantity/printRange'
import type { ReprintRequest } from './reprintSnapshot'
import { reviewDialogTexts } from './reviewDialogTexts'

export interface ReprintSubject {
  readonly log: PrintLog
  /** All records of the project, oldest first. */
  readonly logs: readonly PrintLog[]
  readonly rows: readonly { readonly id: string; readonly cells: readonly string[] }[]
  readonly columns: readonly SheetColumn[]
  readonly templates: readonly Template[]
  /** What the job has not sent of these templates is ticked at first. */
  readonly restOf?: readonly string[]
  /** The only rows on offer, ticked at first. */
  readonly rowIds?: ReadonlySet<string>
}

/** A row of the record that the sheet still has. */
export interface ReprintLine {
  readonly rowId: string
  readonly rowNumber: number
  readonly keyValue: string
  /** The value of the article that the record spoke of, where the row holds another one now. */
  readonly formerKeyValue: string | null
  readonly originalQty: number
  /** It has all its labels of the templates that are to print. */
  readonly submitted: boolean
}

/** What the user wants printed again of one record. `subject` is reactive. */
export function useReprintDraft(subject: ReprintSubject) {
  const { log } = subject
  const resolution = computed(() => resolve(log, subject.rows, subject.templates))
  const isDeleted = computed(() => resolution.value.templateStatus === 'deleted')
  const offersAll = computed(() => (log.templates?.length ?? 0) > 1 && !isDeleted.value)
  const unsent = computed(() => unsentLabels(log, subject.logs))
  const loggedIds = loggedTemplateIds(log)

  const ticked = reactive(new Set(subject.rowIds))
  /** Rows of which only the rest is wanted. */
  const rests = reactive(new Set<string>())
  /** As typed. */
  const quantities = reactive(new Map<string, number>())
  const firstId = isDeleted.value ? subject.templates[0]?.id : log.templateId
  const templateId = ref(firstId ?? '')
  const mode = ref<'all' | 'one'>(offersAll.value ? 'all' : 'one')

  const printedIds = computed(() => {
    if (mode.value === 'all') return loggedIds
    // Another template takes the place of one that is gone.
    const lostId = loggedIds.find((id) => !subject.templates.some((template) => template.id === id))
    return [loggedIds.includes(templateId.value) ? templateId.value : (lostId ?? '')]
  })
  const missingOf = (rowId: string) => printedIds.value.map((id) => unsent.value(rowId, [id]))

  const formerKeyValues = new Map(log.rowSnapshots?.map((row) => [row.rowId, row.barcodeValue]))
  const lines = computed(() => {
    const { rows, columns } = subject
    const column = columns.findIndex(({ key }) => key === log.barcodeColumnKey)
    return resolution.value.items.flatMap(({ rowIndex, ...item }): ReprintLine[] => {
      if (rowIndex === null || subject.rowIds?.has(item.rowId) === false) return []
      const keyValue = rows[rowIndex]?.cells[column] ?? scene.reprint.noValue
      const former = formerKeyValues.get(item.rowId)
      const formerKeyValue = former && former !== keyValue ? former : null
      const submitted = missingOf(item.rowId).every((pieces) => pieces === 0)
      return [{ ...item, rowNumber: rowNumberOf(rowIndex), keyValue, formerKeyValue, submitted }]
    })
  })

  function quantityOf({ rowId, originalQty }: ReprintLine): number {
    const proposed = rests.has(rowId) ? Math.max(...missingOf(rowId)) : originalQty
    return quantities.get(rowId) ?? proposed
  }

  /**
   * A rest ends with the row's last label: what is wanted beyond it are spoiled ones before. Everything
   * else begins with the row's first.
   */
  function selectionOf(line: ReprintLine): ReprintRequest['selections'][number] {
    const { rowId, originalQty } = line
    const quantity = quantityOf(line)
    const missing = missingOf(rowId)
    const left = Math.max(...missing)
    const isRest = rests.has(rowId) && left > 0
    const piecesBefore = isRest ? Math.max(0, originalQty - Math.max(quantity, left)) : 0
    const newPieces = missing.map((pieces) =>
      clamp(piecesBefore + quantity - (originalQty - pieces), 0, Math.min(quantity, pieces)),
    )
    return { rowId, quantity, piecesBefore, newPieces }
  }

  /** Null until a row is ticked and a template chosen. */
  const request = computed((): ReprintRequest | null => {
    const selections = lines.value.filter(({ rowId }) => ticked.has(rowId)).map(selectionOf)
    const hasTemplate = subject.templates.some(({ id }) => id === templateId.value)
    if (selections.length === 0 || !hasTemplate) return null
    return {
      originalLog: log,
      reprintOf: log.id,
      templateId: templateId.value,
      selections,
      allTemplates: offersAll.value && mode.value === 'all',
      isRest: subject.restOf !== undefined && log.reprintOf === null,
      isUpdate: subject.rowIds !== undefined,
    }
  })

  function selectUnsubmitted(wantedIds: readonly string[] = loggedIds): void {
    const isUneven = log.rowIds.some((rowId) => new Set(missingOf(rowId)).size > 1)
    if (isUneven || wantedIds.length < loggedIds.length) {
      // Together they would repeat labels that one of them has printed: each gets its own turn.
      const isUnfinished = (id: string) => log.rowIds.some((rowId) => unsent.value(rowId, [id]) > 0)
      mode.value = 'one'
      templateId.value = wantedIds.find(isUnfinished) ?? ''
    }
    for (const { rowId, submitted } of lines.value) {
      if (submitted) continue
      ticked.add(rowId)
      rests.add(rowId)
    }
  }
  if (subject.restOf) selectUnsubmitted(subject.restOf)

  /** Beside a rest: what the job still lacks of templates that do not print with it. */
  const laterTemplates = computed(() =>
    subject.templates.flatMap(({ id, name }) => {
      if (rests.size === 0 || printedIds.value.includes(id)) return []
      const pieces = lines.value.reduce((sum, { rowId }) => sum + unsent.value(rowId, [id]), 0)
      return pieces > 0 ? { name, pieces } : []
    }),
  )

  return {
    templateStatus: computed(() => resolution.value.templateStatus),
    missingRows: computed(() => describeMissingRows(log, resolution.value.missingRowIds)),
    offersAll,
    laterTemplates,
    lines,
    ticked,
    templateId,
    mode,
    request,
    quantityOf,
    setQuantity(rowId: string, typed: string): void {
      const quantity = Number(typed)
      quantities.set(rowId, Number.isFinite(quantity) && quantity > 0 ? Math.floor(quantity) : 0)
      if (quantity >= 1) ticked.add(rowId)
    },
    tick(rowId: string, isTicked: boolean): void {
      if (isTicked) ticked.add(rowId)
      else ticked.delete(rowId)
    },
    selectUnsubmitted,
  }
}

function describeMissingRows(log: PrintLog, rowIds: readonly string[]): string[] {
  const snapshots = new Map(log.rowSnapshots?.map((snapshot) => [snapshot.rowId, snapshot]))
  const places = new Map(log.rowIds.map((rowId, index) => [rowId, index + 1]))
  return rowIds.map((rowId) => {
    const { barcodeValue, rowNumber = 0 } = snapshots.get(rowId) ?? {}
    if (barcodeValue) return reviewDialogTexts.missingBarcode(barcodeValue)
    return Number.isInteger(rowNumber) && rowNumber >= rowNumberOf(0)
      ? reviewDialogTexts.missingRow(rowNumber)
      : reviewDialogTexts.missingBatchRow(places.get(rowId) ?? 1)
  })
}
