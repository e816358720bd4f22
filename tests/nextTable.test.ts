/*
 * Opens yesterday's project once for each table, brings in the next day's table by paste or file,
 * and compares the printed labels with those due. projectOf builds the project from
 * comma-separated lines, bringIn changes the sheet, and printShown answers the labels or the
 * question that stops them. Every table is undone and redone before it is printed; where
 * quantities are not cleared, a last undo must bring the former labels back. The program stays
 * open throughout, so a table follows on the unsaved project of the one before.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it, vi } from 'vitest'
import { indexToColumnKey } from '@/core/document/columnKeys'
import type { Project } from '@/core/document/records'
import { newElement } from '@/core/templates/newElement'
import { orderProject } from '@/testing/orderProject'
import { clickRole, stripMessage } from './harness/controlBar'
import { pressCtrl, shownFile } from './harness/mainWindow'
import { clickCell, copyTable, MERGED, dropFile } from './harness/sheet'
import { openShop, PRINTER } from './printing/openShop'

vi.setConfig({ testTimeout: 360_000 })

/** The sum line has no tick. */
const YESTERDAY = ['品名,条码,数量,吊牌价', '羽绒服,K1,2,599', '长裤,K2,1,199', '合计,-,3,-']
/**
 * Has one column more than the tables pasted over it, so a former column could be left standing
 * beside the new ones.
 */
const WIDER = ['品名,条码,箱数,数量,吊牌价', '羽绒服,K1,8,2,599', '长裤,K2,9,1,199']
/**
 * A label reads as its three codes followed by the print command, whose last number is the pieces:
 * "羽绒服,K1,599 PRINT 1,2" is two pieces.
 */
const FORMER = ['羽绒服,K1,599 PRINT 1,2', '长裤,K2,199 PRINT 1,1']
const NEXT = ['衬衫,S1,59 PRINT 1,3', '短裤,S2,79 PRINT 1,4']

interface NextTable {
  name: string
  table: string[]
  /** Where it is pasted. Without a cell all are emptied first, and none is clicked after that. */
  at?: [column: string, rowNumber: number]
  /**
   * The table arrives as a dropped CSV file instead of through the clipboard.
   */
  isFile?: boolean
  /**
   * The project before the change, with its header line first; YESTERDAY when left out.
   */
  yesterday?: string[]
  /**
   * Rows chosen for printing in the project before the new table comes in. The new table's rows
   * must print even where they lie outside it.
   */
  range?: [firstRow: number, lastRow: number]
  /** It has been printed since. */
  isOut?: boolean
  /**
   * The labels due after the change; NEXT when left out.
   */
  labels?: string[]
  /**
   * Text that must be on the page after printing.
   */
  says?: string
}

/**
 * None of the four columns keeps its place, so bindings that went by position would print the
 * wrong values.
 */
const OTHER_ORDER = ['吊牌价,品名,数量,条码', '59,衬衫,3,S1', '79,短裤,4,S2']
const TABLES: NextTable[] = [
  { name: 'pasted into emptied cells', table: OTHER_ORDER },
  { name: 'added as a file to emptied cells', table: OTHER_ORDER, isFile: true },
  { name: 'in another order', table: OTHER_ORDER, at: ['A', 1] },
  {
    name: 'with one column more',
    table: ['品名,条码,吊牌价,颜色,数量', '衬衫,S1,59,白,3', '短裤,S2,79,黑,4'],
    at: ['A', 1],
  },
  {
    name: 'with another header for its quantities',
    table: ['品名,打印数量,条码,吊牌价', '衬衫,3,S1,59', '短裤,4,S2,79'],
    at: ['A', 1],
  },
  {
    name: 'without quantities',
    table: ['品名,箱号,条码,吊牌价', '衬衫,3,S1,59', '短裤,4,S2,79'],
    at: ['A', 1],
    labels: ['衬衫,S1,59 PRINT 1,1', '短裤,S2,79 PRINT 1,1'],
    says: '每行打 1 张',
  },
  {
    name: 'over a wider one',
    table: ['品名,条码,吊牌价,数量', '衬衫,S1,59,3', '短裤,S2,79,4'],
    at: ['A', 1],
    yesterday: WIDER,
  },
  {
    name: 'with more rows than the range had',
    range: [2, 3],
    table: [
      '品名,条码,数量,吊牌价',
      '衬衫,S1,3,59',
      '短裤,S2,4,79',
      '帽子,S3,5,99',
      '围巾,S4,6,89',
    ],
    at: ['A', 1],
    labels: [...NEXT, '帽子,S3,99 PRINT 1,5', '围巾,S4,89 PRINT 1,6'],
  },
  {
    name: 'without prices',
    table: ['品名,条码,打印数量', '衬衫,S1,3'],
    at: ['A', 1],
    labels: [expect.stringContaining('「吊牌价」不在表格里')],
  },
  { name: 'one row too low, with its title', table: ['订单,,,', ...OTHER_ORDER], at: ['A', 2] },
  {
    name: 'below the former one',
    table: ['吊牌价,品名,打印数量,条码', '59,衬衫,3,S1', '79,短裤,4,S2'],
    at: ['A', 5],
    labels: [...FORMER, ...NEXT],
  },
  {
    name: 'of the same articles, corrected',
    table: ['品名,条码,数量', '羽绒大衣,K1,2', '休闲长裤,K2,1', '合计,-,3'],
    at: ['A', 1],
    labels: ['羽绒大衣,K1,599 PRINT 1,2', '休闲长裤,K2,199 PRINT 1,1'],
  },
  {
    name: 'of the same articles, ordered again',
    range: [3, 3],
    isOut: true,
    table: ['品名,条码,数量,吊牌价', '羽绒服,K1,3,599', '长裤,K2,4,199', '合计,-,7,-'],
    at: ['A', 1],
    labels: ['羽绒服,K1,599 PRINT 1,3', '长裤,K2,199 PRINT 1,4'],
  },
  {
    name: 'with merged cells',
    table: ['品名,条码,数量,吊牌价', '衬衫,S1,3,59', `${MERGED},S2,4,${MERGED}`],
    at: ['A', 1],
    labels: ['衬衫,S1,59 PRINT 1,3', '衬衫,S2,59 PRINT 1,4'],
  },
  {
    name: 'of quantities alone',
    table: ['数量', '5', '6'],
    at: ['C', 1],
    labels: ['羽绒服,K1,599 PRINT 1,5', '长裤,K2,199 PRINT 1,6'],
  },
  { name: 'without headers', table: ['衬衫,S1,3,59', '短裤,S2,4,79'], at: ['A', 2] },
  {
    name: 'of two corrected headers',
    table: ['装箱数量,打印张数'],
    at: ['C', 1],
    yesterday: WIDER,
    labels: FORMER,
  },
  { name: 'of one corrected header', table: ['件数'], at: ['C', 1], labels: FORMER },
]

/**
 * The first line gives the headers and the others the rows. Columns are found by header text, so
 * the lines must contain 品名, 条码, 吊牌价 and 数量.
 */
function projectOf(
  [headers = '', ...lines]: readonly string[],
  { isCleared = false, range }: { isCleared?: boolean; range?: NextTable['range'] } = {},
): Project {
  const names = headers.split(',')
  // Turns a header into the key of its place: in YESTERDAY 数量 is at index 2, in WIDER at index 3.
  const keyOf = (name: string) => indexToColumnKey(names.indexOf(name))
  const project = orderProject(lines.map((line) => line.split(',')))
  // As codes, so that a scanner reads every text of the label.
  const elements = ['品名', '条码', '吊牌价'].map((columnName, index) => {
    const columnBinding = { columnKey: keyOf(columnName), columnName }
    const init = { columnBinding, width: 14, height: 14 }
    // The codes are 14 wide and start at 1, 17 and 33, which leaves a gap of 2 between neighbours.
    return newElement('qrcode', { x: 1 + 16 * index, y: 6 }, init, [])
  })
  const columns = names.map((name) => ({ key: keyOf(name), name, width: 100, isBlank: false }))
  // The sum row is unticked. With isCleared the quantity becomes 0 on a copy of the cells, as if
  // yesterday's labels had been printed and cleared.
  const rows = project.sheet.rows.map(({ id, cells }) => ({
    id,
    checked: cells[0] !== '合计',
    cells: isCleared ? cells.with(names.indexOf('数量'), '0') : cells,
  }))
  // The range fields are added only when a range is given; otherwise those of orderProject stay in
  // force.
  const chosen = {
    qtyColumnKey: keyOf('数量'),
    barcodeColumnKey: keyOf('条码'),
    ...(range && { rangeMode: 'rows' as const, rangeStart: range[0], rangeEnd: range[1] }),
  }
  return {
    ...project,
    templates: project.templates.map((template) => ({ ...template, elements })),
    sheet: { ...project.sheet, columns, rows },
    printConfig: { ...project.printConfig, ...chosen },
  }
}

it.each([
  { brand: undefined, isCleared: false },
  { brand: 'norlune', isCleared: true },
] as const)(
  "prints the next day's table from yesterday's project ($brand)",
  async ({ brand, isCleared }) => {
    // Clearing after print goes with the projects that start at zero, so the setting and the sheet
    // tell the same story.
    const settings = {
      printerName: PRINTER,
      printBatchSize: 500,
      autoClearQtyAfterPrint: isCleared,
    }
    const shop = await openShop(projectOf(YESTERDAY), settings, brand)
    const { folder, page, printed, program } = shop

    async function bringIn({ table, at, isFile }: NextTable): Promise<void> {
      await copyTable(
        page,
        table.map((line) => line.split(',')),
      )
      // Without a target cell this click merely puts the focus into the sheet, so that select-all
      // and Delete reach its cells. The paste then follows with no further click.
      await clickCell(page, ...(at ?? ['C', 3]))
      if (!at) {
        await pressCtrl(page, 'a')
        await page.keyboard.press('Delete')
      }
      if (!isFile) return pressCtrl(page, 'v')
      const path = join(folder, 'order.csv')
      writeFileSync(path, table.join('\n'))
      await dropFile(page, path)
      await clickRole(page, 'import-start')
      await page.waitForSelector('[data-role="import-report-dialog"]')
      await page.keyboard.press('Escape')
    }

    /** Answers the labels, or the question that holds them back. */
    async function printShown(): Promise<string[]> {
      // The total on screen is read before printing, because the printed pieces are checked
      // against it afterwards.
      const total = await page.$eval('[data-role="total-pieces"]', (one) => Number(one.textContent))
      // Nothing is started for a total of zero, which is the expected outcome when the former
      // quantities were cleared and the new table brings none.
      if (total === 0) return []
      await clickRole(page, 'start-print')
      // Waits for whichever comes first: a list item in the confirmation, or the status that
      // printing has begun.
      const answer = await page.waitForSelector(
        '[data-role="print-confirmation"] li, [data-role="direct-print-status"][data-state="printing"]',
      )
      // Gives the text for a list item and false for the status element, so one value tells the
      // two outcomes apart.
      const question = await answer?.evaluate((one) => one.matches('li') && one.textContent)
      if (question) {
        await page.keyboard.press('Escape')
        return [question]
      }
      const labels = await printed()
      await stripMessage(page, 'completed')
      // The pieces stand after the last comma: "衬衫,S1,59 PRINT 1,3" and "短裤,S2,79 PRINT 1,4" give
      // 3 and 4, and the total shown must have been 7.
      const pieces = labels.map((label) => Number(label.split(',').at(-1)))
      expect.soft(pieces.reduce((sum, count) => sum + count)).toBe(total)
      return labels
    }

    async function press(key: 'y' | 'z', times: number): Promise<void> {
      for (let time = 0; time < times; time++) await pressCtrl(page, key)
    }

    for (const [index, next] of TABLES.entries()) {
      const { name, at, yesterday = YESTERDAY, range, isOut = false, labels = NEXT, says } = next
      const fileName = `${index}.${brand ? 'nrlp' : 'bvkp'}`
      const path = join(folder, fileName)
      writeFileSync(
        path,
        JSON.stringify(projectOf(yesterday, { isCleared: isCleared && !isOut, range })),
      )
      // The file must be complete on disk before the program is told to open it.
      program.tell({ kind: 'openFile', path })
      // From the second table on, the open project has unsaved changes and the program asks before
      // it lets go of them.
      if (index > 0) (await program.dialogs.next()).click('不保存')
      await shownFile(page, fileName)

      // A project that is already out is printed here, before the change. What came out under its
      // range is then what the last undo must restore.
      const former = isOut ? await printShown() : FORMER
      await bringIn(next)
      // Emptying the cells was a step of its own.
      const steps = at ? 1 : 2
      // Going back and forth once must leave the same sheet as the change itself, including its
      // columns and print settings, since the labels are compared only after it.
      await press('z', steps)
      await press('y', steps)
      // With cleared quantities yesterday's rows no longer print. For the table pasted below the
      // former one, FORMER plus NEXT shrinks to NEXT; for corrected headers nothing is left.
      const due = isCleared ? labels.filter((label) => !FORMER.includes(label)) : labels
      // A soft expectation lets the remaining tables run, and the name tells which one failed.
      expect.soft(await printShown(), name).toEqual(due)
      if (says) expect.soft(await page.$(`::-p-text(${says})`), name).not.toBeNull()
      // The former quantities are zero in this variant, so there are no former labels to find
      // again.
      if (isCleared) continue
      await press('z', steps)
      expect.soft(await printShown(), `${name}, undone`).toEqual(former)
    }
  },
)
