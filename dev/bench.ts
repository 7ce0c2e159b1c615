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

const tell = (what: string, client: string, beside = ''): void =>
  console.log(`${what.padEnd(56)}${client.padStart(10)}${beside && `   ${beside}`}`)
const ms = (time: number): string => `${Math.round(time)} ms`

try {
  const start = await measureStart(world)
  tell('Start to the usable sign-in page', ms(start.client), `an empty page ${ms(start.empty)}`)

  const client = await world.client('lilei')
  await client.page.addInitScript(await buildPageScript())
  await client.page.reload()

  const opening = await measureOpening(world, client)
  tell('Opening a chat of 150 mixed messages', ms(opening.chat), `150 empty rows ${ms(opening.bare)}`)

  tell('From Ctrl+B to a screen that can be cut', ms(await measureCapture(client)))

  const idle = await measureIdle(client)
  tell(
    'Idle, with that chat open',
    `${idle.client.toFixed(1)} %`,
    `a still page ${idle.still.toFixed(1)} %, of one core`,
  )

  const group = await measureGroup(world, client)
  tell(`Opening a group of ${MEMBERS} members`, ms(group.opening), `the longest frame of its list ${ms(group.frame)}`)

  tell('An answer of 50 kB in 2,000 pieces: the longest stop', ms(await measureAnswer(client)))

  const folder = await measureFolder(world, client)
  tell(
    `Downloading a folder of ${FOLDER_FILES} small files`,
    `${folder.seconds.toFixed(1)} s`,
    `the longest stop of the page ${ms(folder.page)}, of the host ${ms(folder.host)}`,
  )

  const burst = await measureBurst(world, client)
  tell(`${BURST} messages at once in the open chat`, ms(burst.total), `the longest stop ${ms(burst.longestTask)}`)

  const late = await measureReadingBack(world, client)
  tell(`Reading back through ${READ_BACK} messages`, `${late.toFixed(1)} %`, 'of the frames are late')

  const chatIds = world.server.addChats('lilei', FLOOD.chats)
  for (const unread of [0, 60]) {
    const { longTasks, storageWrites, rowRenders, badges, memory } = await measureFlood(world, client, chatIds, unread)
    const before = unread ? `, with ${unread} unread in each` : ''
    console.log(`${FLOOD.messages} messages in ${FLOOD.seconds} s over ${FLOOD.chats} chats${before}`)
    tell(
      '  tasks over 50 ms',
      String(longTasks.length),
      longTasks.length ? `the longest ${ms(Math.max(...longTasks))}` : '',
    )
    tell('  writes to the storage', String(storageWrites))
    tell('  rows drawn', String(rowRenders))
    tell('  from a frame to its badge', ms(median(badges)), `at worst ${ms(Math.max(...badges))}`)
    tell('  memory of the scripts afterwards', `${Math.round(memory)} MB`)
  }

  tell('Opening a folder of 3,000 files on the cloud disk', ms(await measureDisk(client)))
} finally {
  for (const end of endings) await end()
}
