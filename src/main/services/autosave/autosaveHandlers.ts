/*
 * Connects the autosave channels to the service and admits only the main window to them. Each
 * request first passes the sender test, and only then are its arguments, without the sender, given
 * to the service.
 */
import type { FileResult } from '@bridge/records'
import type { RequestSender } from '@shell/desktopShell'
import type { FileService } from '../files/fileService'
import type { RequestRegistry } from '../requests/requestRegistry'
import type { SenderRules } from '../requests/senderRules'
import type { AutosaveService } from './autosaveService'

interface AutosaveHandlerServices {
  autosave: AutosaveService
  files: FileService
  senders: SenderRules
}

export function registerAutosaveHandlers(
  registry: RequestRegistry,
  { autosave, files, senders }: AutosaveHandlerServices,
): void {
  /** A refused sender is a failure like any other here: it comes back in the answer. */
  const forMain =
    <T>(answer: (...args: unknown[]) => Promise<FileResult<T>>) =>
    async (sender: RequestSender, ...args: unknown[]): Promise<FileResult<T>> => {
      // The test runs inside `toFileResult`, so that its throw becomes a failed result. That
      // result carries no data, which is why it can stand as the answer of any of the channels.
      const admission = await files.toFileResult(() => senders.assertMainSender(sender))
      return admission.ok ? answer(...args) : admission
    }

  // The methods are handed over detached from their service, so they must not depend on `this`.
  registry.handle('autosave:write', forMain(autosave.write))
  registry.handle('autosave:updateLive', forMain(autosave.updateLive))
  registry.handle('autosave:check', forMain(autosave.check))
  registry.handle('autosave:clear', forMain(autosave.clear))
  registry.handle('autosave:read', forMain(autosave.read))
}
