import type { Ref } from 'vue'
import type { CloudState } from '@bridge/cloud/cloudState'
import { cloudMenuVisible, type CloudMenuAction } from './cloudMenu'
import type { DialogState } from './dialogState'

interface Operations extends DialogState {
  openAddAccount: () => void
  syncNow: () => Promise<void>
}

/** What each entry of the account menu does. */
export function menuActions(state: Readonly<Ref<CloudState | null>>, operations: Operations) {
  const { openDialog, openLogin, openProgress, openAddAccount, syncNow, passwordMode } = operations

  const effects: Record<CloudMenuAction, () => void> = {
    cloudLogin: () =>
      openLogin(
        state.value?.connection === 'needs_login' ? 'relogin' : 'signIn',
        state.value?.session?.user.loginName,
      ),
    cloudPublish: () => openDialog('publish'),
    cloudTasks: () => openDialog('taskList'),
    cloudSharedTemplates: () => openDialog('sharedTemplates'),
    cloudProgress: () => openProgress(),
    cloudDistributions: () => openDialog('distributions'),
    cloudTeam: () => openDialog('team'),
    cloudPermissions: () => openDialog('permissions'),
    cloudSync: () => void syncNow(),
    cloudChangePassword() {
      passwordMode.value = 'voluntary'
      openDialog('password')
    },
    cloudSwitchAccount: () => openDialog('identity'),
    cloudAddAccount: openAddAccount,
    cloudLogout: () => openDialog('logout'),
  }

  return function handleMenuAction(action: CloudMenuAction): void {
    if (cloudMenuVisible(action, state.value)) effects[action]()
  }
}
