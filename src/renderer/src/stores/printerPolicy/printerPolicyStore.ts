import { defineStore } from 'pinia'
import { computed, readonly, shallowRef } from 'vue'
import type { CloudIdentity, CloudState, PrinterPolicy } from '@bridge/cloud/cloudState'
import type { Cancel } from '@bridge/subscriptions'
import { brand } from '@brands/registry'
import { desktopSharedTexts } from '@/config/desktopSharedTexts'
import { scene } from '@/config/scene'
import { writeLog } from '../pageLog'
import { useSheetStore } from '../sheet/sheetStore'
import { useTemplateStore } from '../template/templateStore'
import { useUiStore } from '../ui/uiStore'

const UNRESTRICTED: PrinterPolicy = { isPrinterMode: false, canEditQty: true, canExport: true }

/** The page's copy of the policy by which the main process guards files and exports. */
export const usePrinterPolicyStore = defineStore('printerPolicy', () => {
  const policy = shallowRef(UNRESTRICTED)
  const identity = shallowRef<CloudIdentity>({ kind: 'none' })
  let unsubscribe: Cancel | null = null

  const isPrinterMode = computed(() => policy.value.isPrinterMode)
  const canExport = computed(() => !policy.value.isPrinterMode || policy.value.canExport)

  function apply(next: PrinterPolicy): void {
    policy.value = withContentRights(next)
    useSheetStore().setEditPolicy({
      readOnly: next.isPrinterMode,
      qtyEditable: next.canEditQty,
      cellsEditable: next.canEditCells === true,
    })
    useTemplateStore().setReadOnly(next.isPrinterMode)
    useUiStore().setDesignLocked(next.isPrinterMode)
  }

  function applyState(state: CloudState): void {
    identity.value = state.identity
    apply(state.printerPolicy)
  }

  /** Without a state the window works on its own; the main process still guards. */
  async function start(): Promise<void> {
    if (unsubscribe) return
    try {
      unsubscribe = api.cloud.onStateChanged(applyState)
      applyState(await api.cloud.getState())
    } catch (error) {
      writeLog('warn', '读取打印员模式失败，界面按单机版处理', error)
    }
  }

  function stop(): void {
    unsubscribe?.()
    unsubscribe = null
  }

  /** Why nothing may leave the program; null when it may. */
  function exportBlockedMessage(): string | null {
    return canExport.value ? null : scene.sheet.printerMode.exportBlocked
  }

  /** Why no template may be written to a file; null when it may. */
  function saveAsBlockedMessage(): string | null {
    return isPrinterMode.value ? scene.sheet.printerMode.saveAsBlocked : null
  }

  /** Why a received project may not be kept as a local one; null when it may. */
  function projectSaveAsBlockedMessage(): string | null {
    if (!brand.features.sharedOntoDesktop) return saveAsBlockedMessage()
    return canExport.value ? null : desktopSharedTexts.saveAsNoPermission
  }

  return {
    policy: readonly(policy),
    isPrinterMode,
    canEditQty: computed(() => !isPrinterMode.value || policy.value.canEditQty),
    canExport,
    isLocalIdentity: computed(() => identity.value.kind === 'local'),
    printBlock: computed(() => policy.value.block ?? null),
    activeContent: computed(() => policy.value.content ?? null),
    apply,
    start,
    stop,
    exportBlockedMessage,
    saveAsBlockedMessage,
    projectSaveAsBlockedMessage,
  }
})

/** The rights over cells and printing count only together with the content they belong to. */
function withContentRights(policy: PrinterPolicy): PrinterPolicy {
  const { isPrinterMode, canEditQty, canExport, content } = policy
  if (!content) return { isPrinterMode, canEditQty, canExport }
  return {
    isPrinterMode,
    canEditQty,
    canExport,
    canEditCells: policy.canEditCells === true,
    canPrint: policy.canPrint !== false,
    content: { ...content },
    block: policy.block ?? null,
  }
}
