import {
  MCP_CONFIG_MODE_SCOPES,
  MCP_PLUGIN_CODE_LABEL_KEYS,
  MCP_SCOPE_LABEL_KEYS,
  type McpConfigMode,
  type McpPluginGroup,
  PLUGIN_SCOPE,
  UMBRELLA_SCOPE,
} from '@/constants/mcp'
import type { McpClientMeta } from '@/types'

type Translate = (key: string) => string
type Scopes = string | readonly string[]

export const splitCommaValues = (text?: string): string[] =>
  (text ?? '')
    .split(',')
    .map((value) => value.trim())
    .filter(Boolean)

export const normalizeStringList = (values: readonly string[]): string[] => [
  ...new Set(values.map((value) => value.trim()).filter(Boolean)),
]

const listOf = (scopes: Scopes): readonly string[] => (typeof scopes === 'string' ? splitCommaValues(scopes) : scopes)

export const hasUmbrellaScope = (scopes: Scopes): boolean => listOf(scopes).includes(UMBRELLA_SCOPE)

/** The plug-in list has no effect without the plug-in scope, or when everything is allowed. */
export const shouldShowPluginWhitelist = (scopes: Scopes): boolean =>
  listOf(scopes).includes(PLUGIN_SCOPE) && !hasUmbrellaScope(scopes)

export function detectConfigMode(scopes: readonly string[], pluginCodes: readonly string[]): McpConfigMode {
  const sorted = (list: readonly string[]): string => [...list].sort().join()
  const is = (mode: keyof typeof MCP_CONFIG_MODE_SCOPES): boolean =>
    sorted(scopes) === sorted(MCP_CONFIG_MODE_SCOPES[mode])
  if (is('standard')) return 'standard'
  if (is('messageOnly')) return 'messageOnly'
  return is('pluginOnly') && pluginCodes.length ? 'pluginOnly' : 'custom'
}

/** Scopes unknown to this client are shown as received. */
export const resolveScopeLabel = (scope: string, t: Translate): string => {
  const key = MCP_SCOPE_LABEL_KEYS[scope]
  return key ? t(key) : scope
}

interface LabelOptions {
  metaOptions?: McpClientMeta['pluginCodes']
  t: Translate
}

/** Prefers the server's label to the client's own. */
export function resolvePluginCodeLabel(code: string, { metaOptions = [], t }: LabelOptions): string {
  const known = code.trim()
  const key = MCP_PLUGIN_CODE_LABEL_KEYS[known]
  return metaOptions.find(({ value }) => value === known)?.label || (key ? t(key) : known)
}

export const flattenPluginGroupCodes = (groups: readonly McpPluginGroup[]): string[] =>
  groups.flatMap(({ codes }) => codes)
