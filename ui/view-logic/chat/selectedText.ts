import { MessageType } from '@/enum'
import { getCurrentLocale, hookTranslate } from '@/locales'
import { publicName } from '@/store/services/displayName'
import type { Message } from '@/types'
import { ChatUtils } from '@/utils/ChatUtils'
import { formatTimeDivider } from '@/utils/formatTimeDivider'
import { escapeText, toBoxMarkup, toCopied } from './composer/boxContent'
import { getMediaAddress } from './mediaAddress'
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

/** The content of a message as HTML. */
function contentOf(message: Message): string {
  if (message.messageType === MessageType.TEXT) return ChatUtils.transformXss(message.content ?? '')
  const summary = summarizeMessage(message)
  const address = message.messageType === MessageType.IMAGE && getMediaAddress(message)
  if (!address) return escapeText(summary)
  const picture = document.createElement('img')
  picture.src = address
  picture.alt = summary
  return picture.outerHTML
}

/** The selected lines of a message: the sender, then the content. */
function linesOf(message: Message, selection: Range, row?: Element): string[] {
  const body = row?.querySelector('.message-body')
  if (body && !selection.intersectsNode(body)) return []
  const bubble = message.messageType === MessageType.TEXT ? body?.querySelector('.message-text') : null
  const content = bubble ? selectedPart(selection, bubble) : contentOf(message)
  const isFromStart = !bubble || selection.comparePoint(bubble, 0) >= 0
  // The copy may be meant for others.
  const sender = content && isFromStart ? escapeText(senderNameOf(message, publicName)) : ''
  return [sender, toBoxMarkup(content)].filter((line) => line !== '')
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
  return toCopied(Object.assign(document.createElement('template'), { innerHTML: lines.join('\n') }).content)
}
