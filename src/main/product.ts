/**
 * Gives the name that questions, logs and window setup use.
 */
export const PRODUCT_NAME = 'Quillfen Terminal'
