/** The commands of the sheet, what they are called in the undo history, and the grid's notices. */
export const sheetOpsTexts = {
  menu: {
    ariaLabel: '表格操作',
    copy: '复制',
    cut: '剪切',
    paste: '粘贴',
    sortAscending: '升序排列',
    sortDescending: '降序排列',
    insertRows: (count: number) => (count > 1 ? `在上方插入 ${count} 行` : '在上方插入行'),
    deleteRows: (count: number) => (count > 1 ? `删除 ${count} 行` : '删除行'),
    insertColumns: (count: number) => (count > 1 ? `在左侧插入 ${count} 列` : '在左侧插入列'),
    deleteColumns: (count: number) => (count > 1 ? `删除 ${count} 列` : '删除列'),
    clearContents: '清除内容',
    freezeToColumn: (columnKey: string) => `冻结到 ${columnKey} 列`,
    unfreezeColumns: '取消冻结列',
    freezeHeader: '冻结首行',
    unfreezeHeader: '取消冻结首行',
    clearShortcut: 'Delete',
  },
  undo: {
    insertRows: '插入行',
    insertColumns: '插入列',
    deleteColumns: '删除列',
    sortRows: '按列排序',
  },
  notice: {
    qtyColumnDeleted: '打印数量列已删除，现在每行打 1 张。按 Ctrl+Z 可以撤销。',
    freezeTooWide: '要冻结的列太宽，窗口里放不下。请冻结到更靠左的列，或先把窗口拉宽。',
  },
} as const
