/*
 * Builds the live cloud client by wiring its parts around one shared context and returning their
 * methods as a single object. Accounts, open content and the state sender are made first, then the
 * context that carries them, then the parts that take it. Runtimes are opened through one host
 * object, by which they report news, revocations and coming changes back to these parts. Reading
 * the disk waits for start, which several of the returned methods await before they answer. State
 * is composed anew from the kept accounts and sent to the listeners.
 */
import type { CloudApi, CloudSignupApi } from '@bridge/cloud/cloudApi'
import type {
  CloudIdentityChange,
  CloudSharedTemplateEvent,
  CloudState,
  CloudTaskEvent,
  SwitchTarget,
} from '@bridge/cloud/cloudState'
import type { AccountEntry } from '../accounts/accountIndex'
import { createAccountFiles } from '../accounts/accountFiles'
import { AccountRuntime } from '../accounts/accountRuntime'
import type { AccountRuntimeHost } from '../accounts/accountRuntimeHost'
import { AccountStore } from '../accounts/accountStore'
import type { PrinterFacts } from '../guards/verdicts'
import { ApiTransport } from '../http/apiTransport'
import { NetworkGate } from '../http/networkGate'
import { randomIn } from '../http/timing'
import { createListeners } from '../listeners'
import type { CloudContentAuthority } from '../printerPolicy'
import type { EnqueueRecordOf } from '../queue/printingAccount'
import { cloudRootOf } from '../storage/cloudFolders'
import { createAccountNews } from './accountNews'
import { ActiveContent } from './activeContent'
import type { ClientContext, CloudClientDeps } from './cloudClientDeps'
import { composeState, factsFor } from './cloudState'
import { createDistributionsGroup } from './groups/distributionsGroup'
import { createPermissionsGroup } from './groups/permissionsGroup'
import { createSignupGroup } from './groups/signupGroup'
import { createTeamGroup } from './groups/teamGroup'
import { createIdentities } from './identities'
import { KeptAccounts } from './keptAccounts'
import { createLibrary } from './library'
import { createMembership } from './membership'
import { createPublishing } from './publishing'
import { RememberedLogin } from './rememberedLogin'
import { restoreAccounts } from './restoreAccounts'
import { createSharedTemplates } from './sharedTemplates'
import { createSignIn } from './signIn'
import { createStateSender } from './stateSender'
import { createTasks, enqueueRecordOf } from './tasks'
import { createWithdrawals } from './withdrawals'

export interface CloudClient extends CloudApi, CloudContentAuthority {
  signup: CloudSignupApi
  start: () => Promise<void>
  enqueueRecordOf: EnqueueRecordOf
  dispose: () => void
  setForeground: (isForeground: boolean) => void
  /** The computer has woken from sleep. */
  handleResume: () => void
  printerSessionFacts: () => Promise<PrinterFacts>
  scopedLastOpenedFile: () => Promise<{ value: string | null } | null>
  setScopedLastOpenedFile: (path: string | null) => Promise<boolean>
}

/** Joins the subjects of the live client. Neither disk nor network is touched before `start`. */
export function createCloudClient(deps: CloudClientDeps): CloudClient {
  const { log, now, config, random } = deps
  const events = {
    state: createListeners<CloudState>(),
    task: createListeners<CloudTaskEvent>(),
    shared: createListeners<CloudSharedTemplateEvent>(),
    identity: createListeners<CloudIdentityChange>(),
  }
  const gate = new NetworkGate(deps)
  const accounts = new AccountStore({
    cloudRoot: cloudRootOf(deps.dataFolder),
    codec: deps.secretCodec,
    log,
    now,
  })
  const kept = new KeptAccounts(accounts, log)
  const remembered = new RememberedLogin(accounts.cloudRoot, log)
  // Uses context, which is assigned further down, so neither this nor anything that calls it may
  // run until the context exists.
  const compose = () => composeState(context, remembered.name)
  const states = createStateSender(compose, (state) => events.state.emit(state), log)
  const content = new ActiveContent(kept, states.emitState)
  const context: ClientContext = {
    ...deps,
    ...states,
    transport: new ApiTransport(deps),
    kept,
    content,
    filesOf: createAccountFiles(accounts),
    start,
  }

  // setIdentity is split off to serve membership; spreading it into the result would let callers
  // change the identity directly.
  const { setIdentity, ...identities } = createIdentities(context, (change) =>
    events.identity.emit(change),
  )
  // openRuntime can be passed before host is assigned because it reads host when called, and that
  // has to be after this setup has finished.
  const membership = createMembership(context, setIdentity, openRuntime)
  const { sharedReference, asSent, ...sharedTemplates } = createSharedTemplates(context)
  const host: AccountRuntimeHost = {
    ...deps,
    ...createAccountNews(context, events),
    transport: context.transport,
    accounts,
    filesOf: context.filesOf,
    gate,
    stateChanged: states.emitState,
    accountRevoked: (runtime, code) => membership.removeAccount(runtime.accountKey, runtime, code),
    beforeChanges: createWithdrawals(context),
    // Work is settled just for the account in use, and its jobs are not ended. A loss in a
    // background account does not interrupt the user.
    beforeLoss: async ({ accountKey }) => {
      if (kept.isCurrent(accountKey)) await deps.settleWork({ endsJobs: false })
    },
  }
  let started: Promise<void> | null = null

  function start(): Promise<void> {
    // The first call stores its promise and later calls share it, so the accounts are restored
    // once however many methods await start. States are held meanwhile, so the pages do not see a
    // half restored list.
    return (started ??= states.holdStates(async () => {
      await remembered.load()
      await restoreAccounts(context, openRuntime)
    }))
  }

  async function openRuntime(entry: AccountEntry): Promise<AccountRuntime> {
    const { accountKey } = entry
    // The runtime enters the map only once it is open. Until then composeState leaves the account
    // out of its list, and dispose, setForeground and handleResume do not reach it.
    const runtime = await AccountRuntime.open(host, entry, kept.roleOf(accountKey))
    kept.runtimes.set(accountKey, runtime)
    return runtime
  }

  async function switchIdentity(target: SwitchTarget) {
    // The place is given up only after a successful switch to an account, and without waiting; the
    // caller has its answer regardless of the network.
    const answer = await identities.switchIdentity(target)
    // Takes the network's time, which a switch does not need.
    if (answer.ok && target.kind === 'account') void membership.vacatePlace(target.accountKey)
    return answer
  }

  // Order matters in this object: switchIdentity follows the spread of identities and so replaces
  // the plain one with the wrapper above.
  return {
    ...identities,
    switchIdentity,
    ...createSignIn(context, membership, remembered),
    ...createTasks(context),
    enqueueRecordOf: enqueueRecordOf(context),
    ...createPublishing(context, events.task.subscribe),
    ...createLibrary(context),
    team: createTeamGroup(context),
    permissions: createPermissionsGroup(context),
    distributions: {
      ...createDistributionsGroup(context),
      ...sharedTemplates,
      onSharedEvent: events.shared.subscribe,
    },
    signup: createSignupGroup(context),
    onStateChanged: events.state.subscribe,
    onTaskEvent: events.task.subscribe,
    onIdentityChanged: events.identity.subscribe,
    getState: () => start().then(compose),
    // Resolves without doing anything when no account is current.
    syncNow: () => start().then(() => kept.currentRuntime()?.engine.syncNow()),
    printerSessionFacts: () => start().then(() => factsFor(context)),
    noteOpened: (marker) => content.noteOpened(marker),
    contentState: (marker) => content.contentState(marker),
    sharedReference,
    asSent,
    start,
    // Stops the engines but leaves the runtimes in the map.
    dispose: () => kept.runtimes.forEach(({ engine }) => engine.stop()),
    setForeground: (isForeground) =>
      kept.runtimes.forEach(({ engine }) => engine.setForeground(isForeground)),
    handleResume() {
      // The network has most likely changed: earlier failures say nothing about it.
      gate.reset()
      // The account in use syncs at once. The others are each given their own random delay from
      // the configured range, so that several accounts do not all call the service at the moment
      // of waking.
      for (const { engine, accountKey } of kept.runtimes.values()) {
        if (kept.isCurrent(accountKey)) void engine.syncNow()
        else engine.syncSoon(randomIn(config.recoveryStaggerMs, random))
      }
    },
  }
}
