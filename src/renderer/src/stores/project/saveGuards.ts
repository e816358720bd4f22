/*
 * Decides whether the open project may be written. A failed load blocks saving until
 * `allowSaving`, while a failed check refuses just the document it looked at. Both feed one
 * message, in which the failed load goes first.
 */
import { computed, ref } from 'vue'
import { scene } from '@/config/scene'
import type { Project } from '@/core/document/records'
import { isPointer } from '@/core/document/sharedLink'
import { validateProjectForSave } from '@/core/document/validateProject'
import { writeLog } from '../pageLog'
import type { ProjectDocument } from './projectDocument'

export type SaveGuards = ReturnType<typeof createSaveGuards>

interface IncompleteLoad {
  readonly path: string | null
  readonly expectedTemplateCount: number
  readonly actualTemplateCount: number
  readonly error?: unknown
}

/** Keep a document that is not whole from taking the place of one that is. */
export function createSaveGuards({ sharedLink }: Pick<ProjectDocument, 'sharedLink'>) {
  const saveBlocked = ref(false)
  /** What the last document that was refused lacked. */
  const lastSaveValidationSignature = ref('')

  const saveGuardMessage = computed(() => {
    if (saveBlocked.value) return scene.templateLoadSafetyMessage
    return lastSaveValidationSignature.value === '' ? '' : scene.savePreflightFailed
  })

  function accepts(project: Project, occasion: '手动保存' | '自动保存'): boolean {
    const { ok, errors } = validateProjectForSave(project)
    const found = errors.join('\n')
    // The timer would write the same lines all day.
    const isKnown = occasion === '自动保存' && found === lastSaveValidationSignature.value
    // Kept after a pass too: without errors it becomes '', which takes the message away and lets
    // the same errors be logged again if they return. Errors "a" and "b" give "a\nb"; a timer that
    // finds just that again stays silent, but a manual save logs it each time.
    lastSaveValidationSignature.value = found
    if (!ok && !isKnown) writeLog('error', `${occasion}前自检失败，未写入文件`, errors)
    return ok
  }

  function blockSavingForLoadFailure({ path, error, ...counts }: IncompleteLoad): void {
    saveBlocked.value = true
    // With the old errors forgotten, the next automatic check that fails is logged even if it
    // finds the same ones.
    lastSaveValidationSignature.value = ''
    writeLog('error', '工程模板载入校验失败，已禁止保存与自动保存', {
      path: path ?? scene.untitledFileName,
      ...counts,
      error,
    })
  }

  function allowSaving(): void {
    saveBlocked.value = false
    lastSaveValidationSignature.value = ''
  }

  return {
    saveBlocked,
    saveAllowed: computed(() => !saveBlocked.value && !isPointer(sharedLink.value)),
    saveGuardMessage,
    accepts,
    blockSavingForLoadFailure,
    allowSaving,
  }
}
