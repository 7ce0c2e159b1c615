/** The one breakpoint of every narrow-window rule. */
export const NARROW_LAYOUT_BREAKPOINT_PX = 768

/** Pixels of every row of a list pane; long lists place their rows by it. */
export const CONTACT_ROW_HEIGHT = 60
