/** Up to this width a page shows one pane at a time. */
export const NARROW_LAYOUT_BREAKPOINT_PX = 768

/** Height of a `ContactRow`, for virtual lists. */
export const CONTACT_ROW_HEIGHT = 60
