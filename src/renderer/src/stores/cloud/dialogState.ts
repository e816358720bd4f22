import { ref, shallowRef } from 'vue'

export type CloudDialogId =
  | 'login'
  | 'signup'
  | 'password'
  | 'taskList'
  | 'publish'
  | 'progress'
  | 'team'
  | 'permissions'
  | 'distributions'
  | 'sharedTemplates'
  | 'identity'
  | 'logout'
  | 'identityNotice'

/** "relogin": the current account's login has lapsed. "add": one more account, which then acts. */
type LoginPurpose = 'signIn' | 'relogin' | 'add'

/** "initial": a login was answered with the demand to replace the temporary password. */
type PasswordMode = 'initial' | 'voluntary'

export type DialogState = ReturnType<typeof dialogState>

/** The one cloud dialog that is open, and what it was opened with. */
export function dialogState(onOpened: (dialog: CloudDialogId) => void) {
  const dialog = ref<CloudDialogId | null>(null)
  const loginPurpose = ref<LoginPurpose>('signIn')
  const loginPrefill = ref('')
  const passwordMode = ref<PasswordMode>('initial')
  const progressTaskId = ref<string | null>(null)
  const noticeTitle = ref('')
  const noticeParagraphs = shallowRef<readonly string[]>([])
  const switchError = ref('')
  /** Tells apart two openings of the same dialog. */
  let opening = 0

  function openDialog(next: CloudDialogId): void {
    opening++
    switchError.value = ''
    dialog.value = next
    onOpened(next)
  }

  function closeDialog(): void {
    opening++
    dialog.value = null
  }

  /** For the end of work that takes time: false once the dialog that began it was closed or replaced. */
  function whileOpen(): () => boolean {
    const own = opening
    return () => opening === own
  }

  function closeDialogIf(own: CloudDialogId): void {
    if (dialog.value === own) closeDialog()
  }

  function openLogin(purpose: LoginPurpose = 'signIn', prefill = ''): void {
    loginPurpose.value = purpose
    loginPrefill.value = prefill
    openDialog('login')
  }

  function openProgress(taskId: string | null = null): void {
    progressTaskId.value = taskId
    openDialog('progress')
  }

  function showNotice(title: string, paragraphs: readonly string[]): void {
    noticeTitle.value = title
    noticeParagraphs.value = paragraphs
    openDialog('identityNotice')
  }

  return {
    dialog,
    loginPurpose,
    loginPrefill,
    passwordMode,
    progressTaskId,
    noticeTitle,
    noticeParagraphs,
    switchError,
    openDialog,
    closeDialog,
    whileOpen,
    closeDialogIf,
    closeIdentityDialog: () => closeDialogIf('identity'),
    openLogin,
    openSignup: () => openDialog('signup'),
    openProgress,
    showNotice,
  }
}
