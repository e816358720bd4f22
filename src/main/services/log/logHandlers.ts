import { assertLogLevel, assertString } from '../requests/argumentChecks'
import type { RequestRegistry } from '../requests/requestRegistry'
import type { SenderRules } from '../requests/senderRules'
import type { LogService } from './logService'

interface LogHandlerServices {
  log: LogService
  senders: SenderRules
}

export function registerLogHandlers(
  registry: RequestRegistry,
  { log, senders }: LogHandlerServices,
): void {
  registry.handle('log:write', (sender, level, message, detail) => {
    senders.assertMainOrPreview(sender)
    assertLogLevel(level)
    assertString(message, 'message')
    log.write(level, message, detail)
  })
}
