/*
 * Draws small PDFs in memory and checks what the text layer makes of them: the order of lines,
 * Turkish letters, the page limit and the messages for unreadable files. Each case hands bytes to
 * extractPdfText or teblig49PdfSatirlari and compares plain strings, so no sample file is stored.
 */
import { expect, test } from 'vitest';
import { textPdf } from '../testing/sample-files.ts';
import { TEBLIG49_AZAMI_SAYFA, teblig49PdfSatirlari } from './declaration-lines.ts';
import { extractPdfText } from './text-layer.ts';

test('the text layer comes in printed lines, also when the amounts were drawn first', async () => {
  // Heights that differ by up to 1 point still make one line: 699 joins 700 and 680.8 joins 680.
  // Within a line the left edge decides, so 50 comes before 300.
  const file = textPdf(
    [
      [300, 700, '1.234,56'],
      [300, 680, '7,00'],
      [50, 680.8, '102  Bankalar'],
      [50, 699, '100 Kasa'],
    ],
    [[50, 700, '2. sayfa']],
  );
  expect(await extractPdfText(file)).toBe('100 Kasa 1.234,56\n102 Bankalar 7,00\n2. sayfa');
  expect(await extractPdfText(textPdf([]))).toBe('');
});

test('Turkish letters that a font gives as those of Western Europe are read as Turkish', async () => {
  const file = textPdf([[50, 700, String.raw`\376ube, a\347\375klama, \335\376lem`]]);
  expect(await extractPdfText(file)).toBe('şube, açıklama, İşlem');
});

test('a declaration gives its lines and its page count; a book is refused before it is read', async () => {
  const page: [number, number, string][] = [[50, 700, 'MATRAH']];
  expect(await teblig49PdfSatirlari(textPdf(page, page))).toEqual({
    satirlar: ['MATRAH', 'MATRAH'],
    sayfaSayisi: 2,
  });
  // One page above the limit of 150.
  const book = textPdf(...Array.from({ length: TEBLIG49_AZAMI_SAYFA.value + 1 }, () => page));
  await expect(teblig49PdfSatirlari(book)).rejects.toThrow(
    'PDF 151 sayfa; beyanname için beklenen en çok 150',
  );
});

/**
 * Spliced in before /Root of an otherwise readable file, so that the password alone makes the
 * difference.
 */
const SEALED = `<</Filter/Standard /V 1 /R 2 /P -4 /O <${'00'.repeat(32)}> /U <${'00'.repeat(32)}>>>`;

test.each([
  ['no PDF inside', '%PDF-1.4 boş', 'Dosya eksik ya da bozuk.'],
  [
    'a password',
    Buffer.from(textPdf([])).toString().replace('/Root', `/ID [<00> <00>] /Encrypt ${SEALED} /Root`),
    'Dosya parolayla korunuyor.',
  ],
])('%s: one sentence', async (_, file, message) => {
  await expect(extractPdfText(Buffer.from(file))).rejects.toThrow(message);
});
