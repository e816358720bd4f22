import type { CloudIdentity } from '@bridge/cloud/cloudState'
import { sha256Of } from '@main/services/files/digest'
import { waitAtMost } from '@main/services/waitAtMost'
import type { ClientContext } from './cloudClientDeps'

/** The page reports a copy before the system has it. */
const CLIPBOARD_SETTLE_MS = 100

const RELEASE_LIMIT_MS = 2000

/** What was copied under an account does not stay on the clipboard for the next identity. */
export function createClipboardGuard({ clipboard, kept, log, start }: ClientContext) {
  let mark: { fingerprint: string; accountKey: string } | null = null

  async function clipboardFingerprint(): Promise<string> {
    return sha256Of((await clipboard.readText()).replaceAll('\r\n', '\n'))
  }

  let marking = Promise.resolve()

  async function markClipboard(): Promise<void> {
    const { current } = kept.index
    await new Promise((resolve) => setTimeout(resolve, CLIPBOARD_SETTLE_MS))
    if (current.kind !== 'account') return void (mark = null)
    try {
      mark = { fingerprint: await clipboardFingerprint(), accountKey: current.accountKey }
    } catch (error) {
      log.warn('读取剪贴板失败', error)
    }
  }

  async function noteClipboardWrite(): Promise<void> {
    await start()
    await (marking = markClipboard())
  }

  /** The program that owns the clipboard may hang, and the switch does not wait for it. */
  function releaseClipboard(left: CloudIdentity): Promise<void> {
    return waitAtMost(RELEASE_LIMIT_MS, clearCopyOf(left))
  }

  /** What the user has copied since, in any program, is left alone. */
  async function clearCopyOf(left: CloudIdentity): Promise<void> {
    // Reading the clipboard takes its time, and a switch may follow a copy at once.
    await marking
    if (left.kind !== 'account' || mark?.accountKey !== left.accountKey) return
    const { fingerprint } = mark
    mark = null
    try {
      if ((await clipboardFingerprint()) === fingerprint) await clipboard.clear()
    } catch (error) {
      log.warn('清空剪贴板失败', error)
    }
  }

  return { noteClipboardWrite, releaseClipboard }
}
