/*
 * Pins the size of the scanned area and the camera named in the last wish.
 */
import { expect, test } from 'vitest'
import { cameraWishes, type Facing, scanBox } from './scanner_rules.js'

// 85 % of the shorter side, 480, is 408, and 65 % of that is 265. A side of 250 would give 212 x
// 137, so the minimum of 220 x 140 applies.
test.each([
  [640, 480, 408, 265],
  [300, 300, 255, 165],
  [250, 250, 220, 140],
])('a picture of %i × %i is read in %i × %i', (viewWidth, viewHeight, width, height) => {
  expect(scanBox(viewWidth, viewHeight)).toEqual({ width, height })
})

test.each<[Facing, string[], string | null, string | undefined]>([
  ['environment', ['Front', 'Kamera Belakang', 'BACK 2'], null, 'Kamera Belakang'],
  ['environment', ['Front', 'Kamera Belakang', 'BACK 2'], 'Kamera Belakang', 'BACK 2'],
  ['user', ['Front', 'Back'], 'Front', 'Front'],
  ['user', ['USB 1', 'USB 2'], 'USB 1', 'USB 2'],
  ['user', ['USB 1'], 'USB 1', 'USB 1'],
  ['user', [], null, undefined],
])('the last wish for %s among %j, after %s, is %s', (facing, labels, lastId, id) => {
  const wishes = cameraWishes(
    facing,
    labels.map((label) => ({ id: label, label })),
    lastId,
  )
  // Without cameras the list has only two wishes, so both sides are undefined.
  expect(wishes[2]).toEqual(id && { deviceId: { exact: id } })
})
