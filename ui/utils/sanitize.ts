import DOMPurify, { type Config } from 'dompurify'
import { isForeignFile } from '@/config/foreignFile'

/** The one sanitizer of the page. */
export const htmlSanitizer = DOMPurify

/** Addresses that strangers' HTML may name: known schemes, and paths that cannot be read as a scheme. */
export const SAFE_RESOURCE_URI_REGEXP =
  /^(?:(?:https?|mailto|tel|callto|sms|cid|xmpp|matrix|blob|data|file):|[^a-z]|[a-z+.-]+(?:[^a-z+.-:]|$))/i

const ADDRESS_ATTRIBUTES = ['href', 'src']

// Where there is no page, there are no hooks either.
if (htmlSanitizer.isSupported) {
  htmlSanitizer.addHook('uponSanitizeAttribute', (_, attribute) => {
    const { attrName, attrValue } = attribute
    if (ADDRESS_ATTRIBUTES.includes(attrName) && isForeignFile(attrValue)) attribute.keepAttr = false
  })
}

/** Keeps the named elements and attributes only; of any other element its text stays. */
export const createSanitizeOptions = (elements: readonly string[], attributes: readonly string[]): Config => ({
  ALLOWED_TAGS: [...elements],
  ALLOWED_ATTR: [...attributes],
  ALLOW_DATA_ATTR: false,
  ALLOW_ARIA_ATTR: false,
  ALLOWED_URI_REGEXP: SAFE_RESOURCE_URI_REGEXP,
  // The sanitizer tests every value as an address unless told that it is none.
  ADD_URI_SAFE_ATTR: attributes.filter((attribute) => !ADDRESS_ATTRIBUTES.includes(attribute)),
})
