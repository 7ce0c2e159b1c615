/*
 * Tests the running server from outside, over HTTP on port 8080 and WebSocket on port 9326, while
 * server.control acts for other people and switches faults on. signIn combines an HTTP client and
 * a connected socket for one person, and most tests compare what two such clients receive. One
 * server and its data serve the whole file, so messages, friendships and memberships from one test
 * are still there in the next. That is why tests look for their own ids or texts, or empty the
 * received frames first.
 */
import { afterAll, describe, expect, it, vi } from 'vitest'
import { WebSocket } from 'ws'
import { startServerSomewhere } from '../../test/server'
import type { ChatType } from '../../ui/enum'
import type { Chat, Friend, Group, Message, SaResult, SendInfo, UploadFileInfo, User } from '../../ui/types'
import { startServer } from './index'
import { newId } from './state/organisation'

/**
 * Started once for the file, before any test is registered. Closing it at the end frees the ports.
 */
const { host, server } = await startServerSomewhere()
afterAll(() => server.close())

/**
 * Gives two ways to make a request: call returns the whole envelope, which tests of refusals need,
 * and data returns only its content. The HTTP status is not looked at, since the outcome is read
 * from the code in the body. Leave out the token for requests made before signing in.
 */
function api(token = '') {
  const call = async <T>(method: string, path: string, body?: unknown) => {
    // The language header decides the wording of refusals, and the sign-in test expects the
    // English one.
    const headers = { 'Content-Type': 'application/json', 'Accept-Language': 'en-US', 'sa-token': token }
    // fetch throws if a GET request has a body. For other methods without a body, JSON.stringify
    // returns undefined, and an empty text is sent instead.
    const response = await fetch(`http://${host}:8080${path}`, {
      method,
      headers,
      body: method === 'GET' ? undefined : (JSON.stringify(body) ?? ''),
    })
    return (await response.json()) as SaResult<T>
  }
  const data = async <T>(method: string, path: string, body?: unknown) => (await call<T>(method, path, body)).data as T
  return { call, data }
}

/** A client's WebSocket after its "ready" frame, with all frames received since. */
async function connect(token: string, uuid: string) {
  const socket = new WebSocket(`ws://${host}:9326?lang=en-US`)
  const frames: SendInfo<Message & Record<string, unknown>>[] = []
  // Listening starts before the socket opens, so no early frame is missed. The plain text "pong"
  // is no JSON and would make the parser throw.
  socket.on('message', (text) => {
    if (String(text) !== 'pong') frames.push(JSON.parse(String(text)))
  })
  // A ws socket throws when something is sent while it is still connecting.
  await new Promise((resolve) => socket.on('open', resolve))
  const send = (code: string, message: object) => socket.send(JSON.stringify({ code, message }))
  send('ready', { token, client: 'pc', uuid })
  return {
    socket,
    frames,
    send,
    texts: () => frames.filter(({ code }) => code === 'message').map(({ message }) => message?.content),
    // Finds the first frame with this code since the connection or since frames was emptied, not
    // the next one to arrive. If an earlier step may have caused such a frame, empty frames before
    // the step under test. The failing expectation makes waitFor try again until its time is up.
    next: (code: string) => vi.waitFor(() => frames.find((frame) => frame.code === code)?.message ?? expect.fail(code)),
    /** Resolves when the server has handled all frames sent before and knows that its own arrived. */
    settle: () =>
      new Promise<void>((resolve) => {
        // The ping queues behind the frames sent before it, so its pong shows that they were read.
        // The short wait leaves time for what they set off. Tests call this before they claim that
        // something did not arrive.
        socket.once('pong', () => setTimeout(resolve, 20))
        socket.ping()
      }),
  }
}

/**
 * Skips the login form by taking a token straight from the control. Without a uuid, a second call
 * for the same person means the same device; pass one to get a second device.
 */
async function signIn(loginName: string, uuid = `${loginName}'s computer`) {
  const token = server.control.signIn(loginName, { deviceId: uuid, clientName: uuid })
  const calls = api(token)
  const me = await calls.data<User>('GET', '/tiq/server/users/my')
  const client = await connect(token, uuid)
  // Sends without waiting for the echo and returns the message, so a test can find it by id or
  // send it again. The fields in more come last and replace the defaults, such as the chat type.
  const write = (content: string, chatId: string, more: object = {}) => {
    const message = { id: newId(), chatId, fromId: me.id, chatType: 'friend', messageType: 'text', content, ...more }
    client.send('message', message)
    return message
  }
  return { ...client, ...calls, me, token, write }
}

const history = ({ data, me }: Awaited<ReturnType<typeof signIn>>, chatId: string, type: ChatType = 'friend') =>
  data<Message[]>('GET', `/tiq/sdk/message/query?chatId=${chatId}&fromId=${me.id}&type=${type}&pageSize=100`)

it('signs in with captcha and password, and explains a refusal in the caller’s language', async () => {
  const { call, data } = api()
  const attempt = async (password: string) => {
    // Each attempt fetches a captcha of its own, and the control looks up the solution by its
    // uuid.
    const { uuid } = await data<{ uuid: string }>('GET', '/captchaImage?version=5.0.3')
    return call<{ token: string }>('POST', '/login', {
      username: 'emma',
      password,
      code: server.control.captcha(uuid),
      uuid,
    })
  }
  expect(await attempt('wrong')).toMatchObject({
    code: 401,
    msg: 'Wrong account or password.',
    data: { errorCode: 'INVALID_CREDENTIALS' },
  })
  const { data: session } = await attempt('Practice1')
  expect((await api(session?.token).data<User>('GET', '/tiq/server/users/my')).name).toBe('Emma Clarke')
})

it('signs in with a confirmed QR code, but not with a cancelled one', async () => {
  const { data } = api()
  const generate = () => data<{ qrcodeId: string }>('GET', '/qrcode/generate?clientName=Desktop&deviceId=desk')
  const status = (id: string) => data<{ status: string; token?: string }>('GET', `/qrcode/status?qrcodeId=${id}`)
  // The control's scan, confirm and cancel name no code, so the order matters: generate a code
  // first, then scan, then confirm or cancel.
  const { qrcodeId } = await generate()
  server.control.scan('emma')
  expect(await status(qrcodeId)).toMatchObject({ status: 'SCANNED', user: { name: 'Emma Clarke' } })
  server.control.confirm()
  // The token arrives with the status once the sign-in is confirmed. The session it opens carries
  // the device id and name given when the code was generated.
  const { token } = await status(qrcodeId)
  expect(await api(token).data('GET', '/tiq/server/sessions/my')).toContainEqual(
    expect.objectContaining({ deviceId: 'desk', clientName: 'Desktop', loginType: 'qrcode', current: true }),
  )
  const other = await generate()
  server.control.scan('emma')
  server.control.cancel()
  // A cancelled sign-in can't be confirmed afterwards, and the failed try leaves the status as it
  // was.
  expect(() => server.control.confirm()).toThrow()
  expect(await status(other.qrcodeId)).toMatchObject({ status: 'CANCELLED' })
})

describe('a message', () => {
  it('delivers a message, echoes it, marks it as read and recalls it', async () => {
    const [emma, james] = await Promise.all([signIn('emma'), signIn('james')])
    // Waits for frames that are still on their way from sign-in, then drops them, so that next
    // finds those of this test. Setting the length empties the arrays in place; a new array would
    // not be seen by texts and next, which keep using the old one.
    await Promise.all([emma.settle(), james.settle()])
    emma.frames.length = james.frames.length = 0
    const { id } = emma.write('Hello', james.me.id)
    const echo = await emma.next('message')
    expect(echo).toMatchObject({ id, chatId: james.me.id, timestamp: expect.any(Number) })
    // The receiver gets the same message as the sender's echo, with the same timestamp and with
    // chatId still naming the receiver.
    expect(await james.next('message')).toEqual(echo)

    // For james the chat is named by the other person, so chatId is emma's id here.
    james.send('read', { id: newId(), chatId: emma.me.id, fromId: james.me.id, chatType: 'friend' })
    const read = await emma.next('read')
    expect(read.fromId).toBe(james.me.id)
    // The fallback makes the comparison fail if the echo had no timestamp.
    expect(read.timestamp).toBeGreaterThanOrEqual(echo.timestamp ?? Number.POSITIVE_INFINITY)

    emma.send('back', { ...echo })
    expect(await james.next('back')).toMatchObject({ id, fromId: emma.me.id })
    // A recalled message keeps its entry and id in the history; its type and content are replaced.
    expect((await history(james, emma.me.id)).at(-1)).toMatchObject({ id, messageType: 'back', content: '' })
  })

  it('stores a message once if it is sent again, and repeats the echo', async () => {
    const [emma, james] = await Promise.all([signIn('emma'), signIn('james')])
    // The server stores and delivers the message, but emma is not told, as if the echo had been
    // lost on the way. Her client then sends it again.
    server.control.echo('emma', { lose: true })
    const message = emma.write('Once', james.me.id)
    await emma.settle()
    expect(emma.texts()).not.toContain('Once')
    // The same object goes out again, so the id is the same, and the id is how the copy is
    // recognised.
    emma.send('message', message)
    await vi.waitFor(() => expect(emma.texts()).toContain('Once'))
    // Lets a second copy reach james if there were one. Without this wait the count could be taken
    // too early.
    await james.settle()
    expect(james.texts().filter((text) => text === 'Once')).toHaveLength(1)
    expect((await history(emma, james.me.id)).filter(({ id }) => id === message.id)).toHaveLength(1)
  })

  it('resends missed messages in order, also those lost on a dead connection', async () => {
    const sofia = await signIn('sofia')
    server.control.say('emma', 'sofia', 'seen')
    await vi.waitFor(() => expect(sofia.texts()).toContain('seen'))
    await sofia.settle()
    // From here on sofia's socket stays open but receives nothing, like a connection that died
    // unnoticed.
    server.control.silence('sofia')
    server.control.say('emma', 'sofia', 'swallowed')
    await sofia.settle()
    // Drops the connection without a closing handshake. The next two messages are sent while sofia
    // is offline.
    sofia.socket.terminate()
    for (const text of ['one', 'two']) server.control.say('emma', 'sofia', text)
    // The same token and device continue the session. Only the last three texts are compared,
    // because older messages may come before them.
    const back = await connect(sofia.token, "sofia's computer")
    // Messages that arrived just before the disconnect are sent again.
    await vi.waitFor(() => expect(back.texts().slice(-3)).toEqual(['swallowed', 'one', 'two']))

    // The client is empty after a sign-out: the next session receives all unread messages.
    const again = await signIn('sofia')
    // Nothing was marked as read, so "seen" comes again too, although the earlier session had
    // received it.
    await vi.waitFor(() => expect(again.texts().slice(-4)).toEqual(['seen', 'swallowed', 'one', 'two']))
  })

  it('delivers a file message after the upload, and echoes it once to each device of the sender', async () => {
    const [emma, phone, james] = await Promise.all([signIn('emma'), signIn('emma', 'phone'), signIn('james')])
    // A random hash makes the file new to the server on each run. The size matches the five bytes
    // of "hello" sent below.
    const file = { fileHash: crypto.randomUUID(), fileExt: 'txt', fileSize: 5, fileName: 'note.txt' }
    const info = await emma.data<UploadFileInfo>('POST', '/tiq/upload/preUpload', file)
    const { id } = emma.write('', james.me.id, { messageType: 'file', extend: info })
    const copies = ({ frames }: typeof emma) => frames.filter(({ message }) => message?.id === id)
    // Before the upload both of emma's devices see the message as not uploaded, and james must not
    // see it yet.
    for (const device of [emma, phone])
      await vi.waitFor(() => expect(copies(device)[0]?.message?.extend?.uploaded).toBe(false))
    expect(copies(james)).toEqual([])

    const body = new FormData()
    body.append('file', new Blob(['hello']), 'note.txt')
    // The file-hash header ties the upload to the announced file. No content type is set, because
    // fetch has to add the multipart boundary itself.
    const headers = { 'sa-token': emma.token, 'file-hash': file.fileHash }
    await fetch(`http://${host}:8080/tiq/upload`, { method: 'POST', headers, body })
    await vi.waitFor(() => expect(copies(james)[0]?.message?.extend?.uploaded).toBe(true))
    // Gives a second echo time to arrive before the copies are counted: the finished upload must
    // not cause one.
    await Promise.all([emma.settle(), phone.settle()])
    expect([emma, phone].map((device) => copies(device).length)).toEqual([1, 1])
    expect(await (await fetch(`${info.url}?_uploaded=true`)).text()).toBe('hello')
  })

  // A value of "to" is either a group's name or a login name. The first two cases differ in who is
  // muted: everyone but the owner, or one member.
  it.each([
    { from: 'james', to: '公司公告 Announcements', errorCode: 'GROUP_MUTED' },
    { from: 'zhangwei', to: '周末爬山 Hiking', errorCode: 'GROUP_MUTED' },
    { from: 'james', to: '青禾全员 Everyone', extend: { atAll: true }, errorCode: 'AT_ALL_OWNER_ONLY' },
    { from: 'james', to: '品牌升级小组', errorCode: 'NOT_GROUP_MEMBER' },
    { from: 'tom', to: 'wangfang', errorCode: 'STRANGER_NOT_ALLOWED' },
  ])('refuses $from in $to: $errorCode', async ({ from, to, extend, errorCode }) => {
    // lilei looks up the target, because the sender may not belong to the group and so could not
    // find it in a list of their own.
    const [sender, lilei] = await Promise.all([signIn(from), signIn('lilei')])
    const groups = await lilei.data<Group[]>('GET', '/tiq/server/groups')
    const group = groups.find(({ name }) => name === to)
    const [peer] = await lilei.data<User[]>('GET', `/tiq/server/users/search?mobile=${to}`)
    const chatType = group ? 'group' : 'friend'
    // The group wins over a person found by the same text. An undefined extend disappears when the
    // message is turned into JSON.
    const { id, chatId } = sender.write('Hi', group?.id ?? peer?.id ?? '', { chatType, extend })
    expect(await sender.next('send-error')).toMatchObject({ errorCode, messageId: id, chatId, chatType })
  })
})

it('signs out a device: notifies its WebSocket and refuses its calls with the name of the other device', async () => {
  const [old, current] = [await signIn('chenjing', 'old laptop'), await signIn('chenjing', 'new laptop')]
  // The newer device signs out the older one; the name in the refusal below is that of the device
  // that did it.
  await current.call('POST', '/tiq/server/sessions/kick?deviceId=old%20laptop')
  expect(await old.next('other-login')).toMatchObject({ kickUuid: 'old laptop', newClientName: 'new laptop' })
  expect(await old.call('GET', '/tiq/server/friends')).toMatchObject({
    code: 401,
    data: { kickedByDevice: 'new laptop' },
  })
  server.control.say('emma', 'chenjing', 'secret')
  // Once the current device has the message, a copy for the old one would be on its way as well.
  // Settling the old socket then makes its absence meaningful.
  await vi.waitFor(() => expect(current.texts()).toContain('secret'))
  await old.settle()
  expect(old.texts()).not.toContain('secret')
  // A socket with an unknown token is told which of its frames failed.
  expect(await (await connect('forged', 'x')).next('ws-error')).toMatchObject({ originalCode: 'ready' })
})

it('accepts a friend request and notifies both users', async () => {
  const [tom, james] = await Promise.all([signIn('tom'), signIn('james')])
  // The seed contains a request from tom to james, which this test uses up.
  const [request] = await tom.data<Friend[]>('GET', '/tiq/server/friends/sentList')
  expect(request).toBeDefined()
  await james.call('POST', '/tiq/server/friends/agree', tom.me.id)
  await Promise.all([tom.next('friend-request'), james.next('friend-request')])
  expect(await tom.data('GET', `/tiq/server/friends/isFriend?friendId=${james.me.id}`)).toBe(true)
  // Agreeing a second time is refused, since the request no longer exists.
  expect(await james.call('POST', '/tiq/server/friends/agree', tom.me.id)).toMatchObject({
    data: { errorCode: 'FRIEND_REQUEST_NOT_FOUND' },
  })
})

it('adds a reviewed member to a group and notifies the others', async () => {
  const [emma, lilei] = await Promise.all([signIn('emma'), signIn('lilei')])
  // The group comes from emma's own list, so she is a member, but lilei owns it and has to approve
  // new members.
  const group = (await emma.data<Group[]>('GET', '/tiq/server/groups')).find(
    ({ inviteCheck, master }) => inviteCheck === '1' && master === lilei.me.id,
  )
  const [tom] = await emma.data<User[]>('GET', '/tiq/server/users/search?mobile=tom')
  const [chenjing] = await emma.data<User[]>('GET', '/tiq/server/users/search?mobile=chenjing')
  expect(tom).toBeDefined()
  // The invitation only leads to a request. chenjing joins when lilei agrees below.
  expect(await emma.data('POST', `/tiq/server/groups/${group?.id}/users`, [chenjing?.id])).toEqual([])
  await lilei.next('group-request')
  const waiting = await lilei.data<{ id: string; userId: string }[]>(
    'GET',
    `/tiq/server/groupInvites?groupId=${group?.id}`,
  )
  // Other invitations may be waiting for the same group, so this one is picked by user.
  const invite = waiting.find(({ userId }) => userId === chenjing?.id)
  await lilei.call('POST', `/tiq/server/groupInvites/agree/${invite?.id}`)
  expect(await emma.next('group-user-update')).toMatchObject({ groupId: group?.id, userId: chenjing?.id })
  const members = await emma.data<User[]>('GET', `/tiq/server/groups/${group?.id}/users`)
  expect(members.map(({ id }) => id)).toContain(chenjing?.id)
})

describe('faults', () => {
  // Faults are set for a method and path written like this. The request needs no token, which
  // keeps sign-in out of these tests.
  const call = 'GET /tiq/server/config/branding'
  const ask = () => fetch(`http://${host}:8080/tiq/server/config/branding`)

  it('refuses, fails, loses or swaps the next response to a call, and only that one', async () => {
    // Each fault is used up by the one request after it, so the next can be set at once.
    server.control.answer(call, { refuse: { errorCode: 'CONFLICT', msg: 'Busy' } })
    expect(await (await ask()).json()).toMatchObject({ code: 500, msg: 'Busy', data: { errorCode: 'CONFLICT' } })
    server.control.answer(call, { status: 502 })
    expect((await ask()).status).toBe(502)
    server.control.answer(call, { data: false })
    expect(await (await ask()).json()).toEqual({ code: 200, data: false })
    server.control.answer(call, { lose: true })
    await expect(ask()).rejects.toThrow()
    server.control.answer(call, { swap: true })
    const order: string[] = []
    // The first response is held back until the second has gone out. The pause lets the first
    // request reach the server before the second is made.
    const first = ask().then(() => order.push('first'))
    await new Promise((resolve) => setTimeout(resolve, 50))
    await ask().then(() => order.push('second'))
    await first
    expect(order).toEqual(['second', 'first'])
  })

  it('holds a call or its response until released, and ignores a held call that the client aborts', async () => {
    const { token, data, me } = await signIn('james')
    const update = 'PUT /tiq/server/users/update'
    const name = async () => (await data<User>('GET', '/tiq/server/users/my')).name
    const rename = (name: string, signal?: AbortSignal) => {
      const headers = { 'Content-Type': 'application/json', 'sa-token': token }
      const body = JSON.stringify({ ...me, name })
      return fetch(`http://${host}:8080/tiq/server/users/update`, { method: 'PUT', headers, body, signal })
    }
    // Holding the answer still carries out the call: the new name can be read while the response
    // is outstanding.
    server.control.answer(update, { hold: 'answer' })
    // Shows whether the response has come without waiting for it.
    let isAnswered = false
    const answered = rename('Jim').then(() => {
      isAnswered = true
    })
    await vi.waitFor(async () => expect(await name()).toBe('Jim'))
    expect(isAnswered).toBe(false)
    server.control.release(update)
    await answered

    // Holding the call delays the work itself, here for the next two requests. The name therefore
    // stays "Jim" until the release, and then only the request that was not aborted takes effect.
    server.control.answer(update, { hold: 'call' }, 2)
    const givenUp = new AbortController()
    const [first, second] = [rename('Jimmy', givenUp.signal), rename('James')]
    givenUp.abort()
    await expect(first).rejects.toThrow()
    expect(await name()).toBe('Jim')
    server.control.release(update)
    await second
    expect(await name()).toBe('James')
  })

  it('stops and restarts without losing data', async () => {
    const lina = await signIn('lina')
    const chats = await lina.data<Chat[]>('GET', '/tiq/server/chat/list')
    // While the server is away, requests fail at the connection. Afterwards the old token and the
    // chats must still work, so sessions survive as well.
    await server.control.leave()
    await expect(ask()).rejects.toThrow()
    await server.control.comeBack()
    expect(await lina.data('GET', '/tiq/server/chat/list')).toEqual(chats)
    server.control.newSockets('refused', 300)
    // Turns the socket's error event into a rejection that can be expected.
    await expect(new Promise((_, fail) => new WebSocket(`ws://${host}:9326`).on('error', fail))).rejects.toThrow()
    // Ends the refusal of new sockets, without which the connection below and those of later tests
    // would fail.
    server.control.behave()
    await (await connect(lina.token, 'x')).settle()
  })

  it('reports a taken port and releases the other one', async () => {
    const start = (wsPort: number) => startServer({ host, httpPort: 8081, wsPort })
    // Port 9326 belongs to the server of this file, while 8081 is free. The second start uses 8081
    // again, so it succeeds only if the failed one let go of it.
    await expect(start(9326)).rejects.toThrow(/Port 9326 .* is taken/)
    await (await start(9327)).close()
  })
})
