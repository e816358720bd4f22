import type { BrandCloudDeployment } from '@brands/brandConfig'
import { brand } from '@brands/registry'

declare const __PRODUCTION_API_URL__: string | undefined

/** No name under ".invalid" ever resolves: every call fails as if the network were away. */
const UNCONFIGURED_API_BASE_URL = 'https://cloud.velmora.invalid'

const PRODUCTION_API_BASE_URL = deploymentBaseUrl(
  typeof __PRODUCTION_API_URL__ === 'string' ? __PRODUCTION_API_URL__ : '',
)

export interface DelayRange {
  min: number
  max: number
}

const BASE_CONFIG = {
  requestTimeoutMs: 15_000,
  downloadTimeoutMs: 60_000,
  syncIntervalMs: 45_000,
  backgroundSyncIntervalMs: 180_000,
  /** Several accounts must not all call the service at the same moment. */
  backgroundStartDelayMs: { min: 5_000, max: 60_000 },
  recoveryStaggerMs: { min: 5_000, max: 30_000 },
  /** Once no window has had the focus for `idleAfterMs`. */
  idleSyncIntervalMs: 5 * 60_000,
  idleAfterMs: 10 * 60_000,
  backoffInitialMs: 5_000,
  backoffMaxMs: 5 * 60_000,
  backoffJitter: 0.2,
  accessRefreshMarginMs: 30_000,
}

export type CloudConfig = Readonly<typeof BASE_CONFIG & { apiBaseUrl: string }>

interface ConfigOrigin {
  deployment?: BrandCloudDeployment | null
  isPackaged: boolean
  env: NodeJS.ProcessEnv
}

/** Only a development run can be pointed elsewhere, and only there plain http will do. */
export function resolveCloudConfig({
  deployment = brand.cloudDeployment,
  isPackaged,
  env,
}: ConfigOrigin): CloudConfig {
  const override = isPackaged ? null : normalizeBaseUrl(env.VELMORA_CLOUD_URL ?? '')
  const standard = deployment ? deploymentBaseUrl(deployment.apiBaseUrl) : PRODUCTION_API_BASE_URL
  return { ...BASE_CONFIG, apiBaseUrl: override ?? standard }
}

function deploymentBaseUrl(address: string): string {
  return httpsOrigin(address) ?? UNCONFIGURED_API_BASE_URL
}

/** What a release speaks to; null where it would speak to nobody. */
export function httpsOrigin(address: string): string | null {
  const origin = normalizeBaseUrl(address)
  return origin?.startsWith('https://') ? origin : null
}

function normalizeBaseUrl(address: string): string | null {
  if (!URL.canParse(address)) return null
  const { protocol, origin } = new URL(address)
  return protocol === 'https:' || protocol === 'http:' ? origin : null
}
