import { beforeEach, expect, test, vi } from 'vitest'
import { MeetingApi } from './MeetingApi'

const server = vi.fn<typeof fetch>()
const answer = (data: unknown) =>
  server.mockImplementationOnce(async () => new Response(JSON.stringify({ code: 200, data })))

beforeEach(() => {
  server.mockReset()
  server.mockImplementation(async () => new Response(JSON.stringify({ code: 200 })))
  vi.stubGlobal('fetch', server)
})

test.each([
  [() => MeetingApi.search({}), '/search'],
  [
    () => MeetingApi.search({ endStatus: 'finished', timeRange: 'week', pageNum: 1, pageSize: 20 }),
    '/search?endStatus=1&timeRange=this_week&pageNum=1&pageSize=20',
  ],
  [() => MeetingApi.search({ myCreate: false, timeRange: '', pageNum: 0 }), '/search?myCreate=false'],
  [() => MeetingApi.stopRecord('a/b?c', 'd&e'), '/record/a%2Fb%3Fc/stop?recordId=d%26e'],
])('%s requests %s', async (call, address) => {
  await call()
  expect(String(server.mock.calls[0]?.[0]).split('/plugin/meeting')[1]).toBe(address)
})

test.each([
  [
    { id: '1', startTime: 1000, endTime: '61000' },
    { recordId: '1', startTime: 1000, endTime: 61_000, duration: 60_000 },
  ],
  [
    { recordId: '2', id: '1', startTime: 5, endTime: 5 },
    { recordId: '2', duration: undefined },
  ],
  [
    { recordId: '2', startTime: 'abc', duration: '0', size: null },
    { startTime: undefined, duration: 0, size: undefined },
  ],
])('a recording that comes as %o', async (stored, read) => {
  answer([stored])
  expect((await MeetingApi.listRecords('7'))[0]).toMatchObject(read)
})
