/*
 * Prints part of an order, imports a corrected table over it and starts again, with quantities
 * cleared after printing and with quantities kept. The second start has to stop with a concern,
 * and its action reduces the order to what is still missing.
 */
import { expect, it } from 'vitest'
import { ORDER_COLUMNS, orderProject } from '@/testing/orderProject'
import { useSheetStore } from '../sheet/sheetStore'
import { useDirectPrint } from './directPrint'
import { openPrintingPage } from './testing/openPrintingPage'

const row = (name: string, code: string, quantity = '4') => [name, code, quantity]

it.each([true, false])(
  'a corrected table is not printed from its beginning unasked (cleared quantities: %s)',
  async (autoClearQtyAfterPrint) => {
    const order = orderProject([row('a', '1'), row('b', '2'), row('c', '3', '3')])
    const { batch, batches } = await openPrintingPage(order, { autoClearQtyAfterPrint })
    const [direct, sheet] = [useDirectPrint(), useSheetStore()]
    // The third row is left out of the first job, so none of its labels are out.
    sheet.setRowChecked(2, false)
    void direct.start()
    await (await batch(0)).answer()

    // Only `a` still matches its 4 printed labels. `b` is now `B`, which makes its labels
    // outdated, and `x` is new, so 1, 4 and 3 pieces remain.
    const corrected = [row('x', '9', '1'), row('a', '1'), row('B', '2'), row('c', '3', '3')]
    sheet.importRows('overwrite', ORDER_COLUMNS, corrected)
    await direct.start()
    expect(direct.concerns).toMatchObject([
      { text: '这次要打的行里，有 1 行已经打出过 4 张，内容没有变。', actions: ['只打剩下的'] },
    ])
    direct.chooseAction({ concernId: 'order-brought-anew', action: 0 })
    void direct.start()
    expect([await batch(1), batches.length]).toMatchObject([
      { pages: ['x', 'B', 'c'], copies: [1, 4, 3] },
      2,
    ])
  },
)
