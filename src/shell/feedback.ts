import { reactive } from 'vue'
import { top } from './stack'

/** A message and running tasks never take each other's place. A task is shown on the page that began it. */
export const surfaces = reactive({
  toast: undefined as { text: string; success: boolean } | undefined,
  tasks: [] as { text: string; mask: boolean; page?: number }[],
})

/** how long each sign takes to read, in milliseconds */
const reading = 200

let timer: ReturnType<typeof setTimeout>
let shown = 0

function show(text: string, success: boolean, least = 2000) {
  clearTimeout(timer)
  shown = Date.now()
  surfaces.toast = { text, success }
  timer = setTimeout(() => (surfaces.toast = undefined), Math.max(least, text.length * reading))
}

/** What a page complains of goes with it. A success is still read on the next page, and so is why the user came there. */
export function changePage() {
  if (!surfaces.toast?.success && Date.now() - shown > 300) surfaces.toast = undefined
}

/** `least`: how long it stands, in milliseconds, however short it is */
export const toast = (text: string, least?: number) => show(text, false, least)
export const toastSuccess = (text: string) => show(text, true)

/** Shows an indicator as long as its own task runs. */
export async function loading<T>(text: string, task: Promise<T>, mask = true): Promise<T> {
  const entry = reactive({ text, mask, page: top.value?.key })
  surfaces.tasks.push(entry)
  try {
    return await task
  } finally {
    surfaces.tasks = surfaces.tasks.filter((other) => other !== entry)
  }
}
