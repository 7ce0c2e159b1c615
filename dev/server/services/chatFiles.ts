/*
 * Lists the files a user can see in chats and hides single ones from that list. There is no
 * separate store: each request goes through all messages, keeps those with a file that the user
 * may read and has not hidden, and turns them into entries to filter, sort and page.
 */
import type { FileStore } from '../../../ui/plugins/files/types'
import type { Message } from '../../../ui/types'
import { cutPage } from '../cutPage'
import type { Practice } from '../practice'
import { on } from '../router'
import { holdsFile, type Person } from '../state/organisation'

const entryOf = ({ id, fromId, chatId, chatType, timestamp = 0, extend = {} }: Message): FileStore => ({
  id,
  fromId,
  groupId: chatType === 'group' ? chatId : undefined,
  url: extend.url ?? '',
  originalFilename: extend.fileName ?? '',
  fileExt: extend.fileExt,
  fileSize: extend.fileSize ?? 0,
  fileHash: extend.fileHash,
  createTime: timestamp,
})

/**
 * A missing parameter doesn't filter. The file's ending is put in lower case but the requested
 * ones are not, so ext=pdf finds "PDF" while ext=PDF finds nothing.
 */
function matches({ fromId, groupId, fileExt = '', originalFilename }: FileStore, query: URLSearchParams) {
  const endings = query.getAll('ext')
  return (
    [fromId, null].includes(query.get('fromId')) &&
    [groupId, null].includes(query.get('groupId')) &&
    (!endings.length || endings.includes(fileExt.toLowerCase())) &&
    originalFilename.toLowerCase().includes(query.get('searchText')?.trim().toLowerCase() ?? '')
  )
}

export const chatFiles = ({ organisation }: Practice) => {
  // Group files are visible to current members, files between two people to both of them.
  const isReader = (me: Person, { chatType, chatId, fromId }: Message) =>
    chatType === 'group'
      ? organisation.teams.get(chatId)?.members.has(me.user.id)
      : [chatId, fromId].includes(me.user.id)

  return [
    on('GET /tiq/plugin/files', ({ me, query }) => {
      const found = [...organisation.messages.values()]
        .filter((message) => holdsFile(message) && isReader(me, message) && !me.unlistedFiles.has(message.id))
        .map(entryOf)
        .filter((entry) => matches(entry, query))
        .sort((one, other) => other.createTime - one.createTime)
      // The total counts all matches, not just those on this page.
      return { content: cutPage(found, query, 100), totalElements: found.length }
    }),
    // Removes the files from this user's list only. The messages stay.
    on('DELETE /tiq/plugin/files', ({ me, body }) => {
      for (const id of body as string[]) me.unlistedFiles.add(id)
    }),
  ]
}
