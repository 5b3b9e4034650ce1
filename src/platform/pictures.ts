import { openFileChooser } from './files'
import type { Layer } from './layer'

// Android offers its camera only if other files than pictures are accepted, too.
const camera = 'android/camera'

/** Opens the album or the camera. Returns at most `most` pictures, even if the chooser allowed more. */
export async function choosePictures(most = 9): Promise<File[]> {
  const files = await openFileChooser(`image/*,${camera}`, most > 1)
  return files.filter(({ type }) => type.startsWith('image/')).slice(0, most)
}

export async function chooseVideo(): Promise<File | undefined> {
  const files = await openFileChooser(`video/*,${camera}`)
  return files.find(({ type }) => type.startsWith('video/'))
}

const longest = 1600
const smallEnough = 300_000

let last: Promise<unknown> = Promise.resolve()

/**
 * Makes a photo small enough for sending. Photos are shrunk one after the other, since a phone lacks the memory to open
 * several large ones at once.
 */
export function compress(file: File): Promise<File> {
  const small = last.then(() => shrink(file))
  last = small
  return small
}

/** Turns a photo upright and shrinks it. Returns the file unchanged if the browser can't read it. */
async function shrink(file: File): Promise<File> {
  if (file.size <= smallEnough || file.type === 'image/gif') return file
  try {
    const photo = await createImageBitmap(file)
    const scale = Math.min(1, longest / Math.max(photo.width, photo.height))
    const canvas = document.createElement('canvas')
    canvas.width = Math.round(photo.width * scale)
    canvas.height = Math.round(photo.height * scale)
    const pen = canvas.getContext('2d')!
    pen.fillStyle = '#fff' // transparent areas would turn black
    pen.fillRect(0, 0, canvas.width, canvas.height)
    pen.imageSmoothingQuality = 'high'
    pen.drawImage(photo, 0, 0, canvas.width, canvas.height)
    photo.close()
    const small = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', 0.8))
    if (!small || small.size >= file.size) return file
    return new File([small], `${file.name.replace(/\.\w+$/, '')}.jpg`, { type: small.type })
  } catch {
    return file
  }
}

/** Shows pictures full-screen, beginning with the one at `start`. */
export async function previewPictures(addresses: string[], start: number, layer: Layer) {
  const [{ showImagePreview }] = await Promise.all([
    import('vant/es/image-preview'),
    import('vant/es/image-preview/style'),
  ])
  // with a `tabindex` it takes the focus
  const heard: object = { tabindex: 0, 'aria-modal': true, 'aria-label': '图片' }
  const preview = showImagePreview({
    ...heard,
    images: addresses,
    startPosition: start,
    closeable: true,
    closeOnPopstate: false,
    onClose: () => leave(),
  })
  const leave = layer(() => preview?.close())
}
