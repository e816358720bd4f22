import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import type { BrandConfig } from '@brands/brandConfig'
import { brandFile, sourcePath } from './brandFiles'
import { wholeMark } from './executable'

/** The smallest file takes more than a minute. */
export type Compression = 'smallest' | 'none'

interface InstallerOptions {
  /** The folder with all that is installed. */
  program: string
  version: string
  compression: Compression
  file: string
}

export async function makeInstaller(brand: BrandConfig, options: InstallerOptions): Promise<void> {
  const { fileTypes, fileAssociationNames, installerArt, nsisInclude } = brand
  const settings = {
    OUT_FILE: options.file,
    PROGRAM_FOLDER: options.program,
    VERSION: options.version,
    COMPRESSION: options.compression,
    APP_ID: brand.appId,
    PRODUCT_NAME: brand.productName,
    DESCRIPTION: brand.packageDescription,
    PUBLISHER: brand.packageAuthor,
    EXECUTABLE_NAME: brand.executableName,
    WHOLE_MARK: wholeMark(options.version),
    ICON: brandFile(brand.icons.app),
    PROJECT_EXTENSION: fileTypes.project.extension,
    PROJECT_TYPE: fileAssociationNames.project,
    PROJECT_DESCRIPTION: fileTypes.project.description,
    TEMPLATE_EXTENSION: fileTypes.template.extension,
    TEMPLATE_TYPE: fileAssociationNames.template,
    TEMPLATE_DESCRIPTION: fileTypes.template.description,
    ...(installerArt && {
      SIDEBAR: brandFile(installerArt.sidebar),
      HEADER: brandFile(installerArt.header),
    }),
    ...(nsisInclude && { BRAND_SCRIPT: brandFile(nsisInclude) }),
  }
  const defines = Object.entries(settings).map(([name, value]) => `-D${name}=${value}`)
  const script = sourcePath('scripts/packaging/installer.nsi')
  // It reads its arguments in the locale's encoding, and a warning is a name that it did not know.
  await promisify(execFile)(
    'makensis',
    ['-V2', '-WX', '-INPUTCHARSET', 'UTF8', ...defines, script],
    {
      env: { ...process.env, LC_ALL: 'C.UTF-8' },
    },
  )
}
