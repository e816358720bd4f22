/*
 * Builds the groups of functions through which a page prints and exports. Methods that take HTML
 * check it together with the page size before they send anything, so a wrong value ends in the
 * page and not in the main process. They are async, which turns a failed check into a rejected
 * promise instead of a throw at the call. The job functions are spread into the print group, so a
 * caller finds them beside the functions that send the batches.
 */
import type { PageTransport } from '@shell/pageTransport'
import { assertExportDpi, assertString } from '../checks/arguments'
import { assertPageSizeMicrons } from '../checks/pageSize'
import { isPercent } from '../checks/payloads'
import { assertPrintJobReport } from '../checks/printJobReport'
import type { RequestMain } from '../mainProcess'
import type { PageSizeMicrons } from '@/core/printing/pageSize'
import type {
  ExportDpi,
  PrintBatchFacts,
  PrintJobHome,
  PrintJobOutcome,
  PrintJobReport,
} from '../records'
import { separateEvent } from '../subscriptions'

export function createPrintGroup(request: RequestMain) {
  return {
    ...jobs(request),
    // Undefined and null both become an empty object, so the channel gets an options record either
    // way.
    listPrinters: (options?: { withStatus?: boolean } | null) =>
      request('print:listPrinters', options ?? {}),
    async printSilent(
      html: string,
      deviceName: string,
      pageSizeMicrons: PageSizeMicrons,
      facts?: PrintBatchFacts,
    ) {
      assertString(html, 'html')
      assertString(deviceName, 'deviceName')
      assertPageSizeMicrons(pageSizeMicrons)
      return request('print:silent', html, deviceName, pageSizeMicrons, facts)
    },
    /** Takes one repeat count for each label. */
    async printRaster(
      html: string,
      deviceName: string,
      pageSizeMicrons: PageSizeMicrons,
      copies: Iterable<number>,
      facts?: PrintBatchFacts,
    ) {
      assertString(html, 'html')
      assertString(deviceName, 'deviceName')
      assertPageSizeMicrons(pageSizeMicrons)
      // The counts are spread into an array because an iterable such as a generator or a Set would
      // not arrive as a list. It is read once, after the checks: a generator that yields 2 and 1
      // is sent as [2, 1].
      return request('print:raster', html, deviceName, pageSizeMicrons, [...copies], facts)
    },
    async printWithDialog(html: string, pageSizeMicrons: PageSizeMicrons) {
      assertString(html, 'html')
      assertPageSizeMicrons(pageSizeMicrons)
      return request('print:withDialog', html, pageSizeMicrons)
    },
  }
}

/** One job of the program at a time, from its admission to its end. */
function jobs(request: RequestMain) {
  return {
    async beginJob(opening: PrintJobReport) {
      // The opening report is tested here, before the job can ask for admission.
      assertPrintJobReport(opening)
      return request('print:beginJob', opening)
    },
    // From here on the calls hand their arguments straight to the channel and return its promise,
    // so a refusal by the main process reaches the caller as it is.
    withdrawJob: (jobId: string) => request('print:withdrawJob', jobId),
    endJob: (jobId: string, outcome: PrintJobOutcome) => request('print:endJob', jobId, outcome),
    claimJobs: (loadId: string, home: PrintJobHome) => request('print:claimJobs', loadId, home),
    claimedJobs: (jobId: string) => request('print:claimedJobs', jobId),
    rowsInPrint: (loadId: string) => request('print:rowsInPrint', loadId),
    settleJobs: (jobIds: string[]) => request('print:settleJobs', jobIds),
  }
}

export function createExportGroup(request: RequestMain, transport: PageTransport) {
  return {
    onProgress: separateEvent(transport, 'export:onProgress', isPercent),
    async pdf(html: string, pageSizeMicrons: PageSizeMicrons, fileName: string) {
      assertString(html, 'html')
      assertPageSizeMicrons(pageSizeMicrons)
      assertExportFileName(fileName)
      return request('export:pdf', html, pageSizeMicrons, fileName)
    },
    async png(html: string, pageSizeMicrons: PageSizeMicrons, dpi: ExportDpi, fileName: string) {
      assertString(html, 'html')
      assertPageSizeMicrons(pageSizeMicrons)
      assertExportDpi(dpi)
      assertExportFileName(fileName)
      return request('export:png', html, pageSizeMicrons, dpi, fileName)
    },
  }
}

/** A suggested name; the empty one leaves the choice to the dialog. */
function assertExportFileName(value: unknown): void {
  // The type is tested first, since `includes` exists only on the string. A name with a NUL
  // character is refused with the same error.
  if (typeof value !== 'string' || value.includes('\0')) {
    throw new TypeError('参数 fileName 必须是字符串')
  }
}
