import { computed, ref, type Ref } from 'vue'
import type { CloudLoginRequest, SignedIn } from '@bridge/cloud/accountRecords'
import type { CloudState } from '@bridge/cloud/cloudState'
import type { SessionInfo } from '@contract/index'
import { scene } from '@/config/scene'
import { cloudErrorText } from '@/utils/errorMessages'
import { useProjectStore } from '../project/projectStore'
import { askCloud, attempt, type CloudActionOutcome } from './cloudCalls'
import type { DialogState } from './dialogState'
import { prepareIdentityChange } from './identityChanges'

type LoginError = { kind: 'error'; message: string }

/** "password": the temporary password must be replaced before the login completes. */
export type CloudLoginOutcome = SignedIn | { kind: 'password' } | LoginError

/** From the login name to the account that acts, with the passwords on the way. */
export function signIn(
  state: Readonly<Ref<CloudState | null>>,
  dialogs: DialogState,
  refreshState: () => Promise<void>,
) {
  const project = useProjectStore()
  const { loginPurpose, loginPrefill, passwordMode } = dialogs
  const pendingLoginName = ref('')
  /**
   * The last login was kept from acting at once, because there is unsaved work: in printer mode a
   * local project can be saved nowhere, and only the answer tells the role.
   */
  let isHeldForUnsavedWork = false

  async function login(
    loginName: string,
    password: string,
    remember: boolean,
    options: Pick<CloudLoginRequest, 'replaceAccountKey'> = {},
  ): Promise<CloudLoginOutcome> {
    const isBesideAnother = loginPurpose.value === 'add' || state.value?.identity.kind === 'account'
    isHeldForUnsavedWork = !isBesideAnother && project.isDirty
    const request: CloudLoginRequest = { loginName, password, remember, ...options }
    if (isBesideAnother || isHeldForUnsavedWork) request.activate = false

    const result = await askCloud('专业版登录调用失败', () => api.cloud.login(request))
    if (!result.ok) return { kind: 'error', message: cloudErrorText(result.code, 'login') }
    if (result.value.kind === 'ok') return result.value
    pendingLoginName.value = loginName
    passwordMode.value = 'initial'
    return { kind: 'password' }
  }

  async function changeInitialPassword(newPassword: string): Promise<SignedIn | LoginError> {
    const result = await askCloud('专业版首次改密调用失败', () =>
      api.cloud.changeInitialPassword(newPassword),
    )
    if (!result.ok) return { kind: 'error', message: cloudErrorText(result.code, 'password') }
    pendingLoginName.value = ''
    return result.value
  }

  /** Cancelled or failed, it leaves the account added but not acting. */
  async function finishLogin({ session, accountKey }: SignedIn): Promise<CloudActionOutcome> {
    const current = state.value?.identity
    const leavesProject =
      loginPurpose.value === 'add' ||
      (current?.kind === 'account' && current.accountKey !== accountKey) ||
      (isHeldForUnsavedWork && session.user.role === 'printer')
    if (leavesProject && !(await prepareIdentityChange())) {
      return { ok: false, message: scene.cloud.accountLogin.addedButNotSwitched }
    }
    if (leavesProject || isHeldForUnsavedWork) {
      const result = await api.cloud.switchIdentity({ kind: 'account', accountKey })
      if (!result.ok) return { ok: false, message: cloudErrorText(result.code, 'sync') }
      // The answer can be ahead of the pushed state, and the list must not open on another's tasks.
      await refreshState()
    }
    loginPurpose.value = 'signIn'
    loginPrefill.value = ''
    completeLogin(session)
    return { ok: true }
  }

  function completeLogin({ user }: SessionInfo): void {
    if (user.role === 'printer') dialogs.openDialog('taskList')
    else dialogs.closeDialog()
  }

  return {
    pendingLoginName: computed(() => pendingLoginName.value),
    checkAddAccount: (loginName: string) =>
      askCloud('检查新增销售方账号失败', () => api.cloud.checkAddAccount(loginName)),
    login,
    changeInitialPassword,
    changePassword,
    finishLogin: (outcome: SignedIn) =>
      attempt('登录后切换身份失败', () => finishLogin(outcome), {
        ok: false,
        message: scene.cloud.identity.switchFailed,
      }),
  }
}

async function changePassword(
  oldPassword: string,
  newPassword: string,
): Promise<CloudActionOutcome> {
  const result = await askCloud('专业版改密调用失败', () =>
    api.cloud.changePassword(oldPassword, newPassword),
  )
  return result.ok ? { ok: true } : { ok: false, message: cloudErrorText(result.code, 'password') }
}
