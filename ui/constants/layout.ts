/** The one breakpoint of every narrow-window rule. */
export const NARROW_LAYOUT_BREAKPOINT_PX = 768
