import type { Page } from 'puppeteer-core'
import { columnKeyToIndex } from '@/core/document/columnKeys'

/** Clicks a cell of the grid, by column letter and the row number that users see. */
export async function clickCell(page: Page, column: string, rowNumber: number): Promise<void> {
  const colIndex = columnKeyToIndex(column)
  const { x } = await centreOf(page, `[data-role="grid-header"] [data-column="${colIndex}"]`)
  const { y } = await centreOf(page, `[data-role="grid-index"] [data-row="${rowNumber - 1}"]`)
  await page.mouse.click(x, y)
}

export async function typeInCell(
  page: Page,
  column: string,
  rowNumber: number,
  text: string,
): Promise<void> {
  await clickCell(page, column, rowNumber)
  await page.keyboard.type(text)
  await page.keyboard.press('Enter')
}

/** Or takes its tick away. */
export function tickRow(page: Page, rowIndex: number): Promise<void> {
  return page.click(`[data-role="grid-index"] [data-row="${rowIndex + 1}"] [data-role="row-check"]`)
}

/** In the place of a text: the cell above covers this one, too. */
export const MERGED = '″'

/** Onto the clipboard, with the markup that a spreadsheet program puts beside the text. */
export function copyTable(page: Page, lines: readonly (readonly string[])[]): Promise<void> {
  const text = lines.map((cells) => cells.join('\t')).join('\n')
  const rows = lines.map(
    (cells, row) =>
      `<tr height=20>${cells
        .map((cell, column) => {
          if (cell === MERGED) return ''
          const others = lines.slice(row + 1)
          const next = others.findIndex((line) => line[column] !== MERGED)
          const rowCount = 1 + (next < 0 ? others.length : next)
          return `<td rowspan=${rowCount} height=${20 * rowCount}>${cell}</td>`
        })
        .join('')}</tr>`,
  )
  return page.evaluate(
    (copied) => {
      const write = (event: ClipboardEvent) => {
        event.preventDefault()
        event.stopPropagation()
        for (const [type, data] of Object.entries(copied)) event.clipboardData?.setData(type, data)
      }
      window.addEventListener('copy', write, { capture: true, once: true })
      document.execCommand('copy')
    },
    { 'text/plain': text.replaceAll(MERGED, ''), 'text/html': `<table>${rows.join('')}</table>` },
  )
}

async function centreOf(page: Page, selector: string): Promise<{ x: number; y: number }> {
  const element = await page.waitForSelector(selector)
  const box = await element?.boundingBox()
  if (!box) throw new Error(`${selector} is not on the page`)
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 }
}

/**
 * From outside the browser, so that the page learns the file's name only with the drop. Lets go as the
 * pointer comes from the menu bar onto what lies below.
 */
export async function dropFile(page: Page, path: string): Promise<void> {
  const session = await page.createCDPSession()
  const data = { items: [], files: [path], dragOperationsMask: 1 }
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    const y = type === 'drop' ? 300 : 10
    await session.send('Input.dispatchDragEvent', { type, x: 300, y, data })
  }
}
