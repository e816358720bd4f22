/*
 * Builds the small groups for settings, system facts, the log and diagnostics. Each function asks
 * the main process over one channel. Where arguments are checked, that happens before the request,
 * and a failed check rejects the returned promise.
 */
import { assertLogLevel, assertSerializable, assertString } from '../checks/arguments'
import { assertDiagnosticsSummary } from '../checks/diagnosticsSummary'
import type { RequestMain } from '../mainProcess'
import type { DiagnosticsSummary, LogLevel } from '../records'

/** The user's settings, which outlive the run. */
export function createStoreGroup(request: RequestMain) {
  return {
    async get(key: string) {
      assertString(key, 'key')
      return request('store:get', key)
    },
    async set(key: string, value: unknown) {
      assertString(key, 'key')
      // The value has to cross to another process, so one that cannot be serialized is refused
      // here, before the request is made.
      assertSerializable(value, 'value')
      // Awaited without returning the answer: the caller learns only that the write has ended, or
      // gets its rejection.
      await request('store:set', key, value)
    },
  }
}

export function createSystemGroup(request: RequestMain) {
  return {
    getInfo: () => request('system:getInfo'),
    getAppVersion: () => request('system:getAppVersion'),
  }
}

export function createLogGroup(request: RequestMain) {
  return {
    async write(level: LogLevel, message: string, detail?: unknown) {
      assertLogLevel(level)
      assertString(message, 'message')
      assertSerializable(detail, 'detail')
      await request('log:write', level, message, detail)
    },
  }
}

export function createDiagnosticsGroup(request: RequestMain) {
  return {
    async exportReport(summary: DiagnosticsSummary) {
      assertDiagnosticsSummary(summary)
      return request('diagnostics:export', summary)
    },
    async reveal(path: string) {
      assertString(path, 'path')
      await request('diagnostics:reveal', path)
    },
  }
}
