/*
 * Builds tiny PDFs in memory, takes their pictures out again and compares the exact pixels and
 * notes. The samples are so small that a wrong turn, mirroring or strip order shows as a changed
 * sequence. The table covers colour formats and placements; the later tests cover shrinking,
 * skipping, the limit and strips.
 */
import { deflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { type PicturePage, pdfImage, picturePdf } from '../testing/sample-files.ts';
import { extractPdfPageImages } from './page-images.ts';

const latin1 = (bytes: Uint8Array | readonly number[]) => Buffer.from(bytes).toString('latin1');
const image = (fields: string, data: string, size = '/Width 3 /Height 2') =>
  pdfImage(`${size} ${fields}`, data);

/** Each picture's size and pixels, then the notes. */
async function extracted(...pages: PicturePage[]) {
  // The pixels are the last width × height bytes, behind the PGM header, hence the negative start.
  const { images, skipped } = await extractPdfPageImages(picturePdf(...pages), { maxPages: 2, minSide: 2 });
  return [
    ...images.map(({ data, width, height }) => [width, height, ...data.subarray(-width * height)]),
    ...skipped,
  ];
}

const GRAY = '/ColorSpace/DeviceGray /BitsPerComponent 8';
const SIX = latin1([0, 50, 100, 150, 200, 250]);
/**
 * Each row starts on a new byte, so only its top three bits count: 010 gives 0, 255, 0 and 101
 * gives 255, 0, 255.
 */
const BITS = latin1([0b01000000, 0b10100000]);

// Expected are width, height, then the pixels row by row. Turned to the right, the left column
// read upwards becomes the first row: 150, 0.
test.each<[string, PicturePage, number[]]>([
  ['gray', { images: [image(GRAY, SIX)] }, [3, 2, 0, 50, 100, 150, 200, 250]],
  [
    'a palette, compressed',
    {
      images: [
        image(
          '/ColorSpace [/Indexed /DeviceRGB 1 <000000FFFFFF>] /BitsPerComponent 8 /Filter/FlateDecode',
          latin1(deflateSync(Buffer.from([0, 1, 0, 1, 0, 1]))),
        ),
      ],
    },
    [3, 2, 0, 255, 0, 255, 0, 255],
  ],
  [
    'black and white',
    { images: [image('/ColorSpace/DeviceGray /BitsPerComponent 1', BITS)] },
    [3, 2, 0, 255, 0, 255, 0, 255],
  ],
  [
    'a stencil',
    { images: [image('/ImageMask true /BitsPerComponent 1', BITS)] },
    [3, 2, 0, 255, 0, 255, 0, 255],
  ],
  ['a turned page', { images: [image(GRAY, SIX)], rotate: 90 }, [2, 3, 150, 0, 200, 50, 250, 100]],
  [
    'a picture that was turned when it was placed',
    { images: [image(GRAY, SIX)], placed: '0 9 -6 0 6 0' },
    [2, 3, 100, 250, 50, 200, 0, 150],
  ],
  [
    'a picture on its head',
    { images: [image(GRAY, SIX)], placed: '9 0 0 -6 0 6' },
    [3, 2, 150, 200, 250, 0, 50, 100],
  ],
])('%s', async (_, page, expected) => {
  expect(await extracted(page)).toEqual([expected]);
});

test('a fine scan is made smaller', async () => {
  // Two rows of 7000, twice the 3500 that are enough, so a 2 × 2 block becomes its mean: (100 +
  // 200 + 100 + 200) / 4 = 150.
  const page = image(
    GRAY,
    latin1([...Array(14_000).keys()].map((index) => (index % 2 ? 200 : 100))),
    '/Width 7000 /Height 2',
  );
  const [[width, height, first] = []] = (await extracted({ images: [page] })) as number[][];
  expect([width, height, first]).toEqual([3500, 1, 150]);
});

test('logos are no pages, what can’t be read is noted, and reading ends with the last page wanted', async () => {
  const logo = image(GRAY, 'abc', '/Width 3 /Height 1');
  const broken = image(`${GRAY} /Filter/DCTDecode`, 'no photograph');
  const page = { images: [logo, image(GRAY, SIX)] };
  const picture = [3, 2, 0, 50, 100, 150, 200, 250];
  expect(await extracted({ images: [broken] }, page)).toEqual([
    picture,
    '1. görüntü: görüntü verisi okunamadı.',
  ]);
  // The limit counts pictures taken: with two in hand, the one on the third page ends the reading.
  expect(await extracted(page, page, page, page)).toEqual([
    picture,
    picture,
    'İlk 2 sayfadan sonraki görüntüler okunmadı.',
  ]);
});

test('a page that the scanner cut into strips is one picture; a page without any is named', async () => {
  const strips = [SIX.slice(0, 3), SIX.slice(3)].map((row) => image(GRAY, row, '/Width 3 /Height 1'));
  const picture = [3, 2, 0, 50, 100, 150, 200, 250];
  // The upper strip stands at 3, where the lower one ends. Alone, a strip of one pixel row would
  // be too small, so joining must come before the size check.
  const places = ['9 0 0 3 0 3', '9 0 0 3 0 0'];
  expect(await extracted({ images: strips, placed: places }, { images: [] })).toEqual([
    picture,
    'Taranmış görüntüsü bulunmayan sayfalar okunmadı: 2.',
  ]);
  // Painted from the bottom up, the strips must still be joined from the top down.
  const upwards = { images: strips.toReversed(), placed: places.toReversed() };
  expect(await extracted(upwards)).toEqual([picture]);
});
