import { computed, shallowRef } from 'vue'
import { useSharedTemplates } from '../cloud/sharedTemplates'
import { useCloud } from '../cloud/useCloud'

/** `fileName` is the stem of the local file at `path`. */
export type LocalFileNotice = { path: string; fileName: string } & (
  | { kind: 'ask' }
  | { kind: 'failed'; message: string; canChange: boolean }
  | { kind: 'redirected'; distributionId: string; sharedName: string }
)

export type LocalFileState = ReturnType<typeof createLocalFileState>

/** What the redirect of a local file and its claim both go by. */
export function createLocalFileState() {
  const cloud = useCloud()
  const sharedTemplates = useSharedTemplates()

  const account = computed(() => {
    const { identity, session } = cloud.state ?? {}
    if (identity?.kind !== 'account' || !session) return null
    return { teamId: session.team.id, accountKey: identity.accountKey }
  })
  const canReadList = computed(
    () => account.value !== null && sharedTemplates.loaded && !sharedTemplates.error,
  )

  return {
    notice: shallowRef<LocalFileNotice | null>(null),
    account,
    canReadList,
    items: computed(() => (canReadList.value ? sharedTemplates.items : [])),
  }
}
