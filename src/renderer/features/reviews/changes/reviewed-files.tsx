/*
 * Draws the review's files as a column of buttons, each with its number of changes, its comments
 * if it has some, and a check once marked as reviewed. It holds no state: the active file comes in
 * as an index, and a press sends an index back.
 */
import { Check } from 'lucide-react'
import { type ChangeReviewSession, isAboutFile } from '../../../../domain/reviews/change-review'
import { FileIcon } from '../../../kit/files/file-icon'
import { PathText } from '../../../kit/files/path-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'

interface ReviewedFilesProps {
  session: ChangeReviewSession
  /**
   * An index into session.files, so the buttons must keep the order of that array.
   */
  activeFile: number
  /**
   * Called for the active file too, which lets a press on it lead back to its first change.
   */
  onChoose: (index: number) => void
}

export function ReviewedFiles({ session, activeFile, onChoose }: ReviewedFilesProps) {
  const { t } = useTranslator()
  const { comments, reviewedPaths } = session.draft

  return (
    <nav className="review-files" aria-label={t('files.changeReview.changedFiles')}>
      <h3>{t('files.changeReview.changedFiles')}</h3>
      {session.files.map((reviewed, index) => {
        const { relativePath, changes, file } = reviewed
        // Counts saved comments only, not one still in the composer. A comment that matches none
        // of these files is counted nowhere here.
        const commentCount = comments.filter(comment => isAboutFile(comment, reviewed)).length
        return (
          <button
            key={file.logicalPath}
            type="button"
            className={classNames('row', { 'is-active': index === activeFile })}
            aria-current={index === activeFile || undefined}
            title={relativePath}
            onClick={() => onChoose(index)}
          >
            <FileIcon name={relativePath} />
            <span className="reviewed-file-name">
              <PathText path={relativePath} />
              <small>
                {commentCount > 0
                  ? t('files.changeReview.fileChangesComments', {
                      changes: changes.length,
                      comments: commentCount,
                    })
                  : t('files.changeReview.fileChanges', { count: changes.length })}
              </small>
            </span>
            {reviewedPaths.includes(file.logicalPath) && (
              <Check role="img" aria-label={t('files.changeReview.reviewed')} />
            )}
          </button>
        )
      })}
    </nav>
  )
}
