import type { CloudState } from '@bridge/cloud/cloudState'
import type { PermissionCode } from '@contract/index'

// The state is null until its first copy has arrived.

/** False for people who work without the cloud: they see no more of it than the way in. */
export function hasAccountTrace(state: CloudState | null): state is CloudState {
  return (
    state !== null &&
    (state.accounts.length > 0 ||
      state.identity.kind === 'account' ||
      state.connection !== 'logged_out')
  )
}

export function hasPermissionCode(state: CloudState | null, code: PermissionCode): boolean {
  return state?.permissions?.codes.includes(code) ?? false
}

/** Without a list of rights it is the service that decides. */
export function lacksPermissionCode(state: CloudState | null, code: PermissionCode): boolean {
  return Boolean(state?.permissions) && !hasPermissionCode(state, code)
}

/** The service shows its list of members to administrators alone, whatever rights others hold. */
export function canSeeMembers(state: CloudState | null): boolean {
  return state?.session?.user.role === 'admin' && hasPermissionCode(state, 'people.view')
}

export function canOpenPeoplePermissions(state: CloudState | null): boolean {
  return canSeeMembers(state) || hasPermissionCode(state, 'presets.manage')
}

export function canOpenDistributions(state: CloudState | null): boolean {
  return state?.identity.kind === 'account' && hasPermissionCode(state, 'distributions.view')
}

export function canOpenSharedTemplates(state: CloudState | null): boolean {
  return (
    state?.identity.kind === 'account' &&
    state.session?.user.role === 'printer' &&
    hasPermissionCode(state, 'print.open_assigned')
  )
}
