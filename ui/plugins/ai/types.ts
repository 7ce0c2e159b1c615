import type { Flag } from '@/types'

/** How the server reaches a model for the user. */
export interface AiConfig {
  id?: string
  name: string
  provider: string
  baseUrl: string
  model: string
  /** Goes to the server only, and only when the user has typed it. */
  apiKey?: string
  isActive: Flag
  createTime?: string
  updateTime?: string
}

/** What a new configuration of a known provider begins with. */
export interface AiProvider {
  provider: string
  baseUrl: string
  defaultModelName: string
}

export interface AiSession {
  id: string
  title: string
  createTime?: string
  updateTime?: string
}

export const AiRole = { QUESTION: '0', ANSWER: '1' } as const

export interface AiMessage {
  id: string
  sessionId: string
  role: (typeof AiRole)[keyof typeof AiRole]
  /** A question as typed; an answer in Markdown, perhaps with its thoughts. */
  content: string
  createTime: string
}

/** What the server says while an answer grows. */
export interface AiStreamEvent {
  type: 'content' | 'done' | 'error'
  data: string
}
