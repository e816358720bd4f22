import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { autoSwitchTexts } from '@/config/autoSwitchTexts'
import { useSharedTemplates } from '../cloud/sharedTemplates'
import { projectRef } from '../project/projectLife'
import { useProjectStore } from '../project/projectStore'
import { useSharedAutoSwitchState } from './sharedUpdateState'

interface PrintPrompt {
  readonly key: string
  readonly openedRevision: number
  readonly latestRevision: number
}

/** Before an outdated revision of a shared template is printed, the user is asked once. */
export const useSharedPrintQuestion = defineStore('sharedPrintQuestion', () => {
  const project = useProjectStore()
  const state = useSharedAutoSwitchState()
  const held = projectRef<{ prompt: PrintPrompt; proceed: () => unknown } | null>(null)
  const sharedPrintSwitching = ref(false)
  const sharedPrintError = ref('')
  /** Newest revisions in spite of which the user prints an older one. */
  const keptOldKeys = new Set<string>()

  function printPrompt(): PrintPrompt | null {
    const { update, latestReady } = state
    return update && latestReady && !keptOldKeys.has(update.key) ? update : null
  }

  /** True: the question is up, and `proceed` runs only if the user stays with the old revision. */
  function holdForSharedUpdate(proceed: () => unknown): boolean {
    const prompt = printPrompt()
    if (!prompt) return false
    sharedPrintError.value = ''
    held.value = { prompt, proceed }
    return true
  }

  function keepOldVersionAndPrint(): void {
    if (!held.value || sharedPrintSwitching.value) return
    const { prompt, proceed } = held.value
    keptOldKeys.add(prompt.key)
    held.value = null
    void proceed()
  }

  /** Nothing is printed after it: the quantities are the office's now, and want a look first. */
  async function switchSharedBeforePrint(): Promise<void> {
    if (!held.value || sharedPrintSwitching.value) return
    const { latestRevision } = held.value.prompt
    sharedPrintSwitching.value = true
    const result = await useSharedTemplates().switchToLatest()
    sharedPrintSwitching.value = false
    if (!result.ok && result.message !== null) {
      sharedPrintError.value = result.message
      return
    }
    cancel()
    if (result.ok && !result.desktopNoticeShown) {
      project.showTransientNotice(autoSwitchTexts.switchedBeforePrint(latestRevision))
    }
  }

  function cancel(): void {
    held.value = null
  }

  return {
    sharedPrintPrompt: computed(() => held.value?.prompt ?? null),
    sharedPrintSwitching: computed(() => sharedPrintSwitching.value),
    sharedPrintError: computed(() => sharedPrintError.value),
    holdForSharedUpdate,
    keepOldVersionAndPrint,
    switchSharedBeforePrint,
    cancel,
  }
})
