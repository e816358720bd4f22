import { defineStore } from 'pinia'
import { computed, onScopeDispose, watch } from 'vue'
import { localFileTexts } from '@/config/localFileTexts'
import {
  decideLocalFile,
  fileStem,
  isProjectFile,
  type LocalFileDecision,
} from '@/core/cloudRules/localFileDecision'
import { canOpenSharedTemplates } from '../cloud/cloudGates'
import { useSharedTemplates } from '../cloud/sharedTemplates'
import { useCloud } from '../cloud/useCloud'
import { sameProject } from '../project/projectLife'
import { useProjectStore } from '../project/projectStore'
import { useActivityStore } from '../ui/activityStore'
import { localFileClaim } from './localFileClaim'
import { createLocalFileState } from './localFileState'

/** People go on opening old files from their own disk: those lead to their shared template. */
export const useLocalFileRedirect = defineStore('localFileRedirect', () => {
  const activity = useActivityStore()
  const project = useProjectStore()
  const cloud = useCloud()
  const sharedTemplates = useSharedTemplates()
  const state = createLocalFileState()
  const { notice, account, items, canReadList } = state
  const { dropStaleChoice, ...claim } = localFileClaim(state)
  let isStarted = false
  let isRedirecting = false
  let seenGeneration = -1
  /** As JSON. A notice that was dismissed comes back only with another decision. */
  let lastDecision = ''

  /** A redirect is told only while the shared template that it led to is open. */
  const shownNotice = computed(() => {
    const source = project.cloudSource
    if (notice.value?.kind !== 'redirected') return notice.value
    const isOpen =
      source?.kind === 'shared' && source.distributionId === notice.value.distributionId
    return isOpen ? notice.value : null
  })

  async function evaluate(): Promise<void> {
    if (claim.writing.value || isRedirecting || project.unavailable) return
    if (activity.hasOpenEdit()) return
    if (project.loadGeneration !== seenGeneration) {
      seenGeneration = project.loadGeneration
      lastDecision = ''
      if (shownNotice.value?.kind !== 'redirected') notice.value = null
    }
    dropStaleChoice()
    const path = project.filePath
    if (path === null || project.cloudSource || project.isDirty || !isProjectFile(path)) return
    if (!cloud.state || (canOpenSharedTemplates(cloud.state) && !sharedTemplates.loaded)) return
    const decision = decideLocalFile({
      link: project.sharedLink,
      items: items.value,
      account: account.value,
      printerMode: cloud.state.printerPolicy.isPrinterMode,
      canReadList: canReadList.value,
    })
    if (JSON.stringify(decision) === lastDecision) return
    lastDecision = JSON.stringify(decision)
    await carryOut(decision, path)
  }

  async function carryOut(decision: LocalFileDecision, path: string): Promise<void> {
    const file = { path, fileName: fileStem(path) }
    if (decision.kind === 'shared') return redirect(file, decision.distributionId)
    if (decision.kind === 'unavailable') {
      const { reason } = decision
      const canChange = reason === 'disabled' || reason === 'removed'
      notice.value = { kind: 'failed', ...file, message: localFileTexts[reason], canChange }
    } else {
      notice.value = decision.kind === 'ask' ? { kind: 'ask', ...file } : null
      claim.chooseShared()
    }
  }

  async function redirect(file: { path: string; fileName: string }, distributionId: string) {
    const sharedName = items.value.find(({ id }) => id === distributionId)?.name ?? file.fileName
    const isSameLoad = sameProject()
    isRedirecting = true
    const result = await sharedTemplates.open(distributionId)
    isRedirecting = false
    if (result.ok) {
      notice.value = { kind: 'redirected', ...file, distributionId, sharedName }
    } else if (isSameLoad()) {
      const message = result.message ?? localFileTexts.notAvailable
      notice.value = { kind: 'failed', ...file, message, canChange: true }
    }
    if (!isSameLoad()) await evaluate()
  }

  /** Runs until the calling component ends. */
  function start(): void {
    if (isStarted) return
    isStarted = true
    watch(
      () => [
        [project.loadGeneration, project.initialized, project.busy, activity.hasOpenEdit()],
        [
          claim.writing.value,
          cloud.state,
          sharedTemplates.loaded,
          sharedTemplates.items,
          sharedTemplates.error,
        ],
      ],
      evaluate,
      { immediate: true },
    )
    onScopeDispose(() => {
      isStarted = false
      seenGeneration = -1
      dismiss()
      claim.closeChoice()
    })
  }

  function dismiss(): void {
    notice.value = null
  }

  return { notice: shownNotice, ...claim, start, evaluate, dismiss }
})
