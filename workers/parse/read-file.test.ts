/*
 * Runs whole files through the tasks of the worker and checks which kind of document is recognised
 * and which amounts come out. Most cases go through the helper read, which calls parseFile,
 * unpacks its answer with fromWire and shortens each line to account code and debit. The others
 * call the sheets and spread tasks directly, to see them refuse what parseFile would take or
 * recognise.
 */
import { expect, test } from 'vitest';
import { fromWire } from '#shared/wire/worker-wire.ts';
import { parseTasks } from './tasks.ts';
import { type SampleRows, textPdf, workbookFile } from './testing/sample-files.ts';

/**
 * Debit and credit both come to 900, so the table balances.
 */
const MIZAN: SampleRows = [
  ['Hesap Kodu', 'Hesap Adı', 'Borç', 'Alacak'],
  ['100', 'Kasa', 900, 0],
  ['320', 'Satıcılar', 0, 900],
];
const report = () => {};

/**
 * Each file gets the same name ending in .pdf, so a reader that went by the name would fail on
 * workbooks and texts. Without a result, lines is undefined.
 */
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
  // The digit before the dash is the first of the code, as in 3-320; for the assets it is 1.
  const sources = [320, 335, 360, 500, 540].map((code) => `${String(code).charAt(0)}-${code} Hesap 100,00`);
  const page = ['ISLETME BILANCOSU', ...assets, ...sources].map(
    (text, row) => [50, 700 - row * 20, text] as const,
  );
  const printed = await read(textPdf(page));
  expect(printed).toMatchObject({ ok: true, detectedKind: 'BILANCO_CIKTISI', fileFormat: 'pdf' });
  // Eleven lines give 17 + 10 × 18 characters and 10 line breaks, 207 in all.
  expect(printed.pdfTextLength).toBeGreaterThan(200);
  // parseFile attaches the whole text, but the task must answer with its length only.
  expect(printed).not.toHaveProperty('pdfText');
  expect(await read(textPdf([]))).toMatchObject({ ok: false, needsOcr: true, pdfTextLength: 0 });
});

const PRINTOUT = `ÖRNEK A.Ş.
MİZAN 31.12.2025

Hesap Kodu  Hesap Adı               Borç      Alacak
100         KASA              125.430,55        0,00
500         SERMAYE                 0,00  125.430,55`;
const RULED =
  '| Hesap Kodu | Hesap Adı | Borç | Alacak |\n|100|KASA|125.430,55|0,00|\n|500|SERMAYE|0,00|125.430,55|';

test('a text is read by its places or drawn lines; lists without proofs refuse what only blanks keep apart', async () => {
  for (const text of [PRINTOUT, RULED])
    expect(await read(Buffer.from(text))).toMatchObject({
      detectedKind: 'MIZAN',
      lines: ['100 125430.55', '500 0'],
    });
  // The bytes that parseFile has just read as a trial balance are refused here, since only
  // parseFile asks for printouts to be read.
  const list = { bytes: Buffer.from(PRINTOUT), format: 'csv', csvSheetName: 'CSV' } as const;
  await expect(parseTasks.sheets(list, report)).rejects.toThrow('yazıcı çıktısı');
});

test('a text that parts its columns and its kuruş by commas is refused', async () => {
  const text = (kasa: string) =>
    `Hesap Kodu,Hesap Adı,Borç,Alacak\n100,Kasa,${kasa},0\n500,Sermaye,0,${kasa}`;
  // Unquoted, 1234,50 falls into two fields and the row has five under four headings. A decimal
  // point or quotes keep it at four.
  await expect(read(Buffer.from(text('1234,50')))).rejects.toThrow('kuruşları da virgülle');
  expect(await read(Buffer.from(text('1234.50')))).toMatchObject({ ok: true, detectedKind: 'MIZAN' });
  expect(await read(Buffer.from(text('"1234,50"')))).toMatchObject({ ok: true, detectedKind: 'MIZAN' });
});

test('no spread template is sought in a PDF', async () => {
  await expect(parseTasks.spread({ bytes: textPdf([]) }, report)).rejects.toMatchObject({
    code: 'DOGRULAMA',
  });
});
