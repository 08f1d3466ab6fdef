// Decoded pictures as the files that OCR reads: black on white, the right way up.

/** A picture as the PDF library decodes it: in bits, or with 3 or 4 bytes for each pixel. */
export interface DecodedImage {
  width: number;
  height: number;
  data: Uint8Array | Uint8ClampedArray;
}

/** Nothing for data of another size. A transparent pixel shows the paper. */
function grayPixels({ width, height, data }: DecodedImage): Uint8Array | null {
  const gray = new Uint8Array(width * height);
  const rowBytes = Math.ceil(width / 8);
  const samples = data.length / gray.length;
  if (samples === 3 || samples === 4) {
    for (let pixel = 0, at = 0; pixel < gray.length; pixel++, at += samples) {
      const light = (77 * (data[at] ?? 0) + 150 * (data[at + 1] ?? 0) + 29 * (data[at + 2] ?? 0)) >> 8;
      gray[pixel] = samples === 3 ? light : 255 - ((255 - light) * (data[at + 3] ?? 0)) / 255;
    }
    return gray;
  }
  if (data.length !== rowBytes * height) return null;
  for (let row = 0, pixel = 0; row < height; row++)
    for (let column = 0; column < width; column++)
      gray[pixel++] = (data[row * rowBytes + (column >> 3)] ?? 0) & (128 >> (column & 7)) ? 255 : 0;
  return gray;
}

/** The long side of an A4 page at 300 dots per inch. Finer ones take memory and time, and OCR reads them no better. */
const ENOUGH_PIXELS = 3500;

interface Gray {
  width: number;
  height: number;
  pixels: Uint8Array;
}

function reduced(image: Gray): Gray {
  const step = Math.floor(Math.max(image.width, image.height) / ENOUGH_PIXELS);
  if (step < 2) return image;
  const width = Math.floor(image.width / step);
  const height = Math.floor(image.height / step);
  const pixels = new Uint8Array(width * height);
  for (let y = 0, to = 0; y < height; y++)
    for (let x = 0; x < width; x++) {
      let sum = 0;
      for (let row = 0; row < step; row++) {
        const from = (y * step + row) * image.width + x * step;
        for (let column = 0; column < step; column++) sum += image.pixels[from + column] ?? 0;
      }
      pixels[to++] = sum / step ** 2;
    }
  return { width, height, pixels };
}

/** How a picture's unit square lies on the page as it is shown, x to the right and y down. */
export type Placement = readonly number[];

/** Turned by quarters, and mirrored where the page shows it so. */
function upright({ width, height, pixels }: Gray, [a = 1, b = 0, c = 0, d = -1]: Placement): Gray {
  const lies = Math.abs(b) > Math.abs(a);
  const right = lies ? [0, Math.sign(b)] : [Math.sign(a), 0];
  const down = lies ? [-Math.sign(c), 0] : [0, -Math.sign(d)];
  const [across, along] = lies ? [height, width] : [width, height];
  const stepOf = ([x = 0, y = 0]: number[]) => x + y * across;
  const isBackwards = (axis: 0 | 1) => (right[axis] ?? 0) + (down[axis] ?? 0) < 0;
  const start = (isBackwards(0) ? across - 1 : 0) + (isBackwards(1) ? (along - 1) * across : 0);
  const turned = new Uint8Array(pixels.length);
  for (let row = 0, from = 0; row < height; row++)
    for (let column = 0; column < width; column++)
      turned[start + row * stepOf(down) + column * stepOf(right)] = pixels[from++] ?? 0;
  return { width: across, height: along, pixels: turned };
}

export interface PageImage {
  /** A PGM file. */
  data: Uint8Array;
  width: number;
  height: number;
}

const pgmFile = ({ width, height, pixels }: Gray): Uint8Array =>
  Buffer.concat([Buffer.from(`P5\n${width} ${height}\n255\n`), pixels]);

/** Of a picture's strips, from the top down; nothing when one of them is missing. */
export function pageImage(strips: readonly (DecodedImage | null)[], placement: Placement): PageImage | null {
  const grays = strips.flatMap((strip) => (strip && grayPixels(strip)) ?? []);
  const width = strips[0]?.width;
  if (!width || grays.length < strips.length) return null;
  const pixels = grays.length === 1 && grays[0] ? grays[0] : Buffer.concat(grays);
  const page = upright(reduced({ width, height: pixels.length / width, pixels }), placement);
  return { width: page.width, height: page.height, data: pgmFile(page) };
}

/** A PGM file of `pageImage`, turned to the right by quarters; nothing for another kind of picture. */
export function turnedPage(file: Uint8Array, quarters: 1 | 2 | 3): Uint8Array | null {
  const [head, width, height] =
    /^P5\n(\d+) (\d+)\n255\n/.exec(Buffer.from(file.subarray(0, 40)).toString('latin1')) ?? [];
  if (!head) return null;
  const pixels = file.subarray(head.length);
  const placement = { 1: [0, 1, 1, 0], 2: [-1, 0, 0, 1], 3: [0, -1, -1, 0] }[quarters];
  const turned = upright({ width: Number(width), height: Number(height), pixels }, placement);
  return pgmFile(turned);
}
