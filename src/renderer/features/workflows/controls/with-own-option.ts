interface Option {
  value: string
  label: string
}

/** What a definition says is offered as well, also when nobody here knows it. */
export function withOwnOption(options: readonly Option[], value: string): readonly Option[] {
  return options.some(option => option.value === value) ? options : [...options, { value, label: value }]
}
