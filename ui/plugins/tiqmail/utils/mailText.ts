/**
 * Converts between plain text and HTML: stored mails can be either. The patterns run on untrusted text, so none of them
 * may backtrack.
 */
// The name must end there: "<a.smith@example.com>" is an address.
const HTML_TAG = /<\/?(?:p|div|br|span|table|html|body|a|img|ul|ol|li|h[1-6]|strong|em|b|i|pre|code)(?:[\s/>]|$)/i
const ANY_TAG = /<[^<>]+>/g

export const isMailHtmlContent = (text: string): boolean => HTML_TAG.test(text)

export const escapeLine = (line: string): string =>
  line.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')

export const escapeMailPlainText = (text: string): string =>
  escapeLine(text).replaceAll('"', '&quot;').replaceAll("'", '&#39;')

const filled = (parts: string[]): string[] => parts.map((part) => part.trim()).filter(Boolean)

/** Blank lines separate paragraphs; without blank lines, every line becomes a paragraph. */
export function plainTextToHtml(plainText: string): string {
  const text = plainText.replaceAll('\r\n', '\n').trim()
  const paragraphs = filled(text.split(/\n{2,}/))
  return (paragraphs.length > 1 ? paragraphs : filled(text.split('\n')))
    .map((item) => `<p>${escapeMailPlainText(item).replaceAll('\n', '<br/>')}</p>`)
    .join('')
}

export const removeTags = (html: string): string => html.replace(ANY_TAG, '')

export const htmlToPlainText = (html: string): string =>
  removeTags(html.replace(/<br\s*\/?>|<\/p>|<\/div>/gi, '\n'))
    .replaceAll('&nbsp;', ' ')
    .replaceAll('&amp;', '&')
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>')
    .replaceAll('&quot;', '"')
    .replaceAll('&#39;', "'")
    .replace(/\n{3,}/g, '\n\n')
    .trim()

const toPlainText = (content: string): string => (isMailHtmlContent(content) ? htmlToPlainText(content) : content)

/** True for a picture and for a table, even if nothing is written in it. */
export const hasObject = (html: string): boolean => /<(?:img|table)[\s>]/i.test(html)

export const isComposeContentEmpty = (content = ''): boolean => !toPlainText(content).trim() && !hasObject(content)

export const normalizeQuoteSourceContent = (content = ''): string => content.trim() && toPlainText(content)
