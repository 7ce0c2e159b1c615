import { mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { messageError } from '@/constants/toasts'
import { i18n, updateI18nLocale } from '@/locales'
import { store } from '@/locales/localeStore'
import { compressImage } from '@/utils/compressImage'
import AvatarUpload from './AvatarUpload.vue'

vi.mock('@/constants/toasts')
vi.mock('@/utils/compressImage')
afterEach(() => {
  vi.unstubAllGlobals()
  vi.clearAllMocks()
})

async function choose(answer: unknown) {
  updateI18nLocale('en-US')
  const send = vi.fn(async (_url: string, _init: { body: FormData }) => {
    if (answer === 'none') throw new TypeError('Failed to fetch')
    return Response.json(answer)
  })
  vi.stubGlobal('fetch', send)
  const wrapper = mount(AvatarUpload, { global: { plugins: [store, i18n] } })
  const input = wrapper.get<HTMLInputElement>('input[type=file]')
  Object.defineProperty(input.element, 'files', { value: [new File(['large'], 'me.png')] })
  await input.trigger('change')
  await vi.waitFor(() =>
    expect(vi.mocked(messageError).mock.calls.length + (wrapper.emitted().uploadSuccess?.length ?? 0)).toBe(1),
  )
  return { wrapper, send }
}

test('uploads the compressed image and emits its URL', async () => {
  const small = new File(['small'], 'me.jpg')
  vi.mocked(compressImage).mockResolvedValue(small)
  const { wrapper, send } = await choose({ code: 200, data: { url: '/files/me.jpg' } })
  expect(wrapper.emitted('uploadSuccess')).toEqual([['/files/me.jpg']])
  const body = send.mock.calls[0]?.[1].body
  expect(body?.get('type')).toBe('file')
  expect(body?.get('file')).toHaveProperty('name', 'me.jpg')
})

test.each([
  [{ code: 500, msg: 'Too large' }, 'Too large'],
  [{ code: 200, data: {} }, 'Upload failed'],
  [{ code: 200 }, 'Upload failed'],
  ['none', 'Unable to reach the server'],
])('the response %j shows an error', async (answer, text) => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.mocked(compressImage).mockResolvedValue(new File([''], 'me.jpg'))
  const { wrapper } = await choose(answer)
  expect(wrapper.emitted('uploadSuccess')).toBeUndefined()
  expect(messageError).toHaveBeenCalledExactlyOnceWith(text)
})

test('uploads no file that is not an image', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  vi.mocked(compressImage).mockRejectedValue(new Error('no picture'))
  const { send } = await choose({ code: 200 })
  expect(messageError).toHaveBeenCalledExactlyOnceWith('Failed to process the file')
  expect(send).not.toHaveBeenCalled()
})
