import { once } from 'node:events'
import { createWriteStream, readFileSync, type WriteStream } from 'node:fs'
import { mkdir, readdir, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { buffer } from 'node:stream/consumers'
import { pipeline } from 'node:stream/promises'
import type { ShellApp, ShellHttp, ShellUpdater, UpdaterOptions } from '../desktopShell'
import { assertDigest, startInstaller } from './startInstaller'
import { FEED_FILE, isHigherVersion, parseUpdateFeed, type UpdateFeed } from './updateFeed'

const LONGEST_FEED_BYTES = 1024 * 1024
/** A slow line may take as long as it needs; a silent one is given up. */
const LONGEST_SILENCE_MS = 60_000
const PROGRESS_EVERY_MS = 250

type Installer = UpdateFeed['installer']

export function createFeedUpdater(
  { app, http }: { app: Pick<ShellApp, 'version' | 'dataFolder' | 'quit'>; http: ShellHttp },
  { feedUrl, logger }: UpdaterOptions,
): ShellUpdater {
  const folder = join(app.dataFolder, 'updates')
  let offered: Installer | null = null

  function offeredInstaller() {
    if (!offered) throw new Error('没有可安装的新版本')
    return { ...offered, path: join(folder, offered.name) }
  }

  /** What earlier runs have left. The installer that started this one may still hold its file. */
  async function clearFolder() {
    for (const name of await readdir(folder).catch(() => [])) {
      await rm(join(folder, name), { force: true }).catch(() => logger.warn(`没能删除 ${name}`))
    }
  }

  return {
    async checkForUpdates() {
      await clearFolder()
      const bytes = await buffer(fetchPieces(http, feedUrl, FEED_FILE, LONGEST_FEED_BYTES))
      const { version, releaseNotes, installer } = parseUpdateFeed(bytes.toString('utf8'))
      logger.info(`最新版本 ${version}，当前版本 ${app.version}`)
      if (!isHigherVersion(version, app.version)) return null
      offered = installer
      return { version, releaseNotes }
    },

    async downloadUpdate(onProgress) {
      const { name, sizeBytes, sha512, path } = offeredInstaller()
      const report = (transferredBytes: number) =>
        onProgress({
          percent: (100 * transferredBytes) / sizeBytes,
          transferredBytes,
          totalBytes: sizeBytes,
        })
      report(0)
      let file: WriteStream | undefined
      const progress = setInterval(() => report(file?.bytesWritten ?? 0), PROGRESS_EVERY_MS)
      // Nothing unchecked ever has a name by which it could be run.
      const partial = `${path}.part`
      try {
        await mkdir(folder, { recursive: true })
        file = createWriteStream(partial, { mode: 0o700 })
        // A download that fails at once would else remove the file before it is made.
        await once(file, 'open')
        await pipeline(fetchPieces(http, feedUrl, name, sizeBytes), file)
        assertDigest([readFileSync(partial)], sha512)
        await rename(partial, path)
      } finally {
        clearInterval(progress)
        await rm(partial, { force: true })
      }
    },

    async quitAndInstall() {
      const { path, sha512 } = offeredInstaller()
      await startInstaller(path, sha512)
      app.quit()
    },
  }
}

async function* fetchPieces(http: ShellHttp, feedUrl: string, name: string, mostBytes: number) {
  if (!feedUrl.startsWith('https://')) throw new Error(`更新地址不是 https：${feedUrl}`)
  const exchange = new AbortController()
  const silence = setTimeout(
    () => exchange.abort(new Error('更新服务器没有响应')),
    LONGEST_SILENCE_MS,
  )
  try {
    const request = { signal: exchange.signal, redirect: 'error' } as const
    const { ok, status, body } = await http.fetch(new URL(name, feedUrl).href, request)
    if (!ok || !body) throw new Error(`${name}：HTTP ${status}`)
    const reader = body.getReader()
    let bytes = 0
    for (let next = await reader.read(); !next.done; next = await reader.read()) {
      silence.refresh()
      bytes += next.value.length
      if (bytes > mostBytes) throw new Error(`${name} 超过了 ${mostBytes} 字节`)
      yield next.value
    }
  } finally {
    clearTimeout(silence)
    exchange.abort()
  }
}
