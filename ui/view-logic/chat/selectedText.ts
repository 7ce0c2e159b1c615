import { MessageType } from '@/enum'
import { getCurrentLocale, hookTranslate } from '@/locales'
import type { Message } from '@/types'
import { ChatUtils } from '@/utils/ChatUtils'
import { nameFaces } from '@/utils/FaceUtils'
import { formatTimeDivider } from '@/utils/formatTimeDivider'
import { escapeText, readText, toBoxMarkup } from './composer/boxContent'
import type { ChatMessageRowItem } from './messageRows'
import { senderNameOf, summarizeMessage } from './messageSummary'

/** The selected part of an element, as HTML. */
function selectedPart(selection: Range, element: Element): string {
  const part = document.createRange()
  part.selectNodeContents(element)
  if (selection.comparePoint(element, 0) < 0) part.setStart(selection.startContainer, selection.startOffset)
  if (selection.comparePoint(element, element.childNodes.length) > 0)
    part.setEnd(selection.endContainer, selection.endOffset)
  const holder = document.createElement('div')
  holder.append(part.cloneContents())
  return holder.innerHTML
}

/** The selected lines of a message: the sender, then the content. */
function linesOf(message: Message, selection: Range, row?: Element): string[] {
  const isText = message.messageType === MessageType.TEXT
  const bubble = isText ? row?.querySelector('.message-text') : null
  const html = isText ? ChatUtils.transformXss(message.content ?? '') : escapeText(summarizeMessage(message))
  const content = bubble ? selectedPart(selection, bubble) : html
  const isFromStart = !bubble || selection.comparePoint(bubble, 0) >= 0
  const sender = content && isFromStart ? escapeText(senderNameOf(message)) : ''
  return [sender, toBoxMarkup(ChatUtils.cleanHtml(content))].filter((line) => line !== '')
}

/** The selected part of a conversation as text and HTML. It may include rows that aren't rendered. */
export function readSelected(
  rows: readonly ChatMessageRowItem[],
  selection: Range,
  /** Returns the element of a rendered row. */
  elementOf: (key: string) => Element | undefined,
): { text: string; html: string } {
  const lines = rows.flatMap((row) => {
    if (row.type === 'message') return linesOf(row.message, selection, elementOf(row.key))
    if (row.type === 'unread') return []
    return formatTimeDivider(row.timestamp, getCurrentLocale(), hookTranslate('common.time.yesterday'))
  })
  const template = document.createElement('template')
  template.innerHTML = lines.join('\n')
  // Faces are images in the HTML and names in the text.
  return {
    text: nameFaces(readText(template.content)),
    html: `<div style="white-space: pre-wrap">${template.innerHTML}</div>`,
  }
}
