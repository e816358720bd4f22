import { createPinia, setActivePinia } from 'pinia'
import { onTestFinished } from 'vitest'
import { effectScope, nextTick, type ComponentPublicInstance } from 'vue'
import { page, userEvent } from 'vitest/browser'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { sheetOf } from '@/stores/sheet/testing/openSheet'
import { mountComponent } from '@/testing/mountComponent'
import { useSearch } from '../../search/useSearch'
import SheetGrid from '../SheetGrid.vue'

const BODY_LEFT = 78
const ROW_PX = 20
const COLUMN_PX = 65

/** A grid of 700 by 320 pixels on the page; all its columns are 65 pixels wide. */
export async function openGrid(
  names: readonly string[],
  rows: readonly (readonly string[])[],
  props: Record<string, unknown> = {},
) {
  await page.viewport(800, 600)
  setActivePinia(createPinia())
  const store = useSheetStore()
  store.setSheet(sheetOf(names, rows))
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const source = {
    rows: () => store.rows,
    headerTexts: () => store.columns.map(({ name }) => name),
    qtyColumnIndex: () => null,
  }
  const search = scope.run(() => useSearch(source))
  if (!search) throw new Error('The scope has ended.')
  const notices: string[] = []
  const currentRows: (number | null)[] = []
  let grid: ComponentPublicInstance<typeof SheetGrid> | null = null
  const { host, change } = mountComponent(SheetGrid, {
    search,
    guideLinesEnabled: true,
    onNotice: (text: string) => notices.push(text),
    onCurrentRow: (row: number | null) => currentRows.push(row),
    ref: (instance: ComponentPublicInstance<typeof SheetGrid> | null) => (grid = instance),
    ...props,
  })
  host.style.cssText = 'width: 700px; height: 320px'
  await frame()

  // Real pointers find their element by it.
  const root = elementOf('[data-role="sheet-grid"]')
  root.dataset.testid = 'sheet-grid'
  const body = () => elementOf('[data-role="grid-body"]')

  function elementOf(selector: string): HTMLElement {
    const element = host.querySelector<HTMLElement>(selector)
    if (!element) throw new Error(`There is no ${selector} in the grid.`)
    return element
  }

  /** Presses a place of the grid as it is seen; row -1 are the letters, row 0 the line below. */
  async function click(row: number, col: number, options: object = {}): Promise<void> {
    const position = {
      x: BODY_LEFT + col * COLUMN_PX + 30,
      y: ROW_PX + row * ROW_PX + 10,
    }
    await userEvent.click(root, { position, ...options })
  }

  /** Answers what lies on the clipboard then. */
  function clipboard(type: 'copy' | 'paste', text = ''): string {
    const clipboardData = new DataTransfer()
    clipboardData.setData('text/plain', text)
    const event = new ClipboardEvent(type, { clipboardData, bubbles: true, cancelable: true })
    document.activeElement?.dispatchEvent(event)
    return clipboardData.getData('text/plain')
  }

  async function scrollTo(left: number, top: number): Promise<void> {
    body().scrollTo(left, top)
    await frame()
  }

  /** Row number, then the texts of the cells in view, line by line as they lie on the screen. */
  function shownRows(): string[] {
    const labels = [...host.querySelectorAll('[data-role="grid-index"] .number')]
    const cells = [...host.querySelectorAll('[data-role="grid-body"] .cell')]
    const lines = new Map<number, { left: number; text: string }[]>()
    for (const element of [...labels, ...cells]) {
      const { left, top, width } = element.getBoundingClientRect()
      const x = Math.round(left + width / 2)
      const y = Math.round(top + 10)
      if (!element.contains(document.elementFromPoint(x, y))) continue
      const line = lines.get(y) ?? []
      lines.set(y, [...line, { left: x, text: element.textContent?.trim() ?? '' }])
    }
    return [...lines]
      .toSorted(([a], [b]) => a - b)
      .map(([, line]) =>
        line
          .toSorted((a, b) => a.left - b.left)
          .map(({ text }) => text)
          .join(' ')
          .trim(),
      )
  }

  const cells = () => store.rows.map((row) => row.cells.join(' '))
  return {
    host,
    change,
    store,
    search,
    notices,
    currentRows,
    grid: () => {
      if (!grid) throw new Error('The grid is gone.')
      return grid
    },
    body,
    click,
    clipboard,
    scrollTo,
    shownRows,
    cells,
  }
}

/** Scroll events reach the page with the next frame. */
export async function frame(): Promise<void> {
  await new Promise((resolve) => requestAnimationFrame(resolve))
  await nextTick()
}
