import { DeptApi } from '@/api/DeptApi'
import { FriendApi } from '@/api/FriendApi'
import { GroupApi } from '@/api/GroupApi'
import { UserApi } from '@/api/UserApi'
import { useChatStore } from '@/store/chatStore'
import { useUserStore } from '@/store/userStore'
import type { User } from '@/types'
import { picture } from './messageSamples'

const names = [
  '李雷',
  '韩梅梅',
  'Emma Clarke',
  "James O'Neill",
  '王芳',
  '王芳',
  '张伟',
  'Sofía Martínez',
  'Maximiliana Alexandra von Habsburg-Lothringen-Österreich',
]
export const friends = names.map(
  (name, index): User => ({
    id: `${index + 1}`,
    name,
    avatar: index % 3 ? '' : picture(72, 72, index * 40),
    remark: name === 'Emma Clarke' ? 'Emma（设计）' : undefined,
  }),
)

const families = [...'王李张刘陈杨黄赵吴周徐孙马朱胡郭何高林罗']
const given = [...'伟芳娜秀英敏静丽强磊军洋勇艳杰娟涛明超兰霞平刚桂红玉萍宇轩']
const colleagues = Array.from({ length: 5000 }, (_, index): User => {
  const [first, second, third] = [index % 20, index % 29, (index * 7) % 29]
  return { id: `c${index}`, name: `${families[first]}${given[second]}${given[third]}`, deptId: 'all' }
})

/** Responses in place of a server, after a short delay. */
export function answerPickers(): void {
  const answer = async <T>(value: T): Promise<T> => {
    await new Promise((resolve) => setTimeout(resolve, 150))
    return value
  }
  const list = (id: string, label: string, ...children: { id: string; label: string }[]) => ({ id, label, children })
  UserApi.search = (text) => answer(friends.filter(({ name }) => name.includes(text)))
  FriendApi.friends = () => answer(friends.slice(1))
  GroupApi.users = () => answer(friends.map((user) => ({ ...user, groupNickName: user.id === '7' ? '大伟' : '' })))
  DeptApi.list = () =>
    answer([list('all', '青禾科技 Greenfield', list('dev', '研发 Engineering'), list('off', '人事与财务 Office'))])
  DeptApi.users = (id) => answer(id === 'all' ? colleagues : friends.slice(0, id === 'dev' ? 5 : 0))

  useUserStore().setUser(friends[0] ?? null)
  useChatStore().chats = [
    { id: 'group', name: '产品组', avatar: '', type: 'group' },
    { id: '3', name: 'Emma（设计）', avatar: '', type: 'friend' },
    { id: 'hiking', name: '周末爬山 Hiking', avatar: '', type: 'group' },
  ]
}
