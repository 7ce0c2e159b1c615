/*
 * Checks which text wins when an error carries a number, a message or neither, and how files are
 * sorted into categories by name.
 */
import { beforeEach, expect, test } from 'vitest'
import { TiqApiError } from '@/api/TiqApiError'
import { hookTranslate, updateI18nLocale } from '@/locales'
import { CloudDiskApiError } from '../api/CloudDiskApiError'
import type { CloudDiskFileItem } from '../types'
import { CloudDiskFileUtils, type FileCategory } from './CloudDiskFileUtils'
import { resolveCloudDiskErrorMessage } from './resolveCloudDiskErrorMessage'

// The expected texts are the English ones, so the locale has to be set before each case.
beforeEach(() => updateI18nLocale('en-US'))

const NETWORK = 'Network error. Please check your connection and try again.'
const UNAUTHORIZED = 'Your session has expired. Please sign in again.'
const FORBIDDEN = 'You do not have permission to perform this action.'

// The same number can end differently: 403 is ignored for a CloudDiskApiError with a text but
// decides for a TiqApiError. The string "401" is no match for the number 401, so there the words
// of `msg` decide.
test.each([
  [new CloudDiskApiError('Upload canceled'), 'Upload canceled'],
  [new CloudDiskApiError('Timeout of the disk', 403), NETWORK],
  [new TiqApiError('Network of the team', 403), FORBIDDEN],
  [new TiqApiError('Wrong name', 401), UNAUTHORIZED],
  [new TiqApiError('请先登录', 500), UNAUTHORIZED],
  [new TiqApiError(' Name is taken ', 409), 'Name is taken'],
  [{ code: '401', msg: 'no permission, offline' }, NETWORK],
  [new Error('Unable to reach the server'), 'Unable to reach the server'],
  [new TypeError('x is not a function'), 'Folder deleted'],
  ['offline', NETWORK],
  [' ', 'Folder deleted'],
  [undefined, 'Folder deleted'],
])('describes %o as %j', (error, text) => {
  // Its text, "Folder deleted", occurs in no input, so a row that expects it proves that the
  // fallback was used.
  const fallback = 'plugins.cloudDisk.folderGrid.messages.deleteSuccess'
  expect(resolveCloudDiskErrorMessage(error, hookTranslate, fallback)).toBe(text)
})

test.each<[FileCategory | '', string[]]>([
  ['', ['a.txt', 'b.docx', 'report.PDF', 'c', 'd.exe']],
  ['document', ['a.txt', 'b.docx']],
  ['pdf', ['report.PDF']],
  ['other', ['c', 'd.exe']],
])('filters files by category %j', (category, names) => {
  // The items have nothing but a name, so the category has to come from the extension, whether in
  // upper or lower case.
  const files = ['a.txt', 'b.docx', 'report.PDF', 'c', 'd.exe'].map((fileName) => ({ fileName }) as CloudDiskFileItem)
  expect(CloudDiskFileUtils.filterFilesByType(files, category).map(({ fileName }) => fileName)).toEqual(names)
})
