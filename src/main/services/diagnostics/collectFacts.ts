/*
 * Collects the facts of a report from the system, the screen, the printers, the log and the
 * cloud's files. The log is read once, and the cloud facts pick their errors from those same
 * entries, so an error older than the log limit appears in neither place. Settings that can't be
 * read count as no chosen printer.
 */
import { arch, platform, release, version } from 'node:os'
import { appConfig } from '@/config/appConfig'
import { scene } from '@/config/scene'
import type { Program } from '../program'
import { collectAppVersion, resolveOsName, systemVersion } from '../startup/systemInfo'
import { collectCloudFacts } from './cloudFacts'

export type DiagnosticsFacts = Awaited<ReturnType<typeof collectFacts>>

type Sources = Pick<Program, 'shell' | 'log' | 'settings' | 'print'>

/**
 * The first match wins, so the order matters: 'Windows 10 PRO for Education' is named after Pro.
 * The word boundaries keep 'Product' from counting as Pro.
 */
const WINDOWS_EDITIONS = [
  { words: /\b(Pro|Professional)\b/i, name: '专业版' },
  { words: /\bHome\b/i, name: '家庭版' },
  { words: /\bEnterprise\b/i, name: '企业版' },
  { words: /\bEducation\b/i, name: '教育版' },
]

export async function collectFacts(sources: Sources, exportedAt: Date) {
  const { shell, log } = sources
  // The third part of the release is the build: '10.0.22631' gives 22631. A missing or non-numeric
  // part gives 0.
  const buildNumber = Number.parseInt(release().split('.')[2] ?? '', 10) || 0
  // The bounds are in scaled units, so they are multiplied back to pixels: 1536 x 864 at 1.25
  // gives 1920 x 1080.
  const { bounds, scaleFactor } = shell.screen.primary()
  const printers = await collectPrinterFacts(sources)
  const logs = log.readRecent(appConfig.diagnosticsLogLimit)
  const { version: appVersion, buildDate } = collectAppVersion(shell.app)
  return {
    exportedAt,
    appVersion,
    buildDate: Number.isNaN(Date.parse(buildDate))
      ? scene.about.buildDateUnknown
      : buildDate.slice(0, 10),
    systemName: resolveSystemName(buildNumber),
    systemBuild: platform() === 'win32' ? String(buildNumber) : release(),
    architecture: arch(),
    scalePercent: Math.round(scaleFactor * 100),
    screenWidth: Math.round(bounds.width * scaleFactor),
    screenHeight: Math.round(bounds.height * scaleFactor),
    printers,
    cloud: await collectCloudFacts(logs, shell.app.dataFolder, shell.secrets),
    logs,
  }
}

export function resolveSystemName(
  buildNumber: number,
  system = { platform: platform(), version: version() },
): string {
  const name = resolveOsName(system.platform, buildNumber, 10)
  if (system.platform === 'darwin') return `${name} ${systemVersion()}`
  if (system.platform !== 'win32') return `${name} ${release()}`
  const edition = WINDOWS_EDITIONS.find(({ words }) => words.test(system.version))
  return edition ? `${name} ${edition.name}` : name
}

async function collectPrinterFacts({ print, settings }: Sources) {
  const printers = await print.listPrinters({ withStatus: true })
  const stored = storedPrinterName(settings)
  // The stored name may be either the system's or the displayed one. A printer that is no longer
  // installed is shown by what was stored.
  const selected = printers.find(({ name, displayName }) => [name, displayName].includes(stored))
  return {
    selected: stored === '' ? null : (selected?.displayName ?? stored),
    systemDefault: printers.find(({ isDefault }) => isDefault)?.displayName ?? null,
    installed: printers.map(({ displayName }) => displayName),
  }
}

/** Settings that cannot be read are one of the reasons to ask for a report. */
function storedPrinterName(settings: Sources['settings']): string {
  try {
    const name = settings.get('preferences.printerName')
    return typeof name === 'string' && name.trim() !== '' ? name : ''
  } catch {
    return ''
  }
}
