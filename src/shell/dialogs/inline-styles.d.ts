/** The build makes a text of the style sheet. */
declare module '*/dialog-page.css?inline' {
  const styles: string
  export default styles
}
