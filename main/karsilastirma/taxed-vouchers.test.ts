/*
 * Feeds small sets of vouchers to toldVouchers and compares the titles it returns with the
 * expected ones. The tables cover VAT on exports, rents without withheld tax, costs paid ahead for
 * the next year and rents that were never taxed. Helpers build vouchers from signed amounts,
 * positive for debit and negative for credit, while single entries give debit and credit as
 * separate columns. Amounts must balance within a voucher, so changing one line means changing its
 * counterpart.
 */
import { expect, test } from 'vitest';
import type { TestEntry } from '../testing/test-invoices.ts';
import { toldVouchers, voucher } from '../testing/told-vouchers.ts';

/**
 * With vat 1200 the lines are 7200, -6000 and -1200. With vat 0 the VAT line is left out
 * altogether instead of being written as zero.
 */
const exported = (day: string, no: string | null, vat: number, account = '601.01 İhracat') =>
  voucher(
    day,
    null,
    no,
    ['120.02 John Doe', 6000 + vat],
    [account, -6000],
    ...(vat ? [['391.20 KDV', -vat] as const] : []),
  );
/**
 * A domestic sale with the same amounts as a taxed export. When both have no number and share a
 * day, only their accounts tell them apart.
 */
const sold = (day: string, no: string | null) =>
  voucher(day, null, no, ['120.01 Ece Un', 7200], ['600.01 Satışlar', -6000], ['391.20 KDV', -1200]);
/**
 * Three exports of 6000 with 1200 VAT each, expected as a single title with the sum, 3.600,00.
 */
const taxedAll = ['03', '04', '05'].flatMap((month) => exported(`2025-${month}-10`, month, 1200));
/**
 * Differs from taxedAll only in the VAT, 600 instead of 1200 on 6000, yet no title is expected.
 */
const hotel = ['03', '04', '05'].flatMap((month) => exported(`2025-${month}-10`, month, 600));

// Each row holds the case name, the entries and the expected titles. Where VAT is taken back,
// voucher D1 debits 391.20 with the same 1200 that the export credited, so nothing is left to
// report.
test.each<[string, readonly TestEntry[], string[]]>([
  ['an invoice with VAT', exported('2025-03-10', 'X1', 1200), ['İhracata KDV hesaplanmış: 1.200,00 ₺']],
  [
    'one without a number, on a day with other sales',
    [...exported('2025-03-10', null, 1200), ...sold('2025-03-10', null)],
    ['İhracata KDV hesaplanmış: 1.200,00 ₺'],
  ],
  ['one without VAT beside a sale', [...exported('2025-03-10', null, 0), ...sold('2025-03-10', null)], []],
  ['goods sold for export', exported('2025-03-10', 'X1', 1200, '601.02 İhraç kayıtlı'), []],
  ['all of a year, each with VAT', taxedAll, ['İhracata KDV hesaplanmış: 3.600,00 ₺']],
  [
    'one whose VAT was taken back',
    [
      ...exported('2025-03-10', 'X1', 1200),
      ['2025-04-02', '391.20 KDV', 1200, 0, 'D1'],
      ['2025-04-02', '120.02 John Doe', 0, 1200, 'D1'],
    ],
    [],
  ],
  ['guests from abroad, whose hotel always charges VAT', hotel, []],
])('exports bear no VAT: %s', async (_name, entries, titles) => {
  // toEqual compares the whole list, so an additional title fails a case just as a missing one
  // does.
  expect(await toldVouchers(entries)).toEqual(titles);
});

type Payment = readonly [account: string, lira: number];
/**
 * On a rent of 6000, 1200 is withheld and 4800 paid. The 1.200,00 in the expected titles is this
 * same amount, missing from the last month.
 */
const WITHHELD: readonly Payment[] = [
  ['360.04 Kira stopajı', -1200],
  ['102 Banka', -4800],
];
/**
 * Builds rents for January to March: the first two are withheld and the third is settled by last.
 * A given number gets the index appended, so "K" becomes K0, K1 and K2, while null stays null.
 */
const rents = (last: readonly Payment[], no: string | null = null): TestEntry[] =>
  [WITHHELD, WITHHELD, last].flatMap((payments, index) =>
    voucher(
      `2025-0${index + 1}-15`,
      'DEPO KİRASI',
      no && `${no}${index}`,
      ['770.02 Depo', 6000],
      ...payments,
    ),
  );

// Tax may also arrive later: on 28 March, when the debt of 6000 is settled as 1200 and 4800, or in
// April, when 2400 covers both March and April. Rents with a 191 line expect no title, even when
// other costs share the voucher: 6000 + 500 + 1300 = 7800.
test.each<[string, readonly TestEntry[], string[]]>([
  ['paid whole', rents([['102 Banka', -6000]]), ['Kiradan vergi kesilmemiş: 1.200,00 ₺']],
  ['owed whole', rents([['320 Ali Can', -6000]], 'K'), ['Kiradan vergi kesilmemiş: 1.200,00 ₺']],
  [
    'paid to a firm',
    rents([
      ['191 KDV', 1200],
      ['320 Can A.Ş.', -7200],
    ]),
    [],
  ],
  [
    'paid to a firm with other costs',
    rents([
      ['770.05 Aidat', 500],
      ['191 KDV', 1300],
      ['320 Can A.Ş.', -7800],
    ]),
    [],
  ],
  ['moved from what was paid ahead', rents([['180 Peşin kira', -6000]]), []],
  [
    'taxed when it is paid',
    [
      ...rents([['320 Ali Can', -6000]]),
      ['2025-03-28', '320 Ali Can', 6000, 0],
      ['2025-03-28', '360.04 Kira stopajı', 0, 1200],
      ['2025-03-28', '102 Banka', 0, 4800],
    ],
    [],
  ],
  [
    'taxed with the next month’s',
    [
      ...rents([['102 Banka', -6000]]),
      ['2025-04-15', '770.02 Depo', 6000, 0, null, 'DEPO KİRASI'],
      ['2025-04-15', '360.04 Kira stopajı', 0, 2400, null, 'DEPO KİRASI'],
      ['2025-04-15', '102 Banka', 0, 3600, null, 'DEPO KİRASI'],
    ],
    [],
  ],
  [
    'taken back',
    [
      ...rents([['102 Banka', -6000]]),
      ['2025-04-02', '102 Banka', 6000, 0, null, 'İPTAL'],
      ['2025-04-02', '770.02 Depo', 0, 6000, null, 'İPTAL'],
    ],
    [],
  ],
  ['taxed as before', rents(WITHHELD), []],
])('a rent of which tax was withheld before is %s', async (_name, entries, titles) => {
  expect(await toldVouchers(entries)).toEqual(titles);
});

/**
 * The title names the whole cost, not just the part that belongs to the next year.
 */
const AHEAD = ['Gelecek yıla uzanan gider bütünüyle bu yıla yazılmış: 36.000,00 ₺'];
/**
 * lira is booked as this year's cost and ahead goes to account 180; the bank pays both. With 1500
 * and 34,500 it pays 36,000.
 */
const paid = (day: string, lira: number, text: string, ahead = 0): TestEntry[] =>
  voucher(
    day,
    text,
    null,
    ['770.02 Genel giderler', lira],
    ...(ahead ? [['180 Peşin sigorta', ahead] as const] : []),
    ['102 Banka', -lira - ahead],
  );
/**
 * Four months at 3000 set the usual amount for this text. The December payment of 36,000 is twelve
 * times that, and its text names no year.
 */
const monthly = ['01', '02', '03', '04'].flatMap((month) => paid(`2025-${month}-05`, 3000, 'GARAJ KİRASI'));

// In the last case one debit of 33,500 on account 180 answers two credits, 10,500 and 23,000. They
// leave 1500 of the 12,000 and 1000 of the 24,000 as this year's cost, so neither payment may be
// reported.
test.each<[string, readonly TestEntry[], string[]]>([
  ['names the next year', paid('2025-12-15', 36_000, '2026 KASKO POLİÇESİ'), AHEAD],
  ['ends in it', paid('2025-12-15', 36_000, 'Sigorta 15.12.2025-15.12.2026'), AHEAD],
  ['is twelve times a month’s', [...monthly, ...paid('2025-12-15', 36_000, 'GARAJ KİRASI')], AHEAD],
  ['is merely due then', paid('2025-12-15', 3000, 'ARALIK KİRASI VADE 05.01.2026'), []],
  ['is this year’s part alone', paid('2025-12-15', 1500, '2026 KASKO', 34_500), []],
  [
    'was parted later',
    [
      ...paid('2025-12-15', 36_000, '2026 KASKO'),
      ['2025-12-31', '180 Peşin sigorta', 34_500, 0],
      ['2025-12-31', '770.02 Genel giderler', 0, 34_500],
    ],
    [],
  ],
  [
    'was parted together with another',
    [
      ...paid('2025-11-15', 12_000, 'Kasko 15.11.2025-15.11.2026'),
      ...paid('2025-12-15', 24_000, '2026 KASKO'),
      ['2025-12-31', '180 Peşin sigorta', 33_500, 0, 'M1'],
      ['2025-12-31', '770.02 Genel giderler', 0, 10_500, 'M1'],
      ['2025-12-31', '770.02 Genel giderler', 0, 23_000, 'M1'],
    ],
    [],
  ],
])('a cost that is paid ahead %s', async (_name, entries, titles) => {
  expect(await toldVouchers(entries)).toEqual(titles);
});

/**
 * Three monthly rents of 4000 without a withholding line. The bank amount includes the lines in
 * beside: with 800 VAT it is -4800.
 */
const office = (text: (month: string) => string, ...beside: readonly Payment[]) =>
  ['01', '02', '03'].flatMap((month) =>
    voucher(`2025-${month}-05`, text(month), null, ['770.02 Kira', 4000], ...beside, [
      '102 Banka',
      -4000 - beside.reduce((sum, [, lira]) => sum + lira, 0),
    ]),
  );
/**
 * A purchase with VAT on account 191, put before the entries of each case below, so the books
 * contain such VAT even where the rents have none.
 */
const deducted = voucher('2025-03-01', null, 'A1', ['153 Mal', 100], ['191 KDV', 20], ['320 Can Yağ', -120]);

// The texts of the first case differ by month, yet one title is expected, with the first month's
// text. In the last case the tax has its own voucher: 1000 beside 4000 paid, which is a fifth of
// 5000.
test.each<[string, readonly TestEntry[], string[]]>([
  [
    'is asked about once, though another’s on the same account is taxed',
    [...rents(WITHHELD), ...office((month) => `${month}/2025 OFİS KİRASI`)],
    ['Kirayı alan gerçek kişi mi: 01/2025 OFİS KİRASI'],
  ],
  ['with VAT is a firm’s', office(() => 'OFİS KİRASI', ['191 KDV', 800]), []],
  ['of a card reader is the bank’s', office(() => 'POS KİRASI'), []],
  [
    'is taxed by vouchers of its own',
    [
      ...office(() => 'OFİS KİRASI'),
      ...voucher('2025-01-31', 'STOPAJ', null, ['770.02 Kira', 1000], ['360 Vergiler', -1000]),
    ],
    [],
  ],
])('a rent that was never taxed %s', async (_name, entries, titles) => {
  expect(await toldVouchers([...deducted, ...entries])).toEqual(titles);
});
