/** The menu bar. Labels and shortcuts are keyed by the action of their entry. */
export const shellMenu = {
  ariaLabel: '应用菜单栏',
  labels: {
    file: '文件',
    edit: '编辑',
    view: '视图',
    template: '模板',
    print: '打印',
    tools: '工具',
    help: '帮助',

    newProject: '新建',
    openProject: '打开',
    saveProject: '保存',
    saveProjectAs: '另存为',
    recentFiles: '最近打开',
    clearRecentFiles: '清除列表',
    exit: '退出',

    undo: '撤销',
    redo: '重做',
    cut: '剪切',
    copy: '复制',
    paste: '粘贴',
    find: '查找',

    modeControl: '打印控制',
    modeDesign: '模板设计',
    guideLines: '单元格引导线',
    clearFilters: '清除所有筛选',

    designCurrentTemplate: '设计当前模板',
    newTemplate: '新建模板',
    renameTemplate: '重命名模板',
    resizeTemplate: '修改模板尺寸',
    deleteTemplate: '删除模板',
    exportTemplate: '另存为模板文件',
    importTemplate: '导入模板文件',
    checkBindings: '检查字段绑定',

    printPreview: '打印预览',
    startPrint: '开始打印',
    printLogs: '打印记录',
    systemPrint: '用系统对话框打印',

    importExcel: '导入 Excel',
    lastImportReport: '上次导入报告',
    exportSheet: '导出表格到 Excel',
    paperSettings: '标签与纸张设置',
    printerSettings: '打印机与首选项',

    guide: '使用引导',
    printTestPage: '打印测试页',
    exportDiagnostics: '导出诊断信息',
    about: '关于',
  },
  /**
   * The main window's keys act by them, once `routeShortcut.ts` knows where they work. Those of the
   * clipboard are the system's.
   */
  shortcuts: {
    newProject: 'Ctrl+N',
    openProject: 'Ctrl+O',
    saveProject: 'Ctrl+S',
    saveProjectAs: 'Ctrl+Shift+S',
    undo: 'Ctrl+Z',
    redo: 'Ctrl+Y',
    cut: 'Ctrl+X',
    copy: 'Ctrl+C',
    paste: 'Ctrl+V',
    find: 'Ctrl+F',
    modeControl: 'Ctrl+1',
    modeDesign: 'Ctrl+2',
    printPreview: 'Ctrl+P',
  },
  systemPrintWarning: '这种方式不能中途暂停',
  defaultTemplateName: '新模板',
}
