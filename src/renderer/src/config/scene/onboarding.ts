import { sceneFileTypes, supportParty } from './brandWording'

export const onboarding = {
  dialogLabel: '使用引导',

  page1Title: '这个软件怎么用',
  flow: {
    importExcel: '导入 Excel',
    design: '做模板',
    fillQty: '填数量',
    print: '打印',
  },
  dataNotice: `工程文件保存在你的电脑上，请定期备份 .${sceneFileTypes.project.extension} 文件。`,
  helpNotice: `遇到问题时，点「帮助 → 导出诊断信息」，把生成的文件发给${supportParty}，能更快查到原因。`,

  page2Title: '模板怎么做',
  templateTips: [
    '按 Ctrl+2 切到「模板设计」。左边工具箱选文本、字段、条码、二维码、矩形、直线，在白纸上点一下或拖一个框就建好了。',
    '一个工程里可以放多个模板。点「模板 → 新建模板」时定好尺寸，选用一维码还是二维码；以后想换，改打印控制栏里的「条码类型」。',
    '模板尺寸建错了不用重做：点「模板 → 修改模板尺寸」，或打印控制栏「当前模板」旁边的「改尺寸」。',
    '条码拖边和角就能随意拉宽拉高，条码跟着框一起变。条码下方文字的字体、大小、粗细在右侧属性面板里改。',
    '「字段」和条码可以绑定表格里的一列，打印时每一行换成那一行的内容。设计器工具条上的「真实数据」可以用选中的行预览。',
  ],

  page3Title: '表格怎么用',
  sheetTips: [
    '点工具栏上的「导入 Excel」把表格读进来，也可以把 Excel 文件直接拖进窗口。「导出 Excel」把当前整张表存成 xlsx，不受筛选影响。',
    '在打印控制栏选「打印数量列」，每行按这一列的数字打几张；不选就每行打 1 张。',
    '要打哪些行：勾选行前面的方框，或在控制栏把打印范围改成「全部行」「行号区间」。',
    'Ctrl+F 查找，点表头的漏斗可以筛选。筛选只是帮你找行，不会改变表格内容。',
  ],

  page4Title: '打印机怎么设置',
  printerParagraph1:
    '第一次使用时，打开「工具 → 打印机与首选项」，在列表里选中你们的标签打印机，保存。这一步只需要做一次，软件会记住。',
  printerParagraph2:
    '之后点「开始打印」就直接出纸，不会弹 Windows 的打印窗口。纸张尺寸由模板自己的尺寸决定，不需要在系统里建自定义纸张。',
  tscParagraph:
    '用 TSC 打印机时，可以用「TSC 快速打印」：在同一个窗口的「打印方式」里选「指令直发 · TSPL」，指令直接发给打印机。第一次用先打一张测试页核对方向；打出来上下颠倒，就勾选「快速打印时整张旋转 180°」。',
  printerHint:
    '正式打整批之前，建议先用下面的按钮打一张测试页，用卡尺量一下边框、用扫码枪扫一下码，都正常再打整批。',

  pageIndicator: (page: number, pageCount: number) => `第 ${page} 页 / 共 ${pageCount} 页`,
  skip: '跳过',
  previous: '上一步',
  next: '下一步',
  start: '开始使用',
}
