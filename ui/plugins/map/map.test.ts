import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, shallowRef } from 'vue'
import { useChatStore } from '@/store/chatStore'
import { useUserStore } from '@/store/userStore'
import type { AMapAddress, AMapApi, AMapPlace, MapView } from './api/amap'
import { loadAmapScript } from './api/loadAmapScript'
import { MapChatViewPlugin } from './index'
import { namelessPlace, readLocation, withNearestName } from './utils/places'
import { useMap } from './view-logic/useMap'
import { useMapPicker } from './view-logic/useMapPicker'

let scope = effectScope()
beforeEach(() => {
  scope = effectScope()
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockReturnValue()
})
afterEach(() => {
  scope.stop()
  delete window.AMap
  for (const script of document.querySelectorAll('script')) script.remove()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

type Answer<Result> = (status: string, result: Result) => void

/** A mock map service whose responses the test sends. */
function createService() {
  const searches: { keyword: string; answer: Answer<{ poiList?: { pois?: AMapPlace[] } }> }[] = []
  const questions: Answer<{ regeocode?: AMapAddress }>[] = []
  const clicks: ((event: { lnglat: { lng: number; lat: number } }) => void)[] = []
  const destroy = vi.fn()
  const markers = new Set<object>()
  const amap: AMapApi = {
    Map: class {
      on = (_: string, listener: (typeof clicks)[number]) => clicks.push(listener)
      setZoomAndCenter = vi.fn()
      add = (marker: object) => markers.add(marker)
      remove = (marker: object) => markers.delete(marker)
      addControl = vi.fn()
      destroy = destroy
    },
    Marker: class {
      on = vi.fn()
      constructor(readonly options: object) {}
    },
    InfoWindow: class {
      open = vi.fn()
    },
    Pixel: class {},
    PlaceSearch: class {
      search = (keyword: string, answer: (typeof searches)[number]['answer']) => searches.push({ keyword, answer })
    },
    Geocoder: class {
      getAddress = (_: unknown, answer: (typeof questions)[number]) => questions.push(answer)
    },
    Geolocation: class {
      getCurrentPosition = vi.fn()
    },
    plugin: (_, ready) => ready(),
  }
  const click = (lng: number, lat: number) => clicks[0]?.({ lnglat: { lng, lat } })
  return { amap, searches, questions, markers, destroy, click }
}

const script = () => document.querySelector<HTMLScriptElement>('script[src*="/maps"]')

test('parallel calls share one load of the map service, and a failed load can be repeated', async () => {
  await expect(loadAmapScript('')).rejects.toThrow('缺少高德地图配置：VITE_AMAP_KEY')
  const { amap } = createService()
  for (const fail of [() => script()?.onerror?.('no line'), () => vi.advanceTimersByTime(20_000)]) {
    const both = Promise.allSettled([loadAmapScript('key', 'code'), loadAmapScript('key', 'code')])
    expect(document.querySelectorAll('script')).toHaveLength(1)
    fail()
    expect((await both).map(({ status }) => status)).toEqual(['rejected', 'rejected'])
    expect(script()).toBeNull()
  }
  const again = loadAmapScript('key', 'code')
  expect(script()?.src).toMatch(/\/maps\?v=2\.0&key=key$/)
  expect(window._AMapSecurityConfig).toEqual({ securityJsCode: 'code' })
  window.AMap = amap
  script()?.dispatchEvent(new Event('load'))
  expect(await again).toBe(amap)
})

test('shows no map if its element is gone, and destroys the map on unmount', async () => {
  const { amap, destroy } = createService()
  const setUpMap = vi.fn()
  const element = shallowRef<HTMLElement | null>(document.createElement('div'))
  const map = scope.run(() => useMap(element, setUpMap))
  const view: MapView = { zoom: 15, center: [1, 2] }
  window.AMap = amap
  const late = map?.initMap(view)
  element.value = null
  await late
  expect(setUpMap).not.toHaveBeenCalled()
  element.value = document.createElement('div')
  await map?.initMap(view)
  expect([setUpMap.mock.calls.length, map?.state.value]).toEqual([1, 'shown'])
  scope.stop()
  expect(destroy).toHaveBeenCalledOnce()
})

function openPicker() {
  const service = createService()
  const picker = scope.run(useMapPicker)
  if (!picker) throw new Error('No scope')
  picker.setUpMap(new service.amap.Map(document.body, picker.start), service.amap)
  return { ...service, ...picker }
}

test('a click selects at once, and ignores the address of an earlier click', () => {
  const { click, questions, selected, markers, choose } = openPicker()
  const answer = (formattedAddress: string) => questions.shift()?.('complete', { regeocode: { formattedAddress } })
  click(116.397428, 39.90923)
  const text = '116.39743, 39.90923'
  expect(selected.value).toEqual({ name: text, address: text, longitude: 116.397428, latitude: 39.90923 })
  click(1, 2)
  answer('Old')
  expect(selected.value).toMatchObject({ name: '1.00000, 2.00000', longitude: 1 })
  answer('New')
  expect(selected.value).toMatchObject({ name: 'New', address: 'New', longitude: 1 })
  click(3, 4)
  choose({ name: 'Gate', address: '', position: [5, 6] })
  choose({ name: 'Nowhere', address: '' })
  answer('Old')
  expect(selected.value).toEqual({ name: 'Gate', address: '', longitude: 5, latitude: 6 })
  expect([...markers]).toEqual([expect.objectContaining({ options: { position: [5, 6] } })])
})

test('shows results for the current keyword only, and searches once per keyword', () => {
  const { keyword, results, searches, search, searchSoon, isSearching, choose } = openPicker()
  const type = (text: string) => {
    keyword.value = text
    searchSoon()
  }
  const answer = (name: string) =>
    searches.shift()?.answer('complete', { poiList: { pois: [{ name, district: 'D' }] } })
  type('   ')
  vi.advanceTimersByTime(300)
  expect(searches).toEqual([])
  type('gate')
  search()
  vi.advanceTimersByTime(300)
  search()
  expect(searches.map((one) => one.keyword)).toEqual(['gate'])
  type('gate 2')
  expect(isSearching.value).toBe(false)
  vi.advanceTimersByTime(300)
  answer('Gate 1')
  expect(results.value).toEqual([])
  answer('Gate 2')
  expect(results.value).toEqual([{ name: 'Gate 2', address: 'D', position: undefined }])
  choose({ name: 'Gate 2', address: 'D', position: [1, 2] })
  vi.advanceTimersByTime(300)
  expect([keyword.value, results.value, searches]).toEqual(['Gate 2', [], []])
})

test.each<[string, AMapAddress, string]>([
  ['a place', { pois: [{ name: 'Café' }], crosses: [{ crossings: 'A and B' }] }, 'Café'],
  ['a crossing', { pois: [], crosses: [{ crossings: 'A and B' }], roads: [{ name: 'A' }] }, 'A and B'],
  ['the road of one', { crosses: [{ crossings: [], first_road_name: 'A' }] }, 'A'],
  ['a road', { roads: [{ name: 'A' }], addressComponent: { township: 'T' } }, 'A'],
  ['its part of town', { addressComponent: { neighborhood: { name: [] }, township: 'T' } }, 'T'],
  ['its address', { pois: [{ name: [] }], addressComponent: { township: 'T' } }, 'Address'],
])('names a position by %s', (_what, found, name) => {
  expect(withNearestName(namelessPlace([1, 2]), { formattedAddress: 'Address', ...found })).toMatchObject({ name })
})

test.each<[string, unknown, ReturnType<typeof readLocation>]>([
  ['JSON text', '{"name":"A","longitude":"1.5 east","latitude":-2}', { name: 'A', address: '', position: [1.5, -2] }],
  ['a record without a number', { address: 'B', longitude: '', latitude: 2 }, { name: '', address: 'B' }],
  ['the text "null"', 'null', { name: '', address: '' }],
])('reads a place from %s', (_what, extend, place) => {
  expect(readLocation(extend)).toEqual(place)
})

test('sends a place without a name, but not to a chat that is gone', () => {
  useUserStore().setUser({ id: 'me', name: 'Me' })
  const chats = useChatStore()
  chats.chats = [{ id: 'team', type: 'group', name: 'Team', avatar: '' }]
  const place = { name: '', address: 'A', latitude: 1, longitude: 2 }
  for (const chat of ['team', 'gone']) new MapChatViewPlugin().sendLocation(chat, place)
  expect(chats.chatMessage).toEqual({
    team: [expect.objectContaining({ messageType: 'location', content: '[位置]位置', extend: place })],
  })
  chats.resetState()
})
