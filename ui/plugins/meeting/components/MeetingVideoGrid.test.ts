import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { i18n } from '@/locales'
import { store } from '@/locales/localeStore'
import type { LiveParticipant } from '../store/meetingStore'
import MeetingVideoGrid from './MeetingVideoGrid.vue'

const participantOf = (userId: string, hasAudio = false): LiveParticipant => ({
  userId,
  name: userId,
  avatar: '',
  hasVideo: false,
  hasAudio,
  hasScreenAudio: false,
})

test('a change of one participant re-renders only their tile', async () => {
  vi.stubGlobal('MediaStream', class {})
  const drawn: string[] = []
  const participants = Array.from({ length: 20 }, (_, place) => participantOf(`user ${place}`))
  const recording = { isUserRecording: () => false, isRecordLoading: () => false, toggleRecording: async () => {} }
  const grid = mount(MeetingVideoGrid, {
    props: { participants, recording, hasOwnCamera: false, isLiveMode: false, canRecord: true },
    global: {
      plugins: [store, i18n],
      mixins: [
        {
          updated() {
            if ('participant' in this.$props) drawn.push(this.$props.participant.userId)
          },
        },
      ],
    },
  })
  await grid.setProps({ participants: participants.with(7, participantOf('user 7', true)) })
  expect(drawn).toEqual(['user 7'])
})
