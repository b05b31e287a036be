/** Scrolls to the offset in 300 ms; the caller does not wait for the end. */
export function animateScrollTo(element: HTMLElement, offset: number): void {
  const start = element.scrollTop
  // An animation of nothing: the browser reckons the ease curve.
  const animation = element.animate(null, { duration: 300, easing: 'ease' })
  const step = () => {
    const progress = animation.effect?.getComputedTiming().progress ?? 1
    element.scrollTop = start + (offset - start) * progress
    if (progress < 1) requestAnimationFrame(step)
  }
  step()
}
