/// <reference types="@vitest/browser-playwright" />
import { createPinia, setActivePinia } from 'pinia'
import { onTestFinished, vi } from 'vitest'
import { cdp, page } from 'vitest/browser'
import { h, nextTick } from 'vue'
import { keepKeyboardInPanes } from '@/controls/keyboard'
import { LABEL_DEFAULTS, type LabelElement, type Template } from '@/core/document/records'
import { loadLabelTools } from '@/core/rendering/labelTools'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { sheetOf } from '@/stores/sheet/testing/openSheet'
import { useTemplateStore } from '@/stores/template/templateStore'
import { usePaneStore } from '@/stores/ui/paneStore'
import { useUiStore } from '@/stores/ui/uiStore'
import { byRole, mountComponent } from '@/testing/mountComponent'
import DesignerPane from '../DesignerPane.vue'
import { templateOf } from './elements'

/** In window pixels. */
type Point = { readonly x: number; readonly y: number }

interface Press {
  readonly button?: 'left' | 'middle' | 'right'
  readonly key?: keyof typeof MODIFIER_BITS
  readonly clickCount?: number
}

const MODIFIER_BITS = { Alt: 1, Control: 2, Shift: 8 }
const LABEL = { ...LABEL_DEFAULTS, width: 100, height: 80, rowGap: 2 }

/** The design pane with a label of 100 by 80 mm at 100 %, and the keys as the main window leads them. */
export async function openDesigner(elements: readonly LabelElement[], more?: Partial<Template>) {
  await page.viewport(1200, 600)
  await loadLabelTools()
  const saveSetting = vi.fn(async () => {})
  vi.stubGlobal('api', { store: { set: saveSetting } })
  setActivePinia(createPinia())
  // It begins with an empty project, which would replace what is set up here.
  useProjectStore()
  const store = useTemplateStore()
  const sheet = useSheetStore()
  const ui = useUiStore()
  const panes = usePaneStore()
  sheet.setSheet(
    sheetOf(
      ['款号', '颜色'],
      [
        ['YR-1', '黑'],
        ['YR-2-A-VERY-LONG-ARTICLE-NUMBER', ''],
      ],
    ),
  )
  store.setTemplates([templateOf(elements, { label: LABEL, ...more })], 'template')
  ui.setMode('design')

  const { host } = mountComponent(() => ui.mode === 'design' && h(DesignerPane))
  host.style.cssText = 'width: 1200px; height: 520px'
  ui.registerUpperPane(host)
  keepKeyboardInPanes()
  const keys = new AbortController()
  onTestFinished(() => keys.abort())
  window.addEventListener('keydown', (event) => panes.designer?.handleShortcut(event), keys)
  window.addEventListener('keyup', (event) => panes.designer?.handleKeyUp(event), keys)
  await vi.waitUntil(() => byRole('canvas-paper').offsetLeft > 0, 10_000)

  const stored = () => store.activeTemplate?.elements ?? []
  return {
    host,
    store,
    sheet,
    ui,
    saveSetting,
    stored,
    boxes: () => stored().map(({ x, y, width, height }) => [x, y, width, height]),
    undoSteps: () => store.history.commands().length,
  }
}

/** The whole pixel over a place of the label, whatever the view. */
export function at(xMm: number, yMm: number): Point {
  const { left, top, width } = byRole('canvas-paper').getBoundingClientRect()
  const pxPerMm = width / LABEL.width
  return { x: Math.round(left + xMm * pxPerMm), y: Math.round(top + yMm * pxPerMm) }
}

export function centreOf(selector: string): Point {
  const box = document.querySelector(selector)?.getBoundingClientRect()
  if (!box) throw new Error(`There is no ${selector} on the page.`)
  return { x: Math.round(box.left + box.width / 2), y: Math.round(box.top + box.height / 2) }
}

export function beside({ x, y }: Point, dx: number, dy = 0): Point {
  return { x: x + dx, y: y + dy }
}

export function count(role: string): number {
  return document.querySelectorAll(`[data-role="${role}"]`).length
}

/** The browser's real mouse: it moves the focus, and makes clicks and double clicks by itself. */
export const mouse = {
  press: (point: Point, press?: Press) => send('mousePressed', point, press),
  move: (point: Point, press?: Press) => send('mouseMoved', point, press),
  release: (point: Point, press?: Press) => send('mouseReleased', point, press),
  async drag(from: Point, to: Point, press?: Press) {
    await mouse.press(from, press)
    await mouse.move(to, press)
    await mouse.release(to, press)
  },
  async click(point: Point, press?: Press) {
    await mouse.press(point, press)
    await mouse.release(point, press)
  },
  async doubleClick(point: Point) {
    await mouse.click(point)
    await mouse.click(point, { clickCount: 2 })
  },
}

async function send(
  type: 'mousePressed' | 'mouseMoved' | 'mouseReleased',
  { x, y }: Point,
  { button = 'left', key, clickCount = 1 }: Press = {},
): Promise<void> {
  // Tests run in a frame, which may be scaled.
  const frame = window.frameElement?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth)
  const scale = frame.width / innerWidth
  await cdp().send('Input.dispatchMouseEvent', {
    type,
    x: frame.left + (x + 0.5) * scale,
    y: frame.top + (y + 0.5) * scale,
    button,
    clickCount,
    modifiers: key ? MODIFIER_BITS[key] : 0,
  })
  await nextTick()
}
