const COVERS = '[aria-modal=true], dialog:modal, :popover-open, .el-image-viewer__wrapper'

/** Whether a dialog, a drawer, a menu or a picture lies above the page: the keys are for that. */
export const isCovered = (): boolean => [...document.querySelectorAll(COVERS)].some((cover) => cover.checkVisibility())
