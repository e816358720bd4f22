/*
 * Walks a parsed document from the project down to templates, elements and print logs, and
 * collects messages in the caller's list. Field rules come from tables; the functions here decide
 * where each table applies and build the path that a message starts with. A part is entered only
 * once it is known to have the shape that is read next, so broken input gives messages rather than
 * exceptions. Elements are passed on to checkElement.
 */
import { checkElement } from './checkElement'
import {
  COLUMN_RULES,
  LABEL_RULES,
  LOG_SEGMENT_RULES,
  LOG_SNAPSHOT_RULES,
  LOG_TEMPLATE_RULES,
  META_RULES,
  PASSWORD_LOCK_RULES,
  PRINT_CONFIG_RULES,
  PRINT_LOG_RULES,
  PROJECT_RULES,
  ROW_RULES,
  SHEET_RULES,
  TEMPLATE_RULES,
} from './documentRules'
import { checkEntries, checkNested, checkObject, forEachEntry, type Rules } from './fieldRules'
import { isRecord, type JsonRecord } from './jsonRecord'
import type { Project } from './records'

/** Appends what is wrong; a document with nothing wrong is a project. */
export function checkProject(data: unknown, messages: string[]): data is Project {
  // The list may already hold messages of the caller's. With 2 at the start the answer is true
  // only if there are still 2 at the end.
  const before = messages.length
  if (checkObject(data, 'project', PROJECT_RULES, messages)) {
    checkMissingParts(data, messages)
    checkNested(data.meta, 'meta', META_RULES, messages)
    checkNested(data.label, 'label', LABEL_RULES, messages)
    // Without an object here there are no columns or rows to walk; a missing sheet is reported by
    // checkMissingParts.
    if (isRecord(data.sheet)) checkSheet(data.sheet, messages)
    forEachEntry(data.templates, 'templates', messages, (template, path) => {
      checkTemplate(template, path, messages)
    })
    checkNested(data.printConfig, 'printConfig', PRINT_CONFIG_RULES, messages)
    forEachEntry(data.printLogs, 'printLogs', messages, (log, path) =>
      checkPrintLog(log, path, messages),
    )
  }
  return messages.length === before
}

/**
 * These messages speak of what will be filled in, yet they count like the others: a document
 * without a sheet is no project for checkProject.
 */
function checkMissingParts({ sheet, templates }: JsonRecord, messages: string[]): void {
  if (sheet === undefined) messages.push('sheet 缺失，补齐时将使用空表格')
  if (templates === undefined) messages.push('templates 缺失，补齐时将使用空白模板')
  // An empty list is reported apart from a missing one, so only one of the two messages can
  // appear.
  if (Array.isArray(templates) && templates.length === 0) {
    messages.push('templates 至少需要一个模板，补齐时将使用空白模板')
  }
}

function checkSheet(sheet: JsonRecord, messages: string[]): void {
  checkObject(sheet, 'sheet', SHEET_RULES, messages)
  forEachEntry(sheet.columns, 'sheet.columns', messages, (column, path) => {
    checkObject(column, path, COLUMN_RULES, messages)
  })
  forEachEntry(sheet.rows, 'sheet.rows', messages, (row, path) => {
    // The cells are read only from a row that passed as an object.
    if (checkObject(row, path, ROW_RULES, messages)) {
      checkEntries(row.cells, `${path}.cells`, 'string', messages)
    }
  })
}

function checkTemplate(template: unknown, path: string, messages: string[]): void {
  // An entry that fails here is left at once, so its elements add no messages of their own.
  if (!checkObject(template, path, TEMPLATE_RULES, messages)) return
  if (!Array.isArray(template.elements)) return
  checkNested(template.passwordLock, `${path}.passwordLock`, PASSWORD_LOCK_RULES, messages)
  checkNested(template.label, `${path}.label`, LABEL_RULES, messages)
  forEachEntry(template.elements, `${path}.elements`, messages, (element, elementPath) => {
    checkElement(element, elementPath, messages)
  })
}

function checkPrintLog(log: unknown, path: string, messages: string[]): void {
  if (!checkObject(log, path, PRINT_LOG_RULES, messages)) return
  checkEntries(log.rowIds, `${path}.rowIds`, 'string', messages)
  checkEntries(log.rowQuantities, `${path}.rowQuantities`, 'number', messages)
  // Takes `log` and `path` from this call, so that the three lists below differ only in key and
  // rules.
  const checkList = (key: string, rules: Rules) =>
    forEachEntry(log[key], `${path}.${key}`, messages, (entry, entryPath) => {
      checkObject(entry, entryPath, rules, messages)
    })
  checkList('rowSnapshots', LOG_SNAPSHOT_RULES)
  checkList('templates', LOG_TEMPLATE_RULES)
  checkList('submissionOrder', LOG_SEGMENT_RULES)
}
