import { useUserStore } from '@/store/userStore'
import { mountModalApp } from '@/view-logic/platform/mountModalApp'
import { useUserVideoStore } from '../store/userVideoStore'
import { type VideoCall, VideoCallStatus } from '../types'

let latest = { friendId: '', showVideo: false }

/** Calls a friend. A call that is still running, whoever began it, ends first. */
export async function useVideoCalling(friendId: string, showVideo: boolean): Promise<void> {
  const store = useUserVideoStore()
  const isCalling = store.isBusy && !store.isAnswerWindowActive && store.callStatus === VideoCallStatus.WAITING
  // The second half of a double click.
  if (isCalling && latest.friendId === friendId && latest.showVideo === showVideo) return store.expand()

  const wanted = { friendId, showVideo }
  latest = wanted
  const { default: VideoCalling } = await import('../views/VideoCalling.vue')
  await store.hangUp()
  // Meanwhile the user may have wanted another call, or signed out.
  if (wanted === latest && useUserStore().user) mountModalApp(VideoCalling, wanted)
}

/** Shows that somebody rings. */
export async function useVideoAnswer(message: VideoCall, showVideo: boolean): Promise<void> {
  const store = useUserVideoStore()
  store.setAnswerWindowActive(true)
  store.updateCloseStatus(false)
  store.setCallId(message.fromId, message.roomId)
  store.noteRing()
  const { default: VideoAnswer } = await import('../views/VideoAnswer.vue')
  // Meanwhile the caller may have hung up, or this user called somebody or signed out.
  if (!store.isAnswerWindowActive || store.running) return
  if (store.isClose || !useUserStore().user) await store.closeAll()
  else mountModalApp(VideoAnswer, { message, showVideo })
}
