import { createPinia } from 'pinia'
import { createApp, h } from 'vue'
import '@/styles/index.css'
import SheetGrid from '@/features/sheet/grid/SheetGrid.vue'
import { useSearch } from '@/features/sheet/search/useSearch'
import { useSheetStore, type SheetStore } from '@/stores/sheet/sheetStore'

const COLUMNS = 20

interface OpenGrid {
  readonly sheet: SheetStore
  readonly body: HTMLElement
  readonly close: () => void
}

let grid: OpenGrid | null = null
let direction = 1

/** "open" with a number of rows, "scroll" by pixels, "type" a quantity, "commit" it. */
export default async function driveSheetGrid(command: string): Promise<void> {
  const [action = '', value = ''] = command.split(' ')
  if (action === 'open') {
    grid?.close()
    grid = openGrid(Number(value))
  }
  if (!grid) throw new Error('No grid is open.')
  if (action === 'scroll') scroll(grid.body, Number(value))
  if (action === 'type') await typeIntoShownCell(grid.body, value)
  if (action === 'commit') commit(grid)
  await nextFrame()
}

function openGrid(rowCount: number): OpenGrid {
  const host = document.body.appendChild(document.createElement('div'))
  host.style.height = '600px'
  const pinia = createPinia()
  const sheet = useSheetStore(pinia)
  const names = Array.from({ length: COLUMNS }, (_, column) => `列${column}`)
  const rows = Array.from({ length: rowCount }, (_, row) =>
    names.map((name, column) => (column === 0 ? '1' : `${name} 女式羽绒服 ${row}`)),
  )
  sheet.importRows('overwrite', names, rows)
  sheet.setQtyColumn('A')
  const app = createApp({
    setup() {
      const search = useSearch({
        rows: () => sheet.rows,
        headerTexts: () => sheet.columns.map(({ name }) => name),
        qtyColumnIndex: () => 0,
      })
      return () => h(SheetGrid, { search, guideLinesEnabled: true })
    },
  })
  app.use(pinia).mount(host)
  const body = host.querySelector<HTMLElement>('[data-role="grid-body"]')
  if (!body) throw new Error('The grid has no body.')
  return {
    sheet,
    body,
    close() {
      app.unmount()
      host.remove()
    },
  }
}

/** Turns round at the ends, so that no step stands still. */
function scroll(body: HTMLElement, distance: number): void {
  const end = body.scrollHeight - body.clientHeight
  const target = body.scrollTop + direction * distance
  if (target > end || target < 0) direction = -direction
  body.scrollTop += direction * distance
}

async function typeIntoShownCell(body: HTMLElement, text: string): Promise<void> {
  const { left, top } = body.getBoundingClientRect()
  const point = { clientX: left + 20, clientY: top + 70, bubbles: true }
  body.dispatchEvent(new MouseEvent('mousedown', point))
  window.dispatchEvent(new MouseEvent('mouseup', point))
  // As the browser does for a key: the field that has the keyboard gets the text.
  document.execCommand('insertText', false, text)
  await nextFrame()
}

function commit({ sheet, body }: OpenGrid): void {
  const editor = body.querySelector('input')
  const pieces = sheet.totalPieces
  if (editor) press(editor, 'Enter')
  if (sheet.totalPieces === pieces) throw new Error('The edit did not arrive.')
}

function press(target: HTMLElement, key: string): void {
  target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
}

/** Ends when the next frame is painted. */
function nextFrame(): Promise<void> {
  return new Promise((resolve) => {
    requestAnimationFrame(() => {
      const { port1, port2 } = new MessageChannel()
      port1.addEventListener('message', () => resolve(), { once: true })
      port1.start()
      port2.postMessage(null)
    })
  })
}
