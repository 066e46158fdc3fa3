/*
 * Maps the class names that menu icons carry in the page to the drawings the markup kit has for
 * them. The object is checked against IconName yet keeps its literal types, so a misspelt drawing
 * fails to compile while the exact class names stay known to the type system.
 */
import type { IconName } from '../markup/icons.js'

/** The names under which the menu's icons stand in the page, for an embedder's styles, and the kit's drawing of each. */
export const MENU_ICONS = {
  'fi-sr-badge-percent': 'percent',
  'fi-sr-barcode': 'tag',
  'fi-sr-box-alt': 'package',
  'fi-sr-boxes': 'boxes',
  'fi-sr-calculator-money': 'calculator',
  'fi-sr-chart-histogram': 'chart',
  'fi-sr-chart-line-up': 'trend',
  'fi-sr-clipboard-list-check': 'checklist',
  'fi-sr-cloud-back-up': 'cloud',
  'fi-sr-document': 'document',
  'fi-sr-file-spreadsheet': 'spreadsheet',
  'fi-sr-gift': 'gift',
  'fi-sr-hand-holding-usd': 'kasbon',
  'fi-sr-id-badge': 'badge',
  'fi-sr-info-guide': 'info',
  'fi-sr-key': 'key',
  'fi-sr-lock': 'lock',
  'fi-sr-money-bill-wave': 'cash',
  'fi-sr-money-check-edit': 'wallet',
  'fi-sr-print': 'printer',
  'fi-sr-qrcode': 'qr',
  'fi-sr-receipt': 'receipt',
  'fi-sr-refresh': 'package-open',
  'fi-sr-refund-alt': 'return',
  'fi-sr-settings': 'settings',
  'fi-sr-shield-check': 'shield',
  'fi-sr-shop': 'store',
  'fi-sr-trash': 'delete',
  'fi-sr-truck-side': 'truck',
  'fi-sr-user-add': 'user-add',
  'fi-sr-users-alt': 'users',
  'fi-sr-wallet-arrow': 'safe',
} as const satisfies Record<string, IconName>

/**
 * Derived from the keys of the table, so a new icon needs an entry there and no edit here.
 */
export type MenuIconClass = keyof typeof MENU_ICONS
