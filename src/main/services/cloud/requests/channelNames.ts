/*
 * Lists the cloud channels' full names by joining each group's prefix to its short names. The
 * literal types survive the joining, which lets the compiler compare the list with `CloudChannel`
 * in both directions: a channel missing from it turns the declared type into `never`, and a name
 * that is no channel does not fit `CloudChannel[]`.
 */
import type { CloudChannel } from '@bridge/cloud/cloudChannels'

/**
 * The names are inferred as literals; as plain `string` they would tell the compiler nothing about
 * a missing channel.
 */
function channelsOf<Prefix extends string, const Name extends string>(
  prefix: Prefix,
  names: Name[],
) {
  // `cloud:team` and `listUsers` give `cloud:team:listUsers`, in the type as well as in the value.
  return names.map((name) => `${prefix}:${name}` as const)
}

const CHANNELS = [
  ...channelsOf('cloud', [
    'getState',
    'login',
    'changeInitialPassword',
    'changePassword',
    'logout',
    'checkAddAccount',
    'switchIdentity',
    'noteClipboardWrite',
    'syncNow',
    'listTasks',
    'openTask',
    'enqueuePrintRecord',
    'listTemplates',
    'listTemplateVersions',
    'listDatasets',
    'listDatasetVersions',
    'downloadTemplateVersion',
    'downloadDatasetVersion',
    'restoreTemplateVersion',
    'restoreDatasetVersion',
    'publish',
    'revokeTask',
    'getProgress',
    'listPrintRecords',
    'publishTaskFromVersions',
  ]),
  ...channelsOf('cloud:signup', ['sendCode', 'submit']),
  ...channelsOf('cloud:permissions', [
    'listDefinitions',
    'listPresets',
    'getPreset',
    'createPreset',
    'copyPreset',
    'previewPresetUpdate',
    'updatePreset',
    'deletePreset',
    'getUserPermissions',
    'previewUserPermissions',
    'setUserPermissions',
    'batchUserPermissions',
  ]),
  ...channelsOf('cloud:distributions', [
    'list',
    'get',
    'create',
    'publishRevision',
    'rename',
    'setRecipients',
    'setLimits',
    'setStatus',
    'listUsage',
    'getUsageSummary',
    'listPrintPoints',
    'listShared',
    'openShared',
    'readSentSheet',
  ]),
  ...channelsOf('cloud:team', [
    'listUsers',
    'createUser',
    'updateUser',
    'resetPassword',
    'setUserStatus',
    'listDevices',
    'unbindDevice',
    'listPrintPoints',
    'createPrintPoint',
    'updatePrintPoint',
    'deletePrintPoint',
    'listAudit',
  ]),
]

/** Known before the handlers are loaded. The type fails when a channel is left out above. */
export const CLOUD_CHANNELS: CloudChannel extends (typeof CHANNELS)[number]
  ? CloudChannel[]
  : never = CHANNELS
