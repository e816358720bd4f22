import { workDirDisplayName } from './brandWording'

export const settingsDialog = {
  title: '打印机与首选项',
  confirm: '保存',

  printerSection: '打印机',
  printerListLabel: '系统里的打印机',
  refresh: '刷新列表',
  recommended: '推荐',
  systemDefault: '系统默认',
  printerEmpty:
    '系统里没有找到打印机。请先在 Windows 设置里搜索「打印机和扫描仪」，把打印机添加好，再回来点「刷新列表」。',
  printerListFailed: '打印机列表没读出来，点「刷新列表」再试一次。',
  printerNotSelected: '还没有选打印机。选好之前，「开始打印」按钮不能用。',
  printerMissing: (printerName: string) =>
    `上次选的「${printerName}」现在不在系统里了，请重新选一台。`,
  printerRequired: '必须选一台打印机。软件打印时不弹系统窗口，选错了会直接从那台机器出纸。',
  noDeviceTuning:
    '浓度、速度、传感器一般在打印机驱动的属性页里设置（Windows 的「打印机属性 → 首选项」）。用「TSC 快速打印」时，可以在下方「TSC 高级参数」里选按电脑设置还是按软件设置。',

  printSection: '打印偏好',
  printMethodLabel: '打印方式',
  tscRotate180Label: '快速打印时整张旋转 180°',
  tscRotate180Hint: '打出来的标签上下颠倒时勾选。',
  requirePreviewLabel: '打印前必须先看预览',
  requirePreviewHint:
    '关闭时（默认），「开始打印」点击即向打印机提交，不弹预览；开启后先打开预览窗口，在预览里确认后再提交。想核对版式随时可点工具栏「打印预览」或按 Ctrl+P。',
  skipZeroLabel: '数量为 0 的行自动跳过',
  skipZeroHint: '数量为 0 或留空的行一律不打，这一项不能关闭。',
  keepLogsLabel: '记录打印日志',
  keepLogsHint: '关掉之后补打入口不可用，也查不到打印记录。',
  keepLogsOffWarning:
    '补打入口会立刻不可用。已经存在工程里的打印记录不会丢，但之后打的都不会再记。',
  printerDpiLabel: '打印机分辨率',
  printerDpiOption: (dpi: number) => `${dpi} dpi`,
  printerDpiHint:
    '必须与打印机的实际分辨率一致。设错会导致打出来发虚。型号里带 244 的通常是 203，带 247 的通常是 300。选 300 dpi 时尺寸不变，但条码和小字建议先打一张测试页核对。',
  batchSizeLabel: '每批提交张数',
  batchSizeHint: (minPieces: number, maxPieces: number) =>
    `${minPieces}–${maxPieces} 张。批越小暂停越灵敏，批越大系统队列里的作业越少。`,
  autoClearQtyLabel: '打印完成后把数量归零',
  autoClearQtyHint:
    '打完的行数量改成 0；中途停止时，打完的行改成 0、打了一部分的行改成剩余数量。按 Ctrl+Z 可以撤销。',
  autoClearNoLogsWarning: '关闭打印日志后，归零前的数量只能靠撤销找回。',

  fileSection: '文件偏好',
  autosaveLabel: '自动保存间隔',
  minuteUnit: '分钟',
  autosaveHint: (minMinutes: number, maxMinutes: number) =>
    `${minMinutes}–${maxMinutes} 分钟。保存后立刻按新间隔重新计时。`,
  workDirLabel: '默认工作目录',
  workDirValue: `文档 / ${workDirDisplayName}`,
  workDirHint: '首次运行时自动创建。本版本固定在「文档」目录下，不能改。',
  headerRowLabel: '导入时首行为表头',
  headerRowHint: '关掉之后，第一行会当成数据导进来，列名变成 A、B、C。',
  matchColumnsLabel: '导入时自动匹配同名列',
  matchColumnsHint: '目前导入一律按列名匹配，这一项固定开启。',
  importModeLabel: '默认导入模式',
  importModeAppend: '追加',
  importModeOverwrite: '覆盖',
  importModeHint: '只决定导入对话框打开时选中的那一项，每次导入仍可以改。',

  designerSection: '设计器',
  snapLabel: '拖动时吸附到参考线',
  snapHint: (thresholdMm: number) =>
    `阈值 ${thresholdMm} 毫米。与设计器工具条上那个开关是同一份设置，改完下次进设计器生效。`,

  storageHint:
    '这些设置只保存在这台电脑上，不写进工程文件。工程发给别的工厂时，不会带走这里的设置。',
  saveFailed: '有改动没能写进本机配置，重启后可能回到原来的值。',
  loadFailed: '本机配置没能读出来，下面显示的是出厂默认值；改完点「保存」会重新写一份。',
}
