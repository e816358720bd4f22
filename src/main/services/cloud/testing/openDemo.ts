/*
 * Sets up a mock cloud for tests and unwraps its answers. The opener subscribes to the connection,
 * identity, task and shared events before it returns, so what a later login sets off lands in one
 * array of short strings, in order of arrival. The helpers after it turn a result into its value
 * or into a plain code to compare.
 */
import type { CloudLoginRequest } from '@bridge/cloud/accountRecords'
import type { CloudResult } from '@bridge/cloud/cloudResult'
import { scratchFolder } from '@/testing/scratchFolder'
import { createMockCloudBackend } from '../demo/mockCloudBackend'
import type { MockCloudBackendOptions } from '../demo/mockWorld'

const PASSWORD = 'of-this-test'

/** The demonstration backend on a scratch folder; `heard` lists its events in their order. */
export function openDemo(options: Partial<MockCloudBackendOptions> = {}) {
  const folder = scratchFolder()
  // `options` is spread last, so a test can replace any default; `login` still sends the fixed
  // password, so a changed `password` must be handed to it too.
  const cloud = createMockCloudBackend({
    userDataPath: folder,
    appVersion: '1.0.0',
    delayMs: 0,
    password: PASSWORD,
    tempPassword: 'for-a-start',
    ...options,
  })
  const heard: string[] = []
  cloud.onStateChanged(({ connection }) => heard.push(connection))
  cloud.onIdentityChanged(({ from, to, reason }) =>
    heard.push(`${reason}: ${from.kind} to ${to.kind}`),
  )
  cloud.onTaskEvent(({ kind, revision }) => heard.push(`task ${kind} ${revision}`))
  cloud.distributions.onSharedEvent(({ kind, revision }) =>
    heard.push(`shared ${kind} ${revision}`),
  )
  const login = (loginName: string, more: Partial<CloudLoginRequest> = {}) =>
    cloud.login({ loginName, password: PASSWORD, remember: false, ...more })
  return { cloud, folder, heard, login }
}

export function valueOf<T>(result: CloudResult<T>): T {
  if (!result.ok) throw new Error(`The cloud answered ${result.code}`)
  return result.value
}

export async function codeOf(answer: Promise<CloudResult<unknown>>): Promise<string> {
  const result = await answer
  return result.ok ? 'ok' : result.code
}
