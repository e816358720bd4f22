export const tscAdvanced = {
  section: 'TSC 高级参数',
  sourceComputer: '按电脑设置',
  sourceComputerHint:
    '每次快速打印前读取这台打印机驱动里的浓度、速度、间隙和出纸方式，和用系统驱动打印时一样。电脑上改了驱动设置，下一次快速打印就用新的。',
  sourceSoftware: '按软件设置',
  sourceSoftwareHint:
    '浓度、速度、偏移和出纸方式按下面填的发给打印机，不看驱动里怎么设；间隙、碳带这些下面没有的项仍按驱动。',
  density: '浓度',
  densityHint: '0–15，越大越黑。打出来发灰先加浓度，再考虑降速度。',
  speed: '速度',
  speedUnit: '英寸/秒',
  shiftX: '横向偏移',
  shiftY: '纵向偏移',
  referenceX: '参考点 X',
  referenceY: '参考点 Y',
  dotUnit: '点',
  dotHint: (dotSizeMm: number) =>
    `打印头每 1 点约 ${dotSizeMm} 毫米。整体往右、往下挪用正数，往左、往上挪用负数。`,
  media: '出纸后',
  mediaNone: '不设置（按打印机面板）',
  mediaTear: '停在撕纸位置',
  mediaCutter: '每张切一刀',
  mediaCutterBatch: '整批打完切一刀',
  testPage: '打印测试页',
  testPageBusy: '正在打印测试页…',
  testPageHint: '会先保存这台打印机、打印方式和上面的参数，再按它们打一张靶纸。',
  saveFailed: 'TSC 高级参数没能保存，请再试一次。',
}
