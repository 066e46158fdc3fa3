/*
 * Checks what the template tag escapes and what it lets through. Texts, lists and look-alike
 * objects are escaped, while fragments made by the functions of the module are printed as they
 * are, so they can be nested without being escaped twice.
 */
import { expect, test } from 'vitest'
import { joinSafeHtml, rawHtml, SafeHtml, safeHtml } from './safe_html.js'

const icon = rawHtml('<i>&amp;</i>')

// Neither an `html` field nor the right prototype makes a fragment: the copy in the last case has
// both and is still escaped.
test.each([
  ['a text', `<b title="x">'&\``, '&lt;b title=&quot;x&quot;&gt;&#39;&amp;&#96;'],
  ['a fragment', icon, '<i>&amp;</i>'],
  ['a list of both, nested', ['<', [icon, ['>']]], '&lt;<i>&amp;</i>&gt;'],
  ['nothing', [null, undefined], ''],
  ['false and 0', [false, 0], 'false0'],
  ['an object shaped like a fragment', { html: '<b>', toString: () => '<b>' }, '&lt;b&gt;'],
  ['a copy of a fragment', Object.assign(Object.create(SafeHtml.prototype), icon), '&lt;i&gt;&amp;amp;&lt;/i&gt;'],
])('safeHtml prints %s', (_, value, expected) => {
  expect(safeHtml`<p>${value}</p>\n`.html).toBe(`<p>${expected}</p>\n`)
})

// In a tagged template the first argument is markup written in the code; a plain call could pass
// data in its place.
test('a list of texts is no template', () => {
  // @ts-expect-error: what data from outside could bring about
  expect(() => safeHtml(['<img>'])).toThrow(new TypeError('safeHtml harus dipanggil sebagai tagged template literal.'))
})

test('only the functions here make fragments', () => {
  // Each call of `Symbol` makes a new value, so the same description doesn't open the constructor.
  expect(() => new SafeHtml('<b>', Symbol('SafeHtml'))).toThrow(
    'SafeHtml hanya dapat dibuat melalui safeHtml`...` atau rawHtml(...).',
  )
})

test('joinSafeHtml escapes a separator that is a text', () => {
  expect(joinSafeHtml([icon, 'a<b'], ' & ').html).toBe('<i>&amp;</i> &amp; a&lt;b')
  expect(joinSafeHtml(['a', 'b'], rawHtml('<br>')).html).toBe('a<br>b')
})
