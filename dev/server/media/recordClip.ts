// Draws the film of the seed conversations: npx tsx dev/server/media/recordClip.ts
import { writeFile } from 'node:fs/promises'
import { chromium } from 'playwright'
import { chromiumOptions } from '../../../test/chromium'

/**
 * Gives 4 * 15 = 60 frames.
 */
const film = { width: 480, height: 270, seconds: 4, rate: 15 }

/** One element of the file's format: its number, its length, its content. */
function element(id: number, ...content: (Uint8Array | number[])[]) {
  const body = Buffer.concat(content.map((part) => Uint8Array.from(part)))
  // The ids already contain their length marker, so their hex digits are written as they are: 0xa3
  // takes one byte, 0x1a45dfa3 four. An id needs an even number of digits.
  const head = Buffer.from(id.toString(16), 'hex')
  const size = Buffer.alloc(8)
  // The length takes eight bytes here, and the bit at position 56 announces that. A body of 3
  // bytes gets 01 00 00 00 00 00 00 03.
  size.writeBigUInt64BE(BigInt(body.length) | (1n << 56n))
  return Buffer.concat([head, size, body])
}
const text = (value: string) => Buffer.from(value)
/**
 * Three bytes, high byte first: 480 becomes [0, 1, 224]. Values from 2 ** 24 on don't fit.
 */
const whole = (value: number) => [value >> 16, (value >> 8) & 255, value & 255]
const real = (value: number) => {
  const bytes = Buffer.alloc(8)
  bytes.writeDoubleBE(value)
  return bytes
}

const browser = await chromium.launch(chromiumOptions)
const page = await browser.newPage()
// The encoder exists on secure pages only.
await page.route('https://film.test/', (route) => route.fulfill({ contentType: 'text/html', body: '' }))
// The loader wraps named functions in a helper that the page doesn't know.
await page.addInitScript('globalThis.__name = (wrapped) => wrapped')
await page.goto('https://film.test/')
/**
 * This function runs inside the page and can't see the names of this script. The film's values go
 * in as an argument, and the frames come back as plain arrays of numbers.
 */
const frames = await page.evaluate(async ({ width, height, seconds, rate }) => {
  const made: number[][] = []
  const encoder = new VideoEncoder({
    output: (chunk) => {
      const bytes = new Uint8Array(chunk.byteLength)
      chunk.copyTo(bytes)
      made.push([...bytes])
    },
    error: (error) => console.error(error),
  })
  encoder.configure({ codec: 'vp8', width, height, bitrate: 120_000 })
  const canvas = new OffscreenCanvas(width, height)
  const brush = canvas.getContext('2d')
  if (!brush) return []
  for (let number = 0; number < seconds * rate; number++) {
    const part = number / (seconds * rate)
    const sky = brush.createLinearGradient(0, 0, 0, height)
    sky.addColorStop(0, `hsl(${220 + part * 30} 50% ${45 - part * 25}%)`)
    sky.addColorStop(1, `hsl(${40 - part * 20} 80% ${80 - part * 30}%)`)
    brush.fillStyle = sky
    brush.fillRect(0, 0, width, height)
    brush.fillStyle = '#fff3d0'
    brush.beginPath()
    // 7 radians is more than a full turn, so the arc closes to a disc.
    brush.arc(width * (0.2 + part * 0.6), height * (0.25 + part * 0.5), 22, 0, 7)
    brush.fill()
    // The hills are painted from back to front, each darker and lower than the one before.
    for (const hill of [0, 1, 2]) {
      brush.fillStyle = `hsl(210 25% ${42 - hill * 12 - part * 12}%)`
      brush.beginPath()
      brush.moveTo(0, height)
      for (let x = 0; x <= width; x += 8)
        brush.lineTo(x, height * (0.62 + hill * 0.11) + 16 * Math.sin(x / (70 - hill * 12) + hill * 2))
      brush.lineTo(width, height)
      brush.fill()
    }
    // Timestamps are in microseconds.
    const frame = new VideoFrame(canvas, { timestamp: (number * 1e6) / rate })
    // The first frame is requested as a key frame, so that decoding can start there.
    encoder.encode(frame, { keyFrame: number === 0 })
    frame.close()
  }
  // The encoder delivers its chunks asynchronously; without this wait the last frames could be
  // missing from `made`.
  await encoder.flush()
  return made
}, film)
await browser.close()

const blocks = frames.map((frame, number) => {
  // Milliseconds from the start of the cluster, stored in two signed bytes, so a single cluster
  // holds under 33 seconds. The last frame, 59, has 3933, which is [15, 93].
  const time = Math.round((number * 1000) / film.rate)
  // 0x81 stands for track 1 in the format's variable-length notation, and 0x80 flags the key
  // frame.
  return element(0xa3, [0x81, time >> 8, time & 255, number === 0 ? 0x80 : 0], frame)
})
const clip = Buffer.concat([
  element(0x1a45dfa3, element(0x4282, text('webm')), element(0x4287, [2]), element(0x4285, [2])),
  element(
    0x18538067,
    element(
      0x1549a966,
      element(0x2ad7b1, whole(1_000_000)),
      element(0x4489, real(film.seconds * 1000)),
      element(0x4d80, text('practice')),
      element(0x5741, text('practice')),
    ),
    element(
      0x1654ae6b,
      element(
        0xae,
        element(0xd7, [1]),
        element(0x73c5, [1]),
        element(0x83, [1]),
        element(0x86, text('V_VP8')),
        element(0xe0, element(0xb0, whole(film.width)), element(0xba, whole(film.height))),
      ),
    ),
    element(0x1f43b675, element(0xe7, [0]), ...blocks),
  ),
])
await writeFile(new URL('./sunset.webm', import.meta.url), clip)
console.log(`${clip.length} bytes`)
