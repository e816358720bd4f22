import { existsSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it, onTestFinished, vi } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { WindowOpener } from './windowOpener'

const DEAF_BROWSER = `#!/bin/sh
trap 'touch "$0.ended"; exit' TERM
touch "$0.started"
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
    await vi.waitUntil(() => existsSync(`${browser}.started`), 20_000)
    vi.runAllTimers()
    expect(await failure).toContain('RemoteDebuggingAllowed')
    await vi.waitUntil(() => existsSync(`${browser}.ended`), 20_000)
  },
  60_000,
)
