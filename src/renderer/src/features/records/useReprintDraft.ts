import { computed, reactive, ref } from 'vue'
import { scene } from '@/config/scene'
import type { PrintLog, SheetColumn, Template } from '@/core/document/records'
import { resolve } from '@/core/printLogs/reprintResolution'
import {
  piecesOfEachTemplate,
  submittedPiecesByRow,
  templateCountOf,
} from '@/core/printLogs/submittedPieces'
import { rowNumberOf } from '@/core/quantity/printRange'
import type { ReprintRequest } from './reprintSnapshot'
import { reviewDialogTexts } from './reviewDialogTexts'

export interface ReprintSubject {
  readonly log: PrintLog
  readonly rows: readonly { readonly id: string; readonly cells: readonly string[] }[]
  readonly columns: readonly SheetColumn[]
  readonly templates: readonly Template[]
  /** Their product has changed since: ticked at first, and on top of the list. */
  readonly dueRowIds?: readonly string[]
}

/** A row of the record that the sheet still has. */
export interface ReprintLine {
  readonly rowId: string
  readonly rowNumber: number
  readonly keyValue: string
  readonly originalQty: number
  /** What is left of it for the templates that are to print now. */
  readonly missingQty: number
  readonly submitted: boolean
  /** The office has changed what its labels say. */
  readonly isChanged: boolean
}

/** What the user wants printed again of one record. `subject` is reactive. */
export function useReprintDraft(subject: ReprintSubject) {
  const resolution = computed(() => resolve(subject.log, subject.rows, subject.templates))
  const isDeleted = computed(() => resolution.value.templateStatus === 'deleted')
  const offersAll = computed(() => (subject.log.templates?.length ?? 0) > 1 && !isDeleted.value)

  const requestId = crypto.randomUUID()
  const due = new Set(subject.dueRowIds)
  const ticked = reactive(new Set(due))
  const isRestWanted = reactive(new Set<string>())
  /** As typed. */
  const quantities = reactive(new Map<string, number>())
  const templateId = ref(
    isDeleted.value ? (subject.templates[0]?.id ?? '') : subject.log.templateId,
  )
  const mode = ref<'all' | 'one'>(offersAll.value ? 'all' : 'one')

  const sent = computed(() => {
    const { log } = subject
    if (templateCountOf(log) < 2) return submittedPiecesByRow(log)
    const logged = log.templates?.map(({ id }) => id) ?? []
    return piecesOfEachTemplate(log, mode.value === 'all' ? logged : [templateId.value])
  })
  const lines = computed(() => {
    const column = subject.columns.findIndex(({ key }) => key === subject.log.barcodeColumnKey)
    return resolution.value.items.flatMap(({ rowIndex, ...item }): ReprintLine[] => {
      if (rowIndex === null) return []
      const keyValue = subject.rows[rowIndex]?.cells[column] ?? scene.reprint.noValue
      const missingQty = item.originalQty - (sent.value.get(item.rowId) ?? 0)
      return [{ ...item, rowNumber: rowNumberOf(rowIndex), keyValue, missingQty }]
    })
  })
  const order = ({ rowId, isChanged }: ReprintLine) => (due.has(rowId) || isChanged ? 0 : 1)
  const quantityOf = ({ rowId, originalQty, missingQty }: ReprintLine) =>
    quantities.get(rowId) ?? (isRestWanted.has(rowId) ? missingQty : originalQty)

  /** Whoever wants no more labels than the row lacks wants those that it lacks. */
  function selectionOf(line: ReprintLine) {
    const { rowId, originalQty, missingQty } = line
    const quantity = quantityOf(line)
    return { rowId, quantity, piecesBefore: quantity <= missingQty ? originalQty - missingQty : 0 }
  }

  /** Null until a row is ticked and a template chosen. */
  const request = computed((): ReprintRequest | null => {
    const selections = lines.value.filter(({ rowId }) => ticked.has(rowId)).map(selectionOf)
    const hasTemplate = subject.templates.some(({ id }) => id === templateId.value)
    if (selections.length === 0 || !hasTemplate) return null
    return {
      id: requestId,
      originalLog: subject.log,
      reprintOf: subject.log.id,
      templateId: templateId.value,
      selections,
      allTemplates: offersAll.value && mode.value === 'all',
    }
  })

  return {
    templateStatus: computed(() => resolution.value.templateStatus),
    missingRows: computed(() => describeMissingRows(subject.log, resolution.value.missingRowIds)),
    offersAll,
    lines,
    listed: computed(() => lines.value.toSorted((a, b) => order(a) - order(b))),
    ticked,
    templateId,
    mode,
    request,
    quantityOf,
    setQuantity(rowId: string, typed: string): void {
      const quantity = Number(typed)
      quantities.set(rowId, Number.isFinite(quantity) && quantity > 0 ? Math.floor(quantity) : 0)
    },
    tick(rowId: string, isTicked: boolean): void {
      if (isTicked) ticked.add(rowId)
      else ticked.delete(rowId)
    },
    selectUnsubmitted(): void {
      for (const { rowId, submitted } of lines.value) {
        if (submitted) continue
        ticked.add(rowId)
        isRestWanted.add(rowId)
      }
    },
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
