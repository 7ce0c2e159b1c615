import { expect, test } from 'vitest'
import { MCP_PLUGIN_CODE_LABEL_KEYS, MCP_PLUGIN_GROUPS } from '@/constants/mcp'
import {
  detectConfigMode,
  flattenPluginGroupCodes,
  normalizeStringList,
  resolvePluginCodeLabel,
  resolveScopeLabel,
  shouldShowPluginWhitelist,
  splitCommaValues,
} from './mcpClients'

const ALL = 'mcp.message.send'
const PLUGIN = 'mcp.message.send.plugin'
const UPLOAD = 'mcp.file.upload'

test.each([
  [`${UPLOAD},${ALL}`, 'a', 'standard', false],
  [`${ALL},${UPLOAD}`, '', 'standard', false],
  [ALL, 'a', 'messageOnly', false],
  [`${ALL},${ALL}`, '', 'custom', false],
  [PLUGIN, 'a', 'pluginOnly', true],
  [PLUGIN, '', 'custom', true],
  [`${PLUGIN}, ${UPLOAD},`, 'a', 'custom', true],
  [`${PLUGIN},${ALL}`, 'a', 'custom', false],
  ['', '', 'custom', false],
])('the scopes %j with the codes %j are called %s', (scope, codes, mode, hasWhitelist) => {
  expect(detectConfigMode(splitCommaValues(scope), splitCommaValues(codes))).toBe(mode)
  expect(shouldShowPluginWhitelist(scope)).toBe(hasWhitelist)
})

test('labels of the server are preferred, and unknown codes are shown as they are', () => {
  const t = (key: string): string => key
  const metaOptions = [
    { value: 'mail', label: 'Letters' },
    { value: 'meeting', label: '' },
  ]
  const labels = [' mail ', 'meeting', 'survey', ' '].map((code) => resolvePluginCodeLabel(code, { metaOptions, t }))
  expect(labels).toEqual(['Letters', 'sys.mcp.pluginCodes.meeting', 'survey', ''])
  expect([ALL, 'mcp.new'].map((scope) => resolveScopeLabel(scope, t))).toEqual(['sys.mcp.scopes.all', 'mcp.new'])
})

test('lists contain no blanks or duplicates, and every code belongs to a group', () => {
  expect(normalizeStringList([' a', 'b', '', 'a'])).toEqual(['a', 'b'])
  expect(flattenPluginGroupCodes(MCP_PLUGIN_GROUPS).sort()).toEqual(Object.keys(MCP_PLUGIN_CODE_LABEL_KEYS).sort())
})
