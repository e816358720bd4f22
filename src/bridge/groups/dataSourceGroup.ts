/*
 * Gives the page the data source's status, its commands and its row queries. Status arrives as an
 * answer or as an event, and both ways pass `isDataSourceStatus`. The commands without arguments
 * go straight to their channels.
 */
import type { PageTransport } from '@shell/pageTransport'
import { isDataSourceStatus } from '../checks/payloads'
import type { RequestMain } from '../mainProcess'
import { sharedEvent } from '../subscriptions'

/** The online product data. */
export function createDataSourceGroup(request: RequestMain, transport: PageTransport) {
  return {
    async getStatus() {
      const answer = await request('dataSource:getStatus')
      if (!isDataSourceStatus(answer)) throw new Error('主进程返回的资料源状态格式不对')
      return answer
    },
    onStatusChanged: sharedEvent(transport, 'dataSource:status', isDataSourceStatus),
    login: () => request('dataSource:login'),
    cancelLogin: () => request('dataSource:cancelLogin'),
    logout: () => request('dataSource:logout'),
    syncNow: () => request('dataSource:syncNow'),
    cancelSync: () => request('dataSource:cancelSync'),
    checkUpdate: () => request('dataSource:checkUpdate'),
    /** Throws at once for a query that is no object or that contains itself. */
    queryRows(query: object) {
      // Null needs its own test, since `typeof null` is also 'object'. Arrays pass.
      if (typeof query !== 'object' || query === null) throw new TypeError('查询条件必须是对象')
      // The round trip through JSON makes a plain copy: `{ a: 1, b: undefined }` is sent as `{ a:
      // 1 }`, and a cycle makes `JSON.stringify` throw. As the method is not async, that throw
      // reaches the caller directly and not as a rejection.
      const plainQuery: object = JSON.parse(JSON.stringify(query))
      return request('dataSource:queryRows', plainQuery)
    },
    planBoundFile: (path: string, supplier: string | null, isOpen: boolean) =>
      request('dataSource:planBoundFile', path, supplier, isOpen),
    plannedChanges: (piece: number) => request('dataSource:plannedChanges', piece),
    writeBoundFile: (path: string, mayTakeBack: boolean) =>
      request('dataSource:writeBoundFile', path, mayTakeBack),
  }
}
