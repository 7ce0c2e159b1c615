import { startWorld } from '../test/world'
import { measureAnswer } from './bench/answer'
import { BURST, measureBurst } from './bench/burst'
import { measureCapture } from './bench/capture'
import { FLOOD, measureFlood } from './bench/flood'
import { FOLDER_FILES, measureFolder } from './bench/folder'
import { measureIdle } from './bench/idle'
import { median } from './bench/median'
import { measureOpening } from './bench/openChat'
import { measureDisk } from './bench/openDisk'
import { MEMBERS, measureGroup } from './bench/openGroup'
import { buildPageScript } from './bench/pageScript'
import { measureReadingBack, READ_BACK } from './bench/readBack'
import { measureStart } from './bench/start'
import { prepareBrowser } from './browser'
import { buildPractice } from './build'

prepareBrowser()
await buildPractice()
const endings: (() => Promise<void>)[] = []
const world = await startWorld((end) => endings.push(end))

const print = (what: string, client: string, beside = ''): void =>
  console.log(`${what.padEnd(56)}${client.padStart(10)}${beside && `   ${beside}`}`)
const ms = (time: number): string => `${Math.round(time)} ms`

try {
  const start = await measureStart(world)
  print('Start until the sign-in page can be used', ms(start.client), `an empty page ${ms(start.empty)}`)

  const client = await world.client('lilei')
  await client.page.addInitScript(await buildPageScript())
  await client.page.reload()

  const opening = await measureOpening(world, client)
  print('Opening a chat of 150 mixed messages', ms(opening.chat), `150 empty rows ${ms(opening.bare)}`)

  print('From Ctrl+B until a region can be selected', ms(await measureCapture(client)))

  const idle = await measureIdle(client)
  print(
    'Idle, with that chat open',
    `${idle.client.toFixed(1)} %`,
    `an empty page ${idle.still.toFixed(1)} %, of one core`,
  )

  const group = await measureGroup(world, client)
  print(
    `Opening a group of ${MEMBERS} members`,
    ms(group.opening),
    `longest frame of its member list ${ms(group.frame)}`,
  )

  print('AI answer of 50 kB in 2,000 pieces: longest task', ms(await measureAnswer(client)))

  const folder = await measureFolder(world, client)
  print(
    `Downloading a folder of ${FOLDER_FILES} small files`,
    `${folder.seconds.toFixed(1)} s`,
    `longest task of the page ${ms(folder.page)}, of the host ${ms(folder.host)}`,
  )

  const burst = await measureBurst(world, client)
  print(`${BURST} messages at once in the open chat`, ms(burst.total), `longest task ${ms(burst.longestTask)}`)

  const late = await measureReadingBack(world, client)
  print(`Scrolling up through ${READ_BACK} messages`, `${late.toFixed(1)} %`, 'of the frames are late')

  const chatIds = world.server.addChats('lilei', FLOOD.chats)
  for (const unread of [0, 60]) {
    const { longTasks, storageWrites, rowRenders, badges, memory } = await measureFlood(world, client, chatIds, unread)
    const before = unread ? `, with ${unread} unread in each` : ''
    console.log(`${FLOOD.messages} messages in ${FLOOD.seconds} s over ${FLOOD.chats} chats${before}`)
    print(
      '  tasks over 50 ms',
      String(longTasks.length),
      longTasks.length ? `longest ${ms(Math.max(...longTasks))}` : '',
    )
    print('  writes to local storage', String(storageWrites))
    print('  rendered rows', String(rowRenders))
    print('  from receiving a message to its badge', ms(median(badges)), `maximum ${ms(Math.max(...badges))}`)
    print('  JavaScript memory afterwards', `${Math.round(memory)} MB`)
  }

  print('Opening a folder of 3,000 files on the cloud disk', ms(await measureDisk(client)))
} finally {
  for (const end of endings) await end()
}
