/*
 * Connects the product data channels to a service that is opened on demand. A request passes the
 * sender check, waits for the one shared service and then calls the method that its channel is
 * named after. The handlers for bound files get the same opener, so they work with the same
 * service.
 */
import type { RequestSender } from '@shell/desktopShell'
import { createFileRequests } from '../files/fileRequests'
import type { Program } from '../program'
import type { RequestRegistry } from '../requests/requestRegistry'
import type { SenderRules } from '../requests/senderRules'
import { registerBoundFileHandlers } from './boundFiles/boundFileHandlers'
import type { DataSourceService } from './dataSourceService'
import { sanitizeProductQuery } from './snapshot/productQuery'

/** The channels stand from the start; the first request of the main window brings the service. */
export function registerDataSourceHandlers(
  registry: RequestRegistry,
  {
    senders,
    files,
    guards,
    updateBoundFile,
    ...program
  }: Pick<Program, 'shell' | 'log' | 'files' | 'guards' | 'updateBoundFile'> & {
    senders: SenderRules
  },
): void {
  // Holds the promise and not the service, so requests that arrive while it opens share one
  // opening.
  let service: Promise<DataSourceService> | null = null

  function getDataSourceService(): Promise<DataSourceService> {
    service ??= import('./openDataSource')
      .then(({ openDataSource }) => openDataSource(program))
      .catch((error: unknown) => {
        // Forgets the failed opening, so the next request tries again; those already waiting get
        // the error.
        service = null
        throw error
      })
    return service
  }

  // The sender is checked before the service is asked for, so a request from another window does
  // not open it.
  function forMain<Answer>(work: (source: DataSourceService, argument: unknown) => Answer) {
    return async (sender: RequestSender, argument: unknown): Promise<Awaited<Answer>> => {
      senders.assertMainSender(sender)
      return await work(await getDataSourceService(), argument)
    }
  }

  // The literal types let source[name] be checked against the service; whatever argument the page
  // sends is ignored.
  const plainRequests = [
    'getStatus',
    'login',
    'cancelLogin',
    'logout',
    'syncNow',
    'cancelSync',
    'checkUpdate',
  ] as const
  for (const name of plainRequests) {
    registry.handle(
      `dataSource:${name}`,
      forMain((source) => source[name]()),
    )
  }
  // The query comes from the page in any form, so it is sanitized before the service sees it.
  registry.handle(
    'dataSource:queryRows',
    forMain((source, query) => source.queryRows(sanitizeProductQuery(query))),
  )
  registerBoundFileHandlers({
    ...createFileRequests(registry, { files, guards, senders }),
    updateBoundFile,
    getDataSourceService,
  })
}
