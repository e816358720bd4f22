import { expect, onTestFinished } from 'vitest'
import { openFileName } from '../harness/mainWindow'
import type { StartOptions } from '../harness/startProgram'
import { useProgram } from '../harness/useProgram'
import { signIn } from './cloudSteps'
import { apiOf } from './pageApi'
import { StandInCloud } from './standIn/standInCloud'

/** Starts the stand-in for one test, which fails when the stand-in itself has. */
export async function useCloud(): Promise<StandInCloud> {
  const cloud = await new StandInCloud().start()
  onTestFinished(async () => {
    await cloud.stop()
    expect(cloud.defects).toEqual([])
  })
  return cloud
}

/** The real program on the live client, once its first project is open. */
export async function useLiveProgram(cloud: { url: string }, options: StartOptions = {}) {
  const program = useProgram({ ...options, env: { VELMORA_CLOUD_URL: cloud.url, ...options.env } })
  const page = await program.mainPage()
  await openFileName(page)
  return { program, page, api: apiOf(page) }
}

export type LiveProgram = Awaited<ReturnType<typeof useLiveProgram>>

/** The same, signed in and synced. */
export async function useSignedInProgram(
  cloud: StandInCloud,
  loginName: string,
  options?: StartOptions,
): Promise<LiveProgram> {
  const live = await useLiveProgram(cloud, options)
  await signIn(live.api.cloud, cloud, loginName)
  return live
}
