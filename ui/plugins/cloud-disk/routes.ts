import type { RouteRecordRaw } from 'vue-router'
import { CloudDiskType } from './types'

const recycleBin = (diskType: CloudDiskType) => ({
  component: () => import('./views/RecycleBin.vue'),
  props: { diskType },
})

export default [
  { path: '/index/cloud-disk', redirect: '/index/cloud-disk/personal' },
  {
    path: '/index/cloud-disk/personal',
    name: 'cloud-disk-personal',
    component: () => import('./views/PersonalDisk.vue'),
  },
  { path: '/index/cloud-disk/team', name: 'cloud-disk-team', component: () => import('./views/TeamDisk.vue') },
  {
    path: '/index/cloud-disk/recycle/personal',
    name: 'cloud-disk-recycle-personal',
    ...recycleBin(CloudDiskType.PERSONAL),
  },
  {
    path: '/index/cloud-disk/recycle/team',
    name: 'cloud-disk-recycle-team',
    ...recycleBin(CloudDiskType.TEAM),
  },
] satisfies RouteRecordRaw[]
