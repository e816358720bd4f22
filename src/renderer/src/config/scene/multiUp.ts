type TemplateOrder = 'row' | 'template'

export const multiUp = {
  button: '多模板',
  buttonSelected: (templateCount: number) => `多模板 ${templateCount} 个`,
  needTwo: '工程里至少要有两个模板才能一起打',
  panelLabel: '一次打多个模板',
  panelHint: '勾选的模板按列表里的顺序出纸。只勾一个就是普通打印，打的就是勾的那一个。',
  orderLabel: '出纸顺序',
  orderRow: '依次',
  orderRowHint: '每一行先把勾选的模板都出完，再到下一行（例如吊牌、合格证、吊牌、合格证…）',
  orderTemplate: '分组',
  orderTemplateHint: '先把第一个模板整批出完，再出下一个模板',
  clear: '只打当前模板',
  done: '完成',
  summary: (templateNames: readonly string[], order: TemplateOrder) =>
    `${order === 'row' ? '将依次打：' : '将分组打：'}${templateNames.join(' → ')}`,

  previewNote: (templateNames: readonly string[], order: TemplateOrder) =>
    `一起打 ${templateNames.length} 个模板：${templateNames.join('、')}${
      order === 'row' ? '（每行依次出）' : '（按模板分组出）'
    }`,
  previewBatchDone: '预览窗口里的这一批已打完',
  previewBatchEnded: (planned: number, sent: number) =>
    `预览窗口里的这一批没有打完：计划 ${planned} 张，实际发送 ${sent} 张。`,
  rowTooWide: (labelsAcross: number, rowWidthMm: number, maxWidthMm: number) =>
    `一行排 ${labelsAcross} 张时总宽是 ${rowWidthMm} 毫米，超过了打印机最大宽度 ${maxWidthMm} 毫米，这次没有打印。照这样打，最右边的几列会打到纸外。请到「工具 → 标签与纸张设置」里减少横向个数，或者缩小标签宽度、间距和左边距后再打。`,
}
