import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync } from 'node:fs'
import { rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir, userInfo } from 'node:os'
import { dirname, join } from 'node:path'
import { unzipSync } from 'fflate'
import { Data, NtExecutable, NtExecutableResource, Resource } from 'resedit'
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest'
import type { BrandConfig } from '@brands/brandConfig'
import { brenvikBrand } from '@brands/brenvik/brand'
import { norluneBrand } from '@brands/norlune/brand'
import { parseUpdateFeed } from '@shell/updater/updateFeed'
import { brandFile } from '../../scripts/packaging/brandFiles'
import { makeRelease } from '../../scripts/packaging/makeRelease'
import type * as Installation from './inside/installation'
import { buildForWindows } from './windowsScript'
import { startWine, windowsPath, type RunOptions, type Wine } from './wine'

vi.setConfig({ testTimeout: 240_000, hookTimeout: 600_000 })

const BRANDS = [brenvikBrand, norluneBrand]
const ERROR_BOX = '软件启动失败'
const UNINSTALL = String.raw`Microsoft\Windows\CurrentVersion\Uninstall`

const scratch = mkdtempSync(join(tmpdir(), 'releases-'))
const releases = new Map<string, Awaited<ReturnType<typeof makeRelease>>>()
let wine: Wine
let call: Awaited<ReturnType<typeof buildForWindows<typeof Installation>>>

const release = (brand: BrandConfig, version: string, folder = `${brand.id}-${version}`) =>
  makeRelease(brand, { folder: join(scratch, folder), version, compression: 'none' })
const releaseOf = (brand: BrandConfig, version = '1.0.0') => releases.get(brand.id + version)!
const placeOf = (brand: BrandConfig) => `C:\\标签 软件\\${brand.executableName} 程序`
const onDisk = (path: string) => join(wine.driveC, path.slice(2).replaceAll('\\', '/'))
const programOf = (brand: BrandConfig) => `${placeOf(brand)}\\${brand.executableName}.exe`
const uninstallerOf = (brand: BrandConfig) =>
  `${placeOf(brand)}\\Uninstall ${brand.executableName}.exe`
const dataOf = (brand: BrandConfig) =>
  onDisk(`C:\\users\\${userInfo().username}\\AppData\\Roaming\\${brand.userDataDirName}`)
const sha512Of = (path: string) => createHash('sha512').update(readFileSync(path)).digest('hex')
const eventually = <Found>(look: () => Found | Promise<Found>) =>
  vi.waitUntil(look, { timeout: 120_000, interval: 100 })

beforeAll(async () => {
  const making = BRANDS.flatMap((brand) =>
    ['1.0.0', '1.1.0'].map(async (version) => {
      releases.set(brand.id + version, await release(brand, version))
    }),
  )
  wine = await startWine()
  call = await buildForWindows(wine, new URL('inside/installation.ts', import.meta.url))
  await Promise.all(making)
})
afterAll(async () => {
  await wine.stop()
  rmSync(scratch, { recursive: true, force: true })
})

/** The folder comes last and without quotes, which Wine would put around an argument with blanks. */
const install = (installer: string, flags = '', options?: RunOptions) =>
  wine.run(windowsPath(installer), ['/S', ...flags.split(' ').filter(Boolean)], options)

/** The values of a key below the machine's software, "@" for its own; null when it is not there. */
async function readKey(key: string): Promise<Record<string, string> | null> {
  const file = join(scratch, 'key.reg')
  const { code } = await wine.run('reg', [
    'export',
    `HKLM\\Software\\${key}`,
    windowsPath(file),
    '/y',
  ])
  if (code !== 0) return null
  const values: Record<string, string> = {}
  let subKey = ''
  for (const line of readFileSync(file, 'utf16le').split('\r\n')) {
    if (line.startsWith('[')) subKey = line.slice(line.indexOf(key) + key.length + 1, -1)
    const [, name, text] = /^"?(.+?)"?=(".*")$/.exec(line) ?? []
    if (name && text) values[subKey || name] = JSON.parse(text)
  }
  return values
}

function factsOfExecutable(bytes: Uint8Array) {
  const executable = NtExecutable.from(bytes)
  const { entries } = NtExecutableResource.from(executable)
  const [info] = Resource.VersionInfo.fromEntries(entries)
  const [group] = Resource.IconGroupEntry.fromEntries(entries)
  return {
    ...info?.getStringValues({ lang: 0x0804, codepage: 1200 }),
    hasConsole: executable.newHeader.optionalHeader.subsystem !== 2,
    icons: group?.getIconItemsFromEntries(entries).length,
  }
}

const installedVersion = (brand: BrandConfig) =>
  factsOfExecutable(readFileSync(onDisk(programOf(brand))))

const shownError = () => eventually(() => call('textsOfBox', [ERROR_BOX]))

async function closeErrorBox() {
  await call('closeBox', [ERROR_BOX])
  await eventually(async () => !(await call('textsOfBox', [ERROR_BOX])))
}

it.each([
  { name: 'a placeholder', change: { companyName: '待定' }, fault: 'companyName is not decided' },
  {
    name: 'a missing icon',
    change: { icons: { ...brenvikBrand.icons, projectFile: 'none.ico' } },
    fault: 'none.ico is missing',
  },
  {
    name: 'a cloud service that no release speaks to',
    change: { cloudDeployment: { apiBaseUrl: 'http://cloud.invalid', displayName: '' } },
    fault: 'http://cloud.invalid is no HTTPS address',
  },
  {
    name: 'a cloud service below a path',
    change: { cloudDeployment: { apiBaseUrl: 'https://cloud.invalid/labels', displayName: '' } },
    fault: 'https://cloud.invalid/labels is no HTTPS address',
  },
])('a brand with $name gets no installer', async ({ change, fault }) => {
  await expect(release({ ...brenvikBrand, ...change }, '1.0.0', 'unfit')).rejects.toThrow(fault)
  expect(existsSync(join(scratch, 'unfit'))).toBe(false)
})

// One Windows for both: the second brand is installed beside the first.
describe.each(BRANDS)('$id', (brand) => {
  const { executableName, productName } = brand

  it('has a feed that names its installer, and a portable folder with the licences', () => {
    const { feed, installer, portable } = releaseOf(brand)
    const bytes = readFileSync(installer)
    expect(parseUpdateFeed(readFileSync(feed, 'utf8'))).toEqual({
      version: '1.0.0',
      releaseNotes: expect.stringContaining(brand.releaseNotes?.[0] ?? '。'),
      installer: {
        name: `${executableName}-Setup-1.0.0.exe`,
        sizeBytes: bytes.length,
        sha512: sha512Of(installer),
      },
    })
    const files = unzipSync(readFileSync(portable))
    expect(Object.keys(files)).toContain(`${executableName}/app/portable`)
    expect(factsOfExecutable(files[`${executableName}/${executableName}.exe`]!)).toMatchObject({
      ProductName: productName,
      CompanyName: brand.packageAuthor,
      hasConsole: false,
      icons: Data.IconFile.from(readFileSync(brandFile(brand.icons.app))).icons.length,
    })
    expect(Buffer.from(files[`${executableName}/LICENSES.txt`]!).toString()).toMatch(
      /Node\.js is licensed.*SIL OPEN FONT LICENSE.*\nkoffi \d.*\nvue \d/is,
    )
  })

  it('installs silently and registers its file types', async () => {
    expect((await install(releaseOf(brand).installer, `/D=${placeOf(brand)}`)).code).toBe(0)
    expect(await readKey(`${UNINSTALL}\\${brand.appId}`)).toMatchObject({
      DisplayName: productName,
      DisplayVersion: '1.0.0',
      DisplayIcon: `${programOf(brand)},0`,
      Publisher: brand.packageAuthor,
      UninstallString: `"${uninstallerOf(brand)}"`,
    })
    for (const kind of ['project', 'template'] as const) {
      const type = brand.fileAssociationNames[kind]
      const { extension, description } = brand.fileTypes[kind]
      expect(await readKey(`Classes\\.${extension}`)).toEqual({ '@': type })
      const values = await readKey(`Classes\\${type}`)
      expect(values).toMatchObject({
        '@': description,
        'shell\\open\\command': `"${programOf(brand)}" "%1"`,
      })
      const icon = readFileSync(brandFile(brand.icons[`${kind}File`]))
      expect(readFileSync(onDisk(values?.DefaultIcon ?? '')).equals(icon)).toBe(true)
    }
    expect(shortcuts().filter((name) => name.includes(productName))).toHaveLength(2)
    expect(existsSync(onDisk(`${placeOf(brand)}\\app\\portable`))).toBe(false)
  })

  it('starts by a double click, and is updated only when it has ended', async () => {
    const project = `C:\\春 装.${brand.fileTypes.project.extension}`
    writeFileSync(onDisk(project), '{}')
    expect(await call('openFile', [project])).toBeGreaterThan(32)
    expect(await shownError()).toContain('没有找到浏览器')
    expect(existsSync(dataOf(brand))).toBe(true)

    const { installer } = releaseOf(brand, '1.1.0')
    const leftOver = onDisk(`${placeOf(brand)}\\app\\of-the-older-version.js`)
    writeFileSync(leftOver, '')
    const before = readdirSync(onDisk(placeOf(brand)))
    expect((await install(installer, '/WAIT=0')).code).toBe(2)
    expect([readdirSync(onDisk(placeOf(brand))), existsSync(leftOver)]).toEqual([before, true])

    await call('startUpdate', [windowsPath(installer), sha512Of(installer)])
    await eventually(() => isWindowShown(`${productName} 安装`))
    expect(installedVersion(brand)).toMatchObject({ FileVersion: '1.0.0.0' })
    await call('closeBox', [ERROR_BOX])
    // Written when all files are in their place.
    await eventually(
      async () => (await readKey(`${UNINSTALL}\\${brand.appId}`))?.DisplayVersion === '1.1.0',
    )
    expect(installedVersion(brand)).toMatchObject({ FileVersion: '1.1.0.0' })
    // The old version goes last.
    await eventually(() => !existsSync(leftOver))
    expect(readdirSync(onDisk(placeOf(brand)))).toEqual(before)
    // The installer has started it again.
    expect(await shownError()).toContain('没有找到浏览器')
    await closeErrorBox()
  })
})

it('starts an installer that nobody can exchange between its check and its start', async () => {
  const { installer } = releaseOf(norluneBrand)
  const ends = await call('exchangeHeldFile', [windowsPath(installer)])
  expect(ends).toEqual({ write: 'EBUSY', replace: 'EPERM', move: 'EBUSY', remove: 'EBUSY' })
  const otherDigest = sha512Of(releaseOf(brenvikBrand).installer)
  await expect(call('startUpdate', [windowsPath(installer), otherDigest])).rejects.toThrow('校验值')
})

describe('an update leaves a whole version, which starts,', () => {
  const brand = norluneBrand
  const at = (name: string) => onDisk(`${placeOf(brand)}\\${name}`)
  const inode = () => statSync(onDisk(programOf(brand))).ino

  async function expectStart(FileVersion: string) {
    expect(installedVersion(brand)).toMatchObject({ FileVersion })
    const texts = await call('openUntilBox', [programOf(brand), ERROR_BOX])
    expect(texts).toContain('没有找到浏览器')
  }

  it.each([
    { moment: 'its first file is there', isNow: () => existsSync(at('app\\1')), left: '1.1.0.0' },
    { moment: 'the last one is', isNow: () => existsSync(at('app\\1\\1.0.0.0')), left: '1.1.0.0' },
    { moment: 'it has begun to count', isNow: (old: number) => inode() !== old, left: '1.0.0.0' },
  ])('when it is killed as soon as $moment', async ({ isNow, left }) => {
    const old = inode()
    const { code } = await install(releaseOf(brand).installer, '', { killWhen: () => isNow(old) })
    expect(code).toBeNull()
    // On a busy computer the change-over, one step behind its last file, is done before the kill.
    await expectStart(inode() === old ? left : '1.0.0.0')
  })

  it('when a virus scanner does not let go of a new file', async () => {
    const newFile = `${placeOf(brand)}\\app\\2\\${brand.executableName}.exe`
    const [{ code }] = await Promise.all([
      install(releaseOf(brand, '1.1.0').installer),
      call('holdNewFile', [newFile, 15_000]),
    ])
    expect(code).toBe(2)
    await expectStart('1.0.0.0')
  })
})

it('takes no folder that holds another program', async () => {
  const files = () => readdirSync(onDisk(placeOf(brenvikBrand)), { recursive: true })
  const before = files()
  const { code } = await install(releaseOf(norluneBrand).installer, `/D=${placeOf(brenvikBrand)}`)
  expect([code, files()]).toEqual([2, before])
})

it('uninstalls one brand after the other, and leaves what is the user’s', async () => {
  for (const brand of BRANDS) {
    const own = [join(dataOf(brand), 'config.json'), onDisk(`${placeOf(brand)}\\工程\\春装.txt`)]
    for (const path of own) {
      mkdirSync(dirname(path), { recursive: true })
      writeFileSync(path, '{}')
    }
    const keys = [
      `${UNINSTALL}\\${brand.appId}`,
      ...Object.values(brand.fileAssociationNames).map((type) => `Classes\\${type}`),
      ...Object.values(brand.fileTypes).map(({ extension }) => `Classes\\.${extension}`),
    ]
    for (const key of keys) expect(await readKey(key), key).not.toBeNull()
    await wine.run(uninstallerOf(brand), ['/S'])
    // It goes on in a copy of itself, so that it can delete its file.
    await eventually(() => !existsSync(onDisk(uninstallerOf(brand))))
    expect(readdirSync(onDisk(placeOf(brand)))).toEqual(['工程'])
    for (const key of keys) expect(await readKey(key), key).toBeNull()
    expect(own.filter(existsSync)).toEqual(own)
  }
  expect(shortcuts()).toEqual([])
})

function shortcuts(): string[] {
  return ['C:\\ProgramData', 'C:\\users\\Public']
    .flatMap((folder) => readdirSync(onDisk(folder), { recursive: true, encoding: 'utf8' }))
    .filter((name) => name.endsWith('.lnk'))
}

function isWindowShown(title: string): boolean {
  const env = { ...process.env, LC_ALL: 'C.UTF-8' }
  return spawnSync('xdotool', ['search', '--onlyvisible', '--name', title], { env }).status === 0
}
