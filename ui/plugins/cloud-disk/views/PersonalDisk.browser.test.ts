/*
 * Runs the personal disk page in a real browser, with its API calls replaced by spies. Before each
 * test the desktop variant is mounted at a fixed size with a known tree of folders and files, and
 * afterwards it is removed. The tests then use keyboard, mouse and drag events and check what is
 * rendered, focused or requested. Real layout matters here, because several tests depend on
 * scrolling and on which rows are in view.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h } from 'vue'
import { createMemoryHistory, createRouter, RouterView } from 'vue-router'
import '@/assets/styles/theme.css'
import '@/assets/styles/base.css'
import { messageError } from '@/constants/toasts'
import { installI18n } from '@/locales'
import { ensureLocaleStore, store } from '@/locales/localeStore'
import { showContextMenu } from '@/view-logic/menu/showContextMenu'
import { downloadManager } from '@/view-logic/platform/DownloadManager'
import { type IWindowControl, windowControlKey } from '@/view-logic/platform/windowControl'
import { CloudDiskApi } from '../api/CloudDiskApi'
import type { CloudDiskFileItem, CloudDiskFolderItem } from '../types'
import PersonalDisk from './PersonalDisk.vue'

vi.mock('@/constants/toasts')
// No menu is drawn; the tests read the arguments of the call through menu() and run the entries
// themselves.
vi.mock('@/view-logic/menu/showContextMenu', () => ({ showContextMenu: vi.fn() }))

/**
 * Not the id of the current user, so the menus lack the entries reserved for owners.
 */
const ownerId = 'somebody'
const folder = (id: string) => ({ id, folderName: id, ownerId, createTime: 0 }) as CloudDiskFolderItem
/**
 * The name doubles as the id, so a test can find a row and recognise a request by the same word.
 */
const file = (fileName: string, folderId = '') =>
  ({
    id: fileName,
    fileName,
    folderId,
    ownerId,
    fileUrl: `/files/${fileName}`,
    fileSize: 1,
    createTime: 0,
  }) as CloudDiskFileItem
/**
 * 23 folders, more than fit into the 600 pixels of the page, so the top folder can scroll.
 */
const folders = ['first', 'many', 'both', ...Array.from({ length: 20 }, (_, number) => `folder ${number}`)].map(folder)
const many = Array.from({ length: 3000 }, (_, number) => file(`File ${number}.txt`, 'many'))

const windowControl = { isWeb: false, openFile: vi.fn(), openDirectory: vi.fn(), saveFileToLocal: vi.fn() }
/**
 * Replaced by each open(), so it removes the page that was mounted last.
 */
let unmount = (): void => {}
async function open(isWeb = false) {
  const router = createRouter({ history: createMemoryHistory(), routes: [{ path: '/', component: PersonalDisk }] })
  await router.push('/')
  const app = createApp(() => h(RouterView))
  app.use(store).use(router)
  installI18n(app)
  app.provide(windowControlKey, { ...windowControl, isWeb } as unknown as IWindowControl)
  // Attached to the document, since focus and elementFromPoint work only there. The fixed height
  // gives the list a limited view to scroll in.
  const place = document.body.appendChild(document.createElement('div'))
  place.style.height = '600px'
  app.mount(place)
  unmount = () => {
    app.unmount()
    place.remove()
  }
}

/**
 * Matches exactly, because 'first' is also part of 'In first.txt' and 'Select' of 'Delete Selected
 * (2)'.
 */
const item = (name: string) => page.getByRole('button', { name, exact: true })
const scroller = () => document.querySelector('.page') as HTMLElement
const rows = () => document.querySelectorAll('.cloud-disk-item')
/**
 * Takes the row in the middle of the 1000 pixel wide viewport; undefined if that spot is blank.
 */
const rowAt = (height: number) => document.elementFromPoint(500, height)?.closest('.cloud-disk-item')
/** The entries and the position of the last opened menu. */
function menu() {
  const [event, entries = []] = vi.mocked(showContextMenu).mock.lastCall ?? []
  return { event, entries, labels: entries.map(({ label }) => label) }
}

beforeEach(async () => {
  await page.viewport(1000, 600)
  ensureLocaleStore().setLocale('en-US')
  vi.spyOn(CloudDiskApi, 'getDiskUsage').mockResolvedValue({
    usagePercentage: 1,
    usedSpaceFormatted: '1 GB',
    totalSpaceFormatted: '100 GB',
  })
  // Only the top folder and 'both' contain folders; every other folder returns an empty list.
  vi.spyOn(CloudDiskApi, 'getFolders').mockImplementation(async (_, id) =>
    ['', 'both'].includes(id ?? '') ? folders : [],
  )
  // 'many' and 'both' hold the 3,000 files. Any other folder holds one file named after it, such
  // as 'In first.txt', which shows a test where it has arrived.
  vi.spyOn(CloudDiskApi, 'getFiles').mockImplementation(async (_, { folderId = '' } = {}) =>
    ['many', 'both'].includes(folderId) ? many : [file(`In ${folderId || 'top'}.txt`, folderId)],
  )
  await open()
  await expect.element(item('many')).toBeVisible()
})
afterEach(() => {
  unmount()
  // The window control spies are shared by all tests, so their recorded calls must not count in
  // the next one.
  vi.clearAllMocks()
})

test('the keyboard opens a folder, and the menu of a file below its button', async () => {
  item('first').element().focus()
  // Moves from 'first' to 'many' and opens it. The focused row disappears with the old list, so
  // the focus has to land on the first new row.
  await userEvent.keyboard('{ArrowDown}{Enter}')
  await expect.element(item('File 0.txt')).toHaveFocus()
  // Goes down to 'File 1.txt' and from its row to the menu button inside it.
  await userEvent.keyboard('{ArrowDown}{Tab}')
  const button = document.activeElement?.getBoundingClientRect()
  await userEvent.keyboard('{Enter}')
  expect(menu().labels).toEqual(['Download', 'Open Folder', 'Properties'])
  expect(menu().event).toMatchObject({
    clientX: Math.floor(button?.left ?? 0),
    clientY: Math.floor(button?.bottom ?? 0),
  })
  // Enter on the button must not also count as Enter on the surrounding row.
  expect(windowControl.openFile).not.toHaveBeenCalled()
  // Back on the row itself, the same key opens the file.
  await userEvent.tab({ shift: true })
  await userEvent.keyboard('{Enter}')
  expect(windowControl.openFile).toHaveBeenCalledExactlyOnceWith('/files/File 1.txt', 'File 1.txt')
})

test('renders only the visible ones of 3,000 files, also after content above them changes', async () => {
  await item('both').click()
  // The folder has 3,023 entries, so a low number of row elements proves that those out of view
  // are not rendered.
  expect(rows().length).toBeLessThan(30)
  for (const mode of ['Grid', 'List']) {
    await page.getByText(mode, { exact: true }).click()
    scroller().scrollTop = scroller().scrollHeight
    await expect.element(item('File 2999.txt')).toBeInViewport()
    // The limit is higher here because it also has to cover the grid, which can show several
    // entries side by side.
    expect(rows().length).toBeLessThan(60)
  }
  // Far down in the list view, since 'List' was the last mode of the loop.
  scroller().scrollTop = 50_000
  await expect.poll(() => rowAt(400)).toBeTruthy()
  // Removes the folder rows above the visible part, which shifts the position of every file.
  await item('Hide Folders').click()
  // Probes near the top, the middle and the bottom edge: a range computed from the old offsets
  // would leave one of these spots blank.
  for (const height of [200, 400, 590]) expect(rowAt(height)).toBeTruthy()
})

test('restores the scroll position when the user returns from a folder', async () => {
  // Scrolled far enough to reach the last folder, which is the position to be restored.
  scroller().scrollTop = 700
  await item('folder 19').click()
  // A folder entered for the first time starts at its top.
  await expect.element(item('In folder 19.txt')).toBeInViewport()
  await item('Back').click()
  await expect.element(item('folder 19')).toBeInViewport()
  // Without the folders the list is much shorter than the restored offset, and its only file must
  // still come into view.
  await item('Hide Folders').click()
  await expect.element(item('In top.txt')).toBeInViewport()
})

test('a double click opens one folder, even if the list changes between its clicks', async () => {
  // The detail of a click event is its number in a series: 2 marks the second click of a double
  // click.
  const click = (name: string, detail: number) =>
    item(name)
      .element()
      .dispatchEvent(new MouseEvent('click', { bubbles: true, detail }))
  click('first', 1)
  await expect.element(item('In first.txt')).toBeVisible()
  // The second click lands on a file that has just replaced the folder row, and it must not open
  // that file.
  click('In first.txt', 2)
  expect(windowControl.openFile).not.toHaveBeenCalled()
  // A complete double click on one file opens it once, not once per click.
  click('In first.txt', 1)
  click('In first.txt', 2)
  expect(windowControl.openFile).toHaveBeenCalledOnce()
})

test('Enter searches', async () => {
  const found = vi.spyOn(CloudDiskApi, 'searchFiles').mockResolvedValue([file('found.txt', 'first')])
  const field = page.getByRole('textbox', { name: 'Search all files' })
  await field.fill('found')
  // Typing alone sends no request.
  expect(found).not.toHaveBeenCalled()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText('Searching all files for "found"')).toBeVisible()
  await expect.element(item('found.txt')).toBeVisible()
})

test('the browser client saves files through the browser and opens their folder on the disk', async () => {
  // beforeEach has already mounted the desktop variant, and two pages at once would make the row
  // names ambiguous.
  unmount()
  await open(true)
  // Dismisses the notice, then mounts the page again to check that it stays dismissed.
  await item('Got it').click()
  unmount()
  await open(true)
  await item('first').click({ button: 'right' })
  await expect.element(item('Got it')).not.toBeInTheDocument()
  // The second entry now opens the folder within the page, so its label differs from the desktop
  // one even in the case of a letter.
  expect(menu().labels).toEqual(['Download', 'Open folder', 'Properties'])
  // Runs that entry; the file clicked next exists only inside 'first'.
  menu().entries[1]?.onClick()
  await item('In first.txt').click({ button: 'right' })
  expect(menu().labels).toEqual(['Download', 'Open containing folder in cloud disk', 'Properties'])
  // Choosing Download twice in a row must save the file only once.
  for (const _ of [1, 2]) menu().entries[0]?.onClick()
  expect(windowControl.saveFileToLocal.mock.calls).toEqual([['/files/In first.txt', 'In first.txt', '']])
  // The download manager is shared by the whole module, so its entries would outlive this page.
  downloadManager.clearAll()
})

const checkBox = (name: string) => page.getByRole('checkbox', { name, exact: true })
/**
 * Sees only rendered rows, in the order of the page rather than of selection.
 */
const chosen = () => [...document.querySelectorAll('.cloud-disk-item[aria-pressed=true]')].map((row) => row.ariaLabel)

test('the keyboard selects files and folders, and Escape ends the selection mode', async () => {
  await item('Select').click()
  expect(document.activeElement?.contains(item('first').element())).toBe(true)
  item('first').element().focus()
  // In selection mode the checkbox of a row is the next stop after the row.
  await userEvent.keyboard('{Tab}')
  await expect.element(checkBox('first')).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  expect(chosen()).toEqual(['first'])
  // Space and Enter both toggle: Enter selected the folder, Space gives it up, and the next Enter
  // selects it again.
  await userEvent.keyboard(' ')
  expect(chosen()).toEqual([])
  await userEvent.keyboard('{Enter}')
  item('In top.txt').element().focus()
  // Here Space is pressed on the row itself, not on its checkbox, and selects the file as well.
  await userEvent.keyboard(' ')
  await expect.element(item('Delete Selected (2)')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(item('Select')).toBeVisible()
  // Entering the mode again must start with nothing selected.
  await item('Select').click()
  expect(chosen()).toEqual([])
  await userEvent.keyboard('{Escape}')
  await expect.element(item('Select')).toBeVisible()
})

test('keeps files selected that could not be deleted', async () => {
  // The failed deletion is expected, so its log entry is kept out of the test output.
  vi.spyOn(console, 'error').mockReturnValue()
  // Ids deleted so far; the folder list leaves them out, as a reload after a real deletion would.
  const gone = new Set<string>()
  vi.mocked(CloudDiskApi.getFolders).mockImplementation(async () => folders.filter(({ id }) => !gone.has(id)))
  const remove = vi.spyOn(CloudDiskApi, 'deleteFolder').mockImplementation(async (_, id) => {
    if (id === 'many') throw new Error('not empty')
    // Set.add returns the set, so this resolves to true.
    return Boolean(gone.add(id))
  })
  await item('Select').click()
  for (const name of ['first', 'many', 'both']) await item(name).click()
  await item('Delete Selected (3)').click()
  await item('OK').click()
  await expect.element(item('Delete Selected (2)')).toBeVisible()
  // Deletion follows the order of selection and ends at the first failure: 'first' is gone, 'many'
  // fails and 'both' is never requested. The last two stay selected for another try.
  expect([chosen(), remove.mock.calls.map(([, id]) => id)]).toEqual([
    ['many', 'both'],
    ['first', 'many'],
  ])
  expect(vi.mocked(messageError).mock.calls).toEqual([['Failed to delete selected files']])
})

test('Enter creates one folder', async () => {
  // Ends the pending request when the test calls it, which keeps the response open for as long as
  // needed.
  let answer = (): void => {}
  const create = vi
    .spyOn(CloudDiskApi, 'createFolder')
    .mockImplementation(() => new Promise((resolve) => (answer = () => resolve(folder('new')))))
  await item('New Folder').click()
  const field = page.getByRole('textbox', { name: 'Enter folder name' })
  // Dispatched synchronously, so two presses can follow each other before anything is rendered.
  const enter = () => field.element().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  // An empty name and one with a slash must both be refused without a request.
  for (const name of ['', 'a/b']) {
    await field.fill(name)
    enter()
  }
  await field.fill(' 新 ')
  expect(create).not.toHaveBeenCalled()
  // The second Enter arrives while the first request is pending and must not create another
  // folder; the name is sent without its surrounding spaces.
  for (const _ of [1, 2]) enter()
  expect(create.mock.calls).toEqual([['personal', { folderName: '新', parentId: '' }]])
  answer()
  await expect.element(field).not.toBeInTheDocument()
})

test('a late response leaves the dialog open that the user has opened for the next folder', async () => {
  const create = vi.spyOn(CloudDiskApi, 'createFolder')
  let answer = (): void => {}
  create.mockImplementation(() => new Promise((resolve) => (answer = () => resolve(folder('new')))))
  const field = page.getByRole('textbox', { name: 'Enter folder name' })
  for (const name of ['first', 'second']) {
    await item('New Folder').click()
    await field.fill(name)
    // At this point answer still belongs to the request for 'first', as 'second' has not been
    // sent. The click on OK below succeeds only if that response has not closed the new dialog.
    if (name === 'second') answer()
    await item('OK').click()
    await item('Cancel').click()
    await expect.element(field).not.toBeInTheDocument()
  }
  expect(create.mock.calls.map(([, { folderName }]) => folderName)).toEqual(['first', 'second'])
})

test('shows the drop zone only for files from outside, and hides it if dropping gets forbidden', async () => {
  const zone = page.getByText('Drop files to upload')
  const outside = new DataTransfer()
  outside.items.add(new File(['x'], 'a.txt'))
  // Carries HTML beside the file, like a picture dragged from a web page, and so does not count as
  // a file from outside.
  const picture = new DataTransfer()
  picture.items.add(new File(['x'], 'a.png'))
  picture.setData('text/html', '<img>')
  // Returns false if a handler prevented the default action.
  const drag = (type: string, target: Element, dataTransfer = outside) =>
    target.dispatchEvent(new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer }))
  const [first, second] = [item('first').element(), item('many').element()]

  drag('dragenter', first, picture)
  await expect.element(zone).not.toBeInTheDocument()
  // Moving between two rows fires dragenter on the new one before dragleave on the old one, so
  // that dragleave must not hide the zone.
  drag('dragenter', first)
  drag('dragenter', second)
  drag('dragleave', first)
  await expect.element(zone).toBeVisible()
  // Selection mode forbids dropping, so the zone has to go although the drag has not ended.
  await item('Select').click()
  await expect.element(zone).not.toBeInTheDocument()
  // The browser must not open the file in place of the page either.
  expect(drag('drop', second)).toBe(false)
  await userEvent.keyboard('{Escape}')
  await expect.element(item('Select')).toBeVisible()
  await expect.element(zone).not.toBeInTheDocument()
  drag('dragenter', first)
  await expect.element(zone).toBeVisible()
  // One dragleave is enough: the dragenter left unmatched before selection mode no longer counts.
  drag('dragleave', first)
  await expect.element(zone).not.toBeInTheDocument()
})

test('a finished upload does not close a dialog that was opened again', async () => {
  // Holds one function per pending upload; calling it lets that upload finish.
  const ends: (() => void)[] = []
  vi.spyOn(CloudDiskApi, 'getConfig').mockResolvedValue({ enabled: true })
  vi.spyOn(CloudDiskApi, 'uploadFile').mockImplementation(
    () => new Promise((resolve) => ends.push(() => resolve(file('a.txt')))),
  )
  const field = () => document.querySelector<HTMLInputElement>('input[webkitdirectory]')
  const openDialog = async () => {
    await item('Upload').click()
    await page.getByRole('menuitem', { name: 'Upload Folder' }).click()
    await expect.poll(field).toBeTruthy()
  }
  const upload = async () => {
    // A DataTransfer is used because a FileList cannot be constructed directly.
    const picked = new DataTransfer()
    picked.items.add(new File(['x'], 'a.txt'))
    const input = field() as HTMLInputElement
    input.files = picked.files
    input.dispatchEvent(new Event('change'))
    await item('Start Upload').click()
    // Waits until the request is really pending. Each finished upload is popped, so the number is
    // 1 the second time too.
    await expect.poll(() => ends.length).toBe(1)
  }
  await openDialog()
  await upload()
  // Closes the dialog while the upload goes on.
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByText('Uploading…')).not.toBeVisible()
  await openDialog()
  // The reopened dialog shows the upload that is still running.
  await expect.element(page.getByText('Uploading…')).toBeVisible()
  // The upload was started before the dialog was closed, so its end only brings back the start
  // button.
  ends.pop()?.()
  await expect.element(item('Start Upload')).toBeVisible()
  await upload()
  // This upload began in the dialog that is still open, so its end does close it.
  ends.pop()?.()
  await expect.element(item('Start Upload')).not.toBeInTheDocument()
})
