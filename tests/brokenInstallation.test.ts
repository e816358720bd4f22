/*
 * Runs a copy of the built program that lacks its pages and connectPage.js, and checks how it
 * fails. A small script takes the place of zenity and writes down what it was asked to show. The
 * program must have been built into out/brenvik before.
 */
import { spawnSync } from 'node:child_process'
import { cpSync, readFileSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'

it('shows the error box and writes a log when not even the shell can be made', () => {
  const [program, folder] = [scratchFolder(), scratchFolder()]
  cpSync(fileURLToPath(new URL('../out/brenvik', import.meta.url)), program, {
    recursive: true,
    filter: (path) => !['pages', 'connectPage.js'].includes(basename(path)),
  })
  // Outside the project's folder Node needs this to load the copied .js files as ES modules.
  writeFileSync(join(program, 'package.json'), '{"type":"module"}')
  writeFileSync(join(folder, 'zenity'), '#!/bin/sh\necho "$@" > "$0.shown"\n', { mode: 0o755 })

  const { status } = spawnSync(process.execPath, [join(program, 'main.js')], {
    env: { PATH: folder, TMPDIR: folder, VELMORA_DATA_DIR: folder },
  })
  const log = join(folder, 'velmora-boot-error.log')
  expect(status).toBe(1)
  expect(readFileSync(log, 'utf8')).toContain('connectPage.js')
  expect(readFileSync(join(folder, 'zenity.shown'), 'utf8')).toContain(log)
})
