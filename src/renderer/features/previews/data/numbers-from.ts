/** The whole numbers from `first` to before `end`. */
export function numbersFrom(first: number, end: number): number[] {
  return Array.from({ length: end - first }, (_, index) => first + index)
}
