import { EventEmitter } from 'node:events'
import { type Boxed, box, type ToPage, unbox } from './messages'

type Handler = (event: object, ...values: unknown[]) => unknown

class IpcMain extends EventEmitter {
  private readonly handlers = new Map<string, Handler>()

  handle(name: string, handler: Handler): void {
    if (this.handlers.has(name)) throw new Error(`Attempted to register a second handler for '${name}'`)
    this.handlers.set(name, handler)
  }

  removeHandler(name: string): void {
    this.handlers.delete(name)
  }

  async answer(
    event: object,
    { call, name, values }: { call: number; name: string; values: Boxed[] },
  ): Promise<ToPage> {
    try {
      const handler = this.handlers.get(name)
      if (!handler) throw new Error(`No handler registered for '${name}'`)
      return { is: 'reply', call, value: box(await handler(event, ...values.map(unbox))) }
    } catch (error) {
      return { is: 'refusal', call, message: `Error invoking remote method '${name}': ${error}` }
    }
  }
}

export const ipcMain = new IpcMain()
