/*
 * Checks with a real browser that it does not outlive the program that started it. A small program
 * is bundled into a temporary folder, run as a child process and killed, while the test watches
 * the browser's process id.
 */
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build } from 'vite'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { browserPid, isRunning } from './testing/browserPid'
import { provideDisplay } from './testing/testDesktop'

vi.setConfig({ testTimeout: 60_000, hookTimeout: 60_000 })

let folder: string
beforeAll(async () => {
  await provideDisplay()
  folder = await mkdtemp(join(tmpdir(), 'killed-'))
  // The dependencies are bundled in, because Node would find no node_modules from the temporary
  // folder.
  await build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    ssr: { noExternal: true },
    build: {
      ssr: fileURLToPath(new URL('testing/openUntilKilled.ts', import.meta.url)),
      outDir: folder,
      emptyOutDir: false,
      rolldownOptions: { output: { entryFileNames: 'open.mjs' } },
    },
  })
})
afterAll(() => rm(folder, { recursive: true, force: true, maxRetries: 5 }))

it('the browser ends with a program that is killed', async () => {
  const profileFolder = join(folder, 'profile')
  const program = fork(join(folder, 'open.mjs'), [profileFolder])
  await once(program, 'message')
  const pid = browserPid(profileFolder)
  expect(isRunning(pid)).toBe(true)

  // SIGKILL cannot be caught, so the program gets no chance to end the browser itself.
  program.kill('SIGKILL')
  // The browser ends a little later than the program, so this polls for up to 30 seconds, within
  // the test's limit of 60.
  await vi.waitFor(() => expect(isRunning(pid)).toBe(false), 30_000)
})
