import type { PageTransport } from '@shell/pageTransport'
import { isCloudIdentityChange, isCloudState, isCloudTaskEvent } from '@bridge/checks/cloudPayloads'
import type { RequestMain } from '@bridge/mainProcess'
import { sharedEvent } from '@bridge/subscriptions'
import { createAccountMethods, createSignupGroup } from './accountMethods'
import { createDistributionsGroup } from './distributionsGroup'
import { createLibraryMethods } from './libraryMethods'
import { createPermissionsGroup } from './permissionsGroup'
import { createTaskMethods } from './taskMethods'
import { createTeamGroup } from './teamGroup'

/** Only bad arguments reject; what the cloud refuses comes back as a result with a code. */
export function createCloudGroup(request: RequestMain, transport: PageTransport) {
  return {
    async getState() {
      const answer = await request('cloud:getState')
      if (!isCloudState(answer)) throw new Error('云端状态格式无效')
      return answer
    },
    onStateChanged: sharedEvent(transport, 'cloud:state', isCloudState),
    onTaskEvent: sharedEvent(transport, 'cloud:taskEvent', isCloudTaskEvent),
    onIdentityChanged: sharedEvent(transport, 'cloud:identityChanged', isCloudIdentityChange),
    ...createAccountMethods(request),
    ...createTaskMethods(request),
    ...createLibraryMethods(request),
    team: Object.freeze(createTeamGroup(request)),
    permissions: Object.freeze(createPermissionsGroup(request)),
    distributions: Object.freeze(createDistributionsGroup(request, transport)),
    signup: Object.freeze(createSignupGroup(request)),
  }
}
