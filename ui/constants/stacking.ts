/** Meeting and call drawers stay open while the user goes on working, above every page. */
export const FLOATING_DRAWER_Z_INDEX = 9999

/** Every dialog, drawer and toast of the kit opens above them. */
export const UI_KIT_OVERLAY_Z_INDEX = FLOATING_DRAWER_Z_INDEX + 10
