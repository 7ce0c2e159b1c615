import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { messageWarning } from '@/constants/toasts'
import { i18n, updateI18nLocale } from '@/locales'
import { store } from '@/locales/localeStore'
import { useUserStore } from '@/store/userStore'
import { type IWindowControl, windowControlKey } from '@/view-logic/platform/windowControl'
import { CloudDiskApi } from '../api/CloudDiskApi'
import { CloudDiskType } from '../types'
import RecycleBin from './RecycleBin.vue'

vi.mock('@/constants/toasts')
vi.mock('vue-router')

const windowControl = { isWeb: true } as IWindowControl
const open = (diskType: CloudDiskType) =>
  mount(RecycleBin, {
    props: { diskType },
    global: { plugins: [store, i18n], provide: { [windowControlKey as symbol]: windowControl } },
  })

beforeEach(() => {
  updateI18nLocale('en-US')
  vi.spyOn(CloudDiskApi, 'getRecycleItems').mockResolvedValue({
    content: [{ id: '1', entryType: 'FILE', name: 'a.txt' }],
    totalElements: 1,
  })
})
afterEach(() => {
  useUserStore(store).resetState()
  vi.restoreAllMocks()
})

test('loads the team bin as soon as the user has a department', async () => {
  useUserStore(store).setUser({ id: '1', name: '', deptId: 'null' })
  const bin = open(CloudDiskType.TEAM)
  await flushPromises()
  const noDepartment = 'Your account has no department assigned, so the team recycle bin is unavailable'
  expect(bin.text()).toContain(noDepartment)
  await bin
    .findAll('button')
    .find((button) => button.text() === 'Refresh')
    ?.trigger('click')
  expect(messageWarning).toHaveBeenCalledExactlyOnceWith(noDepartment)
  expect(CloudDiskApi.getRecycleItems).not.toHaveBeenCalled()

  useUserStore(store).setUser({ id: '1', name: '', deptId: '7' })
  await flushPromises()
  expect(bin.text()).toContain('a.txtRoot directory')
  expect(CloudDiskApi.getRecycleItems).toHaveBeenCalledExactlyOnceWith('team', { page: 1, size: 20, deptId: '7' })
  await bin.setProps({ diskType: CloudDiskType.PERSONAL })
  await flushPromises()
  expect(bin.text()).toContain('Personal Recycle Bin')
  expect(CloudDiskApi.getRecycleItems).toHaveBeenLastCalledWith('personal', { page: 1, size: 20 })
})

test('forgets the selection when the bin is opened again, even if it fails to load', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const bin = open(CloudDiskType.PERSONAL)
  await flushPromises()
  await bin.get('tbody input').setValue(true)
  expect(bin.text()).toContain('1 items selected')
  bin.unmount()

  vi.mocked(CloudDiskApi.getRecycleItems).mockRejectedValue('down')
  const again = open(CloudDiskType.PERSONAL)
  await flushPromises()
  expect(again.text()).toContain('a.txt')
  expect(again.text()).toContain('0 items selected')
})
