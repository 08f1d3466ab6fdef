/*
 * Runs the import steps on small tables held in memory: headings are matched to fields, cells
 * read, rows told apart, and the outcome compared with a control total. The longest test chains
 * them all: the mapping goes into parseImportRows, its rows through excludeKnownIdentities to
 * checkTotals, and that result into canApplyImport and summarizeImport. Messages, statuses and
 * identities are expected word for word, so a change to their wording or form shows up here.
 */
import { expect, test } from 'vitest';
import { readCell } from './cells.ts';
import type { ImportColumnSpec, ImportSpec } from './import-spec.ts';
import { guessHeaderRow, suggestMapping, validateMapping } from './mapping.ts';
import { excludeKnownIdentities, parseImportRows } from './rows.ts';
import { summarizeImport } from './summary.ts';
import { canApplyImport, checkTotals } from './totals.ts';

/**
 * `rest` is spread last, so a test names only what sets its column apart from an optional text
 * field that identifies nothing.
 */
const column = (key: string, label: string, rest: Partial<ImportColumnSpec> = {}): ImportColumnSpec => ({
  key,
  label,
  synonyms: [],
  kind: 'text',
  required: false,
  identity: false,
  ...rest,
});

/**
 * Only "no" identifies a cheque, so two rows with the same number and currency are the same one,
 * whatever their amounts.
 */
const CHEQUES: ImportSpec = {
  kind: 'cek',
  columns: [
    column('no', 'Çek no', { required: true, identity: true }),
    column('tutar', 'Tutar', { kind: 'money', required: true, synonyms: ['Çek tutarı'] }),
    column('vade', 'Vade tarihi', { kind: 'date' }),
    column('currency', 'Para birimi', { kind: 'currency' }),
  ],
  totalColumn: 'tutar',
};

test('an exact heading wins over a resemblance, also that of an earlier field', () => {
  const spec = { kind: 'x', columns: [column('vade', 'Vade tarihi'), column('tarih', 'Tarih')] };
  // "TARİH" and "Vade" are names of the two fields, the latter by its key, so both are settled
  // before any resemblance is tried. The empty heading goes to no field.
  expect(suggestMapping(['TARİH', 'Vade', ''], spec)).toEqual({
    mapping: { vade: 1, tarih: 0 },
    confidence: { vade: 'tam', tarih: 'tam' },
  });
  // "Vade tarihi" neither holds "Belge tarihi" nor stands in it, so the heading is left for
  // "Tarih", which it does contain.
  expect(suggestMapping(['Belge tarihi'], spec)).toEqual({
    mapping: { vade: null, tarih: 0 },
    confidence: { vade: null, tarih: 'benzer' },
  });
  const exit = { kind: 'x', columns: [column('cikis', 'İşten çıkış tarihi', { kind: 'date' })] };
  // Both headings contain "çıkış", but one with "neden" in it is never taken for a date.
  expect(suggestMapping(['Çıkış nedeni', 'Çıkış tarihi'], exit).mapping).toEqual({ cikis: 1 });
  expect(suggestMapping(['Çıkış nedeni', 'İşten çıkış'], exit).mapping).toEqual({ cikis: 1 });
  // With two dates that fit, the one marked "ilk" gives way, although it stands first.
  expect(suggestMapping(['İlk çıkış tarihi', 'Son çıkış tarihi'], exit).mapping).toEqual({ cikis: 1 });
  // The third row wins with two cells that hold words; the title has one and the empty row none.
  expect(guessHeaderRow([['Çek listesi'], [], ['Çek no', 'Tutar'], ['A1', '5']])).toBe(2);
  // When two fields share a heading, the issue is put on the later one. Below, with nothing
  // mapped, only the required fields are reported.
  expect(validateMapping({ no: 0, tutar: 0 }, CHEQUES).map((issue) => issue.column)).toEqual(['tutar']);
  expect(validateMapping({}, CHEQUES).map((issue) => issue.column)).toEqual(['no', 'tutar']);
});

// Surnames join the name only where the second heading goes on with the first: "Personel soyadı"
// without "soy" is "Personel adı", while "Kızlık soyadı" becomes "Kızlık adı" and stays out.
// "Soyadı ve adı" is a single column, so the "Ak" beside it isn't read.
test.each([
  [['Adı', 'Soyadı'], 'Ada Ak'],
  [['Personel adı', 'Personel soyadı'], 'Ada Ak'],
  [['Adı soyadı', 'Kızlık soyadı'], 'Ada'],
  [['Soyadı ve adı'], 'Ada'],
])('a name in %j is read as %s; sums and counts below the list are no rows', (headings, name) => {
  const columns = [
    column('kod', 'Kod'),
    column('ad', 'Ad soyad', { synonyms: ['Adı', 'Adı soyadı', 'Personel'] }),
    column('ad.2', 'Soyad', { synonyms: ['Soyadı'] }),
  ];
  const spec = { kind: 'kisi', columns };
  const { mapping } = suggestMapping(['Kod', ...headings], spec);
  // The last row holds nothing but a 2 below two accepted rows, so it is their count and not a
  // person with the code 2.
  const rows = [
    ['1', 'Ada', 'Ak'],
    ['2', 'Bora', 'Er'],
    ['TOPLAM', '2 kişi', ''],
    ['2', '', ''],
  ];
  const parsed = parseImportRows(rows, mapping, spec, { firstDataRowNo: 2, defaultCurrency: 'TRY' });
  expect(parsed.rows.map(({ typed }) => typed.ad)).toEqual([name, name === 'Ada' ? 'Bora' : 'Bora Er']);
  expect(parsed.issues.map(({ reason }) => reason)).toEqual(['Toplam satırı.', 'Toplam satırı.']);
});

// Null stands for a refused cell, an empty string for one that is read as holding nothing, such as
// "-" or "00.00.0000". Money comes out in kuruş: "1.234,56" gives 123456. The date 46054.75 is a
// sheet's day number, whose fraction is a time of day and is dropped.
test.each([
  ['money', '1.234,56', '123456'],
  ['money', -0.07, '-7'],
  ['money', '-', ''],
  ['money', '1,005', null],
  ['money', 'beş', null],
  ['money', '₺5', '500'],
  ['money', '€5', null],
  ['date', '1.2.2026', '2026-02-01'],
  ['date', '2026-2-1', '2026-02-01'],
  ['date', 46054.75, '2026-02-01'],
  ['date', '29.02.2026', null],
  ['date', '01-02-2026', null],
  ['currency', 'usd', 'USD'],
  ['currency', 'TL', null],
  ['integer', '1.000', '1000'],
  ['integer', '-12.0', '-12'],
  ['integer', '1.5', null],
  ['date', '-', ''],
  ['date', '00.00.0000', ''],
  ['date', '05.01.2026 00:00:00', '2026-01-05'],
  ['text', '  Ada   A.Ş. ', 'Ada A.Ş.'],
] as const)('%s %j is read as %j', (kind, cell, typed) => {
  const read = readCell(column('x', 'Alan', { kind }), cell);
  expect(read.error ? null : read.typed).toBe(typed);
});

test('faulty, repeated, blank and earlier rows are told apart and summed up', () => {
  const { mapping } = suggestMapping(['Çek no', 'Tutar', 'Vade tarihi'], CHEQUES);
  // Numbered from 2 to 7. Row 3 has two faults, row 4 is blank in spite of its space, and row 5
  // repeats A1 although its amount differs. Some rows are shorter than the heading, which is no
  // fault for an optional field.
  const data = [
    ['A1', '100', ''],
    ['', 'x', ''],
    ['', ' '],
    ['A1', '200'],
    ['A2', '50,50'],
    ['A3', '1'],
  ];
  // No heading gives the currency, so the default is used, and it appears in capitals in the
  // identities.
  const parsed = parseImportRows(data, mapping, CHEQUES, { firstDataRowNo: 2, defaultCurrency: 'try' });
  expect(parsed.rows.map(({ rowNo, identity }) => [rowNo, identity])).toEqual([
    [2, 'cek|TRY|A1'],
    [6, 'cek|TRY|A2'],
    [7, 'cek|TRY|A3'],
  ]);
  expect(parsed.issues.map(({ rowNo, kind, column: key }) => [rowNo, kind, key])).toEqual([
    [3, 'hatali', 'no'],
    [3, 'hatali', 'tutar'],
    [5, 'mukerrer-dosya', null],
  ]);
  // A3 is already known, which leaves A1 and A2: 10000 + 5050 = 15050 kuruş, 50 more than the 150
  // lira typed.
  const { rows, issues } = excludeKnownIdentities(parsed.rows, new Set(['cek|TRY|A3']));
  const total = checkTotals(rows, CHEQUES, '150', 3);
  expect(total).toMatchObject({ status: 'fark', computedMinor: '15050', differenceMinor: '50' });
  // A reason made of spaces doesn't count as one.
  const decide = (differenceAcceptedReason: string) =>
    canApplyImport({ mappingIssues: [], acceptedRowCount: 2, total, differenceAcceptedReason }).allowed;
  expect([decide(' '), decide('Kuruş farkı')]).toEqual([false, true]);

  const labels = { fileName: 'a.csv', companyLabel: 'A', periodLabel: '2026', currency: 'TRY' };
  const accepted = { acceptedRowCount: 2, differenceAcceptedReason: ' Kuruş farkı ' };
  // Five filled rows are one faulty, one repeated and the three parsed, A3 among them; the blank
  // one makes six.
  expect(
    summarizeImport({ ...labels, ...accepted, spec: CHEQUES, parsed, historyIssues: issues, total }),
  ).toMatchObject({
    totalRows: 6,
    sentences: [
      '5 dolu satır okundu; 2 satır uygulandı.',
      '1 satır hatalı olduğu için uygulanmadı; neden ve düzeltme yolu satır listesindedir.',
      '1 satır dosya içinde tekrar ettiği için bir kez sayıldı.',
      '1 satır daha önce aktarıldığı için tekrar eklenmedi.',
      '1 boş satır atlandı.',
      'Toplam farkı gerekçeyle kabul edildi: Kuruş farkı.',
    ],
  });
});

// The number has no column here, so the name tells the rows apart. Otherwise both would have the
// identity "x|TRY" and the second would be dropped as a repeat.
test('rows differ by all they hold when the file lacks what identifies them', () => {
  const spec = { kind: 'x', columns: [column('no', 'No', { identity: true }), column('ad', 'Ad')] };
  const options = { firstDataRowNo: 2, defaultCurrency: 'TRY' };
  expect(parseImportRows([['Ada'], ['Can']], { no: null, ad: 0 }, spec, options).rows).toHaveLength(2);
});

test.each([
  ['', 'girilmedi'],
  ['beş', 'girilmedi'],
  ['100,00', 'eslesiyor'],
])('the control total %j: %s', (text, status) => {
  // The second row has no amount and adds zero, so 10000 kuruş still meet "100,00". Text that
  // can't be read counts as no total given.
  expect(checkTotals([{ typed: { tutar: '10000' } }, { typed: {} }], CHEQUES, text, 0).status).toBe(status);
});
