import { useEffect, useState } from 'react'
import { shownErrorMessage } from '../../../domain/error-message'
import type { FileContent } from '../../../domain/files/file-records'

type MediaSource =
  { phase: 'preparing' } | { phase: 'ready'; url: string } | { phase: 'failed'; message: string }

/** The address under which the page reads the file in pieces, a new one for each version of it. */
export function useMediaSource(
  { logicalPath, revision, size, modifiedAtUnixMs }: FileContent,
  isAskedFor: boolean,
): MediaSource {
  const [source, setSource] = useState<MediaSource>({ phase: 'preparing' })

  // biome-ignore lint/correctness/useExhaustiveDependencies: the later ones tell of another version
  useEffect(() => {
    let isWanted = true
    const transferId = crypto.randomUUID()
    const granted = quilfen.mediaSource(logicalPath, transferId, isAskedFor)
    setSource({ phase: 'preparing' })
    granted.then(
      url => isWanted && setSource({ phase: 'ready', url }),
      failure => isWanted && setSource({ phase: 'failed', message: shownErrorMessage(failure) }),
    )
    return () => {
      isWanted = false
      void quilfen.cancelFileOperations(transferId)
      // Without a connection, or without a grant, there is nothing to release.
      granted.then(quilfen.releaseMediaSource).catch(() => {})
    }
  }, [logicalPath, revision, size, modifiedAtUnixMs])

  return source
}
