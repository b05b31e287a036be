/*
 * Checks the steps that turn a logo into printer dots: its size, its greys at that size and the
 * pattern of black dots.
 */
import { expect, test } from 'vitest'
import { ditherForThermalPrinter, greyAt, logoSize } from './logoPicture'

// At 300 wide, the 1:2 picture would be 600 high; held to 200, it ends 100 wide.
test.each([
  [4, 1, 300, '300x75'],
  [2, 1, 576, '400x200'],
  [1, 2, 300, '100x200'],
  [1, 10, 300, '20x200'],
  [4, 1, 40, '50x13'],
  [8, 1, 600, '576x72'],
])('a %d:%d picture asked for at %d prints at %s', (width, height, requested, size) => {
  expect(Object.values(logoSize({ width, height }, requested)).join('x')).toBe(size)
})

const dots = (grey: number[], width: number) =>
  ditherForThermalPrinter(Uint8Array.from(grey), width, grey.length / width)
    .map(isBlack => (isBlack ? '#' : '.'))
    .join('')

test('a grey area is a pattern of dots, dark or light by a hair', () => {
  // The weighted sum of 128 lands just under 128 in floating point, so it counts as dark.
  expect(dots([128], 1)).toBe('#')
  expect(dots([129], 1)).toBe('.')
  expect(dots(Array(16).fill(128), 4)).toBe('#.#..#.##.#..#.#')
  expect(dots([0, 0, 255, 255], 2)).toBe('##..')
})

test('a picture is scaled by its colours alone, transparent ones too', () => {
  const rgba = Uint8Array.from([255, 255, 255, 0, 0, 0, 0, 0, 200, 100, 50, 255, 200, 100, 50, 255])
  const picture = { width: 4, height: 1, rgba }
  expect([...greyAt(picture, 4, 1)]).toEqual([255, 0, 124, 124])
  // White and black average 127.5, rounded to 128.
  expect([...greyAt(picture, 2, 1)]).toEqual([128, 124])
})
