/** Everything that differs between the products built from this tree. */
export interface BrandConfig {
  readonly id: string
  readonly productName: string
  readonly appId: string
  readonly executableName: string
  /** Folder below the user's application data; installed copies find their files by it. */
  readonly userDataDirName: string
  readonly packageDescription: string
  readonly packageAuthor: string
  readonly fileTypes: { readonly project: BrandFileType; readonly template: BrandFileType }
  readonly fileAssociationNames: { readonly project: string; readonly template: string }
  /** A path below "brands/" lies in this tree, any other in the build's resource folder. */
  readonly icons: {
    readonly app: string
    readonly appMac: string
    readonly projectFile: string
    readonly templateFile: string
  }
  readonly updateFeed: { readonly feedUrl: string; readonly downloadPageUrl: string }
  readonly diagnosticsFilePrefix: string
  readonly workDirDisplayName: string
  readonly nsisInclude: string | null
  readonly theme: BrandTheme | null
  readonly splash: BrandSplash | null
  readonly installerArt: BrandInstallerArt | null
  readonly releaseNotes: readonly string[] | null
  readonly dataSource: BrandDataSource | null
  readonly companyName: string
  /** Relative to the pages' public folder. */
  readonly aboutLogo: string | null
  readonly cloudDeployment: BrandCloudDeployment | null
  readonly features: BrandFeatures
}

interface BrandFileType {
  readonly extension: string
  readonly description: string
}

/** Text on `primary` is white, text on `primaryWeak` is `calloutInfoFg`: both need a contrast of 4.5. */
export interface BrandTheme {
  readonly primary: string
  readonly primaryWeak: string
  readonly primaryPress: string
  readonly primaryHover: string
  readonly calloutInfoFg: string
  readonly headerRow: {
    readonly background: string
    readonly grid: string
    readonly filterArrow: string
  } | null
}

export interface BrandSplash {
  /** Inlined, since the splash shows before any file of the program is read. */
  readonly logoDataUrl: string
  readonly background: string
  readonly accent: string
}

/** 24-bit BMP files: the installer wizard takes no other kind. */
interface BrandInstallerArt {
  readonly sidebar: string
  readonly header: string
}

export interface BrandDataSource {
  readonly baseUrl: string
  readonly rowsPath: string
  readonly versionPath: string
  readonly desktopAuthPath: string
  /** When given, the only certificate that product-data requests accept. */
  readonly trustedCertificate?: string
  /** Absent means "desktopLogin". */
  readonly access?: 'desktopLogin' | 'officeNetwork'
}

export interface BrandCloudDeployment {
  readonly apiBaseUrl: string
  readonly displayName: string
}

interface BrandFeatures {
  readonly cloudPro: boolean
  /** The maker serves the users directly; otherwise their own administrator does. */
  readonly purchase: boolean
  readonly onlineDataSource: boolean
  readonly sameTeamMultiAccount: boolean
  /**
   * Shared templates arrive as project files on the desktop. They are their user's own from then
   * on: whoever may export may save them as local ones.
   */
  readonly sharedOntoDesktop: boolean
  /** Sheets keep their columns in place and change the headers, so a binding follows the letter. */
  readonly bindsByColumnLetter: boolean
  readonly careSymbols: boolean
}
