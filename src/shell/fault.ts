import { toast } from './feedback'

/** Shows what is wrong with a form, and scrolls to the row that the message names. */
export function showFault(text: string, row = rowNamed(text)) {
  toast(text)
  row?.scrollIntoView?.({ block: 'center', behavior: 'smooth' })
  row?.animate?.([{ backgroundColor: 'var(--red-soft)' }, {}], 1600)
}

/**
 * Returns true if a visible picture or video of the form has failed to upload, and shows its row: the form would be sent
 * without it.
 */
export function showFailedUpload() {
  const tile = [...topSheet().querySelectorAll<HTMLElement>('.media-tiles .retry')].find(isVisible)
  if (!tile) return false
  const row = tile.closest<HTMLElement>('.van-cell')
  const title = row?.querySelector('.van-cell__title')?.textContent.replace(/：$/, '')
  showFault(`${title ? `“${title}”中` : ''}有文件未上传成功，请点“重试”或将其删除`, row ?? tile)
  return true
}

/** Whether a picture or video of the page isn't uploaded yet, unless its row is hidden. */
export const hasWaitingUploads = (page?: Element | null) =>
  [...(page?.querySelectorAll('.media-tiles .waiting') ?? [])].some((tile) =>
    [null, page].includes(tile.closest('[style*="display: none"]')),
  )

const isVisible = (element: Element) => !element.closest('[style*="display: none"]')

/** The popup on top, or else the whole document. */
const topSheet = () => [...document.querySelectorAll('.van-popup')].filter(isVisible).at(-1) ?? document

/**
 * Finds the row whose title or placeholder shares the longest text with the message, such as 物业管理费 for "请填写物业费". If
 * several have the same, it takes an empty one. Other rows name themselves with `data-fault`.
 */
function rowNamed(text: string) {
  const subject = text.replace(/请?(先|再)?(选择|输入|填写|上传|添加)/g, '')
  const rows = [...topSheet().querySelectorAll<HTMLElement>('.van-cell, [data-fault]')].filter(isVisible)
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
