/** What counts as a change of a mail that is being written. */
export interface ComposeSnapshot {
  receiverIds: readonly string[]
  copyIds: readonly string[]
  subject: string
  content: string
  attachmentNames: readonly string[]
}

export const buildComposeDirtySnapshot = (mail: ComposeSnapshot): string =>
  JSON.stringify({
    receiverIds: [...mail.receiverIds].sort(),
    copyIds: [...mail.copyIds].sort(),
    subject: mail.subject.trim(),
    content: mail.content,
    attachmentNames: mail.attachmentNames,
  })

/** Without a snapshot there is nothing to compare with. */
export const isComposeFormDirty = (mail: ComposeSnapshot, snapshot: string): boolean =>
  snapshot !== '' && buildComposeDirtySnapshot(mail) !== snapshot
