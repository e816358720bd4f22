import type {
  CloudApi,
  CloudDistributionsApi,
  CloudPermissionsApi,
  CloudSignupApi,
  CloudTeamApi,
} from './cloudApi'
import type { CloudResult } from './cloudResult'
import type {
  CloudIdentityChange,
  CloudSharedTemplateEvent,
  CloudState,
  CloudTaskEvent,
} from './cloudState'
import type { OpenedSharedTemplate, SentSheetPiece, SharedDesktopMode } from './contentRecords'

type Operation = (...args: never[]) => Promise<unknown>

/** A channel for each operation of the group; its subscriptions become events instead. */
type ChannelsOf<Prefix extends string, Group> = {
  [
    Name in keyof Group & string as Group[Name] extends Operation ? `${Prefix}:${Name}` : never
  ]: Group[Name] extends (...args: infer Args) => Promise<infer Value>
    ? (...args: Args) => Value
    : never
}

export interface CloudRequests
  extends
    ChannelsOf<'cloud', CloudApi>,
    ChannelsOf<'cloud:team', CloudTeamApi>,
    ChannelsOf<'cloud:permissions', CloudPermissionsApi>,
    ChannelsOf<'cloud:distributions', Omit<CloudDistributionsApi, 'openShared'>>,
    ChannelsOf<'cloud:signup', CloudSignupApi> {
  /** Desktop files are the handler's business; no backend knows of them. */
  'cloud:distributions:openShared': (
    distributionId: string,
    revision?: number,
    desktop?: SharedDesktopMode,
  ) => CloudResult<OpenedSharedTemplate>
  /** Cutting an opening's sheet into pieces is the handler's business, too. */
  'cloud:distributions:readSentSheet': (
    distributionId: string,
    revision: number,
    firstRow: number,
  ) => CloudResult<SentSheetPiece>
}

export type CloudChannel = keyof CloudRequests

export interface CloudEvents {
  'cloud:state': CloudState
  'cloud:taskEvent': CloudTaskEvent
  'cloud:sharedEvent': CloudSharedTemplateEvent
  'cloud:identityChanged': CloudIdentityChange
}
