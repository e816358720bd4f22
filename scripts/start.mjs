import './checkNode.mjs'
import { join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { isBuilt } from './freshness.mjs'

const brand = process.env.VELMORA_BRAND || 'brenvik'
const hasDisplay =
  process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)

// A prepared machine goes straight to the program: every look around would delay its window.
if (!isBuilt(brand)) {
  const { preparePackages, prepareSystem } = await import('./setup.mjs')
  preparePackages()
  prepareSystem(['browser', 'fonts', 'display'])
  const { buildBrand } = await import('./build.mjs')
  await buildBrand(brand)
}
if (!hasDisplay) {
  const { startVirtualDisplay } = await import('../src/shell/virtualDisplay.mjs')
  process.env.DISPLAY = await startVirtualDisplay()
  console.log(
    `This machine has no display: the program runs on the virtual one ${process.env.DISPLAY}.`,
  )
}
if (process.env.VELMORA_CLOUD_MOCK === '1') {
  const { readDemoSettings } = await import('./demoSettings.mjs')
  Object.assign(process.env, readDemoSettings())
}
// npm moves to the project's folder, but a file on the command line is named from the user's.
if (process.env.INIT_CWD) process.chdir(process.env.INIT_CWD)
const out = fileURLToPath(new URL(`../out/${brand}/`, import.meta.url))
await import(pathToFileURL(join(out, 'main.js')).href)
