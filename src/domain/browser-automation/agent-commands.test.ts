import { expect, test } from 'vitest'
import { formatBrowserDiagnostics, formatBrowserFileSize, redactDiagnostic } from './browser-diagnostics'
import { browserComboEvents } from './browser-keys'
import { requireAcceptedFiles, requireUploadPath } from './upload-rules'

test('no secret of a page stands in what an agent reads of its errors', () => {
  const token = `eyJhbGciOi.eyJzdWIi${'x'.repeat(60)}.c2ln`
  for (const [text, expected] of [
    ['GET https://a.b/x?key=1#part failed', 'GET https://a.b/x failed'],
    [`at https://a.b/${'long'.repeat(11)}/end`, 'at https://a.b/…/end'],
    [`Token ${token}!`, 'Token [redacted]!'],
    ['Authorization: Bearer abc.def-123', 'Authorization: Bearer [redacted]'],
    [`{"password": "hunter 2", sid='1'}`, `{"password": "[redacted] 2", sid='[redacted]'}`],
    ['access_token=abc&next=1', 'access_token=[redacted]&next=1'],
    ['0123456789abcdef0123456789abcdef==', '[redacted]'],
    ['a  plain\n sentence', 'a plain sentence'],
  ]) {
    expect(redactDiagnostic(text!)).toBe(expected)
  }
  const entries = Array.from({ length: 35 }, (_, index) => ({
    sequence: index,
    time: 0,
    line: `line ${index}`,
  }))
  const lines = formatBrowserDiagnostics(entries, 90_000).split('\n')
  expect([lines.length, lines[0], lines[1]]).toEqual([31, '(5 older entries omitted)', '2m ago line 5'])
  expect([1023, 1536, 1024 ** 2 - 1, 1024 ** 4].map(formatBrowserFileSize)).toEqual([
    '1023 B',
    '1.5 KB',
    '1024 KB',
    '1024 GB',
  ])
})

test('keys go down in the written order and up in the reverse one', () => {
  const told = browserComboEvents('Control+Shift+a').map(
    ({ type, code, modifiers }) => `${type} ${code} ${modifiers}`,
  )
  expect(told).toEqual([
    'keyDown ControlLeft 2',
    'keyDown ShiftLeft 10',
    'keyDown KeyA 10',
    'keyUp KeyA 10',
    'keyUp ShiftLeft 2',
    'keyUp ControlLeft 0',
  ])
  for (const key of ['a', 'Ctrl+a', 'Shift+Shift+Tab', 'Meta+', 'constructor', ''])
    expect(() => browserComboEvents(key)).toThrow('Unsupported browser key.')
  for (const key of ['Control+c', 'Meta+Shift+V'])
    expect(() => browserComboEvents(key)).toThrow('Clipboard shortcuts')
})

test('an agent gives no keys away, and only what a field takes', () => {
  expect(requireUploadPath('/home/a/../b//c.txt', '/data')).toBe('/home/b/c.txt')
  for (const path of [
    '/home/a/x/../.SSH/id',
    '/home/a/.config/gcloud/key',
    '/Library/Keychains/k',
    '/data',
    '/data/x',
  ]) {
    expect(() => requireUploadPath(path, '/data')).toThrow(`protected directory is not allowed: ${path}`)
  }
  expect(requireUploadPath('/database', '/data')).toBe('/database')
  const accepts = (accept: string, name: string) => {
    try {
      requireAcceptedFiles([name], { accept, multiple: false })
      return true
    } catch {
      return false
    }
  }
  expect(accepts('image/*', 'A.PNG')).toBe(true)
  expect(accepts('.tar.gz, .pdf', 'a.tar.GZ')).toBe(true)
  expect(accepts('application/zip', 'a.xyz')).toBe(false)
  expect(accepts('image/*', '.png')).toBe(false)
  expect(accepts('', 'anything')).toBe(true)
})
