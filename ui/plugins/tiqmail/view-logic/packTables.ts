import { htmlSanitizer } from '@/utils/sanitize'
import { hasColumns } from '@/utils/splitHtml'
import { MAIL_ELEMENTS } from '../utils/mailElements'
import { MailTable } from './MailTable'

/**
 * Replaces each table by a `template` with the value of a `MailTable`. Quill would convert the cells to lines of text, and
 * doesn't look into a template.
 */
export function packTables(page: Document): void {
  // Only a template made here may become a `MailTable`, which takes its HTML as it is. Quill also finds the name next to
  // characters that don't separate classes in CSS.
  for (const other of page.querySelectorAll(`[class*="${MailTable.className}"]`)) other.removeAttribute('class')
  applyStyleSheets(page)
  for (const table of page.querySelectorAll('table')) {
    // Without columns it is a list of lines, or the frame of a page. Inner tables have left the page with the outer one.
    if (!table.isConnected || !hasColumns(table)) continue
    const box = page.createElement('template')
    box.className = MailTable.className
    box.innerHTML = cleanTable(table)
    box.content.firstElementChild?.setAttribute('contenteditable', 'true')
    table.replaceWith(box)
  }
}

const isBold = ({ fontWeight }: CSSStyleDeclaration): boolean => fontWeight === 'bold' || Number(fontWeight) > 500

/** Spreadsheets describe bold and aligned cells in a style sheet. */
function applyStyleSheets(page: Document): void {
  for (const { textContent } of page.querySelectorAll('style')) {
    const sheet = new CSSStyleSheet()
    sheet.replaceSync(textContent)
    for (const rule of sheet.cssRules) {
      if (!(rule instanceof CSSStyleRule) || !(rule.style.textAlign || isBold(rule.style))) continue
      for (const { style } of page.querySelectorAll<HTMLElement>(`:is(td, th):is(${rule.selectorText})`)) {
        style.textAlign ||= rule.style.textAlign
        if (isBold(rule.style)) style.fontWeight ||= 'bold'
      }
    }
  }
}

/** The classes of the editor for colours and alignment. */
const FORMAT_CLASS = /(?<!\S)ql-(?:align|bg|color)-\S+/g

/** Readers see no styles: keeps bold text and alignment in other ways. Other classes could have a style in the client. */
function cleanTable(table: HTMLTableElement): string {
  for (const element of table.querySelectorAll<HTMLElement>(':is(td, th)[style], :is(td, th) [style]')) {
    // Browsers copy "start" and "-webkit-center".
    const [align] = /left|right|center|justify/.exec(element.style.textAlign) ?? []
    if (align) element.setAttribute('align', align)
    if (!isBold(element.style)) continue
    const bold = document.createElement('b')
    bold.append(...element.childNodes)
    element.append(bold)
  }
  table.removeAttribute('class')
  for (const element of table.querySelectorAll('[class]')) {
    const formats = element.getAttribute('class')?.match(FORMAT_CLASS)
    if (formats) element.setAttribute('class', formats.join(' '))
    else element.removeAttribute('class')
  }
  // Blanks between cells would double the length.
  return htmlSanitizer.sanitize(table, MAIL_ELEMENTS).replace(/(?<!\s)\s+(?=<\/?t)/g, '')
}
