import { scene } from '@/config/scene'
import { useProjectStore } from '../project/projectStore'
import { useActivityStore } from '../ui/activityStore'
import { useUiStore } from '../ui/uiStore'
import { until } from '../until'
import type { DialogState } from './dialogState'

const texts = scene.cloud.identity

/** In the storage that outlasts a reload of the page, but not a restart. */
const REVOKED_NOTICE_KEY = 'velmora.cloud.revokedNotice'

/** What the page does when the office has disabled the current account or unbound this computer. */
export function revokedAccount({ showNotice }: Pick<DialogState, 'showNotice'>) {
  const activity = useActivityStore()
  const project = useProjectStore()
  const ui = useUiStore()

  async function handleRevokedIdentity(): Promise<void> {
    // The office's content goes without a question. A project that was only published from here is
    // the user's own, and so is its unsaved work.
    const kind = project.cloudSource?.kind
    if (kind === 'task' || kind === 'shared') {
      leaveRevokedNotice()
      location.reload()
      return
    }
    // The question would cut a number that is being typed, and its Enter would answer it.
    await until(() => !activity.hasOpenEdit())
    ui.setMode('control')
    const isClosed = await project.newProject()
    showNotice(texts.revokedTitle, [isClosed ? texts.revoked : texts.revokedKept])
  }

  function showNoticeLeftBeforeReload(): void {
    if (takeRevokedNotice()) showNotice(texts.revokedTitle, [texts.revoked])
  }

  return { handleRevokedIdentity, showNoticeLeftBeforeReload }
}

function leaveRevokedNotice(): void {
  try {
    sessionStorage.setItem(REVOKED_NOTICE_KEY, '1')
  } catch {
    // The content has to go all the same.
  }
}

function takeRevokedNotice(): boolean {
  try {
    const isLeft = sessionStorage.getItem(REVOKED_NOTICE_KEY) === '1'
    sessionStorage.removeItem(REVOKED_NOTICE_KEY)
    return isLeft
  } catch {
    return false
  }
}
