import { expect, it } from 'vitest'
import { isPreviewPage } from './pageView'

it('knows the preview by its exact address', () => {
  const hashes = ['#/preview', '#preview', '', '#/', '#/preview/', '#/Preview', '#/previews']
  expect(hashes.filter(isPreviewPage)).toEqual(['#/preview', '#preview'])
})
