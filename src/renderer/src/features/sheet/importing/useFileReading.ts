import { computed, shallowRef } from 'vue'
import type { JobInput, JobOutput } from '@/core/sheetFiles/worker/sheetFileJobs'
import {
  startSheetFileTask,
  ImportParseCancelledError,
} from '@/core/sheetFiles/worker/startSheetFileTask'
import { writeLog } from '@/stores/pageLog'
import { onNextProject } from '@/stores/project/projectLife'
import { describeExcelImportFailure } from '@/utils/errorMessages'
import { importFlowTexts } from './importTexts'

export interface Reading {
  readonly fileName: string
  /** A preview is followed by questions, the whole file by its result. */
  readonly job: ReadingJob
  readonly percent: number
  readonly cancel: () => void
}

type ReadingJob = 'preview' | 'parse'

interface ReadingHost {
  readonly showNotice: (text: string) => void
  readonly showFailure: (text: string) => void
}

const FAILURE_LOG = { preview: '读取导入预览失败', parse: '解析导入文件失败' } as const

/** One file at a time is read in the background, with its progress and a way to end it. */
export function useFileReading({ showNotice, showFailure }: ReadingHost) {
  const reading = shallowRef<Reading | null>(null)
  // The file was meant for the sheet that was open.
  onNextProject(() => reading.value?.cancel())

  /** Null when it was cancelled or failed: the user knows then. */
  async function read<Job extends ReadingJob>(
    job: Job,
    input: JobInput<Job>,
  ): Promise<JobOutput<Job> | null> {
    const { fileName } = input
    const task = startSheetFileTask(job, input, {
      onProgress: (fraction) => showPercent(fraction * 100),
      onWorkerUnavailable: (reason) => writeLog('error', importFlowTexts.workerFallbackLog, reason),
    })
    reading.value = { fileName, job, percent: 0, cancel: task.cancel }
    try {
      return await task.promise
    } catch (error) {
      if (error instanceof ImportParseCancelledError)
        showNotice(importFlowTexts.cancelled(fileName))
      else {
        writeLog('error', FAILURE_LOG[job], error)
        showFailure(describeExcelImportFailure(fileName, error))
      }
      return null
    } finally {
      reading.value = null
    }
  }

  function showPercent(percent: number): void {
    if (reading.value) reading.value = { ...reading.value, percent }
  }

  return { reading: computed(() => reading.value), read }
}
