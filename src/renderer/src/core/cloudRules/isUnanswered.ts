const UNANSWERED = ['NETWORK_OFFLINE', 'SERVICE_UNAVAILABLE', 'INTERNAL_ERROR']

/** With these the service may have done its work all the same. */
export function isUnanswered(code: string): boolean {
  return UNANSWERED.includes(code)
}
