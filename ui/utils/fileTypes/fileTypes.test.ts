import { expect, test } from 'vitest'
import { updateI18nLocale } from '@/locales'
import {
  extractExtension,
  getFileBadgeText,
  getFileExtension,
  getFileIconAsset,
  getFileIconClass,
  getFileType,
  getFileTypeDisplayName,
} from '.'

test.each([
  ['photo.JPG', 'jpg', 'jpg'],
  ['archive.tar.gz', 'gz', 'gz'],
  ['C:\\my.dir\\README', 'readme', ''],
  ['.gitignore', 'gitignore', 'gitignore'],
  ['name.', '', ''],
  ['photo\u202Egpj.e\u200Fx\u202De', 'exe', 'exe'],
  ['PDF', 'pdf', ''],
  ['a.b/', '', ''],
  [' ', '', ''],
])('%j has the extension %j, as a file name %j', (target, bare, strict) => {
  expect(extractExtension(target)).toBe(bare)
  expect(getFileExtension(target)).toBe(strict)
})

test.each([
  ['.PDF', 'pdf', 'pdf', 'a.pdf', 'PDF', 'PDF'],
  ['report.rtf', 'document', 'word', 'a.docx', 'RTF', 'R'],
  ['data.csv', 'spreadsheet', 'excel', 'a.xls', 'CSV', 'C'],
  ['backup.tar', 'archive', 'archive', 'a.zip', 'TAR', 'TAR'],
  ['dance.gif', 'image', 'image', undefined, 'Animated image', 'IMG'],
  ['conf.yaml', 'code', 'code', undefined, 'YAML', 'YAM'],
  ['a.constructor', 'unknown', 'file', undefined, 'CONSTRUCTOR', 'CON'],
  ['', 'unknown', 'file', undefined, '', ''],
])('%j is shown as %s', (target, type, iconClass, twin, name, badge) => {
  updateI18nLocale('en-US')
  expect([
    getFileType(target),
    getFileIconClass(target),
    getFileTypeDisplayName(target),
    getFileBadgeText(target),
  ]).toEqual([type, iconClass, name, badge])
  expect(getFileIconAsset(target)).toBe(twin && getFileIconAsset(twin))
})
