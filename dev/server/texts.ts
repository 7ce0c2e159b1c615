/**
 * Maps error codes to a number and a text in two languages, and carries the codes as exceptions.
 * Code that rejects a request throws a Refusal with a code from the table. Number and text are
 * looked up from that code separately, so the thrower needs no language.
 */
export type Language = 'zh-CN' | 'en-US'

/** By error code: the `code` in the envelope, the Chinese and the English text. */
const refusals = {
  UNAUTHORIZED: [401, '登录已失效，请重新登录', 'Your sign-in has expired. Please sign in again.'],
  INVALID_CREDENTIALS: [401, '账号或密码错误', 'Wrong account or password.'],
  WRONG_CAPTCHA: [400, '验证码错误', 'The verification code is wrong.'],
  WRONG_PASSWORD: [400, '当前密码不正确', 'The current password is wrong.'],
  WEAK_PASSWORD: [400, '密码不符合要求', 'The password does not satisfy the rules.'],
  ACCOUNT_TAKEN: [409, '该账号已被注册', 'This account name is taken.'],
  QRCODE_EXPIRED: [400, '二维码已过期', 'This QR code has expired.'],
  PARAM_INVALID: [400, '请求内容无效', 'The request is invalid.'],
  FORBIDDEN: [403, '没有权限执行此操作', 'You are not allowed to do this.'],
  NOT_FOUND: [404, '内容不存在', 'Not found.'],
  INTERNAL_ERROR: [500, '服务异常', 'Service error.'],
  COLLECT_DUPLICATE: [409, '该内容已收藏', 'This item has already been collected.'],
  FRIEND_REQUEST_NOT_FOUND: [404, '好友申请不存在', 'This friend request no longer exists.'],
  NOT_FRIEND: [400, '对方不是你的好友', 'This user is not your friend.'],
  GROUP_NOT_FOUND: [404, '群聊不存在', 'This group does not exist.'],
  GROUP_MEMBER_NOT_FOUND: [403, '你不在该群聊中', 'You are not a member of this group.'],
  NOT_GROUP_MEMBER: [403, '你不在该群聊中', 'You are not a member of this group.'],
  TARGET_NOT_FOUND: [404, '接收者不存在', 'The recipient was not found.'],
  GROUP_MUTED: [403, '群聊已禁言', 'This group is muted.'],
  AT_ALL_OWNER_ONLY: [403, '只有群主可以@所有人', 'Only the group owner can mention everyone.'],
  URL_INVALID: [400, '附件地址无效', 'The attachment address is invalid.'],
  FILE_NAME_INVALID: [400, '文件名无效', 'The file name is invalid.'],
  ENTRY_EXISTS: [409, '该名称已存在', 'This name exists already.'],
  FOLDER_NOT_EMPTY: [409, '文件夹不为空', 'This folder is not empty.'],
  STRANGER_NOT_ALLOWED: [403, '对方不接收陌生人消息', 'This user takes no messages from strangers.'],
  MEETING_ENDED: [400, '会议已结束', 'This meeting has ended.'],
  RECALL_EXPIRED: [400, '消息已超过撤回时限', 'This message can no longer be recalled.'],
} as const satisfies Record<string, readonly [number, string, string]>

/**
 * Derived from the keys of the table, so a new row is at once a code that Refusal accepts, and a
 * misspelt one fails type checking.
 */
export type RefusalCode = keyof typeof refusals

/**
 * Takes any string, so a code may lack a row: 'NOT_FOUND' gives 404, 'PARSE_ERROR' gives 500.
 */
export const refusalNumber = (code: string) => (refusals[code as RefusalCode] ?? [500])[0]

export function refusalText(code: string, language: Language) {
  // A code without a row gets the texts of INTERNAL_ERROR, which matches the 500 of
  // refusalNumber().
  const [, chinese, english] = refusals[code as RefusalCode] ?? refusals.INTERNAL_ERROR
  return language === 'en-US' ? english : chinese
}

/**
 * Upper and lower case count the same: 'EN-gb' selects English. Everything else selects Chinese,
 * null and 'fr' included.
 */
export const readLanguage = (text: string | null | undefined): Language =>
  text?.toLowerCase().startsWith('en') ? 'en-US' : 'zh-CN'

/** Thrown by a service that rejects a call or frame. The client receives its error code and text. */
export class Refusal extends Error {
  constructor(
    readonly errorCode: RefusalCode,
    readonly details: Record<string, unknown> = {},
  ) {
    // The code becomes the message of the Error, so a log shows it instead of a translated text.
    super(errorCode)
  }
}
