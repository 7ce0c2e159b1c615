import { ElMessageBox } from 'element-plus'
import { onScopeDispose } from 'vue'

/** For views that others may take away: a question that is still open goes with them. */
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
