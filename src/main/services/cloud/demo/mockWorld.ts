/*
 * Holds the memory of the demonstration: settings, fixtures, logged accounts, the current
 * identity, the listeners and the last computed state. createMockWorld builds it with nobody
 * logged in, and the operations then change it in place. The state is derived, so whoever changes
 * accounts or identity must have it computed again by refreshState. loggedAccount and
 * currentAccount look accounts up anew at each call instead of keeping a reference.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type {
  CloudAccountSummary,
  CloudIdentity,
  CloudIdentityChange,
  CloudSharedTemplateEvent,
  CloudState,
  CloudTaskEvent,
} from '@bridge/cloud/cloudState'
import type { PrintRecordView } from '@contract/index'
import type { AppWindows } from '@main/services/windows/windowContract'
import type { DistributionCache } from '../caches/distributionCache'
import { TaskCache } from '../caches/taskCache'
import { createListeners, type Listeners } from '../listeners'
import type { PrintQueue } from '../queue/printQueue'
import { stateWithoutAccounts } from '../stateWithoutAccounts'
import { DEFAULT_DELAY_MS, type MockPasswords } from './demoSettings'
import { createAccountDefinitions, type MockAccountDefinition } from './fixtures/accountDefinitions'
import { createMockCloudFixtures } from './fixtures/mockCloudFixtures'
import { mockDevice } from './fixtures/teamFixtures'
import type { MockOffice } from './office/mockOffice'

export interface MockCloudBackendOptions extends Partial<MockPasswords> {
  userDataPath: string
  appVersion: string
  delayMs?: number
  offline?: boolean
  /**
   * When set, accounts of one team stay logged in side by side. Otherwise a second one has to
   * replace the first.
   */
  sameTeamMultiAccount?: boolean
  /** Awaited before the identity changes. */
  settleWork?: AppWindows['settleWork']
}

/**
 * The definition is where the session comes from; the summary is this login's own record, whose
 * connection and unseen counts change in place despite the readonly reference.
 */
export interface MockLoggedAccount {
  readonly definition: MockAccountDefinition
  readonly summary: CloudAccountSummary
  /** Opened at the account's first activation. The files outlive the login. */
  localData?: LocalData
}

export interface LocalData {
  taskQueue: PrintQueue
  sharedQueue: PrintQueue
  distributionCache: DistributionCache
}

/** All that the demonstration knows. Its operations stand beside it, by subject. */
export interface MockWorld extends MockOffice {
  readonly options: MockCloudBackendOptions
  readonly definitions: readonly MockAccountDefinition[]
  readonly taskCache: TaskCache
  /** In the order of their first login. */
  loggedAccounts: MockLoggedAccount[]
  /** The records of tasks, in the order received. */
  readonly printRecords: PrintRecordView[]
  readonly events: {
    state: Listeners<CloudState>
    task: Listeners<CloudTaskEvent>
    identity: Listeners<CloudIdentityChange>
    shared: Listeners<CloudSharedTemplateEvent>
  }
  /**
   * With kind 'account' it holds just the key. The account itself must be looked up in
   * loggedAccounts, and may be gone from there.
   */
  identity: CloudIdentity
  rememberedLoginName: string | null
  /**
   * Changing this alone does not alter the accounts' summaries, which carry a connection of their
   * own.
   */
  offline: boolean
  delayMs: number
  /** The state as last computed. */
  state: CloudState
}

export function createMockWorld(options: MockCloudBackendOptions): MockWorld {
  const fixtures = createMockCloudFixtures(options.password)
  const world: MockWorld = {
    options,
    fixtures,
    device: mockDevice(options.appVersion),
    tempPassword: options.tempPassword,
    // Must stay a function: world does not exist yet while this literal is evaluated, and each
    // refreshState puts a new object into world.state. A session read once would remain that of an
    // earlier account.
    session: () => world.state.session,
    definitions: createAccountDefinitions(fixtures),
    taskCache: new TaskCache(options.userDataPath),
    loggedAccounts: [],
    printRecords: [],
    events: {
      state: createListeners(),
      task: createListeners(),
      identity: createListeners(),
      shared: createListeners(),
    },
    identity: { kind: 'none' },
    rememberedLoginName: null,
    offline: options.offline ?? false,
    delayMs: options.delayMs ?? DEFAULT_DELAY_MS,
    state: stateWithoutAccounts('mock'),
  }
  return world
}

export function loggedAccount(world: MockWorld, accountKey: string): MockLoggedAccount | undefined {
  return world.loggedAccounts.find(({ summary }) => summary.accountKey === accountKey)
}

export function currentAccount(world: MockWorld): MockLoggedAccount | undefined {
  const { identity } = world
  // Undefined for the identities 'none' and 'local', and also when the key is no longer in the
  // list.
  return identity.kind === 'account' ? loggedAccount(world, identity.accountKey) : undefined
}

/** The time that a request would be on its way. A setting that is no number waits the least. */
export async function delay({ delayMs }: MockWorld): Promise<void> {
  // NaN <= 0 is false, so a delay setting of 'abc', parsed to NaN, goes on to the line below. Zero
  // returns without starting a timer.
  if (delayMs <= 0) return
  await sleep(Number.isNaN(delayMs) ? 1 : delayMs)
}
