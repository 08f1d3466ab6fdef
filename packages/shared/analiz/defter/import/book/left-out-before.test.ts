/*
 * Checks which rows of a newly read list drop out, or raise a question, because their like was
 * left out or cancelled earlier. Two tables call cancelledLately and refusableIn directly. The
 * others send a small sheet through parseBookImportRows, with the book's invoices or entries and
 * the remembered names in its options, and read refused.byItself or unclear from the result. Cases
 * share no state: each builds its own records, with sheet amounts in lira and records in kuruş.
 */
import { expect, test } from 'vitest';
import { parseBookImportRows } from '../parse-rows.ts';
import { cancelledLately, refusableIn } from './left-out-before.ts';
import { nameOfDocument } from './paid-invoices.ts';

// Three cancelled in January with none kept reach CANCELLED_TOGETHER, so February's cost is
// returned. One cancelled is below that number. With three gone and one kept, the kept entry's
// month isn't before the last cancelled month, so areAll fails and nothing is asked.
test.each([
  ['all of a month’s', 3, 0, 1],
  ['a single one', 1, 0, 0],
  ['some of a month’s', 3, 1, 0],
])('costs of a name that was cancelled are asked about when they come again: %s', (_, gone, kept, asked) => {
  const cost = (entryDate: string) => ({
    kind: 'gider' as const,
    entryDate,
    description: 'Komisyon Tutarı',
    amountMinor: 1,
  });
  // A count of 0 gives an empty list, so the name has no group among the kept ones and counts as
  // wholly cancelled.
  const ofJanuary = (count: number) => Array.from({ length: count }, () => cost('2026-01-05'));
  expect(cancelledLately([cost('2026-02-05')], ofJanuary(kept), ofJanuary(gone))).toHaveLength(asked);
});

// The remembered name is the row's own in each case, so the name alone can't explain the different
// results: 900 fits within the sale's 1.200, 1.300 exceeds it, and the rent stays although its sum
// would fit.
test.each([
  ['DSM GRUP HAKEDİŞ', 900, 1],
  ['DSM GRUP HAKEDİŞ', 1300, 0],
  ['DSM GRUP KİRA', 900, 0],
])(
  '“%s” of %i that was left out before as the money of sales of 1.200 goes by itself %i times',
  (name, lira, times) => {
    // Net 1.000 and 200 of VAT make the 1.200 that the payment is held against; against the net
    // alone the limit would be lower.
    const sale = {
      entryDate: '2026-11-03',
      documentNo: 'A7',
      kind: 'emtia_satis' as const,
      counterparty: 'Ali Veli',
      description: 'Satış',
      amountMinor: 1000_00,
      vatMinor: 200_00,
      vatWithheldMinor: 0,
      withholdingMinor: 0,
      collected: true,
      collectedOn: null,
    };
    // The remembered amount of 1 kuruş is no obstacle, as paidAgain compares side and name and no
    // sums.
    const { refused } = parseBookImportRows(
      [
        ['Tarih', 'Açıklama', 'Tutar'],
        ['07.11.2026', name, lira],
      ],
      {
        headerRow: 0,
        mapping: { date: 0, description: 1, amount: 2 },
        defaultKind: 'gelir',
        bookType: 'isletme',
        startDate: '2026-01-01',
        endDate: '2026-12-31',
        today: '2026-12-01',
        invoices: [sale],
        refused: [{ kind: 'gelir', description: name, amountMinor: 1, isPayment: true }],
      },
    );
    expect(refused.byItself).toBe(times);
  },
);

// No refused names are given here; what is known of the supplier comes from settledBefore alone.
// Each bill is 6.120,75 + 61,21 = 6.181,96, which is the 618196 in its entry, while the new
// payment of 6.180 is 1,96 short of a bill.
test('a supplier whose last invoice was paid to the kuruş is known by that', () => {
  const billOf = (entryDate: string) => ({
    entryDate,
    documentNo: `B${entryDate}`,
    kind: 'emtia_alis' as const,
    counterparty: 'BEREKET UN SAN. TİC. LTD. ŞTİ.',
    description: 'Alış',
    amountMinor: 6120_75,
    vatMinor: 61_21,
    vatWithheldMinor: 0,
    withholdingMinor: 0,
    collected: true,
    collectedOn: null,
  });
  // The month picks which bill was settled before. October's is among the invoices passed in;
  // September's isn't, so that payment has no known bill behind it and stays.
  const paidIn = (month: string) =>
    parseBookImportRows(
      [
        ['Tarih', 'Açıklama', 'Tutar'],
        ['07.11.2026', 'BEREKET UN', 6180],
      ],
      {
        headerRow: 0,
        mapping: { date: 0, description: 1, amount: 2 },
        defaultKind: 'gider',
        bookType: 'isletme',
        startDate: '2026-01-01',
        endDate: '2026-12-31',
        today: '2026-12-01',
        invoices: [billOf('2026-10-03'), billOf('2026-11-03')],
        settledBefore: [{ document: nameOfDocument(billOf(`${month}-03`)), by: '2026-10-12 618196' }],
      },
    ).refused.byItself;
  expect([paidIn('2026-10'), paidIn('2026-09')]).toEqual([1, 0]);
});

// The bill comes to 6.181,96 and the payment to 6.180, so they never match exactly. A bill four
// days older than the payment is near enough, one 96 days older isn't, and words for a returned
// deposit keep the row even beside a recent bill.
test.each([
  ['BEREKET UN', '2026-11-03', 1],
  ['EFT BEREKET UN KALAN', '2026-11-03', 1],
  ['BEREKET UN', '2026-08-03', 0],
  ['BEREKET UN İADE DEPOZİTO', '2026-11-03', 0],
])(
  '“%s” to a supplier whose payments were left out before goes by itself beside his invoice of %s %i times',
  (name, entryDate, times) => {
    const invoice = {
      entryDate,
      documentNo: 'B7',
      kind: 'emtia_alis' as const,
      counterparty: 'BEREKET UN SAN. TİC. LTD. ŞTİ.',
      description: 'Alış',
      amountMinor: 6120_75,
      vatMinor: 61_21,
      vatWithheldMinor: 0,
      withholdingMinor: 0,
      collected: true,
      collectedOn: null,
    };
    // Since isElse is set, forTheirWords and ofPartyAgain both pass over this name: its words
    // alone don't drop the row, and the invoice beside it matters.
    const { refused } = parseBookImportRows(
      [
        ['Tarih', 'Açıklama', 'Tutar'],
        ['07.11.2026', name, 6180],
      ],
      {
        headerRow: 0,
        mapping: { date: 0, description: 1, amount: 2 },
        defaultKind: 'gider',
        bookType: 'isletme',
        startDate: '2026-01-01',
        endDate: '2026-12-31',
        today: '2026-12-01',
        invoices: [invoice],
        refused: [{ kind: 'gider', description: 'HAVALE BEREKET UN', amountMinor: 1, isElse: true }],
      },
    );
    expect(refused.byItself).toBe(times);
  },
);

// With no papers there are no parties to exclude, so isTold decides: at least one word must fall
// outside HOW_PAID. A name made up wholly of such words would otherwise take unrelated money with
// it.
test.each([
  ['MEHMET YILMAZ', 1],
  ['ATM PARA YATIRMA', 1],
  ['CEP ŞUBE HAVALE', 0],
  ['MOBİL BANKACILIK PARA TRANSFERİ', 0],
  ['DİĞER', 0],
])(
  '“%s” that was left out once goes by itself from then on %i times: it may name nobody',
  (description, times) =>
    expect(refusableIn([{ kind: 'gelir', description, amountMinor: 1 }], [])).toHaveLength(times),
);

// The days stand or fall together: 900 is below the 1.600 sold on its day, yet it stays too once
// the other day's 2.500 exceeds its own 1.600.
test.each([
  [[900, 1500], 2],
  // More than the salon has sold on that day.
  [[900, 2500], 0],
])(
  'a terminal’s days of %j that were left out beside a salon’s own sales go by themselves: %i',
  (days, times) => {
    // Dates here and in the sheet are built from the same index, so each terminal day meets a sale
    // of that day. The single leading zero holds for up to seven days.
    const listed = days.map((_, at) => ({
      entryDate: `2026-11-0${at + 3}`,
      documentNo: null,
      documentType: 'diger' as const,
      kind: 'gelir' as const,
      counterparty: 'Ayla',
      description: 'Boya',
      amountMinor: 1600_00,
      vatMinor: 0,
      vatRate: '0',
      vatWithheldMinor: 0,
      withholdingMinor: 0,
    }));
    const { refused } = parseBookImportRows(
      [['Tarih', 'Brüt Tutar'], ...days.map((lira, at) => [`0${at + 3}.11.2026`, lira])],
      {
        headerRow: 0,
        mapping: { date: 0, amount: 1 },
        defaultKind: 'gelir',
        bookType: 'isletme',
        startDate: '2026-01-01',
        endDate: '2026-12-31',
        today: '2026-12-01',
        listed,
        refused: [{ kind: 'gelir', description: 'Gelir', amountMinor: 1, isPayment: true }],
      },
    );
    expect(refused.byItself).toBe(times);
  },
);

test.each([
  ['Ece Ak', 4300, false],
  // As round as the loan that was left out.
  ['Ece Ak', 15_000, true],
])(
  'after a loan of 5.000 was left out, the new customer “%s” of %i is asked about: %s',
  (name, lira, isAsked) => {
    // The sums run 4.100, 8.250, 12.400, 16.550 and 20.700: none is a whole thousand, and both new
    // sums lie within the range of the earlier income, so size alone doesn't set 15.000 apart.
    const kept = ['Ali Tan', 'Veli Er', 'Can Su', 'Onur Kaya', 'Kira'].map((description, at) => ({
      entryDate: `2026-10-0${at + 3}`,
      documentNo: null,
      documentType: 'diger' as const,
      kind: description === 'Kira' ? ('gider' as const) : ('gelir' as const),
      counterparty: null,
      description,
      amountMinor: (4100 + at * 4150) * 100,
      vatMinor: 0,
      vatRate: '0',
      vatWithheldMinor: 0,
      withholdingMinor: 0,
    }));
    // The same objects go into listed and ofSameList, as a Set finds objects by identity and
    // copies wouldn't be found. The refused name differs from the new customer's, so no match of
    // names can cause the question.
    const { unclear } = parseBookImportRows(
      [
        ['Tarih', 'Açıklama', 'Tutar', 'Bakiye'],
        ['07.11.2026', name, lira, lira],
        ['08.11.2026', 'Kira', -lira, 0],
      ],
      {
        headerRow: 0,
        mapping: { date: 0, description: 1, amount: 2 },
        defaultKind: 'gelir',
        bookType: 'isletme',
        startDate: '2026-01-01',
        endDate: '2026-12-31',
        today: '2026-12-01',
        listed: kept,
        ofSameList: new Set(kept),
        refused: [{ kind: 'gelir', description: 'Mehmet Yılmaz', amountMinor: 5000_00 }],
      },
    );
    // The rent row is there in both cases, so the unasked case also shows that it raises no
    // question itself.
    expect(unclear.length > 0).toBe(isAsked);
  },
);
