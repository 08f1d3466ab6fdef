/*
 * Checks the book summary from the outside: each test makes a few entries, builds a summary and
 * compares its figures, mostly as pairs of value and status. The helpers supply a 2025 calendar
 * year, two tax rates and entries with zero amounts, so that a test names just what matters to it.
 * The expected numbers can be worked out by hand from the entries, and the statuses tell an exact
 * figure from a partial or estimated one. The last test checks which parts of a fiscal year have a
 * provisional return.
 */
import { expect, test } from 'vitest';
import { type BookSpan, bookParts } from '#shared/analiz/defter/spans.ts';
import { D } from '#shared/money/decimal.ts';
import type { Figure } from '#shared/money/figure.ts';
import { src } from '#shared/money/source-ref.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '#shared/parametre/seeds/index.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { fiscalYears } from '#shared/sirket/periods/fiscal-year.ts';
import type { BookBalances, BookEngineEntry, BookIndicator } from './records.ts';
import { type BookSummaryInput, buildBookAccountSummary } from './summary.ts';
import { isProvisionalPart } from './taxes.ts';
import { BOOK_FIGURE_SOURCE_LIMIT } from './totals.ts';

/**
 * It is valid from 2020, so it covers the dates of the 2025 entries below.
 */
const parameter = (code: string, value: string) =>
  ({ code, value, validFrom: '2020-01-01', basis: '', status: 'ONAYLI' }) as const;

/**
 * One rate is written with a comma and the other with a dot, and the self-employed test below
 * needs both to be read: 2,000 / 0.20 = 10,000 and 5,000 × 0.15 = 750.
 */
const RATES: ParameterSet = [
  parameter('STOPAJ_SERBEST_MESLEK_ORANI', '0,20'),
  parameter('GV_TARIFE_ORAN_1', '0.15'),
];

const YEAR = { startDate: '2025-01-01', endDate: '2025-12-31' };
/**
 * The parts of this one year are shared by the tests, which pick theirs by span through partOf.
 */
const PARTS = bookParts(fiscalYears([YEAR]), YEAR);
const partOf = (span: BookSpan) => {
  const part = PARTS.find((one) => one.span === span);
  if (!part) throw new Error(`Aralık yok: ${span}`);
  return part;
};

type Amounts = Partial<Record<'amount' | 'vatRate' | 'vat' | 'vatWithheld' | 'withholding', number>>;

/**
 * Dates are given as month and day, and the year is added here. An entry counts as collected on
 * its own date unless fields, spread last, say otherwise, as with earnedOn: null. The id is made
 * of date and kind, so two entries of one day and kind share it.
 */
const entry = (
  date: string,
  kind: BookEngineEntry['kind'],
  { amount = 0, vatRate = 0, vat = 0, vatWithheld = 0, withholding = 0 }: Amounts,
  fields: Partial<BookEngineEntry> = {},
): BookEngineEntry => ({
  id: `${date} ${kind}`,
  date: `2025-${date}`,
  documentNo: null,
  documentType: 'fatura',
  kind,
  expenseCategory: null,
  counterparty: null,
  description: 'Kayıt',
  amount: D(amount),
  vatRate: D(vatRate),
  vat: D(vat),
  vatWithheld: D(vatWithheld),
  withholding: D(withholding),
  earnedOn: `2025-${date}`,
  source: 'elle',
  ...fields,
});

/**
 * Tests spread this and fill in one or two balances. It differs from the default of null balances:
 * with no entries, this object makes the basis "ozet" and null makes it "yok".
 */
const NOTHING_ENTERED: BookBalances = {
  summaryId: null,
  source: 'elle',
  openingStock: null,
  closingStock: null,
  cash: null,
  bank: null,
  receivables: null,
  payables: null,
  totals: null,
};

/**
 * Defaults to a sole trader's business book over the whole year, with no balances. The input is
 * spread last and can replace each of these, even the entries.
 */
function summaryOf(entries: BookEngineEntry[], input: Partial<BookSummaryInput> = {}) {
  const summary = buildBookAccountSummary({
    companyType: 'SAHIS',
    bookType: 'isletme',
    part: partOf('yil'),
    entries,
    balances: null,
    parameters: RATES,
    ...input,
  });
  if (!summary) throw new Error('Özet yok.');
  return summary;
}

/**
 * Narrows the union so that tests can read the fields of a business book. Books of the simple
 * method pass too, since they get the same kind of summary.
 */
const business = (...args: Parameters<typeof summaryOf>) => {
  const summary = summaryOf(...args);
  if (summary.kind !== 'isletme') throw new Error('İşletme özeti değil.');
  return summary;
};

const freelance = (entries: BookEngineEntry[], input: Partial<BookSummaryInput> = {}) => {
  const summary = summaryOf(entries, { bookType: 'serbest_meslek', ...input });
  if (summary.kind !== 'serbest_meslek') throw new Error('Serbest meslek özeti değil.');
  return summary;
};

/**
 * Turns a figure into a plain pair such as [400, 'kesin'], which toEqual can compare without
 * Decimal objects. A missing value becomes null.
 */
const said = ({ value, status }: Figure) => [value?.toNumber() ?? null, status];
/**
 * Throws on an unknown code, so a misspelt one fails with its name instead of as undefined.
 */
const indicator = ({ indicators }: { indicators: BookIndicator[] }, code: string) => {
  const found = indicators.find((one) => one.code === code);
  if (!found) throw new Error(`Gösterge yok: ${code}`);
  return found.value;
};

test.each(['DERNEK', 'VAKIF', 'APARTMAN', 'ADI_ORTAKLIK', 'KOLLEKTIF'] as const)(
  'a company of type %s owes no provisional tax itself',
  (companyType) => {
    const { provisionalTax } = summaryOf([entry('02-01', 'gelir', { amount: 137_877.6 })], {
      companyType,
      part: partOf('3ay'),
    });
    expect(provisionalTax).toMatchObject({
      applicable: false,
      estimate: { value: null, notCalculable: true },
    });
  },
);

test.each([
  ['APARTMAN', null, 'gelir', 'kesin'],
  ['DERNEK', null, 'gelir', 'kesin'],
  ['DERNEK', null, 'emtia_satis', 'kismi'],
  ['SAHIS', '49.31.06', 'gelir', 'kesin'],
  ['SAHIS', '96.21.01', 'gelir', 'kesin'],
  ['SAHIS', '45.20.06', 'gelir', 'kesin'],
  ['SAHIS', '45.20.02', 'gelir', 'kismi'],
  ['SAHIS', '47.22.01', 'gelir', 'kismi'],
  ['SAHIS', null, 'gelir', 'kismi'],
] as const)(
  'without counted goods the result of a book of type %s with the activity %s and only “%s” is %s',
  (companyType, naceCode, kind, status) => {
    const { profit } = summaryOf([entry('01-05', kind, { amount: 900 })], { companyType, naceCode });
    expect(said(profit)).toEqual([900, status]);
  },
);

test('where goods stand among receipts and costs, what they earned is no exact figure; the profit is', () => {
  const balances = { ...NOTHING_ENTERED, openingStock: D(200), closingStock: D(400) };
  const entries = [entry('01-05', 'gelir', { amount: 1000 }), entry('03-05', 'gider', { amount: 600 })];
  const summary = business(entries, { balances });
  // Receipts of 1000 and closing stock of 400, less opening stock of 200 and costs of 600, leave
  // 600.
  expect(said(summary.profit)).toEqual([600, 'kesin']);
  // The cost of goods is 200 + 0 − 400 = −200. Sales booked as plain income, and a negative cost
  // with no purchases, each mark it as untold.
  expect([summary.costOfGoodsSold.status, summary.grossProfit.status]).toEqual(['kismi', 'kismi']);
});

test('a day’s sales at several VAT rates in one entry have no rate of their own', () => {
  const mixed = (day: string, vatRate: number) =>
    entry(day, 'emtia_satis', { amount: 1000, vatRate, vat: vatRate * 1000 });
  const { vat } = business([mixed('01-05', 0.04), mixed('01-06', 0.2), mixed('01-07', 0.07)]);
  // The VAT at 0.04 and 0.07 falls together under a null rate, 40 + 70 = 110, and comes after the
  // slice with a rate.
  expect(vat.byRate.map((slice) => [slice.rate, slice.vat.value?.toNumber()])).toEqual([
    ['0.20', 200],
    [null, 110],
  ]);
});

test('a business book: the stock adjusts the profit, a fixed asset only gives its VAT', () => {
  const entries = [
    entry('01-05', 'emtia_satis', { amount: 1000, vatRate: 0.2, vat: 200, vatWithheld: 50 }),
    entry('02-05', 'gelir', { amount: 100, vatRate: 0.01, vat: 1 }),
    entry('02-06', 'emtia_satis', { amount: 100, vatRate: 0.1, vat: 10 }),
    entry('03-05', 'emtia_alis', { amount: 600, vat: 120 }),
    entry('03-06', 'gider', { amount: 100, vat: 20 }, { expenseCategory: 'kira' }),
    entry('03-07', 'gider', { amount: 300 }),
    entry('03-08', 'demirbas', { amount: 5000, vat: 500 }),
  ];
  const balances = { ...NOTHING_ENTERED, openingStock: D(200), closingStock: D(400) };
  const summary = business(entries, { balances });
  // Income side: 1100 of sales, 100 of other income and 400 of closing stock, 1600 in all. Expense
  // side: 200 of opening stock, 600 of purchases and 400 of expenses, 1200 in all. The fixed asset
  // of 5000 is on neither side.
  expect(said(summary.profit)).toEqual([400, 'kesin']);
  // 200 + 600 − 400 = 400, and sales of 1100 less that give the gross profit of 700.
  expect(said(summary.costOfGoodsSold)).toEqual([400, 'kesin']);
  expect(said(summary.grossProfit)).toEqual([700, 'kesin']);
  expect(said(summary.fixedAssetPurchases)).toEqual([5000, 'kesin']);
  // VAT on sales is 211, less the 50 withheld by buyers: 161. The VAT paid is 120 + 20 + 500 =
  // 640, fixed asset included, so the net is 161 − 640 = −479.
  expect(said(summary.vat.net)).toEqual([-479, 'kesin']);
  expect(summary.vat.byRate.map(({ rate }) => rate)).toEqual(['0.20', '0.10', '0.01']);
  // The expense of 300 has no category and lands under "diger". The larger slice comes first,
  // whatever the order of the entries.
  expect(summary.expenseBreakdown.map(({ category, share }) => [category, share.value?.toNumber()])).toEqual([
    ['diger', 0.75],
    ['kira', 0.25],
  ]);

  const withoutInventory = business(entries);
  // Without stock it is 1200 − 1000 = 200, and partial, because the goods bought and sold show
  // that there must be stock to count.
  expect(said(withoutInventory.profit)).toEqual([200, 'kismi']);
  expect(indicator(withoutInventory, 'NAKIT').status).toBe('eksik');
  // The last entry is of 8 March, so the first quarter holds all seven.
  expect(business(entries, { part: partOf('3ay') }).entryCount).toBe(7);
  expect(
    buildBookAccountSummary({
      companyType: 'AS',
      bookType: 'bilanco',
      part: partOf('yil'),
      entries,
      balances,
    }),
  ).toBe(null);
});

test('without entries the entered totals count, and what they lack makes the rest partial or missing', () => {
  // A zero is an answer and null is none: expenses of 0 come out exact, while other income gets a
  // note that it wasn't entered.
  const totals = {
    purchases: D(500),
    expenses: D(0),
    sales: D(1000),
    otherIncome: null,
    collectedIncome: null,
    vatCalculated: D(200),
    vatDeductible: D(50),
    withholding: null,
  };
  const summary = business([], {
    balances: { ...NOTHING_ENTERED, totals, cash: D(0), bank: D(5), receivables: D(5), payables: D(20) },
  });
  expect([summary.basedOn, summary.monthly, summary.expenseBreakdown]).toEqual(['ozet', [], []]);
  expect(said(summary.expenseSide.expenses)).toEqual([0, 'kesin']);
  expect(summary.incomeSide.otherIncome.note).toBe('Dönem özetinde diğer hasılat girilmedi.');
  // 200 − 50 = 150, and partial, since the totals have no field for the VAT withheld by buyers,
  // which the next note names as lacking.
  expect(said(summary.vat.payable)).toEqual([150, 'kismi']);
  expect(indicator(summary, 'KDV_YUKU').note).toBe('KDV yükü hesaplanamadı: tevkif edilen KDV eksik.');
  // 0 + 5 + 5 of cash, bank and receivables against payables of 20 gives 0.5. The cash of zero
  // counts as known.
  expect(said(indicator(summary, 'TECIL_LIKIDITE'))).toEqual([0.5, 'kesin']);

  // Balances are null here, so there is nothing to sum up and the profit has no value.
  const nothing = business([]);
  expect(nothing.basedOn).toBe('yok');
  expect(nothing.profit.value).toBe(null);
});

test('a self-employed person earns what was collected; more withheld than that allows is pointed out', () => {
  const entries = [
    entry('01-05', 'gelir', { amount: 8000, withholding: 2000 }),
    entry('02-05', 'gelir', { amount: 500 }, { earnedOn: null }),
    entry('02-06', 'gider', { amount: 3000 }),
  ];
  const summary = freelance(entries, { part: partOf('3ay') });
  // The uncollected 500 stays out of the profit, 8000 − 3000, and is added to the gross income.
  // The net collection is 8000 less the 2000 withheld.
  expect(said(summary.profit)).toEqual([5000, 'kesin']);
  expect(said(summary.grossIncome)).toEqual([8500, 'kesin']);
  expect(said(summary.netCollection)).toEqual([6000, 'kesin']);
  // At a rate of 20 % the 2000 withheld implies fees of 10,000, more than the book holds, and that
  // sets off the warning.
  expect(summary.withholding.impliedBase && said(summary.withholding.impliedBase)).toEqual([
    10_000,
    'tahmini',
  ]);
  expect(summary.warnings).toEqual([summary.withholding.warning]);
  // 15 % of 5.000 less the 2.000 withheld: nothing is left to pay.
  expect(summary.provisionalTax && said(summary.provisionalTax.computed)).toEqual([750, 'tahmini']);
  expect(said(indicator(summary, 'GECICI_VERGI_TAHMINI'))).toEqual([0, 'tahmini']);

  // Without the rate there is no implied base to compare with, so the note names the lacking
  // parameter and no warning is given.
  const unknownRate = freelance(entries, { parameters: [], part: partOf('3ay') });
  expect(unknownRate.withholding.impliedBase?.note).toContain(
    '(STOPAJ_SERBEST_MESLEK_ORANI) 31.03.2025 tarihinde yasal',
  );
  expect(unknownRate.warnings).toEqual([]);
});

test('tax withheld from a fee that was not collected waits for its income', () => {
  const summary = freelance(
    [
      entry('02-05', 'gelir', { amount: 100_000 }),
      entry('02-06', 'gelir', { amount: 100_000, withholding: 20_000 }, { earnedOn: null }),
    ],
    { part: partOf('3ay') },
  );
  // 15 % of the collected 100,000 is 15,000. Taking off the 20,000 withheld from the other fee
  // would leave nothing to pay, so this value shows that it was held back.
  expect(summary.provisionalTax && said(summary.provisionalTax.estimate)).toEqual([15_000, 'tahmini']);
  expect(said(summary.netCollection)).toEqual([100_000, 'kesin']);
  expect(said(summary.withholding.onIncome)).toEqual([0, 'kesin']);
});

/**
 * VAT of 30,000 left over from the December before, which the cases below pass in as known.
 */
const carriedVat = { amount: D(30_000), source: src('kayit', 'aralik', 'Aralık beyannamesi'), flaw: null };

// The expected four are the VAT payable, what is carried forward, the status of that, and the net.
// By months, January pays its 200,000 and March's 150,000 can't reach back to it. The 30,000
// carried in lowers January to 170,000. By quarter, 200,000 − 150,000 − 30,000 leaves 20,000. The
// net stays at 50,000, as it leaves out what was carried in.
test.each([
  ['months', 'isletme', null, [200_000, 150_000, 'kismi', 50_000]],
  ['months after a known one', 'isletme', carriedVat, [170_000, 150_000, 'kesin', 50_000]],
  // He has given up his exemption: January and March are one return.
  ['quarters', 'basit_usul', carriedVat, [20_000, 0, 'kesin', 50_000]],
] as const)('VAT is declared by %s, and what is left over only goes on', (_, bookType, carried, expected) => {
  // March stands before January on purpose: the result must follow the dates and not the order of
  // the list.
  const entries = [
    entry('03-05', 'emtia_alis', { amount: 750_000, vat: 150_000 }),
    entry('01-05', 'emtia_satis', { amount: 1_000_000, vat: 200_000 }),
  ];
  const { vat, profit, warnings } = business(entries, { bookType, carriedVat: carried, part: partOf('3ay') });
  expect([said(vat.payable)[0], ...said(vat.carriedForward), said(vat.net)[0]]).toEqual(expected);
  // The profit is 1,000,000 − 750,000 in each case. Were the simple method still exempt here, the
  // 150,000 of VAT would be part of the cost. Its one warning says that the exemption is given up.
  expect([profit.value?.toNumber(), warnings.length]).toEqual([250_000, bookType === 'basit_usul' ? 1 : 0]);
});

test('a landlord without any VAT is certain to owe none', () => {
  const { vat } = business([entry('01-05', 'gelir', { amount: 28_000 })]);
  // No carried VAT is passed in, yet both are exact, unlike the first case above, where VAT was
  // paid and the carry is partial.
  expect([said(vat.payable), said(vat.carriedForward)]).toEqual([
    [0, 'kesin'],
    [0, 'kesin'],
  ]);
});

test.each([
  ['by the simple method', { bookType: 'basit_usul' }],
  ['in an association', { companyType: 'DERNEK' }],
] as const)('%s the VAT paid is part of the cost and never carried forward', (_, company) => {
  const summary = business(
    [
      entry('01-05', 'emtia_satis', { amount: 100_000 }),
      entry('02-05', 'emtia_alis', { amount: 50_000, vat: 10_000 }),
    ],
    company,
  );
  // 100,000 − (50,000 + 10,000) = 40,000.
  expect(summary.profit.value?.toNumber()).toBe(40_000);
  expect(summary.vat.carriedForward).toMatchObject({ value: null, note: expect.stringContaining('30/a') });
});

test.each([
  [0, 70],
  // It has a business, which is taxed.
  [20, 100],
])(
  'what an association spends on fixtures and fines lowers its surplus, with sales VAT of %d to %d',
  (vat, surplus) => {
    const { profit } = business(
      [
        entry('01-05', 'gelir', { amount: 100, vat }),
        entry('02-05', 'demirbas', { amount: 20, vat: 4 }),
        entry('02-06', 'kkeg', { amount: 6 }),
      ],
      { companyType: 'DERNEK' },
    );
    // Without VAT on sales the fixture costs 20 + 4 and the fine 6, so 70 of 100 is left. With it,
    // the entries keep their kinds, and neither of those two is in the profit.
    expect(profit.value?.toNumber()).toBe(surplus);
  },
);

// True and false mean that the part has a provisional return, owed or not. Undefined means that
// the summary has no provisional tax at all, as for a whole year when the parameter sets three
// periods.
test.each([
  ['a year with four provisional periods', '4', {}, true],
  ['a year with three', '3', {}, undefined],
  ['the simple method, which bears none', '4', { bookType: 'basit_usul' }, false],
  ['a farmer, who owes none', '4', { naceCode: '01.11.12' }, false],
  ['a notary', '4', { companyType: 'SERBEST_MESLEK', name: 'Ada 3. Noterliği' }, false],
] as const)('provisional tax of the whole year: %s', (_, periods, company, applicable) => {
  const parameters = [...RATES, parameter('GECICI_VERGI_DONEM_SAYISI', periods)];
  expect(business([], { parameters, ...company }).provisionalTax?.applicable).toBe(applicable);
});

test('the monthly change compares months with entries; one with expenses only had no income', () => {
  const january = entry('01-05', 'emtia_satis', { amount: 100 });
  const march = entry('03-05', 'emtia_satis', { amount: 150 });
  const change = (entries: BookEngineEntry[]) => indicator(business(entries), 'AYLIK_DEGISIM');
  // February has no entries and is skipped, so March is compared with January: 150 / 100 − 1.
  expect(said(change([january, march]))).toEqual([0.5, 'kesin']);
  // A single expense makes February a known month with zero income, and March then has nothing to
  // be divided by.
  expect(change([january, entry('02-05', 'gider', { amount: 1 }), march]).note).toBe(
    'Önceki ayın hasılatı sıfır olduğu için aylık değişim hesaplanmadı.',
  );
  expect(business([january]).monthly[1]?.income.note).toBe('Bu ayda defter kaydı yok.');
});

test('a figure lists a limited number of entries and counts the others', () => {
  const entries = Array.from({ length: BOOK_FIGURE_SOURCE_LIMIT + 2 }, () =>
    entry('01-05', 'gider', { amount: 1 }),
  );
  // The value covers each entry, while the list stops at the limit and adds one last source that
  // tells how many were left out.
  const { sources, value } = business(entries).expenseSide.expenses;
  expect(value?.toNumber()).toBe(entries.length);
  expect(sources).toHaveLength(BOOK_FIGURE_SOURCE_LIMIT + 1);
  expect(sources.at(-1)?.label).toBe('Listede gösterilmeyen 2 kayıt daha toplama dahildir.');
});

test('a year from July has a fourth provisional return when it began after the law brought that back', () => {
  const returnsOf = (startDate: string, endDate: string) =>
    bookParts(fiscalYears([{ startDate, endDate }]), { startDate, endDate }).filter((part) =>
      isProvisionalPart(part, DEFAULT_LEGAL_PARAMETERS),
    ).length;
  // The two years differ just in when they begin, so the count must depend on the start of the
  // fiscal year and not on the end date of the part alone.
  expect([returnsOf('2024-07-01', '2025-06-30'), returnsOf('2025-07-01', '2026-06-30')]).toEqual([3, 4]);
});
