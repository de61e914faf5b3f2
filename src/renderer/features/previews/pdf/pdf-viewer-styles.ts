import styles from 'pdfjs-dist/web/pdf_viewer.css?inline'

/** The package's own rules would reach the whole window: they style dialogs and the root element. */
const sheet = new CSSStyleSheet()
sheet.replaceSync(`@scope (.pdf-viewport) { ${styles.replaceAll(':root', ':scope')} }`)
document.adoptedStyleSheets.push(sheet)
