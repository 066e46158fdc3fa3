/*
 * Checks which drawing a product gets, and when its own picture gives way to a drawing.
 */
import { expect, test } from 'vitest'
import { getProductImageSrc, getProductThumbnailSvg } from './thumbnails.js'

// The expected kind is passed as a category. "Sembako" with "Kopi Kapal Api" pins the order:
// drinks are tried before groceries, so "kopi" in the name beats the category.
test.each([
  ['', 'Indomie Goreng', 'mie'],
  ['Sembako', 'Kopi Kapal Api', 'minuman'],
  ['Makanan Ringan', 'Keripik', 'snack'],
  ['Peralatan Rumah', 'Sapu', 'bersih'],
  ['Lain-lain', 'Pulpen', ''],
])('the drawing for %s / %s is that of "%s"', (category, name, kind) => {
  expect(getProductThumbnailSvg(category, name)).toBe(getProductThumbnailSvg(kind))
})

test.each([
  ['data:image/png;base64,AA', true],
  [' ', false],
  ['undefined', false],
  ['blob:null/1', false],
])('the picture "%s" is shown: %s', (image, isShown) => {
  expect(getProductImageSrc({ image, category: 'Snack' })).toBe(isShown ? image : getProductThumbnailSvg('snack'))
})
