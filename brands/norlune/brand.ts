/*
 * Holds the complete record of one brand, which the registry lists and the packaging checks read.
 * The certificate and the splash logo come from modules of their own, and the rest is plain data.
 * Unlike the default brand, it must have an HTTPS feed address ending in "/", a PNG data URL as
 * its splash logo, and release notes.
 */
import type { BrandConfig } from '../brandConfig'
import { productDataCertificate } from './productDataCertificate'
import { splashLogoDataUrl } from './splashLogo'

/**
 * Serves as both package author and company name, so the two stay equal.
 */
const COMPANY_NAME = '诺伦服饰有限公司'

/**
 * App id, executable, data folder, feed address, file extensions and association names must differ
 * from every other brand's by more than capitals. Icon paths begin with "brands/" and are
 * therefore checked in this tree; `aboutLogo` is looked up below src/renderer/public. White on
 * `primary` has a contrast of about 4.6, barely above the required 4.5, so a lighter shade would
 * soon break that rule.
 */
export const norluneBrand: BrandConfig = {
  id: 'norlune',
  productName: 'NORLUNE 标签打印',
  appId: 'cn.norlune.labelprint',
  executableName: 'NorluneLabel',
  userDataDirName: 'norlune-label',
  packageDescription: 'NORLUNE 标签打印',
  packageAuthor: COMPANY_NAME,
  fileTypes: {
    project: { extension: 'nrlp', description: 'NORLUNE 标签工程' },
    template: { extension: 'nrlt', description: 'NORLUNE 标签模板' },
  },
  fileAssociationNames: {
    project: 'NorluneProjectDocument',
    template: 'NorluneTemplateDocument',
  },
  icons: {
    app: 'brands/norlune/assets/icon.ico',
    appMac: 'brands/norlune/assets/icon.icns',
    projectFile: 'brands/norlune/assets/project-file.ico',
    templateFile: 'brands/norlune/assets/template-file.ico',
  },
  updateFeed: {
    feedUrl: 'https://label-downloads.norlune.invalid/',
    downloadPageUrl: 'https://www.norlune.invalid/label-print',
  },
  diagnosticsFilePrefix: 'NORLUNE标签',
  workDirDisplayName: 'NORLUNE标签',
  nsisInclude: null,
  // White text on the wordmark's orange (#FEA613) has a contrast of 1.97 only, so solid buttons
  // take a darker orange of the same hue.
  theme: {
    primary: '#B85C00',
    primaryWeak: '#FFF1DE',
    primaryPress: '#9A4D00',
    primaryHover: '#C46200',
    calloutInfoFg: '#7A4100',
    headerRow: { background: '#F2E9DC', grid: '#DCCFBD', filterArrow: '#4D4D4D' },
  },
  splash: { logoDataUrl: splashLogoDataUrl, background: '#FFFFFF', accent: '#FEA613' },
  installerArt: {
    sidebar: 'brands/norlune/assets/installer-sidebar.bmp',
    header: 'brands/norlune/assets/installer-header.bmp',
  },
  releaseNotes: [
    '「TSC 快速打印」可以跟随打印机驱动的设置，也可以用软件自己的设置，在「工具 → 打印机与首选项」里选。',
    '按钮和提示会写明遇到问题该怎么办、该找谁。',
  ],
  dataSource: {
    // An address of the range reserved for documentation, so no real machine ever answers.
    baseUrl: 'https://192.0.2.20:8443',
    rowsPath: '/api/open/tag-rows',
    versionPath: '/api/open/tag-rows/version',
    desktopAuthPath: '/api/auth/desktop',
    trustedCertificate: productDataCertificate,
    access: 'officeNetwork',
  },
  companyName: COMPANY_NAME,
  aboutLogo: 'brand/norlune-logo.png',
  cloudDeployment: {
    apiBaseUrl: 'https://label-cloud.norlune.invalid',
    displayName: 'NORLUNE 云端',
  },
  features: {
    cloudPro: true,
    purchase: false,
    onlineDataSource: true,
    sameTeamMultiAccount: true,
    sharedOntoDesktop: true,
    bindsByColumnLetter: true,
    careSymbols: true,
  },
}
