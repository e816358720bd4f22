import type { BrandConfig } from '../brandConfig'

/** Installed copies recognise one another by these identities: they never change. */
export const brenvikBrand: BrandConfig = {
  id: 'brenvik',
  productName: 'Brenvik条码标签打印',
  appId: 'com.brenvik.velmora',
  executableName: 'Velmora',
  userDataDirName: 'velmora',
  packageDescription: 'Brenvik条码标签打印',
  packageAuthor: 'Brenvik',
  fileTypes: {
    project: { extension: 'bvkp', description: 'Brenvik条码标签工程' },
    template: { extension: 'bvkt', description: 'Brenvik条码标签模板' },
  },
  fileAssociationNames: {
    project: 'BrenvikProjectDocument',
    template: 'BrenvikTemplateDocument',
  },
  icons: {
    app: 'build/icon.ico',
    appMac: 'build/icon.icns',
    projectFile: 'project-file.ico',
    templateFile: 'template-file.ico',
  },
  updateFeed: {
    feedUrl: 'https://downloads.brenvik.invalid/velmora/',
    downloadPageUrl: 'https://www.brenvik.invalid/download',
  },
  diagnosticsFilePrefix: 'Brenvik条码标签',
  workDirDisplayName: 'Brenvik条码标签',
  nsisInclude: 'build/installer.nsh',
  theme: null,
  splash: null,
  installerArt: null,
  releaseNotes: null,
  dataSource: null,
  companyName: '',
  aboutLogo: null,
  cloudDeployment: null,
  features: {
    cloudPro: true,
    purchase: true,
    onlineDataSource: false,
    sameTeamMultiAccount: false,
    sharedOntoDesktop: false,
    bindsByColumnLetter: false,
    careSymbols: false,
  },
}
