/*
 * Feeds small Turkish day-book lists through the import and checks which entries, skipped rows,
 * doubts and questions come out. Most tests let `detectBookImportLayout` find the column mapping
 * and pass it with `RULES` to `parseBookImportRows`; where a list needs another shape first, a
 * `with…` step rewrites the sheet before the layout is detected, because the mapping must fit the
 * rewritten columns. The later tests mostly skip parsing and hand entries to `findRepeated`,
 * `correctionsIn` or `correctedDoubts`, which compare a new list with what the book has. Amounts
 * in entries are in minor units, so `100_00` is 100 lira, while cells hold lira.
 */
import { expect, test } from 'vitest';
import { readDate, readNumber } from '../../../sheets/list-cells.ts';
import { columnLetter } from '../../../sheets/sheet.ts';
import type { BookEntryKind } from '../entries.ts';
import { correctedDoubts, correctionsIn } from './again/corrected-list.ts';
import { findRepeated } from './book/duplicates.ts';
import { readRate } from './headings/cells.ts';
import { detectBookImportLayout, validateBookImportMapping } from './headings/layout.ts';
import type { ImportRules } from './imported-rows.ts';
import { parseBookImportRows } from './parse-rows.ts';
import { withTablesStacked } from './sheets/tables-beside.ts';
import { withNetAmounts } from './vat/net-amounts.ts';
import { withWithheldTax } from './withheld/withheld-tax.ts';
import { withWithheldVat } from './withheld/withheld-vat.ts';

test('the heading row is the one that names the most fields, the upper one of equals', () => {
  const heading = ['BELGE TARİHİ', 'Toplam KDV Tutarı', 'KDV', 'Tevkif edilen KDV tutarı', 'TUTAR'];
  const less = ['Tarih', 'Tutar', 'Açıklama'];
  // The title at index 0 names no field and `less` names three, while indexes 2 and 3 hold the
  // same heading with four matches. The tie goes to the upper one, hence `headerRow` 2.
  expect(detectBookImportLayout([['2025 listesi'], less, heading, heading])).toEqual({
    headerRow: 2,
    // The exact "KDV" goes before the longer heading, which then stays free.
    mapping: { date: 0, vat: 2, vatWithheld: 3, amount: 4 },
    matchedCount: 4,
  });
  // Here a date and an amount alone aren't enough for a layout. The result is null, which is why
  // the callers below fall back with `?? {}` or `?? RULES`.
  expect(detectBookImportLayout([['Tarih', 'Tutar']])).toBe(null);
  const slips = ['Tahakkuk Tarihi', 'Vergi Türü', 'Dönem', 'Vade', 'Tutar'];
  // No heading says "Açıklama" here, so the kind of tax at index 1 has to serve as the
  // description.
  expect(detectBookImportLayout([slips])?.mapping.description).toBe(1);
  const entered = ['Kayıt Tarihi', 'Belge Tarihi', 'Tutar', 'KDV'];
  // Of two date columns the document's own day wins over the day on which it was entered, although
  // that one stands further left.
  expect(detectBookImportLayout([entered])?.mapping.date).toBe(1);
  for (const number of ['VKN/TCKN', 'Vergi Kimlik Numarası']) {
    const buyer = ['Tarih', `Alıcı/Satıcı ${number}`, 'Alıcı/Satıcı Adı Soyadı/Unvanı', 'Tutar'];
    // Both party headings begin with the same words. The one that ends in a tax number must stay
    // unmapped, or numbers would be stored as names.
    expect(detectBookImportLayout([buyer])?.mapping).toEqual({ date: 0, counterparty: 2, amount: 3 });
  }
});

test('a row of last year whose VAT may be of its income or of its cost leaves the others readable', () => {
  const rows = [
    ['Tarih', 'Gelir', 'Gider', 'KDV'],
    ['05.12.2024', 1000, 1000, 200],
    ['05.01.2025', 100, null, null],
  ];
  const mapping = { date: 0, amount: 1, expenseAmount: 2, vat: 3 };
  // One VAT of 200 stands beside an income and a cost of 1000 each, so it could belong to either.
  // The row lies before `startDate`, though, and is dropped for its date alone. `rowNo` counts
  // from 1 and includes the heading, so index 1 is row 2.
  const { entries, skipped } = parseBookImportRows(rows, { ...RULES, mapping });
  expect(entries.map(({ amountMinor }) => amountMinor)).toEqual([100_00]);
  expect(skipped).toEqual([{ rowNo: 2, reason: 'Tarih mali dönemin dışında.' }]);
});

test('beside a sale of next January, which is left out, a bill of December counts once', () => {
  const rows = [
    ['Gelir Tarihi', 'Gelir', 'Gider Tarihi', 'Gider'],
    ['05.12.2025', 100, '06.12.2025', 50],
    ['03.01.2026', 200, '20.12.2025', 70],
  ];
  const mapping = detectBookImportLayout(rows)?.mapping ?? {};
  // Each side of a row has a date of its own. In the last row the income of 03.01.2026 falls after
  // `endDate` and goes to `ofOtherPeriods`, while the expense of 20.12.2025 stays an entry. The
  // row is therefore listed as skipped although half of it was read.
  const { entries, ofOtherPeriods, skipped } = parseBookImportRows(rows, { ...RULES, mapping });
  expect(entries.map(({ amountMinor }) => amountMinor)).toEqual([100_00, 50_00, 70_00]);
  expect(ofOtherPeriods.map(({ amountMinor }) => amountMinor)).toEqual([200_00]);
  expect(skipped).toEqual([{ rowNo: 3, reason: 'Tarih mali dönemin dışında.' }]);
});

test('a dated row that adds up those above it is no entry; one that merely sounds like it is', () => {
  const rows = [
    ['Tarih', 'Açıklama', 'Gelir', 'Gider'],
    ['05.01.2025', 'Aidat', 500, null],
    ['06.01.2025', 'Bakım', null, 300],
    ['31.01.2025', 'Ocak ayı toplamı', 500, 300],
    ['01.02.2025', 'Günlük satış toplamı', 700, null],
  ];
  const mapping = detectBookImportLayout(rows)?.mapping ?? {};
  const { entries, skipped } = parseBookImportRows(rows, { ...RULES, mapping });
  // The row of 31.01 repeats 500 and 300, just what the rows above it come to, so it is dropped.
  // The 700 of 01.02 matches no such sum and stays, although its text also says "toplamı".
  expect(entries.map(({ amountMinor }) => amountMinor)).toEqual([500_00, 300_00, 700_00]);
  expect(skipped).toEqual([{ rowNo: 4, reason: 'Ocak ayı toplamı: üstündeki satırların toplamıdır.' }]);
});

test.each([
  ['Ocak toplam ciro', 3100, 3100],
  ['Toplam satış', 3100, 3100],
  ['Kira geliri', 3100, 6200],
])('a month’s “%s” that its days come to counts once: %i', (description, amount, counted) => {
  const rows = [
    ['Tarih', 'Açıklama', 'Gelir', 'Gider'],
    ['05.01.2025', 'Günlük satış', 1000, null],
    ['12.01.2025', 'Günlük satış', 1200, null],
    ['19.01.2025', 'Günlük satış', 900, null],
    ['31.01.2025', description, amount, null],
  ];
  const mapping = detectBookImportLayout(rows)?.mapping ?? {};
  const { entries } = parseBookImportRows(rows, { ...RULES, mapping });
  // The three days make 1000 + 1200 + 900 = 3100. A last row of 3100 that is worded as a total or
  // turnover adds nothing, but rent of the same amount is income of its own, which gives 6200.
  // Equal amounts alone must not remove a row.
  expect(entries.reduce((sum, { amountMinor }) => sum + amountMinor, 0)).toBe(counted * 100);
});

test('a month’s sum is asked about beside days that don’t quite come to it, and is none beside other months', () => {
  const rows = [
    ['Tarih', 'Açıklama', 'Gelir', 'Gider'],
    ['05.01.2025', 'Günlük satış', 1000, null],
    ['12.01.2025', 'Günlük satış', 1200, null],
    ['19.01.2025', 'Günlük satış', 900, null],
    ['31.01.2025', 'Ocak cirosu', 3000, null],
    ['28.02.2025', 'Şubat cirosu', 3100, null],
    ['31.03.2025', 'Mart cirosu', 6100, null],
  ];
  const mapping = detectBookImportLayout(rows)?.mapping ?? {};
  const { entries, ofRows } = parseBookImportRows(rows, { ...RULES, mapping });
  expect(entries).toHaveLength(6);
  // January's days come to 3100 but its turnover row says 3000, so it is kept as an entry and
  // asked about. February's 3100 equals the January days, and March's 6100 equals 3000 + 3100, yet
  // neither is questioned: a month's total is only looked for among days of that month.
  expect(ofRows).toMatchObject([
    {
      text: expect.stringContaining('ayın toplamı görünüyor (toplam 3.000,00 ₺): “Ocak cirosu”'),
      rows: ['5'],
    },
  ]);
});

test('what its user has cancelled as the payment of an invoice has paid that, and next month’s money is no second payment', () => {
  const rows = [
    ['Tarih', 'Açıklama', 'Tutar', 'Bakiye'],
    ['04.02.2025', 'Gelen EFT MEHMET KAYA', 6000, 16_000],
  ];
  // The invoice comes to 5000 + 1000 VAT = 6000, the sum that the bank list shows as received a
  // month later.
  const sale = {
    entryDate: '2025-01-03',
    documentNo: 'S11',
    kind: 'gelir' as const,
    counterparty: 'Mehmet Kaya',
    description: 'Satış',
    amountMinor: 5000_00,
    vatMinor: 1000_00,
    vatWithheldMinor: 0,
    withholdingMinor: 0,
    collected: true,
    collectedOn: null,
  };
  // The same payer and the same 6000, but dated a month before the bank row: an entry that the
  // user has withdrawn.
  const paid = {
    ...sale,
    entryDate: '2025-01-04',
    documentNo: null,
    documentType: 'banka_dekontu' as const,
    counterparty: null,
    description: 'Gelen EFT MEHMET KAYA',
    amountMinor: 6000_00,
    vatMinor: 0,
  };
  const read = (withdrawn: (typeof paid)[]) => {
    const { headerRow, mapping } = detectBookImportLayout(rows) ?? RULES;
    const rules = { ...RULES, headerRow, mapping, defaultKind: sale.kind, invoices: [sale], withdrawn };
    return parseBookImportRows(rows, rules).entries.length;
  };
  // Without a withdrawn entry the 6000 of February is the payment of the invoice and no new
  // income, so nothing is read. Once the January payment is known as withdrawn, the invoice counts
  // as paid by that one, and February's money becomes an entry.
  expect([read([]), read([paid])]).toEqual([0, 1]);
});

test('who leaves out card takings that the till has told is told to keep the bank’s commission', () => {
  const rows = [
    ['Tarih', 'Gelir', 'Komisyon gideri'],
    ['05.01.2025', 3500, 66],
  ];
  // The till's receipt of the same day comes to 5000 + 810 = 5810, which is more than the 3500
  // taken by card.
  const till = {
    entryDate: '2025-01-05',
    documentNo: '412',
    kind: 'emtia_satis' as const,
    counterparty: null,
    description: 'Satış',
    amountMinor: 5000_00,
    vatMinor: 810_00,
    vatWithheldMinor: 0,
    withholdingMinor: 0,
    collected: true,
    collectedOn: null,
  };
  const mapping = { date: 0, amount: 1, expenseAmount: 2 };
  const rules = { ...RULES, mapping, invoices: [till] };
  const [asked] = parseBookImportRows(rows, rules).ofRows;
  // The first pass only asks; the rows it names go back in as `leftOut`, as when the user agrees
  // to leave them out. Takings and commission share one row, so this must drop the 3500 and keep
  // the cost of 66. Dropping the whole row would lose an expense.
  const rest = parseBookImportRows(rows, { ...rules, leftOut: asked?.rows ?? [] });
  expect(rest.entries.map(({ kind, amountMinor }) => [kind, amountMinor])).toEqual([['gider', 66_00]]);
  expect(rest.ofRows).toEqual([]);
});

test('beside the payments of counted receipts a minus still is a cost, and asked about', () => {
  const receipt = {
    entryDate: '2025-01-05',
    documentNo: '7',
    kind: 'gelir' as const,
    counterparty: 'Köprü Yayıncılık A.Ş.',
    description: 'Çeviri',
    amountMinor: 1000_00,
    vatMinor: 200_00,
    vatWithheldMinor: 0,
    withholdingMinor: 0,
    collected: true,
    collectedOn: null,
  };
  const rows = [
    ['Tarih', 'Açıklama', 'Tutar'],
    ['06.01.2025', 'GELEN EFT KÖPRÜ YAYINCILIK A.Ş.', 1200],
    ['07.01.2025', 'MARKET', -90],
  ];
  const mapping = { date: 0, description: 1, amount: 2 };
  // The 1200 is the receipt's 1000 plus its VAT of 200, so it is a payment and no entry. That the
  // list holds payments must not swallow the minus: -90 becomes a `gider` of positive 90 despite
  // the default kind `gelir`, and is put into `unclear` for the user to confirm.
  const { entries, unclear } = parseBookImportRows(rows, {
    ...RULES,
    mapping,
    defaultKind: 'gelir',
    invoices: [receipt],
  });
  expect(entries.map(({ kind, amountMinor }) => [kind, amountMinor])).toEqual([['gider', 90_00]]);
  expect(unclear).toEqual([expect.objectContaining({ text: expect.stringContaining('“MARKET” 90,00') })]);
});

test('the total of a cash book has the balance carried forward in it', () => {
  const rows = [
    ['Tarih', 'Açıklama', 'Gelir', 'Gider'],
    ['01.01.2025', 'Devreden bakiye', 5000, null],
    ['05.01.2025', 'Aidat', 500, null],
    ['10.01.2025', 'Bakım', null, 750],
    ['31.01.2025', 'TOPLAM', 5500, 750],
  ];
  const mapping = detectBookImportLayout(rows)?.mapping ?? {};
  const { entries } = parseBookImportRows(rows, { ...RULES, mapping });
  // The total of 5500 is 5000 carried forward plus 500 received. The total row must be recognised
  // even though the balance in it is itself no entry.
  expect(entries.map(({ amountMinor }) => amountMinor)).toEqual([500_00, 750_00]);
});

test('what stands under "Gider Kayıt Türü" is an expense, whatever it is called', () => {
  const rows = [
    ['Kayıt Tarihi', 'Gider Kayıt Türü', 'Açıklama', 'Tutar'],
    ['05.01.2025', 'Satın Alınan Emtia', 'Un', 40],
    ['06.01.2025', 'Bağ-Kur Primi', 'Prim', 70],
  ];
  const mapping = detectBookImportLayout(rows)?.mapping ?? {};
  const { entries } = parseBookImportRows(rows, { ...RULES, mapping });
  // `defaultKind` is null here and "Satın Alınan Emtia" or "Bağ-Kur Primi" doesn't say "Gider", so
  // the heading has to supply the side. The cell may still refine it, as goods become
  // `emtia_alis`.
  expect(entries.map(({ kind }) => kind)).toEqual(['emtia_alis', 'gider']);
});

test.each([
  ['Net Ücret', 'Stopaj', 800, 200],
  ['Tutar', 'Stopaj', 800, 200],
  ['Tutar', 'Stopaj', 1000, 200],
  ['Tutar', 'Stopaj Oranı', 1000, 20],
])(
  'of a fee’s "%s" and "%s" (%i, %i) its gross amount and its tax are read',
  (amount, tax, left, withheld) => {
    // All four forms describe one fee of 1000 with 200 withheld. With "Tutar" 800 the amount is
    // what was left, since 800 + 200 = 1000; with "Tutar" 1000 it is the gross itself, of which
    // 200 is a fifth; the last form gives the rate of 20 instead of the tax.
    const { rows } = withWithheldTax({
      name: '',
      rows: [
        ['Tarih', 'Makbuz No', amount, tax],
        ['05.03.2025', 'M1', left, withheld],
      ],
    });
    const mapping = detectBookImportLayout(rows)?.mapping ?? {};
    const { entries } = parseBookImportRows(rows, { ...RULES, mapping, defaultKind: 'gelir' });
    expect(entries).toMatchObject([{ amountMinor: 1000_00, withholdingMinor: 200_00 }]);
  },
);

test('a fee is its gross amount, whatever remains of it', () => {
  const heading = ['Düzenlenme Tarihi', 'Makbuz No', 'Net Tutar', 'Brüt Tutar', 'GV Stopaj Oranı', 'Stopaj'];
  // The net amount at index 2 and the rate at index 4 stay unmapped. Taking the net as `amount`
  // would book the fee too low by the tax withheld.
  expect(detectBookImportLayout([heading])?.mapping).toEqual({
    date: 0,
    documentNo: 1,
    amount: 3,
    withholding: 5,
  });
});

test('a mapping needs a date, an amount and a kind, each from a column of its own', () => {
  // An empty mapping lacks a date, an amount and a kind, one message for each. In the next check
  // `gelir` stands in for a kind column, so only the shared column is left to complain about.
  expect(validateBookImportMapping({}, null)).toHaveLength(3);
  expect(validateBookImportMapping({ date: 0, amount: 0 }, 'gelir')).toEqual([
    'Aynı sütun iki alana eşlenemez.',
  ]);
  // Column letters have no zero: 26 single letters cover 0 to 25 and 26 × 26 pairs cover 26 to
  // 701, so 702 is the first with three letters.
  expect([0, 25, 26, 27, 702].map(columnLetter)).toEqual(['A', 'Z', 'AA', 'AB', 'AAA']);
});

// Without a sign, numbers from 1 up are percentages and a smaller one is already a share: "18" and
// "0,18" both give 0.18, and "1" is one percent rather than the whole. The sign settles it the
// other way for "%0,5", which is half a percent. An empty cell and 120 give no rate.
test.each([
  ['%18', 0.18],
  ['18', 0.18],
  [18, 0.18],
  ['0,18', 0.18],
  ['1', 0.01],
  ['%0,5', 0.005],
  ['', undefined],
  ['120', undefined],
])('the rate %o reads as %o', (cell, rate) => {
  expect(readRate(cell).value?.toNumber()).toBe(rate);
});

test('amounts in parentheses are negative', () => {
  // The dot parts the thousands and the comma the decimals, so this is 1234.5 below zero.
  expect(readNumber('(1.234,50)').value?.toNumber()).toBe(-1234.5);
});

test('days are read in every way in which programs print them', () => {
  const days = ['7.3.2025 14:05', '2025-03-07', '07.03.25', '7 Mart 2025 Cuma', '07-Mar-25', '2025/03/07'];
  // The day comes before the month in dotted dates, two-digit years land in this century, and a
  // time or weekday after the date is ignored.
  expect([...days, '20250307'].map(readDate)).toEqual(Array(7).fill('2025-03-07'));
  // A day that no calendar has, a word, a date with a further group of digits and a day without
  // its year all give null instead of a guess.
  expect(['31.02.2025', 'Toplam', '10.01.25.001', '7 Mart'].map(readDate)).toEqual(Array(4).fill(null));
});

/**
 * Tests further up may use this constant because their callbacks run only after the whole module
 * is loaded; using it above in a `test.each` table would throw. The mapping fits the five-column
 * lists with a kind column, and the other tests override it. `today` lies after `endDate`, so a
 * payment in early 2026 can already have happened.
 */
const RULES: ImportRules = {
  headerRow: 0,
  mapping: { date: 0, kind: 1, amount: 2, vat: 3, collected: 4 },
  defaultKind: null,
  bookType: 'isletme',
  startDate: '2025-01-01',
  endDate: '2025-12-31',
  today: '2026-02-12',
};

test('rows become entries; whatever can’t be read is left out with its reason', () => {
  const rows = [
    ['Tarih', 'Tür', 'Tutar', 'KDV', 'Tahsil'],
    ['2025-01-05', 'Demirbaş alışı', '1.000,00', 200, ''],
    [null, '', null, null, ''],
    ['2024-12-31', 'Gider', 1, 0, ''],
    ['2025-01-06', 'Bilinmez', 1, 0, ''],
    ['2025-01-07', 'Gider', 100, 'yok', ''],
    ['Toplam', '', 1100, 200, ''],
    ['2025-01-08', 'Mal satışı', 100, 20, 'Hayır'],
  ];
  const { entries, skipped } = parseBookImportRows(rows, RULES);
  // Row 2 has no rate of its own: 200 on 1000 gives 0.2. Row 8 says "Hayır" under "Tahsil" but
  // still counts as collected, because this book type is `isletme`.
  expect(entries).toMatchObject([
    { rowNo: 2, kind: 'demirbas', amountMinor: 100_000, vatRate: '0.200000', vatMinor: 20_000 },
    { rowNo: 8, kind: 'emtia_satis', collected: true },
  ]);
  // The blank row 3 and the total in row 7 are passed over without a reason, as nothing of the
  // user's is lost with them. Row 6 falls out as a whole because its VAT can't be read, rather
  // than being stored with a VAT of zero.
  expect(skipped).toEqual([
    { rowNo: 4, reason: 'Tarih mali dönemin dışında.' },
    { rowNo: 5, reason: 'Kayıt türü okunamadı.' },
    { rowNo: 6, reason: 'KDV tutarı: Sayı olarak okunamadı: "yok"' },
  ]);
  // The same row 8 under `serbest_meslek` is owed until it is paid, so "Hayır" now matters.
  const freelance = parseBookImportRows(rows, { ...RULES, bookType: 'serbest_meslek' });
  expect(freelance.entries[1]).toMatchObject({ kind: 'gelir', collected: false });
});

test('whether VAT is withheld is no amount', () => {
  const rows = [
    ['Tarih', 'Tutar', 'KDV', 'KDV Tevkifatı'],
    ['05.01.2025', 100, 20, 'Hayır'],
  ];
  const mapping = detectBookImportLayout(rows)?.mapping ?? {};
  // "Hayır" under "KDV Tevkifatı" must be read as nothing withheld. Treated as a number it would
  // be unreadable, like "yok" above, and the row would be skipped.
  const { entries } = parseBookImportRows(rows, { ...RULES, mapping, defaultKind: 'gider' });
  expect(entries).toMatchObject([{ amountMinor: 100_00, vatMinor: 20_00, vatWithheldMinor: 0 }]);
});

test('receipts and expenses may have a column each, also in one row', () => {
  const rows = [
    ['Tarih', 'Açıklama', 'Gelir', 'Gelir KDV', 'Gider', 'Gider KDV'],
    ['05.01.25', 'Satış', 100, 20, null, null],
    ['6 Ocak 2025', 'Gün sonu', 50, 10, 70, 14],
    ['', 'Toplam', 150, 30, 70, 14],
  ];
  const mapping = detectBookImportLayout(rows)?.mapping ?? {};
  expect(validateBookImportMapping(mapping, null)).toEqual([]);
  // The row with both sides gives two entries, each with the VAT of its own side. The total row
  // agrees with them (100 + 50, 20 + 10, 70 and 14), so no doubt is raised.
  const { entries, doubts } = parseBookImportRows(rows, { ...RULES, mapping });
  expect(entries.map(({ kind, amountMinor, vatMinor }) => [kind, amountMinor, vatMinor])).toEqual([
    ['gelir', 100_00, 20_00],
    ['gelir', 50_00, 10_00],
    ['gider', 70_00, 14_00],
  ]);
  expect(doubts).toEqual([]);
});

test('receipts beside or below the expenses are known by their titles', () => {
  const headings = ['Tarih', 'Açıklama', 'Tutar'];
  const [rent, sale] = [
    ['05.01.2025', 'Kira', 70],
    ['06.01.2025', 'Satış', 100],
  ];
  const beside = [
    ['GİDERLER', '', '', 'GELİRLER'],
    [...headings, ...headings],
    [...rent, ...sale],
  ];
  const below = [['GİDERLER'], headings, rent, ['GELİRLER'], headings, sale];
  for (const given of [beside, below]) {
    // Stacking has to come first, since one mapping can't serve two tables that stand side by
    // side. The default kind is `gider`, so a sale that lost the title "GELİRLER" on the way would
    // risk being read as an expense.
    const { rows } = withTablesStacked({ name: '', rows: given }, RULES);
    const { headerRow = 0, mapping = {} } = detectBookImportLayout(rows) ?? {};
    const { entries } = parseBookImportRows(rows, { ...RULES, headerRow, mapping, defaultKind: 'gider' });
    expect(entries.map(({ kind, amountMinor }) => [kind, amountMinor])).toEqual([
      ['gider', 70_00],
      ['gelir', 100_00],
    ]);
  }
});

test('totals of receipts and of expenses are the list’s together', () => {
  const rows = [
    ['Tarih', 'Tür', 'Tutar'],
    ['2025-01-05', 'Gelir', 100],
    ['2025-01-06', 'Gider', 70],
    ['', 'Gelir toplamı', 100],
  ];
  // The totals are judged together: 100 + 70 matches the 170 of the entries, while 100 + 90 is 20
  // too much and raises a single doubt.
  const doubtsWith = (expenses: number) =>
    parseBookImportRows([...rows, ['', 'Gider toplamı', expenses]], RULES).doubts;
  expect(doubtsWith(70)).toEqual([]);
  expect(doubtsWith(90)).toHaveLength(1);
});

test.each([
  ['Satıştan iade', 100, 'emtia_satis', -100, -20],
  ['Satıştan İadeler', -100, 'emtia_satis', -100, -20],
  ['Alıştan iade', 100, 'emtia_alis', -100, -20],
  ['Demirbaş satışı', 100, 'gelir', 100, 20],
  ['Satış giderleri', 100, 'gider', 100, 20],
  ['Hizmet alışı', 100, 'gider', 100, 20],
  ['Amortismana tabi kıymet alışı', 100, 'demirbas', 100, 20],
])('%s of %i', (text, amount, kind, lira, vat) => {
  // The empty first row takes the place of the heading, as `RULES` has `headerRow` 0 and its
  // mapping is used as it is. The VAT is always a fifth, so the rate stays 0.2 even where both
  // amounts turn negative. Goods returned come out as -100 whether the list wrote 100 or -100: the
  // sign is set by the meaning, not flipped.
  const rows = [[], ['2025-01-05', text, amount, amount / 5, '']];
  expect(parseBookImportRows(rows, RULES).entries).toMatchObject([
    { kind, amountMinor: lira * 100, vatMinor: vat * 100, vatRate: '0.200000' },
  ]);
});

/** What a list gives with the mapping that is found for it. */
function readList(heading: string[], ...rows: (string | number | null)[][]) {
  const all = [heading, ...rows];
  // Only the mapping is taken from the layout; `headerRow` stays 0 from `RULES`, so the heading
  // must be the first row given here.
  const { mapping = {} } = detectBookImportLayout(all) ?? {};
  const read = parseBookImportRows(all, { ...RULES, mapping, defaultKind: 'gelir' });
  // `said` is in lira for easy reading, and `left` keeps only the reasons of skipped rows.
  return {
    ...read,
    said: read.entries.map(({ kind, amountMinor }) => [kind, amountMinor / 100]),
    left: read.skipped.map(({ reason }) => reason),
  };
}

test('a fee whose payment is planned for a later day is owed', () => {
  const rows = [
    ['Tarih', 'Makbuz No', 'Tutar', 'Tahsil Tarihi'],
    ['30.12.2025', '1', 100, '12.02.2026'],
    ['30.12.2025', '2', 100, '13.02.2026'],
  ];
  const mapping = detectBookImportLayout(rows)?.mapping ?? {};
  const rules = { ...RULES, mapping, bookType: 'serbest_meslek', defaultKind: 'gelir' } as const;
  // `today` is 2026-02-12. A payment planned for that very day counts as received, one for the day
  // after is still owed and therefore gets no `collectedOn`.
  expect(parseBookImportRows(rows, rules).entries).toMatchObject([
    { collected: true, collectedOn: '2026-02-12' },
    { collected: false, collectedOn: null },
  ]);
});

test.each([
  ['Vergi cezası', 'kkeg'],
  ['Gecikme zammı', 'kkeg'],
  ['Gecikme faizi', 'gider'],
])('"%s" among the kinds of expenses is "%s"', (text, kind) => {
  // The coarse kind says "Gider" in all three cases, so `kkeg` can only come from the finer
  // column.
  expect(
    readList(['Tarih', 'Gider Kayıt Türü', 'Gider Türü', 'Tutar'], ['05.03.2025', 'Gider', text, 1]).said,
  ).toEqual([[kind, 1]]);
});

test('what may not be deducted is no expense, and the finer kind tells what an expense is for', () => {
  const { entries, said, assumptions } = readList(
    ['Kayıt Tarihi', 'Gider Kayıt Türü', 'Gider Kayıt Alt Türü', 'Belge Sıra No', 'Tutar', 'İndirilecek KDV'],
    [
      '05.01.2025',
      'İndirilecek Giderler (GVK Md. 40)',
      'Taşıt Akaryakıt Giderleri (GVK 40/1-40/5)',
      'A1',
      7000,
      1400,
    ],
    ['05.01.2025', 'Gider Kabul Edilmeyen Ödemeler (GVK Md. 41)', 'Taşıt Giderleri', 'A1', 3600, 720],
    ['31.01.2025', 'İndirilecek Giderler (GVK Md. 40)', 'Kanunen Kabul Edilmeyen Gider', '', 9000, 0],
    ['31.01.2025', 'İndirilecek Giderler (GVK Md. 40)', 'Demirbaş bakımı', '', 10, 0],
    ['31.01.2025', 'İndirilecek Giderler (GVK Md. 40)', 'Haberleşme Giderleri (GVK 40/1)', '', 11, 0],
    ['31.01.2025', 'İndirilecek Giderler (GVK Md. 40)', 'Mali müşavirlik ücreti', '', 12, 0],
  );
  // Either column can bar a deduction: the 3600 by its coarse kind, the 9000 by its finer one
  // under a coarse kind that says the opposite. The upkeep of a fixed asset remains an expense and
  // is not taken for the purchase of one.
  expect(said).toEqual([
    ['gider', 7000],
    ['kkeg', 3600],
    ['kkeg', 9000],
    ['gider', 10],
    ['gider', 11],
    ['gider', 12],
  ]);
  expect([0, 4, 5].map((index) => entries[index]?.expenseCategory)).toEqual([
    'tasit',
    'enerji_iletisim',
    'danismanlik',
  ]);
  // The sum of what isn't deductible: 3600 + 9000.
  expect(assumptions.join()).toContain('12.600,00');
});

test('a ledger’s page parts goods from expenses, and leaves out the stock that was counted', () => {
  const { said, left, doubts } = readList(
    ['Tarih', 'Açıklama', 'Gider Türü', 'Gider Tutarı', 'Gelir Türü', 'Gelir Tutarı'],
    ['01.01.2025', 'Dönem başı mal mevcudu', 'Dönem Başı Stok', '84.200,50', 'Mal Satışı', 500],
    ['05.01.2025', 'Toptancı', 'Mal Alışı', 884_000, '', ''],
    ['06.01.2025', 'Dükkân kirası', 'Kira', 300, 'Mal Satışı', 100],
    ['', 'Toplam', '', '968.500,50', '', 600],
  );
  // In a row with both sides the income comes first. The opening stock gives no expense, but the
  // sale of 500 in the same row must survive it.
  expect(said).toEqual([
    ['emtia_satis', 500],
    ['emtia_alis', 884_000],
    ['emtia_satis', 100],
    ['gider', 300],
  ]);
  // The list's own total includes the stock: 84.200,50 + 884.000 + 300 = 968.500,50. The check has
  // to count what was left out, or a correct list would be doubted.
  expect([left.length, left[0], doubts]).toEqual([1, expect.stringContaining('84.200,50'), []]);
});

test('a cancelled document and a balance brought forward are left out without a question', () => {
  const { said, left, doubts } = readList(
    ['Tarih', 'Açıklama', 'Gelir', 'Gider', 'Onay Durumu', 'İptal'],
    ['01.01.2025', 'Devreden bakiye', 15_000, '', '', ''],
    ['02.01.2025', 'Aidat', 2000, '', 'Onaylandı', 'Hayır'],
    ['03.01.2025', 'Aidat', 45_000, '', 'İptal Edildi', ''],
    ['04.01.2025', 'Aidat', 30, '', '', 'Evet'],
    ['', 'Toplam', 17_000, '', '', ''],
  );
  // The total of 17.000 is 15.000 carried forward plus 2000; the cancelled 45.000 and 30 aren't in
  // it. So the balance has to be counted when the total is checked, and the cancelled rows must
  // not be. "Onaylandı" and "Hayır" leave a row standing.
  expect([said, doubts]).toEqual([[['gelir', 2000]], []]);
  expect(left).toMatchObject([
    expect.stringContaining('devreden'),
    expect.stringContaining('iptal'),
    expect.stringContaining('iptal'),
  ]);
});

test('a fee counts on the day on which it was received, and not while it is owed', () => {
  const heading = ['Makbuz Tarihi', 'SMM No', 'Müşteri', 'Brüt', 'GV Stopajı'];
  const collected = (name: string, ...cells: (string | number | null)[]) => {
    const rows = [[...heading, name], ...cells.map((cell, at) => ['05.03.2025', at, 'Ada', 100, 20, cell])];
    const mapping = detectBookImportLayout(rows)?.mapping ?? {};
    const rules: ImportRules = { ...RULES, mapping, defaultKind: 'gelir', bookType: 'serbest_meslek' };
    // `collectedOn` is null where the money came on the receipt's own day, and then the plain true
    // or false shows instead.
    return parseBookImportRows(rows, rules).entries.map((entry) => entry.collectedOn ?? entry.collected);
  };
  // Paid on the day of the receipt gives true, a later day that has already passed gives that
  // date, even beyond `endDate`, and an empty cell means it is still owed.
  expect(collected('Tahsil Tarihi', '05.03.2025', '05.01.2026', '')).toEqual([true, '2026-01-05', false]);
  // The 80 is the fee of 100 less 20 withheld, so receiving the net sum is full payment. Zero and
  // an empty cell both mean unpaid.
  expect(collected('Tahsil Edilen Tutar', '80,00', '0,00', null)).toEqual([true, false, false]);
  expect(collected('Ödeme Durumu', 'Ödendi', 'Beklemede', 'Ödenmemiş')).toEqual([true, false, false]);
  // The last day for paying says nothing about whether the money came, so it must not become the
  // day of collection.
  expect(collected('Son Ödeme Tarihi', '05.04.2025')).toEqual([true]);
});

test('amounts in another currency or with their VAT aren’t taken for the book’s own', () => {
  const fee = ['05.03.2025', 'Ada', 'USD', 100];
  const heading = ['Tarih', 'Müşteri', 'Döviz Cinsi', 'Tutar'];
  expect(readList(heading, fee)).toMatchObject({ said: [], left: [expect.stringContaining('USD')] });
  // `with` returns a copy, so `fee` still says USD for the check that follows.
  expect(readList(heading, fee.with(2, 'PLN'))).toMatchObject({
    said: [],
    left: [expect.stringContaining('PLN')],
  });
  // A column in lira makes the foreign row usable, and its 3700 is taken instead of the 100.
  expect(readList([...heading, 'TL Tutarı'], [...fee, 3700]).said).toEqual([['gelir', 3700]]);
  const withVat = readList(['Tarih', 'Açıklama', 'Tutar', 'KDV'], ['05.03.2025', 'Ekmek', 120, 20]);
  // 20 is a sixth of 120 but a fifth of the 100 that is left without it, so the amount looks as if
  // it had its VAT in it. It is only doubted, not changed.
  expect(withVat.doubts).toEqual([expect.stringContaining('KDV dahil')]);
});

test.each([
  ['KDV Dahil Tutar', 'KDV Oranı', 10],
  ['Toplam Tutar', 'KDV Tutarı', 10],
])('a list that has its amounts with VAT only (%s) gives those without it', (total, vat, value) => {
  // The same 10 is a rate in the first case and lira in the second. Both lead to 100: 110 / 1.1
  // and 110 - 10.
  const sheet = withNetAmounts({
    name: '',
    rows: [
      ['Tarih', 'Açıklama', vat, total],
      ['05.03.2025', 'Ekmek', value, '110,00'],
    ],
  });
  const mapping = detectBookImportLayout(sheet.rows)?.mapping ?? {};
  const { entries, doubts } = parseBookImportRows(sheet.rows, { ...RULES, mapping, defaultKind: 'gider' });
  expect(entries).toMatchObject([{ amountMinor: 100_00, vatMinor: 10_00 }]);
  expect(doubts).toEqual([]);
});

test('a list of issued invoices: goods sent back lower the purchases, the buyer’s part of the VAT is withheld', () => {
  const heading = ['Fatura Tarihi', 'Fatura Tipi', 'Matrah', 'KDV Tutarı'];
  // The name of the added column decides what a shortfall means. In an invoice of 1200 typed
  // TEVKIFAT, 1100 under "Ödenecek Tutar" leaves 100 of withheld VAT, while 1100 under "Nakit
  // Toplamı" is merely the part paid in cash and withholds nothing.
  const read = (more: string[], ...rows: (string | number)[][]) => {
    const sheet = withWithheldVat({ name: '', rows: [[...heading, ...more], ...rows] });
    const mapping = detectBookImportLayout(sheet.rows)?.mapping ?? {};
    const { entries } = parseBookImportRows(sheet.rows, { ...RULES, mapping, defaultKind: 'gelir' });
    return entries.map(({ kind, amountMinor, vatWithheldMinor }) => [kind, amountMinor, vatWithheldMinor]);
  };
  const day = '05.03.2025';
  expect(
    read(
      ['Vergiler Dahil Toplam Tutar', 'Ödenecek Tutar'],
      [day, 'TEVKIFAT', 1000, 200, 1200, 1100],
      [day, 'IADE', 500, 100, 600, 600],
    ),
  ).toEqual([
    ['gelir', 1000_00, 100_00],
    ['emtia_alis', -500_00, 0],
  ]);
  // Given as a share, the withheld part is taken from the VAT: nine tenths of 200 are 180.
  expect(read(['Tevkifat Oranı'], [day, 'TEVKIFAT', 1000, 200, '9/10'])).toEqual([
    ['gelir', 1000_00, 180_00],
  ]);
  // Each invoice is 30.000 + 6000 = 36.000. With 31.800 to pay, 4200 is missing, seven tenths of
  // the VAT, and is read as withheld. The 6000 missing from 30.000 are a fifth of the net amount
  // as well as the whole VAT and are left alone, and the 2100 missing from 33.900 are 3.5 tenths,
  // which is no whole number of tenths.
  const toPay = [
    [31_800, 4200_00],
    [36_000, 0],
    // Less his income tax.
    [30_000, 0],
    [33_900, 0],
  ];
  // A till's cash on two days.
  expect(read(['Nakit Toplamı'], [day, '', 1000, 200, 1100], [day, '', 1000, 200, 1033])).toEqual([
    ['gelir', 1000_00, 0],
    ['gelir', 1000_00, 0],
  ]);
  for (const [left = 0, withheld] of toPay)
    expect(read(['Ödenecek Tutar'], [day, '', 30_000, 6000, left])).toEqual([['gelir', 30_000_00, withheld]]);
});

// With 33.900 to pay, 2100 of the 36.000 are missing and a question is due, as no reading of the
// gap is certain. The same sum under "Tahsilat" is just what has been received so far and asks
// nothing, and neither does an invoice to be paid in full.
test.each([
  ['Ödenecek Tutar', 33_900, 1],
  // As much as a deposit, unless its buyer has always withheld that share.
  ['Ödenecek Tutar', 31_800, 1],
  ['Ödenecek Tutar', 31_800, 0, 700],
  ['Ödenecek Tutar', 31_800, 1, 500],
  ['Ödenecek Tutar', 36_000, 0],
  ['Tahsilat', 33_900, 0],
])(
  '“%s” of %i for 30.000 and a VAT of 6.000 leaves %i question about withheld VAT',
  (heading, left, asked, vatWithheldMinor = 0) => {
    const sheet = withWithheldVat({
      name: '',
      rows: [
        ['Fatura Tarihi', 'Müşteri', 'Matrah', 'KDV Tutarı', heading],
        ['05.03.2025', 'Ada Yapı', 30_000, 6000, left],
      ],
    });
    const mapping = detectBookImportLayout(sheet.rows)?.mapping ?? {};
    // An earlier invoice of the same buyer. Its 700 of 1000 are the same seven tenths as 4200 of
    // 6000, so the gap is explained and the question falls away. With 500, or with nothing
    // withheld, the habit doesn't fit and it is asked.
    const before = {
      entryDate: '2025-02-05',
      documentNo: 'A1',
      kind: 'gelir',
      counterparty: 'Ada Yapı',
      description: 'Temizlik',
      amountMinor: 5000,
      vatMinor: 1000,
      vatWithheldMinor,
      withholdingMinor: 0,
      collected: true,
      collectedOn: null,
    } as const;
    const rules = { ...RULES, mapping, defaultKind: 'gelir' as const, invoices: [before] };
    const { doubts } = parseBookImportRows(sheet.rows, rules);
    expect(doubts.filter((doubt) => doubt.includes('“Tevkifat” sütununu'))).toHaveLength(asked);
  },
);

test('an invoice with withheld VAT whose list doesn’t tell how much is named', () => {
  const rows = [
    ['Fatura Tarihi', 'Fatura Tipi', 'Matrah', 'KDV Tutarı'],
    ['05.03.2025', 'TEVKIFAT', 1000, 200],
    ['06.03.2025', 'SATIS', 1000, 200],
  ];
  const mapping = detectBookImportLayout(rows)?.mapping ?? {};
  const { warnings } = parseBookImportRows(rows, { ...RULES, mapping, defaultKind: 'gelir' });
  // Only the first row is typed TEVKIFAT, so the count is 1. The amount withheld isn't guessed;
  // the user is warned.
  expect(warnings).toEqual([expect.stringContaining('1 faturanın türü tevkifat')]);
});

// All the rows stand in a list of sales. A return that names no side, such as "E-Arşiv İade",
// lowers the purchases, since an invoice one issues for a return is for goods sent back to a
// supplier. It lowers the sales only where the text names the sale or the customer. "Gelen" turns
// a row into a purchase in spite of the default kind.
test.each([
  ['Fatura Türü', 'Satıştan İade', 'emtia_satis', -100],
  ['Fatura Türü', 'Alış İade Faturası', 'emtia_alis', -100],
  ['Fatura Türü', 'E-Arşiv İade', 'emtia_alis', -100],
  ['Fatura Türü', 'Müşteri İadesi', 'emtia_satis', -100],
  ['Açıklama', 'İade Faturası', 'emtia_alis', -100],
  ['Yön', 'Gelen', 'emtia_alis', 100],
  ['Yön', 'Giden', 'emtia_satis', 100],
])('in a list of sales whose "%s" says "%s" a row is %s of %i', (heading, text, kind, lira) => {
  const rows = [
    ['Tarih', 'Fatura No', heading, 'Matrah'],
    ['05.03.2025', 'F1', text, 100],
  ];
  const mapping = detectBookImportLayout(rows)?.mapping ?? {};
  const { entries } = parseBookImportRows(rows, { ...RULES, mapping, defaultKind: 'emtia_satis' });
  expect(entries).toMatchObject([{ kind, amountMinor: lira * 100 }]);
});

test('a column that has sales and purchases tells them apart', () => {
  const rows = [
    ['Tarih', 'Belge Türü', 'Belge No', 'Tutar'],
    ['03.07.2025', 'Satış Faturası', 'S1', 100],
    ['03.07.2025', 'Alış Faturası', 'L1', 60],
    ['04.07.2025', 'Z Raporu', 'Z1', 500],
  ];
  const mapping = detectBookImportLayout(rows)?.mapping ?? {};
  const { entries } = parseBookImportRows(rows, { ...RULES, mapping, defaultKind: 'emtia_satis' });
  // "Z Raporu" names neither side, so the default kind decides.
  expect(entries.map(({ kind }) => kind)).toEqual(['emtia_satis', 'emtia_alis', 'emtia_satis']);
});

test('of amounts of which some have their VAT in them each gives that without it', () => {
  const { rows } = withNetAmounts({
    name: '',
    rows: [
      ['Tarih', 'Belge No', 'Tutar', 'KDV Oranı', 'KDV Dahil Mi'],
      ['03.08.2025', 'K1', 120, 20, 'Evet'],
      ['03.08.2025', 'K2', 120, 20, 'Hayır'],
    ],
  });
  const mapping = detectBookImportLayout(rows)?.mapping ?? {};
  const { entries } = parseBookImportRows(rows, { ...RULES, mapping, defaultKind: 'gider' });
  // Only the row marked "Evet" is divided, 120 / 1.2 = 100. The other is net already and must keep
  // its 120.
  expect(entries.map(({ amountMinor }) => amountMinor)).toEqual([100_00, 120_00]);
});

test('what is yet to be depreciated is a fixed asset, its yearly share an expense', () => {
  const { said } = readList(
    ['Tarih', 'Gider Kayıt Türü', 'Gider Türü', 'Tutar'],
    ['05.03.2025', 'Giderler', 'Amortismana tabi iktisadi kıymet alımı', 1],
    ['05.03.2025', 'Giderler', 'Amortismana tabi kıymetlerin bakımı', 2],
    ['05.03.2025', 'Giderler', 'Amortisman gideri', 3],
  );
  // All three texts speak of depreciation, so that word can't decide alone: buying the asset is
  // `demirbas`, while its upkeep and the yearly share are expenses.
  expect(said).toEqual([
    ['demirbas', 1],
    ['gider', 2],
    ['gider', 3],
  ]);
});

test.each([
  ['TP1', 1],
  ['1', 1],
  ['TP', 1],
  ['2', 0],
])('beside the stored number "%s", TP1 of the same day and amount is known %i times', (documentNo, known) => {
  const invoice = {
    entryDate: '2025-10-05',
    kind: 'gider',
    description: 'Mal',
    amountMinor: 5,
    vatRate: '0',
    vatMinor: 0,
  } as const;
  // The first argument is the new list, the second what the book holds. In each result `known` has
  // the rows of the list that are there already, and `stored` their counterparts in the book.
  const found = findRepeated([{ ...invoice, documentNo: 'TP1' }], [{ ...invoice, documentNo }]);
  expect(found.flatMap((document) => document.known)).toHaveLength(known);
});

// With the same number 17, a name that differs only in its company form is the same party even at
// another amount. A name that shares just its beginning isn't, at 7 against 5, and "Otel Deniz"
// isn't even at an equal amount. The full-length number in the last case outweighs names that
// agree only in "Kent".
test.each([
  ['Otel Mavi Ltd.', 'OTEL MAVİ LTD. ŞTİ.', 7, 1],
  ['Şifa Hastanesi', 'Özel Şifa Hastanesi A.Ş.', 5, 1],
  ['Otel Mavi', 'Otel Mavi Turizm A.Ş.', 7, 0],
  ['Otel Mavi A.Ş.', 'Otel Deniz A.Ş.', 5, 0],
  ['Kent Elektrik', 'KENT ENERJİ', 5, 1, 'KEF2025000000077'],
])(
  'an invoice of "%s" for 5 is known as that of "%s" for %i %i times',
  (typed, listed, amountMinor, known, documentNo = '17') => {
    const invoice = {
      entryDate: '2025-10-05',
      kind: 'gider',
      documentNo,
      description: 'Konaklama',
      vatRate: '0',
      vatMinor: 0,
    } as const;
    const found = findRepeated(
      [{ ...invoice, counterparty: listed, amountMinor }],
      [{ ...invoice, counterparty: typed, amountMinor: 5 }],
    );
    expect(found.flatMap((document) => document.known)).toHaveLength(known);
  },
);

// Two days apart, a full invoice number still identifies the document, whatever its case and
// spaces, as long as the amount is equal. A number as short as 41 could belong to anyone, so it
// isn't enough once the days differ.
test.each([
  ['EKT2026000000041', 'EKT2026000000041', 5, 1],
  ['ekt 2026 000000041', 'EKT2026000000041', 5, 1],
  ['EKT2026000000041', 'EKT2026000000041', 6, 0],
  ['41', '41', 5, 0],
])(
  'an invoice that was typed as "%s" two days late is known as "%s" for %i %i times',
  (typed, listed, amountMinor, known) => {
    const invoice = { kind: 'emtia_alis', description: 'Ekran', vatRate: '0', vatMinor: 0 } as const;
    const row = { ...invoice, entryDate: '2026-01-12', documentNo: listed, counterparty: 'Ekran Ltd.' };
    const found = findRepeated(
      [{ ...row, amountMinor }],
      [{ ...invoice, entryDate: '2026-01-14', documentNo: typed, amountMinor: 5 }],
    );
    expect(found.flatMap((document) => document.known)).toHaveLength(known);
  },
);

test('a month that stands as the number of all flats makes none of them another one', () => {
  const paid = (counterparty: string | null, description = 'Aidat') =>
    ({
      entryDate: '2025-03-05',
      kind: 'gelir',
      documentNo: '3/2025',
      description,
      vatRate: '0',
      vatMinor: 0,
      amountMinor: 600_00,
      counterparty,
    }) as const;
  // "3/2025" is shared by every flat and proves nothing, so the names decide. "Daire 10" must not
  // match "Daire 1" by its beginning, nor block B match block A; only "DAİRE 2" is the same flat
  // in capitals.
  const found = findRepeated(
    [paid('B Blok 1'), paid('Daire 10'), paid('DAİRE 2')],
    [paid('A Blok 1'), paid('Daire 1'), paid('Daire 2')],
  );
  expect(found.flatMap(({ known }) => known)).toEqual([paid('DAİRE 2')]);
  const unnamed = [paid(null, 'Daire 1 aidat'), paid(null, 'Daire 10 aidat')];
  // Without a counterparty the flat has to be found in the description, and only the first of the
  // two is known.
  expect(findRepeated(unnamed, unnamed.slice(0, 1)).flatMap(({ known }) => known)).toHaveLength(1);
  // Whose number is no month is one invoice, in one line or in two.
  const lines = unnamed.map((row) => ({ ...row, documentNo: '12' }));
  const whole = { ...paid(null, 'Danışmanlık'), documentNo: '12', amountMinor: 1200_00 };
  // The number 12 is no month, so it binds the rows together: two lines of 600 make the stored
  // 1200, and both are known although neither equals it alone.
  expect(findRepeated(lines, [whole]).flatMap(({ known }) => known)).toHaveLength(2);
});

// The book is empty here, so the repeat is sought within the list itself. A different article at a
// different amount is simply another line of the report; an equal amount or an equal name is
// enough to suspect a second entry.
test.each([
  ['Gazete', 2, 0],
  ['Gazete', 5, 1],
  ['Sigara', 2, 1],
])(
  'a Z report with 5 of “Sigara” and, at the same rate, “%s” of %i is held to be entered twice %i times',
  (...row) => {
    const [description, amountMinor, twice] = row;
    const sold = {
      entryDate: '2025-10-31',
      kind: 'emtia_satis',
      documentNo: 'Z-210',
      description: 'Sigara',
      vatRate: '0',
      vatMinor: 0,
      amountMinor: 5,
    } as const;
    expect(findRepeated([sold, { ...sold, description, amountMinor }], [])).toHaveLength(twice);
  },
);

// Where every line names its goods, an equal amount no longer suffices: "Montaj" for 300 stands
// beside "Lastik" for 300. A repeat is the same goods at the same amount, or a line that sums up
// the others, as 300 + 650 = 950.
test.each([
  ['Balans', 600, 0],
  ['Montaj', 300, 0],
  ['Lastik', 300, 1],
  ['Lastik ve jant', 950, 1],
])(
  'a third line of “%s” for %i on an invoice of 300 and 650 repeats %i invoices',
  (goods, amountMinor, twice) => {
    const line = {
      entryDate: '2025-10-01',
      kind: 'emtia_satis',
      documentNo: 'F1',
      counterparty: 'Cemil Ak',
      description: 'Cemil Ak',
      vatRate: '0',
      vatMinor: 0,
    } as const;
    const lines = [
      { ...line, goods: 'Lastik', amountMinor: 300 },
      { ...line, goods: 'Jant', amountMinor: 650 },
      { ...line, goods, amountMinor },
    ];
    expect(findRepeated(lines, [])).toHaveLength(twice);
  },
);

// A hand-typed entry is asked about when nothing speaks against the listed invoice: its number may
// be missing, short or have two digits swapped (014 for 041), and its text may be general. A
// clearly different number, other goods or another amount rules it out, even where the words are
// alike.
test.each([
  ['', 'Ekran', 5, 1],
  ['41', 'Ekran', 5, 1],
  ['EKT2026000000014', 'Ekran', 5, 1],
  ['EKT2026000000097', 'Ekran', 5, 0],
  ['', 'Mal alımı', 5, 1],
  ['', 'Kablo', 5, 0],
  ['', 'Telefon ekranı', 6, 0],
  ['', 'LCD ekran', 6, 0],
])(
  'an invoice typed as "%s" "%s" for %i comes with the first list: asked %i times',
  (no, description, amountMinor, asked) => {
    const invoice = { entryDate: '2026-01-12', kind: 'emtia_alis', vatRate: '0', vatMinor: 0 } as const;
    const row = { ...invoice, documentNo: 'EKT2026000000041', description: 'LCD ekran', amountMinor: 5 };
    const typed = { ...invoice, source: 'elle', documentNo: no, description, amountMinor } as const;
    expect(correctionsIn([row], [typed], new Set())).toHaveLength(asked);
  },
);

test.each([
  ['Kanal tedavisi', 'Cem Öz', 'Kanal tedavisi', 'Selim Tuna', 0],
  ['Kanal tedavisi', 'Selim', 'Kanal tedavisi', 'Selim Tuna', 1],
  ['Daire 9 aidatı', null, '1 nolu daire aidat', null, 0],
  ['Garson Ece maaş', null, 'Maaş', 'Melis Ada', 0],
  ['Depo kirası', null, 'Dükkan kirası', null, 0],
])('the typed “%s” of %s is no earlier “%s” of %s: asked %i times', (own, payer, listed, other, asked) => {
  const paid = (description: string, counterparty: string | null) =>
    ({
      entryDate: '2026-01-12',
      kind: 'gelir',
      description,
      counterparty,
      amountMinor: 8000_00,
      vatRate: '0',
      vatMinor: 0,
    }) as const;
  const known = paid('Dolgu', 'Can Ak');
  const typed = { ...paid(own, payer), source: 'elle' } as const;
  // Day, amount and kind are equal throughout, so only words and names can part the entries.
  // `known` stands in the list, in the book and in the set of those already matched, which leaves
  // just the typed entry and the listed one to compare.
  expect(correctionsIn([known, paid(listed, other)], [known, typed], new Set([known]))).toHaveLength(asked);
});

test('of a quarter’s typed entries that a list may have again each is named, with its payee', () => {
  const typed = Array.from({ length: 9 }, (_, at) => ({
    entryDate: '2026-01-12',
    kind: 'gider' as const,
    description: `Gider ${at}`,
    counterparty: 'Can Er',
    amountMinor: at,
    vatRate: '0',
    vatMinor: 0,
  }));
  const again = typed.map((entry) => ({ row: entry, stored: entry }));
  // All nine typed entries must be named in the one text; a shortened list would give fewer
  // matches. The pattern's single `\d` is enough, as the numbers run from 0 to 8.
  expect(
    correctedDoubts(again, typed, typed, new Set())[0]?.text.match(/defterde \S+ Gider \d \(Can Er\)/g),
  ).toHaveLength(9);
});

// An invoice may be split in the book: 7 as `gider` and 3 as `kkeg` make the listed 10, so both
// stored entries are found. The 3 alone is not the invoice, and income never matches an expense.
// In the last case two listed lines of 10 fit one stored entry, which must be counted only once.
test.each<[book: [BookEntryKind, number][], list: BookEntryKind[], known: number]>([
  [[['demirbas', 10]], ['gider'], 1],
  [
    [
      ['gider', 7],
      ['kkeg', 3],
    ],
    ['gider'],
    2,
  ],
  [[['kkeg', 3]], ['gider'], 0],
  [[['gelir', 10]], ['gider'], 0],
  [[['emtia_alis', 10]], ['gider', 'emtia_alis'], 1],
])(
  'of an invoice that is %j in the book, a list with 10 for each of %j brings %i entries again',
  (book, list, known) => {
    const entryOf = (kind: BookEntryKind, amountMinor: number) => ({
      entryDate: '2025-10-05',
      documentNo: 'KM1',
      description: 'Makine',
      vatRate: '0',
      vatMinor: 0,
      kind,
      amountMinor,
    });
    const found = findRepeated(
      list.map((kind) => entryOf(kind, 10)),
      book.map(([kind, amount]) => entryOf(kind, amount)),
    );
    expect(found.flatMap((document) => document.stored)).toHaveLength(known);
  },
);

test('a rent that stands in the book with its tax is known where a list has what was paid', () => {
  const rent = {
    entryDate: '2025-10-01',
    kind: 'gider',
    description: 'Kira',
    vatRate: '0',
    vatMinor: 0,
  } as const;
  const paid = { ...rent, amountMinor: 28 };
  // The book holds the gross rent, 35 with 7 withheld, and the list what was paid: 35 - 7 = 28.
  // Without the stored tax nothing explains the gap, and the two are different payments.
  expect(findRepeated([paid], [{ ...rent, amountMinor: 35, withholdingMinor: 7 }])[0]?.known).toEqual([paid]);
  expect(findRepeated([paid], [{ ...rent, amountMinor: 35 }])).toEqual([]);
});

// No document number helps here, so an equal day and sum must be weighed against the names. Order
// and case of the words don't matter, and "Mülk sahibi" names a role that contradicts nobody, but
// a plainly different person or flat does.
test.each([
  ['Veli Tan', 'Ali Kaya', 0],
  ['Daire 10', 'Daire 1', 0],
  ['Ali Kaya', 'KAYA ALİ', 1],
  ['Ahmet Demir', 'Mülk sahibi', 1],
])('what %s got on a day is known %s’s equal sum: %i', (listed, typed, known) => {
  const paid = {
    entryDate: '2025-02-28',
    kind: 'gider',
    description: 'Ödeme',
    amountMinor: 28_075_50,
  } as const;
  const [row, stored] = [listed, typed].map((counterparty) => ({
    ...paid,
    counterparty,
    vatRate: '0',
    vatMinor: 0,
  }));
  // The check on both values satisfies the types of the destructured array. Two names go in, so
  // both are set and the expectation runs in each case.
  if (row && stored) expect(findRepeated([row], [stored])).toHaveLength(known);
});

test('a list whose title gives its amounts in euros is doubted, unless its columns are in lira', () => {
  const doubtsOf = (heading: string) => {
    const rows = [['Para Birimi: EUR'], ['Tarih', 'Açıklama', heading], ['05.01.2025', 'Satış', 500]];
    const mapping = { date: 0, description: 1, amount: 2 };
    // The title stands above the heading, so `headerRow` is 1 and the mapping is given by hand.
    // The currency in that title applies to the amounts unless a heading names lira itself.
    return parseBookImportRows(rows, { ...RULES, headerRow: 1, mapping, defaultKind: 'gelir' }).doubts;
  };
  expect(doubtsOf('Tutar')).toEqual([expect.stringContaining('tutarlar EUR cinsinden')]);
  expect(doubtsOf('Tutar (TL)')).toEqual([]);
});

// The first two rows show who is who: "Ecza Deposu" sells to this book and "Ak Çiftlik" buys from
// it. Goods given back to the supplier bring money in and those from the customer cost money, so
// these two pairings pass. The opposite ones contradict what is known of the party and are asked
// about.
test.each([
  ['Gelir', 'Ecza Deposu', 0],
  ['Gider', 'Ecza Deposu', 1],
  ['Gelir', 'Ak Çiftlik', 1],
  ['Gider', 'Ak Çiftlik', 0],
])('goods given back that a list has as %s of %s are asked about %i times', (kind, party, asked) => {
  const rows = [
    ['Tarih', 'Kayıt Türü', 'Unvan', 'Açıklama', 'Tutar', 'KDV'],
    ['05.01.2025', 'Gider', 'Ecza Deposu', 'İlaç', 15_000, 1500],
    ['06.01.2025', 'Gelir', 'Ak Çiftlik', 'Satılan ilaçlar', 20_000, 2000],
    ['07.01.2025', kind, party, 'Miadı yaklaşan ilaç iadesi', 5200, 520],
  ];
  const mapping = detectBookImportLayout(rows)?.mapping ?? {};
  const { doubts } = parseBookImportRows(rows, { ...RULES, mapping });
  expect(doubts.filter((text) => text.includes('iade ya da indirim'))).toHaveLength(asked);
});
