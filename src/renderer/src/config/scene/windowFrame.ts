import { productName, sceneFileTypes } from './brandWording'

/** Names of files and windows. */
export const windowFrame = {
  fileTypes: sceneFileTypes,
  untitledFileName: `未命名.${sceneFileTypes.project.extension}`,
  projectWindowTitle: (fileName: string, isDirty: boolean) =>
    `${productName} — ${fileName}${isDirty ? ' *' : ''}`,
  previewTitle: '打印预览',
}
