/** Pictures side by side, also in the large view. */
export const pictureSelector = '.van-swipe-item'

let isMouse = false
/** Remembers which device presses: fingers send `mousedown`, too, after their own events. */
export const notePointer = ({ pointerType }: PointerEvent) => (isMouse = pointerType === 'mouse')

/** Lets the main button of a mouse move, enlarge and close pictures as a finger does, since Vant's hear fingers only. */
export function holdPicture(event: MouseEvent) {
  const target = event.target as Element
  // an ignored double click is prevented already
  if (!isMouse || event.button || event.defaultPrevented || !target.closest(pictureSelector)) return
  event.preventDefault() // the browser would drag a copy of the picture
  const send = (type: string, { clientX, clientY }: MouseEvent) =>
    target.dispatchEvent(
      Object.assign(new Event(type, { bubbles: true, cancelable: true }), {
        touches: type === 'touchend' ? [] : [{ clientX, clientY }],
      }),
    )
  const held = new AbortController()
  function follow(event: MouseEvent) {
    if (event.buttons & 1) return send('touchmove', event)
    held.abort()
    send('touchend', event)
  }
  send('touchstart', event)
  addEventListener('mousemove', follow, held)
  addEventListener('mouseup', follow, held)
}
