/*
 * Asks the CUPS server for its printers over HTTP with a single IPP message and maps each
 * printer's attributes to the common description. A failed connection or a timeout rejects, so the
 * caller must handle it.
 */
import { request, type IncomingMessage } from 'node:http'
import { buffer } from 'node:stream/consumers'
import { cupsServer } from './cupsServer'
import type { SystemPrinter } from './describePrinter'
import { ippPrinters, ippRequest, type IppAttributes } from './ippMessage'

const CUPS_GET_PRINTERS = 0x4002
const ANSWER_TIMEOUT_MS = 3000
/** A bit of "printer-type". */
const IS_DEFAULT = 0x20000

/** One request to the spooler: no command has to be started. */
export async function readCupsPrinters(): Promise<SystemPrinter[]> {
  const names = ['name', 'info', 'type', 'state', 'state-reasons'].map((name) => `printer-${name}`)
  const answer = await ask(ippRequest(CUPS_GET_PRINTERS, names))
  return ippPrinters(await buffer(answer)).map(toPrinter)
}

/**
 * Resolves as soon as the headers arrive; the caller still has to read the body.
 */
function ask(question: Buffer): Promise<IncomingMessage> {
  return new Promise((resolve, reject) => {
    const options = {
      ...cupsServer(),
      method: 'POST',
      headers: { 'Content-Type': 'application/ipp' },
      signal: AbortSignal.timeout(ANSWER_TIMEOUT_MS),
    }
    request(options, resolve).on('error', reject).end(question)
  })
}

/**
 * Missing names become empty text and missing states null. Without a type the number is 0, so the
 * printer is not the default; 131076 (0x20004) contains the bit and is.
 */
function toPrinter(attributes: IppAttributes): SystemPrinter {
  const textOf = (name: string) => attributes.get(name)?.join(',') ?? null
  return {
    name: textOf('printer-name') ?? '',
    displayName: textOf('printer-info') ?? '',
    isDefault: (Number(textOf('printer-type')) & IS_DEFAULT) !== 0,
    state: textOf('printer-state'),
    stateReasons: textOf('printer-state-reasons'),
  }
}
