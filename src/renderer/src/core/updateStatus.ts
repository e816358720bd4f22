export type UpdateStatus =
  | { phase: 'idle' }
  | { phase: 'checking' }
  | { phase: 'available'; version: string; releaseNotes: string; canAutoUpdate: boolean }
  | {
      phase: 'downloading'
      version: string
      percent: number
      transferredBytes: number
      totalBytes: number
    }
  | { phase: 'ready'; version: string }
  | { phase: 'failed'; reason: 'CHECK_FAILED' | 'DOWNLOAD_FAILED' }
