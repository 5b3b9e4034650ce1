/** Turns the wheels of a sheet by mouse and keyboard, since Vant's hear fingers only. */

const choices = '.van-picker-column__item'

/** The wheel under the mouse, or with the focus; none if a sheet within this one has turned it already. */
function wheelOf(event: Event) {
  const wheel = event.defaultPrevented ? null : (event.target as Element).closest('.van-picker-column')
  if (wheel) event.preventDefault()
  return wheel
}

/** Turns a wheel by one choice. */
function turn(wheel: Element, forward: boolean) {
  let choice = wheel.querySelector(`${choices}--selected`)
  do choice = (forward ? choice?.nextElementSibling : choice?.previousElementSibling) ?? null
  while (choice?.matches(`${choices}--disabled`))
  if (!(choice instanceof HTMLElement)) return
  if (wheel.contains(document.activeElement)) {
    choice.tabIndex = 0
    choice.focus({ preventScroll: true })
  }
  choice.click()
}

let rolled = 0
export function onWheel(event: WheelEvent) {
  const wheel = wheelOf(event)
  if (!wheel) return
  rolled += event.deltaY
  if (Math.abs(rolled) < 50) return // a notch is about 100, touchpads send many small steps
  turn(wheel, rolled > 0)
  rolled = 0
}

export function onKeydown(event: KeyboardEvent) {
  const { key, currentTarget } = event
  const wheel = key === 'ArrowDown' || key === 'ArrowUp' ? wheelOf(event) : null
  if (wheel) turn(wheel, key === 'ArrowDown')
  // Tab goes from wheel to wheel, not through hundreds of choices
  if (key === 'Tab')
    for (const choice of (currentTarget as Element).querySelectorAll<HTMLElement>(choices))
      choice.tabIndex = choice.matches(`${choices}--selected`) ? 0 : -1
}
