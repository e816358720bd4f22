import { appConfig } from '@/config/appConfig'

interface PictureCache<Picture> {
  get(key: string): Picture | null | undefined
  set(key: string, picture: Picture): unknown
}

/** The key is all that the picture is drawn from: a new option cannot bring back an old picture. */
export function drawOnce<Options, Picture>(
  cache: PictureCache<NonNullable<Picture>> | undefined,
  options: Options,
  draw: (options: Options) => Picture,
): Picture {
  const key = JSON.stringify(options)
  const known = cache?.get(key)
  if (known) return known
  const picture = draw(options)
  if (picture) cache?.set(key, picture)
  return picture
}

/** Holds the entries used last; a full cache drops the one unused for the longest time. */
export class BarcodeCache<Value> {
  readonly capacity: number
  /** In order of last use, the oldest first. */
  private readonly entries = new Map<string, Value>()
  private hitCount = 0
  private missCount = 0
  private evictionCount = 0

  constructor(capacity: number = appConfig.barcodeCacheLimit) {
    if (!Number.isSafeInteger(capacity) || capacity < 1) {
      throw new RangeError('Barcode cache capacity must be a positive safe integer.')
    }
    this.capacity = capacity
  }

  get size(): number {
    return this.entries.size
  }

  get stats(): { hits: number; misses: number; evictions: number } {
    return { hits: this.hitCount, misses: this.missCount, evictions: this.evictionCount }
  }

  get(key: string): Value | null {
    const value = this.entries.get(key)
    if (value === undefined) {
      this.missCount += 1
      return null
    }
    this.hitCount += 1
    this.entries.delete(key)
    this.entries.set(key, value)
    return value
  }

  set(key: string, value: Value): void {
    this.entries.delete(key)
    this.entries.set(key, value)
    if (this.entries.size <= this.capacity) return
    const [oldest] = this.entries.keys()
    if (oldest === undefined) return
    this.entries.delete(oldest)
    this.evictionCount += 1
  }

  has(key: string): boolean {
    return this.entries.has(key)
  }

  clear(): void {
    this.entries.clear()
  }
}
