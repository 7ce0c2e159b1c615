import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { AuthApi } from '@/api/AuthApi'
import { getCodeImg } from '@/api/LoginApi'
import { messageError } from '@/constants/toasts'
import { useAuthCaptcha } from './useAuthCaptcha'

vi.mock('@/api/LoginApi')
vi.mock('@/constants/toasts')

test('ignores responses and failures of a server that is no longer chosen', async () => {
  const replies: ((name: string) => void)[] = []
  vi.mocked(getCodeImg).mockImplementation(
    () =>
      new Promise((resolve, reject) =>
        replies.push((name) => (name ? resolve({ img: name, uuid: name }) : reject(new Error('timeout')))),
      ),
  )
  const ids: string[] = []
  const captcha = effectScope().run(() => useAuthCaptcha((uuid) => ids.push(uuid)))
  const asked = [captcha?.getCode(), captcha?.getCode()]
  AuthApi.setIp('other.example')
  asked.push(captcha?.getCode(), captcha?.getCode())
  for (const [reply, name] of ['former', '', 'new', ''].entries()) replies[reply]?.(name)
  await Promise.all(asked)
  expect([captcha?.codeUrl.value, ids]).toEqual(['data:image/gif;base64,new', ['new']])
  expect(messageError).toHaveBeenCalledExactlyOnceWith('timeout')
})
