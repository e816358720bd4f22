/*
 * Pins all five replaced characters, and that an existing reference is escaped again.
 */
import { expect, it } from 'vitest'
import { escapeHtml } from './escapeHtml'

it('leaves no character that markup could be made of', () => {
  expect(escapeHtml(`<b title="1">裤 & '&amp;'</b>`)).toBe(
    '&lt;b title=&quot;1&quot;&gt;裤 &amp; &#39;&amp;amp;&#39;&lt;/b&gt;',
  )
})
