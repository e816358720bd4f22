/** One entry of `CloudFacts`. */
export interface CloudFact {
  readonly label: string
  readonly lines: readonly string[]
  /** A muted last line. */
  readonly remark?: string
  readonly role?: string
}
