/*
 * Lists demo MCP clients as partial request bodies; scopes and plugin codes are comma-separated
 * strings, and one client sets its status explicitly.
 */
import type { McpClientBody } from '../../../ui/types'

export const mcpClients: Partial<McpClientBody>[] = [
  { clientName: '周报助手 Weekly report', scope: 'mcp.file.upload,mcp.message.send', remark: '每周五下午运行' },
  { clientName: 'Build notifier', scope: 'mcp.message.send' },
  { clientName: 'Survey robot', scope: 'mcp.message.send.plugin', pluginCodes: 'solitaire,survey' },
  { clientName: 'Calendar assistant', scope: 'mcp.message.send.text,mcp.calendar.read', status: '0' },
]
