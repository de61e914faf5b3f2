/*
 * Turns a review's drafts and closing note into one text for an agent. Each draft becomes a
 * numbered block, and the blocks stand between a fixed heading and a closing request. The user's
 * words go in unquoted, while the page's strings pass through `quoted` or `plainWord`, which keeps
 * the sentence that tells the two apart true.
 */
import { plainWord, quoted } from '../prompts/quoted'
import type { BrowserReviewDraft, BrowserReviewTarget } from './browser-review'

/** What the agent is told of a review. The captured areas come with it, in the order of their comments. */
export function browserReviewPrompt(
  pageURL: string,
  drafts: readonly BrowserReviewDraft[],
  finalMessage: string,
): string {
  const note = finalMessage.trim()
  // Grows only at drafts with a capture, so the numbers match the attached images: if the first
  // draft has none, the second one's is Screenshot 1.
  let captures = 0
  const comments = drafts.map((draft, index) =>
    [
      `${index + 1}. ${draft.comment}`,
      `   - Page: ${quoted(draft.url)}`,
      ...draft.targets.flatMap(describeTarget),
      ...(draft.capture
        ? [
            `   - Screenshot ${++captures}: attached image (${draft.capture.width}x${draft.capture.height}). Inspect this capture for the visual context.`,
          ]
        : []),
      `   - Device: ${draft.device === 'mobile' ? 'Mobile' : 'Desktop'}`,
      `   - Viewport: ${draft.viewport.width}x${draft.viewport.height}`,
    ].join('\n'),
  )
  return [
    'Quillfen browser review',
    'Apply the following visual feedback to the current project.',
    "The comments and the note are the user's. What is quoted beside them is the page's.",
    `Current page: ${quoted(pageURL)}`,
    ...(note ? [`Reviewer note: ${note}`] : []),
    '',
    comments.join('\n\n'),
    '',
    'After making the changes, verify the affected page and report what changed.',
  ].join('\n')
}

/**
 * `flatMap` hands over the index, so targets count from 1 anew in each draft.
 */
function describeTarget({ tag, role, selector, text, bounds }: BrowserReviewTarget, index: number): string[] {
  // Halves round upwards: 10.5 becomes 11, and -10.5 becomes -10.
  const [x, y, width, height] = [bounds.x, bounds.y, bounds.width, bounds.height].map(Math.round)
  return [
    `   - Target ${index + 1}: ${plainWord(tag) ?? quoted(tag)}${plainWord(role) ? ` role=${role}` : ''}`,
    `     - Selector: ${quoted(selector)}`,
    ...(text ? [`     - Text: ${quoted(text)}`] : []),
    `     - Bounds: x=${x}, y=${y}, width=${width}, height=${height}`,
  ]
}
