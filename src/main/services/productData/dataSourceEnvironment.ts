import type { BrandDataSource } from '@brands/brandConfig'
import type { DataSourceStatus } from '@bridge/dataSourceRecords'
import type { SecretCodec } from '../cloud/storage/secureFile'
import type { LogService } from '../log/logService'
import { createPinnedFetch } from './api/pinnedFetch'
import type { ProductApiConfig } from './api/productApiClient'
import { plainFetch, type ProductFetcher } from './api/productFetcher'

interface DataSourceAccess {
  /** Null for a brand without product data. */
  readonly config: ProductApiConfig | null
  readonly allowLoopbackHttp: boolean
  readonly noLogin: boolean
  readonly fetcher: ProductFetcher
}

/** All that the service needs from outside. */
export interface DataSourceEnvironment extends DataSourceAccess {
  readonly dir: string
  readonly codec: SecretCodec
  readonly log: Pick<LogService, 'info' | 'warn'>
  readonly openExternal: (url: string) => Promise<void>
  readonly broadcast: (status: DataSourceStatus) => void
  readonly now: () => string
}

/** A development address takes the place of the brand's, and switches its pinning off. */
export function accessTo(source: BrandDataSource | null, devUrl?: string): DataSourceAccess {
  const pinned = devUrl === undefined ? source?.trustedCertificate : undefined
  return {
    config: source && { ...source, baseUrl: devUrl ?? source.baseUrl },
    allowLoopbackHttp: devUrl !== undefined,
    noLogin: source?.access === 'officeNetwork',
    fetcher: pinned === undefined ? plainFetch : createPinnedFetch(pinned),
  }
}
