/** Tells the style sheets how high the on-screen keyboard stands, so that what must stay visible can rise above it. */
export function followKeyboard() {
  const view = window.visualViewport
  if (!view) return
  const update = () => {
    // Zoomed in, the visible part is smaller too: that is no keyboard.
    const hidden = view.scale > 1.01 ? 0 : Math.max(0, window.innerHeight - view.height - view.offsetTop)
    document.documentElement.style.setProperty('--keyboard', `${hidden < 60 ? 0 : Math.round(hidden)}px`)
  }
  view.addEventListener('resize', update)
  view.addEventListener('scroll', update)
}
