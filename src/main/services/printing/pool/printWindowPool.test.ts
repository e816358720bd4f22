/*
 * Tests the window pool with played pages in place of browser windows. Each played page is
 * recorded in the order of its creation, so the tests tell a spare from a fresh window by its
 * index and count the open ones. The warm-up file is real, and goes into a temporary folder made
 * for each test.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { OffscreenPage } from '@shell/desktopShell'
import { createPrintWindowPool, type PrintWindowPool } from './printWindowPool'

interface PlayedPage {
  page: OffscreenPage
  loaded: string[]
}

let folder: string
let pages: PlayedPage[]
let pool: PrintWindowPool
/**
 * Read when a page loads, not when it is created, so a test can change it in between.
 */
let canLoad: boolean
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'pool-'))
  // On POSIX systems tmpdir() follows this variable at each call, so the pool's warm-up folder
  // lands inside this one, where it can be counted.
  vi.stubEnv('TMPDIR', folder)
  pages = []
  canLoad = true
  pool = createPrintWindowPool('/fonts')
})
afterEach(() => {
  vi.unstubAllEnvs()
  vi.useRealTimers()
  rmSync(folder, { recursive: true })
})

/** A page of the browser that only remembers what became of it. */
function playPage(scale: number): OffscreenPage {
  const loaded: string[] = []
  let isDestroyed = false
  const fail = () => Promise.reject(new Error('This page shows nothing'))
  const page: OffscreenPage = {
    scale,
    isDestroyed: () => isDestroyed,
    destroy: () => void (isDestroyed = true),
    async load(file) {
      if (!canLoad) throw new Error('The page has crashed')
      loaded.push(file)
    },
    setSize: fail,
    run: fail,
    paint: fail,
    toPdf: fail,
  }
  pages.push({ page, loaded })
  return page
}

function createSlot(matches?: (window: OffscreenPage) => boolean) {
  return pool.createPrintWindowSlot({ create: () => playPage(1), settle: async () => {}, matches })
}
const open = () => pages.filter(({ page }) => !page.isDestroyed()).length

it('two prints at once share no window, and one spare is enough', async () => {
  const slot = createSlot()
  slot.warmUp()
  slot.warmUp()
  expect(pages).toHaveLength(1)
  const taken = await Promise.all([slot.take(), slot.take()])
  // The first take removes the spare before it waits, so the second finds none and creates
  // pages[1]. Only the spare has loaded the warm-up page, hence the counts 1 and 0.
  expect(taken).toEqual(pages.map(({ page }) => page))
  expect(pages.map(({ loaded }) => loaded.length)).toEqual([1, 0])
})

it.each([
  { name: 'could not load', spoil: () => (canLoad = false) },
  { name: 'has crashed since', spoil: () => pages[0]?.page.destroy() },
  { name: 'has the wrong scale', matches: () => false },
])('a spare window that $name gives way to a new one', async ({ spoil, matches }) => {
  const slot = createSlot(matches)
  // Spoiling happens twice because the cases need different moments: loading must be forbidden
  // before warmUp, while a page can be destroyed only once it exists. The call that comes too
  // early finds no pages[0] and does nothing.
  spoil?.()
  slot.warmUp()
  spoil?.()
  expect(await slot.take()).toBe(pages[1]?.page)
  expect(open()).toBe(1)
})

it('without a main window nothing is kept ready', async () => {
  vi.useFakeTimers()
  const slot = createSlot()
  slot.warmUp()
  // The file is written before warmUp returns, so no waiting is needed here.
  expect(readdirSync(folder)).toHaveLength(1)
  pool.disposePrintWindows()
  slot.warmUp()
  expect([open(), readdirSync(folder)]).toEqual([0, []])
  // Disposal stops only the spares: a print can still take a new window, which becomes the second
  // page.
  expect((await slot.take()).isDestroyed()).toBe(false)

  pool.scheduleWarmUp(slot.warmUp)
  vi.advanceTimersByTime(2999)
  expect(pages).toHaveLength(2)
  vi.advanceTimersByTime(1)
  expect(pages).toHaveLength(3)
})

it('settings that cannot be read when a window would be prepared do not end the program', () => {
  vi.useFakeTimers()
  pool.scheduleWarmUp(() => {
    throw new Error('EACCES')
  })
  // The fake timer runs the callback inside this call, so an error that escaped it would surface
  // here.
  expect(() => vi.runAllTimers()).not.toThrow()
})
