/** Messages of the main window about its shortcuts, saves and bindings. */
export const shellTexts = {
  printerShortcutBlocked: {
    newProject: '打印员模式下不能新建工程（Ctrl+N），请从任务列表打开办公室下发的任务。',
    openProject: '打印员模式下不能打开本机工程（Ctrl+O），请从任务列表打开办公室下发的任务。',
    saveProjectAs: '打印员模式下不能另存为（Ctrl+Shift+S），保存请按 Ctrl+S。',
    modeDesign: '打印员模式下不能进入模板设计（Ctrl+2），模板请让办公室修改后重新下发。',
  },
  productData: { button: '产品资料', hint: '从公司产品资料系统载入、同步资料' },
  projectSaved: (fileName: string) => `已保存「${fileName}」`,
  missingBindingColumns: (count: number) => `模板里有 ${count} 个字段绑定的列已丢失。点击查看详情`,
  noBindingIssues: '已检查当前模板绑定的列，表格里都有。',
} as const
