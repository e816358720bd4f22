import { productName, sceneFileTypes } from './brandWording'

/** Names of files and windows. */
export const windowFrame = {
  fileTypes: sceneFileTypes,
  untitledFileName: `未命名.${sceneFileTypes.project.extension}`,
  projectWindowTitle: (fileName: string, isDirty: boolean) =>
    `${productName} — ${fileName}${isDirty ? ' *' : ''}`,
  previewTitle: '打印预览',
  keysLost: {
    title: '请核对录到了哪一行',
    paragraphs: [
      '刚才界面有一阵没有响应，这段时间扫的码和敲的字没有录进去。',
      '请先看看表格录到了哪一行，点一下接下来要录的格子，再继续。',
    ],
    confirm: '知道了',
  },
}
