import { computed, ref, shallowReactive, watch } from 'vue'
import { useRouter } from 'vue-router'
import { hasDepartment } from '@/config/sysConfig'
import { messageError, messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { onReconnect } from '@/store/wsStore'
import { stripBidiOverrides } from '@/utils/readingOrder'
import { CloudDiskApi, MIN_KEYWORD_LENGTH, type SortDirection, type SortKey } from '../api/CloudDiskApi'
import type { CloudDiskBreadcrumbItem, CloudDiskFileItem, CloudDiskFolderItem } from '../types'
import { CloudDiskFileUtils, type FileCategory } from '../utils/CloudDiskFileUtils'
import { folderUpdated } from './folderUpdated'
import { CLOUD_DISK_PAGE_CONFIG, type CloudDiskPageKind } from './pageConfig'
import { useDiskUsage } from './useDiskUsage'
import { createPlaceList, type PlaceList, usePlace } from './usePlace'

export type SearchScope = 'all' | 'folder'

interface Place {
  /** From the root down to the open folder; empty in the root and where the path is unknown. */
  path: readonly CloudDiskBreadcrumbItem[]
  folderId: string
  /** The server searches the whole disk for a keyword; a folder is filtered by the search field. */
  search?: { scope: 'all'; keyword: string } | { scope: 'folder' }
  sortBy: SortKey
  sortDir: SortDirection
}

interface Options {
  kind: CloudDiskPageKind
  initialFolderId?: string
}

/** The state of a disk page: the content of a folder, or search results. */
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
  /** The keyword of the shown results. */
  const searchedKeyword = computed(() => {
    const { search } = place.value
    if (search?.scope === 'all') return search.keyword
    const word = searchKeyword.value.trim()
    return search && word.length >= MIN_KEYWORD_LENGTH ? word : ''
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
    for (const list of (await go({ ...target(), ...change }, fresh)) ?? []) messageError(failureOf(list))
  }

  /** Folder records by id, for the permissions of folders that the user returns to. */
  const knownFolders = shallowReactive(new Map<string, CloudDiskFolderItem>())
  let latestFolderId = ''
  function rememberFolder(folder: CloudDiskFolderItem | undefined): void {
    if (!folder) return
    latestFolderId = folder.id
    knownFolders.set(folder.id, folder)
  }
  async function loadFolderRecord(): Promise<void> {
    const { folderId } = place.value
    if (!folderId || latestFolderId === folderId) return
    const path = await CloudDiskApi.getFolderFullPath(folderId).catch((error: unknown) =>
      console.warn('Folder record not loaded:', error),
    )
    if (place.value.folderId === folderId) rememberFolder(path?.at(-1))
  }
  folderUpdated.on((folder) => {
    knownFolders.set(folder.id, folder)
    void load({}, folders)
  })

  /** Loads files, folders and usage, after applying `change` to the place. */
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
    const lists = go({ ...target(), ...change }, [files, folders])
    const [failed, isUsageLoaded] = await Promise.all([lists, loadUsageInfo()])
    if (!failed) return
    const count = failed.length + Number(!isUsageLoaded)
    if (count) messageError(text('loadDataFailed', { count }))
    await loadFolderRecord()
  }

  // A list that failed to reload during the break shows its old rows.
  onReconnect(() => void loadData())

  /** Without an index the folder is looked up in the path. */
  function navigateToFolder(folderId: string, index?: number): void {
    const { path } = place.value
    const step = index ?? path.findIndex(({ id }) => id === folderId)
    void loadData({ folderId, path: path.slice(0, step + 1) })
  }

  function enterFolder(folder: CloudDiskFolderItem): void {
    const path = [...place.value.path, { id: folder.id, name: folder.folderName }]
    rememberFolder(folder)
    void loadData({ folderId: folder.id, path })
  }

  /** Opens the parent folder; from the root it goes back to the previous page. */
  function handleBackTap(): void {
    const path = target().path.slice(0, -1)
    if (target().path.length) void loadData({ folderId: path.at(-1)?.id ?? '', path })
    else router.back()
  }

  async function searchFiles(): Promise<void> {
    const keyword = searchKeyword.value.trim()
    if (!keyword) await loadData({ search: undefined })
    else if (keyword.length < MIN_KEYWORD_LENGTH) messageWarning(text('searchKeywordShort'))
    else if (searchScope.value === 'all') await load({ search: { scope: 'all', keyword } }, files)
    else await load({ search: { scope: 'folder' } })
  }

  watch(searchKeyword, (keyword) => {
    if (!keyword.trim() && target().search) void loadData({ search: undefined })
  })
  watch(searchScope, () => {
    if (searchKeyword.value.trim()) void searchFiles()
  })

  /** Opens the folder of a search result. */
  async function locateFileInCloud({ folderId = '' }: CloudDiskFileItem): Promise<void> {
    const startPlace = target()
    try {
      const folderPath = folderId ? await CloudDiskApi.getFolderFullPath(folderId) : []
      if (target() !== startPlace) return
      const path = folderPath.map(({ id, folderName }) => ({ id, name: folderName }))
      rememberFolder(folderPath.at(-1))
      const arrival = loadData({ folderId, path, search: undefined })
      searchKeyword.value = ''
      await arrival
    } catch (error) {
      console.warn('Folder of a file not found:', error)
      if (target() === startPlace) messageWarning(text('locateFailed'))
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
    /** Identifies the list of files; undefined while it loads. */
    listKey: computed(() => {
      const { is, source } = files.shown.value
      return source === undefined ? undefined : `${is} ${source}`
    }),
    searchKeyword,
    searchScope,
    isSearching,
    searchedKeyword,
    /** The scope of the shown results; `searchScope` may have changed since. */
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
