import type { CloudState } from '@bridge/cloud/cloudState'
import { scene } from '@/config/scene'
import {
  command,
  separator,
  tidySeparators,
  type MenuItem,
  type SeparatorItem,
} from '@/core/menuItems'
import {
  canOpenDistributions,
  canOpenPeoplePermissions,
  canOpenSharedTemplates,
  lacksPermissionCode,
} from './cloudGates'

const menuLabels = {
  ...scene.cloud.menu,
  cloudPermissions: scene.cloud.permissions.menuLabel,
  cloudDistributions: scene.cloud.distributions.menu.distributions,
  cloudSharedTemplates: scene.cloud.distributions.menu.sharedTemplates,
}

export type CloudMenuAction = keyof typeof menuLabels

export interface AccountMenuCommand {
  readonly kind: 'command'
  readonly action: CloudMenuAction
  readonly label: string
  readonly disabled: boolean
  /** Which right is missing; empty when none is. */
  readonly blockedText: string
}

/** The print operator’s and the office’s way to the same kind of content stand side by side. */
const accountMenuItems: readonly MenuItem<CloudMenuAction>[] = [
  command('cloudLogin'),
  command('cloudPublish'),
  command('cloudTasks'),
  command('cloudSharedTemplates'),
  command('cloudProgress'),
  command('cloudDistributions'),
  command('cloudTeam'),
  command('cloudPermissions'),
  command('cloudSync'),
  separator(),
  command('cloudChangePassword'),
  separator(),
  command('cloudSwitchAccount'),
  command('cloudAddAccount'),
  command('cloudLogout'),
]

/** The account menu of the status bar, as this user sees it now. */
export function accountMenuRows(state: CloudState | null): (AccountMenuCommand | SeparatorItem)[] {
  const shown = accountMenuItems.filter(
    (item) => item.kind === 'separator' || cloudMenuVisible(item.action, state),
  )
  return tidySeparators(shown).map((item) => {
    if (item.kind === 'separator') return item
    const { kind, action } = item
    const blockedText = cloudMenuBlocked(action, state)
    const disabled = blockedText !== '' || cloudMenuDisabled(action, state)
    return { kind, action, label: menuLabels[action], disabled, blockedText }
  })
}

/** A hidden action is also ignored when it arrives by another route. */
export function cloudMenuVisible(action: CloudMenuAction, state: CloudState | null): boolean {
  const role = state?.session?.user.role
  switch (action) {
    case 'cloudPublish':
    case 'cloudProgress':
      return role === 'admin' || role === 'designer'
    case 'cloudTeam':
      return role === 'admin'
    case 'cloudSharedTemplates':
      return canOpenSharedTemplates(state)
    case 'cloudDistributions':
      return canOpenDistributions(state)
    case 'cloudPermissions':
      return canOpenPeoplePermissions(state)
    default:
      return true
  }
}

function cloudMenuBlocked(action: CloudMenuAction, state: CloudState | null): string {
  const { cloudPublish, cloudProgress } = scene.cloud.menuBlocked
  if (action === 'cloudPublish' && lacksPermissionCode(state, 'tasks.publish')) return cloudPublish
  const isBlocked = action === 'cloudProgress' && lacksPermissionCode(state, 'tasks.view_progress')
  return isBlocked ? cloudProgress : ''
}

function cloudMenuDisabled(action: CloudMenuAction, state: CloudState | null): boolean {
  if (!state) return action !== 'cloudLogin'
  const { connection, accounts } = state
  const isLoggedOut = connection === 'logged_out'
  const needsLogin = connection === 'needs_login'
  switch (action) {
    case 'cloudLogin':
      return !needsLogin && (!isLoggedOut || accounts.length > 0)
    case 'cloudSync':
      return isLoggedOut || needsLogin || connection === 'syncing'
    case 'cloudChangePassword':
      return isLoggedOut || needsLogin || state.session === null
    case 'cloudSwitchAccount':
      return accounts.length === 0 && !state.localAvailable
    // Also at the limit of accounts: its dialog explains how to make room.
    case 'cloudAddAccount':
      return false
    case 'cloudLogout':
      return state.identity.kind !== 'account'
    default:
      return isLoggedOut
  }
}
