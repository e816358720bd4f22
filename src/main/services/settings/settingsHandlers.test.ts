import { afterEach, beforeEach, expect, it } from 'vitest'
import { openProgram } from '../testing/openProgram'

let run: ReturnType<typeof openProgram>
beforeEach(() => (run = openProgram()))
afterEach(() => run.end())

it('the recent files are a list of paths, whoever wrote it', async () => {
  const { settings } = run.program
  await run.ask(run.main, 'store:set', 'recentFiles', ['/甲.bvkp', 3, '/乙.bvkp'])
  expect(settings.get('recentFiles')).toEqual(['/甲.bvkp', '/乙.bvkp'])
  settings.set('recentFiles', [null, '/丙.bvkp'])
  expect(await run.ask(run.preview, 'store:get', 'recentFiles')).toEqual(['/丙.bvkp'])
  await run.ask(run.main, 'store:set', 'recentFiles', '没有')
  expect(await run.ask(run.main, 'store:get', 'recentFiles')).toBe('没有')
})

it.each([['/甲.bvkp'], [null]])('the last opened file %s is answered as it is', async (path) => {
  await run.ask(run.main, 'store:set', 'lastOpenedFile', path)
  expect(await run.ask(run.main, 'store:get', 'lastOpenedFile')).toBe(path)
})

it('a refused guard says in the log what it refused', async () => {
  const link = { version: 1, keepLocal: true }
  await run.ask(run.main, 'file:writeSharedLink', '/甲.bvkp', link)
  expect(run.program.log.readRecent()).toContainEqual(
    expect.objectContaining({ level: 'warn', detail: '{"action":"file:writeSharedLink"}' }),
  )
})
