/*
 * Sets small trial balances of a quarter against the VAT that each of its months made payable or
 * carried on by itself. Rows run through `ownSpan`, whose lines and carried amount then feed
 * `turetKdv`, so the quarter's estimate is tested and not the span alone. The last two tests stop
 * at the span, because they are about who had to pay and what counts as withheld. The accounts are
 * built by one helper, and the capital account balances nothing: debits and credits needn't agree
 * in total.
 */
import { expect, test } from 'vitest';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { D, Decimal, ZERO } from '../../money/decimal.ts';
import { ownSpan } from './own-span.ts';
import { turetKdv } from './vat.ts';
import { carriedVat } from './vat-netting.ts';

/**
 * Names matter, since the code under test reads taxes from them. A code that isn't listed becomes
 * “Hesap”, so a bare 360 names no tax and its VAT has to be worked out from the other accounts.
 */
const NAMES: Readonly<Record<string, string>> = {
  '360.02': 'Ödenecek KDV',
  '136': 'KDV tevkifatı',
  '136.02': 'İhracat KDV iadesi',
};

/** Turnovers that begin with the balance that the account had, if any. */
function line(accountCode: string, debit: number, credit: number): ParsedMizanLine {
  // One signed difference fills both balance columns, so at most one is above zero: 110 and 80
  // give a debit balance of 30, while 85 and 85 give none.
  const balance = D(debit - credit);
  return {
    rowNo: 0,
    accountCode,
    accountName: NAMES[accountCode] ?? 'Hesap',
    debitTotal: D(debit),
    creditTotal: D(credit),
    debitBalance: Decimal.max(balance, ZERO),
    creditBalance: Decimal.max(balance.neg(), ZERO),
  };
}

/**
 * The same 900 stands in the books before and after: an account that didn't move, whose turnover
 * is just the balance it opened with.
 */
const CAPITAL = line('500', 0, 900);
/**
 * The 85 credited to 360.02 in the rows is this 25 and January's 60.
 */
const OWED_BEFORE = [line('360.02', 0, 25), CAPITAL];
/**
 * These 15 are deducted as well, so the row that uses them expects 240 + 15 = 255.
 */
const CARRIED_BEFORE = [line('190', 15, 0), CAPITAL];

// January leaves 100 - 40 to pay, February carries 130 - 50 on, of which March with 120 - 70 uses 50. Netted at once it would be 30 to pay.
test.each([
  [
    'the VAT of the year before was paid meanwhile',
    OWED_BEFORE,
    [line('190', 110, 80), line('191', 240, 240), line('391', 270, 270), line('360.02', 85, 85)],
    [270, 240, 60, 30],
  ],
  [
    'December is netted after its trial balance was printed',
    [line('191', 30, 0), line('391', 0, 55), CAPITAL],
    [line('190', 110, 80), line('191', 240, 240), line('391', 270, 270), line('360.02', 85, 85)],
    [270, 240, 60, 30],
  ],
  [
    'March isn’t netted yet',
    OWED_BEFORE,
    [line('190', 80, 0), line('191', 240, 170), line('391', 150, 270), line('360.02', 85, 85)],
    [270, 240, 60, 30],
  ],
  [
    'each month is netted within the next one',
    [line('191', 30, 0), line('391', 0, 55), CAPITAL],
    [line('190', 80, 0), line('191', 270, 200), line('391', 205, 325), line('360.02', 85, 85)],
    [270, 240, 60, 30],
  ],
  [
    'a sale of 50 came back',
    OWED_BEFORE,
    [
      line('190', 110, 80),
      line('191', 240, 240),
      line('391', 280, 280),
      line('360.02', 85, 85),
      line('610', 50, 0),
    ],
    [270, 240, 60, 30],
  ],
  [
    'what was carried on is moved to 191',
    OWED_BEFORE,
    [line('190', 110, 80), line('191', 320, 320), line('391', 270, 270), line('360.02', 85, 85)],
    [270, 240, 60, 30],
  ],
  [
    'buyers withheld another 45',
    OWED_BEFORE,
    [
      line('190', 110, 80),
      line('191', 240, 240),
      line('391', 315, 315),
      line('136', 45, 45),
      line('360.02', 85, 85),
    ],
    [270, 240, 60, 30],
  ],
  [
    'nothing is known of the year before, which carried 15 on',
    null,
    [line('190', 125, 95), line('191', 240, 240), line('391', 270, 270), line('360.02', 0, 45)],
    [270, 255, 45, 30],
  ],
  [
    'nothing is known of the year before, and customers got a discount of 50 that 391 knows nothing of',
    null,
    [
      line('190', 125, 95),
      line('191', 240, 240),
      line('391', 270, 270),
      line('360.02', 0, 45),
      line('610', 50, 0),
    ],
    [270, 255, 45, 30],
  ],
  [
    'nothing is known of the year before, and an exporter asks 10 back',
    null,
    [
      line('190', 100, 80),
      line('191', 240, 240),
      line('391', 270, 270),
      line('360.02', 60, 60),
      line('136.02', 10, 0),
    ],
    [270, 240, 60, 20],
  ],
  [
    'one account holds every tax',
    CARRIED_BEFORE,
    [line('190', 45, 0), line('191', 240, 240), line('391', 270, 270), line('360', 40, 110)],
    [270, 255, 60, 45],
  ],
  [
    'one account holds every tax, and December is netted after its trial balance was printed',
    [line('191', 30, 0), line('391', 0, 55), line('360', 0, 9), line('600', 0, 2000), CAPITAL],
    [line('191', 210, 210), line('391', 270, 270), line('360', 94, 106), line('600', 0, 1350)],
    [270, 210, 60, 0],
  ],
])('each of a quarter’s months is netted by itself, as its books show: %s', (_, before, lines, expected) => {
  const span = ownSpan([...lines, CAPITAL], before);
  // A `Decimal` of zero is still truthy, so a known zero is handed on; null alone means that
  // nothing tells.
  const carried = span?.carried ? carriedVat(span.carried, 'önceki yıl') : null;
  const estimate = turetKdv(
    span?.lines ?? [],
    { startDate: '2026-01-01', endDate: '2026-03-31' },
    carried,
    [],
    null,
    span,
  );
  // Rows list calculated, deductible, payable and carried VAT in this order. The status is
  // compared too, so a right value with another status fails.
  const [hesaplanan, indirilecek, odenecek, devreden] = expected.map((value) => ({
    value: D(value),
    status: 'tahmini',
  }));
  expect(estimate).toMatchObject({
    tutarlar: {
      hesaplananMinor: hesaplanan,
      indirilecekMinor: indirilecek,
      odenecekMinor: odenecek,
      devredenMinor: devreden,
    },
  });
});

// 190 gave 24 since and received nothing. That movement of -24 alone rules out `hadToPay`,
// whatever the books before say.
test('who owed VAT by books without an opening had some carried on all the same, where 190 gave it since', () => {
  // December carried 125 - 101 on, which wasn't netted yet.
  const before = [line('190', 0, 130), line('191', 325, 200), line('391', 410, 511), line('360.02', 70, 70)];
  // 190's credit of 24 is below the 130 it had before, so these turnovers can't include the
  // earlier ones.
  const lines = [line('190', 0, 24), line('191', 405, 236), line('391', 367, 567), line('360.02', 107, 107)];
  const sales = line('600', 0, 2800);
  expect(ownSpan([...lines, sales], [...before, sales])?.hadToPay).toBe(false);
});

// Both names speak of withholding, yet the accounts add up without any: 300 + 160 - 100 is the 360
// made payable, and 160 - 100 is the 60.
test.each([
  ['Tevkifatlı satışlar KDV', 300],
  ['Nakliye KDV (2/10 tevkifat)', 0],
])(
  'what a haulier reckons himself on “%s”, beside %d of other sales, is withheld by nobody',
  (accountName, others) => {
    // The name is set after the spread, or the helper's “Hesap” would stay.
    const own = { ...line('391.03', 160, 160), accountName };
    const lines = [
      line('391.01', others, others),
      own,
      line('191', 100, 100),
      line('360.02', 0, others + 60),
    ];
    expect(ownSpan([...lines, CAPITAL], null)).toMatchObject({
      withheld: ZERO,
      netted: { odenecek: D(others + 60) },
    });
  },
);
