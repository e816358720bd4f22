/*
 * Registers all the file handlers on one registry. The requests object is made once and shared by
 * the three groups, so they use the same sender rules and guards; autosave is split off and
 * reaches only the project handlers.
 */
import type { AutosaveService } from '../autosave/autosaveService'
import type { RequestRegistry } from '../requests/requestRegistry'
import { registerDialogHandlers } from './dialogHandlers'
import { registerExchangeHandlers } from './exchangeHandlers'
import { createFileRequests, type FileHandlerServices } from './fileRequests'
import { registerProjectHandlers } from './projectHandlers'

export function registerFileHandlers(
  registry: RequestRegistry,
  { autosave, ...services }: FileHandlerServices & { autosave: AutosaveService },
): void {
  const requests = createFileRequests(registry, services)
  registerDialogHandlers(requests)
  registerProjectHandlers({ ...requests, autosave })
  registerExchangeHandlers(requests)
}
