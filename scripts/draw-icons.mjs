// Draws the application's icons from app/assets/logo.svg. Run it after changing the logo: npx tsx scripts/draw-icons.mjs
import { readFileSync, writeFileSync } from 'node:fs'
import { chromium } from 'playwright-core'
import { createIconFile } from '../app/src/main/tray/iconFile'

const assets = new URL('../app/assets/', import.meta.url)
const logo = readFileSync(new URL('logo.svg', assets), 'utf8')
const withMargin = logo.replace('0 0 100 100', '-12 -12 124 124')
// The Windows tray only uses this icon's shape, so it has no background tile.
const unplated = logo
  .replace('0 0 100 100', '10 10 80 80')
  .replace(/<rect[^>]*>/, '')
  .replace('#fff', 'url(#ground)')
// macOS tints a template image with the menu bar's colour and only uses its alpha channel.
const template = logo
  .replace('0 0 100 100', '14 12 72 76')
  .replace(/<rect[^>]*>/, '')
  .replace('#fff', '#000')

const browser = await chromium.launch({ executablePath: '/usr/bin/chromium', args: ['--no-sandbox'] })
const page = await browser.newPage()

async function draw(svg, height, width = height) {
  await page.setViewportSize({ width, height })
  await page.setContent(`<style>body { margin: 0 } svg { display: block; width: 100vw; height: 100vh }</style>${svg}`)
  return page.screenshot({ omitBackground: true })
}

async function ico(sizes) {
  const images = []
  for (const size of sizes) images.push({ size, png: await draw(logo, size) })
  return createIconFile(images)
}

/** A macOS icon: PNG files, each preceded by its type and length. */
async function icns(sizeByType) {
  const parts = []
  for (const [type, size] of Object.entries(sizeByType)) {
    const image = await draw(withMargin, size)
    parts.push(chunkHeader(type, image.length), image)
  }
  const content = Buffer.concat(parts)
  return Buffer.concat([chunkHeader('icns', content.length), content])
}

function chunkHeader(type, length) {
  const header = Buffer.from(`${type}0000`)
  header.writeUInt32BE(length + 8, 4)
  return header
}

const files = {
  'system_tray_logo-256-NEWSCALE.ico': await ico([16, 24, 32, 48, 256]),
  'system_tray_logo.ico': await ico([16, 24, 32]),
  'Vudedir_logo.icns': await icns({ ic11: 32, ic12: 64, ic07: 128, ic08: 256, ic09: 512 }),
  'Vudedir_logo.png': await draw(withMargin, 512),
  'appx/Square44x44Logo.targetsize-256_altform-unplated.png': await draw(unplated, 256),
  'appx/Square44x44Logo.png': await draw(logo, 44),
  'appx/Square150x150Logo.png': await draw(withMargin, 150),
  'appx/Wide310x150Logo.png': await draw(withMargin, 150, 310),
  'appx/StoreLogo.png': await draw(logo, 50),
  'system_tray_logo_smallTemplate.png': await draw(template, 18),
  'system_tray_logo_smallTemplate@2x.png': await draw(template, 36),
}
for (const [name, content] of Object.entries(files)) writeFileSync(new URL(name, assets), content)
await browser.close()
