import type * as Wire from '@contract/index'
import type { Cancel } from '../subscriptions'
import type {
  AddAccountCheck,
  CloudLoginRequest,
  IdentitySwitchResult,
  LoginOutcome,
  SignedIn,
} from './accountRecords'
import type { CloudResult } from './cloudResult'
import type {
  CloudIdentityChange,
  CloudSharedTemplateEvent,
  CloudState,
  CloudTaskEvent,
  SwitchTarget,
} from './cloudState'
import type { CachedTaskPackage, OpenedSharedTemplate, SharedTemplateItem } from './contentRecords'
import type {
  DistributionCreateRequest,
  DistributionListQuery,
  DistributionRevisionRequest,
  PublishedDistribution,
  PublishedTask,
  PublishRequest,
  PublishTaskFromVersionsRequest,
} from './publishRecords'

type Answer<T = void> = Promise<CloudResult<T>>
type Subscription<T> = (callback: (event: T) => void) => Cancel

/** What the live client and the demonstration backend both offer. No operation throws. */
export interface CloudApi extends CloudAccountApi, CloudTaskApi, CloudLibraryApi {
  getState(): Promise<CloudState>
  onStateChanged: Subscription<CloudState>
  onTaskEvent: Subscription<CloudTaskEvent>
  onIdentityChanged: Subscription<CloudIdentityChange>
  team: CloudTeamApi
  permissions: CloudPermissionsApi
  distributions: CloudDistributionsApi
  /** Only the live client has it. */
  signup?: CloudSignupApi
}

export interface CloudAccountApi {
  checkAddAccount(loginName: string): Answer<AddAccountCheck>
  login(request: CloudLoginRequest): Answer<LoginOutcome>
  changeInitialPassword(newPassword: string): Answer<SignedIn>
  changePassword(oldPassword: string, newPassword: string): Answer
  logout(): Answer<{ pendingRecords: number }>
  switchIdentity(target: SwitchTarget): Answer<IdentitySwitchResult>
  noteClipboardWrite(): Promise<void>
  /** The outcome shows in the states that follow. */
  syncNow(): Promise<void>
}

export interface CloudTaskApi {
  listTasks(): Answer<Wire.TaskSummary[]>
  openTask(taskId: string, revision?: number): Answer<CachedTaskPackage>
  /** The record is on disk when success is answered. */
  enqueuePrintRecord(record: Wire.PrintRecordInput): Answer
  publish(request: PublishRequest): Answer<PublishedTask>
  publishTaskFromVersions(request: PublishTaskFromVersionsRequest): Answer<PublishedTask>
  revokeTask(taskId: string): Answer
  getProgress(taskId: string): Answer<Wire.TaskProgress>
  listPrintRecords(taskId: string, cursor?: string): Answer<Wire.Page<Wire.PrintRecordView>>
}

type RestoreVersion<Version> = (
  id: string,
  versionNo: number,
  expectedCurrentVersionNo: number,
  note?: string,
) => Answer<Version>

export interface CloudLibraryApi {
  listTemplates(): Answer<Wire.TemplateSummary[]>
  listTemplateVersions(templateId: string): Answer<Wire.TemplateVersionSummary[]>
  listDatasets(): Answer<Wire.DatasetSummary[]>
  listDatasetVersions(datasetId: string): Answer<Wire.DatasetVersionSummary[]>
  downloadTemplateVersion(templateId: string, versionNo: number): Answer<string>
  downloadDatasetVersion(datasetId: string, versionNo: number): Answer<string>
  restoreTemplateVersion: RestoreVersion<Wire.TemplateVersionSummary>
  restoreDatasetVersion: RestoreVersion<Wire.DatasetVersionSummary>
}

export interface CloudTeamApi {
  listUsers(status?: Wire.UserStatus): Answer<Wire.UserSummary[]>
  createUser(request: Wire.CreateUserRequest): Answer<Wire.CreateUserResponse>
  updateUser(userId: string, request: Wire.UpdateUserRequest): Answer<Wire.UserSummary>
  resetPassword(userId: string): Answer<Wire.ResetPasswordResponse>
  setUserStatus(userId: string, status: Wire.UserStatus): Answer<Wire.UserSummary>
  /** Without a member: the computers of whoever is signed in. */
  listDevices(userId?: string): Answer<Wire.Device[]>
  unbindDevice(userId: string, deviceId: string): Answer
  listPrintPoints(): Answer<Wire.PrintPoint[]>
  createPrintPoint(request: Wire.CreatePrintPointRequest): Answer<Wire.PrintPoint>
  updatePrintPoint(
    printPointId: string,
    request: Wire.UpdatePrintPointRequest,
  ): Answer<Wire.PrintPoint>
  deletePrintPoint(printPointId: string): Answer
  listAudit(cursor?: string): Answer<Wire.Page<Wire.AuditEntry>>
}

type PresetUpdate<Outcome> = (
  presetId: string,
  request: Wire.UpdatePermissionPresetRequest,
) => Answer<Outcome>
type PermissionChange = (
  userId: string,
  request: Wire.SetUserPermissionsRequest,
) => Answer<Wire.SetUserPermissionsResponse>

export interface CloudPermissionsApi {
  listDefinitions(): Answer<Wire.PermissionDefinition[]>
  listPresets(): Answer<Wire.PermissionPresetSummary[]>
  getPreset(presetId: string): Answer<Wire.PermissionPresetDetail>
  createPreset(request: Wire.CreatePermissionPresetRequest): Answer<Wire.PermissionPresetSummary>
  copyPreset(presetId: string, name: string): Answer<Wire.PermissionPresetSummary>
  previewPresetUpdate: PresetUpdate<Wire.PermissionPresetImpact>
  updatePreset: PresetUpdate<Wire.PermissionPresetUpdateResponse>
  deletePreset(presetId: string): Answer
  getUserPermissions(userId: string): Answer<Wire.UserPermissionDetail>
  previewUserPermissions: PermissionChange
  setUserPermissions: PermissionChange
  batchUserPermissions(
    request: Wire.BatchUserPermissionsRequest,
  ): Answer<Wire.BatchUserPermissionsResponse>
}

export interface CloudDistributionsApi {
  list(query?: DistributionListQuery): Answer<Wire.Page<Wire.DistributionSummary>>
  get(distributionId: string): Answer<Wire.DistributionDetail>
  create(request: DistributionCreateRequest): Answer<PublishedDistribution>
  publishRevision(
    distributionId: string,
    request: DistributionRevisionRequest,
  ): Answer<PublishedDistribution>
  rename(distributionId: string, name: string): Answer<Wire.DistributionDetail>
  setRecipients(
    distributionId: string,
    recipients: Wire.DistributionRecipientInput[],
  ): Answer<Wire.DistributionDetail>
  setLimits(
    distributionId: string,
    limits: Wire.RecipientLimitsChange[],
  ): Answer<Wire.DistributionDetail>
  setStatus(
    distributionId: string,
    status: Wire.DistributionStatus,
    reason?: string,
  ): Answer<Wire.DistributionDetail>
  listUsage(
    distributionId: string,
    query?: Partial<Wire.ListDistributionUsageQuery>,
  ): Answer<Wire.Page<Wire.DistributionUsageRecord>>
  getUsageSummary(
    distributionId: string,
    query?: Wire.DistributionUsageSummaryQuery,
  ): Answer<Wire.DistributionUsageSummary>
  /** The print points with their printers, for choosing recipients. */
  listPrintPoints(): Answer<Wire.PrintPoint[]>
  listShared(): Answer<SharedTemplateItem[]>
  openShared(distributionId: string, revision?: number): Answer<OpenedSharedTemplate>
  onSharedEvent: Subscription<CloudSharedTemplateEvent>
}

export interface CloudSignupApi {
  sendCode(phone: string): Answer<Wire.SendSmsCodeResponse>
  submit(request: Wire.SignupRequest): Answer<Wire.SignupResponse>
}
