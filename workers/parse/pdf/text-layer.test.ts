import { expect, test } from 'vitest';
import { textPdf } from '../testing/sample-files.ts';
import { extractPdfText } from './text-layer.ts';

test('the text layer comes in printed lines, also when the amounts were drawn first', async () => {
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
