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
        if (event.key === 'Escape') finish(question.escape)
      },
    }
  })
}
