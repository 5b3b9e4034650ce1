import { reactive } from 'vue'
import { topPage } from './stack'

export interface Question {
  title?: string
  content?: string
  confirmText?: string
  cancelText?: string
  confirmColor?: string
  /** false: only the confirming button */
  showCancel?: boolean
  /** lets the user type an answer */
  editable?: boolean
  placeholderText?: string
}

export interface Dialog extends Question {
  text: string
  end(confirmed: boolean): void
}

/** The open questions; only the last one is visible. */
export const dialogs = reactive<Dialog[]>([])

/** Asks a question. Returns the typed text, or undefined if the user cancels. */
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
    const page = topPage.value
    page?.layers.add(dismiss)
    dialogs.push(entry)
  })
}

/** Asks for a confirmation. Closing the question by the back key or a tap beside it means no. */
export const ask = async (question: string | Question) => (await answerTo(question)) !== undefined
