import type { CloudAccountApi } from '@bridge/cloud/cloudApi'
import { fail, ok } from '@bridge/cloud/cloudResult'
import { currentAccount, loggedAccount, type MockWorld } from '../mockWorld'
import { enterIdentity, removeCurrentAccount } from './identityChanges'
import { checkAddAccount, login, signedIn } from './login'
import { localAvailable } from './mockState'

export function createAccountOperations(world: MockWorld): Omit<CloudAccountApi, 'syncNow'> {
  return {
    login: (request) => login(world, request),
    checkAddAccount: async (loginName) => ok(checkAddAccount(world, loginName)),

    // Neither looks at the passwords: that of the demonstration never changes.
    async changeInitialPassword() {
      const account = currentAccount(world)
      return account
        ? ok(signedIn(account.definition, account.summary.accountKey))
        : fail('NOT_LOGGED_IN')
    },
    changePassword: async () => (world.session() ? ok() : fail('NOT_LOGGED_IN')),

    async logout() {
      const account = currentAccount(world)
      if (!account) return fail('NOT_LOGGED_IN')
      await removeCurrentAccount(world, account, 'logout')
      return ok({ pendingRecords: account.summary.pendingRecords })
    },

    async switchIdentity(target) {
      if (target.kind === 'account') {
        const account = loggedAccount(world, target.accountKey)
        if (!account) return fail('ACCOUNT_NOT_FOUND')
        account.summary.unseen = { tasks: 0, sharedTemplates: 0 }
      } else if (!localAvailable(world)) {
        return fail('LOCAL_IDENTITY_UNAVAILABLE')
      }
      await enterIdentity(world, target, 'switched')
      return ok({ identity: { ...target }, attention: null })
    },

    noteClipboardWrite: async () => {},
  }
}
