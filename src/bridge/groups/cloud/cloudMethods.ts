/*
 * Declares, as tables of checks, which arguments the cloud requests take. Each function hands its
 * table to `checkedMethods`, which derives the channel from the prefix and the entry's name, so
 * renaming an entry also changes the channel that is asked. The position of a check in its tuple
 * is the position of the argument, and an empty tuple means that nothing the caller passes is sent
 * on.
 */
import {
  assertIdentityTarget,
  assertLoginRequest,
  assertPublishRequest,
  assertRecord,
  assertShortString,
  assertSignupRequest,
} from '@bridge/checks/cloudArguments'
import type {
  CloudAccountApi,
  CloudDistributionsApi,
  CloudLibraryApi,
  CloudPermissionsApi,
  CloudSignupApi,
  CloudTaskApi,
  CloudTeamApi,
} from '@bridge/cloud/cloudApi'
import type { CloudResult } from '@bridge/cloud/cloudResult'
import type { SentSheetPiece, SharedDesktopMode } from '@bridge/cloud/contentRecords'
import type { RequestMain } from '@bridge/mainProcess'
import {
  checkedMethods,
  nonNegative,
  optionalRevision,
  optionalText,
  positive,
  record,
  status,
  text,
  uuid,
} from './checkedMethods'

/**
 * `onSharedEvent` is left out because it is a subscription and not a request, and a table of
 * checks must have an entry for each member of this type. `createCloudGroup` adds it next to these
 * methods.
 */
interface DistributionMethods extends Omit<CloudDistributionsApi, 'onSharedEvent'> {
  openShared(
    distributionId: string,
    revision?: number,
    desktop?: SharedDesktopMode,
  ): ReturnType<CloudDistributionsApi['openShared']>
  readSentSheet(
    distributionId: string,
    revision: number,
    firstRow: number,
  ): Promise<CloudResult<SentSheetPiece>>
}

/**
 * In this module `request` is a check for a body argument; the function that asks the main process
 * is called `main`.
 */
const request = record('request')
const userStatus = status('账号状态无效')
/**
 * `as const` keeps this a tuple of two, so spreading it between an id and a note still gives the
 * four positions that the method type wants. The version to restore must be at least 1, while the
 * expected current version may be 0.
 */
const restore = [positive('versionNo'), nonNegative('expectedCurrentVersionNo')] as const

/**
 * The three APIs share the prefix `cloud`, so their method names must differ from one another:
 * `openTask` asks `cloud:openTask`.
 */
export function cloudMethods(main: RequestMain) {
  return checkedMethods<CloudAccountApi & CloudTaskApi & CloudLibraryApi>(main, 'cloud', {
    checkAddAccount: [(name) => assertShortString(name, 'loginName', 40)],
    login: [assertLoginRequest],
    changeInitialPassword: [text('newPassword')],
    changePassword: [text('oldPassword'), text('newPassword')],
    logout: [],
    switchIdentity: [assertIdentityTarget],
    noteClipboardWrite: [],
    syncNow: [],

    listTasks: [],
    openTask: [text('taskId'), optionalRevision],
    enqueuePrintRecord: [(value) => assertRecord(value, '打印记录格式无效')],
    publish: [(value) => assertPublishRequest(value, '发布参数缺少有效字段')],
    publishTaskFromVersions: [request],
    revokeTask: [text('taskId')],
    getProgress: [text('taskId')],
    listPrintRecords: [text('taskId'), optionalText('cursor')],

    listTemplates: [],
    listTemplateVersions: [text('templateId')],
    downloadTemplateVersion: [text('templateId'), positive('versionNo')],
    restoreTemplateVersion: [text('templateId'), ...restore, optionalText('note')],
    listDatasets: [],
    listDatasetVersions: [text('datasetId')],
    downloadDatasetVersion: [text('datasetId'), positive('versionNo')],
    restoreDatasetVersion: [text('datasetId'), ...restore, optionalText('note')],
  })
}

export function signupMethods(main: RequestMain) {
  return checkedMethods<CloudSignupApi>(main, 'cloud:signup', {
    sendCode: [(phone) => assertShortString(phone, 'phone', 20)],
    submit: [assertSignupRequest],
  })
}

/**
 * `listUsers` may be called without a status: its check stops at undefined and otherwise applies
 * `userStatus`. What counts is whether that throws, as the value a check returns is ignored.
 */
export function teamMethods(main: RequestMain) {
  return checkedMethods<CloudTeamApi>(main, 'cloud:team', {
    listUsers: [(wanted) => wanted === undefined || userStatus(wanted)],
    createUser: [request],
    updateUser: [text('userId'), request],
    resetPassword: [text('userId')],
    setUserStatus: [text('userId'), userStatus],
    listDevices: [optionalText('userId')],
    unbindDevice: [text('userId'), text('deviceId')],
    listPrintPoints: [],
    createPrintPoint: [request],
    updatePrintPoint: [text('printPointId'), request],
    deletePrintPoint: [text('printPointId')],
    listAudit: [optionalText('cursor')],
  })
}

/**
 * Ids must be UUIDs here, and since checks run from left to right, a bad id is reported before a
 * bad body.
 */
export function permissionMethods(main: RequestMain) {
  return checkedMethods<CloudPermissionsApi>(main, 'cloud:permissions', {
    listDefinitions: [],
    listPresets: [],
    getPreset: [uuid('presetId')],
    createPreset: [request],
    copyPreset: [uuid('presetId'), text('name')],
    previewPresetUpdate: [uuid('presetId'), request],
    updatePreset: [uuid('presetId'), request],
    deletePreset: [uuid('presetId')],
    getUserPermissions: [uuid('userId')],
    previewUserPermissions: [uuid('userId'), request],
    setUserPermissions: [uuid('userId'), request],
    batchUserPermissions: [request],
  })
}

/**
 * `openShared` with an id alone is sent as one argument, though its three checks run, so `record`
 * has to let undefined through for `desktop`.
 */
export function distributionMethods(main: RequestMain) {
  const id = uuid('distributionId')
  const query = record('query')
  return checkedMethods<DistributionMethods>(main, 'cloud:distributions', {
    list: [query],
    get: [id],
    create: [request],
    publishRevision: [id, request],
    rename: [id, text('name')],
    setRecipients: [id, record('recipients')],
    setLimits: [id, record('limits')],
    setStatus: [id, status('status 必须是 active 或 disabled'), optionalText('reason')],
    listUsage: [id, query],
    getUsageSummary: [id, query],
    listPrintPoints: [],
    listShared: [],
    openShared: [id, optionalRevision, record('desktop')],
    readSentSheet: [id, positive('revision'), nonNegative('firstRow')],
  })
}
