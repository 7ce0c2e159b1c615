/** Marks an answer that was stopped or broke off. */
export function appendInterruptedLabel(answer: string, label: string): string {
  const text = answer.trim()
  if (!text) return label
  return text.endsWith(label) ? answer : `${answer}\n\n${label}`
}
