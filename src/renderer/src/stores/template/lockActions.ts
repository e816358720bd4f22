import { scene } from '@/config/scene'
import type { TemplatePasswordLock } from '@/core/document/records'
import { createTemplatePasswordLock, verifyTemplatePassword } from '@/core/templates/passwordLock'
import type { TemplateDocument } from './templateDocument'

type TemplateLockFailure =
  | 'missing'
  | 'already-locked'
  | 'empty-password'
  | 'crypto-failed'
  | 'not-locked'
  | 'wrong-password'

type TemplateLockResult = { ok: true } | { ok: false; reason: TemplateLockFailure; message: string }

const { templateLock } = scene
const MISSING_TO_LOCK = failure('missing', '找不到要锁定的模板。')

/** Locking a template against every change, and the only way to open it again. */
export function lockActions({ templateById, stillLoaded, commit }: TemplateDocument) {
  function isTemplateLocked(id: string): boolean {
    return templateById(id)?.passwordLock !== undefined
  }

  function lockedMessage(id: string): string | null {
    return isTemplateLocked(id) ? templateLock.locked : null
  }

  async function lockTemplate(id: string, password: string): Promise<TemplateLockResult> {
    const refused = refusedLock(id)
    if (refused) return refused
    if (password === '') return failure('empty-password', templateLock.emptyPassword)
    const isSameProject = stillLoaded()
    const lock = await newLock(password)
    if (!lock) return failure('crypto-failed', templateLock.cryptoUnavailable)

    // Meanwhile the template may have been deleted, or locked with another password.
    const refusedSince = isSameProject() ? refusedLock(id) : MISSING_TO_LOCK
    if (refusedSince) return refusedSince
    const isCommitted = commit('锁定模板', (draft) => draft.update(id, { passwordLock: lock }))
    return isCommitted ? { ok: true } : failure('already-locked', templateLock.locked)
  }

  function refusedLock(id: string): TemplateLockResult | null {
    if (!templateById(id)) return MISSING_TO_LOCK
    return isTemplateLocked(id) ? failure('already-locked', templateLock.locked) : null
  }

  async function unlockTemplate(id: string, password: string): Promise<TemplateLockResult> {
    const lock = templateById(id)?.passwordLock
    if (!lock) return nothingToUnlock(id)
    if (password === '') return failure('empty-password', templateLock.emptyPassword)
    const isRight = await verifyTemplatePassword(password, lock)

    // Meanwhile another project may have been opened, with a template of the same id.
    const lockNow = templateById(id)?.passwordLock
    if (!lockNow) return nothingToUnlock(id)
    if (!isRight || lockNow.hash !== lock.hash) {
      return failure('wrong-password', templateLock.wrongPassword)
    }
    const isCommitted = commit(
      '解锁模板',
      (draft) => draft.update(id, { passwordLock: undefined }),
      { unlockingId: id },
    )
    return isCommitted ? { ok: true } : failure('crypto-failed', templateLock.cryptoUnavailable)
  }

  function nothingToUnlock(id: string): TemplateLockResult {
    return templateById(id)
      ? failure('not-locked', '模板没有锁定。')
      : failure('missing', '找不到要解锁的模板。')
  }

  return { isTemplateLocked, lockedMessage, lockTemplate, unlockTemplate }
}

function failure(reason: TemplateLockFailure, message: string): TemplateLockResult {
  return { ok: false, reason, message }
}

/** Null where the platform's cryptography is out of order. */
async function newLock(password: string): Promise<TemplatePasswordLock | null> {
  try {
    return await createTemplatePasswordLock(password)
  } catch {
    return null
  }
}
