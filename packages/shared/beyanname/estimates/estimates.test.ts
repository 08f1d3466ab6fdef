/*
 * Checks the estimates of VAT, provisional tax, withheld tax and Ba-Bs against tiny trial balances
 * that are written out by hand. Small helpers build the lines, periods and parameters, and `told`
 * turns an estimate into short text of amounts with their status, or into the reason why there is
 * none. Most tests are tables whose amounts are small enough to be reckoned in one's head. A
 * status counts as much as its amount: "tahmini" and "kismi" tell a full estimate from a partial
 * one.
 */
import { expect, test } from 'vitest';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { D, Decimal } from '../../money/decimal.ts';
import type { ParameterVersion } from '../../parametre/versions.ts';
import { fiscalYears } from '../../sirket/periods/fiscal-year.ts';
import { turetBaBs } from './ba-bs.ts';
import { type Estimate, turetEtiketi } from './estimate.ts';
import { NO_RELIEFS, turetGecici } from './provisional-tax.ts';
import { turetKdv } from './vat.ts';
import { acilissizKdv, ayinDevraldigiKdv, enAzDevredenKdv, oncekiDevredenKdv } from './vat-netting.ts';
import { acilissizSatirlar, turetMuhtasar, withoutPaidBefore } from './withholding.ts';

/**
 * The balances follow from the turnovers: 27 in debit and 7 in credit leave a debit balance of 20.
 * A case whose turnovers leave out the opening has to override the balances afterwards, for the
 * gap between the two is what tells of the opening.
 */
const line = (accountCode: string, debit: number, credit: number, accountName = ''): ParsedMizanLine => ({
  rowNo: 1,
  accountCode,
  accountName,
  debitTotal: D(debit),
  creditTotal: D(credit),
  debitBalance: Decimal.max(debit - credit, 0),
  creditBalance: Decimal.max(credit - debit, 0),
});
/**
 * Takes month and day; the year is 2025 throughout, also where a case adds the end of a fiscal
 * year in 2026.
 */
const period = (start: string, end: string) => ({ startDate: `2025-${start}`, endDate: `2025-${end}` });
const Q1 = period('01-01', '03-31');
/**
 * Valid from 2020 on, so that it holds in all periods of these tests, those of Ba-Bs in 2024
 * included.
 */
const parameter = (code: string, value: string): ParameterVersion => ({
  code,
  value,
  validFrom: '2020-01-01',
  basis: '',
  status: 'ONAYLI',
});

/** Each amount with its status, or why there is none. */
const told = (estimate: Estimate | undefined, ...keys: string[]) =>
  estimate?.durum === 'tamam'
    ? keys
        .map(
          (key) => `${estimate.tutarlar[`${key}Minor`]?.value} ${estimate.tutarlar[`${key}Minor`]?.status}`,
        )
        .join(', ')
    : `${estimate?.durum}: ${estimate?.neden}`;

// February to April are three whole months but no calendar quarter, and a span that ends on 30
// March has no whole last month. Both fall back on the year.
test.each([
  [period('04-01', '06-30'), '2025-Q2'],
  [period('02-01', '02-28'), '2025-02'],
  [period('02-01', '04-30'), '2025'],
  [period('01-01', '03-30'), '2025'],
])('%j is labelled %s', (span, label) => expect(turetEtiketi(span).label).toBe(label));

test.each([
  [
    'parents don’t count',
    [line('191', 150, 0), line('191.01', 110, 0), line('191.02', 40, 0), line('391', 0, 100)],
    '0 kismi, 70 kismi',
  ],
  [
    'monthly closings that carried nothing',
    [line('191', 30, 30), line('391', 100, 100)],
    '50 tahmini, 0 tahmini',
  ],
  [
    'a month that carried something',
    [line('190', 45, 0), line('191', 30, 30), line('391', 100, 100)],
    '50 kismi, 0 kismi',
  ],
  ['purchases alone', [line('191', 30, 0)], '0 kismi, 50 kismi'],
  ['sales alone', [line('391', 0, 30)], '10 kismi, 0 kismi'],
  [
    'no VAT at all',
    [line('100', 30, 0)],
    'eksik: mizanda 391 Hesaplanan KDV ve 191 İndirilecek KDV hesapları yok.',
  ],
])('VAT of a quarter: %s', (_, lines, expected) => {
  // A debit of 27 less a credit of 7 leaves the 20 from which each case starts.
  const opening = oncekiDevredenKdv([line('190', 27, 7)], '2024 sonu');
  expect(told(turetKdv(lines, Q1, opening), 'odenecek', 'devreden')).toBe(expected);
});

// In each row 100 was really sold, as the VAT of 20 confirms. Moving 40 between sub-accounts
// credits 140 in all, of which the 40 debited have to go again; a closing entry debits everything
// and must not bring the base to nothing. The 9 on a second account are grants, premiums borne by
// the state or transit trade, which are recognised by the account's name and stay out of the base.
test.each([
  ['moved to another sub-account', [line('600.01', 40, 100), line('600.02', 0, 40)]],
  ['closed', [line('600', 100, 100), line('690', 0, 100)]],
  ['closed straight to the result', [line('600', 100, 100), line('590', 0, 30)]],
  ['booked beside premiums that the state bears', [line('600', 0, 100), line('602', 0, 9, 'SGK Teşviki')]],
  [
    'booked beside goods that never came to Turkey',
    [line('601.01', 0, 100), line('601.02', 0, 9, 'Transit Ticaret Satışları')],
  ],
  ['booked beside grants', [line('600', 0, 100), line('602', 0, 9, 'Fuar desteği')]],
  [
    'booked beside those of an institution under its full name',
    [line('600', 0, 100), line('602', 0, 9, 'Küçük ve Orta Ölçekli İşletmeleri Geliştirme İd.')],
  ],
  ['booked beside a ministry’s', [line('600', 0, 100), line('602', 0, 9, 'Ticaret Bakanlığı Destekleri')]],
])('sales that were %s count once', (_, sales) =>
  expect(told(turetKdv([line('391', 0, 20), ...sales], Q1, null), 'matrah')).toBe('100 tahmini'),
);

test.each([
  // Invoices of 400 of which 100 were cancelled and 50 moved to another sub-account.
  [
    'not netted yet',
    [line('391.01', 150, 400), line('391.02', 0, 50), line('191', 90, 20)],
    '300 tahmini, 230 tahmini',
    false,
  ],
  ['netted', [line('391', 400, 400), line('191', 90, 90)], '400 tahmini, 310 tahmini', true],
  ['plain', [line('391', 0, 400), line('191', 90, 0)], '400 tahmini, 310 tahmini', false],
])(
  'a trial balance tells new VAT from what was taken back where it can: %s',
  (_, lines, expected, isOpen) => {
    // The open month has 450 in credit on 391 less 150 in debit, which is 300, and 90 − 20 = 70 on
    // 191, so 230 is payable. Once netted, the debits of 400 and 90 are the closing entry and take
    // nothing away: 400 − 90 = 310.
    const estimate = turetKdv(lines, period('02-01', '02-28'), null);
    expect(told(estimate, 'hesaplanan', 'odenecek')).toBe(expected);
    // The warning that debits may be mere transfers between sub-accounts belongs to the open month
    // that has such debits. It is looked for in the whole serialized estimate, wherever it stands.
    expect(JSON.stringify(estimate).includes('alt hesaplar arası aktarımdan ayırmaz')).toBe(isOpen);
  },
);

// VAT on the returned 50 is 10. Booked on 391 it leaves 190, which is 20 % of 950. Booked on 191
// it is deducted instead, so 391 keeps its 200 and the base has to stay at 1000 to match. Either
// way 100 remains to be paid.
test.each([
  ['on 391', [line('391', 10, 200), line('191', 90, 0)], '950 tahmini, 190 tahmini, 90 tahmini'],
  ['on 191', [line('391', 0, 200), line('191', 100, 0)], '1000 tahmini, 200 tahmini, 100 tahmini'],
])('returned sales lower the base as they lower the VAT: %s', (_, vat, expected) => {
  const sales = [line('600', 0, 1000), line('610', 50, 0)];
  const estimate = turetKdv([...sales, ...vat], period('02-01', '02-28'), null);
  expect(told(estimate, 'matrah', 'hesaplanan', 'indirilecek')).toBe(expected);
});

// The month's own VAT is 100 and 30.
test.each([
  ['left on 391', [line('391', 0, 4)], [line('391', 0, 104), line('191', 30, 0)], '100 tahmini, 70 tahmini'],
  [
    'not netted yet',
    [line('391', 0, 50), line('191', 60, 0)],
    [line('391', 0, 150), line('191', 90, 0)],
    '100 tahmini, 60 tahmini',
  ],
  [
    'not netted yet, under other codes',
    [line('391', 0, 50), line('191.01', 60, 0)],
    [line('391', 0, 150), line('191.18', 90, 0)],
    '150 tahmini, 60 tahmini',
  ],
  [
    'not netted yet, as the sales show',
    [line('600', 0, 3000), line('391', 540, 600), line('191', 20, 0)],
    [line('600', 0, 500), line('391', 0, 160), line('191', 50, 0)],
    '100 tahmini, 70 tahmini',
  ],
  [
    'netted after its trial balance was printed',
    [line('600', 0, 3000), line('391', 540, 600), line('191', 20, 0)],
    [line('600', 0, 500), line('391', 0, 100), line('191', 30, 0)],
    '100 tahmini, 70 tahmini',
  ],
  [
    'netted since, as so few purchases show',
    [line('391', 0, 60), line('191', 40, 0)],
    [line('391', 0, 100), line('191', 30, 0)],
    '100 tahmini, 70 tahmini',
  ],
  [
    'not paid yet, beside what buyers withheld',
    [line('360.02', 0, 70, 'Ödenecek KDV')],
    [
      line('391', 180, 180),
      line('136.02', 80, 80, 'Tevkif edilen KDV'),
      line('191', 30, 30),
      line('360.02', 0, 140, 'Ödenecek KDV'),
      line('500', 0, 900),
    ],
    '100 tahmini, 70 tahmini',
  ],
])('VAT of the year before is none of January’s: %s', (_, before, lines, expected) => {
  // Where the codes match, last year's totals come off: 150 − 50 = 100 reckoned and 90 − 60 = 30
  // deducted, and the 10 that were carried over leave 60 to pay. Under other codes nothing can be
  // taken off, so 150 − 90 = 60. Sales of 500 ask for 100 of VAT, which shows whether the 60 left
  // on 391 are still in January's 160 or were netted before its 100. Purchases of 30 can't contain
  // an earlier 40, so these weren't carried on in 191 either.
  const january = period('01-01', '01-31');
  const own = acilissizKdv(lines, before);
  // Opening and lines belong together. Where no lines without last year's amounts come back, the
  // lines are used as printed and no opening is passed, since what was carried over may still be
  // in them and would count twice.
  const estimate = turetKdv(own ?? lines, january, own && oncekiDevredenKdv(before, '2024 sonu'));
  expect(told(estimate, 'hesaplanan', 'odenecek')).toBe(expected);
});

// The months are handed over out of order on purpose. January owes 200 − 50 = 150, and February
// has an excess of 150 − 110 = 40 to carry on. The sums of both months alone would give 110 to pay
// and nothing to carry, which is neither month's result.
test('VAT is netted month by month when the months are known, and says what it doesn’t know', () => {
  const months = [
    { donem: period('02-01', '02-28'), lines: [line('191', 150, 0), line('391', 0, 110)] },
    { donem: period('01-01', '01-31'), lines: [line('191', 50, 0), line('391', 0, 200)] },
  ];
  const lines = [line('190', 0, 5), line('191', 200, 0), line('391', 0, 310)];
  const estimate = turetKdv(lines, period('01-01', '02-28'), null, months);
  expect(told(estimate, 'odenecek', 'devreden', 'matrah')).toBe('150 tahmini, 40 tahmini, null eksik');
  // Two notes have to appear, in this order: that the VAT carried in is unknown, and that
  // something may have been deducted twice.
  expect(JSON.stringify(estimate)).toMatch(/devreden KDV bilinmiyor.*iki kez düşülmüş/);
  // January and February don't make up the quarter, so the estimate falls back on the totals: 310
  // − 200 = 110, and merely as a partial one.
  expect(told(turetKdv(lines, Q1, null, months), 'odenecek')).toBe('110 kismi');
});

// 100 was carried into the month.
test.each([
  ['not netted yet', [line('190', 100, 0), line('191', 30, 0), line('391', 0, 150)], '20 tahmini, 0 tahmini'],
  ['netted', [line('190', 100, 100), line('191', 30, 30), line('391', 150, 150)], '20 tahmini, 0 tahmini'],
  [
    'netted, with some to carry on',
    [line('190', 160, 100), line('191', 90, 90), line('391', 130, 130)],
    '0 tahmini, 60 tahmini',
  ],
  [
    'netted by way of 191',
    [line('190', 100, 100), line('191', 130, 130), line('391', 150, 150), line('360.01', 0, 20)],
    '20 tahmini, 0 tahmini',
  ],
])('the first month that is known tells by itself what was carried into it: %s', (_, lines, expected) => {
  // The opening comes from the very lines that are estimated. In the first two rows 150 − 30 − 100
  // = 20 is payable, whether the accounts were closed or not. In the third 100 + 90 − 130 = 60
  // goes on, and 190 has a debit of 160 as it holds both the 100 and the 60. In the last the 100
  // went through 191, whose 130 are therefore 30 of the month and 100 of the opening; counting
  // them as purchases would deduct the 100 twice.
  const january = period('01-01', '01-31');
  const estimate = turetKdv(lines, january, ayinDevraldigiKdv(lines, january));
  expect(told(estimate, 'odenecek', 'devreden')).toBe(expected);
});

test('the first month of an exporter tells what was carried into it also where he has asked some back', () => {
  const january = period('01-01', '01-31');
  // The month's own turnovers: of the 100 carried into it and its excess of 40, 80 were asked back.
  const carried = { ...line('190', 0, 40), debitBalance: D(60), creditBalance: D(0) };
  // The account handed in is the sole difference between the two cases; purchases of 90 and sales
  // of 50 leave the same excess of 40 in both.
  const estimateOf = (held: ParsedMizanLine) => {
    const lines = [held, line('191', 90, 90), line('391', 50, 50)];
    return turetKdv(lines, january, ayinDevraldigiKdv(lines, january));
  };
  // Turnovers of 0 and 40 would leave 40 in credit, yet the balance is 60 in debit, so 100 was
  // there before. That makes 90 + 100 = 190 deductible, and 100 + 40 − 80 = 60 goes on.
  expect(told(estimateOf(carried), 'indirilecek', 'devreden')).toBe('190 tahmini, 60 tahmini');
  // Turnovers that hold the opening don't tell it apart.
  const unknown = estimateOf(line('190', 100, 70));
  // Here the balance of 30 is just what the turnovers give, and nothing shows an opening. The
  // deductible VAT stays at the month's 90, the 30 on 190 are carried on, and a note has to admit
  // that the amount carried in is unknown.
  expect(told(unknown, 'indirilecek', 'devreden')).toBe('90 tahmini, 30 tahmini');
  expect(JSON.stringify(unknown)).toContain('devreden KDV bilinmiyor');
});

// 100 may have been carried into the quarter, whose own VAT is 240.
test.each([
  ['netted', [line('190', 100, 100), line('191', 60, 60), line('391', 300, 300)]],
  ['not netted yet', [line('190', 100, 0), line('191', 60, 0), line('391', 0, 300)]],
  // Another 70 was carried on within the quarter.
  [
    'netted, with an account of what is payable',
    [
      line('190', 170, 170),
      line('191', 60, 60),
      line('391', 300, 300),
      line('360.04', 0, 140, 'Ödenecek KDV'),
    ],
  ],
])('the least that a first quarter has to pay leaves room for what was carried into it: %s', (_, lines) =>
  expect(told(turetKdv(lines, Q1, null), 'odenecek', 'devreden')).toBe('140 kismi, 0 kismi'),
);

/**
 * Without anything deferred 500 − 300 = 200 is payable, the amount from which the export cases
 * depart.
 */
const MONTH_VAT = [line('191', 300, 0), line('391', 0, 500)];
// If the deferred 120 were also reckoned on 391, they come off the 200 and 80 remains; 250 exceed
// the 200, and the result stops at nothing. In an open month that is a partial estimate, as the
// books don't tell where the VAT was reckoned. A netted month tells it by its account of what is
// payable, 80 or 200, and is a full one. VAT that stands on 392 alone counts as reckoned: 300 −
// 100 − 50 = 150 goes on. The end of an earlier deferral, with both accounts reversed, leaves the
// 200 alone.
test.each([
  ['reckoned on 391', [...MONTH_VAT, line('192', 120, 0)], '80 kismi, 0 kismi'],
  ['more than is payable', [...MONTH_VAT, line('192', 250, 0), line('392', 0, 250)], '0 kismi, 0 kismi'],
  [
    'and what is payable is told by a netted month: reckoned on 391',
    [
      line('191', 300, 300),
      line('391', 500, 500),
      line('192', 120, 0),
      line('360.04', 0, 80, 'Ödenecek KDV'),
    ],
    '80 tahmini, 0 tahmini',
  ],
  [
    'and what is payable is told by a netted month: reckoned on 392 alone',
    [
      line('191', 300, 300),
      line('391', 500, 500),
      line('192', 120, 0),
      line('392', 0, 120),
      line('360.04', 0, 200, 'Ödenecek KDV'),
    ],
    '200 tahmini, 0 tahmini',
  ],
  [
    'reckoned on 392 alone',
    [line('191', 300, 0), line('391', 0, 100), line('392', 0, 50)],
    '0 kismi, 150 kismi',
  ],
  [
    'ended, of an earlier month',
    [...MONTH_VAT, line('192', 0, 90), line('392', 90, 0)],
    '200 tahmini, 0 tahmini',
  ],
])('deferred VAT of deliveries for export isn’t to be paid: %s', (_, lines, expected) =>
  expect(told(turetKdv(lines, period('01-01', '01-31'), null), 'odenecek', 'devreden')).toBe(expected),
);

// The 50 on 392 may be missing from 391, so the estimate has to name the account and the amount
// for a reader to check.
test('the calculated VAT names what may be reckoned on 392 alone', () => {
  const lines = [line('191', 300, 0), line('391', 0, 100), line('392', 0, 50)];
  const estimate = turetKdv(lines, period('01-01', '01-31'), null);
  expect(JSON.stringify(estimate)).toContain('392 hesabında 50,00');
});

test.each(['192.01', '136.01'])(
  'VAT on %s that a buyer withholds is none of the seller’s, nor deferred',
  (code) => {
    // The name decides, not the code: 192 otherwise holds deferred VAT, but here it is what the
    // buyer withheld. Of 200 the seller keeps 20, and less his own 5 he pays 15.
    const lines = [line('191', 5, 0), line('391', 0, 200), line(code, 180, 0, 'Tevkif edilen KDV')];
    const estimate = turetKdv(lines, period('01-01', '01-31'), null);
    expect(told(estimate, 'hesaplanan', 'odenecek')).toBe('20 tahmini, 15 tahmini');
  },
);

test.each([
  ['paid', [line('191', 30, 30), line('360.01', 40, 150, 'Ödenecek KDV')], '110 tahmini, 0 tahmini'],
  ['carried on', [line('191', 200, 200), line('190', 60, 0)], '0 tahmini, 60 tahmini'],
])(
  'VAT that a netted month took back with a sale of 50 is neither owed nor deducted from what is %s',
  (_, own, expected) => {
    // Sales of 750 bear 150, and the 50 that came back bear 10, so 700 and 140 are expected in
    // both rows. The paid month owes 140 − 30 = 110, which is also what 360.01 gained, 150 − 40.
    // The other has 200 − 140 = 60 left, as 190 shows. Taking the closed 391 at its full 150 would
    // be 10 too much.
    const sold = [line('391', 150, 150), line('600', 0, 750), line('610', 50, 0), line('500', 0, 900)];
    const opening = oncekiDevredenKdv([line('190', 0, 0)], 'önceki ay');
    const estimate = turetKdv([...sold, ...own], period('03-01', '03-31'), opening);
    expect(told(estimate, 'odenecek', 'devreden')).toBe(expected);
    expect(told(estimate, 'matrah', 'hesaplanan')).toBe('700 tahmini, 140 tahmini');
  },
);

// Of 200, buyers withheld 80; 30 are deducted, and 40 were carried into the month.
test.each([
  ['on both sides of 391', [line('391.01', 200, 200), line('391.02', 80, 80, 'Tevkif edilen KDV')], 120],
  ['on a receivable', [line('391', 200, 200), line('136.02', 80, 80, 'Tevkif edilen KDV')], 120],
  ['on both sides of one account without a name', [line('391', 200, 200), line('600', 0, 1000)], 120],
  [
    'on one account without a name, or taken back with some sales',
    [line('391', 200, 200), line('600', 0, 1000), line('610', 300, 0)],
    200,
  ],
  [
    'on both sides of 391, beside 10 of a sale that came back',
    [line('391.01', 210, 210), line('391.02', 80, 80, 'Tevkif edilen KDV')],
    130,
  ],
])(
  'VAT that buyers withheld is none of the seller’s once the month is netted: booked %s',
  (_, booked, own) => {
    // Deductions of 30 and 40 together with 50 payable need 120 of reckoned VAT, which is 200 less
    // the 80 withheld. That is how the account without a name is solved, too. Where 300 of sales
    // were returned, these could explain the gap as well, so the 200 stay. In the row with 210,
    // the 10 that came back aren't told apart and 130 is expected.
    const netted = [line('191', 30, 30), line('190', 0, 40), ...booked];
    // Two ways to print the same debt: 50 by itself, or 120 in credit of which 70 belong to the
    // month before.
    const payable = [
      [line('360.02', 0, 50, 'Ödenecek KDV')],
      // The totals begin with last month's 70, which were paid.
      [line('360.02', 70, 120, 'Ödenecek KDV'), line('500', 0, 900)],
    ];
    // Each booking is tried with both payables, once with the 40 known as carried in and once with
    // nothing known. The reckoned VAT has to be the same in all four, as the month's own accounts
    // suffice to tell it.
    for (const opening of [oncekiDevredenKdv([line('190', 40, 0)], 'önceki ay'), null])
      for (const lines of payable.map((owed) => [...netted, ...owed]))
        expect(told(turetKdv(lines, period('02-01', '02-28'), opening), 'hesaplanan')).toBe(`${own} tahmini`);
  },
);

// Nothing is payable here, so the 90 taken from 190 have to do the telling: 30 + 90 = 120, again
// 200 less 80. A known opening of 100 covers the 90, and an unknown one mustn't change the result.
test.each([
  ['on both sides of 391', [line('391.01', 200, 200), line('391.02', 80, 80, 'Tevkif edilen KDV')]],
  ['on a receivable', [line('391', 200, 200), line('136.02', 80, 80, 'Tevkif edilen KDV')]],
])('it is none of his either in a month that owes nothing, as 190 covers it: booked %s', (_, booked) => {
  const lines = [line('191', 30, 30), line('190', 0, 90), ...booked];
  for (const opening of [oncekiDevredenKdv([line('190', 100, 0)], 'önceki ay'), null])
    expect(told(turetKdv(lines, period('02-01', '02-28'), opening), 'hesaplanan')).toBe('120 tahmini');
});

test('what closed last month’s withheld VAT on 391 within a month that is still open is no sale’s', () => {
  // Expected are the 100 sold less the 40 withheld in this month. The 39 in credit clear what was
  // withheld last month; were they taken for a sale's VAT, the result would be too high.
  const booked = [line('391.01', 98, 100), line('391.02', 40, 39, 'Tevkif edilen KDV')];
  const estimate = turetKdv([line('191', 30, 30), ...booked], period('02-01', '02-28'), null);
  expect(told(estimate, 'hesaplanan')).toBe('60 tahmini');
  // What he reckons himself of such sales.
  const own = [line('391.01', 0, 100), line('391.02', 0, 20, 'Tevkifatlı satışlar KDV')];
  // The name speaks of sales subject to withholding, on which this is the seller's own share. It
  // is added, 100 + 20, where an account of withheld VAT would be taken off.
  expect(told(turetKdv(own, period('02-01', '02-28'), null), 'hesaplanan')).toBe('120 tahmini');
});

test.each([
  ['taken out whole and its rest put back', line('190', 100, 60)],
  ['used in part', line('190', 60, 20)],
])('VAT that buyers withheld is found in a first month whose carried VAT was %s', (_, carried) => {
  // Of the 200, 80 were withheld and 120 are his own. Purchases cover 100, so 20 came out of the
  // 60 carried in and 40 remain. Both rows end with that balance: 100 − 60 where everything was
  // taken out and 40 put back, and 60 − 20 where just the 20 were used.
  const lines = [
    carried,
    line('191', 100, 100),
    line('391', 200, 200),
    line('136.02', 80, 80, 'Tevkif edilen KDV'),
    line('500', 0, 900),
  ];
  const february = period('02-01', '02-28');
  const estimate = turetKdv(lines, february, ayinDevraldigiKdv(lines, february));
  expect(told(estimate, 'hesaplanan', 'devreden')).toBe('120 tahmini, 40 tahmini');
});

// Of an excess of 80, 50 was asked back; 100 was carried into the month.
test.each([
  ['is what 190 holds at the end', [line('190', 180, 50), line('500', 0, 900)]],
  ['is told by a month’s own movements, too', [line('190', 80, 50)]],
])('what an exporter carries over %s', (_, more) => {
  // Purchases of 100 less 20 reckoned give the excess of 80, and 100 + 80 − 50 = 130 goes on. With
  // the opening in its turnovers 190 shows it directly, 180 − 50. With the month's movements alone
  // it shows 30, to which the 100 must be added.
  const lines = [line('136', 50, 0), line('191', 100, 100), line('391', 20, 20), ...more];
  const opening = oncekiDevredenKdv([line('190', 100, 0)], '2024 sonu');
  const estimate = turetKdv(lines, period('01-01', '01-31'), opening);
  expect(told(estimate, 'odenecek', 'devreden')).toBe('0 tahmini, 130 tahmini');
});

/**
 * The corporate rate of 25 % for the tests below, which add further parameters where a case needs
 * them.
 */
const RATE = [parameter('KV_ORANI', '0.25')];
const FOUR_PERIODS = [...RATE, parameter('GECICI_VERGI_DONEM_SAYISI', '4')];
// Profit is 1000 less the costs, so 600 bear 150 at 25 %, or 120 where provisional tax has a rate
// of its own. A loss owes nothing, even with no rate at hand. Half a year can be reckoned, but
// what is still payable depends on the first quarter's tax, which isn't known here. Twelve months
// have a provisional tax if the parameters ask for four periods. A span has to end with a quarter
// of the fiscal year, and one that begins in July needs the year's end to be given.
test.each([
  [Q1, 400, RATE, '600 tahmini, 150 tahmini, 150 tahmini'],
  [Q1, 400, [...RATE, parameter('KV_ORANI_GECICI_VERGI', '0.2')], '600 tahmini, 120 tahmini, 120 tahmini'],
  [Q1, 1300, [], '-300 tahmini, 0 tahmini, 0 tahmini'],
  [Q1, 400, [], '600 tahmini, null eksik, null eksik'],
  [period('01-01', '06-30'), 400, RATE, '600 tahmini, 150 tahmini, null eksik'],
  [period('01-01', '12-31'), 400, RATE, expect.stringContaining('uygulanmaz: 12 aylık')],
  [period('01-01', '12-31'), 400, FOUR_PERIODS, '600 tahmini, 150 tahmini, null eksik'],
  [period('01-01', '04-30'), 400, RATE, expect.stringContaining('çeyrek sonları')],
  // The first return of a company that was founded in May, and the first quarter of a year from July.
  [period('05-12', '06-30'), 400, RATE, '600 tahmini, 150 tahmini, 150 tahmini'],
  [
    { ...period('07-01', '09-30'), fiscalYearEnd: '2026-06-30' },
    400,
    RATE,
    '600 tahmini, 150 tahmini, 150 tahmini',
  ],
  [period('07-01', '09-30'), 400, RATE, expect.stringContaining('Mali yılın son günü')],
])('provisional tax of %j with costs of %d', (span, costs, parameters, expected) => {
  // The 77 on 691 is provision for the tax itself and must not lower the profit; otherwise 600
  // would become 523.
  const lines = [line('600', 0, 1000), line('621', costs, 0), line('691', 77, 0)];
  expect(
    told(turetGecici(lines, span, fiscalYears([span]), parameters), 'ticariKar', 'hesaplanan', 'odenecek'),
  ).toEqual(expected);
});

test('a person’s provisional tax has a rate of its own, and so has a bank’s', () => {
  // The general rate of 25 % stays in the set, so that a person or a bank would visibly get 250 if
  // the own rate of 15 % or 30 % were missed.
  const rates = [...RATE, parameter('GV_GECICI_VERGI_ORANI', '0.15'), parameter('KV_ORANI_FINANS', '0.30')];
  const sales = [line('600', 0, 1000)];
  const estimate = turetGecici(sales, Q1, fiscalYears([]), rates, 'kisi');
  expect(told(estimate, 'odenecek')).toBe('150 tahmini');
  // Only a corporation's may be lower by its exports or its own production.
  const reduced = expect.arrayContaining([expect.stringContaining('KVK md. 32')]);
  // The hint at lower corporate rates is checked both ways: absent for a person, present for a
  // corporation with the same sales.
  expect(estimate).not.toMatchObject({ notlar: reduced });
  expect(turetGecici(sales, Q1, fiscalYears([]), rates)).toMatchObject({ notlar: reduced });
  expect(told(turetGecici(sales, Q1, fiscalYears([]), rates, 'finans'), 'odenecek')).toBe('300 tahmini');
  // Where production has a rate of its own, as from 2027 on, it halves the tax.
  const withProduction = [...rates, parameter('KV_URETIM_ORANI', '0.125')];
  expect(turetGecici(sales, Q1, fiscalYears([]), withProduction)).toMatchObject({
    notlar: expect.arrayContaining([expect.stringContaining('125,00 ₺')]),
  });
  // Returns the note on the payable amount, where the lower tax is offered when the stocks speak
  // for own production.
  const payable = (...lines: ParsedMizanLine[]) => {
    const produced = turetGecici([...sales, ...lines], Q1, fiscalYears([]), withProduction);
    return produced.durum === 'tamam' ? produced.tutarlar.odenecekMinor?.note : null;
  };
  // Finished goods on 152 show that the company produces, so 12.5 % of 1000 is offered;
  // merchandise on 153 shows mere trade.
  expect(payable(line('152', 80, 0))).toContain('ödenecek vergi 125,00 ₺ (%12,5');
  expect(payable(line('153', 80, 0))).not.toContain('%12,5');
});

test.each([
  [0, 400, 0, true, '600 tahmini, 150 tahmini'],
  [0, 900, 0, true, '100 tahmini, 100 tahmini'],
  [300, 700, 0, true, '0 tahmini, 70 tahmini'],
  [300, 700, 0, false, '0 tahmini, 0 tahmini'],
  [100, 0, 800, true, '100 tahmini, 25 tahmini'],
  [0, 500, 500, true, '0 tahmini, 50 tahmini'],
])(
  'of 1000 that bear %i less of both taxes, %i less of the ordinary one and past losses of %i the estimate is for the higher',
  (ofMinimumToo, ofOrdinaryTax, pastLosses, owesMinimum, expected) => {
    // The ordinary tax is 25 % of what all reliefs leave, the minimum one 10 % of what is left
    // without those that lower the ordinary tax alone. With 900 of these, 25 stands against 100
    // and the 100 is due. With 300 of both and 700 more, nothing stands against 70, unless no
    // minimum tax is owed. Past losses lower both: 1000 − 500 gives a minimum of 50 while the
    // ordinary base is gone.
    const rates = [...RATE, parameter('AKV_ORANI', '0.10')];
    const reliefs = {
      ...NO_RELIEFS,
      ofMinimumToo: D(ofMinimumToo),
      ofOrdinaryTax: D(ofOrdinaryTax),
      pastLosses: D(pastLosses),
    };
    // Between the rows just the reliefs and the last argument change, which says whether the
    // minimum tax is owed at all.
    const estimate = turetGecici(
      [line('600', 0, 1000)],
      Q1,
      fiscalYears([]),
      rates,
      'kurum',
      null,
      false,
      null,
      reliefs,
      null,
      owesMinimum,
    );
    expect(told(estimate, 'matrah', 'hesaplanan')).toBe(expected);
  },
);

test.each([
  [150, 0, '100 tahmini'],
  [200, 0, '100 tahmini'],
  [200, 200, '50 tahmini'],
])(
  'of 250 a certificate spares %i, by which the minimum tax falls by %i',
  (spared, ofMinimumToo, expected) => {
    // Ordinary tax on 1000 is 250 and the minimum is 100. Sparing 150 leaves 100, and sparing 200
    // would leave 50, so the minimum lifts it to 100 again. Where the certificate lowers the
    // minimum by the same 200, the 50 stands.
    const rates = [...RATE, parameter('AKV_ORANI', '0.10')];
    const reliefs = { ...NO_RELIEFS, sparedTax: D(spared), sparedOfMinimumToo: D(ofMinimumToo) };
    const sold = [line('600', 0, 1000)];
    const estimate = turetGecici(sold, Q1, fiscalYears([]), rates, 'kurum', null, false, null, reliefs);
    expect(told(estimate, 'hesaplanan')).toBe(expected);
  },
);

test('a corporation owes no tax on the dividends of another one, unless that is abroad', () => {
  const lines = [line('600', 0, 1000), line('640.01', 0, 300), line('641.01', 0, 500)];
  // Reads `lines` anew on each call, so the accounts pushed further down count from then on. The
  // order of the expectations matters.
  const estimate = (mukellef?: 'kisi') =>
    told(
      turetGecici(
        lines,
        Q1,
        fiscalYears([]),
        [...RATE, parameter('GV_GECICI_VERGI_ORANI', '0.15')],
        mukellef,
      ),
      'ticariKar',
      'matrah',
      'odenecek',
    );
  // The profit of 1800 holds 800 of dividends. A corporation leaves them out and pays 25 % of
  // 1000; a person is taxed on everything, 15 % of 1800.
  expect(estimate()).toBe('1800 tahmini, 1000 tahmini, 250 tahmini');
  expect(estimate('kisi')).toBe('1800 tahmini, 1800 tahmini, 270 tahmini');
  // The legal form in the name tells where the payer sits. The 200 of a GmbH are taxed and raise
  // the base to 1200, while the 100 of an A.Ş. stay exempt although its name begins with "AG".
  lines.push(line('641.02', 0, 200, 'Ege Handels GmbH'), line('641.03', 0, 100, 'AG Enerji San. A.Ş.'));
  expect(estimate()).toBe('2100 tahmini, 1200 tahmini, 300 tahmini');
});

test.each([
  ['invoiced at one rate', 21, 0, '210 tahmini'],
  ['beside others that were invoiced ahead, with rounded VAT', 121.1, 1000, '1210 tahmini'],
  ['as much as all sales ask for', 127, 0, '1270 tahmini'],
  ['at several rates', 24, 0, 'null eksik'],
])(
  'fees that were taxed when they were invoiced are no sales of the month in which they are earned: %s',
  (_name, vat, ahead, base) => {
    // Of the 1270 in sales, 1060 came from 380 and were taxed earlier, which leaves 210 with 21 of
    // VAT. Another 1000 invoiced ahead makes 1210, whose 121 may be off by a little rounding. VAT
    // of 127 fits all 1270, so nothing had been taxed before. With 24 no single rate fits either
    // base, and none is given rather than a wrong one.
    const lines = [line('380', 1060, ahead), line('391', 0, vat), line('600', 0, 1270), line('191', 10, 0)];
    expect(told(turetKdv(lines, period('01-01', '01-31'), null), 'matrah')).toBe(base);
  },
);

test('the sale of finished works isn’t the base of a month’s VAT, which its progress payments bring', () => {
  // The VAT of 20 belongs to the payment of 100 and not to the 900 of finished works, which were
  // paid for over time. The base is therefore left open, while the VAT itself is still told.
  const lines = [line('350', 900, 100), line('391', 0, 20), line('600', 0, 900)];
  expect(told(turetKdv(lines, Q1, null), 'matrah', 'hesaplanan')).toBe('null eksik, 20 tahmini');
});

test.each([
  ['with a profit', 600, '1400 tahmini, 1000 tahmini, 250 tahmini'],
  ['with a loss', 1100, '900 tahmini, 1000 tahmini, 250 tahmini'],
])('no provisional tax is due on works of several years that ended, %s', (_, cost, expected) => {
  // The finished work brought 1000 and cost 600 or 1100; the other 1000 are ordinary sales. Its
  // profit of 400 is taken out of 1400 and its loss of 100 is put back to 900, so 1000 is taxed in
  // both rows. The second work has entries on both sides of its accounts, yet mustn't be taken for
  // a finished one.
  const lines = [
    line('170.01', cost, cost),
    line('350.01', 1000, 1000),
    // Another one goes on, with materials sent back and a payment taken back.
    line('170.02', 300, 50),
    line('350.02', 20, 400),
    line('600.01', 0, 1000),
    line('600.02', 0, 1000),
    line('622', cost, 0),
  ];
  expect(told(turetGecici(lines, Q1, fiscalYears([]), RATE), 'ticariKar', 'matrah', 'odenecek')).toBe(
    expected,
  );
});

test('tax that a bank withheld within the first quarter lowers its provisional tax, unless it may be last year’s', () => {
  // Tax on 400 is 100, from which the 15 withheld on deposit interest come off if they are known
  // to be this year's. Provisional tax already paid and what was withheld on progress payments, in
  // either spelling, don't count here.
  const lines = [
    line('600', 0, 400),
    line('193.01', 15, 0, 'Mevduat Faizi Stopajı'),
    line('193.02', 50, 0, 'Ödenen Geçici Vergi'),
    line('193.03', 30, 0, 'Hakediş Stopajı'),
    line('193.04', 30, 0, 'Hak ediş stopajı'),
  ];
  const payable = (isOwn: boolean) =>
    told(turetGecici(lines, Q1, fiscalYears([]), RATE, 'kurum', null, isOwn), 'odenecek');
  expect([payable(true), payable(false)]).toEqual(['85 tahmini', '100 tahmini']);
});

test('provisional tax that was paid before a client’s first books shows that they don’t begin his year', () => {
  const span = period('11-01', '12-31');
  // The span opens the client's books in November. Withheld deposit tax may well arise then, and
  // 100 is payable. Provisional tax on 193 means that earlier periods of the year were declared,
  // so what is still payable can't be told.
  const payable = (accountName: string) => {
    const lines = [line('600', 0, 400), line('193.01', 50, 0, accountName)];
    return told(turetGecici(lines, span, fiscalYears([span]), FOUR_PERIODS), 'odenecek');
  };
  expect([payable('Mevduat stopajı'), payable('Ödenen geçici vergi')]).toEqual(['100 tahmini', 'null eksik']);
});

// A general name may hide tax that could be deducted, and the note has to say that 15 were left.
// The other names tell what the amount is, and no such note follows.
test.each([
  ['Peşin Ödenen Vergiler ve Fonlar', true],
  ['Ödenen Geçici Vergi', false],
  ['Hak Ediş Stopajı', false],
  ['KDV Tevkifatı', false],
])('a provisional tax says that “%s” may lower it: %s', (name, isTold) => {
  const lines = [line('600', 0, 400), line('193', 15, 0, name)];
  const estimate = turetGecici(lines, Q1, fiscalYears([]), RATE);
  const notes = estimate.durum === 'tamam' ? estimate.notlar : [];
  expect(notes.some((note) => note.startsWith('193 hesabındaki 15,00 ₺ düşülmedi'))).toBe(isTold);
});

test.each(['K.K.E.G.', 'Trafik Cezaları', 'Vergi cezaları ve gecikme zamları'])(
  'costs on an account called “%s” are taxed, once where memo accounts repeat them',
  (name) => {
    // Costs of 10 lower the profit to 390 and are added back to 400. Accounts 950 and 951 record
    // the same 10 once more; adding them too would give 410.
    const lines = [
      line('600', 0, 400),
      line('770.99', 10, 0, name),
      line('950', 10, 0, 'Kanunen Kabul Edilmeyen Giderler'),
      line('951', 0, 10),
    ];
    expect(told(turetGecici(lines, Q1, fiscalYears([]), RATE), 'ticariKar', 'matrah')).toBe(
      '390 tahmini, 400 tahmini',
    );
  },
);

// All rows describe the same costs, 130 of which 30 may not be deducted, so 400 − 130 + 30 = 300
// is taxed. They differ in how far the books are closed: 770 still open, emptied against 771 or
// 632, or with the 30 moved on to 689. Whoever reads balances alone misses the 30 on an emptied
// account, and whoever adds each account that holds them counts them twice.
test.each([
  ['not yet', [line('770.01', 100, 0), line('770.99', 30, 0, 'KKEG')]],
  [
    'not yet, but reflected',
    [line('770.99', 30, 0, 'KKEG'), line('771.99', 0, 30, 'KKEG'), line('632', 130, 0)],
  ],
  [
    'against 771',
    [line('770.01', 100, 100), line('770.99', 30, 30, 'KKEG'), line('771', 130, 130), line('632', 130, 0)],
  ],
  ['against 632', [line('770.01', 100, 100), line('770.99', 30, 30, 'KKEG'), line('632', 130, 0)]],
  [
    'once 689 had taken them over',
    [
      line('770.01', 100, 100),
      line('770.99', 30, 30, 'KKEG'),
      line('771', 100, 100),
      line('632', 100, 0),
      line('689', 30, 0),
    ],
  ],
])('costs that may not be deducted are taxed, whether their account was emptied or not: %s', (_, costs) => {
  const lines = [line('600', 0, 400), ...costs];
  expect(told(turetGecici(lines, Q1, fiscalYears([]), RATE), 'matrah')).toBe('300 tahmini');
});

// A cost of 100 leaves 300 if it is deductible and 400 if it is added back. On a memo account it
// never lowered the profit, so an addition gives 500, and 400 means that the name speaks of
// something else, such as leasing debts. Pairs of similar names mark the borders: a provision for
// leave against leave that was paid, provisional tax against the fee for certifying a return, a
// loss on assets against the same loss marked as not deductible. An account that mixes fines with
// ordinary taxes stays deductible.
test.each([
  ['689', 'Diğer Olağandışı Gider ve Zararlar', 400],
  ['770.98', 'Kan. Kab. Edilmeyen Gid.', 400],
  ['770.97', 'Trafik Ceza Gid.', 400],
  ['770.96', 'Kıdem Taz. Karş. Gid.', 400],
  ['681', 'Önceki Dönem Gider ve Zararları', 400],
  ['681.02', 'Önceki Dönem Reeskont İptali', 300],
  ['770.88', 'Önceki Yıl Elektrik Giderleri', 400],
  ['770.89', 'Önceki Yıldan Devreden Sigorta Giderleri', 300],
  ['621.02', 'Önceki Yıl Stoklarının Maliyeti', 300],
  ['770.90', 'Geçici Vergi', 400],
  ['770.91', 'Kurumlar Vergisi Tasdik Ücreti', 300],
  ['780.07', 'Örtülü Sermaye Faizi', 400],
  ['770.95', 'Kullanılmayan İzin Karşılığı Ödenen Ücretler', 300],
  ['770.95', 'Kullanılmayan İzin Karşılığı Yapılan Ödemeler', 300],
  ['654.01', 'Şüpheli Alacak Karşılık Gideri', 300],
  // Fines alone would be taxed.
  ['770.05', 'Vergi, Resim, Harç ve Cezalar', 300],
  ['689.02', 'Sabit Kıymet Satış Zararları', 300],
  ['689.03', 'KKEG · Binek oto satış zararı', 400],
  ['689.04', 'Depo yangını zararı', 300],
  ['689.05', 'Deprem bağışları', 400],
  ['689.06', 'Deprem desteği', 400],
  // Memo accounts cost nothing.
  ['950.01', 'Trafik cezaları', 500],
  ['950.02', 'Kıdem tazminatı karşılığı', 500],
  ['950.03', 'Ödenmeyen SGK primleri', 500],
  ['950.04', 'Binek oto kiralama', 500],
  ['950.05', 'Motorlu Taşıtlar Vergisi', 500],
  ['950', 'Geçmiş yıl zararları', 400],
  ['950', 'Leasing borçları', 400],
  ['950', 'Araç kiralama taahhütleri', 400],
])('with 100 on %s %s the provisional tax is that of %s', (code, name, base) => {
  const lines = [line('600', 0, 400), line(code, 100, 0, name)];
  expect(told(turetGecici(lines, Q1, fiscalYears([]), RATE), 'matrah')).toBe(`${base} tahmini`);
});

/**
 * The cost side of each provision below. Its name doesn't tell what was provided for, so the
 * credited account has to.
 */
const provided = line('654', 100, 0, 'Karşılık Giderleri');
// A provision that is owed, on 472 or 379, is added back and leaves 400. One that lowers
// receivables or stocks, on 129, 128 or 158, stays deducted and leaves 300. With 60 of the one and
// 40 of the other, 300 + 60 = 360 is taxed. More than the year's cost of 100 is not added, even
// where 472 was credited with 250, and where both kinds could explain the 100, or neither is
// there, it stays deducted.
test.each([
  ['a debt to the staff', 400, [provided, line('472', 0, 100)]],
  ['a debt that last year began, too', 400, [provided, line('472', 30, 250)]],
  ['a debt, beside receivables of last year', 400, [provided, line('472', 0, 100), line('129', 0, 70)]],
  ['a debt and receivables', 360, [provided, line('379', 0, 60), line('129', 0, 40)]],
  ['a debt that a memo account repeats', 400, [provided, line('472', 0, 100), line('950', 100, 0, 'KKEG')]],
  ['receivables', 300, [provided, line('129', 0, 100), line('472', 0, 250)]],
  ['receivables, beside as much that is owed', 300, [provided, line('129', 0, 100), line('472', 0, 100)]],
  ['receivables that were collected since', 300, [provided, line('129', 100, 100), line('472', 0, 250)]],
  ['stocks, beside those of last year', 300, [provided, line('158', 0, 130), line('472', 0, 250)]],
  [
    'receivables without an account of their own',
    300,
    [line('654', 100, 0, 'Şüpheli Alacak Karşılığı'), line('472', 0, 250)],
  ],
  ['receivables that were written off', 300, [provided, line('128', 150, 100), line('472', 0, 250)]],
  ['what no account tells', 300, [provided]],
])('a provision for %s leaves %s to be taxed', (_, base, lines) => {
  const estimate = turetGecici([line('600', 0, 400), ...lines], Q1, fiscalYears([]), RATE);
  expect(told(estimate, 'matrah')).toBe(`${base} tahmini`);
});

test('a research grant among the income is named, for in a fund of its own nobody would tax it', () => {
  // Joins the notes into one text; an estimate without figures has none and gives an empty one,
  // which fails the first three expectations.
  const notesOf = (name: string) => {
    const estimate = turetGecici([line('602', 0, 400, name)], Q1, fiscalYears([]), RATE);
    return 'notlar' in estimate ? estimate.notlar.join() : '';
  };
  expect(notesOf('TÜBİTAK 1501 Hibe Gelirleri')).toContain('400,00 ₺ Ar-Ge desteği var');
  // Account names are often cut short, so the full name with its abbreviations has to be known as
  // well as the short one.
  expect(notesOf('Türkiye Bilimsel ve Teknolojik Araş. Kur. 1501')).toContain('Ar-Ge desteği var');
  expect(notesOf('KOSGEB Ar-Ge desteği')).toContain('Ar-Ge desteği var');
  expect(notesOf('Diğer Gelirler')).not.toContain('Ar-Ge desteği');
});

test('who has costs but no income yet has a loss and no provisional tax; closed books tell neither', () => {
  // Costs of 300 without any income are a real loss. Sales of 5 that were debited again with 5
  // show an account emptied by the closing, after which no profit can be read.
  const estimate = (...lines: ParsedMizanLine[]) => turetGecici(lines, Q1, fiscalYears([]), RATE);
  expect(told(estimate(line('770', 300, 0)), 'ticariKar', 'odenecek')).toBe('-300 tahmini, 0 tahmini');
  expect(estimate(line('770', 300, 0), line('600', 5, 5))).toMatchObject({ durum: 'eksik' });
});

// The amount of 7 is found where the name means withheld income tax, also in a word for the whole
// return. A dash makes the name one of the return's stamp duty, and withheld VAT belongs
// elsewhere. For the others the reason follows the status, so a match on part of the text is
// enough.
test.each([
  ['MUHSGK', '7 tahmini'],
  ['Muhtasar ve Damga Vergisi', '7 tahmini'],
  ['Muhtasar - Damga Vergisi', 'uygulanmaz'],
  ['Personel Vergi Kesintileri', '7 tahmini'],
  ['Huzur Hakkı', '7 tahmini'],
  ['7440 Gelir Stopajı', 'uygulanmaz'],
  ['Tevkif Edilen KDV', 'uygulanmaz'],
])('an account called “%s” holds withheld tax: %s', (name, expected) => {
  expect(told(turetMuhtasar([line('360.01', 0, 7, name)], Q1), 'toplam')).toMatch(expected);
});

test('withholding is known by its accounts’ names, however they are written', () => {
  const names = [
    'ÜCRET GELİR VERGİSİ',
    'KİRA STOPAJI',
    'Ücret damga vergisi',
    'KİRA KDV TEVKİFATI',
    'GELİR GEÇİCİ VERGİSİ',
    'KURUMLAR VERGİSİ STOPAJI',
    'KURUMLAR VERGİSİ',
    'Tevkif Edilen Kurumlar Vergisi',
    'GVK 94 Kesintisi',
    'Gelir ve Damga Vergisi',
    'YAPILANDIRMA GELİR VERGİSİ',
    'PERS. GEL.VER.',
    'E-Ticaret Tevkifatı',
    'E-TİCARET KDV TEVKİFATI',
    'Kâr Payı Tevkifatı',
    'Müstahsil Bağ-Kur Kesintisi',
  ];
  // Each account gets its own power of ten, so the digits of the sum show which names were taken:
  // the last digit stands for the first name, the one before it for the second. A wrong digit
  // leads straight to the name that was misread.
  const lines = names.map((name, index) => line(`360.${10 + index}`, 0, 10 ** index, name));
  const estimate = turetMuhtasar(lines, Q1);
  // With the stamp duty of the wages, 100, which is paid with them.
  expect(told(estimate, 'toplam', 'odenecek', 'matrah')).toBe(
    '101101110100011 tahmini, 101101110100111 tahmini, null eksik',
  );
  // Ten thousand kuruş are the 100 lira of the wages' stamp duty, by which the payable sum exceeds
  // the withheld one.
  expect(estimate).toMatchObject({ ayrinti: { damgaMinor: 100_00 } });
  // A general name isn't taken for withheld tax, but the reason has to mention the 9,00 that moved
  // on it.
  expect(told(turetMuhtasar([line('360', 0, 9, 'Ödenecek Vergi ve Fonlar')], Q1))).toMatch(
    /^uygulanmaz.*hareketi 9,00/,
  );
});

test.each([
  [['Ücret Damga Vergisi', 'Ödenecek Damga Vergisi (Sözleşme)'], 11],
  [['Ücret Damga Vergisi', 'Damga Vergisi', 'Beyanname Damga Vergisi'], 1011],
  [['Damga Vergisi', 'Kira Kontratı Damga Vergisi'], 11],
  [['Ödenecek Damga Vergisi', 'Huzur Hakkı Damga Vergisi'], 111],
])('of the stamp duties on %s the wages’ and the return’s own are paid with it: %d', (names, expected) => {
  // Income tax is 1, and the duties follow as 10, 100 and 1000, so the sum names those that were
  // taken. A duty of contracts or leases stays out. A plain stamp duty account counts if no other
  // holds the wages' duty: in the second row it is passed over, 1 + 10 + 1000, while in the third
  // it is taken.
  const lines = ['Gelir vergisi', ...names].map((name, at) => line(`360.0${at}`, 0, 10 ** at, name));
  expect(told(turetMuhtasar(lines, Q1), 'odenecek')).toBe(`${expected} tahmini`);
});

test.each([
  ['ÖDENECEK DAMGA VERGİSİ', true],
  ['Ücret damga vergisi', false],
])('the account “%s” may hold the duties of other returns, and the estimate says so: %s', (name, isTold) => {
  // Both accounts hold the same amounts in both rows; the name alone decides whether the duty may
  // include that of other returns.
  const lines = [line('360.02', 0, 12_369.06, 'Gelir vergisi'), line('360.03', 0, 1931.26, name)];
  const note = 'KDV ya da geçici vergi beyannamesinin damga vergisi de varsa';
  expect(JSON.stringify(turetMuhtasar(lines, Q1)).includes(note)).toBe(isTold);
});

// 30 was owed from the year before and paid since; 100 was withheld.
test.each([
  ['in the turnovers', line('360.01', 30, 130, 'Ücret gelir vergisi'), '100 tahmini'],
  [
    'not in the turnovers',
    { ...line('360.01', 30, 100, 'Ücret gelir vergisi'), creditBalance: D(100) },
    null,
  ],
  ['under another code', line('360.1', 30, 130, 'Ücret gelir vergisi'), null],
])('tax that was owed when the books were opened wasn’t withheld again: %s', (_, now, expected) => {
  // The books before ended with 100 − 70 = 30 owed, so of the 130 in credit 100 are new. In the
  // second row the balance of 100 exceeds the 70 that the turnovers give, which shows that they
  // don't contain the 30. In the third the code differs and the 30 can't be matched. Both yield
  // null rather than a guess.
  const own = acilissizSatirlar([now], [line('360.01', 70, 100, 'Ücret gelir vergisi')]);
  expect(own && told(turetMuhtasar(own, Q1, true), 'toplam')).toBe(expected);
});

test.each([
  ['is told', D(1), '104 tahmini'],
  ['isn’t told', null, '100 tahmini'],
])('stamp duty is paid with the withheld tax where what was owed of it before %s', (_, duty, expected) => {
  // Withheld is 130 − 30 = 100. The stamp duty account holds 5, of which 1 was owed before, so 4
  // more are paid. Where that 1 is unknown the new duty can't be told, and the 100 stands without
  // it.
  const lines = [
    line('500', 0, 700),
    line('360.01', 30, 130, 'Ücret gelir vergisi'),
    line('360.03', 1, 5, 'DAMGA VERGİSİ'),
  ];
  const before = { amount: D(30), duty, isLeast: false, note: '' };
  expect(told(turetMuhtasar(lines, Q1, false, before), 'odenecek')).toBe(expected);
});

test.each([
  ['a month', period('01-01', '01-31'), [line('500', 0, 700)], '100 tahmini'],
  ['a quarter', Q1, [line('500', 0, 700)], '130 kismi'],
  ['a month without its opening', period('01-01', '01-31'), [line('600', 0, 700)], '130 tahmini'],
])(
  'in the first books of a client what was paid within %s was withheld before it',
  (_, days, more, expected) => {
    // The 500 on the capital account shows that the turnovers begin with the opening. What was
    // paid within a single month was then withheld before it, and 130 − 30 = 100. Within a quarter
    // the 30 may as well be January's tax paid in February, so 130 stays, as a partial estimate.
    // Without the capital account there is no opening to take off.
    const lines = [...more, line('360.01', 30, 130, 'Ücret gelir vergisi')];
    expect(told(turetMuhtasar(withoutPaidBefore(lines, days), days), 'toplam')).toBe(expected);
  },
);

test.each([
  ['this time', [line('500', 0, 700)]],
  ['each time', [line('600', 0, 700)]],
])('turnovers that were printed without their opening %s are the period’s own', (_, more) => {
  // The earlier books end with 30 owed in both rows, but the new ones have no equity account and
  // so begin with no opening. Taking the 30 off the 130 would lose tax that was withheld in the
  // period.
  const before = [...more, line('360.01', 70, 100, 'Ücret gelir vergisi')];
  const lines = [line('600', 0, 400), line('360.01', 30, 130, 'Ücret gelir vergisi')];
  const own = acilissizSatirlar(lines, before);
  expect(own && told(turetMuhtasar(own, Q1, true), 'toplam')).toBe('130 tahmini');
  // A credit balance on 190 is no VAT to carry on; it counts as nothing and not as −20.
  expect(oncekiDevredenKdv([line('190', 0, 20)], '').tutar.toNumber()).toBe(0);
});

test('an association has no capital, but its surplus tells that its turnovers begin with the opening', () => {
  // The surplus on 570 is equity like any capital, and it stands in both trial balances. So the 30
  // owed before are taken off the 130.
  const books = [line('570', 0, 500), line('600', 0, 300)];
  const own = acilissizSatirlar(
    [...books, line('360.01', 30, 130, 'Ücret gelir vergisi')],
    [...books, line('360.01', 70, 100, 'Ücret gelir vergisi')],
  );
  expect(own && told(turetMuhtasar(own, Q1, true), 'toplam')).toBe('100 tahmini');
});

// Of 50 that earlier months are known to have carried on.
test.each([
  ['used more', [line('190', 0, 80), line('191', 20, 20), line('391', 100, 100)], '0 tahmini, 0 kismi'],
  ['used less', [line('190', 0, 30), line('191', 70, 70), line('391', 100, 100)], '0 tahmini, 20 kismi'],
])('a month whose books never told an opening %s VAT than they show', (_, lines, expected) => {
  // The first row had to cover 100 − 20 = 80 from 190, more than the 50 that are known; they must
  // have been there, and nothing is left. The second took 100 − 70 = 30, so at least 20 of the 50
  // go on. In both, what is carried on is merely partial, since the opening itself was never
  // printed.
  const january = period('01-01', '01-31');
  const known = oncekiDevredenKdv([line('190', 50, 0)], '2024 sonu');
  const estimate = turetKdv(lines, january, enAzDevredenKdv(lines, january, known));
  expect(told(estimate, 'odenecek', 'devreden')).toBe(expected);
});

test('Ba and Bs take the counterparties that reach the limit, until the forms were abolished', () => {
  // Leaves out the names and the counterparty, so that the account code stands for the party.
  const entry = (
    txDate: string,
    accountCode: string,
    debitMinor: number,
    creditMinor: number,
    description = '',
  ) => ({
    txDate,
    accountCode,
    debitMinor,
    creditMinor,
    description,
    accountName: null,
    counterpartyCode: null,
    counterpartyName: null,
  });
  // Amounts are in kuruş against a limit of 50 lira, which is 5000. In August 120.01 reaches it
  // exactly with 3000 + 2000, its credit of 800 notwithstanding, and 120.02 misses it by one. The
  // large amount on 320.01 is an opening entry and leaves form Ba empty.
  const movements = [
    entry('2024-09-01', '120.01', 90_000, 0),
    entry('2024-08-02', '120.01', 3000, 0),
    entry('2024-08-20', '120.01', 2000, 800),
    entry('2024-08-03', '120.02', 4999, 0),
    entry('2024-08-01', '320.01', 0, 70_000, 'AÇILIŞ FİŞİ'),
  ];
  // September comes first in the movements, but the result is sorted by month, on which this
  // unpacking relies.
  const [august, september] = turetBaBs(movements, [parameter('BA_BS_BILDIRIM_HADDI', '50')]);
  expect([told(august?.bs, 'toplam'), told(august?.ba)]).toEqual([
    '50 tahmini',
    'uygulanmaz: sınırı aşan bildirim yok.',
  ]);
  expect(told(september?.bs)).toContain('kaldırıldı');
  // The first month is August, where the forms still exist, so the missing limit shows. In
  // September the abolition would be given as the reason before any limit is looked up.
  expect(told(turetBaBs(movements, [])[0]?.bs)).toMatch(/^eksik/);
});
