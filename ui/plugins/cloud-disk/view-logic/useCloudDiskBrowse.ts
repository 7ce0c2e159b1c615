import { computed, ref, shallowReactive, watch } from 'vue'
import { useRouter } from 'vue-router'
import { hasDepartment } from '@/config/sysConfig'
import { messageError, messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { stripBidiOverrides } from '@/utils/readingOrder'
import { CloudDiskApi, SHORTEST_KEYWORD, type SortDirection, type SortKey } from '../api/CloudDiskApi'
import type { CloudDiskBreadcrumbItem, CloudDiskFileItem, CloudDiskFolderItem } from '../types'
import { CloudDiskFileUtils, type FileCategory } from '../utils/CloudDiskFileUtils'
import { folderUpdated } from './folderUpdated'
import { CLOUD_DISK_PAGE_CONFIG, type CloudDiskPageKind } from './pageConfig'
import { useDiskUsage } from './useDiskUsage'
import { createPlaceList, type PlaceList, usePlace } from './usePlace'

/** The whole disk, or the folder that is shown. */
export type SearchScope = 'all' | 'folder'

interface Place {
  /** From the top of the disk down to the folder; empty at the top, and where nobody knows the way. */
  path: readonly CloudDiskBreadcrumbItem[]
  folderId: string
  /** A search of the whole disk is for a word; one of the folder follows the search field. */
  search?: { scope: 'all'; keyword: string } | { scope: 'folder' }
  sortBy: SortKey
  sortDir: SortDirection
}

interface Options {
  kind: CloudDiskPageKind
  /** The folder that is shown first. */
  initialFolderId?: string
}

/** The state of a disk page: a folder with all that is in it, or what a search has found. */
export function useCloudDiskBrowse({ kind, initialFolderId = '' }: Options) {
  const { diskType, i18nScope, recyclePath } = CLOUD_DISK_PAGE_CONFIG[kind]
  const router = useRouter()
  const userStore = useUserStore()
  const text = (key: string, values?: Record<string, unknown>): string =>
    hookTranslate(`plugins.cloudDisk.${i18nScope}.messages.${key}`, values)

  const files = createPlaceList<Place, CloudDiskFileItem>(
    ({ search, folderId, sortBy, sortDir }) =>
      search?.scope === 'all'
        ? CloudDiskApi.searchFiles(diskType, { keyword: search.keyword, sortBy, sortDir })
        : CloudDiskApi.getFiles(diskType, { folderId, sortBy, sortDir }),
    ({ search, folderId, sortBy, sortDir }) =>
      [sortBy, sortDir, search?.scope === 'all' ? `search ${search.keyword}` : folderId].join(' '),
  )
  const folders = createPlaceList<Place, CloudDiskFolderItem>(
    ({ folderId }) => CloudDiskApi.getFolders(diskType, folderId),
    ({ folderId }) => folderId,
  )
  const { place, go, target } = usePlace<Place>(
    { path: [], folderId: initialFolderId, sortBy: 'time', sortDir: 'desc' },
    [files, folders],
  )
  const { loadUsageInfo, ...usage } = useDiskUsage(diskType)

  const searchKeyword = ref('')
  const searchScope = ref<SearchScope>('all')
  const fileTypeFilter = ref<FileCategory | ''>('')
  const hideFolders = ref(false)

  const isSearching = computed(() => place.value.search !== undefined)
  /** The word that has picked out what is shown. */
  const searchedKeyword = computed(() => {
    const { search } = place.value
    if (search?.scope === 'all') return search.keyword
    const word = searchKeyword.value.trim()
    return search && word.length >= SHORTEST_KEYWORD ? word : ''
  })
  const isNamed = (name: string): boolean =>
    stripBidiOverrides(name).toLowerCase().includes(searchedKeyword.value.toLowerCase())
  const displayFolderList = computed(() => {
    const { search } = place.value
    if (search ? search.scope === 'all' : hideFolders.value) return []
    return folders.shown.value.items.filter(({ folderName }) => isNamed(folderName))
  })
  const filteredFileList = computed(() => {
    const { items } = files.shown.value
    const found = place.value.search?.scope === 'folder' ? items.filter(({ fileName }) => isNamed(fileName)) : items
    return CloudDiskFileUtils.filterFilesByType(found, fileTypeFilter.value)
  })

  function failureOf(list: PlaceList<Place>): string {
    if (list === folders) return text('loadFoldersFailed')
    return text(place.value.search?.scope === 'all' ? 'searchFailed' : 'loadFilesFailed')
  }

  async function load(change: Partial<Place>, ...fresh: PlaceList<Place>[]): Promise<void> {
    for (const list of await go({ ...target(), ...change }, fresh)) messageError(failureOf(list))
  }

  /** Records with their rights. On the way back a folder has those that it had, until the server tells of others. */
  const knownFolders = shallowReactive(new Map<string, CloudDiskFolderItem>())
  let latestKnown = ''
  function know(folder: CloudDiskFolderItem | undefined): void {
    if (!folder) return
    latestKnown = folder.id
    knownFolders.set(folder.id, folder)
  }
  async function learnFolder(): Promise<void> {
    const { folderId } = place.value
    if (!folderId || latestKnown === folderId) return
    const path = await CloudDiskApi.getFolderFullPath(folderId).catch((error: unknown) =>
      console.warn('Folder record not loaded:', error),
    )
    if (place.value.folderId === folderId) know(path?.at(-1))
  }
  folderUpdated.on((folder) => {
    knownFolders.set(folder.id, folder)
    void load({}, folders)
  })

  /** Everything that the page shows; on the way it may change the place. */
  async function loadData(change: Partial<Place> = {}): Promise<void> {
    if (kind === 'personal') {
      await Promise.all([load(change, files, folders), loadUsageInfo()])
      return
    }
    if (!hasDepartment(userStore.user?.deptId)) {
      messageWarning(text('noDeptPermission'))
      router.back()
      return
    }
    const next = { ...target(), ...change }
    const [failed, isUsageLoaded] = await Promise.all([go(next, [files, folders]), loadUsageInfo()])
    if (target() !== next) return
    const count = failed.length + Number(!isUsageLoaded)
    if (count) messageError(text('loadDataFailed', { count }))
    await learnFolder()
  }

  /** Without an index the folder is looked for in the trail; from elsewhere nobody knows the way to it. */
  function navigateToFolder(folderId: string, index?: number): void {
    const { path } = place.value
    const step = index ?? path.findIndex(({ id }) => id === folderId)
    void loadData({ folderId, path: path.slice(0, step + 1) })
  }

  function enterFolder(folder: CloudDiskFolderItem): void {
    const path = [...place.value.path, { id: folder.id, name: folder.folderName }]
    know(folder)
    void loadData({ folderId: folder.id, path })
  }

  /** One level up; from the top of the disk to the page before. */
  function handleBackTap(): void {
    const path = target().path.slice(0, -1)
    if (target().path.length) void loadData({ folderId: path.at(-1)?.id ?? '', path })
    else router.back()
  }

  async function searchFiles(): Promise<void> {
    const keyword = searchKeyword.value.trim()
    if (!keyword) await loadData({ search: undefined })
    else if (keyword.length < SHORTEST_KEYWORD) messageWarning(text('searchKeywordShort'))
    else if (searchScope.value === 'all') await load({ search: { scope: 'all', keyword } }, files)
    else await load({ search: { scope: 'folder' } })
  }

  watch(searchKeyword, (keyword) => {
    if (!keyword.trim() && target().search) void loadData({ search: undefined })
  })
  watch(searchScope, () => {
    if (searchKeyword.value.trim()) void searchFiles()
  })

  /** Shows a file that was found where it lies. */
  async function locateFileInCloud({ folderId = '' }: CloudDiskFileItem): Promise<void> {
    const before = target()
    try {
      const way = folderId ? await CloudDiskApi.getFolderFullPath(folderId) : []
      if (target() !== before) return
      const path = way.map(({ id, folderName }) => ({ id, name: folderName }))
      know(way.at(-1))
      const arrival = loadData({ folderId, path, search: undefined })
      searchKeyword.value = ''
      await arrival
    } catch (error) {
      console.warn('Folder of a file not found:', error)
      if (target() === before) messageWarning(text('locateFailed'))
    }
  }

  return {
    i18nScope,
    ...usage,
    loadUsageInfo,
    currentFolderId: computed(() => place.value.folderId),
    breadcrumbPath: computed(() => place.value.path),
    currentFolder: computed(() => knownFolders.get(place.value.folderId) ?? null),
    folderList: computed(() => folders.shown.value.items),
    folderState: computed(() => folders.shown.value.is),
    displayFolderList,
    fileList: computed(() => files.shown.value.items),
    fileState: computed(() => files.shown.value.is),
    filteredFileList,
    /** Another one for every other list of files, and none while it loads. */
    listKey: computed(() => {
      const { is, source } = files.shown.value
      return source === undefined ? undefined : `${is} ${source}`
    }),
    searchKeyword,
    searchScope,
    isSearching,
    searchedKeyword,
    /** Where the files that are shown were looked for; the search field may be set to another scope already. */
    searchedScope: computed(() => place.value.search?.scope),
    fileTypeFilter,
    hideFolders,
    hiddenFolders: computed(() => (hideFolders.value && !isSearching.value ? folders.shown.value.items.length : 0)),
    sortBy: computed(() => place.value.sortBy),
    sortDir: computed(() => place.value.sortDir),
    loadData: () => loadData(),
    loadFiles: () => load({}, files),
    refreshFolderState: () => load({}, folders),
    navigateToFolder,
    enterFolder,
    handleBackTap,
    navigateToRecycle: () => router.push(recyclePath),
    searchFiles,
    exitSearch(): void {
      searchKeyword.value = ''
    },
    handleSortChange: (sortBy: SortKey, sortDir: SortDirection) => load({ sortBy, sortDir }),
    locateFileInCloud,
  }
}
