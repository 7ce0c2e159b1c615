export const CloudDiskType = { PERSONAL: 'personal', TEAM: 'team' } as const
export type CloudDiskType = (typeof CloudDiskType)[keyof typeof CloudDiskType]
