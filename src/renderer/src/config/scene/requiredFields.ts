import { REQUIRED_ROW_LIMIT } from './brandWording'

interface EmptyRequiredField {
  readonly rowNumber: number
  readonly elementName: string
}

export const requiredFields = {
  panel: {
    label: '必填',
    hint: '这一项是空的行，预览里标红，打印前会被拦下并列出行号。',
    mixed: '选中的元素里有的是必填、有的不是；勾选会把它们都设成必填。',
    locked: '这个模板已锁定，不能修改。要改请到「模板 → 模板密码锁…」输入密码解锁。',
  },
  slotTitle: '这张标签有必填项是空的，打印时会被拦下',
  blocked: (emptyFields: readonly EmptyRequiredField[]) =>
    `${rowList(emptyFields)}的${fieldList(emptyFields)}是空的，这次没有打印。请在表格里补上，或在设计器里取消「必填」后再打。`,
  exported: (emptyFields: readonly EmptyRequiredField[]) =>
    `${rowList(emptyFields)}的${fieldList(emptyFields)}是空的，导出的标签上也是空的。请在表格里补上后再导出。`,
}

function rowList(emptyFields: readonly EmptyRequiredField[]) {
  const rowNumbers = [...new Set(emptyFields.map((field) => field.rowNumber))].toSorted(
    (a, b) => a - b,
  )
  const shown = rowNumbers.slice(0, REQUIRED_ROW_LIMIT).map((rowNumber) => `第 ${rowNumber} 行`)
  const total = rowNumbers.length > REQUIRED_ROW_LIMIT ? `等 ${rowNumbers.length} 行` : ''
  return shown.join('、') + total
}

function fieldList(emptyFields: readonly EmptyRequiredField[]) {
  const names = new Set(emptyFields.map((field) => field.elementName.trim()).filter(Boolean))
  return names.size > 0 ? `必填项「${[...names].join('」「')}」` : '必填项'
}
