import { defineStore } from 'pinia'
import { computed, readonly, shallowRef } from 'vue'
import { scene } from '@/config/scene'
import { useSheetStore } from '../sheet/sheetStore'
import { useTemplateStore } from '../template/templateStore'

/** What the account of a print operator may do; other accounts may do everything. */
export interface PrinterPolicy {
  readonly isPrinterMode: boolean
  readonly canEditQty: boolean
  readonly canExport: boolean
  readonly canEditCells?: boolean
}

const UNRESTRICTED: PrinterPolicy = { isPrinterMode: false, canEditQty: true, canExport: true }

/** The page's copy of the policy by which the main process guards files and exports. */
export const usePrinterPolicyStore = defineStore('printerPolicy', () => {
  const policy = shallowRef(UNRESTRICTED)
  const canExport = computed(() => !policy.value.isPrinterMode || policy.value.canExport)

  function apply(next: PrinterPolicy): void {
    policy.value = next
    useSheetStore().setEditPolicy({
      readOnly: next.isPrinterMode,
      qtyEditable: next.canEditQty,
      cellsEditable: next.canEditCells === true,
    })
    useTemplateStore().setReadOnly(next.isPrinterMode)
  }

  /** Why nothing may leave the program; null when it may. */
  function exportBlockedMessage(): string | null {
    return canExport.value ? null : scene.sheet.printerMode.exportBlocked
  }

  return { policy: readonly(policy), canExport, apply, exportBlockedMessage }
})
