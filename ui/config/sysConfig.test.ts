import { expect, test } from 'vitest'
import type { SysConfig } from '@/types'
import * as config from './sysConfig'

/** Values as a server may send them, whatever the record promises. */
const sent = (value: Record<string, unknown>): SysConfig => value

test.each<[string, unknown, unknown]>([
  ['a text is no switch', config.resolveShowCloudDisk(sent({ showCloudDisk: 'false' })), true],
  ['a switch counts', config.resolveShowCloudDisk(sent({ showCloudDisk: false })), false],
  ['no minimum is one', config.resolveGroupNameMinLength(sent({ groupNameMinLength: 0 })), 0],
  ['no maximum is none', config.resolveGroupNameMaxLength(sent({ groupNameMaxLength: 0 })), 50],
  ['a text is no number', config.resolveGroupNameMaxLength(sent({ groupNameMaxLength: '7' })), 50],
  ['a caller may bring its own limit', config.resolveUploadSizeLimit({}, 5), 5],
  ['blanks are no name', config.resolveServerVersion(sent({ serverVersion: '  ' })), ''],
  ['before the first load', config.resolveUploadSizeLimit(undefined), 1_048_576_000],
])('%s', (_rule, value, expected) => {
  expect(value).toBe(expected)
})

test.each<[unknown, string | undefined, number]>([
  [true, ' ', 5],
  [true, 'null', 5],
  [true, '12', 0],
  ['1', '', 0],
])('with test mode %j, department %j calls last %i minutes', (testMode, deptId, minutes) => {
  const limits = sent({ testMode, testModeVideoDurationLimit: 5 })
  expect(config.resolveTestModeVideoDurationLimit(limits, deptId)).toBe(minutes)
})

test.each([
  [' /logo.png ', 'http://server:1/logo.png'],
  ['HTTPS://cdn/logo.png', 'HTTPS://cdn/logo.png'],
  ['logo.png', 'logo.png'],
  ['file://stranger/logo.png', 'fallback'],
  ['  ', 'fallback'],
  [undefined, 'fallback'],
])('the asset address %j leads to %s', (configured, address) => {
  expect(config.resolveAssetUrl(configured, 'fallback', 'http://server:1')).toBe(address)
})

test('allowed extensions match regardless of case, dots and blanks', () => {
  const allowed = config.resolveUploadFileTypes(' .JPG ,mp4,,')
  expect(allowed).toEqual(['jpg', 'mp4'])
  const isAllowed = (extension: string, list = allowed) => config.isExtensionAllowedByUploadPolicy(extension, list)
  expect(['.Jpg', 'exe', ''].map((extension) => isAllowed(extension))).toEqual([true, false, false])
  expect([
    isAllowed('exe', ['*']),
    isAllowed('', ['*']),
    isAllowed('jpg', config.resolveUploadFileTypes(undefined)),
  ]).toEqual([true, false, false])
  expect(config.resolvePickerExtensions(allowed, config.CHAT_IMAGE_EXTENSIONS)).toEqual(['jpg'])
  expect(config.resolvePickerExtensions(['*'], config.CHAT_VIDEO_EXTENSIONS)).toEqual(['mp4', 'webm'])
})

test('the default password rule', () => {
  const rule = new RegExp(config.resolvePasswordRegex({}))
  expect(['Abcdefg1', 'abcdefg1', 'Abcdefgh', 'Abcdef1', 'Abcdef1!'].map((text) => rule.test(text))).toEqual([
    true,
    false,
    false,
    false,
    false,
  ])
})
