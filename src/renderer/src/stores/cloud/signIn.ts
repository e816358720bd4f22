import { computed, ref, type Ref } from 'vue'
import type { CloudLoginRequest, SignedIn } from '@bridge/cloud/accountRecords'
import type { CloudResultCode } from '@bridge/cloud/cloudResult'
import type { CloudState } from '@bridge/cloud/cloudState'
import { scene } from '@/config/scene'
import { isUnanswered } from '@/core/cloudRules/isUnanswered'
import { cloudErrorText } from '@/utils/errorMessages'
import { useProjectStore } from '../project/projectStore'
import { useActivityStore } from '../ui/activityStore'
import { askCloud, withFallback, type CloudActionOutcome } from './cloudCalls'
import type { DialogState } from './dialogState'
import { isCurrentIdentity, prepareIdentityChange } from './identityChanges'

const texts = scene.cloud.accountLogin

/** With `isAdded` the account is on this computer, and only the switch to it failed. */
export type LoginOutcome = { ok: true } | { ok: false; message: string | null; isAdded?: true }

/** From the login name to the account that acts, with the passwords on the way. */
export function signIn(
  state: Readonly<Ref<CloudState | null>>,
  dialogs: DialogState,
  refreshState: () => Promise<void>,
) {
  const { loginPurpose, loginPrefill, passwordMode } = dialogs
  const pendingLoginName = ref('')
  /** The answer to a change of the password was lost. */
  let mayBeChanged = false

  /** A login adds the account. It acts only after the open work has been looked at. */
  async function login(
    loginName: string,
    password: string,
    remember: boolean,
    options: Pick<CloudLoginRequest, 'replaceAccountKey'> = {},
  ): Promise<LoginOutcome> {
    const isOpen = dialogs.whileOpen()
    const request = { loginName, password, remember, activate: false, ...options }
    const result = await askCloud('专业版登录调用失败', () => api.cloud.login(request))
    if (!result.ok) return { ok: false, message: cloudErrorText(result.code, 'login') }
    mayBeChanged = false
    if (result.value.kind === 'ok') return finish(result.value, isOpen)
    if (isOpen()) {
      pendingLoginName.value = loginName
      passwordMode.value = 'initial'
      dialogs.openDialog('password')
    }
    return { ok: true }
  }

  async function changeInitialPassword(newPassword: string): Promise<LoginOutcome> {
    const isOpen = dialogs.whileOpen()
    const result = await askCloud('专业版首次改密调用失败', () =>
      api.cloud.changeInitialPassword(newPassword),
    )
    if (!result.ok) return passwordFailure(result.code)
    mayBeChanged = false
    pendingLoginName.value = ''
    return finish(result.value, isOpen)
  }

  async function changePassword(
    oldPassword: string,
    newPassword: string,
  ): Promise<CloudActionOutcome> {
    const result = await askCloud('专业版改密调用失败', () =>
      api.cloud.changePassword(oldPassword, newPassword),
    )
    if (!result.ok) return passwordFailure(result.code)
    mayBeChanged = false
    return { ok: true }
  }

  /** Once a new password is in force, the next try is told that the old one is wrong. */
  function passwordFailure(code: CloudResultCode) {
    mayBeChanged ||= isUnanswered(code)
    const advice = mayBeChanged ? scene.cloud.password.mayBeChanged : ''
    return { ok: false, message: cloudErrorText(code, 'password') + advice } as const
  }

  /** Whoever has closed the dialog has thought better of it: the account is added, and no more. */
  async function finish(signedIn: SignedIn, isOpen: () => boolean): Promise<LoginOutcome> {
    if (!isOpen()) return { ok: true }
    const outcome = await withFallback('登录后切换身份失败', () => takeOver(signedIn), {
      ok: false,
      message: scene.cloud.identity.switchFailed,
    })
    if (!outcome.ok) return { ...outcome, isAdded: true }
    if (!isOpen()) return outcome
    loginPurpose.value = 'signIn'
    loginPrefill.value = ''
    if (signedIn.session.user.role === 'printer') dialogs.openDialog('taskList')
    else dialogs.closeDialog()
    return outcome
  }

  async function takeOver({ session, accountKey }: SignedIn): Promise<CloudActionOutcome> {
    const target = { kind: 'account', accountKey } as const
    if (isCurrentIdentity(state.value, target)) return { ok: true }
    if (useActivityStore().diskPrinting()) return { ok: false, message: texts.addedWhilePrinting }
    if (leavesProject(session.user.role === 'printer') && !(await prepareIdentityChange()).ok) {
      return { ok: false, message: texts.addedButNotSwitched }
    }
    const result = await api.cloud.switchIdentity(target)
    if (!result.ok) return { ok: false, message: cloudErrorText(result.code, 'sync') }
    // The answer can be ahead of the pushed state, and the list must not open on another's tasks.
    await refreshState()
    return { ok: true }
  }

  /** The office goes on with the open project, and a print operator with one that is saved. */
  function leavesProject(startsPrinterMode: boolean): boolean {
    if (loginPurpose.value === 'add' || state.value?.identity.kind === 'account') return true
    useActivityStore().finishEdit()
    return startsPrinterMode && useProjectStore().isDirty
  }

  return {
    pendingLoginName: computed(() => pendingLoginName.value),
    checkAddAccount: (loginName: string) =>
      askCloud('检查新增销售方账号失败', () => api.cloud.checkAddAccount(loginName)),
    login,
    changeInitialPassword,
    changePassword,
  }
}
