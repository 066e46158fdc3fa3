/*
 * Checks in a real DOM that a fragment is rendered as markup while the values put into it stay
 * text, and that other objects are refused.
 */
import { expect, test } from 'vitest'
import { renderSafeHtml, safeHtml } from './safe_html.js'

test('renderSafeHtml puts a fragment, and nothing else, into an element', () => {
  const element = document.createElement('div')
  const name = '<img src=x onerror=alert(1)> "Kopi"'
  renderSafeHtml(element, safeHtml`<b title="${name}">${name}</b>`)
  expect(element.children).toHaveLength(1)
  // The name must come back unchanged from both the attribute and the content, with no `img`
  // element made from it.
  expect(element.querySelector('b')).toMatchObject({ title: name, textContent: name, childElementCount: 0 })

  const before = element.innerHTML
  expect(() => renderSafeHtml(element, { html: '<i></i>' })).toThrow(
    new TypeError('renderSafeHtml hanya menerima objek SafeHtml.'),
  )
  // A refused value must leave the earlier content in place.
  expect(element.innerHTML).toBe(before)
})

test('renderSafeHtml does nothing without an element', () => {
  expect(() => renderSafeHtml(document.querySelector('#missing'), safeHtml`<b></b>`)).not.toThrow()
})
