import { deflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { pdfFile } from '../testing/sample-files.ts';
import { extractPdfPageImages } from './page-images.ts';

const latin1 = (bytes: Uint8Array | readonly number[]) => Buffer.from(bytes).toString('latin1');
const image = (fields: string, data: string, size = '/Width 2 /Height 2') =>
  `<</Subtype /Image ${size} ${fields}>>\nstream\r\n${data}\nendstream`;
const deflated = (...bytes: number[]) => latin1(deflateSync(Buffer.from(bytes)));
const extracted = (...objects: string[]) => {
  const { images, skipped } = extractPdfPageImages(pdfFile(...objects), { maxPages: 2, minSide: 2 });
  return [...images.map(({ data }) => latin1(data)), ...skipped];
};

const GRAY = '/ColorSpace /DeviceGray';
const FLATE = '/Filter /FlateDecode';
const JPEG = latin1([0xff, 0xd8, 0x0a, 1]);

test.each<[string, string[], string]>([
  [
    'gray',
    [image(`${GRAY} ${FLATE} /BitsPerComponent 8`, deflated(1, 2, 3, 4, 9))],
    'P5\n2 2\n255\n\x01\x02\x03\x04',
  ],
  [
    'gray, inverted',
    [image(`${GRAY} /Decode [1.0 0]`, '\x00\x01\x02\x03')],
    'P5\n2 2\n255\n\xff\xfe\xfd\xfc',
  ],
  ['black and white', [image(`${GRAY} /BitsPerComponent 1`, '\x80\x40')], 'P4\n2 2\n\x7f\xbf'],
  [
    'black and white, inverted',
    [image(`${GRAY} /BitsPerComponent 1 /Decode[1 0]`, '\x80\x40')],
    'P4\n2 2\n\x80\x40',
  ],
  [
    'colours named by a profile in another object, the length by a missing one',
    [image('/Length 9 0 R /ColorSpace 2 0 R', 'abcdefghijkl'), '[/ICCBased 3 0 R]', '<</N 3>>'],
    'P6\n2 2\n255\nabcdefghijkl',
  ],
  [
    'printing inks',
    [image('/ColorSpace /DeviceCMYK', '\x00\x00\x00\xff\xff\x00\x00\x00\x00\x00\x00\x00\x01\x01\x01\x01')],
    'P6\n2 2\n255\n\x00\x00\x00\x00\xff\xff\xff\xff\xff\xfd\xfd\xfd',
  ],
  [
    'rows stored as differences, each in its way',
    [
      image(
        `${GRAY} ${FLATE} /DecodeParms <</Predictor 15>>`,
        deflated(0, 10, 20, 1, 10, 10, 2, 1, 1, 3, 10, 10, 4, 1, 1),
        '/Width 2 /Height 5',
      ),
    ],
    `P5\n2 5\n255\n${latin1([10, 20, 10, 20, 11, 21, 15, 28, 16, 29])}`,
  ],
  ['a photograph', [image('/Filter [/DCTDecode] /Length 4', JPEG)], JPEG],
])('%s', (_, objects, file) => {
  expect(extracted(...objects)).toEqual([file]);
});

test.each<[string, string, string]>([
  ['/Filter /CCITTFaxDecode', '', 'CCITT faks sıkıştırması desteklenmiyor.'],
  ['/Filter [/FlateDecode /DCTDecode]', '', '[/FlateDecode /DCTDecode] görüntü biçimi desteklenmiyor.'],
  ['/ColorSpace [/Indexed /DeviceRGB 1 <000000FFFFFF>]', '', 'renk uzayı desteklenmiyor.'],
  [`${GRAY} ${FLATE} /Predictor 15`, deflated(5, 1, 1, 0, 1, 1), 'PNG öngörücüsü çözülemedi.'],
  [`${GRAY} ${FLATE}`, deflated(1, 2, 3), 'görüntü verisi eksik.'],
  [`${GRAY} ${FLATE}`, deflated(...new Uint8Array(100_000)), 'Flate sıkıştırması çözülemedi.'],
  [`${GRAY} /BitsPerComponent 4`, '\x00\x00', '4 bitlik renk derinliği desteklenmiyor.'],
  ['/Filter /DCTDecode', 'encrypted', 'görüntü verisi okunamadı.'],
])('%s is left out with a reason', (fields, data, reason) => {
  expect(extracted(image(fields, data))).toEqual([`1. görüntü: ${reason}`]);
});

test('logos and masks are no pages, and reading ends with the last page wanted', () => {
  const page = (content: string) => image('/Filter /DCTDecode', JPEG + content);
  const logo = image('/Filter /DCTDecode', JPEG, '/Width 1 /Height 9');
  const mask = image('/ImageMask true', '');
  expect(extracted(logo, mask, page('a'), page('b'))).toEqual([`${JPEG}a`, `${JPEG}b`]);
  expect(extracted(page('a'), page('b'), page('c'), page('d'))).toEqual([
    `${JPEG}a`,
    `${JPEG}b`,
    'İlk 2 sayfadan sonraki görüntüler okunmadı.',
  ]);
});
