import { createHash } from 'node:crypto'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, join, relative } from 'node:path'
import { zipSync, type Zippable } from 'fflate'
import type { BrandConfig } from '@brands/brandConfig'
import { httpsOrigin } from '@main/services/cloud/http/cloudConfig'
import { FEED_FILE, isVersion, type UpdateFeed } from '@shell/updater/updateFeed'
import { packagingFaults, releaseNotesOf } from './brandFiles'
import { PORTABLE_MARK } from './executable'
import { makeInstaller, type Compression } from './installer'
import { layOutProgram, type BuildFacts } from './programFolder'

interface ReleaseOptions extends BuildFacts {
  /** Whatever it held is gone afterwards. */
  folder: string
  compression: Compression
}

export class UnfitRelease extends Error {}

/** Makes a brand's installer, its portable archive and the file for its update feed. */
export async function makeRelease(brand: BrandConfig, options: ReleaseOptions) {
  const { folder, version, compression } = options
  // First: after a refusal no older installer may pass for the new one.
  rmSync(folder, { recursive: true, force: true })
  assertFit(brand, options)
  mkdirSync(folder, { recursive: true })
  const files = {
    installer: join(folder, `${brand.executableName}-Setup-${version}.exe`),
    portable: join(folder, `${brand.executableName}-Portable-${version}.zip`),
    feed: join(folder, FEED_FILE),
  }
  const program = mkdtempSync(join(tmpdir(), 'release-'))
  try {
    await layOutProgram(brand, program, options)
    await makeInstaller(brand, { program, version, compression, file: files.installer })
    writeFileSync(files.portable, portableArchive(brand, program, compression))
    writeFileSync(files.feed, JSON.stringify(feedOf(brand, version, files.installer), null, 2))
    return files
  } finally {
    rmSync(program, { recursive: true, force: true })
  }
}

export function feedOf(brand: BrandConfig, version: string, installer: string): UpdateFeed {
  const bytes = readFileSync(installer)
  const sha512 = createHash('sha512').update(bytes).digest('hex')
  return {
    version,
    releaseNotes: releaseNotesOf(brand),
    installer: { name: basename(installer), sizeBytes: bytes.length, sha512 },
  }
}

/** As the build takes it; empty for a release without a cloud service. */
export function cloudAddressOf({ cloudDeployment }: BrandConfig): string {
  return cloudDeployment?.apiBaseUrl ?? process.env.VELMORA_PRODUCTION_API_URL ?? ''
}

function assertFit(brand: BrandConfig, { version, feedUrl }: BuildFacts): void {
  const cloudAddress = cloudAddressOf(brand)
  const faults = [
    ...packagingFaults(brand),
    ...(isVersion(version) ? [] : [`the version ${version} is not three numbers`]),
    ...(!feedUrl || /^https:\/\/.+\/$/.test(feedUrl) ? [] : [`${feedUrl} is no HTTPS folder`]),
    ...(!cloudAddress || isHttpsHost(cloudAddress)
      ? []
      : [`${cloudAddress} is no HTTPS address of a host alone`]),
  ]
  if (faults.length === 0) return
  throw new UnfitRelease([`No installer was made for ${brand.id}:`, ...faults].join('\n  '))
}

/** The program would drop a path, and ask in the wrong place. */
function isHttpsHost(address: string): boolean {
  const origin = httpsOrigin(address)
  return origin !== null && new URL(address).href === `${origin}/`
}

/** Its folder's name has no version: a newer one is unpacked in the older one's place. */
function portableArchive(brand: BrandConfig, program: string, compression: Compression) {
  const entries: Zippable = { [`${brand.executableName}/${PORTABLE_MARK}`]: new Uint8Array() }
  for (const entry of readdirSync(program, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue
    const path = join(entry.parentPath, entry.name)
    entries[join(brand.executableName, relative(program, path))] = readFileSync(path)
  }
  return zipSync(entries, { level: compression === 'none' ? 0 : 6 })
}
