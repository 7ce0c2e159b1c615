/*
 * Compares the labels, summaries and trigger hints with literal texts, so a changed translation
 * fails here as well as changed logic. The viewer is always user 7, except where a test leaves the
 * viewer out, and the peer is called Ann or known by id alone.
 */
import { expect, test } from 'vitest'
import { hookTranslate, updateI18nLocale } from '@/locales'
import type { FriendRequestLog } from '@/types'
import {
  getFriendRequestLogActionLabelForViewer,
  getFriendRequestLogHubSummary,
  getFriendRequestLogTriggerHint,
} from './friendRequestLabels'

/** `people` names the applicant, the target and the operator. */
function log(action: string, people: string): FriendRequestLog {
  // With two ids, as in "7 8", the operator stays undefined; "8 7 7" means that 8 applied to 7 and
  // 7 acted.
  const [userId = '', friendId = '', operatorId] = people.split(' ')
  return { id: '1', createTime: '', action, userId, friendId, operatorId }
}
/**
 * The locale is switched before each call, so the result holds the English text first and the
 * Chinese one second.
 */
const both = (say: () => string): string[] =>
  ['en-US', 'zh-CN'].map((locale) => {
    updateI18nLocale(locale)
    return say()
  })

// For an answer the operator decides the wording: "8 7 7" with ACCEPT gives ACCEPT_BY_ME, while "7
// 8" has no operator and so counts as the peer's doing. In "8 9" the viewer is neither person,
// which leaves the plain label, and the unknown action MERGE is shown as it is.
test.each([
  ['APPLY', '7 8', 'You sent a friend request to Ann', '你向 Ann 发起了好友申请'],
  ['APPLY', '8 7', 'Ann sent you a friend request', 'Ann 申请添加你为好友'],
  ['APPLY_DIRECT', '7 8', 'You added Ann as a friend directly', '你直接添加了 Ann'],
  ['APPLY_DIRECT', '8 7', 'Ann added you as a friend directly', 'Ann 直接添加你为好友'],
  ['ACCEPT', '8 7 7', "You accepted Ann's friend request", '你已同意 Ann 的好友申请'],
  ['ACCEPT', '7 8', 'Ann accepted your friend request', 'Ann 已同意你的好友申请'],
  ['REJECT', '8 7 7', "You rejected Ann's friend request", '你已拒绝 Ann 的好友申请'],
  ['REJECT', '7 8 8', 'Ann rejected your friend request', 'Ann 拒绝了你的好友申请'],
  ['CANCEL', '7 8 7', 'You canceled your friend request to Ann', '你已撤销对 Ann 的好友申请'],
  ['CANCEL', '8 7 8', 'Ann canceled the friend request to you', 'Ann 撤销了对你的好友申请'],
  ['REMOVE', '8 7 7', 'You removed Ann from your friends', '你已解除与 Ann 的好友关系'],
  ['REMOVE', '7 8 8', 'Ann removed you from their friends', 'Ann 解除了与你的好友关系'],
  ['APPLY', '8 9', 'Sent friend request', '发起好友申请'],
  ['MERGE', '7 8', 'MERGE', 'MERGE'],
])('%s between %s reads "%s"', (action, people, ...texts) => {
  // The spaces around Ann check that the name is trimmed before it enters the sentence.
  expect(both(() => getFriendRequestLogHubSummary(log(action, people), '7', ' Ann ', hookTranslate))).toEqual(texts)
})

test('a summary falls back to the id, and without a user or peer to the plain label', () => {
  const accepted = log('ACCEPT', '7 8')
  const english = (say: () => string) => both(say)[0]
  // The id " 7" still matches "7" because ids are compared as trimmed strings; for the same reason
  // the number 7 works further down.
  expect(english(() => getFriendRequestLogHubSummary(accepted, ' 7', '', hookTranslate))).toBe(
    '8 accepted your friend request',
  )
  expect(english(() => getFriendRequestLogHubSummary(accepted, undefined, 'Ann', hookTranslate))).toBe(
    'Accepted friend request',
  )
  expect(english(() => getFriendRequestLogActionLabelForViewer(accepted, 7, hookTranslate))).toBe(
    'Accepted your friend request',
  )
})

// An unknown trigger and a missing one both give an empty hint, not the raw value.
test.each([
  ['DIRECT_ADD', 'Added as friend without approval'],
  ['SOMETHING', ''],
  [undefined, ''],
])('the trigger %s is explained as "%s"', (trigger, hint) => {
  expect(both(() => getFriendRequestLogTriggerHint(trigger, hookTranslate))[0]).toBe(hint)
})
