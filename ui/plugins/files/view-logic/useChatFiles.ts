import { storeToRefs } from 'pinia'
import { computed, ref } from 'vue'
import { hookTranslate } from '@/locales'
import { useFriendStore } from '@/store/friendStore'
import { useGroupStore } from '@/store/groupStore'
import { useUserStore } from '@/store/userStore'
import { ChatUtils } from '@/utils/ChatUtils'
import { getFileName } from '@/utils/fileTypes'
import { keepFocusInList } from '@/view-logic/list/keepFocusInList'
import { usePaginatedList } from '@/view-logic/list/usePaginatedList'
import { useInjectWindowControl } from '@/view-logic/platform/windowControl'
import { DEFAULT_PAGE_SIZE, type FileFilter, FilesApi } from '../api/FilesApi'
import type { FileStore } from '../types'
import { FILE_TYPE_DEFINITIONS } from '../utils/fileTypes'
import { fileRightEvent } from './fileRightEvent'

/** What the files can be filtered by. */
export type FilesMenu = 'all' | 'friend' | 'group' | 'type'

/** The files of the user's chats: by sender, group or type, and by name. */
export function useChatFiles() {
  const windowControl = useInjectWindowControl()
  const userStore = useUserStore()
  const friendStore = useFriendStore()
  const groupStore = useGroupStore()
  const { groupList } = storeToRefs(groupStore)

  const activeMenu = ref<FilesMenu>('all')
  /** The selected sender, group or type. */
  const selectedItemId = ref('')
  const keyword = ref('')
  /** The filter of the shown list. Changing the page must not apply a keyword that the user is still typing. */
  let filter: FileFilter = {}

  const { list, resetPageAndReload, reload, ...pages } = usePaginatedList(
    (page, pageSize) => FilesApi.list(page, pageSize, filter),
    { defaultPageSize: DEFAULT_PAGE_SIZE, onError: (error) => console.error('Files not loaded:', error) },
  )

  function loadFiles(): void {
    const id = selectedItemId.value
    const filters: Record<FilesMenu, FileFilter> = {
      all: {},
      friend: { fromId: id },
      group: { groupId: id },
      type: { ext: FILE_TYPE_DEFINITIONS.find((type) => type.id === id)?.extensions },
    }
    filter = { ...filters[activeMenu.value], searchText: keyword.value }
    resetPageAndReload()
  }

  /** The sidebar that lists senders, groups or types. */
  const showSecondSidebar = computed(() => activeMenu.value !== 'all')
  const isLoadingChoices = ref(false)
  async function loadDataForMenu(): Promise<void> {
    isLoadingChoices.value = true
    const friends = friendStore.loadData(true)
    await Promise.all([
      friends.catch((error: unknown) => console.error('Friends not loaded:', error)),
      groupStore.loadData(),
    ])
    isLoadingChoices.value = false
  }

  // Not awaited: the files load even if the friends don't.
  loadFiles()
  void loadDataForMenu()

  /** The reason why the senders or groups failed to load. */
  const choicesFailure = computed(() => {
    const failures: Partial<Record<FilesMenu, string | false>> = {
      friend: !friendStore.hasLoaded && 'group.addUser.messages.loadFailed',
      group: groupStore.hasFailed && !groupList.value.length && 'group.edit.messages.loadFailed',
    }
    const key = !isLoadingChoices.value && failures[activeMenu.value]
    return key ? hookTranslate(key) : undefined
  })

  const groupNames = computed(() => new Map(groupList.value.map(({ id, name }) => [id, name])))
  const text = (key: string, names?: Record<string, string>): string =>
    hookTranslate(`plugins.files.index.${key}`, names)
  const nameOf = ({ originalFilename }: FileStore): string => getFileName(originalFilename) || text('untitledFile')

  return {
    ...pages,
    fileList: list,
    activeMenu,
    showSecondSidebar,
    selectedItemId,
    keyword,
    reload,
    handleSearch: loadFiles,
    friendList: computed(() => [...(userStore.user ? [userStore.user] : []), ...friendStore.friendList]),
    groupList,
    isLoadingChoices,
    choicesFailure,
    loadDataForMenu,

    handleMenuSelect(menu: FilesMenu): void {
      // Clicking "type" again keeps the selected type.
      if (menu !== 'type' || activeMenu.value !== 'type') selectedItemId.value = ''
      activeMenu.value = menu
      loadFiles()
    },
    selectItem(id: string): void {
      selectedItemId.value = id
      loadFiles()
    },
    getFileName: nameOf,
    openFile: (file: FileStore): void => ChatUtils.openFile(file.url, nameOf(file), windowControl),
    handleFileRightClick(event: MouseEvent, file: FileStore): void {
      const rows = event.currentTarget instanceof Element ? event.currentTarget.parentElement : null
      fileRightEvent(file, event, () => keepFocusInList(rows, reload), windowControl)
    },

    /** The sender of a file and the chat it was sent in. */
    getFileSender({ fromId, groupId }: FileStore): string {
      const user = userStore.getMapUser(fromId)?.name
      if (groupId) {
        const group = groupNames.value.get(groupId) ?? text('senderFallbacks.unknownGroup')
        return text('senderFormats.group', { user: user ?? text('senderFallbacks.unknownUser'), group })
      }
      return user
        ? text('senderFormats.private', { user, scope: text('senderFallbacks.privateChat') })
        : text('senderFallbacks.unknownSource')
    },
  }
}
