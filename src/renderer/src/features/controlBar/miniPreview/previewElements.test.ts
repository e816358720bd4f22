/*
 * Checks that a column-bound field becomes a static placeholder while an element whose type is
 * unknown comes through unchanged, with order kept.
 */
import { expect, it } from 'vitest'
import type { LabelElement } from '@/core/document/records'
import { newElement } from '@/core/templates/newElement'
import { elementsForPlaceholder } from './previewElements'

it('shows where the data will stand beside an element of an unknown kind', () => {
  const field = newElement('field', { x: 0, y: 0 }, {}, [])
  const source = { ...field.source, mode: 'column', columnKey: 'A', columnName: '品名' } as const
  // The cast is needed because 'sticker' is no declared type; it has no source, so reading
  // source.mode would throw.
  const sticker = { id: 's', type: 'sticker', visible: true } as unknown as LabelElement
  expect(elementsForPlaceholder([{ ...field, source }, sticker])).toMatchObject([
    { source: { mode: 'static', value: '〔品名〕' } },
    sticker,
  ])
})
