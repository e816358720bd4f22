import type { JSHandle, KeyInput, Page } from 'puppeteer-core'
import type { Project } from '@/core/document/records'
import type { PrinterPolicy } from '@bridge/cloud/cloudState'

interface ProjectStore {
  autosaveNow: () => Promise<boolean>
  snapshot: () => Project
}

/** The page as Vue and Pinia leave it. */
interface MountedRoot extends Element {
  __vue_app__: { config: { globalProperties: { $pinia: { _s: Map<string, unknown> } } } }
}

/** Waits until a project is open, and answers its file name, with " *" behind it when it is unsaved. */
export async function openFileName(page: Page): Promise<string> {
  const name = await page.waitForFunction(() => {
    const toolbar = document.querySelector('[data-role="main-toolbar"]')
    const isReady = toolbar?.querySelector('button')?.disabled === false
    return isReady && toolbar?.querySelector('[data-role="app-title-hint"]')?.textContent?.trim()
  })
  return String(await name.jsonValue())
}

export async function shownFile(page: Page, fileName: string): Promise<void> {
  await page.waitForFunction(
    (expected) => {
      const toolbar = document.querySelector('[data-role="main-toolbar"]')
      const name = toolbar?.querySelector('[data-role="app-title-hint"]')?.textContent?.trim()
      return name === expected && toolbar?.querySelector('button')?.disabled === false
    },
    { polling: 'raf' },
    fileName,
  )
}

const EDITING_COMMANDS: Partial<Record<string, string>> = { c: 'Copy', x: 'Cut', v: 'Paste' }

/** The browser's own commands belong to the keys of a keyboard, not to key events of a test. */
export async function pressCtrl(page: Page, key: KeyInput): Promise<void> {
  const command = EDITING_COMMANDS[key]
  await page.keyboard.down('Control')
  await page.keyboard.press(key, command ? { commands: [command] } : {})
  await page.keyboard.up('Control')
}

/** What the page does by itself every few minutes: answers whether it wrote a backup. */
export async function writeBackup(page: Page): Promise<boolean> {
  const project = await projectStore(page)
  return project.evaluate((store) => store.autosaveNow())
}

export async function firstCell(page: Page): Promise<string | undefined> {
  const project = await projectStore(page)
  return project.evaluate((store) => store.snapshot().sheet.rows[0]?.cells[0])
}

export async function projectInPage(page: Page): Promise<Project> {
  const project = await projectStore(page)
  return project.evaluate((store) => store.snapshot())
}

/** As the cloud does when an account signs in. */
export async function applyPrinterPolicy(page: Page, policy: PrinterPolicy): Promise<void> {
  const store = await storeOf<{ apply: (next: PrinterPolicy) => void }>(page, 'printerPolicy')
  await store.evaluate(({ apply }, next) => apply(next), policy)
}

export async function statusNotice(page: Page, text: string): Promise<void> {
  await page.waitForFunction(
    (part) => document.querySelector('[data-role="status-notice"]')?.textContent?.includes(part),
    {},
    text,
  )
}

function projectStore(page: Page): Promise<JSHandle<ProjectStore>> {
  return storeOf(page, 'project')
}

export function storeOf<Store>(page: Page, id: string): Promise<JSHandle<Store>> {
  return page.evaluateHandle((name) => {
    const root = document.querySelector<MountedRoot>('#app')
    const store = root?.__vue_app__.config.globalProperties.$pinia._s.get(name)
    if (!store) throw new Error(`The page has no ${name} store`)
    return store
  }, id) as Promise<JSHandle<Store>>
}
