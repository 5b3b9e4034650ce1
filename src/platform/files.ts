/**
 * Opens the file chooser. Call it directly in a tap's handler, since browsers refuse it otherwise. Returns an empty
 * list if the user cancels.
 */
export function openFileChooser(accept: string, several = false): Promise<File[]> {
  return new Promise((resolve) => {
    const input = document.createElement('input')
    Object.assign(input, { type: 'file', accept, multiple: several, hidden: true })
    const over = new AbortController()
    const { signal } = over
    const end = (files: File[]) => {
      over.abort()
      input.remove()
      resolve(files)
    }
    input.addEventListener('change', () => end([...(input.files ?? [])]))
    input.addEventListener('cancel', () => end([]))
    // Older browsers have no `cancel` event: the next touch of the page means that the chooser was closed.
    const returned = () => addEventListener('pointerdown', () => end([]), { signal })
    addEventListener('focus', returned, { once: true, signal })
    document.body.append(input)
    input.click()
  })
}

export const chooseFile = async () => (await openFileChooser(''))[0]

/** Thrown when the server answers without the file. */
export class NoFile extends Error {}

const patience = 60_000

/** Downloads a file. `progress` gets whole percents, if the server says the size. */
export async function download(address: string, progress?: (percent: number) => void): Promise<File> {
  const silence = new AbortController()
  let timer = setTimeout(() => silence.abort(), patience)
  try {
    const response = await fetch(address, { signal: silence.signal })
    if (response.status !== 200 || !response.body) throw new NoFile(`${response.status} ${address}`)
    const total = Number(response.headers.get('content-length'))
    const reader = response.body.getReader()
    const parts: BlobPart[] = []
    let size = 0
    for (let part = await reader.read(); !part.done; part = await reader.read()) {
      clearTimeout(timer)
      timer = setTimeout(() => silence.abort(), patience)
      parts.push(part.value)
      size += part.value.length
      if (total) progress?.(Math.min(100, Math.floor((size / total) * 100)))
    }
    return new File(parts, fileNameOf(address), { type: response.headers.get('content-type') ?? '' })
  } finally {
    clearTimeout(timer)
  }
}

function fileNameOf(address: string) {
  const name = new URL(address, location.href).pathname.split('/').pop()!
  try {
    return decodeURIComponent(name)
  } catch {
    return name
  }
}

/**
 * Opens the phone's share sheet with a picture or video, for saving it to the album. Browsers allow that only shortly
 * after a tap: if the last one is too old, `tap` asks for another. Returns true if there is no share sheet: the file
 * was downloaded then, and the user has to be told.
 */
export async function saveToAlbum(file: File, tap: () => Promise<boolean>): Promise<boolean> {
  const files = [file]
  if (!navigator.canShare?.({ files })) {
    saveFile(file)
    return true
  }
  if (navigator.userActivation?.isActive !== false || (await tap()))
    await navigator.share({ files }).catch((error: Error) => {
      if (error.name !== 'AbortError') throw error // the user closed the sheet
    })
  return false
}

/**
 * Opens a document or an app package. A browser shows a PDF at its address, but only shortly after a tap: if the last
 * one is too old, `tap` asks for another. All other files are downloaded, for the phone to open.
 */
export async function openFile(file: File, address?: string, tap = async () => true) {
  if (!address || file.type !== 'application/pdf') saveFile(file)
  else if (!open(address) && (await tap()) && !open(address)) saveFile(file)
}

function saveFile(file: File) {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = file.name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), patience)
}
