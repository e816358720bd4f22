import { defineStore } from 'pinia'
import { computed, readonly, shallowRef } from 'vue'
import { brand } from '@brands/registry'
import { desktopSharedTexts } from '@/config/desktopSharedTexts'
import type { PrinterPolicy } from '@bridge/cloud/cloudState'
import { scene } from '@/config/scene'
import { useSheetStore } from '../sheet/sheetStore'
import { useTemplateStore } from '../template/templateStore'
import { useUiStore } from '../ui/uiStore'

const UNRESTRICTED: PrinterPolicy = { isPrinterMode: false, canEditQty: true, canExport: true }

/** The page's copy of the policy by which the main process guards files and exports. */
export const usePrinterPolicyStore = defineStore('printerPolicy', () => {
  const policy = shallowRef(UNRESTRICTED)
  const isPrinterMode = computed(() => policy.value.isPrinterMode)
  const canExport = computed(() => !policy.value.isPrinterMode || policy.value.canExport)

  function apply(next: PrinterPolicy): void {
    policy.value = next
    useSheetStore().setEditPolicy({
      readOnly: next.isPrinterMode,
      qtyEditable: next.canEditQty,
      cellsEditable: next.canEditCells === true,
    })
    useTemplateStore().setReadOnly(next.isPrinterMode)
    useUiStore().setDesignLocked(next.isPrinterMode)
  }

  /** Why nothing may leave the program; null when it may. */
  function exportBlockedMessage(): string | null {
    return canExport.value ? null : scene.sheet.printerMode.exportBlocked
  }

  /** Why no template may be written to a file; null when it may. */
  function saveAsBlockedMessage(): string | null {
    return isPrinterMode.value ? scene.sheet.printerMode.saveAsBlocked : null
  }

  /** In the second brand whoever may export may also keep a received project as a local one. */
  function projectSaveAsBlockedMessage(): string | null {
    if (brand.id !== 'norlune') return saveAsBlockedMessage()
    return canExport.value ? null : desktopSharedTexts.saveAsNoPermission
  }

  return {
    policy: readonly(policy),
    isPrinterMode,
    canExport,
    apply,
    exportBlockedMessage,
    saveAsBlockedMessage,
    projectSaveAsBlockedMessage,
  }
})
