export const PICKER_PANEL_WIDTH = '420px'

export const DIALOG_WIDTH = {
  sm: '400px',
  md: '420px',
  selector: PICKER_PANEL_WIDTH,
  form: '500px',
  lg: '520px',
  upload: '600px',
  mail: PICKER_PANEL_WIDTH,
  detail: '700px',
  xl: '720px',
  map: '820px',
  full: '900px',
  xxl: '920px',
} as const

export const DRAWER_SIZE = {
  picker: PICKER_PANEL_WIDTH,
  sm: '50%',
  md: '60%',
  lg: DIALOG_WIDTH.lg,
  help: '28rem',
  // All but the navigation bar.
  meeting: 'calc(100vw - 7rem)',
} as const

export const POPOVER_WIDTH = { panel: DIALOG_WIDTH.lg } as const
