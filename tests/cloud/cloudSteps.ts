/*
 * Signs clients in, brings them up to date and builds the requests and print records that the
 * cloud tests send. A sample project is read from disk and packed into texts, and the request
 * builders wrap these together with the project's print settings. Clients are described by the few
 * methods a step calls, so an object with just those methods will do. Failed results become
 * exceptions in valueOf, which signIn uses as well.
 */
import { readFileSync } from 'node:fs'
import { packTaskProject } from '@/core/cloudPackages/packProject'
import { parseProject } from '@/core/document/parseProject'
import type { Project } from '@/core/document/records'
import { now } from '@/core/identifiers'
import type { CloudLoginRequest } from '@bridge/cloud/accountRecords'
import type { CloudApi } from '@bridge/cloud/cloudApi'
import type { CloudResult } from '@bridge/cloud/cloudResult'
import type { CloudState } from '@bridge/cloud/cloudState'
import type {
  DistributionCreateRequest,
  DistributionRevisionRequest,
  PublishRequest,
  TaskPublishRequest,
} from '@bridge/cloud/publishRecords'
import type { PrintRecordInput } from '@contract/index'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { finishedJob } from '@main/services/cloud/testing/sampleRecords'
import type { StandInCloud } from './standIn/standInCloud'

/** Steps for a client in the test's own process and for the `api.cloud` of a page alike. */

export function valueOf<T>(result: CloudResult<T>): T {
  // Ends the test at the step that failed, with its code in the message, so that callers can use
  // the value without a check of their own.
  if (!result.ok) throw new Error(`The cloud answered ${result.code}`)
  return result.value
}

/** With the password that the service expects. Answers the account key, after the first sync. */
export async function signIn(
  client: Pick<CloudApi, 'login' | 'syncNow' | 'getState'>,
  cloud: StandInCloud,
  loginName: string,
  choices: Partial<CloudLoginRequest> = {},
): Promise<string> {
  // The choices are spread last in the login below, so a test can replace the password or
  // "remember" and leave the rest as it is.
  const { password = '' } = cloud.logins.account(loginName)
  const outcome = valueOf(await client.login({ loginName, password, remember: true, ...choices }))
  if (outcome.kind !== 'ok') throw new Error(`${loginName} has to set a password first`)
  await syncFully(client)
  return outcome.accountKey
}

/** The first call may only wait for a run that began before the change it is meant to bring. */
export async function syncFully(
  client: Pick<CloudApi, 'syncNow' | 'getState'>,
): Promise<CloudState> {
  await client.syncNow()
  await client.syncNow()
  return client.getState()
}

/** Every kind of element, bound to its sheet. */
export function sampleProject(name = 'garment-tag'): Project {
  return parseProject(readFileSync(new URL(`../samples/${name}.bvkp`, import.meta.url), 'utf8'))
    .project
}

/**
 * Both the texts and the print settings come from the same project. The settings are copied one
 * level deep, so replacing one of them in a request leaves the project alone.
 */
function packed(project: Project) {
  const { templateFileText, datasetSnapshotText } = packTaskProject(project, {
    appVersion: '1.0.0',
  })
  return {
    content: { templateFileText, datasetSnapshotText, link: null },
    printConfig: { ...project.printConfig },
  }
}

/** For the print point of "brenvik-print". */
export function taskRequest(
  project: Project,
  task: Partial<TaskPublishRequest> = {},
): PublishRequest {
  // Fields given in "task" replace the defaults one by one. With { plannedPieces: 5 } the request
  // plans 5 pieces instead of 12 and keeps the name and the assignment to factoryA.
  const { content, printConfig } = packed(project)
  const assignments = [{ printPointId: MOCK_IDS.factoryA }]
  return {
    ...content,
    task: {
      name: '秋季吊牌',
      qtyMode: 'dataset',
      printConfig,
      plannedPieces: 12,
      assignments,
      ...task,
    },
  }
}

export function distributionRequest(
  project: Project,
  name = '常用吊牌',
): DistributionCreateRequest {
  const { content, printConfig } = packed(project)
  return {
    name,
    source: { kind: 'project', ...content },
    printConfig,
    recipients: [{ printPointId: MOCK_IDS.factoryA }],
  }
}

export function revisionRequest(
  project: Project,
  expectedRevision: number,
): DistributionRevisionRequest {
  // Takes the source from a whole distribution request, so that a revision is packed just as a
  // first publication is. The name and the recipients are left behind.
  const { source, printConfig } = distributionRequest(project)
  return { expectedRevision, source, printConfig }
}

export function printRecord(
  content: { taskId: string } | { distributionId: string },
  pieces = 1,
  revision = 1,
): PrintRecordInput {
  // The finished job comes first, so the times, counts and empty rows given here win over its own.
  const common = {
    ...finishedJob(),
    startedAt: now(),
    finishedAt: now(),
    plannedPieces: pieces,
    submittedPieces: pieces,
    rows: [],
  }
  // The revision sits in a different place for each kind. With a taskId and revision 2 the record
  // gets taskRevision: 2 at the top; with a distributionId the 2 goes into "source", beside the
  // kind.
  return 'taskId' in content
    ? { ...common, ...content, taskRevision: revision }
    : { ...common, source: { kind: 'distribution', ...content, revision } }
}
