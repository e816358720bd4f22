/*
 * Replaces the browser with a shell script whose background loop outlives it, and checks that
 * removing the profile under that loop does not make `showErrorBox` throw.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it, onTestFinished, vi } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { showErrorBox } from './errorBox'

/** Its last process goes on writing into the profile for a while. */
const BROWSER = `#!/bin/sh
for word; do case $word in --user-data-dir=*) profile=\${word#*=};; esac; done
(i=0; while [ $i -lt 20000 ]; do i=$((i+1)); : > "$profile/$i"; done) 2> /dev/null &
while [ ! -e "$profile/1000" ]; do :; done
`

const isLinux = process.platform === 'linux'
it.runIf(isLinux)('returns also when the browser that showed the box still writes', () => {
  const folder = scratchFolder()
  writeFileSync(join(folder, 'browser'), BROWSER, { mode: 0o755 })
  onTestFinished(() => void vi.unstubAllEnvs())
  // Neither `zenity` nor `kdialog` can be found here, which leaves the browser as the way to show
  // the box.
  vi.stubEnv('PATH', folder)
  // The profile is created below this folder.
  vi.stubEnv('TMPDIR', folder)
  vi.stubEnv('VELMORA_BROWSER', join(folder, 'browser'))
  expect(() => showErrorBox('无法启动', '磁盘已满')).not.toThrow()
})
