import { spawnSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, it, onTestFinished } from 'vitest'

function check(files: Record<string, string>): string[] {
  const project = mkdtempSync(join(tmpdir(), 'imports-'))
  onTestFinished(() => rmSync(project, { recursive: true }))
  for (const [path, text] of Object.entries({ 'ui/a.d.ts': '', 'host/a.d.ts': '', 'bridge/a.d.ts': '', ...files })) {
    mkdirSync(dirname(join(project, path)), { recursive: true })
    writeFileSync(join(project, path), text)
  }
  const script = ['--import', 'tsx', join(import.meta.dirname, 'check-imports.ts'), project]
  return spawnSync(process.execPath, script, { encoding: 'utf8' }).stderr.split('\n').filter(Boolean)
}

it('finds imports against the order, of strange rooms, and in a circle', () => {
  const faults = check({
    'bridge/channels.ts': '',
    'host/main.ts': `import { x } from '../bridge/channels'\nimport type { User } from '../ui/types'`,
    'ui/types/index.ts': '',
    'ui/api/UserApi.ts': `import {\n  a,\n} from '@/store/userStore'\nimport type { C } from '@/components/Card.vue'`,
    'ui/store/userStore.ts': `import { x } from '../../bridge/channels'\nconst late = () => import('@/views/Home.vue')`,
    'ui/components/Card.vue': `<script setup lang="ts">\nimport Row from './Row.vue'\n</script>`,
    'ui/components/Row.vue': `<script setup lang="ts">\nimport Card from './Card.vue'\n</script>`,
    'ui/views/Home.vue': '',
  })
  expect(faults.sort()).toEqual([
    'host/main.ts:2 imports ui/types/index.ts: host may only know host and bridge',
    'ui/api/UserApi.ts:1 imports ui/store/userStore.ts: "api" comes before "stores"',
    expect.stringMatching(/^ui\/components\/(Card|Row)\.vue:2 closes a circle: /),
    'ui/store/userStore.ts:2 imports ui/views/Home.vue: "stores" comes before "views"',
  ])
})
