/**
 * Holds the Chinese wording for choosing and inserting care symbols.
 */
export const careTexts = {
  title: '水洗标图标',
  insert: '插入到模板',
  cancel: '取消',
  horizontal: '横排图标',
  vertical: '竖排图标与说明',
  layout: '排版方式',
  inserting: '正在插入…',
  failed: '水洗标图标没能插入。请打开可编辑的模板后再试。',
}
