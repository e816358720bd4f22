import { join } from 'node:path'
import type { BrandDataSource } from '@brands/brandConfig'
import type { DataSourceStatus } from '@bridge/dataSourceRecords'
import { scratchFolder } from '@/testing/scratchFolder'
import { createLogService } from '@main/services/log/logService'
import { PATHS } from '@tests/productData/productServer'
import { accessTo, type DataSourceEnvironment } from '../dataSourceEnvironment'
import { DataSourceService } from '../dataSourceService'

const scramble = (bytes: Buffer) => Buffer.from(bytes.map((byte) => byte ^ 0x5a))

/** A service on an environment of its own. Each call of `restart` is a new run on the same folder. */
export function openService(
  source: Partial<BrandDataSource> & { baseUrl: string },
  changes: Partial<DataSourceEnvironment> = {},
) {
  const folder = scratchFolder()
  const broadcasts: DataSourceStatus[] = []
  const env: DataSourceEnvironment = {
    ...accessTo({ ...PATHS, access: 'officeNetwork', ...source }),
    allowLoopbackHttp: true,
    dir: join(folder, 'product-data'),
    codec: {
      isAvailable: () => true,
      encrypt: (text) => scramble(Buffer.from(text)),
      decrypt: (bytes) => scramble(bytes).toString(),
    },
    log: createLogService({ folder: () => folder }),
    openExternal: async (url) => void (await fetch(url)),
    broadcast: (status) => broadcasts.push(status),
    now: () => new Date().toISOString(),
    ...changes,
  }
  const restart = (more: Partial<DataSourceEnvironment> = {}) =>
    new DataSourceService({ ...env, ...more })
  return { service: restart(), restart, folder, broadcasts }
}
