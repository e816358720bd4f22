import { computed, ref, shallowRef } from 'vue'
import { localFileTexts } from '@/config/localFileTexts'
import type { SharedLink } from '@/core/document/records'
import { now } from '@/core/identifiers'
import { fileErrorMessage } from '@/utils/errorMessages'
import { logFailure } from '../project/projectLog'
import { sameProject } from '../project/projectLife'
import { useProjectStore } from '../project/projectStore'
import type { LocalFileState } from './localFileState'

interface LocalFileChoice {
  readonly path: string
  readonly fileName: string
  /** The project and the account for which the question was put. */
  readonly isSameProject: () => boolean
  readonly accountKey: string
  /** A file that is a shortcut already has nothing of its own to keep. */
  readonly allowKeep: boolean
}

/** The question which shared template a local file belongs to. Its answer goes into the file. */
export function localFileClaim({ notice, account, items }: LocalFileState) {
  const project = useProjectStore()
  const choice = shallowRef<LocalFileChoice | null>(null)
  const choiceError = ref('')
  const writing = ref(false)

  const candidates = computed(() => {
    if (!choice.value) return []
    const { fileName } = choice.value
    const presentId = notice.value?.kind === 'redirected' ? notice.value.distributionId : null
    return items.value
      .filter(({ id, status }) => status === 'active' && id !== presentId)
      .toSorted((a, b) => Number(b.name.trim() === fileName) - Number(a.name.trim() === fileName))
  })

  const isCurrent = ({ isSameProject, accountKey }: LocalFileChoice) =>
    isSameProject() && accountKey === account.value?.accountKey

  function chooseShared(): void {
    if (!notice.value || !account.value) return
    if (notice.value.kind === 'failed' && !notice.value.canChange) return
    const { kind, path, fileName } = notice.value
    const { accountKey } = account.value
    const allowKeep = kind === 'ask'
    choice.value = { path, fileName, isSameProject: sameProject(), accountKey, allowKeep }
    choiceError.value = ''
  }

  function closeChoice(): void {
    if (!writing.value) choice.value = null
  }

  function dropStaleChoice(): void {
    if (choice.value && !isCurrent(choice.value)) choice.value = null
  }

  /** Null: the file stays a local one. */
  async function choose(distributionId: string | null): Promise<void> {
    const claim = choice.value
    if (writing.value || project.busy || !claim || !isCurrent(claim)) return
    if (project.isDirty) {
      choiceError.value = localFileTexts.saveFirst
      return
    }
    const link = linkFor(distributionId, claim)
    if (!link) return
    writing.value = true
    choiceError.value = ''
    try {
      await write(claim, link)
    } catch (error) {
      logFailure('对应共享模板', error)
      choiceError.value = localFileTexts.notAvailable
    } finally {
      writing.value = false
    }
  }

  function linkFor(distributionId: string | null, claim: LocalFileChoice): SharedLink | null {
    if (distributionId === null) return claim.allowKeep ? { version: 1, keepLocal: true } : null
    if (!account.value || !candidates.value.some(({ id }) => id === distributionId)) return null
    return { version: 1, distributionId, ...account.value, linkedAt: now() }
  }

  async function write(claim: LocalFileChoice, link: SharedLink): Promise<void> {
    const { path, fileName } = claim
    const answer = await api.file.writeSharedLink(path, link)
    if (!answer.ok) {
      choiceError.value =
        fileErrorMessage(answer.error.code, fileName) ?? localFileTexts.notAvailable
      return
    }
    choice.value = null
    if (!isCurrent(claim) || (await project.openProject(path))) return
    const message = project.errorMessage || localFileTexts.notAvailable
    notice.value = { kind: 'failed', path, fileName, message, canChange: true }
  }

  return {
    choice: computed(() => choice.value),
    choiceError: computed(() => choiceError.value),
    writing: computed(() => writing.value),
    candidates,
    chooseShared,
    closeChoice,
    dropStaleChoice,
    choose,
  }
}
