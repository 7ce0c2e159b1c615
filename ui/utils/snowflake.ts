import { messageTypeInfo } from '@/constants/messageTypes'
import type { Message, MessageExtend } from '@/types'
import { limitAccents } from './accents'
import { installationId } from './installationId'
import { readRecord } from './readRecord'

/** The epoch of the ids: 2010-11-04 01:42:54.657 UTC. */
export const TWEPOCH = 1288834974657
export const WORKER_ID_BITS = 5
export const DATACENTER_ID_BITS = 5
export const SEQUENCE_BITS = 12
export const WORKER_ID_SHIFT = SEQUENCE_BITS
export const DATACENTER_ID_SHIFT = WORKER_ID_SHIFT + WORKER_ID_BITS
export const TIMESTAMP_SHIFT = DATACENTER_ID_SHIFT + DATACENTER_ID_BITS
export const SEQUENCE_MASK = 2 ** SEQUENCE_BITS - 1
export const DESKTOP_DATACENTER_ID = 20

const assertInRange = (name: string, value: number, bits: number): void => {
  if (!(value >= 0 && value < 2 ** bits)) throw new Error(`${name} out of range: ${value}`)
}

/** Generates strictly increasing 64-bit ids as decimal text. */
export class Snowflake {
  private lastTimestamp = -1
  private sequence = 0

  constructor(
    readonly workerId: number,
    readonly datacenterId: number,
  ) {
    assertInRange('workerId', workerId, WORKER_ID_BITS)
    assertInRange('datacenterId', datacenterId, DATACENTER_ID_BITS)
  }

  nextId(): string {
    const now = Date.now()
    if (now > this.lastTimestamp) this.begin(now)
    // The sequence is used up, or the clock was set back: continue with the next millisecond instead of waiting.
    else if (this.sequence === SEQUENCE_MASK) this.begin(this.lastTimestamp + 1)
    else this.sequence += 1

    return String(
      (BigInt(this.lastTimestamp - TWEPOCH) << BigInt(TIMESTAMP_SHIFT)) |
        BigInt((this.datacenterId << DATACENTER_ID_SHIFT) | (this.workerId << WORKER_ID_SHIFT) | this.sequence),
    )
  }

  // Many clients share the 32 worker ids: a random start makes collisions within a millisecond unlikely.
  private begin(timestamp: number): void {
    this.lastTimestamp = timestamp
    this.sequence = Math.floor((Math.random() * (SEQUENCE_MASK + 1)) / 2)
  }
}

export function hashToWorkerId(text: string): number {
  let hash = 0
  for (let index = 0; index < text.length; index += 1) hash = (Math.imul(hash, 31) + text.charCodeAt(index)) | 0
  return Math.abs(hash) % 2 ** WORKER_ID_BITS
}

let generator: Snowflake | undefined
const getGenerator = (): Snowflake => {
  generator ??= new Snowflake(hashToWorkerId(installationId()), DESKTOP_DATACENTER_ID)
  return generator
}

export const generateMessageId = (): string => getGenerator().nextId()

/** Fields with ids, at any depth. */
export const SNOWFLAKE_ID_KEYS: ReadonlySet<string> = new Set(['id', 'messageId', 'sourceMessageId', 'lastMessageId'])

export function normalizeSnowflakeId(value: unknown): string | undefined {
  switch (typeof value) {
    case 'string':
      return value.trim() || undefined
    case 'number':
      if (!Number.isFinite(value)) return undefined
      if (!Number.isSafeInteger(value)) console.warn('Id beyond the safe integer range may have lost digits:', value)
      return String(BigInt(Math.trunc(value)))
    case 'bigint':
    case 'boolean':
      return String(value)
    default:
      return undefined
  }
}

/**
 * Deeper levels are dropped: a message with thousands of them would overflow the stack and break the whole response.
 */
const MAX_DEPTH = 200

/** Copies a parsed JSON value with every id converted to trimmed decimal text, and without thousands of accents on a letter. */
export function deepNormalizeSnowflakeIds<T>(value: T, depth?: number): T
export function deepNormalizeSnowflakeIds(value: unknown, depth = 0): unknown {
  if (typeof value === 'string') return limitAccents(value)
  if (typeof value !== 'object' || value === null) return value
  if (depth > MAX_DEPTH) return undefined
  const normalize = (inner: unknown): unknown => deepNormalizeSnowflakeIds(inner, depth + 1)
  if (Array.isArray(value)) return value.map(normalize)
  return Object.fromEntries(
    Object.entries(value).map(([key, field]) => [
      key,
      (SNOWFLAKE_ID_KEYS.has(key) ? normalizeSnowflakeId(field) : undefined) ?? normalize(field),
    ]),
  )
}

export function messageIdEquals(a: unknown, b: unknown): boolean {
  const first = normalizeSnowflakeId(a)
  const second = normalizeSnowflakeId(b)
  return first !== undefined && second !== undefined ? first === second : a === b
}

export function normalizeMessageInbound<T extends Partial<Message>>(message: T): T {
  const copy: T & { chatKey?: unknown } = { ...message }
  delete copy.chatKey
  const id = normalizeSnowflakeId(message.id)
  if (id !== undefined) copy.id = id
  if (message.extend) copy.extend = deepNormalizeSnowflakeIds(message.extend)
  return copy
}

/** `extend` of a forwarded copy: without mentions, and marked as uploaded since its file is on the server. */
export function normalizeForwardExtend(messageType: string, extend: unknown): MessageExtend | undefined {
  const { atAll: _, atUserIds: __, ...copy }: MessageExtend = deepNormalizeSnowflakeIds(readRecord(extend))
  if (!Object.keys(copy).length) return undefined
  return messageTypeInfo(messageType).hasFile && copy.url ? { ...copy, uploaded: true } : copy
}
