import { reactive } from 'vue'
import { top } from './stack'

export interface Question {
  title?: string
  content?: string
  confirmText?: string
  cancelText?: string
  confirmColor?: string
  /** false: one button, nothing to decide */
  showCancel?: boolean
  /** lets the user type a text, which is the answer */
  editable?: boolean
  placeholderText?: string
}

export interface Dialog extends Question {
  text: string
  end(confirmed: boolean): void
}

/** The open questions; the last one is seen. */
export const dialogs = reactive<Dialog[]>([])

/** What was typed, if anything could be; nothing when the user changed their mind. */
export function answerTo(question: string | Question): Promise<string | undefined> {
  return new Promise((resolve) => {
    const entry: Dialog = reactive({
      title: '提示',
      ...(typeof question === 'string' ? { content: question } : question),
      text: '',
      end(confirmed) {
        const at = dialogs.indexOf(entry)
        if (at < 0) return
        dialogs.splice(at, 1)
        page?.layers.delete(dismiss)
        resolve(confirmed ? entry.text : undefined)
      },
    })
    const dismiss = () => entry.end(false)
    const page = top.value
    page?.layers.add(dismiss)
    dialogs.push(entry)
  })
}

/** Leaving a question by the back key or beside it is never a yes. */
export const ask = async (question: string | Question) => (await answerTo(question)) !== undefined
