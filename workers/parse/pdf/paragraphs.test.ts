/*
 * Sets words at chosen places on three pages and checks which lines are joined, kept apart or
 * dropped.
 */
import { expect, test } from 'vitest';
import { textPdf } from '../testing/sample-files.ts';
import { extractPdfParagraphs } from './paragraphs.ts';

/** As wide as the column. */
const full = (text: string) => text.padEnd(60, ' kelime').slice(0, 60);

test('printed pages become paragraphs, without heads, page numbers and footnotes', async () => {
  // Three pages are the fewest on which a repeated line counts as a head. The numbers 3141 to 3143
  // match too, each being its page plus 3140.
  const page = (no: number, ...texts: Parameters<typeof textPdf>[0]) => [
    [50, 780, 'Resmi metin'] as const,
    ...texts,
    [300, 20, `${no + 3140}`] as const,
  ];
  // The small 2 beside "m" belongs to the unit; 2728 is dropped. The note on page 1 ends without a
  // full stop, so "eklendi." is dropped as its continuation.
  const file = textPdf(
    page(
      1,
      [80, 700, full('Birinci paragraf')],
      [50, 688, 'biter.'],
      [76, 692, '2728', 6],
      [80, 676, 'Bir m'],
      [103, 680, '2', 6],
      [110, 676, 'yer'],
      [80, 664, full('Son paragraf')],
      [46, 64, '1', 5],
      [50, 60, 'Bu ibare 7061 ile', 8],
    ),
    page(
      2,
      [50, 700, 'burada biter.'],
      [80, 688, 'Tablo'],
      [300, 688, '12'],
      [80, 676, 'Satir'],
      [50, 60, 'eklendi.', 8],
    ),
    page(3, [80, 700, 'Madde 5 - Son']),
  );
  expect((await extractPdfParagraphs(file)).split('\n')).toEqual([
    `${full('Birinci paragraf')} biter.`,
    'Bir m2 yer',
    `${full('Son paragraf')} burada biter.`,
    'Tablo 12',
    'Satir',
    'Madde 5 - Son',
  ]);
});
