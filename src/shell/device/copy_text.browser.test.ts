/*
 * Checks `copyText` in a real browser along its three ways: the clipboard takes the text, the
 * selection steps in, or both fail. Mocks and page content are cleared after each test.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { copyText } from './copy_text.js'

afterEach(() => {
  vi.restoreAllMocks()
  document.body.replaceChildren()
})

test('writes to the clipboard', async () => {
  const write = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  expect(await copyText('STR-AB12')).toBe(true)
  expect(write).toHaveBeenCalledWith('STR-AB12')
})

test('copies a selection when the clipboard refuses, and gives the focus back', async () => {
  vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new DOMException('', 'NotAllowedError'))
  const input = document.body.appendChild(document.createElement('input'))
  // Browsers tie the copy command to a user's gesture, so the copying starts inside a real click.
  const copied = new Promise((resolve) => input.addEventListener('click', () => resolve(copyText('STR-AB12'))))
  await userEvent.click(input)
  expect(await copied).toBe(true)
  expect(document.activeElement).toBe(input)
  // Pasting shows what really reached the clipboard, which the returned `true` alone doesn't.
  await userEvent.paste()
  expect(input.value).toBe('STR-AB12')
})

test('tells when neither way works', async () => {
  vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new DOMException('', 'NotAllowedError'))
  vi.spyOn(document, 'execCommand').mockReturnValue(false)
  expect(await copyText('STR-AB12')).toBe(false)
  // The helper field must go even when copying failed.
  expect(document.querySelector('textarea')).toBeNull()
})
