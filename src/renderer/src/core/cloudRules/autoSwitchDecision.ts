interface AutoSwitchSituation {
  /** The newest revision is active and on this computer. */
  readonly latestReady: boolean
  readonly failedBefore: boolean
  readonly pendingWork: boolean
  readonly printing: boolean
  readonly previewOpen: boolean
  readonly projectBusy: boolean
  readonly editing: boolean
  readonly dialogOpen: boolean
}

/** Whether an open shared template goes over to its newest revision by itself. */
export function decideSharedAutoSwitch(
  situation: AutoSwitchSituation,
): 'none' | 'pending' | 'wait' | 'switch' {
  if (!situation.latestReady || situation.failedBefore) return 'none'
  if (situation.pendingWork) return 'pending'
  const { printing, previewOpen, projectBusy, editing, dialogOpen } = situation
  return printing || previewOpen || projectBusy || editing || dialogOpen ? 'wait' : 'switch'
}
