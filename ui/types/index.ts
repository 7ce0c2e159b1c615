export type * from './frame'
export type * from './message'
export type * from './people'
export type * from './server'
