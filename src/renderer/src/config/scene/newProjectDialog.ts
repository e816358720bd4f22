import { appConfig } from '../appConfig'

const { defaultWidthMm, defaultHeightMm } = appConfig.labelSize

export const newProjectDialog = {
  title: '新建工程',
  presetLabel: '标签尺寸',
  builtinPresetName: `${defaultWidthMm} × ${defaultHeightMm} mm`,
  customPresetName: '自定义尺寸',
  presetFallbackName: (position: number) => `预设 ${position}`,
  userPresetOption: (name: string, widthMm: number, heightMm: number) =>
    `${name}（${widthMm} × ${heightMm} mm）`,
  widthLabel: '宽度',
  heightLabel: '高度',
  unit: 'mm',
  confirm: '新建工程',
  widthTooLarge: (maxWidthMm: number) =>
    `标签宽度不能超过 ${maxWidthMm} 毫米，这是 TSC TTP-244 Pro 的最大打印宽度。如果你用的是其他型号打印机，请先确认它支持的最大宽度。`,
  sizeInvalid: '宽和高都要填大于 0 的数字，精确到 0.1 毫米。',
  heightOutOfRange: (minHeightMm: number, maxHeightMm: number) =>
    `标签高度要在 ${minHeightMm} 到 ${maxHeightMm} 毫米之间。`,
}
