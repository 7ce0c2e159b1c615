import type { FormItemRule } from 'element-plus'

export const required = (message: string, trigger = 'blur'): FormItemRule => ({ required: true, message, trigger })

export const check = (passes: (value: string) => boolean, message: string): FormItemRule => ({
  trigger: 'blur',
  validator: (_rule, value: string, done) => done(passes(value) ? undefined : new Error(message)),
})

/** The server's rule for passwords; a pattern that can't be read leaves the decision to the server. */
export function followsPattern(text: string | null | undefined): (value: string) => boolean {
  try {
    const pattern = new RegExp(text ?? '')
    return (value) => pattern.test(value)
  } catch (error) {
    console.warn('The server sent an unreadable password rule:', error)
    return () => true
  }
}
