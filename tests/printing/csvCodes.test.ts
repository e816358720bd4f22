import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it, vi } from 'vitest'
import { ORDER_COLUMNS, orderProject } from '@/testing/orderProject'
import { clickRole } from '../harness/controlBar'
import { dropFile } from '../harness/sheet'
import { openShop, PRINTER } from './openShop'

vi.setConfig({ testTimeout: 120_000 })

const CODE = '6901234567892'

it('prints the codes of a csv without the tabs, blanks and signs around them', async () => {
  const { folder, page, printed } = await openShop(orderProject([]), { printerName: PRINTER })
  const codes = [`${CODE}\t`, ` ${CODE}`, `\u00A0${CODE}\u00A0 `, `\t ${CODE}\u200B`, `="${CODE}"`]
  const rows = codes.map((code, index) => [`第 ${index + 1} 件`, code, '1'])
  const csv = join(folder, 'order.csv')
  writeFileSync(csv, [ORDER_COLUMNS, ...rows].join('\n'))
  await dropFile(page, csv)
  await clickRole(page, 'import-start')
  await page.waitForSelector('[data-role="import-report-dialog"]')
  await page.keyboard.press('Escape')
  await clickRole(page, 'start-print')
  expect(await printed()).toEqual(codes.map(() => `${CODE} PRINT 1,1`))
})
