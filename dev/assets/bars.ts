import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { withPackage } from './fetchPackage.ts'

interface Encoder {
  configure(settings: { sampleRate: number; channels: 1; vbrQuality: number }): void
  encode(samples: readonly Float32Array[]): Uint8Array
  finalize(): Uint8Array
}

/** The sound of a wooden bar that is struck softly. */
export interface Note {
  hertz: number
  start: number
  decay: number
  loudness: number
}

const SAMPLE_RATE = 44_100
// Higher overtones fade faster.
const OVERTONES = [
  { times: 1, share: 1 },
  { times: 2, share: 0.18 },
  { times: 3.93, share: 0.1 },
]
const ATTACK = 0.004

function play({ hertz, start, decay, loudness }: Note, at: number): number {
  const time = at - start
  if (time < 0) return 0
  const tone = OVERTONES.reduce(
    (sum, { times, share }) =>
      sum + share * Math.sin(2 * Math.PI * hertz * times * time) * Math.exp((-time * times) / decay),
    0,
  )
  return tone * loudness * Math.min(1, time / ATTACK)
}

/** Renders the notes into an MP3 file of the given length. */
export function record(notes: readonly Note[], seconds: number): Promise<Buffer> {
  const samples = Float32Array.from({ length: SAMPLE_RATE * seconds }, (_, index) =>
    notes.reduce((sum, note) => sum + play(note, index / SAMPLE_RATE), 0),
  )
  return withPackage('wasm-media-encoders@0.7.0', async (folder) => {
    const { createMp3Encoder }: { createMp3Encoder(): Promise<Encoder> } = await import(
      pathToFileURL(join(folder, 'dist/es/index.mjs')).href
    )
    const encoder = await createMp3Encoder()
    encoder.configure({ sampleRate: SAMPLE_RATE, channels: 1, vbrQuality: 4 })
    return Buffer.concat([encoder.encode([samples]).slice(), encoder.finalize()])
  })
}
