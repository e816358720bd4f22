import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import { usePlainProgram } from './plainProgram'
import { activeWindow, boundsOf, eventually, ownerOf, property } from './realDesktop'
import { stackedWindows, useWindowManager, xdotool } from './realDesktop'

useWindowManager()

it('stands over the loading main window, and takes neither its keyboard nor its place', async () => {
  const server = createServer().listen(0, '127.0.0.1')
  onTestFinished(() => void server.close().closeAllConnections())
  const pageRequest = once(server, 'request')
  await once(server, 'listening')
  const pageServer = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const { dataFolder, ended } = await usePlainProgram({
    brand: 'norlune',
    through: ['env', `VELMORA_PAGE_SERVER=${pageServer}`],
  })
  const [, page] = await pageRequest

  await eventually(() => stackedWindows().length === 2)
  const [main = '', splash = ''] = stackedWindows()
  const [width = 0, height = 0] = xdotool('getdisplaygeometry').split(' ').map(Number)
  await expect
    .poll(() => ({
      bounds: boundsOf(splash),
      frame: property(splash, '_NET_FRAME_EXTENTS'),
      state: property(splash, '_NET_WM_STATE'),
      owner: ownerOf(splash),
      active: activeWindow(),
      stack: stackedWindows(),
    }))
    .toEqual({
      bounds: { x: (width - 480) / 2, y: (height - 300) / 2, width: 480, height: 300 },
      frame: '0, 0, 0, 0',
      state: expect.stringContaining('SKIP_TASKBAR'),
      owner: main,
      active: main,
      stack: [main, splash],
    })

  page.writeHead(200, { 'content-type': 'text/html' }).end('<p>loaded')
  await expect.poll(stackedWindows).toEqual([main])
  const mainWidth = boundsOf(main).width
  xdotool('key', 'alt+F4')
  expect(await ended).toBe(0)
  expect(readFileSync(join(dataFolder, 'config.json'), 'utf8')).toMatch(
    new RegExp(`"width": ?${mainWidth}\\b`),
  )
})
