/*
 * Turns the collected facts and the page's summary into the plain text of a diagnostics report.
 * Each section is built as a list of lines, and the lists are joined at the end. Free text from
 * outside, such as names, paths and log messages, passes through `singleLine`, which keeps an
 * entry on its line and hides secrets; new text fields need the same step.
 */
import { appConfig } from '@/config/appConfig'
import { scene } from '@/config/scene'
import type { DiagnosticsSummary } from '@bridge/records'
import { formatTimestamp, type LogEntry } from '../log/logLine'
import type { CloudFacts } from './cloudFacts'
import type { DiagnosticsFacts } from './collectFacts'
import { singleLine } from './redaction'

const { text } = scene.diagnostics

/**
 * Sections bring their own blank line in front, and the empty string at the end gives the text its
 * final line break.
 */
export function buildReport(summary: DiagnosticsSummary, facts: DiagnosticsFacts): string {
  const { printers, logs } = facts
  return [
    text.title,
    line(text.exportedAt, withoutMilliseconds(formatTimestamp(facts.exportedAt))),
    ...section(text.software, [
      line(text.version, singleLine(facts.appVersion)),
      line(text.buildDate, singleLine(facts.buildDate)),
    ]),
    ...section(text.system, [
      line(text.operatingSystem, singleLine(facts.systemName)),
      line(text.internalBuild, singleLine(facts.systemBuild)),
      line(text.architecture, singleLine(facts.architecture)),
      line(text.displayScale, `${facts.scalePercent}%`),
      line(text.screenResolution, `${facts.screenWidth} x ${facts.screenHeight}`),
    ]),
    ...section(text.printers, [
      line(text.selectedPrinter, shown(printers.selected, text.unset)),
      line(text.defaultPrinter, shown(printers.systemDefault)),
      line(text.installedPrinters, listed(printers.installed)),
    ]),
    ...section(text.currentProject, projectLines(summary)),
    ...section(text.cloud, cloudLines(facts.cloud)),
    ...section(
      text.recentLogs(appConfig.diagnosticsLogLimit),
      logs.length > 0 ? logs.flatMap(formatLog) : [text.noLogs],
    ),
    '',
  ].join('\n')
}

function projectLines(summary: DiagnosticsSummary): string[] {
  const { currentTemplate: template } = summary
  return [
    line(text.file, shown(summary.filePath, text.untitled)),
    line(text.rowCount, summary.rowCount),
    line(text.columns, listed(summary.columnNames)),
    line(text.templateCount, summary.templateCount),
    line(
      text.currentTemplate,
      template
        ? `${singleLine(template.name)}（${text.elementCount(template.elementCount)}）`
        : text.none,
    ),
    line(text.paperSize, `${summary.paperWidthMm} x ${summary.paperHeightMm} mm`),
    line(text.quantityColumn, formatColumn(summary.quantityColumn)),
    line(text.barcodeColumn, formatColumn(summary.barcodeColumn)),
  ]
}

/**
 * Absent facts become the word for none or for not recorded, while the counts arrive as numbers
 * and show 0. The recent errors keep their milliseconds, unlike the log lines further down.
 */
function cloudLines(cloud: CloudFacts): string[] {
  const errors = cloud.recentErrors.map(
    ({ timestamp, message }) => `${singleLine(timestamp)} ${singleLine(message)}`,
  )
  return [
    line(text.cloudLoggedIn, cloud.isLoggedIn ? text.yes : text.no),
    line(text.cloudAccount, shown(cloud.accountName)),
    line(text.cloudTeam, shown(cloud.teamName)),
    line(text.cloudRole, cloud.role ? text.cloudRoles[cloud.role] : text.none),
    line(text.cloudLastSyncedAt, shown(cloud.lastSyncedAt)),
    line(text.cloudPendingRecords, cloud.pendingRecords),
    line(text.cloudPermissionPreset, shown(cloud.presetName)),
    line(text.cloudPermissionVersion, cloud.permissionVersion ?? text.notRecorded),
    // Only the service knows them.
    line(text.cloudPermissionExceptions, text.notRecorded),
    line(text.cloudDataScope, cloud.scopeMode ? text.cloudDataScopes[cloud.scopeMode] : text.none),
    line(text.cloudSharedTemplateCount, cloud.sharedTemplateCount),
    line(text.cloudPendingDistributionRecords, cloud.pendingDistributionRecords),
    line(text.cloudRecentErrors, ''),
    ...(errors.length > 0 ? errors : [text.none]).map((error) => `  ${error}`),
  ]
}

/**
 * The detail gets an indented line of its own, and an entry with no detail takes up just one line.
 */
function formatLog({ timestamp, level, message, detail }: LogEntry): string[] {
  const time = withoutMilliseconds(singleLine(timestamp))
  return [
    `${time} [${text.logLevels[level]}] ${singleLine(message)}`,
    ...(detail ? [`  ${line(text.detail, singleLine(detail))}`] : []),
  ]
}

/**
 * Key 'A' with name '款号' gives 'A（款号）'; key 'B' with an empty name gives 'B', without empty
 * brackets.
 */
function formatColumn(column: DiagnosticsSummary['quantityColumn']): string {
  if (!column) return text.unset
  const key = singleLine(column.key)
  return column.name === '' ? key : `${key}（${singleLine(column.name)}）`
}

function section(heading: string, lines: string[]): string[] {
  return ['', `【${heading}】`, ...lines]
}

function line(label: string, value: string | number): string {
  return `${label}：${value}`
}

/**
 * Null and undefined count as absent, but an empty string is a value and leaves the space after
 * the label blank.
 */
function shown(value: string | null | undefined, whenAbsent: string = text.none): string {
  return typeof value === 'string' ? singleLine(value) : whenAbsent
}

/**
 * Empty entries stay in the list, so a nameless column is visible: ['款号', '', '数量'] gives
 * '款号、、数量'.
 */
function listed(values: readonly string[]): string {
  return values.length > 0 ? values.map(singleLine).join('、') : text.none
}

/**
 * Cuts a fraction of exactly three digits at the very end: '07:07:14.769' becomes '07:07:14', and
 * a time without one stays as it is.
 */
function withoutMilliseconds(timestamp: string): string {
  return timestamp.replace(/\.\d{3}$/, '')
}
