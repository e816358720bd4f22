/** Sizes come from the page's layout, which has none before its first frame. */
export function finiteOr(value: number, fallback: number): number {
  return Number.isFinite(value) ? value : fallback
}
