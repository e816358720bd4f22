export type ButtonVariant = 'primary' | 'secondary' | 'danger'

/** Screens choose the look by a class word. Danger wins, so that nobody overlooks it. */
export function buttonVariantOf(className: unknown): ButtonVariant {
  const words = typeof className === 'string' ? className.split(/\s+/) : []
  if (words.some((word) => word === 'danger' || word === 'is-danger')) return 'danger'
  if (words.some((word) => word === 'primary' || word.endsWith('-primary'))) return 'primary'
  return 'secondary'
}
