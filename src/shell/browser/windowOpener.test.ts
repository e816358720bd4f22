import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it, onTestFinished, vi } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { isRunning } from './testing/browserPid'
import { WindowOpener } from './windowOpener'

const DEAF_BROWSER = `#!/bin/sh
trap '' TERM
echo $$ > "$0.pid"
while [ -e "$0" ]; do sleep 0.02; done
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
