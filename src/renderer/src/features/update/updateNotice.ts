import { scene } from '@/config/scene'
import type { UpdateStatus } from '@/core/updateStatus'

interface UpdateNotice {
  title: string
  hint?: string
  /** The last is the primary one. */
  buttons: { label: string; action: 'dismiss' | 'download' | 'installNow' | 'openDownloadPage' }[]
}

const texts = scene.update
const LATER = { label: texts.later, action: 'dismiss' } as const
const DOWNLOAD_PAGE = { label: texts.openDownloadPage, action: 'openDownloadPage' } as const

export function noticeOf(status: UpdateStatus): UpdateNotice {
  const title = texts.availableLabel
  switch (status.phase) {
    case 'failed':
      return {
        title: texts.failedLabel,
        buttons: [DOWNLOAD_PAGE, { label: texts.close, action: 'dismiss' }],
      }
    case 'ready':
      return {
        title: texts.readyLabel,
        hint: texts.readyHint,
        buttons: [
          { label: texts.laterRestart, action: 'dismiss' },
          { label: texts.restartNow, action: 'installNow' },
        ],
      }
    case 'downloading':
      return { title, buttons: [{ label: texts.background, action: 'dismiss' }] }
    case 'available':
      if (!status.canAutoUpdate) {
        return { title, hint: texts.portableHint, buttons: [LATER, DOWNLOAD_PAGE] }
      }
      return {
        title,
        hint: texts.downloadHint,
        buttons: [LATER, { label: texts.download, action: 'download' }],
      }
    default:
      return { title, buttons: [LATER, DOWNLOAD_PAGE] }
  }
}
