/*
 * Draws a group of radio buttons from a list of options and reports the one picked. It keeps no
 * choice itself: the mark moves once the caller passes the new `value`.
 */
import { useId } from 'react'
import './word-choice.css'

interface WordChoiceProps<Value> {
  label: string
  options: readonly { value: Value; label: string }[]
  value: NoInfer<Value>
  onChoose: (value: Value) => void
}

/** A few words side by side, one of which is chosen. */
export function WordChoice<Value extends string>({
  label,
  options,
  value,
  onChoose,
}: WordChoiceProps<Value>) {
  // Buttons of one name exclude each other, so each group needs its own.
  const name = useId()

  return (
    <span className="word-choice" role="radiogroup" aria-label={label}>
      {options.map(option => (
        <label key={option.value} className="is-foldable">
          <input
            type="radio"
            name={name}
            checked={option.value === value}
            onChange={() => onChoose(option.value)}
          />
          {option.label}
        </label>
      ))}
    </span>
  )
}
