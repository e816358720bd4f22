const DATE_PATTERN = /^[0-9]{4}-[0-9]{2}-[0-9]{2}$/

/** The form only: whether the calendar has the day shows when a label prints it. */
export function isDateText(value: unknown): value is string {
  return typeof value === 'string' && DATE_PATTERN.test(value)
}
