import type { FormItemRule } from 'element-plus'
import { computed } from 'vue'
import { useI18n } from 'vue-i18n'
import { check, required } from '@/view-logic/list/formRules'

/** Latin letters, Chinese characters, blanks and common punctuation. */
export const wordPattern = /^[A-Za-z\u4E00-\u9FA5\s，。、“”‘’！!？?；;：:（）()【】[\]{},.·—…'"《》〈〉-]+$/

export function useSensitiveWordRules() {
  const { t } = useI18n()
  const text = (key: string): string => t(`sys.sensitive.validation.${key}`)
  return computed<FormItemRule[]>(() => [
    required(text('required')),
    check((word) => word.trim() !== '', text('empty')),
    check((word) => wordPattern.test(word.trim()), text('format')),
  ])
}
