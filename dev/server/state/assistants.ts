/*
 * Keeps model configurations and sessions in memory, in one desk per user id. The first call that
 * needs a desk builds it with its starting data, and later calls get the same object, so changes
 * to its arrays are changes to the stored state. Looking up a talk and saving a configuration both
 * start from that desk, while adding a message works on a talk that the caller already holds.
 */
import { type AiConfig, type AiMessage, type AiProvider, AiRole, type AiSession } from '../../../ui/plugins/ai/types'
import { scriptFor } from '../seed/answers'
import { Refusal } from '../texts'
import { dateText, newId, type Person } from './organisation'

export const providers: AiProvider[] = [
  { provider: 'Practice', baseUrl: 'https://models.example.org/v1', defaultModelName: 'parrot-1' },
  { provider: 'Greenfield', baseUrl: 'https://ai.greenfield.example/api', defaultModelName: 'meadow-large' },
]

export interface Talk {
  session: AiSession
  messages: AiMessage[]
}

/** The assistant's data of one user. */
interface Desk {
  configs: AiConfig[]
  talks: Talk[]
}

const configOf = ({ provider, baseUrl, defaultModelName }: AiProvider, isActive: AiConfig['isActive']): AiConfig => ({
  id: newId(),
  name: `${provider} AI`,
  provider,
  baseUrl,
  model: defaultModelName,
  isActive,
  createTime: dateText(),
  updateTime: dateText(),
})

const titles = ['Plan for the workshop', '周报怎么写', 'What is a REST API?', 'New chat']

function talkOf(title: string, place: number): Talk {
  // Places 0 to 3 give 1, 8, 64 and 512 hours ago, so the titles are listed from newest to oldest.
  const time = dateText(Date.now() - 3_600_000 * 8 ** place)
  const session = { id: newId(), title, createTime: time, updateTime: time }
  const talk: Talk = { session, messages: [] }
  // The last title stays a session without messages.
  if (place === 3) return talk
  write(talk, AiRole.QUESTION, title, time)
  // The first talk takes the script for "table" instead of the one for its own title, because
  // place 0 is falsy.
  write(talk, AiRole.ANSWER, scriptFor(place ? title : 'table').text, time)
  return talk
}

/**
 * Moves the session's update time along with the message. Seeded talks pass their own time, or
 * they would all look as if they had just changed.
 */
export function write({ session, messages }: Talk, role: AiMessage['role'], content: string, createTime = dateText()) {
  session.updateTime = createTime
  messages.push({ id: newId(), sessionId: session.id, role, content, createTime })
}

/** The AI assistant's models and sessions of all users. */
export class Assistants {
  private readonly desks = new Map<string, Desk>()

  /** 李雷 has models and sessions, Emma has models only, the others have neither. */
  deskOf({ user }: Person): Desk {
    const isEquipped = ['lilei', 'emma'].includes(user.loginName)
    const desk = this.desks.get(user.id) ?? {
      configs: isEquipped ? providers.map((provider, place) => configOf(provider, place ? '0' : '1')) : [],
      talks: user.loginName === 'lilei' ? titles.map(talkOf) : [],
    }
    this.desks.set(user.id, desk)
    return desk
  }

  findTalk(me: Person, id: string): Talk {
    const talk = this.deskOf(me).talks.find(({ session }) => session.id === id)
    if (!talk) throw new Refusal('NOT_FOUND')
    return talk
  }

  /** At most one configuration is active. The API key is not stored. */
  saveConfig(me: Person, { apiKey: _, ...config }: AiConfig): void {
    const { configs } = this.deskOf(me)
    // Runs before the new entry is built, so the flag in the incoming configuration wins. Saving
    // an inactive one leaves the others alone, so there may be no active one.
    if (config.isActive === '1') for (const other of configs) other.isActive = '0'
    const place = configs.findIndex(({ id }) => id === config.id)
    // Later spreads win: generated values only fill gaps, stored values come next, then the
    // incoming ones. For an unknown id the place is -1, and spreading the undefined entry adds
    // nothing.
    const kept = { id: newId(), createTime: dateText(), ...configs[place], ...config, updateTime: dateText() }
    configs.splice(place < 0 ? configs.length : place, 1, kept)
  }
}
