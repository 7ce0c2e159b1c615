import { beforeEach, expect, test, vi } from 'vitest'
import { clearToken, setPendingPasswordChange, setToken } from '@/api/session'
import { guard, router } from '.'
import { loadPluginRoutes, processPluginRoutes } from './pluginRoutes'

beforeEach(() => {
  clearToken()
  setPendingPasswordChange(false)
})

test.each([
  ['/index/chat', '/', true, '/index/system/pwd'],
  ['/INDEX/chat', '/', true, '/index/system/pwd'],
  ['/index/system/pwd', '/', true, true],
  ['/', true, true, '/index/system/pwd'],
  ['/checkLogin', true, true, '/index/system/pwd'],
])(
  '%s leads to %j when signed out, to %j when signed in, to %j while the password must be changed',
  (path, out, signedIn, pending) => {
    const lead = () => guard(router.resolve(path))
    expect(lead()).toBe(out)
    setToken('token')
    expect(lead()).toBe(signedIn)
    setPendingPasswordChange(true)
    expect(lead()).toBe(pending)
  },
)

test('in a browser, an unknown address leads to the chats', () => {
  vi.stubEnv('VITE_TYPE', 'WEB')
  expect(guard(router.resolve('/nowhere'))).toBe('/index/chat')
  vi.unstubAllEnvs()
})

test('plug-in routes are added to the main frame, to a group by their first segment, or standalone', () => {
  const page = { render: () => null }
  const tree = [{ path: '/index', children: [{ path: 'chat', component: page }] }]
  const top = processPluginRoutes(
    [
      { path: '/index/disk/personal', component: page },
      { path: '/check', component: page },
      { path: '/check/more', component: page },
      { path: '/cut', component: page, meta: { standalone: true } },
      { path: '/', component: page },
    ],
    tree,
  )
  expect(tree[0]?.children.map(({ path }) => path)).toEqual(['chat', 'disk/personal'])
  expect(top).toMatchObject([
    { path: '/check', name: 'check-group', children: [{ path: '' }, { path: 'more' }] },
    { path: '/cut', meta: { standalone: true } },
  ])
})

test('a plug-in whose routes fail to load is named in the log and does not affect the others', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  vi.doMock('../plugins/files/routes', () => Promise.reject(new Error('broken')))
  vi.doMock('../plugins/oauth2/routes', () => ({ default: undefined, routes: [] }))
  vi.resetModules()
  const paths = (await loadPluginRoutes()).map(({ path }) => path)
  expect(paths).toEqual(expect.arrayContaining(['/index/cloud-disk', '/index/tiqmail']))
  expect(paths).not.toContain('/index/files')
  expect(log.mock.calls.map(([, file]) => file).sort()).toEqual([
    '../plugins/files/routes.ts',
    '../plugins/oauth2/routes.ts',
  ])
})
