const twoDigits = (value: number) => String(value).padStart(2, '0')

/** The time of a sync, in local time. Null for one that is missing or no date. */
export function formatTime(time: string | null | undefined): string | null {
  const date = new Date(time ?? NaN)
  if (Number.isNaN(date.getTime())) return null
  const day = `${date.getMonth() + 1}月${date.getDate()}日`
  return `${day} ${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
}
