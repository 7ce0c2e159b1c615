import { CloudDiskType } from '../types'

/** How the pages of the two disks differ; `i18nScope` is the translation key of a page's texts. */
export const CLOUD_DISK_PAGE_CONFIG = {
  personal: {
    diskType: CloudDiskType.PERSONAL,
    i18nScope: 'personalDisk',
    rootPath: '/index/cloud-disk/personal',
    recyclePath: '/index/cloud-disk/recycle/personal',
  },
  team: {
    diskType: CloudDiskType.TEAM,
    i18nScope: 'teamDisk',
    rootPath: '/index/cloud-disk/team',
    recyclePath: '/index/cloud-disk/recycle/team',
  },
} as const

export type CloudDiskPageKind = keyof typeof CLOUD_DISK_PAGE_CONFIG
export type CloudDiskI18nScope = (typeof CLOUD_DISK_PAGE_CONFIG)[CloudDiskPageKind]['i18nScope']
