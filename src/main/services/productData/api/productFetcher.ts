export interface ProductResponse {
  readonly status: number
  readonly text: () => Promise<string>
}

/** One GET. It never follows a redirect, and the signal ends it also in the middle of its body. */
export type ProductFetcher = (
  url: string,
  request: { headers: Record<string, string>; signal: AbortSignal },
) => Promise<ProductResponse>

export const plainFetch: ProductFetcher = (url, request) =>
  fetch(url, { ...request, redirect: 'error' })
