import { expect, test } from 'vitest';
import { fromWire } from '#shared/wire/worker-wire.ts';
import { parseTasks } from './tasks.ts';
import { type SampleRows, textPdf, workbookFile } from './testing/sample-files.ts';

const MIZAN: SampleRows = [
  ['Hesap Kodu', 'Hesap Adı', 'Borç', 'Alacak'],
  ['100', 'Kasa', 900, 0],
  ['320', 'Satıcılar', 0, 900],
];
const report = () => {};

async function read(bytes: Uint8Array) {
  const { result, ...outcome } = fromWire(
    await parseTasks.parseFile({ bytes, fileName: 'yanlis-ad.pdf', hints: {} }, report),
  );
  return {
    ...outcome,
    lines: result?.lines.map(({ accountCode, debitBalance }) => `${accountCode} ${debitBalance}`),
  };
}

test.each([
  ['xlsx', workbookFile({ Kapak: [['ÖRNEK A.Ş.']], Mizan: MIZAN })],
  ['xls', workbookFile({ Mizan: MIZAN }, 'biff8')],
  ['csv', Buffer.from(MIZAN.map((row) => row.join(';')).join('\r\n'))],
])('a trial balance is read by what the file is, not by its name: %s', async (fileFormat, bytes) => {
  expect(await read(bytes)).toMatchObject({
    ok: true,
    detectedKind: 'MIZAN',
    fileFormat,
    pdfTextLength: 0,
    lines: ['100 900', '320 0'],
  });
});

test('a printed balance sheet is read from the text layer; a scan asks for OCR', async () => {
  const assets = [100, 101, 102, 108, 120].map((code) => `1-${code} Hesap 100,00`);
  const sources = [320, 335, 360, 500, 540].map((code) => `${String(code).charAt(0)}-${code} Hesap 100,00`);
  const page = ['ISLETME BILANCOSU', ...assets, ...sources].map(
    (text, row) => [50, 700 - row * 20, text] as const,
  );
  const printed = await read(textPdf(page));
  expect(printed).toMatchObject({ ok: true, detectedKind: 'BILANCO_CIKTISI', fileFormat: 'pdf' });
  expect(printed.pdfTextLength).toBeGreaterThan(200);
  expect(printed).not.toHaveProperty('pdfText');
  expect(await read(textPdf([]))).toMatchObject({ ok: false, needsOcr: true, pdfTextLength: 0 });
});

test.each([
  [
    '100  KASA        125.430,55        0,00   125.430,55\n500  SERMAYE           0,00  125.430,55         0,00',
  ],
  ['100 KASA         125.430,55\n102 BANKALAR      38.210,00\n500 SERMAYE      163.640,55'],
  ['| 100 | KASA | 125.430,55 |\n| 500 | SERMAYE | 125.430,55 |'],
])('a text whose columns only a printer keeps apart is refused', async (text) => {
  await expect(read(Buffer.from(`ÖRNEK A.Ş.\nMİZAN 31.12.2025\n${text}`))).rejects.toThrow('yazıcı çıktısı');
});

test('a text that parts its columns and its kuruş by commas is refused', async () => {
  const text = (kasa: string) =>
    `Hesap Kodu,Hesap Adı,Borç,Alacak\n100,Kasa,${kasa},0\n500,Sermaye,0,${kasa}`;
  await expect(read(Buffer.from(text('1234,50')))).rejects.toThrow('kuruşları da virgülle');
  expect(await read(Buffer.from(text('1234.50')))).toMatchObject({ ok: true, detectedKind: 'MIZAN' });
  expect(await read(Buffer.from(text('"1234,50"')))).toMatchObject({ ok: true, detectedKind: 'MIZAN' });
});

test('no spread template is sought in a PDF', async () => {
  await expect(parseTasks.spread({ bytes: textPdf([]) }, report)).rejects.toMatchObject({
    code: 'DOGRULAMA',
  });
});
