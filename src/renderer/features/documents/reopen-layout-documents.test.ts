/*
 * Tests how the documents of a stored layout are opened again, with plain functions in place of
 * the machine: one reads a file, the other says whether a path is gone. The cases cover order,
 * unreadable files, the limit on bytes read, and a machine that does not answer.
 */
import { expect, test } from 'vitest'
import type { FileContent } from '../../../domain/files/file-records'
import { newOpenDocument } from './new-open-document'
import { reopenLayoutDocuments } from './reopen-layout-documents'

const files = new Map(['open', 'a', 'b'].map(path => [path, file(path)]))

test('opens what is not open, and tells what is gone', async () => {
  const documents = [newOpenDocument(file('open'))]
  // `b` comes before `a` to show that the result follows the layout's order.
  const paths = ['open', 'b', 'gone', 'a']
  const { opened, missingPaths } = await reopenLayoutDocuments(paths, documents, openFile, async () => true)
  expect(opened.map(document => document.text)).toEqual(['text of b', 'text of a'])
  expect(missingPaths).toEqual(['gone'])
})

test('what is there but cannot be read says why', async () => {
  // Nothing is reported gone, so the failed read has to keep its place and carry its error.
  const { opened, missingPaths } = await reopenLayoutDocuments(
    ['a', 'secret'],
    [],
    openFile,
    async () => false,
  )
  expect(opened.map(({ file, error }) => error ?? file.logicalPath)).toEqual(['a', 'Cannot open secret'])
  expect(missingPaths).toEqual([])
})

test('of very many large files only some are read at once, and the others keep their places', async () => {
  const paths = Array.from({ length: 1000 }, (_, index) => `large ${index}`)
  // All copies share one array of 16 MiB, so the test itself stays small.
  const large = { ...file('large'), content: new Uint8Array(16 * 1024 * 1024), contentType: 'image/png' }
  let readCount = 0
  const openLarge = async (logicalPath: string) => {
    readCount++
    return { ...large, logicalPath }
  }
  const { opened } = await reopenLayoutDocuments(paths, [], openLarge, async () => false)
  expect(opened.map(document => document.file.logicalPath)).toEqual(paths)
  // A read starts only while at most 64 MiB are counted, thus after no more than 4 finished reads.
  // With 7 others under way, that makes 12 at most.
  expect(readCount).toBeLessThan(20)
})

test('fails when the machine cannot be asked', async () => {
  // Asked only because `c` cannot be opened.
  const cannotAsk = () => Promise.reject(new Error('The line is down.'))
  await expect(reopenLayoutDocuments(['a', 'b', 'c'], [], openFile, cannotAsk)).rejects.toThrow('The line')
})

async function openFile(path: string): Promise<FileContent> {
  const found = files.get(path)
  if (!found) throw new Error(`Cannot open ${path}`)
  return found
}

function file(path: string): FileContent {
  // The mark is really in the bytes, and the expected texts show that decoding takes it off.
  const content = new TextEncoder().encode(`\uFEFFtext of ${path}`)
  return { logicalPath: path, content, contentType: 'markdown', hasUtf8Bom: true } as FileContent
}
