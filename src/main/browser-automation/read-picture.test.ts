import { PNG } from 'pngjs'
import { expect, test } from 'vitest'
import { readPicture } from './read-picture'

test.each([0, 1, 2, 3, 4])(
  'a picture whose rows are stored in way %i is read to the last pixel',
  filterType => {
    const [width, height] = [40, 9]
    const data = Buffer.from(
      Array.from({ length: width * height * 4 }, (_, index) =>
        index % 4 === 3 ? 255 : (index * index) >> 3,
      ),
    )
    const file = PNG.sync.write(Object.assign(new PNG({ width, height }), { data }), { filterType })
    const pixels = Uint32Array.from({ length: width * height }, (_, index) => data.readUIntBE(index * 4, 3))
    expect(readPicture(file)).toEqual({ width, height, pixels })
  },
)
