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

it('reports imports against the layer order, between host and pages, and in a cycle', () => {
  const faults = check({
    'bridge/channels.ts': '',
    'host/main.ts': `import { x } from '../bridge/channels'\nimport type { User } from '../ui/types'`,
    'ui/types/index.ts': '',
    'ui/api/UserApi.ts': `import {\n  a,\n} from '@/store/userStore'\nimport type { C } from '@/components/Card.vue'`,
    'ui/store/userStore.ts': `import { x } from '../../bridge/channels'\nconst late = () => import('@/views/Home.vue')`,
    'ui/components/Card.vue': `<script setup lang="ts">\nimport Row from './Row.vue'\n</script>`,
    'ui/components/Row.vue': `<script setup lang="ts">\nimport Card from './Card.vue'\n</script>`,
    'ui/views/Home.vue': '',
    'dev/rooms.ts': `import type { Member } from './member'`,
    'dev/member.ts': `import { rooms } from './rooms'`,
  })
  expect(faults.sort()).toEqual([
    expect.stringMatching(/^dev\/(rooms|member)\.ts:1 closes a circle: /),
    'host/main.ts:2 imports ui/types/index.ts: host may only know host and bridge',
    'ui/api/UserApi.ts:1 imports ui/store/userStore.ts: "api" comes before "store"',
    expect.stringMatching(/^ui\/components\/(Card|Row)\.vue:2 closes a circle: /),
    'ui/store/userStore.ts:2 imports ui/views/Home.vue: "store" comes before "views"',
  ])
})

it('reports imports between plug-ins, against their inner order, and of heavy modules at the start', () => {
  const faults = check({
    'ui/main.ts': `import { ref } from 'vue'`,
    'ui/plugins/mail/index.ts': `import { listener } from './listener'\nconst later = () => import('./views/Inbox.vue')`,
    'ui/plugins/mail/listener.ts': `import { ref } from 'vue'\nimport Card from './views/Card.vue'`,
    'ui/plugins/mail/api/MailApi.ts': `import { useMailStore } from '../store/mailStore'`,
    'ui/plugins/mail/store/mailStore.ts': `import type { Room } from '@/plugins/meeting/types'`,
    'ui/plugins/mail/views/Inbox.vue': `<script setup lang="ts">\nimport Quill from 'quill'\n</script>`,
    'ui/plugins/mail/views/Card.vue': '',
    'ui/plugins/meeting/types.ts': '',
    'ui/plugins/meeting/index.ts': `import { Room } from 'livekit-client'`,
  })
  expect(faults.sort()).toEqual([
    expect.stringMatching(
      'mail/api/MailApi.ts:1 imports .*: "plug-ins: types, utils, api" comes before "plug-ins: stores"',
    ),
    expect.stringMatching('mail/index.ts loads ui/plugins/mail/views/Card.vue at every start'),
    expect.stringMatching('mail/store/mailStore.ts:1 imports .*: plug-ins do not know each other'),
    expect.stringMatching('meeting/index.ts loads node_modules/livekit-client at every start'),
  ])
})
