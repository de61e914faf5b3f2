/*
 * Puts a question from the core to the user in a modal dialog, and answers with the index of a
 * button. A click gives the button's own index, Escape the one that the question sets for it. Keys
 * pass `watchText` first, which holds back those that belong to a text.
 */
import { LOOKS_UP_AFTER_MS, typedAt } from '../../../domain/typing-pause'
import { answerCore } from '../core-connection'
import type { QuestionModel } from '../dialog-model'
import { showDialog } from './dialog'
import { element } from './element'
import { toneIcon } from './tone-icon'

/** Asks the user, and answers with the index of the chosen button. */
export function answerQuestions(): void {
  answerCore('shell:question', ask)
}

function ask(question: QuestionModel): Promise<number> {
  const { tone, title, message, detail, buttons, enter } = question
  const isOfText = watchText()
  return showDialog(finish => {
    const choices = buttons.map((label, index) =>
      element(
        'button',
        { className: index === enter ? 'button is-primary' : 'button', onclick: () => finish(index) },
        label,
      ),
    )
    return {
      className: 'question',
      contents: [
        toneIcon(tone),
        element('h2', {}, title ?? message),
        ...[title && message, detail].filter(Boolean).map(text => element('p', {}, text)),
        element('footer', {}, ...choices),
      ],
      focus: choices[enter]!,
      takeKey(event) {
        // Keeps a space or Enter out of a text from pressing the focused button.
        if (isOfText(event)) event.preventDefault()
        else if (event.key === 'Escape') finish(question.escape)
      },
    }
  })
}

/** Whoever types a text has not seen the question, and answers it by no space or Enter in that. */
function watchText(): (press: KeyboardEvent) => boolean {
  // Before any key there is no text, so an Enter that comes first counts at once.
  let lastAt = Number.NEGATIVE_INFINITY
  return press => {
    const { key, ctrlKey, metaKey } = press
    const at = typedAt(press, performance.now())
    const isLetter = [...key].length === 1 && key !== ' ' && !ctrlKey && !metaKey
    const isOfText = isLetter || at < lastAt + LOOKS_UP_AFTER_MS
    // Keys that follow soon move the time on as well, so only a full rest ends the text.
    if (isOfText) lastAt = at
    return isOfText
  }
}
