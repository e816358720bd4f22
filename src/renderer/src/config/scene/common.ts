import { labelNoun, productName, supportParty } from './brandWording'

/** Texts of the main window and of native boxes that belong to no single screen. */
export const common = {
  appTitle: productName,
  labelNoun,

  spreadsheetFileFilter: '电子表格',
  cellEditor: '编辑单元格，Enter 提交，Esc 取消',

  newProject: '新建',
  open: '打开',
  save: '保存',
  saveAs: '另存为',
  discard: '不保存',
  cancel: '取消',
  recover: '恢复',
  abandon: '放弃',
  startingHint: '正在启动…',
  closeQuestion: '工程已修改，是否保存后继续？',
  unsavedPieces: (pieces: number) =>
    `有 ${pieces} 张已经打印，还没有记入工程。不保存，下次打开会当成没有打过。`,
  recoveryQuestion: '发现较新的自动保存备份，是否恢复？',

  ready: '就绪',
  modified: '已修改',
  autosavePausedForSafety: '自动保存已暂停',
  autosaveFailed: '自动保存失败',
  templateLoadSafetyMessage: `这个工程里的模板没能正确载入，为避免覆盖，已暂时禁止保存。请把这个文件发给${supportParty}。`,
  savePreflightFailed: '工程数据不完整，已拒绝保存，原文件没有被改写。请检查模板与表格后重试。',

  editCell: '编辑单元格',
  pasteCells: '区域粘贴',
  clearCells: '区域清空',
  changeChecked: '更改勾选',
  resizeColumn: '调整列宽',
  deleteRows: '删除行',

  filterSearch: '搜索',
  filterSearchApplies: '输入后只勾选搜索结果，点「应用筛选」即按它筛选',
  filterSelectAll: '全选',
  filterClearAll: '清空',
  noOption: '没有符合条件的选项',
  filterBlank: '(空白)',
  filterConfirm: '应用筛选',
  filterNoMatch: '没有符合的值。点「应用筛选」等于不筛这一列。',
  filterMoreValues: (hidden: number) => `还有 ${hidden} 个符合的值没列出来，继续输入可缩小范围`,

  cellTextTruncated: (limit: number) => `内容太长，已截断到 ${limit} 个字`,
  rowCheckStatus: (total: number, ticked: number) => `共 ${total} 行 · 已勾选 ${ticked} 行`,
}
