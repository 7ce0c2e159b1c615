import { hookTranslate } from '@/locales'
import FACE_DEFINITIONS from './faces.json'

/** Matches the code of a face, such as "[ok]". Texts contain it as "face[ok]"; "face[0]" is a text like any other. */
export const FACE_CODE = String.raw`\[(?:${FACE_DEFINITIONS.map(({ code }) => code.slice(1, -1)).join('|')})\]`

// Not inlined as data URLs: a message may contain hundreds of faces.
const faceModules = import.meta.glob<string>('../assets/faces/*.svg', {
  eager: true,
  query: '?url&no-inline',
  import: 'default',
})

/** By code, in the order of the face panel. */
const FACE_DEFINITION_MAP = new Map(
  FACE_DEFINITIONS.map(({ code, key }, number) => [
    code,
    { key, picture: faceModules[`../assets/faces/${number}.svg`] },
  ]),
)

/** The translated name in square brackets, or the code itself if it has none. */
function getLocalizedFaceText(code: string): string {
  const key = FACE_DEFINITION_MAP.get(code)?.key
  if (!key) return code
  const name = hookTranslate(key)
  return name === key ? code : `[${name}]`
}

export const FaceUtils = {
  alt: [...FACE_DEFINITION_MAP.keys()],
  getLocalizedLabel: getLocalizedFaceText,
  /** The image of a face; undefined for unknown codes. */
  faceOf: (code: string): string | undefined => FACE_DEFINITION_MAP.get(code)?.picture,
}
