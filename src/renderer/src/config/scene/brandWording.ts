import { brand } from '@brands/registry'

export const productName = brand.productName

/** The word for one label in texts that count labels. */
export const labelNoun = '吊牌'

export const sceneFileTypes = {
  project: { ...brand.fileTypes.project, filter: '工程文件' },
  template: { ...brand.fileTypes.template, filter: '模板文件' },
  supportedFilter: '所有支持的文件',
} as const

export const sceneUpdateFeed = brand.updateFeed

export const barcodeSymbologyNames = {
  code128: 'Code128',
  ean13: 'EAN-13',
  upca: 'UPC-A',
  code39: 'Code39',
  itf14: 'ITF-14',
  datamatrix: 'DataMatrix',
  gs1128: 'GS1-128',
} as const

/** A required-field refusal names at most so many rows and then gives their total. */
export const REQUIRED_ROW_LIMIT = 10

/** Whom texts send the user to with a problem. */
export const supportParty = brand.features.purchase ? '我们' : '管理员'

export const cloudServerName = brand.cloudDeployment?.displayName ?? '专业版服务器'

export const cloudRoleNames = { admin: '管理员', designer: '设计员', printer: '打印员' } as const

export const diagnosticsFilePrefix = brand.diagnosticsFilePrefix

/** The default work directory's name below the user's documents. */
export const workDirDisplayName = brand.workDirDisplayName
