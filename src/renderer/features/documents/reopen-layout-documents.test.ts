import { expect, test } from 'vitest'
import type { FileContent } from '../../../domain/files/file-records'
import { newOpenDocument } from './new-open-document'
import { reopenLayoutDocuments } from './reopen-layout-documents'

const files = new Map(['open', 'a', 'b'].map(path => [path, file(path)]))

test('opens what is not open, and tells what is gone', async () => {
  const documents = [newOpenDocument(file('open'))]
  const paths = ['open', 'b', 'gone', 'a']
  const { opened, missingPaths } = await reopenLayoutDocuments(paths, documents, openFile, async () => true)
  expect(opened.map(document => document.text)).toEqual(['text of b', 'text of a'])
  expect(missingPaths).toEqual(['gone'])
})

test('fails when a file cannot be read for another reason', async () => {
  const reopening = reopenLayoutDocuments(['a', 'unreadable'], [], openFile, async () => false)
  await expect(reopening).rejects.toThrow('Cannot open unreadable')
})

async function openFile(path: string): Promise<FileContent> {
  const found = files.get(path)
  if (!found) throw new Error(`Cannot open ${path}`)
  return found
}

function file(path: string): FileContent {
  const content = new TextEncoder().encode(`\uFEFFtext of ${path}`)
  return { logicalPath: path, content, contentType: 'markdown', hasUtf8Bom: true } as FileContent
}
