import { computed, ref, type Ref } from 'vue'
import type { CloudIdentity, CloudState, SwitchTarget } from '@bridge/cloud/cloudState'
import { scene } from '@/config/scene'
import { cloudErrorText, cloudGenericError } from '@/utils/errorMessages'
import { useProjectStore } from '../project/projectStore'
import { useActivityStore } from '../ui/activityStore'
import { useUiStore } from '../ui/uiStore'
import { withFallback, CANCELLED, type CloudActionOutcome } from './cloudCalls'
import type { DialogState } from './dialogState'

const texts = scene.cloud.identity

/** No project goes over to another identity, and no job is cut off. */
export async function prepareIdentityChange(): Promise<CloudActionOutcome> {
  if (useActivityStore().diskPrinting()) return { ok: false, message: texts.printingBlocked }
  if (!(await useProjectStore().newProject())) return CANCELLED
  useUiStore().setMode('control')
  return { ok: true }
}

export function isCurrentIdentity(state: CloudState | null, target: CloudIdentity): boolean {
  const current = state?.identity
  if (target.kind !== 'account') return current?.kind === target.kind
  return current?.kind === 'account' && current.accountKey === target.accountKey
}

/** Going from one identity of this computer to another, and adding or removing one. */
export function identityChanges(state: Readonly<Ref<CloudState | null>>, dialogs: DialogState) {
  const { switchError } = dialogs
  const isSwitching = ref(false)

  /** True also when the target is current already. */
  async function switchIdentity(target: SwitchTarget): Promise<boolean> {
    if (isCurrentIdentity(state.value, target)) {
      dialogs.closeDialog()
      return true
    }
    if (isSwitching.value) return false
    switchError.value = ''
    isSwitching.value = true
    const failed = { ok: false, message: texts.switchFailed } as const
    const outcome = await withFallback('切换身份失败', () => switchTo(target), failed)
    isSwitching.value = false
    if (!outcome.ok) switchError.value = outcome.message ?? ''
    return outcome.ok
  }

  async function switchTo(target: SwitchTarget): Promise<CloudActionOutcome> {
    const isOpen = dialogs.whileOpen()
    const preparation = await prepareIdentityChange()
    if (!preparation.ok) return preparation
    const result = await api.cloud.switchIdentity(target)
    if (!result.ok) return { ok: false, message: cloudErrorText(result.code, 'sync') }
    if (!isOpen()) return { ok: true }
    dialogs.closeDialog()
    const { identity, attention } = result.value
    if (attention === 'relogin' && identity.kind === 'account') {
      dialogs.openLogin('relogin', accountLoginName(identity.accountKey))
    }
    return { ok: true }
  }

  function accountLoginName(key: string): string {
    return state.value?.accounts.find(({ accountKey }) => accountKey === key)?.loginName ?? ''
  }

  function openAddAccount(): void {
    const { addTitle, limit } = scene.cloud.accountLogin
    if (state.value && state.value.accounts.length >= state.value.accountLimit) {
      dialogs.showNotice(addTitle, [limit(state.value.accountLimit)])
    } else {
      dialogs.openLogin('add')
    }
  }

  return {
    switchingIdentity: computed(() => isSwitching.value),
    identitySwitchBlocked: computed(() => useActivityStore().diskPrinting()),
    switchIdentity,
    openAddAccount,
    logout: () =>
      withFallback('专业版退出登录调用失败', logout, { ok: false, message: cloudGenericError }),
  }
}

async function logout(): Promise<CloudActionOutcome> {
  const preparation = await prepareIdentityChange()
  if (!preparation.ok) return preparation
  const result = await useActivityStore().arrivalOf(api.cloud.logout())
  return result.ok ? { ok: true } : { ok: false, message: cloudErrorText(result.code, 'sync') }
}
