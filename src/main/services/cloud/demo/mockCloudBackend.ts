/*
 * Assembles the demonstration's cloud API from groups of operations that all work on one world. A
 * call reaches its operation with that world already bound; changes come back to the pages through
 * the world's listeners. Office operations, printing operations and developer switches therefore
 * see each other's effects at once, with no link between them but the world.
 */
import type { CloudApi } from '@bridge/cloud/cloudApi'
import type { EnqueueRecordOf } from '../queue/printingAccount'
import { createAccountOperations } from './accounts/accountOperations'
import { createDeveloperSwitches } from './accounts/developerSwitches'
import { createMockWorld, type MockCloudBackendOptions } from './mockWorld'
import { createDistributionOperations } from './office/distributionOperations'
import { createLibraryOperations } from './office/libraryOperations'
import { createPermissionsGroup } from './office/permissionsGroup'
import { createPublishingOperations } from './office/publishingOperations'
import { createTeamGroup } from './office/teamGroup'
import { enqueuePrintRecord, enqueueRecordOf, syncNow } from './printing/printRecords'
import { listSharedTemplates, openSharedTemplate } from './printing/sharedTemplates'
import { listTasks, openTask } from './printing/tasks'

/**
 * The live API's shape, plus recording for a given account and the developer switches, whose types
 * follow from their factory.
 */
export type MockCloudBackend = CloudApi & { enqueueRecordOf: EnqueueRecordOf } & ReturnType<
    typeof createDeveloperSwitches
  >

/**
 * Answers every operation but the sign-up from a demonstration team. Accounts and changes live in
 * memory; packages and queues are real files, where the live client would keep them.
 */
export function createMockCloudBackend(options: MockCloudBackendOptions): MockCloudBackend {
  const world = createMockWorld(options)
  // The subscribe functions are handed out detached from their listeners, so they must work
  // without a receiver. The listeners must not be replaced later either, as these references would
  // still point to the old ones.
  const { events } = world
  return {
    // A copy, since world.state is the object that was also sent to the listeners.
    getState: async () => structuredClone(world.state),
    onStateChanged: events.state.subscribe,
    onTaskEvent: events.task.subscribe,
    onIdentityChanged: events.identity.subscribe,
    ...createAccountOperations(world),
    syncNow: () => syncNow(world),
    listTasks: () => listTasks(world),
    openTask: (taskId, revision) => openTask(world, taskId, revision),
    enqueuePrintRecord: (record) => enqueuePrintRecord(world, record),
    enqueueRecordOf: (account, record) => enqueueRecordOf(world, account, record),
    ...createLibraryOperations(world),
    ...createPublishingOperations(world),
    team: createTeamGroup(world),
    permissions: createPermissionsGroup(world),
    distributions: {
      ...createDistributionOperations(world),
      // The type of createDistributionOperations leaves out three members, the printers' side of
      // distributions; they are filled in here.
      listShared: () => listSharedTemplates(world),
      openShared: (distributionId, revision) => openSharedTemplate(world, distributionId, revision),
      onSharedEvent: events.shared.subscribe,
    },
    ...createDeveloperSwitches(world),
  }
}
