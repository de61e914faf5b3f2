/** Where a window page finds the document that draws a picture on trial. */
export const DRAWING_TRIAL = 'quillfen-media://drawing-trial'
