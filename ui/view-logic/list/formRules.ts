import type { FormInstance, FormItemRule } from 'element-plus'
import { type Ref, watch } from 'vue'
import { useI18n } from 'vue-i18n'
import type { SysConfig } from '@/types'

export const required = (message: string, trigger = 'blur'): FormItemRule => ({ required: true, message, trigger })

/** For names: one of blanks counts as missing. */
export const requiredText = (message: string): FormItemRule => ({ ...required(message), whitespace: true })

export const check = (passes: (value: string) => boolean, message: string): FormItemRule => ({
  trigger: 'blur',
  validator: (_rule, value: string, done) => done(passes(value) ? undefined : new Error(message)),
})

/** The server's password rule. Without a description or a valid pattern, only the server checks it. */
export function passwordRules({ passwordRegex, passwordRegexDesc }: SysConfig): FormItemRule[] {
  const explanation = passwordRegexDesc?.trim()
  if (!explanation) return []
  try {
    const pattern = new RegExp(passwordRegex ?? '')
    return [check((value) => pattern.test(value), explanation)]
  } catch (error) {
    console.warn('The server sent an unreadable password rule:', error)
    return []
  }
}

/** Translates visible validation errors when the language changes. */
export function useTranslatedErrors(form: Readonly<Ref<FormInstance | null>>): void {
  const revalidate = async (): Promise<void> => {
    const invalidFields = form.value?.fields.flatMap(({ prop, validateState }) =>
      prop && validateState === 'error' ? [prop] : [],
    )
    if (invalidFields?.length) await form.value?.validateField(invalidFields).catch(() => false)
  }
  // The new rules are in place after the render.
  watch(useI18n().locale, revalidate, { flush: 'post' })
}
