/*
 * Mounts PageView in a browser with one label of 50 by 30 and checks how the zoom decides the way
 * its image is scaled.
 */
import { expect, it } from 'vitest'
import { computePageGeometry } from '@/core/rendering/pageGeometry'
import { mountComponent } from '@/testing/mountComponent'
import PageView from './PageView.vue'

it.each([
  { zoom: 1, shown: 'auto' },
  { zoom: 4, shown: 'pixelated' },
])('draws codes $shown at a zoom of $zoom', ({ zoom, shown }) => {
  const geometry = computePageGeometry({
    width: 50,
    height: 30,
    cols: 1,
    rows: 1,
    gap: 0,
    marginLeft: 0,
    marginTop: 0,
  })
  const slot = { slotIndex: 0, pieceIndex: 0, html: '<img style="image-rendering:pixelated">' }
  const pages = new Map([[0, { pageIndex: 0, slots: [slot] }]])
  const { host } = mountComponent(PageView, { pageIndex: 0, totalPages: 1, geometry, zoom, pages })
  // The image's own style says pixelated in both cases, so auto at a zoom of 1 shows that the page
  // overrules it.
  expect(getComputedStyle(host.querySelector('img')!).imageRendering).toBe(shown)
})
