import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it, onTestFinished, vi } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { findBrowser } from '../findBrowser.mjs'
import { isRunning } from './testing/browserPid'
import { provideDisplay } from './testing/testDesktop'
import { WindowOpener } from './windowOpener'

const DEAF_BROWSER = `#!/bin/sh
trap '' TERM
echo $$ > "$0.pid"
while [ -e "$0" ]; do sleep 0.02; done
`

/** What a browser does while the one before it is just giving up the profile. */
const LATE_BROWSER = `#!/bin/sh
rm "$0.held" 2>/dev/null && exit 21
exec '${findBrowser()}' "$@"
`

it.skipIf(process.platform === 'win32')(
  'gives up on a browser that ignores its pipe, and ends it',
  async () => {
    const folder = scratchFolder()
    const browser = join(folder, 'browser.sh')
    writeFileSync(browser, DEAF_BROWSER, { mode: 0o755 })
    vi.stubEnv('VELMORA_BROWSER', browser)
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    onTestFinished(() => void vi.useRealTimers().unstubAllEnvs())

    const opener = new WindowOpener(folder, { flags: [], endpointOpened() {} }, {})
    const failure = opener.open({ kind: 'window', title: '' }).catch(String)
    const pid = () => Number(existsSync(`${browser}.pid`) && readFileSync(`${browser}.pid`, 'utf8'))
    await vi.waitUntil(pid, 20_000)
    vi.runAllTimers()
    expect(await failure).toContain('RemoteDebuggingAllowed')
    await vi.waitUntil(() => !isRunning(pid()), 20_000)
  },
  60_000,
)

it.skipIf(process.platform === 'win32')(
  'opens a window also when the browser before it still held the profile',
  async () => {
    await provideDisplay()
    const folder = scratchFolder()
    const browser = join(folder, 'browser.sh')
    writeFileSync(browser, LATE_BROWSER, { mode: 0o755 })
    writeFileSync(`${browser}.held`, '')
    vi.stubEnv('VELMORA_BROWSER', browser)
    onTestFinished(() => void vi.unstubAllEnvs())

    const opener = new WindowOpener(folder, { flags: [], endpointOpened() {} }, {})
    expect(await opener.open({ kind: 'window', title: '' })).toHaveProperty('id')
    await opener.end()
  },
  60_000,
)

it.skipIf(process.platform === 'win32')(
  'keeps no files of a browser that has left its window to the first',
  async () => {
    await provideDisplay()
    const folder = scratchFolder()
    const opener = new WindowOpener(folder, { flags: [], endpointOpened() {} }, {})
    await opener.open({ kind: 'window', title: '' })
    const { killBrowser } = await opener.open({ kind: 'preview', title: '' })
    // It tidies up once itself: soon after its start, or at an end before that.
    killBrowser()
    await vi.waitUntil(() => !existsSync(join(folder, 'DeferredBrowserMetrics')), 20_000)
  },
  60_000,
)
