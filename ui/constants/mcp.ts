/** Allows all kinds of messages, so that narrower message scopes are redundant. */
export const UMBRELLA_SCOPE = 'mcp.message.send'
export const PLUGIN_SCOPE = 'mcp.message.send.plugin'
export const UPLOAD_SCOPE = 'mcp.file.upload'

export const MCP_SCOPE_LABEL_KEYS: Readonly<Record<string, string>> = {
  [UMBRELLA_SCOPE]: 'sys.mcp.scopes.all',
  'mcp.message.send.text': 'sys.mcp.scopes.text',
  'mcp.message.send.image': 'sys.mcp.scopes.image',
  'mcp.message.send.file': 'sys.mcp.scopes.file',
  [PLUGIN_SCOPE]: 'sys.mcp.scopes.plugin',
  'mcp.message.send.mail': 'sys.mcp.scopes.mail',
  'mcp.message.send.meeting.create': 'sys.mcp.scopes.meetingCreate',
  'mcp.message.send.meeting.invite': 'sys.mcp.scopes.meetingInvite',
  [UPLOAD_SCOPE]: 'sys.mcp.scopes.upload',
}
export const MCP_DEFAULT_SCOPES: readonly string[] = Object.keys(MCP_SCOPE_LABEL_KEYS)

/** Presets of scopes. Any other combination is "custom". */
export const MCP_CONFIG_MODE_SCOPES = {
  standard: [UMBRELLA_SCOPE, UPLOAD_SCOPE],
  messageOnly: [UMBRELLA_SCOPE],
  pluginOnly: [PLUGIN_SCOPE],
} as const
export type McpConfigMode = keyof typeof MCP_CONFIG_MODE_SCOPES | 'custom'
export const MCP_CONFIG_MODES: readonly McpConfigMode[] = ['standard', 'messageOnly', 'pluginOnly', 'custom']

/** Labels for the plug-ins' message types and frame codes. */
export const MCP_PLUGIN_CODE_LABEL_KEYS: Readonly<Record<string, string>> = {
  solitaire: 'sys.mcp.pluginCodes.solitaire',
  meeting: 'sys.mcp.pluginCodes.meeting',
  'meeting:close': 'sys.mcp.pluginCodes.meetingClose',
  'meeting:join': 'sys.mcp.pluginCodes.meetingJoin',
  'meeting:message': 'sys.mcp.pluginCodes.meetingMessage',
  'meeting:update:screen': 'sys.mcp.pluginCodes.meetingUpdateScreen',
  'meeting:update:master': 'sys.mcp.pluginCodes.meetingUpdateMaster',
  cloud_disk_folder: 'sys.mcp.pluginCodes.cloudDiskFolder',
  'video-result': 'sys.mcp.pluginCodes.videoResult',
  request: 'sys.mcp.pluginCodes.videoRequest',
  response: 'sys.mcp.pluginCodes.videoResponse',
  location: 'sys.mcp.pluginCodes.location',
  mail: 'sys.mcp.pluginCodes.mail',
  tiqmail: 'sys.mcp.pluginCodes.tiqmail',
}

export interface McpPluginGroup {
  key: string
  labelKey: string
  codes: readonly string[]
}
const group = (key: string, ...codes: string[]): McpPluginGroup => ({
  key,
  labelKey: `sys.mcp.pluginGroups.${key}`,
  codes,
})
export const MCP_PLUGIN_GROUPS: readonly McpPluginGroup[] = [
  group(
    'meeting',
    'meeting',
    'meeting:close',
    'meeting:join',
    'meeting:message',
    'meeting:update:screen',
    'meeting:update:master',
  ),
  group('solitaire', 'solitaire'),
  group('mail', 'mail', 'tiqmail'),
  group('cloudDisk', 'cloud_disk_folder'),
  group('video', 'video-result', 'request', 'response'),
  group('location', 'location'),
]
