/** Meeting and call drawers lie above every page, and above the dialogs that were open before them. */
export const FLOATING_DRAWER_Z_INDEX = 9999

/** Every dialog, drawer and toast of the kit counts upwards from here, each above those before it. */
export const UI_KIT_OVERLAY_Z_INDEX = FLOATING_DRAWER_Z_INDEX + 10
