import { reactive } from 'vue'
import { topPage } from './stack'

/**
 * The message and the running tasks on the screen, which never replace each other. A task is visible on the page that
 * began it.
 */
export const surfaces = reactive({
  toast: undefined as { text: string; success: boolean } | undefined,
  tasks: [] as { text: string; mask: boolean; page?: number }[],
})

/** reading time of each character, in milliseconds */
const readingTime = 200

let timer: ReturnType<typeof setTimeout>
let shownAt = 0

function show(text: string, success: boolean, least = 2000) {
  clearTimeout(timer)
  shownAt = Date.now()
  surfaces.toast = { text, success }
  timer = setTimeout(() => (surfaces.toast = undefined), Math.max(least, text.length * readingTime))
}

/**
 * Hides the message when the page changes. Successes stay, and so do messages of the last 300 ms, since they tell why
 * the page has changed.
 */
export function hideFormerToast() {
  if (!surfaces.toast?.success && Date.now() - shownAt > 300) surfaces.toast = undefined
}

/** `least`: the shortest time on the screen, in milliseconds */
export const toast = (text: string, least?: number) => show(text, false, least)
export const toastSuccess = (text: string) => show(text, true)

/** Shows an indicator while the task runs. */
export async function withLoading<T>(text: string, task: Promise<T>, mask = true): Promise<T> {
  const entry = reactive({ text, mask, page: topPage.value?.key })
  surfaces.tasks.push(entry)
  try {
    return await task
  } finally {
    surfaces.tasks = surfaces.tasks.filter((other) => other !== entry)
  }
}
