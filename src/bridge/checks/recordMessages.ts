/** Page and main process apply the same tests, each with its own words. */
export interface RecordMessages {
  readonly notRecord: string
  readonly invalid: string
}
