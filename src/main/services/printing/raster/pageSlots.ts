import type { OffscreenPage } from '@shell/desktopShell'
import type { PageSlot } from '../types'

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

/** What is no number there arrives here as null. */
function isLength(value: unknown): boolean {
  return Number.isFinite(value) && Number(value) >= 0
}
