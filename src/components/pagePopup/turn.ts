/** Turns the wheels of a sheet by mouse and keyboard, since Vant's hear fingers only. */

const choices = '.van-picker-column__item'

/** Turns the wheel under the mouse, or with the focus, by one choice. */
function turn(event: Event, forward: boolean) {
  const wheel = (event.target as Element).closest('.van-picker-column')
  if (!wheel) return
  event.preventDefault()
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
  rolled += event.deltaY
  if (Math.abs(rolled) < 50) return event.preventDefault() // a notch is about 100, touchpads send many small steps
  turn(event, rolled > 0)
  rolled = 0
}

export function onKeydown(event: KeyboardEvent) {
  const { key, currentTarget } = event
  if (key === 'ArrowDown' || key === 'ArrowUp') turn(event, key === 'ArrowDown')
  // Tab goes from wheel to wheel, not through hundreds of choices
  if (key === 'Tab')
    for (const choice of (currentTarget as Element).querySelectorAll<HTMLElement>(choices))
      choice.tabIndex = choice.matches(`${choices}--selected`) ? 0 : -1
}
