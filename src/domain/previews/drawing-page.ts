/** Where a window page finds the document that shows a drawing in a frame. */
export const DRAWING_PAGE = 'quillfen-media://drawing'
