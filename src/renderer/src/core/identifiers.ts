export function newId(prefix: 'template' | 'element'): string {
  return `${prefix}_${crypto.randomUUID()}`
}

export function now(): string {
  return new Date().toISOString()
}

/** For document records: what a file would not keep is gone from the copy too. */
export function clone<T>(value: T): T {
  return JSON.parse(JSON.stringify(value))
}
