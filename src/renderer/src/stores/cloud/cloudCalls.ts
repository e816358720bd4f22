import type { CloudFailure, CloudResult } from '@bridge/cloud/cloudResult'
import { writeLog } from '../pageLog'

/** A null message says that the user cancelled: nothing is shown. */
export type CloudActionOutcome = { ok: true } | { ok: false; message: string | null }

export const CANCELLED = { ok: false, message: null } as const

/** No cloud operation throws at a screen: what `work` throws is logged, and `instead` answered. */
export async function withFallback<Outcome>(
  logMessage: string,
  work: () => Promise<Outcome>,
  instead: NoInfer<Outcome>,
): Promise<Outcome> {
  try {
    return await work()
  } catch (error) {
    writeLog('error', logMessage, error)
    return instead
  }
}

/** For a request whose failures are shown by their code. */
export function askCloud<Value>(
  logMessage: string,
  request: () => Promise<CloudResult<Value>>,
): Promise<CloudResult<Value>> {
  const failure: CloudFailure = { ok: false, code: 'INTERNAL_ERROR' }
  return withFallback(logMessage, request, failure)
}
