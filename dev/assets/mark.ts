// Draws the application's logo and all icons made from it (ui/assets/logo.svg, resources/): tsx dev/assets/mark.ts
// The logo is a speech bubble with the outline of a Q and a T cut out of it.
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { chromium } from 'playwright'
import { chromiumOptions } from '../../test/chromium.ts'

const BUBBLE = 'M256 112a144 144 0 1 0 74 267.6l44 25a14 14 0 0 0 20.3-16l-18.8-52.3A144 144 0 0 0 256 112z'
const T = 'M196 190h120a17 17 0 0 1 0 34h-43v91a17 17 0 0 1-34 0v-91h-43a17 17 0 0 1 0-34z'

const svg = (inner: string, viewBox = '0 0 512 512') =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${viewBox}">\n${inner}\n</svg>\n`

const tile = (from: number, corner: number) => `  <defs>
    <linearGradient id="mark" x1="0" y1="0" x2="1" y2="1">
      <stop stop-color="#8B5CF6"/>
      <stop offset="1" stop-color="#2563EB"/>
    </linearGradient>
  </defs>
  <rect x="${from}" y="${from}" width="${512 - 2 * from}" height="${512 - 2 * from}" rx="${corner}" fill="url(#mark)"/>`

const cutOut = (fill: string) => `  <path fill="${fill}" fill-rule="evenodd" d="${BUBBLE}${T}"/>`

const scaled = (by: number) =>
  `  <g transform="translate(252 252) scale(${by}) translate(-256 -256)">\n  ${cutOut('#fff')}\n  </g>`

const logo = svg(`${tile(16, 112)}\n${scaled(1.16)}`)
// macOS icons have a margin for their shadow.
const macLogo = svg(`${tile(50, 92)}\n${scaled(1)}`)
// macOS colours it like the rest of the menu bar, so only the shape matters. It has no margin.
const template = svg(cutOut('#000'), '100 100 312 312')

const root = join(import.meta.dirname, '../..')
const resources = join(root, 'resources')
mkdirSync(resources, { recursive: true })
mkdirSync(join(root, 'ui/assets'), { recursive: true })
writeFileSync(join(root, 'ui/assets/logo.svg'), logo)

const browser = await chromium.launch(chromiumOptions)
const page = await browser.newPage()
async function png(picture: string, size: number): Promise<Buffer> {
  await page.setViewportSize({ width: size, height: size })
  await page.setContent(
    `<style>body { margin: 0 } svg { display: block; width: 100vw; height: 100vh }</style>${picture}`,
  )
  return page.screenshot({ omitBackground: true })
}

function ico(pictures: readonly { size: number; data: Buffer }[]): Buffer {
  const head = Buffer.alloc(6 + 16 * pictures.length)
  head.writeUInt16LE(1, 2)
  head.writeUInt16LE(pictures.length, 4)
  let offset = head.length
  for (const [index, { size, data }] of pictures.entries()) {
    const at = 6 + 16 * index
    head.writeUInt8(size % 256, at)
    head.writeUInt8(size % 256, at + 1)
    head.writeUInt16LE(1, at + 4)
    head.writeUInt16LE(32, at + 6)
    head.writeUInt32LE(data.length, at + 8)
    head.writeUInt32LE(offset, at + 12)
    offset += data.length
  }
  return Buffer.concat([head, ...pictures.map(({ data }) => data)])
}

function icns(pictures: readonly { type: string; data: Buffer }[]): Buffer {
  const chunk = (type: string, data: Buffer) => {
    const head = Buffer.alloc(8)
    head.write(type, 'latin1')
    head.writeUInt32BE(8 + data.length, 4)
    return Buffer.concat([head, data])
  }
  return chunk('icns', Buffer.concat(pictures.map(({ type, data }) => chunk(type, data))))
}

const at = async (sizes: readonly number[]) => {
  const pictures: { size: number; data: Buffer }[] = []
  for (const size of sizes) pictures.push({ size, data: await png(logo, size) })
  return ico(pictures)
}

// The types of the images in an .icns file. Double-resolution images have separate types.
const MAC_SIZES = { ic11: 32, ic12: 64, ic07: 128, ic13: 256, ic08: 256, ic14: 512, ic09: 512, ic10: 1024 }
const macPictures: { type: string; data: Buffer }[] = []
for (const [type, size] of Object.entries(MAC_SIZES)) macPictures.push({ type, data: await png(macLogo, size) })

const files = {
  'icon.png': await png(logo, 512),
  'icon.ico': await at([16, 24, 32, 48, 64, 128, 256]),
  'icon.icns': icns(macPictures),
  'tray-icon.png': await png(logo, 32),
  'tray-icon.ico': await at([16, 20, 24, 32, 48]),
  'tray-icon-macos.png': await png(template, 22),
  'tray-icon-macos@2x.png': await png(template, 44),
  'tray-empty.png': await png('', 22),
}
for (const [name, data] of Object.entries(files)) writeFileSync(join(resources, name), data)
await browser.close()
