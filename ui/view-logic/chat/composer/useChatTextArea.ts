import { type Ref, ref } from 'vue'
import { resolveUploadSizeLimit } from '@/config/sysConfig'
import { hookTranslate } from '@/locales'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { useTextAreaStore } from '@/store/textAreaStore'
import { showContextMenu } from '@/view-logic/menu/showContextMenu'
import { dragEvent, pasteEvent } from '@/view-logic/upload/composerInput'
import { toFace } from './boxContent'
import { caretIn, caretUnder, endOf, insertMarkup, moveContent } from './boxEditing'
import { pasteClipboard } from './pasteClipboard'

interface Options {
  uploadFileType: Readonly<Ref<readonly string[]>>
  isWeb: boolean
  /** Checked before pasted or dropped files are sent. */
  canSendMessage(): boolean
}

/** Everything that is inserted into the message box without typing: faces, pasted and dropped content. */
export function useChatTextArea({ uploadFileType, isWeb, canSendMessage }: Options) {
  const textArea = useTextAreaStore()
  const config = useSysConfigStore()
  const showFace = ref(false)
  /** The part of the message box that is being dragged. */
  let dragged: Range | undefined

  const sizeLimit = (): number => resolveUploadSizeLimit(config.sysConfig)
  const take = (event: Event): void => {
    event.stopPropagation()
    event.preventDefault()
  }

  return {
    showFace,

    insertFace(code: string): void {
      const box = textArea.messageTextArea
      if (box) insertMarkup(box, toFace(code), endOf(box))
      showFace.value = false
    },

    handlePaste(event: ClipboardEvent): void {
      const box = textArea.messageTextArea
      if (box) void pasteEvent(event, uploadFileType.value, box, sizeLimit(), canSendMessage)
    },

    handleDragStart({ target }: DragEvent): void {
      const box = textArea.messageTextArea
      dragged = box ? caretIn(box)?.cloneRange() : undefined
      // A face can be dragged without being selected.
      if (!(target instanceof HTMLImageElement) || getSelection()?.containsNode(target)) return
      dragged = document.createRange()
      dragged.selectNode(target)
    },

    handleDragEnd(): void {
      dragged = undefined
    },

    handleDrag(event: DragEvent): void {
      take(event)
      if (event.dataTransfer) event.dataTransfer.dropEffect = 'copy'
    },

    handleDrop(event: DragEvent): void {
      take(event)
      const box = textArea.messageTextArea
      if (box && dragged?.collapsed === false) moveContent(box, dragged, caretUnder(box, event))
      else if (box) dragEvent(event, uploadFileType.value, box, sizeLimit(), canSendMessage)
      dragged = undefined
    },

    /** Electron has no default context menu. */
    chatRightEvent(event: MouseEvent): void {
      const box = textArea.messageTextArea
      if (isWeb || !box) return
      const caret = caretIn(box)?.cloneRange()
      showContextMenu(event, [
        { label: hookTranslate('common.actions.paste'), onClick: () => pasteClipboard(box, caret) },
      ])
    },
  }
}
