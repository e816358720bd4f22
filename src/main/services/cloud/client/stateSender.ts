import type { CloudState } from '@bridge/cloud/cloudState'
import type { LogService } from '@main/services/log/logService'

/** A slow computation never overwrites a newer state: only that of the latest request is sent. */
export function createStateSender(
  compose: () => Promise<CloudState>,
  send: (state: CloudState) => void,
  log: Pick<LogService, 'warn'>,
) {
  let lastRequest = 0
  let holds = 0

  function emitState(): void {
    const request = ++lastRequest
    if (holds > 0) return
    compose()
      .then((state) => request === lastRequest && send(state))
      .catch((error: unknown) => log.warn('计算专业版状态失败', error))
  }

  async function holdStates(work: () => Promise<void>): Promise<void> {
    holds++
    lastRequest++
    try {
      await work()
    } finally {
      holds--
      emitState()
    }
  }

  return { emitState, holdStates }
}
