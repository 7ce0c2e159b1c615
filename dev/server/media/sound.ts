/**
 * Renders the notes one after another as sine waves and wraps them in a 16-bit mono WAV. Samples
 * and header share `rate`, so pitch and duration agree.
 */
const rate = 16_000

/** Returns a WAV file with a sequence of soft notes. */
export function sound(notes: number[], secondsEach: number) {
  const each = Math.round(rate * secondsEach)
  const samples = Buffer.alloc(each * notes.length * 2)
  for (const [place, pitch] of notes.entries())
    for (let step = 0; step < each; step++) {
      // Rises over the first 200 samples, 12.5 ms, to avoid a click, then fades to about 2
      // percent.
      const fade = Math.min(1, step / 200) * Math.exp((-4 * step) / each)
      const wave = Math.sin((2 * Math.PI * pitch * step) / rate)
      samples.writeInt16LE(Math.round(9000 * fade * wave), (place * each + step) * 2)
    }
  const head = Buffer.alloc(44)
  head.write('RIFF')
  // Counts everything after the first eight bytes.
  head.writeUInt32LE(36 + samples.length, 4)
  head.write('WAVEfmt ', 8)
  head.writeUInt32LE(16, 16)
  head.writeUInt16LE(1, 20)
  head.writeUInt16LE(1, 22)
  head.writeUInt32LE(rate, 24)
  head.writeUInt32LE(rate * 2, 28)
  head.writeUInt16LE(2, 32)
  head.writeUInt16LE(16, 34)
  head.write('data', 36)
  head.writeUInt32LE(samples.length, 40)
  return Buffer.concat([head, samples])
}
