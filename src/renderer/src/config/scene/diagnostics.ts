import { cloudRoleNames, diagnosticsFilePrefix, productName } from './brandWording'

export const diagnostics = {
  /** Date and time come as digits alone, such as "20260315" and "0905". */
  fileName: (date: string, time: string) => `${diagnosticsFilePrefix}-诊断信息-${date}-${time}.txt`,

  text: {
    title: `${productName} 诊断信息`,
    exportedAt: '导出时间',

    software: '软件',
    version: '版本',
    buildDate: '构建日期',

    system: '系统',
    operatingSystem: '操作系统',
    internalBuild: '内部版本号',
    architecture: '系统架构',
    displayScale: '显示缩放',
    screenResolution: '屏幕分辨率',

    printers: '打印机',
    selectedPrinter: '软件内选定',
    defaultPrinter: '系统默认',
    installedPrinters: '已安装',

    currentProject: '当前工程',
    file: '文件',
    untitled: '未保存',
    rowCount: '数据行数',
    columns: '列名',
    templateCount: '模板数',
    currentTemplate: '当前模板',
    elementCount: (count: number) => `元素 ${count} 个`,
    paperSize: '标签尺寸',
    quantityColumn: '打印数量列',
    barcodeColumn: '条码数据列',

    cloud: '专业版',
    cloudLoggedIn: '是否登录',
    yes: '是',
    no: '否',
    cloudAccount: '账号名',
    cloudTeam: '团队名',
    cloudRole: '角色',
    cloudRoles: cloudRoleNames,
    cloudLastSyncedAt: '最后同步时间',
    cloudPendingRecords: '待上传记录数',
    cloudPermissionPreset: '权限预设',
    cloudPermissionVersion: '权限版本',
    cloudPermissionExceptions: '个人例外数量',
    notRecorded: '未记录',
    cloudDataScope: '数据范围',
    cloudDataScopes: {
      all: '全团队',
      selected_print_points: '指定打印点',
      assigned_only: '仅分配给自己',
    },
    cloudSharedTemplateCount: '共享模板数量',
    cloudPendingDistributionRecords: '待上传分发记录数',
    cloudRecentErrors: '最近 5 条同步错误',

    recentLogs: (count: number) => `最近 ${count} 条运行日志`,
    logLevels: { info: '信息', warn: '警告', error: '错误' },
    detail: '详细',
    noLogs: '暂无运行日志',

    unset: '未设置',
    none: '无',
  },

  result: {
    dialogLabel: '诊断信息导出结果',
    title: '诊断信息已导出',
    savedTo: '文件已保存到：',
    includes: (logCount: number) =>
      `这个文件里包含：软件版本、系统信息、打印机列表、当前工程的行数与列名、专业版状态（账号、权限预设、共享模板数量与待上传条数）、最近 ${logCount} 条运行日志。`,
    privacy:
      '不包含你表格里的任何具体内容，款号、SKU、品名、价格都不会出现在里面；权限令牌、密码和机器码也不会以原文出现。',
    reveal: '打开所在文件夹',
    dismiss: '知道了',
  },
}
