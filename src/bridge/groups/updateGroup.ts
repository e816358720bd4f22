/*
 * Gives a page the state of the program's update, both as events and on request, and passes its
 * commands on. The same test guards both ways in.
 */
import type { PageTransport } from '@shell/pageTransport'
import { isUpdateStatus } from '../checks/payloads'
import type { RequestMain } from '../mainProcess'
import type { UpdateStatus } from '@/core/updateStatus'
import { sharedEvent } from '../subscriptions'

export function createUpdateGroup(request: RequestMain, transport: PageTransport) {
  return {
    onStatusChanged: sharedEvent(transport, 'update:status', isUpdateStatus),
    async getStatus(): Promise<UpdateStatus> {
      const answer = await request('update:getStatus')
      // An answer that fails the test is replaced by the idle phase, so callers need no case for a
      // malformed status.
      return isUpdateStatus(answer) ? answer : { phase: 'idle' }
    },
    download: () => request('update:download'),
    install: () => request('update:install'),
    cancelInstall: () => request('update:cancelInstall'),
    openDownloadPage: () => request('update:openDownloadPage'),
  }
}
