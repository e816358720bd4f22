import { templateUndoTexts } from '../templateUndoTexts'

/** The dialog that creates, renames, resizes or deletes a template. */
export const templateDialog = {
  createTitle: '新建模板',
  renameTitle: '重命名模板',
  resizeTitle: '修改模板尺寸',
  deleteTitle: '删除模板',
  nameLabel: '模板名称',
  namePlaceholder: '请输入模板名称',
  nameRequired: '模板名称不能为空。',
  widthLabel: '标签宽度',
  heightLabel: '标签高度',
  sizeHint:
    '每个模板独立保存自己的标签尺寸。建错了也没关系，之后可以在「模板 → 修改模板尺寸」里改。',
  resizeHint:
    '改尺寸后，元素的位置和大小不会自动调整。超出新标签范围的元素，在设计器里会标出来，拖回来即可。',
  barcodeFormatLabel: '条码类型',
  moreSettings: '排布与边距…',
  confirmCreate: '新建模板',
  confirmRename: '保存名称',
  confirmResize: '修改尺寸',
  confirmDelete: '删除模板',
  deleteHint: '删除后可以使用「撤销」恢复。',
  deleteHintOutsideDesigner: '删除后可以在「模板设计」里使用「撤销」恢复。',
  deleteIsFinal: '有模板加了密码锁，删除后不能恢复。',
  resizeTarget: (name: string) => `正在修改模板「${name}」的标签尺寸。其他模板不受影响。`,
  deleteMessage: (name: string) => `确定要删除模板「${name}」吗？模板中的所有元素也会一起删除。`,
  resizedNotice: (widthMm: number, heightMm: number, undoHint: string = templateUndoTexts.byKeys) =>
    `模板尺寸已改为 ${widthMm} × ${heightMm} 毫米${undoHint}`,
}
