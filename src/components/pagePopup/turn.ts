/** Turns the wheels of a sheet by mouse and keyboard, since Vant's hear fingers only. */

const choiceSelector = '.van-picker-column__item'

/** The wheel under the mouse, or with the focus; none if a sheet within this one has turned it already. */
function wheelOf(event: Event) {
  const wheel = event.defaultPrevented ? null : (event.target as Element).closest('.van-picker-column')
  if (wheel) event.preventDefault()
  return wheel
}

/** Turns a wheel by one choice. */
function turnWheel(wheel: Element, forward: boolean) {
  let choice = wheel.querySelector(`${choiceSelector}--selected`)
  do choice = (forward ? choice?.nextElementSibling : choice?.previousElementSibling) ?? null
  while (choice?.matches(`${choiceSelector}--disabled`))
  if (!(choice instanceof HTMLElement)) return
  if (wheel.contains(document.activeElement)) {
    choice.tabIndex = 0
    choice.focus({ preventScroll: true })
  }
  choice.click()
}

let rolledDistance = 0
export function onWheel(event: WheelEvent) {
  const wheel = wheelOf(event)
  if (!wheel) return
  rolledDistance += event.deltaY
  if (Math.abs(rolledDistance) < 50) return // a notch is about 100, touchpads send many small steps
  turnWheel(wheel, rolledDistance > 0)
  rolledDistance = 0
}

export function onKeydown(event: KeyboardEvent) {
  const { key, currentTarget } = event
  const wheel = key === 'ArrowDown' || key === 'ArrowUp' ? wheelOf(event) : null
  if (wheel) turnWheel(wheel, key === 'ArrowDown')
  // Tab goes from wheel to wheel, not through hundreds of choices
  if (key === 'Tab')
    for (const choice of (currentTarget as Element).querySelectorAll<HTMLElement>(choiceSelector))
      choice.tabIndex = choice.matches(`${choiceSelector}--selected`) ? 0 : -1
}
