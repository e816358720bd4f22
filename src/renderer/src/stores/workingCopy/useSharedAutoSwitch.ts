/*
 * Follows the known update of the open shared template and switches to it once nothing stands in
 * the way. An update starts a timer and a check at once; the check asks the project for pending
 * work, reads the blockers and leaves the verdict to decideSharedAutoSwitch. The outcome goes to
 * the shared update state, a notice and the log. It has to be called inside an effect scope, whose
 * end clears the timer.
 */
import { onScopeDispose, watch } from 'vue'
import { autoSwitchTexts } from '@/config/autoSwitchTexts'
import { decideSharedAutoSwitch } from '@/core/cloudRules/autoSwitchDecision'
import { isSharedRevision } from '@/core/document/cloudSource'
import { useSharedTemplates } from '../cloud/sharedTemplates'
import { writeLog } from '../pageLog'
import { isPreviewWindowOpen } from '../preview/previewPresence'
import type { SharedTemplateUpdate } from '../project/cloud/cloudContract'
import { useProjectStore } from '../project/projectStore'
import { useSheetStore } from '../sheet/sheetStore'
import { useSharedAutoSwitchState } from './sharedUpdateState'

/**
 * Blockers come as getters because they are read afresh in the check, after the wait for pending
 * work. Only printing is also watched, so its change can start a check at once; the others are
 * noticed at the next tick.
 */
interface AutoSwitchOptions {
  readonly printing: () => boolean
  readonly editing: () => boolean
  readonly previewOpen?: () => boolean
  readonly dialogOpen?: () => boolean
  readonly intervalMs?: number
}

const CHECK_INTERVAL_MS = 3000

/** Moves the open shared template to its newest revision as soon as nothing is lost by that. */
export function useSharedAutoSwitch(options: AutoSwitchOptions) {
  const { printing, editing, intervalMs = CHECK_INTERVAL_MS } = options
  const { previewOpen = isPreviewWindowOpen, dialogOpen = isDialogShown } = options
  const project = useProjectStore()
  const sheet = useSheetStore()
  const sharedTemplates = useSharedTemplates()
  const state = useSharedAutoSwitchState()
  /** These are left to the banner's button. */
  const failedKeys = new Set<string>()
  // The timer, the watcher and callers can all start a check. While one is running, a further call
  // returns at once without waiting for it.
  let isChecking = false
  let timer: ReturnType<typeof setInterval> | undefined

  async function evaluate(): Promise<void> {
    if (isChecking) return
    isChecking = true
    try {
      await check()
    } catch (error) {
      writeLog('warn', '共享模板自动切换检查失败', error)
    } finally {
      isChecking = false
    }
  }

  async function check(): Promise<void> {
    const { update } = state
    if (!update) return
    const pendingWork = await project.sharedHasPendingChanges()
    // Another template or revision may have become current during the wait. The answer would then
    // describe the wrong update, so it is dropped.
    if (state.update?.key !== update.key) return
    // Stored before the decision, so that the state is up to date even when the switch is held up.
    state.pendingWork = pendingWork
    const decision = decideSharedAutoSwitch({
      latestReady: state.latestReady,
      failedBefore: failedKeys.has(update.key),
      pendingWork,
      printing: printing(),
      previewOpen: previewOpen(),
      projectBusy: project.busy || sheet.historyBusy,
      editing: editing(),
      dialogOpen: dialogOpen(),
    })
    // The noted key stops further attempts at this update for as long as this composable lives. An
    // update with another key is judged afresh.
    if (decision === 'switch' && !(await switchTo(update))) failedKeys.add(update.key)
  }

  async function switchTo(update: SharedTemplateUpdate): Promise<boolean> {
    const { distributionId, openedRevision: from, latestRevision: to } = update
    const name = project.sharedTemplate?.name ?? project.meta.name
    const result = await sharedTemplates.switchToLatest()
    // A successful result is not enough: the project must now hold exactly the announced revision
    // of this distribution. Otherwise the attempt counts as failed.
    if (!result.ok || !isSharedRevision(project.cloudSource, distributionId, to)) {
      const message = result.ok ? '打开后不是最新版' : result.message
      const detail = { distributionId, from, to, message }
      writeLog('warn', '共享模板自动切换未完成，保留横条等手动切换', detail)
      return false
    }
    state.pendingWork = false
    if (!result.desktopNoticeShown) project.showTransientNotice(autoSwitchTexts.switched(name, to))
    writeLog('info', '共享模板已自动切换到新版', { distributionId, from, to })
    return true
  }

  function stopTimer(): void {
    clearInterval(timer)
    timer = undefined
  }

  // The sources are not watched deeply, so the list of items starts a check when it is replaced,
  // not when it is changed in place.
  watch(
    [() => state.update, printing, () => sharedTemplates.items],
    ([update]) => {
      if (update) {
        // A running timer is kept when the watcher fires again. A second one would overwrite its
        // handle, and stopTimer could no longer clear the first.
        timer ??= setInterval(() => void evaluate(), intervalMs)
        void evaluate()
      } else {
        stopTimer()
        state.pendingWork = false
      }
    },
    { immediate: true },
  )
  onScopeDispose(stopTimer)

  return { evaluate }
}

/** One that only lies hidden in the page would hold the switch up for good. */
function isDialogShown(): boolean {
  const dialogs = document.querySelectorAll('[role="dialog"], [role="alertdialog"]')
  // By default checkVisibility rules out elements under display: none; the option makes it rule
  // out those with visibility: hidden as well.
  return [...dialogs].some((dialog) => dialog.checkVisibility({ visibilityProperty: true }))
}
