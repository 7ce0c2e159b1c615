/** 5 by 7 dots for each character that a captcha uses. */
const letters: Record<string, string> = {
  A: '01110 10001 10001 11111 10001 10001 10001',
  C: '01110 10001 10000 10000 10000 10001 01110',
  D: '11110 10001 10001 10001 10001 10001 11110',
  E: '11111 10000 10000 11110 10000 10000 11111',
  F: '11111 10000 10000 11110 10000 10000 10000',
  H: '10001 10001 10001 11111 10001 10001 10001',
  J: '00111 00010 00010 00010 00010 10010 01100',
  K: '10001 10010 10100 11000 10100 10010 10001',
  L: '10000 10000 10000 10000 10000 10000 11111',
  M: '10001 11011 10101 10101 10001 10001 10001',
  N: '10001 11001 10101 10011 10001 10001 10001',
  P: '11110 10001 10001 11110 10000 10000 10000',
  R: '11110 10001 10001 11110 10100 10010 10001',
  T: '11111 00100 00100 00100 00100 00100 00100',
  U: '10001 10001 10001 10001 10001 10001 01110',
  V: '10001 10001 10001 10001 10001 01010 00100',
  W: '10001 10001 10001 10101 10101 11011 10001',
  X: '10001 10001 01010 00100 01010 10001 10001',
  Y: '10001 10001 01010 00100 00100 00100 00100',
  3: '11110 00001 00001 01110 00001 00001 11110',
  4: '00010 00110 01010 10010 11111 00010 00010',
  6: '01110 10000 10000 11110 10001 10001 01110',
  7: '11111 00001 00010 00100 01000 01000 01000',
  9: '01110 10001 10001 01111 00001 00001 01110',
}

/**
 * Characters stand 36 pixels apart and are 25 wide. The fourth ends at 14 + 3 * 36 + 25 = 147, so
 * four fit; a fifth would run past the right edge.
 */
const width = 160
const height = 60
const dot = 5
/**
 * By index: background, characters, thin lines.
 */
const colours = [0xf4f6fa, 0x2f4b7c, 0xc2cede]

/** Returns the colour index of each pixel: characters at slightly different heights over thin lines. */
function draw(code: string) {
  const dots = new Uint8Array(width * height)
  // The waves are drawn first, so that the characters cover them.
  for (let x = 0; x < width; x++)
    for (const line of [18, 34, 48]) dots[Math.round(line + 6 * Math.sin(x / 17 + line)) * width + x] = 2
  for (const [place, character] of [...code].entries())
    for (const [row, marks] of (letters[character] ?? '').split(' ').entries())
      for (const [column, mark] of [...marks].entries())
        if (mark === '1')
          for (let y = 0; y < dot; y++) {
            // The first four characters are shifted down by 0, 7, 4 and 1 pixels. The lowest dot
            // thus ends in row 10 + 7 + 34 = 51, inside the picture.
            const start = (10 + ((place * 7) % 10) + row * dot + y) * width + 14 + place * 36 + column * dot
            dots.fill(1, start, start + dot)
          }
  return dots
}

/**
 * GIF stores sizes with the low byte first: 160 becomes [160, 0].
 */
const word = (value: number) => [value & 255, value >> 8]

/** Returns an uncompressed GIF: the code table is cleared before codes need more than one byte. */
export function captchaPicture(code: string) {
  // With 7-bit colours the codes start at 8 bits: 128 clears the table and 129 ends the picture.
  const clear = 128
  const codes: number[] = []
  for (const [place, colour] of draw(code).entries()) {
    // A decoder adds a table entry for each code after the first, from 130 on. After 126 pixels it
    // has reached 254, still below the point where codes grow to nine bits, so one byte per code
    // stays valid.
    if (place % 126 === 0) codes.push(clear)
    codes.push(colour)
  }
  codes.push(clear + 1)
  const blocks: number[] = []
  // Image data comes in blocks of at most 255 bytes, each led by its length.
  for (let start = 0; start < codes.length; start += 255) {
    const block = codes.slice(start, start + 255)
    blocks.push(block.length, ...block)
  }
  // The header announces 128 colours, so the unused entries are filled with black.
  const palette = Array.from({ length: clear }, (_, number) => colours[number] ?? 0)
  return Buffer.from([
    ...Buffer.from('GIF89a'),
    ...word(width),
    ...word(height),
    0b11110110,
    0,
    0,
    ...palette.flatMap((colour) => [colour >> 16, (colour >> 8) & 255, colour & 255]),
    0x2c,
    ...word(0),
    ...word(0),
    ...word(width),
    ...word(height),
    0,
    7,
    ...blocks,
    0,
    0x3b,
  ])
}
