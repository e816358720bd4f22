import type { HttpRequest } from '../desktopShell'

export interface AnswerHead {
  status: number
  headers: [name: string, value: string][]
}

export interface PackedRequest extends Omit<HttpRequest, 'signal' | 'body'> {
  /** Gzip in Base64. */
  packedBody?: string
}

export type PageExchanges = ReturnType<typeof createPageExchanges>

/** Runs in the page, where it knows nothing of what surrounds it here. */
export function createPageExchanges() {
  const cancellers = new Map<number, AbortController>()
  const bodies = new Map<number, ReadableStreamDefaultReader<Uint8Array> | undefined>()

  // oxlint-disable-next-line unicorn/consistent-function-scoping -- outside, the page would not have it
  async function unpack(packed: string): Promise<ArrayBuffer> {
    const { body } = await fetch(`data:;base64,${packed}`)
    return new Response(body?.pipeThrough(new DecompressionStream('gzip'))).arrayBuffer()
  }

  return {
    async begin(id: number, url: string, { packedBody, ...request }: PackedRequest) {
      const canceller = new AbortController()
      cancellers.set(id, canceller)
      const { status, headers, body } = await fetch(url, {
        ...request,
        body: packedBody && (await unpack(packedBody)),
        signal: canceller.signal,
        credentials: 'omit',
        cache: 'no-store',
      })
      if (cancellers.has(id)) bodies.set(id, body?.getReader())
      return { status, headers: [...headers] } satisfies AnswerHead
    },

    /** In Base64; null after the last piece. */
    async nextPiece(id: number) {
      const piece: (Uint8Array & { toBase64?: () => string }) | undefined = (
        await bodies.get(id)?.read()
      )?.value
      if (!piece) return null
      // Browsers before 2025 cannot do it themselves.
      return (
        piece.toBase64?.() ?? btoa(Array.from(piece, (byte) => String.fromCharCode(byte)).join(''))
      )
    },

    async end(id: number) {
      cancellers.get(id)?.abort()
      cancellers.delete(id)
      bodies.delete(id)
    },
  }
}
