import mark from './mark.svg?inline'

/** The product's own mark. Its file is part of the program, so that no window opens without it. */
export function ProductMark({ size }: { size: 16 | 32 }) {
  return <img className="product-mark" src={mark} width={size} height={size} alt="" draggable={false} />
}
