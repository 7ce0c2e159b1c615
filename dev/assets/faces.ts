// Writes the face images ui/assets/faces/<number>.svg from the Fluent Emoji Flat set: tsx dev/assets/faces.ts
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { withPackage } from './fetchPackage.ts'

// Layers are drawn in this order: [image, SVG transform]. The images are 32 units wide.
type Layer = string | readonly [picture: string, transform: string]

// In the order of the face table, with the names from there.
const FACES: readonly (readonly [name: string, ...layers: Layer[]])[] = [
  ['smile', 'slightly-smiling-face'],
  ['grin', 'beaming-face-with-smiling-eyes'],
  ['laugh', 'grinning-squinting-face'],
  ['cute', 'smiling-face-with-smiling-eyes'],
  ['pitiful', 'pleading-face'],
  [
    'nosePick',
    'face-with-diagonal-mouth',
    ['backhand-index-pointing-up', 'translate(9.8 18.2) rotate(-28) scale(.56)'],
  ],
  ['surprised', 'astonished-face'],
  ['shy', 'flushed-face'],
  ['wink', 'winking-face'],
  ['zip', 'zipper-mouth-face'],
  ['despise', 'unamused-face'],
  ['loveYou', 'smiling-face-with-hearts'],
  ['tear', 'loudly-crying-face'],
  ['snicker', 'face-with-hand-over-mouth'],
  ['kiss', 'face-blowing-a-kiss'],
  ['sick', 'face-with-thermometer'],
  ['overjoyed', 'face-with-tears-of-joy'],
  ['eyeroll', 'face-with-rolling-eyes'],
  ['snortRight', ['unamused-face', 'translate(28 0) scale(-.9 .9)'], ['dashing-away', 'translate(16 16) scale(.5)']],
  ['snortLeft', ['unamused-face', 'translate(4 0) scale(.9)'], ['dashing-away', 'translate(16 16) scale(-.5 .5)']],
  ['hush', 'shushing-face'],
  ['downcast', 'pensive-face'],
  ['aggrieved', 'face-holding-back-tears'],
  ['puke', 'face-vomiting'],
  ['yawn', 'yawning-face'],
  ['hug', 'hugging-face'],
  ['angry', 'pouting-face'],
  ['question', 'red-question-mark'],
  ['drool', 'drooling-face'],
  ['bye', 'waving-hand'],
  ['think', 'thinking-face'],
  ['sweat', 'downcast-face-with-sweat'],
  ['sleepy', 'sleepy-face'],
  ['sleep', 'sleeping-face'],
  ['money', 'money-mouth-face'],
  ['disappointed', 'disappointed-face'],
  ['cool', 'smiling-face-with-sunglasses'],
  ['flirty', 'smiling-face-with-heart-eyes'],
  ['hmph', 'face-with-steam-from-nose'],
  ['clap', 'clapping-hands'],
  ['dizzy', 'face-with-spiral-eyes'],
  ['sad', 'crying-face'],
  ['frustrated', 'tired-face'],
  ['speechless', 'expressionless-face'],
  ['sly', 'smirking-face'],
  ['rant', 'face-with-symbols-on-mouth'],
  ['follow', 'handshake'],
  ['heart', 'red-heart'],
  ['brokenHeart', 'broken-heart'],
  ['pig', 'pig-face'],
  ['panda', 'panda'],
  ['rabbit', 'rabbit-face'],
  ['ok', 'ok-hand'],
  ['victory', 'victory-hand'],
  ['good', 'hundred-points'],
  ['no', 'person-gesturing-no'],
  ['thumbsUp', 'thumbs-up'],
  ['comeOn', 'palm-up-hand'],
  ['weak', 'thumbs-down'],
  ['alpaca', 'llama'],
  ['divineHorse', 'unicorn'],
  ['awkward', 'grimacing-face'],
  ['passingCloud', 'cloud'],
  ['awesome', 'star-struck'],
  ['watch', 'eyes'],
  ['mighty', 'flexed-biceps'],
  ['ultraman', 'person-superhero'],
  ['gift', 'wrapped-gift'],
  ['clock', 'alarm-clock'],
  ['microphone', 'microphone'],
  ['candle', 'candle'],
  ['cake', 'birthday-cake'],
]

await withPackage('@iconify-json/fluent-emoji-flat@1.2.6', (folder) => {
  const { icons }: { icons: Record<string, { body: string }> } = JSON.parse(
    readFileSync(join(folder, 'icons.json'), 'utf8'),
  )
  const draw = (layer: Layer): string => {
    const [picture, transform] = typeof layer === 'string' ? [layer, ''] : layer
    const body = icons[picture]?.body
    if (!body) throw new Error(`The picture set has no "${picture}"`)
    return transform ? `<g transform="${transform}">${body}</g>` : body
  }
  const target = join(import.meta.dirname, '../../ui/assets/faces')
  mkdirSync(target, { recursive: true })
  for (const [number, [, ...layers]] of FACES.entries()) {
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="32" height="32" viewBox="0 0 32 32">${layers.map(draw).join('')}</svg>\n`
    writeFileSync(join(target, `${number}.svg`), svg)
  }
})
