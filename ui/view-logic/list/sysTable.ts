export const SYS_TABLE_PAGE_SIZES = [10, 20, 50, 100] as const
export const SYS_TABLE_PAGINATION_LAYOUT = 'total, sizes, prev, pager, next, jumper'
export const SYS_TABLE_PAGINATION_CONTROL_LAYOUT = 'sizes, prev, pager, next, jumper'
