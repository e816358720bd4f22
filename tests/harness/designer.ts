import type { Page } from 'puppeteer-core'
import type { LabelElement } from '@/core/document/records'
import { projectInPage } from './mainWindow'

const PAPER = '[data-role="canvas-paper"]'

export type MmPlace = readonly [x: number, y: number]

/** Waits until the paper lies in its first view and can be drawn on. */
export async function enterDesigner(page: Page): Promise<void> {
  await page.click('[data-role="mode-design"]')
  await page.waitForFunction(
    (selector) => {
      const paper = document.querySelector<HTMLElement>(selector)
      return paper && paper.offsetLeft > 0 && paper.querySelector('canvas')?.style.width
    },
    {},
    PAPER,
  )
}

/** The pixel of the window over a place of the label. */
export async function onLabel(page: Page, [xMm, yMm]: MmPlace): Promise<[number, number]> {
  const { label } = await projectInPage(page)
  const paper = await (await page.$(PAPER))?.boundingBox()
  if (!paper) throw new Error('The canvas is not on the page')
  const pxPerMm = paper.width / label.width
  return [Math.round(paper.x + xMm * pxPerMm), Math.round(paper.y + yMm * pxPerMm)]
}

export async function clickLabel(page: Page, place: MmPlace, count = 1): Promise<void> {
  await page.mouse.click(...(await onLabel(page, place)), { count })
}

/** From a place of the label or from a control; the button stays down. */
export async function holdAndMove(page: Page, from: MmPlace | string, to: MmPlace): Promise<void> {
  if (typeof from === 'string') await page.hover(from)
  else await page.mouse.move(...(await onLabel(page, from)))
  await page.mouse.down()
  await page.mouse.move(...(await onLabel(page, to)), { steps: 3 })
}

export async function drag(page: Page, from: MmPlace | string, to: MmPlace): Promise<void> {
  await holdAndMove(page, from, to)
  await page.mouse.up()
}

export async function elementsInPage(page: Page): Promise<LabelElement[]> {
  const { templates, activeTemplateId } = await projectInPage(page)
  return templates.find(({ id }) => id === activeTemplateId)?.elements ?? []
}

export function openPanelTab(page: Page, name: string): Promise<void> {
  return page.locator(`[data-role="property-panel"] [role="tab"]::-p-text(${name})`).click()
}

/** Takes an entry of one of the panel's lists. */
export async function chooseInList(page: Page, list: string, entry: string): Promise<void> {
  await page.locator(list).click()
  await page.locator(`[role="option"]::-p-text(${entry})`).click()
  await page.waitForSelector('[role="listbox"]', { hidden: true })
}

/** Whatever the page complains of from now on. */
export function collectErrors(page: Page, errors: string[] = []): string[] {
  page.on('pageerror', (error) => errors.push(String(error)))
  page.on('console', (message) => {
    if (message.type() === 'error' || message.type() === 'warn') errors.push(message.text())
  })
  return errors
}
