/*
 * Measures the real layout and the dialogs in a browser at several screen sizes, with the app's
 * stylesheet and font loaded. One page is built up front and shared by the tests, so a test that
 * shows a dialog or changes a text size puts it back afterwards. The helpers at the end return
 * descriptions of what is wrong, and an empty list means that the dialog passes.
 */
import { beforeAll, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { joinSafeHtml, renderSafeHtml, safeHtml } from '../domain/index.js'
import { button } from '../markup/controls.js'
import { item } from '../markup/records.js'
import { byId } from '../shell/page_elements.js'
import { APP_LAYOUT_SAFE_HTML } from './app_layout.js'
import { authModalsSafeHtml } from './templates/modals_auth.js'
import { posModalsSafeHtml } from './templates/modals_pos.js'
import { velModalsSafeHtml } from './templates/modals_vel.js'

/**
 * What Tab is expected to reach. Unchecked radio buttons are left out because Tab stops at the
 * checked one of a group and the arrow keys move between the others.
 */
const CONTROLS = 'a[href], button, input:not([type="hidden"], [type="radio"]:not(:checked)), select, textarea'

beforeAll(async () => {
  const styles = document.createElement('link')
  Object.assign(styles, { rel: 'stylesheet', href: '/src/styles/index.css' })
  // Waits for the stylesheet, since sizes taken without it would mean nothing. A failed load
  // rejects and stops the tests here.
  await new Promise((resolve, reject) => {
    Object.assign(styles, { onload: resolve, onerror: reject })
    document.head.append(styles)
  })
  renderSafeHtml(
    document.body,
    joinSafeHtml([APP_LAYOUT_SAFE_HTML, authModalsSafeHtml, velModalsSafeHtml, posModalsSafeHtml]),
  )
  // The font that stands in while this one loads may be wider.
  await document.fonts.load('1em "Inter Variable"')
})

test.each([
  [1366, 768],
  [1024, 600],
  [768, 1024],
  [320, 640],
])('every dialog fits a screen of %i × %i and can be walked with Tab', async (width, height) => {
  await page.viewport(width, height)
  // Faults are gathered over all dialogs and compared once at the end, so a single run names every
  // dialog that fails.
  const faults: string[] = []
  for (const overlay of document.querySelectorAll<HTMLElement>('.overlay')) {
    overlay.classList.remove('hidden')
    // Jumps entrance animations to their end; a card still moving would be measured in the wrong
    // place.
    for (const card of overlay.children) for (const entrance of card.getAnimations()) entrance.finish()
    // The order matters: the first two checks see the dialog as it opens, while the last one
    // briefly shows its hidden parts.
    const found = [...lastAnswerOutOfReach(overlay), ...skippedByTab(overlay), ...tooWide(overlay)]
    faults.push(...found.map((fault) => `${overlay.id}: ${fault}`))
    overlay.classList.add('hidden')
  }
  expect(faults).toEqual([])
})

test.each(['vel-modal-expense', 'vel-modal-cashdrop', 'vel-modal-retur'])(
  'the form of %s needs no scrolling on a low screen',
  async (id) => {
    await page.viewport(1024, 600)
    const overlay = byId(id)
    overlay.classList.remove('hidden')
    // The height that lies outside the visible part of the form. A body of 500 pixels in a frame
    // of 460 would give 40; the expected [0] also demands that exactly one body is visible.
    const unseen = visible(overlay, '.sheet-body').map(({ scrollHeight, clientHeight }) => scrollHeight - clientHeight)
    overlay.classList.add('hidden')
    expect(unseen).toEqual([0])
  },
)

test('a long name stays on its one line of the header on a phone', async () => {
  await page.viewport(390, 844)
  const line = byId('header-terminal-slot').closest('small')
  // Taken before the long name is added, so that the line is compared with its own height and not
  // with a fixed number.
  const height = line?.offsetHeight
  line?.append(' · Kepala Toko (Warung Kelontong Bu Sri Sejahtera Abadi)')
  expect([line?.offsetHeight, byId('main-header-bar').scrollWidth]).toEqual([height, 390])
})

test.each([
  [320, 1],
  [390, 1.3],
])('a total in the millions stands whole on one line, %i wide and with text × %f', async (width, scale) => {
  await page.viewport(width, 640)
  // Enlarges the text sizes as a user's setting might: with a scale of 1.3 the size m becomes 15 ×
  // 1.3 = 19.5px.
  const sizes = Object.entries({ m: 15, l: 18, xl: 24 }).map(([name, size]) => [`--t-${name}`, `${size * scale}px`])
  for (const [name = '', size = ''] of sizes) document.documentElement.style.setProperty(name, size)
  const button = byId('btn-main-pay-mobile')
  renderSafeHtml(button, safeHtml`<span>Bayar</span><output>Rp 12.358.500</output>`)
  byId('checkout-grand-total').textContent = 'Rp 12.358.500'
  byId('modal-checkout').classList.remove('hidden')
  // Whole means that the total takes up one line and does not stick out of its parent to the left
  // or right.
  const isWhole = (total: Element) => {
    const line = total.getBoundingClientRect()
    const box = total.parentElement?.getBoundingClientRect() ?? line
    // Two lines of text would be taller than 1.6 times the font size. At 20px the limit is 32px,
    // which one line of ordinary spacing stays below.
    const isOneLine = line.height < 1.6 * Number.parseFloat(getComputedStyle(total).fontSize)
    return isOneLine && line.left >= box.left && line.right <= box.right
  }
  const totals = [...document.querySelectorAll('#btn-main-pay-mobile output, #checkout-grand-total')]
  // A busy browser may draw the text a while before it takes the font.
  await expect.poll(() => totals.map(isWhole), { timeout: 30_000 }).toEqual([true, true])
  byId('modal-checkout').classList.add('hidden')
  // The sizes sit on the root element, so they would carry over into the next test if left there.
  for (const [name = ''] of sizes) document.documentElement.style.removeProperty(name)
})

test('an entry with a long number, a sum in the millions and three buttons fits the smallest phone', async () => {
  await page.viewport(320, 640)
  const actions = joinSafeHtml(['Lihat Rincian Item', 'Batalkan', 'Cetak'].map((text) => button(text)))
  const history = byId('lpb-history-container')
  renderSafeHtml(history, item({ title: 'INV-STR-PUCG-K1-20261228-C9571C58', figure: 'Rp 14.269.079', actions }))
  // The history tab is hidden inside a hidden dialog; both must be shown, as an element that is
  // not laid out has a width of zero and would pass unmeasured.
  const [overlay, tab] = [byId('vel-modal-lpb'), byId('lpb-tab-content-history')]
  for (const each of [overlay, tab]) each.classList.remove('hidden')
  expect(history.scrollWidth).toBeLessThanOrEqual(history.clientWidth)
  for (const each of [overlay, tab]) each.classList.add('hidden')
})

/**
 * Looks at the last visible link or button in the footer and asks the browser what lies at its
 * centre. A dialog without such an answer passes.
 */
function lastAnswerOutOfReach(overlay: HTMLElement): string[] {
  const answer = visible(overlay, '.sheet-footer :is(a, button)').at(-1)
  if (!answer) return []
  const { left, top, width, height } = answer.getBoundingClientRect()
  // Gives null for a point outside the screen, and contains(null) is false, so an answer below the
  // edge is reported just like one that is covered.
  const onTop = document.elementFromPoint(left + width / 2, top + height / 2)
  return answer.contains(onTop) ? [] : [`"${answer.textContent.trim()}" is out of reach`]
}

function skippedByTab(overlay: HTMLElement): string[] {
  // Disabled controls take no focus, and selects that are visually hidden are left out on purpose.
  const controls = visible(overlay, CONTROLS).filter((control) => !control.matches(':disabled, select.visually-hidden'))
  const skipped = controls.filter((control) => {
    // Focus is tried for real: a control that refuses it, or takes it with a tabIndex other than
    // 0, is reported.
    control.focus()
    return document.activeElement !== control || control.tabIndex !== 0
  })
  return skipped.map((control) => `Tab skips ${control.outerHTML}`)
}

/** Measured with every tab and every hidden part of the dialog on show. */
function tooWide(overlay: HTMLElement): string[] {
  // Remembers exactly which parts were hidden, so that the same ones are hidden again after
  // measuring.
  const hidden = [...overlay.querySelectorAll('.hidden')]
  for (const part of hidden) part.classList.remove('hidden')
  const wide = visible(overlay, '.sheet, .sheet > *').filter(
    ({ scrollWidth, clientWidth }) => scrollWidth > clientWidth,
  )
  // Must come after the filter, which needs the parts on show while it reads their widths.
  for (const part of hidden) part.classList.add('hidden')
  return wide.map(({ className }) => `${className} scrolls sideways`)
}

/**
 * Leaves out elements that are not rendered, such as those inside a hidden tab.
 */
function visible(overlay: HTMLElement, selector: string): HTMLElement[] {
  return [...overlay.querySelectorAll<HTMLElement>(selector)].filter((element) => element.checkVisibility())
}
