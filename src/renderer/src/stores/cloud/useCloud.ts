import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import type { CloudState } from '@bridge/cloud/cloudState'
import type { Cancel } from '@bridge/subscriptions'
import type { SignupRequest } from '@contract/index'
import { brand } from '@brands/registry'
import { writeLog } from '../pageLog'
import { useProjectStore } from '../project/projectStore'
import { askCloud, withFallback } from './cloudCalls'
import {
  canOpenDistributions,
  canOpenPeoplePermissions,
  canOpenSharedTemplates,
} from './cloudGates'
import { dialogState, type CloudDialogId } from './dialogState'
import { identityChanges } from './identityChanges'
import { menuActions } from './menuActions'
import { revokedAccount } from './revokedAccount'
import { useSharedTemplates } from './sharedTemplates'
import { signIn } from './signIn'
import { taskList } from './taskList'
import { openTask, readOpenRevisionVersions } from './taskOpening'

/** These close as soon as a state takes the right to them away. */
const DIALOG_GATES: { [Id in CloudDialogId]?: (state: CloudState) => boolean } = {
  permissions: canOpenPeoplePermissions,
  distributions: canOpenDistributions,
  sharedTemplates: canOpenSharedTemplates,
}

/** The page's side of the cloud: the mirrored state, the open dialog and what the user asks for. */
export const useCloud = defineStore('cloud', () => {
  /** Null until the first copy has arrived: every screen then behaves as logged out. */
  const state = shallowRef<CloudState | null>(null)
  const sharedTemplates = useSharedTemplates()
  const dialogs = dialogState(refreshListOf)
  const { followState, noteListOpened, ...tasks } = taskList(
    () => dialogs.dialog.value === 'taskList',
  )
  const identities = identityChanges(state, dialogs)
  const revoked = revokedAccount(dialogs)
  const unsubscribers: Cancel[] = []
  let isStarted = false

  async function start(): Promise<void> {
    if (isStarted) return
    isStarted = true
    try {
      subscribe()
      apply(await api.cloud.getState())
      revoked.showNoticeLeftBeforeReload()
    } catch (error) {
      writeLog('warn', '读取专业版状态失败，界面按未登录处理', error)
    }
  }

  function subscribe(): void {
    unsubscribers.push(
      api.cloud.onStateChanged(apply),
      // Every other change comes with the state that follows it.
      api.cloud.onIdentityChanged(({ reason }) => {
        if (reason === 'revoked') void revoked.handleRevokedIdentity()
        // The backup of a project without a file lies with the identity.
        else void useProjectStore().autosaveNow()
      }),
      api.cloud.onTaskEvent(() => void tasks.refreshTasks()),
      sharedTemplates.stop,
    )
    sharedTemplates.start()
  }

  function stop(): void {
    for (const unsubscribe of unsubscribers.splice(0)) unsubscribe()
    isStarted = false
  }

  function apply(next: CloudState): void {
    state.value = next
    const open = dialogs.dialog.value
    if (open && DIALOG_GATES[open]?.(next) === false) dialogs.closeDialog()
    sharedTemplates.handleState(next)
    followState(next)
  }

  function refreshState(): Promise<void> {
    return withFallback('刷新专业版权限状态失败', () => api.cloud.getState().then(apply), undefined)
  }

  function refreshListOf(opened: CloudDialogId): void {
    if (opened === 'taskList') noteListOpened()
    if (opened === 'sharedTemplates') void sharedTemplates.refresh()
  }

  async function syncNow(): Promise<void> {
    await withFallback('专业版立即同步调用失败', () => api.cloud.syncNow(), undefined)
    await Promise.all([
      tasks.refreshTasks(),
      canOpenSharedTemplates(state.value) && sharedTemplates.refresh(),
    ])
  }

  return {
    state: computed(() => state.value),
    session: computed(() => state.value?.session ?? null),
    loggedIn: computed(() => state.value !== null && state.value.connection !== 'logged_out'),
    sharedUnseenCount: computed(() =>
      state.value && canOpenSharedTemplates(state.value) ? state.value.sharedTemplatesUnseen : 0,
    ),
    ...dialogs,
    ...tasks,
    ...identities,
    ...signIn(state, dialogs, refreshState),
    start,
    stop,
    refreshState,
    syncNow,
    openTask,
    readOpenRevisionVersions,
    handleMenuAction: menuActions(state, { ...dialogs, ...identities, syncNow }),
    signupAvailable: () => brand.features.purchase,
    sendSignupCode: (phone: string) =>
      askCloud('获取注册验证码调用失败', () => api.cloud.signup.sendCode(phone)),
    submitSignup: (request: SignupRequest) =>
      askCloud('注册公司调用失败', () => api.cloud.signup.submit(request)),
  }
})
