/*
 * Generates sign-in and operation logs when the module loads. Both lists are mapped from the same
 * 300 moments, so entries with equal index share a time, and remainders of the index choose users,
 * failures and texts. The result is therefore the same on each start except for the times.
 */
import type { LoginLog, OperLog } from '../../../ui/types'
import { dateText } from '../state/organisation'
import { staff } from './people'

const PER_MONTH = 150

const now = new Date()
const thisMonth = +new Date(now.getFullYear(), now.getMonth())
/**
 * In January the month is -1, which Date turns into December of the year before.
 */
const lastMonth = +new Date(now.getFullYear(), now.getMonth() - 1)

/**
 * Both ends are left out: the range is cut into 151 gaps. From 0 to 302 the times are 300, 298 and
 * so on down to 2.
 */
const spread = (from: number, to: number) =>
  Array.from({ length: PER_MONTH }, (_, place) => Math.floor(to - ((to - from) * (place + 1)) / (PER_MONTH + 1)))

/** Times of log entries, newest first, evenly spread over each month. */
const moments = [...spread(thisMonth, +now), ...spread(lastMonth, thisMonth)]

const loginNames = staff.map(({ loginName }) => loginName)
/**
 * Wraps around at the end of the list, which must not be empty.
 */
const pick = <T>(list: readonly T[], place: number): T => list[place % list.length] as T

const refusals = ['密码错误 Wrong password', '账号 <b>root</b> 不存在', 'Captcha "7&a<3" does not match']

/** Two months of sign-in events. */
export const loginLogs = moments.map((operTime, place): LoginLog => {
  // Places 3, 10, 17 and so on fail. The markup user name at 3, 24, 45 always falls on a failure,
  // because 21 is a multiple of 7.
  const hasFailed = place % 7 === 3
  return {
    username: place % 21 === 3 ? '<script>alert(1)</script>' : pick(loginNames, place * 5),
    status: hasFailed ? 1 : 0,
    errorMsg: hasFailed ? pick(refusals, place) : '',
    costTime: 12 + ((place * 37) % 180),
    operType: pick([0, 0, 3, 4, 0, 2, 0, 1], place),
    operTime,
  }
})

const operations = [
  { title: '新增敏感词', operUrl: '/tiq/server/sys/sensitive-words', requestMethod: 'POST', businessType: 1 },
  { title: '修改用户资料', operUrl: '/tiq/server/users/update', requestMethod: 'PUT', businessType: 2 },
  {
    title: 'Delete <group>',
    operUrl: '/tiq/server/groups/1850000000000000012',
    requestMethod: 'DELETE',
    businessType: 3,
  },
  {
    title: 'Export',
    operUrl: `/tiq/sys/export?columns=${'name,department,'.repeat(12)}`,
    requestMethod: 'GET',
    businessType: 0,
  },
]

/**
 * Two JSON objects on separate lines, so the whole is not one JSON value. The \\n inside the note
 * stays an escape, while the break between the objects is real.
 */
const param = `{"name":"<img src=x onerror=alert(1)>","note":"两行\\n  two   spaces"}
{"second":"line"}`

/** Two months of operations on the server. */
export const operLogs = moments.map((time, place): OperLog => {
  // A successful entry whose place is divisible by 8 gets a 4000-letter result, the others 20
  // letters; failed ones have none.
  const hasFailed = place % 9 === 4
  return {
    ...pick(operations, place),
    operUserId: pick(loginNames, place * 3),
    operParam: param,
    jsonResult: hasFailed ? '' : `{"code":200,"data":"${'a'.repeat(place % 8 ? 20 : 4000)}"}`,
    status: hasFailed ? 1 : 0,
    errorMsg: hasFailed ? 'java.lang.IllegalStateException: <null>\n    at Groups.find(Groups.java:42)' : '',
    operTime: dateText(time),
  }
})
