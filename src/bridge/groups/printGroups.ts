import { assertExportDpi, assertString } from '../checks/arguments'
import { assertPageSizeMicrons } from '../checks/pageSize'
import type { RequestMain } from '../mainProcess'
import type { PageSizeMicrons } from '@/core/printing/pageSize'
import type { ExportDpi } from '../records'

export function createPrintGroup(request: RequestMain) {
  return {
    listPrinters: (options?: { withStatus?: boolean } | null) =>
      request('print:listPrinters', options ?? {}),
    async printSilent(
      html: string,
      deviceName: string,
      pageSizeMicrons: PageSizeMicrons,
      testPage?: boolean,
    ) {
      assertString(html, 'html')
      assertString(deviceName, 'deviceName')
      assertPageSizeMicrons(pageSizeMicrons)
      return request('print:silent', html, deviceName, pageSizeMicrons, testPage)
    },
    /** One repeat count for each label. */
    async printRaster(
      html: string,
      deviceName: string,
      pageSizeMicrons: PageSizeMicrons,
      copies: Iterable<number>,
      testPage?: boolean,
    ) {
      assertString(html, 'html')
      assertString(deviceName, 'deviceName')
      assertPageSizeMicrons(pageSizeMicrons)
      return request('print:raster', html, deviceName, pageSizeMicrons, [...copies], testPage)
    },
    async printWithDialog(html: string, pageSizeMicrons: PageSizeMicrons) {
      assertString(html, 'html')
      assertPageSizeMicrons(pageSizeMicrons)
      return request('print:withDialog', html, pageSizeMicrons)
    },
  }
}

export function createExportGroup(request: RequestMain) {
  return {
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
  if (typeof value !== 'string' || value.includes('\0')) {
    throw new TypeError('参数 fileName 必须是字符串')
  }
}
