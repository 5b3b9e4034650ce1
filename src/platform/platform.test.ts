/*
 * Runs the platform helpers against replaced browser APIs and checks what they return and which
 * browser calls they make. The cases share globals, prototypes and `localStorage`, which a hook
 * resets after each test. Stubs are put in place before the helper is called, since the helpers
 * look up `navigator`, `location`, `fetch` and `open` at call time. Values kept in the storage
 * module's own memory are outside that reset, so the case that creates one deletes it itself.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { dial } from './calls'
import { toChinaGrid } from './chinaGrid'
import { download, NoFile, openFile, saveToAlbum } from './files'
import { choosePictures } from './pictures'
import { share } from './share'
import { phoneStorage } from './storage'

afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  localStorage.clear()
})

test('a stored record can be read again, and a damaged one counts as missing', () => {
  phoneStorage.privateAddress = { ip: 'http://10.0.0.2', port: '' }
  expect(phoneStorage.privateAddress).toEqual({ ip: 'http://10.0.0.2', port: '' })
  delete phoneStorage.privateAddress
  expect(phoneStorage.privateAddress).toBeUndefined()
  // The cut-off JSON makes `JSON.parse` throw inside the getter, which turns that into undefined.
  localStorage.setItem('mobileInfo', '{"token":')
  expect(phoneStorage.mobileInfo).toBeUndefined()
})

test('a new session replaces the former one even if the phone cannot store it', () => {
  phoneStorage.mobileInfo = { token: 'former' }
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  // `setItem` throws, so the text goes to the in-memory map. The getter asks that map first;
  // otherwise it would find the `former` token, which is still in `localStorage`.
  phoneStorage.mobileInfo = { token: 'new' }
  expect(phoneStorage.mobileInfo?.token).toBe('new')
  delete phoneStorage.mobileInfo
  expect(phoneStorage.mobileInfo).toBeUndefined()
})

/** Answers the file chooser that opens next. */
function onChooser(answer: (input: HTMLInputElement) => void) {
  // The chooser adds its listeners before it calls `click()`, so the answer may dispatch events at
  // once. A plain function is needed here, as `this` is the clicked input.
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
    answer(this)
  })
}

test('the chooser returns only pictures, and no more than requested', async () => {
  const files = ['text/plain', 'image/png', 'image/jpeg', 'image/png'].map(
    (type, index) => new File(['x'], String(index), { type }),
  )
  onChooser((input) => {
    // An own property hides the built-in `files` accessor, which accepts no plain array.
    Object.defineProperty(input, 'files', { value: files })
    input.dispatchEvent(new Event('change'))
  })
  // Filtering comes before cutting: file 0 is text and drops out, then the first two of 1, 2 and 3
  // remain. Cutting first would leave only file 1.
  expect((await choosePictures(2)).map((file) => file.name)).toEqual(['1', '2'])
})

// In the second case the order matters: `focus` adds the `pointerdown` listener, so the reverse
// order would leave the promise pending.
test.each<[string, (input: HTMLInputElement) => void]>([
  ['tells of it', (input) => input.dispatchEvent(new Event('cancel'))],
  ['does not', () => ['focus', 'pointerdown'].forEach((type) => dispatchEvent(new Event(type)))],
])('a cancelled chooser ends in a browser that %s', async (_, cancel) => {
  onChooser(cancel)
  expect(await choosePictures(2)).toEqual([])
  expect(document.querySelector('input')).toBeNull()
})

test('a download reports its progress, and a missing file has an error of its own', async () => {
  vi.stubGlobal('location', { href: 'https://marbeck.example/' }) // others have dialled numbers
  // The body has 4 bytes but the header claims 8, so the last progress is 4 / 8 = 50 percent.
  const answer = new Response('1234', { headers: { 'content-length': '8' } })
  vi.stubGlobal(
    'fetch',
    vi
      .fn()
      .mockResolvedValueOnce(answer)
      .mockResolvedValueOnce(new Response('', { status: 404 })),
  )
  const progress = vi.fn()
  const file = await download('/files/%E5%90%88%E5%90%8C.pdf?x=1', progress)
  expect([file.name, file.size]).toEqual(['合同.pdf', 4])
  expect(progress).toHaveBeenLastCalledWith(50)
  await expect(download('/none')).rejects.toBeInstanceOf(NoFile)
})

test.each([
  ['0755-1234 567转8001', 'tel:07551234567'],
  ['+86 138 1234 5678', 'tel:+8613812345678'],
  ['（0571）8815 8888', 'tel:057188158888'],
  ['0571-88158888-801', 'tel:057188158888'],
  ['021-6437-0028', 'tel:02164370028'],
  ['+1 (415) 555-2671', 'tel:+14155552671'],
  ['+49 (0)30 901820', 'tel:+4930901820'],
  ['*#06#', 'tel:06'],
  ['', ''],
])('"%s" is dialled as "%s"', (phone, address) => {
  const place = { href: '' }
  // A plain object just keeps the assigned `href`, and for an empty number it stays ''.
  vi.stubGlobal('location', place)
  dial(phone)
  expect(place.href).toBe(address)
})

test('closing the share sheet copies nothing', async () => {
  const writeText = vi.fn(async () => undefined)
  const open = vi.fn().mockRejectedValueOnce(new DOMException('', 'AbortError')).mockRejectedValueOnce(new TypeError())
  vi.stubGlobal('navigator', { share: open, clipboard: { writeText } })
  expect(await share('Marbeck', 'http://a')).toBe(false)
  expect(writeText).not.toHaveBeenCalled()
  expect(await share('Marbeck', 'http://a')).toBe(true)
  expect(writeText).toHaveBeenCalledWith('http://a')
})

test('a video is saved with the share sheet if the phone has one, after another tap if needed', async () => {
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue()
  const video = new File(['x'], 'room.mp4', { type: 'video/mp4' })
  const tap = vi.fn(async () => true)
  vi.stubGlobal('navigator', {})
  expect([await saveToAlbum(video, tap), click.mock.calls.length]).toEqual([true, 1])
  const share = vi.fn(async () => undefined)
  vi.stubGlobal('navigator', { canShare: () => true, share, userActivation: { isActive: false } })
  expect([await saveToAlbum(video, tap), click.mock.calls.length]).toEqual([false, 1])
  expect([tap.mock.calls.length, share.mock.calls.length]).toEqual([1, 1])
})

test('a PDF asks for another tap when the browser blocks it', async () => {
  // The first `openFile` is blocked, asks for a tap and opens again; the second succeeds at once.
  // That makes three opens and one tap.
  const open = vi.fn().mockReturnValueOnce(null).mockReturnValue(window)
  const tap = vi.fn(async () => true)
  vi.stubGlobal('open', open)
  const paper = new File(['%PDF'], 'a.pdf', { type: 'application/pdf' })
  await openFile(paper, '/a.pdf', tap)
  await openFile(paper, '/a.pdf', tap)
  expect([tap.mock.calls.length, open.mock.calls.length]).toEqual([1, 3])
})

test('a position in China is converted to the grid of its maps, and one in Paris is not', () => {
  const { lat, lng } = toChinaGrid({ lat: 22.543847, lng: 113.912316 })
  // Five digits allow a difference of 0.000005 degrees, about half a metre.
  expect(lat).toBeCloseTo(22.540796, 5)
  expect(lng).toBeCloseTo(113.917176, 5)
  expect(toChinaGrid({ lat: 48.85, lng: 2.35 })).toEqual({ lat: 48.85, lng: 2.35 })
})
