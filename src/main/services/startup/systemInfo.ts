/*
 * Gathers facts about the system, the primary screen and the program's own versions as plain
 * records. The release text supplies the numbers for the Windows name and the minimum check, while
 * other systems have a readable version looked up in a system file. Nothing is cached, so each
 * call asks the system again.
 */
import { readFileSync } from 'node:fs'
import { arch, platform, release, version } from 'node:os'
import type { AppVersionInfo, SystemInfo } from '@bridge/records'
import type { DesktopShell, ShellApp } from '@shell/desktopShell'

declare const __BUILD_DATE__: string

/** Windows 10, version 1809: the oldest one whose browser still gets updates. */
const MIN_WINDOWS_BUILD = 17763
/**
 * Windows 11 still reports major version 10, so only the build number tells the two apart.
 */
const FIRST_WINDOWS_11_BUILD = 22000

export function collectSystemInfo(screen: DesktopShell['screen']): SystemInfo {
  const isWindows = platform() === 'win32'
  // "10.0.22631" gives 10, 0 and 22631. A part that does not begin with a number becomes 0 instead
  // of NaN, which would fail every comparison.
  const [major, , build] = release()
    .split('.')
    .map((part) => Number.parseInt(part, 10) || 0)
  const buildNumber = build ?? 0
  const { bounds, scaleFactor } = screen.primary()
  return {
    osName: resolveOsName(platform(), buildNumber, major ?? 0),
    osVersion: isWindows ? release() : systemVersion(),
    osBuild: isWindows ? String(buildNumber) : `kernel ${release()}`,
    arch: arch(),
    screenWidth: bounds.width,
    screenHeight: bounds.height,
    scaleFactor,
    isWindows,
    meetsMinimumOs: !isWindows || buildNumber >= MIN_WINDOWS_BUILD,
  }
}

export function resolveOsName(name: string, buildNumber: number, major: number): string {
  if (name === 'darwin') return 'macOS'
  if (name === 'linux') return 'Linux'
  if (name !== 'win32') return name
  // Build 21999 is still Windows 10, build 22000 is Windows 11.
  if (major === 10) return buildNumber >= FIRST_WINDOWS_11_BUILD ? 'Windows 11' : 'Windows 10'
  return major === 6 ? 'Windows 7/8/8.1' : 'Windows'
}

const VERSION_FILES: Partial<Record<NodeJS.Platform, { path: string; version: RegExp }>> = {
  darwin: {
    path: '/System/Library/CoreServices/SystemVersion.plist',
    version: /<key>ProductVersion<\/key>\s*<string>(.+?)<\/string>/,
  },
  linux: { path: '/etc/os-release', version: /^PRETTY_NAME="?(.+?)"?$/m },
}

/** The version as people know it; the kernel's own text where the system does not tell. */
export function systemVersion(): string {
  const source = VERSION_FILES[platform()]
  if (!source) return version()
  try {
    // PRETTY_NAME="Debian GNU/Linux 12" yields the text without its quotes. A file without the
    // entry falls back to the kernel's text, as an unreadable one does.
    return source.version.exec(readFileSync(source.path, 'utf8'))?.[1] ?? version()
  } catch {
    return version()
  }
}

export function collectAppVersion(app: ShellApp): AppVersionInfo {
  const { shell, engine, script } = app.runtimeVersions
  return {
    version: app.version,
    buildDate: __BUILD_DATE__,
    shellVersion: shell,
    engineVersion: engine,
    runtimeVersion: script,
  }
}
