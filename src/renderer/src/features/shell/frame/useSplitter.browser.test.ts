/*
 * Drives the splitter with synthetic mouse events inside a small stand-alone component and reads
 * the resulting height from the splitter's own text. The stored height starts at 2000, far above
 * the room in each test, so the first value read shows the upper limit at work.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { defineComponent, h, nextTick, useTemplateRef } from 'vue'
import { byRole, mountComponent } from '@/testing/mountComponent'
import { useUiStore } from '@/stores/ui/uiStore'
import { useSplitter } from './useSplitter'

/** A window whose content is this high, last used in a very high one. */
function openContent(heightPx: number, needsPx = 0) {
  setActivePinia(createPinia())
  vi.stubGlobal('api', { store: { set: async () => {} } })
  useUiStore().setUpperHeight(2000)
  mountComponent(
    defineComponent(() => {
      // The pane is drawn at least `needsPx` high, so its real height can exceed the height that
      // the composable returns.
      const { upperHeight, handleSplitterMouseDown } = useSplitter(
        useTemplateRef('content'),
        useTemplateRef('upperPane'),
      )
      return () =>
        h('div', { ref: 'content', style: { height: `${heightPx}px` } }, [
          h('div', {
            ref: 'upperPane',
            style: { height: `${Math.max(needsPx, upperHeight.value)}px` },
          }),
          h(
            'div',
            { 'data-role': 'splitter', onMousedown: handleSplitterMouseDown },
            `${upperHeight.value}`,
          ),
        ])
    }),
  )
  const press = (button: number) =>
    byRole('splitter').dispatchEvent(new MouseEvent('mousedown', { button, clientY: 300 }))
  return {
    upperHeight: () => Number(byRole('splitter').textContent),
    async drag(byPx: number, button = 0) {
      press(button)
      window.dispatchEvent(new MouseEvent('mousemove', { clientY: 300 + byPx }))
      window.dispatchEvent(new MouseEvent('mouseup'))
      // This move comes after the release and must change nothing; a listener left behind would
      // move the splitter.
      window.dispatchEvent(new MouseEvent('mousemove', { clientY: 0 }))
      await nextTick()
    },
  }
}

it('follows the pointer, and leaves the sheet its rows', async () => {
  const { upperHeight, drag } = openContent(700)
  // The splitter and the least height of the sheet take 204 px together, which leaves 496.
  await expect.poll(upperHeight).toBe(700 - 204)
  await drag(-196)
  expect(upperHeight()).toBe(300)
  // Button 2 is not the main button, so this press starts no drag.
  await drag(50, 2)
  expect(upperHeight()).toBe(300)
  await drag(900)
  expect(upperHeight()).toBe(700 - 204)
  // 496 - 900 is negative. The composable caps only the top, so the 180 comes from the store's own
  // lower limit.
  await drag(-900)
  expect(upperHeight()).toBe(180)
})

it('begins where the splitter is seen, below a pane that needs more than its height', async () => {
  const { upperHeight, drag } = openContent(700, 350)
  await expect.poll(upperHeight).toBe(700 - 204)
  // This stores 200 while the pane still shows 350. The next drag starts from the visible 350 and
  // gives 370, not 220.
  await drag(-296)
  await drag(20)
  expect(upperHeight()).toBe(370)
})

it('stays usable in a low window, which scrolls instead', async () => {
  // The room would be 300 - 204 = 96, less than the least height of the upper pane, which wins.
  await expect.poll(openContent(300).upperHeight).toBe(180)
})
