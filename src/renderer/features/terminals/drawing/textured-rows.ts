/*
 * Draws terminal rows from one WebGL texture that is used as a ring. `resize` has to come before
 * the rest: it allocates the texture that `setRow` writes into and puts the start of the ring back
 * to 0. From then on `shift` moves only that start, `setRow` uploads one painted row to its place
 * in the ring, and `show` hands the start to the fragment shader and draws. Nothing changes on the
 * canvas until `show` is called.
 */
import type { RowStack } from './row-stack'

const VERTEX_SHADER = `#version 300 es
void main() {
  // One triangle that covers the canvas.
  gl_Position = vec4(gl_VertexID == 1 ? 3 : -1, gl_VertexID == 2 ? 3 : -1, 0, 1);
}`

/**
 * `y` counts pixel rows from the top of the picture, since `gl_FragCoord` counts upwards, and
 * wraps once at the texture's end. With 3 rows of 20 pixels and the ring starting at row 2, the
 * top pixel reads 40, and the one 20 below it reads 60 - 60 = 0.
 */
const FRAGMENT_SHADER = `#version 300 es
precision highp float;
precision highp int;
uniform highp sampler2D rows;
uniform int top;
out vec4 color;
void main() {
  ivec2 size = textureSize(rows, 0);
  int y = size.y - 1 - int(gl_FragCoord.y) + top;
  color = texelFetch(rows, ivec2(int(gl_FragCoord.x), y < size.y ? y : y - size.y), 0);
}`

/** Rows on the GPU, in one texture that is read as a ring. Scrolled output moves no pixels, and only painted rows are uploaded. */
export class TexturedRows implements RowStack {
  readonly #gl: WebGL2RenderingContext
  readonly #canvas: HTMLCanvasElement | OffscreenCanvas
  readonly #topUniform: WebGLUniformLocation | null
  #rowHeight = 1
  #rowCount = 1
  /** How far the picture ends above the canvas's lower edge. */
  #bottom = 0
  /** The place in the texture of the row that is shown at the top. */
  #firstRow = 0

  constructor(gl: WebGL2RenderingContext) {
    this.#gl = gl
    this.#canvas = gl.canvas
    this.#topUniform = gl.getUniformLocation(createProgram(gl), 'top')
    gl.bindTexture(gl.TEXTURE_2D, created(gl.createTexture(), 'texture'))
    // The default filter reads mipmaps. None are made here, so the texture would count as
    // incomplete and give no rows.
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.NEAREST)
  }

  reserve(width: number, height: number): void {
    // Only ever grows, because setting a canvas's size clears it, even when the size stays the
    // same.
    if (this.#canvas.width < width) this.#canvas.width = width
    if (this.#canvas.height < height) this.#canvas.height = height
  }

  resize(width: number, rowHeight: number, rowCount: number): void {
    const gl = this.#gl
    const height = rowHeight * rowCount
    this.reserve(width, height)
    this.#rowHeight = rowHeight
    this.#rowCount = rowCount
    this.#firstRow = 0
    this.#bottom = this.#canvas.height - height
    gl.viewport(0, this.#bottom, width, height)
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA8, width, height, 0, gl.RGBA, gl.UNSIGNED_BYTE, null)
  }

  shift(rows: number): void {
    // A positive count moves the picture down, a negative one up: from 0 of 24 rows, `shift(1)`
    // gives 23. Adding the row count keeps the result from being negative, as long as `rows` is
    // not above it.
    this.#firstRow = (this.#firstRow - rows + this.#rowCount) % this.#rowCount
  }

  setRow(row: number, picture: HTMLCanvasElement): void {
    const gl = this.#gl
    const top = ((this.#firstRow + row) % this.#rowCount) * this.#rowHeight
    gl.texSubImage2D(gl.TEXTURE_2D, 0, 0, top, gl.RGBA, gl.UNSIGNED_BYTE, picture)
  }

  show(): void {
    // The shader's coordinates start at the canvas's edge, not the viewport's, so the gap below
    // the picture is added back here.
    this.#gl.uniform1i(this.#topUniform, this.#firstRow * this.#rowHeight + this.#bottom)
    this.#gl.drawArrays(this.#gl.TRIANGLES, 0, 3)
  }
}

function createProgram(gl: WebGL2RenderingContext): WebGLProgram {
  const program = created(gl.createProgram(), 'shader program')
  for (const [type, source] of [
    [gl.VERTEX_SHADER, VERTEX_SHADER],
    [gl.FRAGMENT_SHADER, FRAGMENT_SHADER],
  ] as const) {
    const shader = created(gl.createShader(type), 'shader')
    gl.shaderSource(shader, source)
    gl.compileShader(shader)
    if (!gl.getShaderParameter(shader, gl.COMPILE_STATUS)) {
      throw new Error(gl.getShaderInfoLog(shader) || 'Terminal shader compilation failed.')
    }
    gl.attachShader(program, shader)
    // Only marks the shader: it lives on for as long as the program holds it.
    gl.deleteShader(shader)
  }
  gl.linkProgram(program)
  if (!gl.getProgramParameter(program, gl.LINK_STATUS)) {
    throw new Error(gl.getProgramInfoLog(program) || 'Terminal shader linking failed.')
  }
  // biome-ignore lint/correctness/useHookAtTopLevel: WebGL's word, not React's
  gl.useProgram(program)
  return program
}

function created<Resource>(resource: Resource | null, name: string): Resource {
  if (resource === null) throw new Error(`Could not create terminal ${name}.`)
  return resource
}
