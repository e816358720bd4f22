const SUBJECTS = { task: '这个任务', shared: '这个共享模板' }
type Kind = keyof typeof SUBJECTS

const CHECK = '请先和同事核对。'

/** What a start asks when others have printed of the same order. */
export const handoverTexts = {
  printedElsewhere: (kind: Kind, elsewhere: number, planned: number, isNumbered: boolean) =>
    `${SUBJECTS[kind]}已经有 ${elsewhere} 张是同事或别的电脑打的，这张表格里没有扣掉。继续打印会再打 ${planned} 张，可能重复` +
    (isNumbered ? '；流水号会接在已打的后面。' : '。'),
  severalPoints: (total: number, planned: number) =>
    `这个任务发给了几个打印点，每个打印点各打一份，现在一共打了 ${total} 张。如果其中有同事在本打印点打的，继续打印这 ${planned} 张会重复。${CHECK}`,
  notTold: (isNumbered: boolean) =>
    `这个共享模板同事也可能在别的电脑上打，打了多少张，这里看不到。继续打印可能重复${isNumbered ? '，流水号也一样' : ''}。${CHECK}`,
  /** `shown` names the first of them. */
  editedCells: (count: number, shown: string) =>
    `你现在不能改表格内容了，但有 ${count} 处以前改过的还和办公室发来的不一样：${shown}${count > 1 ? ' 等' : ''}。继续打印会照改过的打。`,
  editedCell: (rowNumber: number, column: string, text: string, sent: string) =>
    `第 ${rowNumber} 行「${column}」是「${text}」，办公室是「${sent}」`,
  restore: '恢复办公室的内容',
  chooseRows: '选择要打的行',
  rowsToChoose: '请只勾选还没打的行，再点「开始打印」。',
} as const
