import { computed, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { useLoaded } from '@/view-logic/platform/useLoaded'
import { AiApi } from '../api/AiApi'
import { sortSessions, titleOf } from '../utils/sessions'
import { showAiError } from './showAiError'

/** The user's sessions and the messages of the selected one. */
export function useAiSessions() {
  const { t } = useI18n()
  const defaultTitle = t('plugins.ai.chat.newChat')
  const activeSessionId = ref<string>()

  const list = useLoaded(async () => sortSessions((await AiApi.listSessions()) ?? []))
  const sessions = computed(() => list.value.value ?? [])
  const loadSessions = list.load

  const loaded = useLoaded(async () => {
    const sessionId = activeSessionId.value
    return { sessionId, messages: sessionId ? await AiApi.listMessages(sessionId) : [] }
  })
  /** Undefined until the messages of the selected session have loaded. */
  const knownMessages = computed(() =>
    loaded.value.value?.sessionId === activeSessionId.value ? loaded.value.value?.messages : undefined,
  )

  function selectSession(sessionId: string): Promise<void> {
    activeSessionId.value = sessionId
    return loaded.load()
  }

  /** Selects a new session, which has no messages to load, or none. */
  function selectEmpty(sessionId?: string): void {
    activeSessionId.value = sessionId
    loaded.set({ sessionId, messages: [] })
  }

  async function createSession(): Promise<string> {
    const id = await AiApi.createSession(defaultTitle)
    await loadSessions()
    return id
  }

  const activeSession = computed(() => sessions.value.find(({ id }) => id === activeSessionId.value))

  /** Returns the selected session, or a new one if there is none or another device has deleted it. */
  async function ensureActiveSession(): Promise<string> {
    if (activeSessionId.value && (activeSession.value || !list.value.value)) return activeSessionId.value
    const id = await createSession()
    selectEmpty(id)
    return id
  }

  const isCreatingSession = ref(false)
  /** Returns false if it failed, or if the user has selected another session by then. */
  async function handleNewSession(): Promise<boolean> {
    if (isCreatingSession.value) return true
    isCreatingSession.value = true
    const previous = activeSessionId.value
    try {
      const id = await createSession()
      if (activeSessionId.value !== previous) return false
      await selectSession(id)
      return true
    } catch (error) {
      showAiError(error)
      return false
    } finally {
      isCreatingSession.value = false
    }
  }

  async function handleDeleteSession(id: string): Promise<void> {
    const title = sessions.value.find((session) => session.id === id)?.title
    if (title === undefined) return
    const text = t('plugins.ai.chat.delete.confirm', { title })
    if (!(await askToConfirm({ text, title: t('common.dialog.deleteTitle') }))) return
    try {
      await AiApi.deleteSession(id)
      await loadSessions()
      if (activeSessionId.value !== id) return
      const [next] = sessions.value.filter((session) => session.id !== id)
      if (next) await selectSession(next.id)
      else selectEmpty()
    } catch (error) {
      showAiError(error)
    }
  }

  /** Names a new session after its first question. A failure is only logged. */
  async function updateSessionTitleIfDefault(id: string, question: string): Promise<void> {
    if (sessions.value.find((session) => session.id === id)?.title !== defaultTitle) return
    try {
      await AiApi.updateSession(id, titleOf(question))
      await loadSessions()
    } catch (error) {
      console.error('Title not saved:', error)
    }
  }

  return {
    sessions,
    isLoadingSessions: list.isLoading,
    sessionsLoadError: list.hasFailed,
    loadSessions,
    activeSessionId,
    activeSession,
    messages: computed(() => knownMessages.value ?? []),
    hasMessages: computed(() => knownMessages.value !== undefined),
    isLoadingMessages: loaded.isLoading,
    messagesLoadError: loaded.hasFailed,
    selectSession,
    clearActiveSession: () => selectEmpty(),
    ensureActiveSession,
    isCreatingSession,
    handleNewSession,
    handleDeleteSession,
    updateSessionTitleIfDefault,
  }
}
