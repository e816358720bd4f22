export const about = {
  dialogLabel: '关于',
  version: (version: string) => `版本 ${version}`,
  buildDate: (date: string) => `构建日期 ${date}`,
  buildDateUnknown: '未知',
  disclaimerTitle: '免责说明',
  disclaimerLines: [
    '本软件按现状提供，请在使用前自行确认打印效果符合你们的要求。',
    '因标签尺寸设置错误、打印机配置不当、耗材问题或操作失误造成的材料损失，软件不承担责任。',
    '重要批次建议先打一张测试页确认，再开始整批打印。',
  ],
  exportDiagnostics: '导出诊断信息',
  guide: '使用引导',
  close: '关闭',
  titleHint: (title: string, version: string, buildDate: string) =>
    `${title} ${version} · 构建日期 ${buildDate}`,
}
