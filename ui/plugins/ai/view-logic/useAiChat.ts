import { reactive, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { copyText } from '@/view-logic/menu/clipboard'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import type { AiConfig } from '../types'
import { useAiChatStream } from './useAiChatStream'
import { useAiConfigManager } from './useAiConfigManager'
import { useAiSessions } from './useAiSessions'

export type AiChat = ReturnType<typeof useAiChat>

export const examplePrompts = ['summarize', 'email', 'explain'] as const

/** State and actions of the assistant page. */
export function useAiChat() {
  const { t } = useI18n()
  const config = useAiConfigManager()
  const sessions = useAiSessions()
  /** True until the last session is open again. A question that is sent before would start a new session. */
  const isStarting = ref(true)
  /** Running changes of the session or the model. A question waits for them; false keeps it in the input. */
  const choices = new Set<Promise<boolean>>()
  function choose(choice: Promise<boolean>): Promise<boolean> {
    choices.add(choice)
    return choice.finally(() => choices.delete(choice))
  }
  const { conclude, lastExchange, ...stream } = useAiChatStream({ ...config, sessions, isStarting, choices })
  const { isStreaming, streamingSessionId } = stream
  const { activeSessionId } = sessions

  /** Asks before an action that would stop a running answer; false if the user declines. */
  async function confirmInterruptIfStreaming(): Promise<boolean> {
    if (!isStreaming.value) return true
    const text = t('plugins.ai.chat.switchInterrupt.confirm')
    if (!(await askToConfirm({ text, confirmText: t('plugins.ai.chat.stopButton') }))) return false
    stream.handleAbortStream()
    await stream.waitForStreamEnd()
    return true
  }

  async function selectSession(sessionId: string): Promise<void> {
    if (sessionId === activeSessionId.value) return
    const isCutOff = isStreaming.value && sessionId !== streamingSessionId.value
    if (!isCutOff || (await confirmInterruptIfStreaming())) await sessions.selectSession(sessionId)
  }

  const newSession = async (): Promise<boolean> =>
    (await confirmInterruptIfStreaming()) && (await sessions.handleNewSession())

  async function deleteSession(sessionId: string): Promise<boolean> {
    const openId = activeSessionId.value
    if (sessionId !== streamingSessionId.value || (await confirmInterruptIfStreaming()))
      await sessions.handleDeleteSession(sessionId)
    return activeSessionId.value === openId
  }

  async function retryLoadMessages(): Promise<void> {
    if (activeSessionId.value && !isStreaming.value) await sessions.selectSession(activeSessionId.value)
  }

  async function start(): Promise<void> {
    const asked = lastExchange.value
    const wasOver = asked?.state === 'over'
    await config.loadActiveConfig()
    await sessions.loadSessions()
    await config.loadConfigs()
    // Reopen the session of the last question, unless the user has already selected another one.
    const sessionId = asked ? asked.sessionId : sessions.sessions.value[0]?.id
    if (sessionId && !activeSessionId.value) await sessions.selectSession(sessionId)
    if (asked && wasOver) conclude(asked)
    isStarting.value = false
  }
  void start()

  return reactive({
    ...config,
    ...sessions,
    ...stream,
    isStarting,
    selectSession,
    handleNewSession: () => choose(newSession()),
    handleActivateConfig: (chosen: AiConfig) => choose(config.handleActivateConfig(chosen)),
    handleDeleteSession: (sessionId: string) => choose(deleteSession(sessionId)),
    openConfigDrawer(): void {
      config.showConfigDrawer.value = true
    },
    retryLoadSessions: sessions.loadSessions,
    retryLoadMessages,
    fillPrompt(text: string): void {
      stream.userInput.value = text
    },
    handleCopy: (content: string): Promise<void> => copyText(content),
  })
}
