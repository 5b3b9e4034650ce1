import { toast } from './feedback'

/** Shows what is wrong with a form, and scrolls to the row that the message names. */
export function fault(text: string) {
  toast(text)
  const row = rowNamed(text)
  row?.scrollIntoView?.({ block: 'center', behavior: 'smooth' })
  row?.animate?.([{ backgroundColor: 'var(--red-soft)' }, {}], 1600)
}

const seen = (element: Element) => !element.closest('[style*="display: none"]')

/**
 * Finds the row whose title or placeholder shares the longest text with the message, such as 物业管理费 for "请填写物业费". If
 * several have the same, it takes an empty one. Other rows name themselves with `data-fault`.
 */
function rowNamed(text: string) {
  const subject = text.replace(/请?(先|再)?(选择|输入|填写|上传|添加)/g, '')
  const sheet = [...document.querySelectorAll('.van-popup')].filter(seen).at(-1)
  const rows = [...(sheet ?? document).querySelectorAll<HTMLElement>('.van-cell, [data-fault]')].filter(seen)
  const ranked = rows.map((row) => {
    const field = row.querySelector<HTMLInputElement>('input, textarea')
    const words = [row.querySelector('.van-cell__title')?.textContent, field?.placeholder, row.dataset.fault]
      .join('|')
      .replace(/\s/g, '') // titles such as 简 称
    const empty = field ? !field.value : row.textContent.includes('请选择')
    return { row, alike: longestShared(subject, words), empty: Number(empty) }
  })
  ranked.sort((a, b) => b.alike - a.alike || b.empty - a.empty)
  return ranked.find(({ alike }) => alike > 1)?.row
}

function longestShared(text: string, other: string) {
  let length = 0
  for (let at = 0; at + length < text.length; at++) {
    while (at + length < text.length && other.includes(text.slice(at, at + length + 1))) length++
  }
  return length
}
