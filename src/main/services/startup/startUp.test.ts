/*
 * Runs the whole start on a scripted desktop and then plays a second instance, a closing window or
 * a preview. Each test gets a new scratch folder and its own desktop, and waits for the start to
 * finish before it emits events. What the start did is read from the desktop's window list and
 * from the page's own requests for files.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, it, vi } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
// The program loads it late; here that would count against the time of whichever test is first.
import '../cloud/openCloud'
import { createScriptedDesktop } from '../testing/scriptedDesktop'
import { createFatalErrors } from './fatalErrors'
import { startUp } from './startUp'

// The services are loaded within the start.
vi.setConfig({ testTimeout: 60_000 })

let folder: string
beforeEach(() => {
  folder = scratchFolder()
  writeFileSync(join(folder, 'bridge.js'), '')
  // The file lies in a subfolder, so a name resolved against any folder but the second instance's
  // would miss it.
  mkdirSync(join(folder, '车间'))
  writeFileSync(join(folder, '车间', '春装.bvkp'), '')
})

async function start() {
  const desktop = createScriptedDesktop(folder)
  const { app } = desktop.shell
  await startUp(desktop.shell, createFatalErrors(app), folder)
  // The start ends only after bootstrap has returned, so the first window must be in the list by
  // now.
  const [main] = desktop.windows
  if (!main) throw new Error('No window was opened')
  return { desktop, app, main }
}

it('opens a file that a second instance names relative to its own folder', async () => {
  const { app, desktop, main } = await start()
  main.minimize()
  // Emitting calls the listeners at once, so the window's state can be checked on the next line.
  app.emit('secondInstance', ['node', 'main.js', '春装.bvkp'], join(folder, '车间'))
  expect(main.isMinimized()).toBe(false)
  expect(main.commands).toEqual(['focus'])
  expect(await desktop.ask(main, 'window:takeOpenFileRequest')).toEqual({
    path: join(folder, '车间', '春装.bvkp'),
    startEmpty: false,
  })
})

it('opens another main window for a file when an export has outlived the first', async () => {
  const { app, desktop, main } = await start()
  main.close()
  app.emit('secondInstance', ['node', 'main.js', '春装.bvkp'], join(folder, '车间'))
  // The desktop also lists closed windows, so the new one is at the second place.
  const [, second] = desktop.windows
  expect(second && (await desktop.ask(second, 'window:takeOpenFileRequest'))).toEqual({
    path: join(folder, '车间', '春装.bvkp'),
    startEmpty: false,
  })
})

it('opens another main window for a file that comes while the first one closes', async () => {
  const { app, desktop, main } = await start()
  // The page counts as able to take files from here, and the requests below arrive while its
  // window is on the way out.
  await desktop.ask(main, 'window:projectReady')
  // The browser takes a moment.
  main.close = () => {}
  await desktop.ask(main, 'window:completeClose')
  for (const name of ['春装.bvkp', '春装.bvkp']) {
    app.emit('secondInstance', ['node', 'main.js', name], join(folder, '车间'))
  }
  // Two requests during the closing open nothing yet; once the window is gone, both together open
  // one window, not two.
  expect(desktop.windows).toHaveLength(1)
  main.destroy()
  expect(desktop.windows).toHaveLength(2)
})

it('closes the preview with the main window and ends when no window is left', async () => {
  const { app, desktop, main } = await start()
  const ends: string[] = []
  // Quitting is only noted, since the scripted one does nothing that a test could see.
  app.quit = () => ends.push('quit')
  await desktop.ask(main, 'window:openPreview')
  main.close()
  expect(desktop.shell.windows()).toEqual([])
  app.emit('allWindowsClosed')
  // Polled because the quit need not have happened by the time the event returns.
  await expect.poll(() => ends).toEqual(['quit'])
})
