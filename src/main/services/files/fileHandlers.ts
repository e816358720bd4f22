import type { RequestRegistry } from '../requests/requestRegistry'
import { registerDialogHandlers } from './dialogHandlers'
import { registerExchangeHandlers } from './exchangeHandlers'
import { createFileRequests, type FileHandlerServices } from './fileRequests'
import { registerProjectHandlers } from './projectHandlers'

export function registerFileHandlers(
  registry: RequestRegistry,
  services: FileHandlerServices,
): void {
  const requests = createFileRequests(registry, services)
  registerDialogHandlers(requests)
  registerProjectHandlers(requests)
  registerExchangeHandlers(requests)
}
