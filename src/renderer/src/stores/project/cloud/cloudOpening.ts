import { TaskPackageValidationError } from '@/core/cloudPackages/packageChecks'
import type { LeaveProject } from '../leaving'
import type { ProjectContext } from '../projectContext'
import { logFailure } from '../projectLog'
import type { CloudOpenCode, CloudOpenResult } from './cloudContract'

export type OpenFromCloud = ReturnType<typeof cloudOpening>

interface CloudContent<Fetched> {
  /** Names the opening in the log. */
  readonly action: string
  /** Runs while the open project and its backup are still in place. */
  fetch(userId: string): Promise<Fetched | CloudOpenCode>
  /** `isUntouched` turns false when the open project is edited meanwhile. */
  show(fetched: Fetched, isUntouched: () => boolean): Promise<CloudOpenResult>
}

/** What the openings of tasks and of shared templates have in common. */
export function cloudOpening(context: ProjectContext, leaveProject: LeaveProject) {
  const { lifecycle, changes, cloud } = context

  async function replaceProject<Fetched extends object>(
    content: CloudContent<Fetched>,
  ): Promise<CloudOpenResult> {
    let refusal: CloudOpenCode = 'CANCELLED'
    const fetched = await leaveProject(async () => {
      const { session } = await api.cloud.getState()
      const answer = session ? await content.fetch(session.user.id) : 'NOT_LOGGED_IN'
      if (typeof answer !== 'string') return answer
      refusal = answer
      return null
    })
    return fetched ? content.show(fetched, changes.untouched()) : { ok: false, code: refusal }
  }

  return async function openFromCloud<Fetched extends object>(
    content: CloudContent<Fetched>,
  ): Promise<CloudOpenResult> {
    if (!lifecycle.isIdle()) return { ok: false, code: 'BUSY' }
    return lifecycle.hold(async () => {
      const result = await replaceProject(content).catch((error: unknown): CloudOpenResult => {
        logFailure(content.action, error)
        const isInvalid = error instanceof TaskPackageValidationError
        return { ok: false, code: isInvalid ? 'PACKAGE_INVALID' : 'INTERNAL_ERROR' }
      })
      // The main process may have taken the other content for opened already.
      if (!result.ok) await cloud.declareOpenContent(content.action)
      return result
    })
  }
}

/** As the main process gives it for a file with this text. */
export async function digestWorkingText(text: string): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text))
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, '0')).join('')
}
