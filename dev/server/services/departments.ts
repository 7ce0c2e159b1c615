/*
 * Serves the department tree, the path to one department and the people in it.
 */
import type { Dept } from '../../../ui/types'
import { cutPage } from '../cutPage'
import type { Practice } from '../practice'
import { on } from '../router'
import { seenBy } from './users'

/**
 * Searches depth first and returns the path from the root down to the node, both included: for C
 * below B below A it gives A, B, C. An empty array means not found.
 */
function chainTo(id: string | null, nodes: Dept[]): Dept[] {
  for (const node of nodes) {
    if (node.id === id) return [node]
    const below = chainTo(id, node.children ?? [])
    if (below.length) return [node, ...below]
  }
  return []
}

export const departments = ({ organisation }: Practice) => [
  on('GET /tiq/server/depts', () => organisation.departments),

  on('GET /tiq/server/depts/parent', ({ query }) =>
    chainTo(query.get('deptId'), organisation.departments).map(({ id, label }) => ({ id, name: label })),
  ),

  on('GET /tiq/server/depts/:id/users', ({ me, params, query }) => {
    // Only direct members count, not those of departments further down.
    const people = [...organisation.people.values()].filter(({ user }) => user.deptId === params.id)
    return cutPage(people, query, 100).map((person) => seenBy(me, person))
  }),
]
