import { appConfig } from '@/config/appConfig'
import { localFileTexts } from '@/config/localFileTexts'
import { keptPrintLogs } from '../printLogs/keptPrintLogs'
import { checkProject } from './checkProject'
import { defaultPrintConfig } from './defaultPrintConfig'
import { fillLabel } from './fillLabel'
import { fillSheet } from './fillSheet'
import { DEFAULT_TEMPLATE_ID, defaultTemplate, fillTemplates } from './fillTemplates'
import { isRecord, type JsonRecord } from './jsonRecord'
import { mergeDefaults, roundStored } from './recordFill'
import {
  CURRENT_VERSION,
  LABEL_DEFAULTS,
  UNKNOWN_TIME,
  type Project,
  type SharedLink,
} from './records'
import { repairNotes } from './repairNotes'
import { ProjectValidationError } from './validateProject'

const META_DEFAULTS = {
  name: '未命名工程',
  createdAt: UNKNOWN_TIME,
  updatedAt: UNKNOWN_TIME,
  appVersion: '1.0.0',
}

/**
 * Makes any parsed document a complete project: adds what is missing, repairs what it can, appends
 * a note for each repair that the user must hear about, and throws for the rest.
 */
export function fillDefaults(data: unknown, notes: string[] = []): Project {
  if (!isRecord(data)) throw new ProjectValidationError(['project 必须是对象'])

  const label = fillLabel(mergeDefaults(data.label, LABEL_DEFAULTS))
  const sheet = fillSheet(data.sheet, notes)
  const templates = fillTemplates(data.templates, { label, printConfig: data.printConfig }, notes)
  // Missing fields join the document in this order.
  const filled: JsonRecord = {
    ...mergeDefaults(data, { version: CURRENT_VERSION }),
    meta: mergeDefaults(data.meta, META_DEFAULTS),
    label,
    sheet,
    templates,
    activeTemplateId: usableTemplateId(data.activeTemplateId, templates, notes),
    printConfig: mergeDefaults(data.printConfig, printConfigDefaults(sheet)),
    printLogs: newestLogs(data.printLogs),
  }

  const errors: string[] = []
  if (!checkProject(filled, errors)) throw new ProjectValidationError([...notes, ...errors])
  return { ...filled, printLogs: keptPrintLogs(filled.printLogs) }
}

/** Of a foreign file with millions of records only those that stay are checked. */
function newestLogs(logs: unknown): unknown {
  if (logs === undefined) return []
  return Array.isArray(logs) ? logs.slice(-appConfig.printLogLimit) : logs
}

function usableTemplateId(requested: unknown, templates: unknown, notes: string[]): unknown {
  const ids = (Array.isArray(templates) ? templates : [])
    .filter(isRecord)
    .map((template) => template.id)
  if (typeof requested === 'string' && requested.trim() !== '' && ids.includes(requested)) {
    return requested
  }
  notes.push(repairNotes.activeTemplateInvalid)
  return typeof ids[0] === 'string' ? ids[0] : DEFAULT_TEMPLATE_ID
}

function printConfigDefaults(sheet: unknown): object {
  const rowCount = isRecord(sheet) && Array.isArray(sheet.rows) ? sheet.rows.length : 0
  return defaultPrintConfig(rowCount)
}

export function createEmptyProject(
  labelWidth: number = appConfig.labelSize.defaultWidthMm,
  labelHeight: number = appConfig.labelSize.defaultHeightMm,
): Project {
  const now = new Date().toISOString()
  return fillDefaults({
    meta: { ...META_DEFAULTS, createdAt: now, updatedAt: now },
    label: { width: roundStored(labelWidth), height: roundStored(labelHeight) },
    templates: [defaultTemplate(now)],
    sheet: { name: 'Sheet1', columns: [], rows: [], frozenHeader: true },
  })
}

/**
 * What stands in a file that only points to a shared template. A version that does not know shared
 * links opens it as a label that tells the user to upgrade.
 */
export function createSharedLinkProject(link: SharedLink): Project {
  const project = createEmptyProject(104, 45)
  const name = localFileTexts.shortcutName
  const hint = {
    id: 'shortcut_hint',
    type: 'text',
    x: 2,
    y: 3,
    width: 100,
    height: 10,
    source: { mode: 'static', value: localFileTexts.upgradeHint },
  }
  return fillDefaults({
    ...project,
    meta: { ...project.meta, name },
    sharedLink: link,
    templates: project.templates.map((template) => ({ ...template, name, elements: [hint] })),
  })
}
