/** All pages of a test run share the browser's clipboard: let each paste what it has copied itself. */
let copied = new DataTransfer()

for (const type of ['copy', 'cut'] as const) {
  window.addEventListener(type, ({ clipboardData }) => {
    copied = new DataTransfer()
    for (const kind of clipboardData?.types ?? []) copied.setData(kind, clipboardData?.getData(kind) ?? '')
  })
}
window.addEventListener(
  'paste',
  (event) => {
    if (!event.isTrusted) return
    event.preventDefault()
    event.stopImmediatePropagation()
    const clipboardData = copied
    event.target?.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  },
  { capture: true },
)
