import { describe, expect, it } from 'vitest'
import { multiUp } from './multiUp'
import { paperDialog } from './paperDialog'
import { requiredFields } from './requiredFields'
import { update } from './update'

const emptyFields = (rowNumbers: number[], names: string[]) =>
  rowNumbers.map((rowNumber, i) => ({ rowNumber, elementName: names[i] ?? '' }))

describe('the refusal of empty required fields', () => {
  const ending = '是空的，这次没有打印。请在表格里补上，或在设计器里取消「必填」后再打。'

  it.each([
    {
      name: 'names each row and field once, rows in order',
      fields: emptyFields([5, 3, 5, 10], [' 款号 ', '款号', '', '价格']),
      start: '第 3 行、第 5 行、第 10 行的必填项「款号」「价格」',
    },
    {
      name: 'lists ten rows without a total',
      fields: emptyFields([2, 3, 4, 5, 6, 7, 8, 9, 10, 11], ['款号']),
      start:
        '第 2 行、第 3 行、第 4 行、第 5 行、第 6 行、第 7 行、第 8 行、第 9 行、第 10 行、第 11 行的必填项「款号」',
    },
    {
      name: 'cuts a longer list at ten and gives the total',
      fields: emptyFields([13, 12, 11, 10, 9, 8, 7, 6, 5, 4, 3, 2, 2], [' ']),
      start:
        '第 2 行、第 3 行、第 4 行、第 5 行、第 6 行、第 7 行、第 8 行、第 9 行、第 10 行、第 11 行等 12 行的必填项',
    },
  ])('$name', ({ fields, start }) => {
    expect(requiredFields.blocked(fields)).toBe(start + ending)
  })
})

it.each([
  [paperDialog.rowWidth(100, 104), '一行总宽 100.0 mm（打印机上限 104 mm）'],
  [
    paperDialog.rowTooWide(3, 137.25, 104),
    '一行放 3 个总宽度是 137.3 毫米，超过了打印机的 104 毫米上限。',
  ],
  [update.downloadedDetail(12_897_485, 156_237_824), '已下载 12.3 MB / 149.0 MB'],
  [update.downloadedDetail(-1, Number.NaN), '已下载 0.0 MB / 0.0 MB'],
  [multiUp.summary(['吊牌', '合格证'], 'row'), '将依次打：吊牌 → 合格证'],
  [
    multiUp.previewNote(['吊牌', '合格证'], 'template'),
    '一起打 2 个模板：吊牌、合格证（按模板分组出）',
  ],
])('%s', (text, expected) => {
  expect(text).toBe(expected)
})
