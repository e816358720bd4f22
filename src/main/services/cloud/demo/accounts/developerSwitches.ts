/*
 * Steers the demonstration from outside the cloud API by writing straight into the shared world. A
 * switch that alters what the pages see ends in refreshState, in an event or in
 * removeCurrentAccount; the delay is read by the next request.
 */
import { currentAccount, loggedAccount, type MockWorld } from '../mockWorld'
import { removeCurrentAccount } from './identityChanges'
import { refreshState } from './mockState'

/** What the network and the office would do by themselves. The program never calls these. */
export function createDeveloperSwitches(world: MockWorld) {
  return {
    setOffline(offline: boolean): void {
      world.offline = offline
      // The state takes its connection from these summaries, not from world.offline, so both have
      // to change together.
      for (const { summary } of world.loggedAccounts)
        summary.connection = offline ? 'offline' : 'online'
      refreshState(world)
    },

    setDelay(milliseconds: number): void {
      // 12.9 becomes 12 and -5 becomes 0. NaN passes through both calls, and delay then waits one
      // millisecond.
      world.delayMs = Math.max(0, Math.floor(milliseconds))
    },

    simulateBackgroundTask(accountKey: string): void {
      const account = loggedAccount(world, accountKey)
      if (!account) return
      const [task] = account.definition.tasks
      // An account in the background gets a higher unseen count, even if its definition has no
      // task. The current one gets an event about its first task.
      if (account !== currentAccount(world)) {
        account.summary.unseen.tasks++
        refreshState(world)
      } else if (task) {
        world.events.task.emit({ kind: 'created', taskId: task.id, revision: task.revision })
      }
    },

    async simulateCurrentAccountRevoked(): Promise<void> {
      const account = currentAccount(world)
      if (account) await removeCurrentAccount(world, account, 'revoked')
    },
  }
}
