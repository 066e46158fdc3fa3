/*
 * Renders the app layout and all dialogs once into a real document, then checks the markup as a
 * whole: order and levels, unique ids, known actions, references that resolve, close buttons and
 * field names. The tests only read this shared page, so they do not depend on their order. Most of
 * them collect the offenders and compare with an empty list, so a failure names the elements at
 * fault.
 */
import { expect, test } from 'vitest'
import { joinSafeHtml, renderSafeHtml } from '../../domain/index.js'
import { clickRows } from '../../shell/events/click_rows.js'
import { changeRows, enterRows, inputRows, submitRows } from '../../shell/events/field_rows.js'
import { APP_LAYOUT_SAFE_HTML } from '../app_layout.js'
import { authModalsSafeHtml } from './modals_auth.js'
import { posModalsSafeHtml } from './modals_pos.js'
import { velModalsSafeHtml } from './modals_vel.js'

/** Every dialog in the order of the page, with its level; the hosts of prints and toasts have none. */
const ROOTS = [
  'modal-welcome-onboarding 9999',
  'mockup-about-modal 9999',
  'modal-store-account-info 9998',
  'modal-store-sync-guard 100020',
  'modal-activation-lock 99999',
  'modal-member-management 60',
  'modal-employee-form 9999',
  'modal-first-time-setup 9999',
  'modal-employee-login 9998',
  'modal-supervisor-auth 9999',
  'modal-duplicate-instance 99999',
  'modal-confirm-exit 50',
  'screen-app-exited 99999',
  'printable-receipt-container',
  'toast-container',
  'print-spooler-widget',

  'vel-modal-klerk 60',
  'vel-modal-receipts 60',
  'vel-modal-retur 60',
  'vel-modal-cashdrop 60',
  'vel-modal-expense 60',
  'vel-modal-kasbon 60',
  'vel-modal-lpb 60',
  'vel-modal-products 60',
  'vel-modal-master-data 65',
  'vel-modal-so 60',
  'vel-modal-waste 60',
  'vel-modal-repack 60',
  'vel-modal-staff 60',
  'vel-modal-pin 60',
  'vel-modal-report 60',
  'vel-modal-printer 60',
  'vel-modal-profile 60',
  'vel-profile-receipt-preview 70',
  'vel-modal-qris 60',
  'vel-modal-member 60',
  'vel-modal-member-rules 60',
  'vel-modal-recap 60',
  'vel-modal-backup 60',
  'modal-smart-restore-local 70',
  'modal-restore-cloud 70',
  'vel-modal-discount-tax 60',

  'modal-stock-opname 60',
  'modal-mutations 60',
  'modal-lpb-detail 60',
  'modal-repack 60',
  'modal-checkout 50',
  'modal-receipt 70',
  'modal-printer-help 50',
  'modal-print-label 70',
  'modal-find-product 50',
  'modal-scanner-test 50',
  'modal-parkir 50',
  'modal-receipt-klerk 50',
  'modal-import-products 50',
  'modal-product-form 50',
  'modal-camera-capture 50',
  'modal-pos-camera-scanner 99999',
  'modal-barcode-camera-scanner 90',
  'modal-bluetooth-quick 60',
]

/**
 * Five lists are read from the event tables, so a new row there is accepted at once. The last
 * three are written by hand and need a new entry whenever such an action is added.
 */
const KNOWN_ACTIONS: Readonly<Record<string, readonly string[]>> = {
  'data-pos-action': Object.keys(clickRows),
  'data-pos-input': Object.keys(inputRows),
  'data-pos-change': Object.keys(changeRows),
  'data-pos-submit': Object.keys(submitRows),
  'data-pos-enter': Object.keys(enterRows),
  'data-pos-keydown': ['lpb-product-search'],
  'data-pos-load': ['hide-target'],
  'data-pos-error': ['fallback-thumb'],
}

/**
 * Attributes whose value is an id, or several ids parted by spaces. One that is not listed here
 * goes unchecked.
 */
const REFERENCES = [
  'for',
  'form',
  'list',
  'aria-controls',
  'aria-labelledby',
  'data-modal-id',
  'data-target-id',
  'data-after-close-modal',
  'data-pos-backdrop-close',
]

const root = document.createElement('div')
const frame = document.createElement('div')
renderSafeHtml(frame, APP_LAYOUT_SAFE_HTML)
// The three groups must be joined in the order in which ROOTS lists them.
renderSafeHtml(root, joinSafeHtml([authModalsSafeHtml, velModalsSafeHtml, posModalsSafeHtml]))
document.body.append(frame, root)

/**
 * Taken after both parts are in the document; elements added later would be missing from it.
 */
const elements = [...document.body.querySelectorAll<HTMLElement>('*')]

test('the dialogs stand in their order, at their level, and hidden', () => {
  const roots = [...root.children].filter((child) => child instanceof HTMLElement)
  // An element without a level gives an empty string, and trim removes the space left behind, so
  // "toast-container " becomes "toast-container".
  expect(roots.map(({ id, style }) => `${id} ${style.getPropertyValue('--layer')}`.trim())).toEqual(ROOTS)
  // The toast host is the one root that may start visible.
  expect(roots.filter(({ classList }) => !classList.contains('hidden')).map(({ id }) => id)).toEqual([
    'toast-container',
  ])
})

test('no id stands twice', () => {
  const ids = elements.map(({ id }) => id).filter(Boolean)
  // indexOf finds the first place of an id, so only repeats remain: in a, b, a the last one stands
  // at 2 but is found at 0.
  expect(ids.filter((id, index) => ids.indexOf(id) !== index)).toEqual([])
})

test('every action is known to the event tables', () => {
  // The backdrop attribute is left out because it holds the id of a dialog, which the reference
  // test checks. An attribute name missing from KNOWN_ACTIONS counts as unknown whatever its
  // value.
  const unknown = elements.flatMap((element) =>
    [...element.attributes]
      .filter(({ name }) => name.startsWith('data-pos-') && name !== 'data-pos-backdrop-close')
      .filter(({ name, value }) => !KNOWN_ACTIONS[name]?.includes(value))
      .map(({ name, value }) => `${name}="${value}"`),
  )
  expect(unknown).toEqual([])
})

test('whatever names another element names one that exists', () => {
  // An attribute that is absent adds nothing, but an empty one is reported, since no element
  // answers to an empty id. For "a b" both ids are looked up separately.
  const dangling = REFERENCES.flatMap((name) =>
    elements
      .flatMap((element) => element.getAttribute(name)?.split(' ') ?? [])
      .filter((id) => !document.getElementById(id))
      .map((id) => `${name}="${id}"`),
  )
  expect(dangling).toEqual([])
})

test('a close button closes the dialog it stands in', () => {
  const controls = [...root.querySelectorAll<HTMLElement>('[data-pos-action^="close-"][data-modal-id]')]
  // The search starts at the parent, so a control can't count as its own dialog. A button naming
  // dialog A but standing in dialog B finds no match and is reported.
  const astray = controls.filter(({ dataset, parentElement }) => !parentElement?.closest(`#${dataset.modalId}.overlay`))
  expect(astray.map(({ dataset }) => dataset.modalId)).toEqual([])
})

test('every dialog has a ✕, but for those that have to be answered', () => {
  // Only presence in the header counts, so the hidden ✕ of the store login passes. The label has
  // to begin with "Tutup"; a close button in the footer does not help.
  const without = [...root.querySelectorAll('.overlay')].filter(
    (overlay) => !overlay.querySelector('.sheet-header .icon-btn[aria-label^="Tutup"]'),
  )
  expect(without.map(({ id }) => id)).toEqual(['modal-first-time-setup', 'screen-app-exited'])
})

test('every field can be read out', () => {
  // Fields inside a hidden dialog or section are checked as well; only inputs that are hidden
  // themselves are passed over.
  const fields = [
    ...document.querySelectorAll<HTMLInputElement>('input:not([type="hidden"], .hidden), select, textarea'),
  ]
  // A label element or an aria-label will do; a placeholder alone does not.
  const nameless = fields.filter(({ labels, ariaLabel }) => !labels?.length && !ariaLabel)
  expect(nameless.map(({ id }) => id)).toEqual([])
})
