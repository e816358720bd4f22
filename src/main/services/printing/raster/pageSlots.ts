import type { OffscreenPage } from '@shell/desktopShell'
import type { PageSlot, RasterTarget } from '../types'
import { SLACK_DOTS } from './rasterGeometry'

/** For each page the places of its labels, none for a page that is one label. */
export async function readPageSlots(window: OffscreenPage): Promise<PageSlot[][]> {
  const pages = await window.run(() =>
    [...document.querySelectorAll('.page')].map((page) =>
      [...page.querySelectorAll<HTMLElement>('.slot[data-slot-x-mm]')].map(({ dataset }) => ({
        xMm: Number.parseFloat(dataset.slotXMm ?? ''),
        yMm: Number.parseFloat(dataset.slotYMm ?? ''),
        widthMm: Number.parseFloat(dataset.slotWidthMm ?? ''),
        heightMm: Number.parseFloat(dataset.slotHeightMm ?? ''),
      })),
    ),
  )
  const numbers = pages.flat().flatMap((slot) => Object.values(slot))
  if (!numbers.every(isLength)) throw new Error('标签排布里有无效的位置')
  return pages
}

/**
 * The printer gets each label cut out on whole dots. One that is painted between two would lose the
 * line along its edge, so it begins on a whole dot, unless that moves its end off the page.
 */
export async function putSlotsOnDots(
  window: OffscreenPage,
  slots: readonly PageSlot[],
  { dotsPerMm, widthDots, heightDots }: RasterTarget,
): Promise<void> {
  if (slots.length === 0) return
  function placeOf(startMm: number, lengthMm: number, pageDots: number): string {
    const start = startMm * dotsPerMm
    const dot = Math.round(start)
    const isOnPage = dot + Math.round(lengthMm * dotsPerMm) <= pageDots
    return `${((isOnPage ? dot : start) + SLACK_DOTS) / window.scale}px`
  }
  const places = slots.map(({ xMm, yMm, widthMm, heightMm }) => ({
    left: placeOf(xMm, widthMm, widthDots),
    top: placeOf(yMm, heightMm, heightDots),
  }))
  await window.run((styles) => {
    const elements = document.querySelectorAll<HTMLElement>('.page .slot[data-slot-x-mm]')
    for (const [index, element] of elements.entries()) Object.assign(element.style, styles[index])
  }, places)
}

/** What is no number there arrives here as null. */
function isLength(value: unknown): boolean {
  return Number.isFinite(value) && Number(value) >= 0
}
