/** The least z-index of call and meeting drawers. */
export const FLOATING_DRAWER_Z_INDEX = 9999

/** Element Plus starts here: each dialog, drawer or toast gets a higher z-index than the previous one. */
export const UI_KIT_OVERLAY_Z_INDEX = FLOATING_DRAWER_Z_INDEX + 10
