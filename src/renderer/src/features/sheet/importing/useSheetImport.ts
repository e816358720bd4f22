/*
 * Brings a spreadsheet file into the sheet in two readings: a short one for the preview and a full
 * one once the options are chosen. The picker and the drop both lead to openImportDialog, which
 * leaves the file and its previews in the pending state. runImport takes that state, parses the
 * whole file, waits until nobody is typing and no project is busy, and then merges the rows. After
 * a merge the last report describes the new rows, while failures on the way reach the user through
 * the host.
 */
import { computed, watch, type Ref } from 'vue'
import { appConfig } from '@/config/appConfig'
import { indexToColumnKey } from '@/core/document/columnKeys'
import { fileNameOf } from '@/core/filePath'
import type { ImportFile, ImportSheetPreview } from '@/core/sheetFiles/importFile'
import { IMPORT_FILE_MAX_MB, importFileTooLarge } from '@/core/sheetFiles/importFileSize'
import type { ImportParseOptions, ParsedImport } from '@/core/sheetFiles/parsedImport'
import { paddingOfAppend, type ImportMode } from '@/core/sheet/data/prepareImport'
import { columnsLacking } from '@/stores/print/columnConcerns'
import { emptyRows } from '@/stores/print/emptyRows'
import { importedRowsNotice } from '@/stores/print/olderRows'
import { projectRef, sameProject } from '@/stores/project/projectLife'
import { useProjectStore } from '@/stores/project/projectStore'
import { writeLog } from '@/stores/pageLog'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { reportImporting, useActivityStore } from '@/stores/ui/activityStore'
import {
  emptySheet,
  fileCannotOpen,
  sheetTooWide,
  tableTooLarge,
  unexpectedError,
} from '@/utils/errorMessages'
import { createImportReport, type ImportReport } from './importReport'
import { importFlowTexts } from './importTexts'
import { useFileReading } from './useFileReading'

interface ImportHost {
  readonly isEditing: Readonly<Ref<boolean>>
  readonly showNotice: (text: string) => void
  /** Without a text an earlier failure is forgotten. */
  readonly showFailure: (text: string) => void
}

interface PendingImport {
  readonly file: ImportFile
  readonly sheets: readonly ImportSheetPreview[]
}

/** From a chosen or dropped file over its options to rows in the sheet. */
export function useSheetImport({ isEditing, showNotice, showFailure }: ImportHost) {
  const project = useProjectStore()
  const sheet = useSheetStore()
  const { importOf } = useActivityStore()
  // Set only between a finished preview and the run or closing of the dialog. It keeps the file
  // itself, because the full parse needs its bytes again.
  const pending = projectRef<PendingImport | null>(null)
  const lastReport = projectRef<ImportReport | null>(null)
  const { reading, read } = useFileReading({ showNotice, showFailure })
  // An import counts as under way while its options are waiting for an answer, not just while a
  // file is being read.
  reportImporting(() => Boolean(pending.value || reading.value))

  // The detail goes only to the log; the user sees the text.
  function fail(logMessage: string, detail: unknown, text = unexpectedError): void {
    writeLog('error', logMessage, detail)
    showFailure(text)
  }

  async function chooseImportFile(): Promise<void> {
    // Asked before the picker opens, and again in openImportDialog, since a dropped file may have
    // started a reading in the meantime.
    if (reading.value) return showFailure(importFlowTexts.busy)
    const chosen = await api.file.pickImportFile()
    if (!chosen.ok) return fail('打开导入文件选择对话框失败', chosen.error.code)
    if (chosen.data === null) return
    const fileName = fileNameOf(chosen.data)
    const content = await importOf(api.file.readBinary(chosen.data))
    if (content.ok) return openImportDialog({ fileName, bytes: content.data })
    const { code } = content.error
    const isTooLarge = code === 'FILE_TOO_LARGE'
    fail('读取导入文件失败', code, isTooLarge ? tooLarge(fileName) : fileCannotOpen(fileName))
  }

  async function importDroppedFile(file: File): Promise<void> {
    // The size is known without reading, so a file that is too large never gets into memory.
    if (importFileTooLarge(file.size)) return showFailure(tooLarge(file.name))
    try {
      const bytes = new Uint8Array(await importOf(file.arrayBuffer()))
      await openImportDialog({ fileName: file.name, bytes })
    } catch (error) {
      fail('读取拖入的文件失败', error)
    }
  }

  async function openImportDialog(file: ImportFile): Promise<void> {
    if (reading.value) return showFailure(importFlowTexts.busy)
    // The options of an earlier file must go first, or they could still be run while the new one
    // is being read.
    pending.value = null
    showFailure('')
    // Whatever the file does to the page, what was typed is safe: the backup is sent before it is read.
    void project.autosaveNow()
    const sheets = await read('preview', file)
    // Null means cancelled or failed, which read has already told the user, so no dialog follows.
    if (sheets) pending.value = { file, sheets }
  }

  /** Answers whether the sheet has the rows now. */
  async function runImport(mode: ImportMode, options: ImportParseOptions): Promise<boolean> {
    if (!pending.value) return false
    const { file } = pending.value
    // Taken out before the first wait, so that a second call finds nothing to run.
    pending.value = null
    // Has to be taken before the waits below: it remembers the project in which the import began.
    const isSameProject = sameProject()
    const parsed = await read('parse', { ...file, options })
    if (!parsed) return false
    if (parsed.rows.length === 0) {
      showFailure(emptySheet(file.fileName))
      return false
    }
    await sheetAtRest()
    // Asked after the wait, because a project may have been opened during it and the rows were not
    // meant for that one.
    if (!isSameProject()) {
      showNotice(importFlowTexts.cancelled(file.fileName))
      return false
    }
    return merge(mode, file.fileName, parsed)
  }

  // Runs without a pause, so the sheet cannot come into use between the wait and the write. All
  // limits are checked before importRows, so a refused import changes nothing.
  function merge(mode: ImportMode, fileName: string, parsed: ParsedImport): boolean {
    const names = parsed.columns.map(({ name }) => name)
    if (
      mode === 'append' &&
      paddingOfAppend(sheet, names, parsed.rows.length) > appConfig.maxPaddedCells
    ) {
      showFailure(sheetTooWide(fileName, indexToColumnKey(names.length - 1)))
      return false
    }
    // Only an append adds to rows that are already there, so only then do both counts matter
    // together.
    if (mode === 'append' && sheet.totalRows + parsed.rows.length > appConfig.maxFileRows) {
      showFailure(tableTooLarge(fileName))
      return false
    }
    if (!sheet.importRows(mode, names, parsed.rows)) {
      fail('导入结果未能写入工作表', '撤销或重做进行中，本次导入未提交')
      return false
    }
    // The new rows are the last ones: with 12 rows after an import of 5 they begin at index 7.
    const firstIndex = sheet.totalRows - parsed.rows.length
    const { mapping = [] } = sheet.lastImportResult?.columnMatch ?? {}
    // A column without an existing partner looks up index -1, which yields undefined instead of a
    // name.
    const filled = mapping.map(({ existingIndex }) => sheet.columns[existingIndex ?? -1]?.name)
    const due = {
      empty: emptyRows(firstIndex),
      lacking: columnsLacking([...names, ...filled]),
      rangeNotice: importedRowsNotice(firstIndex),
    }
    lastReport.value = createImportReport(fileName, parsed, due, sheet)
    return true
  }

  const isInUse = () => isEditing.value || project.busy

  /** A text being typed belongs to the rows as they are; a project being opened brings others. */
  async function sheetAtRest(): Promise<void> {
    // Checked again after each change, because an edit or a project may have begun before this
    // function continues.
    while (isInUse()) {
      await new Promise<void>((resolve) => {
        watch(isInUse, () => resolve(), { once: true })
      })
    }
  }

  return {
    pending: computed(() => pending.value),
    reading,
    lastReport: computed(() => lastReport.value),
    chooseImportFile,
    importDroppedFile,
    // Its rows may wait until the sheet is at rest.
    runImport: (...chosen: Parameters<typeof runImport>) => importOf(runImport(...chosen)),
    closeImportDialog: () => (pending.value = null),
  }
}

function tooLarge(fileName: string): string {
  return importFlowTexts.fileTooLarge(fileName, IMPORT_FILE_MAX_MB)
}
