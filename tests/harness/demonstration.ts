import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { readDemoSettings } from '../../scripts/demoSettings.mjs'
import type { RunningProgram } from './startProgram'

/** For `env` of a start: the demonstration backend, with its passwords and without its delay. */
export const DEMO_ENV: Record<string, string> = {
  ...readDemoSettings(),
  VELMORA_CLOUD_MOCK: '1',
  VELMORA_CLOUD_MOCK_DELAY_MS: '0',
}
export const DEMO_PASSWORD = DEMO_ENV.VELMORA_CLOUD_MOCK_PASSWORD ?? ''

/** Through `api`, without the login dialog. Answers the account's key. */
export async function signIn(page: Page, loginName: string): Promise<string> {
  const request = { loginName, password: DEMO_PASSWORD, remember: false }
  const result = await page.evaluate((login) => api.cloud.login(login), request)
  if (!result.ok || result.value.kind !== 'ok') throw new Error(`${loginName} was not let in`)
  return result.value.accountKey
}

type DemoSwitch =
  | ['setOffline', boolean]
  | ['setDelay', number]
  | ['simulateBackgroundTask', accountKey: string]
  | ['simulateCurrentAccountRevoked']

/** Plays the network and the office. The backend must have answered some request before. */
export function playDemo(
  program: RunningProgram,
  ...[mockCloud, value]: DemoSwitch
): Promise<void> {
  return program.ask({ mockCloud, value })
}

/** Where the caches and queues of "brenvik-print" lie. */
export function printerFolder(dataFolder: string): string {
  return join(dataFolder, 'cloud', MOCK_IDS.team, MOCK_IDS.printer)
}
