import type { Flag } from '@/types'

/** One model configuration of the user. */
export interface AiConfig {
  id?: string
  name: string
  provider: string
  baseUrl: string
  model: string
  /** Only sent to the server, and only if the user has typed it; never returned. */
  apiKey?: string
  isActive: Flag
  createTime?: string
  updateTime?: string
}

/** A template for new configurations. */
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
  /** Plain text for a question; Markdown for an answer, which may contain `<think>` blocks. */
  content: string
  createTime: string
}

/** One event of the answer stream. */
export interface AiStreamEvent {
  type: 'content' | 'done' | 'error'
  data: string
}
