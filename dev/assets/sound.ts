// Makes the sound of a new message, ui/public/static/Message.mp3: tsx dev/assets/sound.ts
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { withPackage } from './fetchPackage.ts'

interface Encoder {
  configure(settings: { sampleRate: number; channels: 1; vbrQuality: number }): void
  encode(samples: readonly Float32Array[]): Uint8Array
  finalize(): Uint8Array
}

const SAMPLE_RATE = 44_100
const SECONDS = 0.75

// A fourth upwards, each note struck softly like a wooden bar; the second rings on.
const NOTES = [
  { hertz: 783.99, start: 0, decay: 0.09, loudness: 0.24 },
  { hertz: 1046.5, start: 0.11, decay: 0.16, loudness: 0.3 },
]
// The overtones of a bar die away faster the higher they lie.
const OVERTONES = [
  { times: 1, share: 1 },
  { times: 2, share: 0.18 },
  { times: 3.93, share: 0.1 },
]
const ATTACK = 0.004

function play({ hertz, start, decay, loudness }: (typeof NOTES)[number], at: number): number {
  const time = at - start
  if (time < 0) return 0
  const tone = OVERTONES.reduce(
    (sum, { times, share }) =>
      sum + share * Math.sin(2 * Math.PI * hertz * times * time) * Math.exp((-time * times) / decay),
    0,
  )
  return tone * loudness * Math.min(1, time / ATTACK)
}

const samples = Float32Array.from({ length: SAMPLE_RATE * SECONDS }, (_, index) =>
  NOTES.reduce((sum, note) => sum + play(note, index / SAMPLE_RATE), 0),
)

await withPackage('wasm-media-encoders@0.7.0', async (folder) => {
  const { createMp3Encoder }: { createMp3Encoder(): Promise<Encoder> } = await import(
    pathToFileURL(join(folder, 'dist/es/index.mjs')).href
  )
  const encoder = await createMp3Encoder()
  encoder.configure({ sampleRate: SAMPLE_RATE, channels: 1, vbrQuality: 4 })
  const target = join(import.meta.dirname, '../../ui/public/static')
  mkdirSync(target, { recursive: true })
  writeFileSync(join(target, 'Message.mp3'), Buffer.concat([encoder.encode([samples]).slice(), encoder.finalize()]))
})
