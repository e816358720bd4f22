/*
 * Assembles the `cloud` part of the page's API from checked request methods and guarded
 * subscriptions. Calls go out through `request`, while events come in through `transport` and pass
 * a guard before a listener hears them. The nested groups are frozen here, but the returned outer
 * object is not.
 */
import type { PageTransport } from '@shell/pageTransport'
import {
  isCloudIdentityChange,
  isCloudSharedTemplateEvent,
  isCloudState,
  isCloudTaskEvent,
} from '@bridge/checks/cloudPayloads'
import type { RequestMain } from '@bridge/mainProcess'
import { sharedEvent } from '@bridge/subscriptions'
import {
  cloudMethods,
  distributionMethods,
  permissionMethods,
  signupMethods,
  teamMethods,
} from './cloudMethods'

/** Only bad arguments reject; what the cloud refuses comes back as a result with a code. */
export function createCloudGroup(request: RequestMain, transport: PageTransport) {
  return {
    async getState() {
      const answer = await request('cloud:getState')
      // The answer passes the same guard as the `cloud:state` event, so a page meets one form of
      // state whichever way it arrives.
      if (!isCloudState(answer)) throw new Error('云端状态格式无效')
      return answer
    },
    onStateChanged: sharedEvent(transport, 'cloud:state', isCloudState),
    onTaskEvent: sharedEvent(transport, 'cloud:taskEvent', isCloudTaskEvent),
    onIdentityChanged: sharedEvent(transport, 'cloud:identityChanged', isCloudIdentityChange),
    ...cloudMethods(request),
    team: Object.freeze(teamMethods(request)),
    permissions: Object.freeze(permissionMethods(request)),
    distributions: Object.freeze({
      ...distributionMethods(request),
      onSharedEvent: sharedEvent(transport, 'cloud:sharedEvent', isCloudSharedTemplateEvent),
    }),
    signup: Object.freeze(signupMethods(request)),
  }
}
