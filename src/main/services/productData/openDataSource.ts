/*
 * Builds the product data service from the running shell, the brand and, in an unpackaged run, two
 * environment variables. One names a development server, the other a file whose token is stored
 * before the service is handed out.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { now } from '@/core/identifiers'
import { brand } from '@brands/registry'
import type { Program } from '../program'
import { sendEvent } from '../requests/sendEvent'
import { accessTo } from './dataSourceEnvironment'
import { DataSourceService } from './dataSourceService'

/**
 * The colon or slash after the host is required, so a longer name that merely begins with
 * "localhost" does not match.
 */
const LOOPBACK_HTTP = /^http:\/\/(127\.0\.0\.1|localhost)[:/]/

/** The service of the running program. All that this file imports stays out of the start's way. */
export async function openDataSource({
  shell,
  log,
}: Pick<Program, 'shell' | 'log'>): Promise<DataSourceService> {
  const { app } = shell
  // An empty object leaves both variables undefined in a packaged program.
  const development = app.isPackaged ? {} : process.env
  const devUrl = development.VELMORA_DATASOURCE_DEV_URL
  const service = new DataSourceService({
    ...accessTo(brand.dataSource, devUrl),
    dir: join(app.dataFolder, 'product-data'),
    codec: shell.secrets,
    log,
    now,
    async openExternal(url) {
      // A development server's login page leads straight to the callback.
      if (LOOPBACK_HTTP.test(devUrl ?? '')) await (await fetch(url)).arrayBuffer()
      else await app.openAddress(url)
    },
    broadcast(status) {
      for (const window of shell.windows()) sendEvent(window, 'dataSource:status', status)
    },
  })

  const tokenPath = development.VELMORA_DATASOURCE_TOKEN_FILE
  try {
    const token = tokenPath && (await readFile(tokenPath, 'utf8')).trim()
    if (token) await service.useStaticToken(token)
  } catch (error) {
    // A token file that cannot be read costs only the login; the service is still returned.
    log.warn('读取联调令牌文件失败', error)
  }
  return service
}
