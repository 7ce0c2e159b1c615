import { ElMessageBox } from 'element-plus'
import { onScopeDispose } from 'vue'

/** Closes an open confirmation dialog when the component that asked unmounts. */
export function useScopedConfirm() {
  let isAsking = false
  onScopeDispose(() => isAsking && ElMessageBox.close())
  return async <Answer>(ask: () => Promise<Answer>): Promise<Answer> => {
    isAsking = true
    try {
      return await ask()
    } finally {
      isAsking = false
    }
  }
}
