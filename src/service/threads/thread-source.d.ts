/**
 * An import that ends in "?thread" gives source text.
 */
declare module '*?thread' {
  const source: string
  export default source
}
