import { computed, proxyRefs, shallowRef, watch } from 'vue'
import { getPendingChatUpload } from '@/store/services/pendingUploads'
import { useLoadFailure } from '@/view-logic/platform/useLoadFailure'
import { fitMedia, getMediaAddress, knownMediaSize, rememberMediaSize } from './mediaAddress'
import { type BubbleProps, useChatMediaUploadState } from './useChatMediaUploadState'

/** The state of a picture or video message: preview, upload, size and errors. */
export function useMediaBubble(props: Readonly<BubbleProps>) {
  const upload = useChatMediaUploadState(props)
  const { isHeld, isUploading, isUploadFailed } = upload
  const preview = shallowRef('')

  watch(
    () => (isHeld.value ? getPendingChatUpload(props.message.id)?.file : undefined),
    (file, _, onCleanup) => {
      preview.value = file ? URL.createObjectURL(file) : ''
      const address = preview.value
      if (address) onCleanup(() => URL.revokeObjectURL(address))
    },
    { immediate: true },
  )

  const address = computed(() => preview.value || getMediaAddress(props.message))
  const hasFailed = useLoadFailure(address)

  const isMissing = computed(() => hasFailed.value || !address.value)
  const isLost = computed(() => isUploadFailed.value && !isHeld.value)
  const isPlaceholder = computed(() => !props.history && !isHeld.value && (isLost.value || isMissing.value))

  const size = shallowRef(knownMediaSize(props.message.id))
  const frame = computed(() => size.value && fitMedia(size.value))

  return proxyRefs({
    ...upload,
    address,
    isUnavailable: computed(() => !!props.history && isMissing.value),
    isLost,
    isPlaceholder,
    showsMedia: computed(() => !isMissing.value),
    showsUploading: computed(() => !props.history && isUploading.value && !!address.value),
    /** The size of the picture, once it is known. */
    frameStyle: computed(() =>
      frame.value
        ? { width: `${frame.value.width}px`, aspectRatio: `${frame.value.width} / ${frame.value.height}` }
        : {},
    ),
    setSize(width: number, height: number): void {
      if (!width || !height) return
      size.value = { width, height }
      rememberMediaSize(props.message.id, size.value)
    },
    onError(): void {
      hasFailed.value = !isHeld.value
    },
  })
}
