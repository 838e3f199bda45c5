/*
 * Checks which image the tray gets on each platform, by decoding the pictures that the real
 * drawing code makes and comparing single pixels. Each test that chooses an image first loads a
 * fresh copy of the module under test for one platform, then sets the theme, then asks for the
 * image. On Windows the answer is the path of an icon file saved in a temporary folder, which is
 * read back and taken apart. On macOS an image with the dot comes back as an object, whose
 * pictures are decoded from memory.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { PNG } from 'pngjs'
import { afterAll, expect, it, vi } from 'vitest'
import { app, type nativeImage, nativeTheme } from '../../../testing/electron'
import { runOn } from '../../../testing/platform'
import { drawWindowsTrayIcon } from '../windowsTrayIcon'

/**
 * Hoisted, because mock factories run before the ordinary statements of a module. The tests change
 * the taskbar's theme on the same object that the code under test calls.
 */
const windows = await vi.hoisted(() => import('../../../testing/testWindowsCalls'))
vi.mock('../utils/windowsCalls', () => windows)

/**
 * Red, green, blue and alpha, as a decoded PNG stores them. This red is the dot's colour at full
 * opacity.
 */
const RED = [255, 59, 48, 255]
const WHITE = [255, 255, 255, 255]
const BLACK = [0, 0, 0, 255]
const folder = mkdtempSync(path.join(tmpdir(), 'tray-image-'))
afterAll(() => rmSync(folder, { recursive: true }))

/** By scale factor. */
function picturesOf(image: unknown) {
  // The test double keeps the pictures that were added to the image, each as a PNG for one scale
  // factor.
  const { representations } = image as ReturnType<typeof nativeImage.createEmpty>
  return new Map(representations.map(({ scaleFactor, buffer }) => [scaleFactor, PNG.sync.read(buffer as Buffer)]))
}

/** The pictures of an `.ico` file, by size. */
function picturesIn(icon: Buffer | null) {
  // The header holds the number of images at byte 4. No icon counts as none, which gives an empty
  // map.
  const count = icon?.readUInt16LE(4) ?? 0
  return new Map(
    Array.from({ length: count }, (_, i) => {
      // A header of 6 bytes precedes entries of 16 bytes, so the second entry starts at byte 22.
      // Within an entry, the length of the PNG is at byte 8 and its offset from the start of the
      // file at byte 12.
      const entry = (icon ?? Buffer.of()).subarray(6 + 16 * i)
      const [length, offset] = [entry.readUInt32LE(8), entry.readUInt32LE(12)]
      return [entry.readUInt8(0), PNG.sync.read((icon ?? Buffer.of()).subarray(offset, offset + length))]
    }),
  )
}
/**
 * Splits a picture into its pixels, row by row, so that the pixel at (x, y) has the index y *
 * width + x. A missing picture gives an empty list, which fails an assertion instead of throwing
 * here.
 */
const pixelsOf = (picture?: PNG) =>
  Array.from({ length: (picture?.data.length ?? 0) / 4 }, (_, i) => [
    ...(picture?.data.subarray(i * 4, i * 4 + 4) ?? []),
  ])

/**
 * The module remembers what it has drawn, even failures, so each call needs a new instance or an
 * earlier test's result would come back. The default application path is the real one, whose
 * assets hold the logo.
 */
async function load(platform: string, appPath = path.resolve(import.meta.dirname, '../../..')) {
  runOn(platform)
  app.getAppPath.mockReturnValue(appPath)
  app.getPath.mockReturnValue(folder)
  vi.resetModules()
  return (await import('./trayImage')).chooseTrayImage
}

function writeLogo(alphaAt: (x: number, y: number) => number) {
  const logo = new PNG({ width: 256, height: 256 })
  // Sets only the alpha. The index runs along the rows: 257 is x 1, y 1.
  for (let i = 0; i < 256 * 256; i++) logo.data[i * 4 + 3] = alphaAt(i % 256, Math.floor(i / 256))
  const file = path.join(folder, 'logo.png')
  writeFileSync(file, PNG.sync.write(logo))
  return file
}

it('crops a wide logo, fits it into the margins and centres it', () => {
  // The bar is 140 by 40 pixels, off centre, on a faint background of alpha 16 that must not count
  // as part of the logo. Scaled by a tenth, it fills 14 by 4 pixels of the smallest icon, which
  // leaves 1 column on either side and 6 rows above and below.
  const logo = writeLogo((x, y) => (x >= 10 && x < 150 && y >= 200 && y < 240 ? 255 : 16))
  const pixels = pixelsOf(picturesIn(drawWindowsTrayIcon(logo)).get(16))
  // A partly transparent pixel becomes a question mark, so a blurred edge fails the comparison
  // too.
  const drawing = pixels.map((pixel) => (pixel[3] === 255 ? '#' : pixel[3] ? '?' : '.')).join('')
  const [blank, bar] = ['.'.repeat(16), `.${'#'.repeat(14)}.`]
  expect(drawing).toBe(blank.repeat(6) + bar.repeat(4) + blank.repeat(6))
  // With nothing but the faint background, there is no logo to draw.
  expect(drawWindowsTrayIcon(writeLogo(() => 16))).toBeNull()
})

it('saves the Windows icon in every size, with the dot only for an update', async () => {
  const choose = await load('win32')
  const files = [choose(false), choose(true)] as string[]
  expect(files).toEqual([path.join(folder, 'tray.ico'), path.join(folder, 'tray-update.ico')])
  const [plain = new Map(), badged = new Map()] = files.map((file) => picturesIn(readFileSync(file)))
  expect([...plain].map(([size, { width }]) => [size, width])).toEqual([16, 20, 24, 28, 32, 40, 48].map((n) => [n, n]))
  expect(pixelsOf(plain.get(16))).not.toContainEqual(RED)
  // Row 12, column 12 of 16, in the lower right, where the dot is.
  expect(pixelsOf(badged.get(16))[12 * 16 + 12]).toEqual(RED)
  // Checks a bar of the wave and the gap beside it: a logo on a tile would be a plain white square.
  const large = pixelsOf(plain.get(32))
  expect(large[16 * 32 + 15]).toEqual(WHITE)
  expect(large[4 * 32 + 8]?.[3]).toBeLessThan(32)
})

// The theme of the applications contradicts the taskbar in the light case, and the taskbar's own
// setting contradicts the contrast theme in both contrast cases. Each case thus fails if the wrong
// source is asked.
it.each([
  { taskbar: 'dark', mark: WHITE },
  { taskbar: 'light', isTaskbarLight: true, shouldUseDarkColors: true, mark: BLACK },
  {
    taskbar: 'dark contrast',
    isTaskbarLight: true,
    inForcedColorsMode: true,
    shouldUseInvertedColorScheme: true,
    mark: WHITE,
  },
  { taskbar: 'light contrast', inForcedColorsMode: true, mark: BLACK },
])('draws the Windows icon for a $taskbar taskbar', async ({ mark, taskbar: _, isTaskbarLight = false, ...theme }) => {
  const choose = await load('win32')
  Object.assign(nativeTheme, theme)
  windows.desktop.isTaskbarLight = isTaskbarLight
  const colours = [false, true].map((hasUpdate) => {
    // Leaves out partly transparent pixels, as those at the rim of the dot can mix its colour with
    // the mark's.
    const pixels = pixelsOf(picturesIn(readFileSync(choose(hasUpdate) as string)).get(32))
    return new Set(pixels.flatMap((pixel) => (pixel[3] === 255 ? [String(pixel)] : [])))
  })
  expect(colours).toEqual([new Set([String(mark)]), new Set([String(mark), String(RED)])])
})

it('tries to save the Windows icon only once', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const choose = await load('win32')
  // Must follow the loading, which sets a folder that exists. The failed save is remembered, so
  // the second call neither writes nor warns again.
  app.getPath.mockReturnValue(path.join(folder, 'missing'))
  expect([choose(false), choose(false)]).toEqual(Array(2).fill(expect.stringMatching(/NEWSCALE\.ico$/)))
  expect(console.warn).toHaveBeenCalledOnce()
})

it('colours the macOS mark for the appearance only while it carries the dot', async () => {
  const choose = await load('darwin')
  expect(choose(false)).toMatch(/Template\.png$/)
  const light = pixelsOf(picturesOf(choose(true)).get(2))
  nativeTheme.shouldUseDarkColors = true
  const dark = pixelsOf(picturesOf(choose(true)).get(2))
  // In the light appearance the mark is black at alpha 217, about 85 percent; in the dark one it
  // is opaque white.
  expect(light).toEqual(expect.arrayContaining([RED, [0, 0, 0, 217]]))
  expect(dark).toEqual(expect.arrayContaining([RED, WHITE]))
  expect(dark).toHaveLength(36 * 36)
})

it.each([
  ['win32', /NEWSCALE\.ico$/],
  ['darwin', /Template\.png$/],
])('falls back to a file on %s when nothing can be drawn', async (platform, file) => {
  // The temporary folder has no assets, so the logo cannot be read. The chosen path is still
  // returned, whether or not a file exists there.
  expect((await load(platform, folder))(true)).toMatch(file)
})
