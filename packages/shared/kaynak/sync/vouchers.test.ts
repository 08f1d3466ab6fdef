/*
 * Checks which vouchers a trial balance counts when openings and closings must be told from
 * ordinary vouchers by type, number, text or the accounts they touch. The vouchers below make up a
 * small 2025 with a profit of 375, and the tests vary the rule, the numbering or a few vouchers.
 * The helper splits vouchers into journal lines, adds them to a tally, settles it and derives the
 * balance, so that tests can compare nets in lira, the opening and the warnings.
 */
import { expect, test } from 'vitest';
import type { ClassificationRule } from '../../belge/yevmiye/line-class.ts';
import { deriveTrialBalance } from './derive.ts';
import { JournalTally } from './tally.ts';

/** Debits, or credits below zero; a text is an amount as the server gives it. */
type Voucher = [date: string, type: string, amounts: Record<string, number | string>];

/**
 * Type 'M' is in neither list, so a voucher of that type looks ordinary.
 */
const RULE: ClassificationRule = {
  periodStart: '2025-01-01',
  periodEnd: '2025-12-31',
  openingRule: 'devir',
  closingRule: 'haric',
  openingValues: ['A'],
  closingValues: ['K'],
};
const YEAR_2026 = { periodStart: '2026-01-01', periodEnd: '2026-12-31' };
/**
 * With both lists empty, 'A' and 'K' say nothing, and an opening or closing has to be told from
 * its lines.
 */
const UNTYPED = { openingValues: [], closingValues: [] };

/**
 * By default each voucher has its own number, its index, and no text. Tests that want vouchers to
 * run together give several the same number.
 */
function derive(
  rule: Partial<ClassificationRule>,
  vouchers: readonly Voucher[],
  numberOf: (index: number) => string = String,
  textOf: (index: number) => string | null = () => null,
) {
  const tally = new JournalTally({ ...RULE, ...rule });
  for (const [index, [d, t, amounts]] of vouchers.entries())
    for (const [a, amount] of Object.entries(amounts)) {
      // The sign picks the side and the digits stay text: '-100.00' becomes a credit of '100.00',
      // and decimals beyond the kuruş reach the tally unrounded.
      const [, minus, text = ''] = /^(-?)(.*)$/.exec(String(amount)) ?? [];
      const [dr, cr] = minus ? ['0', text] : [text, '0'];
      tally.add({ d, v: numberOf(index), a, dr, cr, t, x: textOf(index), b: null });
    }
  tally.settle();
  const { lines, opening, warnings } = deriveTrialBalance(tally, null);
  const nets = lines
    .filter(({ isLeaf }) => isLeaf)
    .map((line): [string, number] => [line.accountCode, line.debitBalanceMinor - line.creditBalanceMinor]);
  return { opening, warnings, nets: Object.fromEntries(nets.map(([code, net]) => [code, net / 100])) };
}

const OPENING: Voucher = ['2025-01-01', 'A', { '102': 500, '153': 2500, '500': -3000 }];
const BUSINESS: Voucher[] = [
  ['2025-06-01', 'M', { '120': 3000, '600': -3000 }],
  ['2025-06-02', 'M', { '621': 2400, '153': -2400 }],
  ['2025-06-03', 'M', { '770': 100, '102': -100 }],
  // The costs go to the income statement.
  ['2025-12-31', 'M', { '632': 100, '771': -100 }],
  ['2025-12-31', 'M', { '771': 100, '770': -100 }],
  ['2025-12-31', 'M', { '691': 125, '370': -125 }],
];
/**
 * 690 takes 3000 of income, gives up 2500 for costs and passes its 500 on as 125 of tax and 375
 * for 692, then 590. All have type 'M', like the business itself.
 */
const RESULTS: Voucher[] = [
  ['2025-12-31', 'M', { '600': 3000, '690': -3000 }],
  ['2025-12-31', 'M', { '690': 2500, '621': -2400, '632': -100 }],
  ['2025-12-31', 'M', { '690': 500, '691': -125, '692': -375 }],
  ['2025-12-31', 'M', { '692': 375, '590': -375 }],
];
/**
 * Reverses the balances below and the 375 on 590, so that nothing is left. With type 'M' it passes
 * for an ordinary voucher.
 */
const closing = (type: string): Voucher => [
  '2025-12-31',
  type,
  { '102': -400, '120': -3000, '153': -100, '370': 125, '500': 3000, '590': 375 },
];
/**
 * 102 holds 500 - 100 and 153 holds 2500 - 2400. The sum is 375, the profit that the income
 * accounts still carry as long as 590 is absent.
 */
const BALANCES = { '102': 400, '120': 3000, '153': 100, '370': -125, '500': -3000 };
const INCOME = { '600': -3000, '621': 2400, '632': 100, '691': 125, '770': 0, '771': 0 };

// In the rounding case 33.3333 + 33.3333 + 33.3334 equals 100, but in kuruş the debits come to
// 9999 against 10000. The missing kuruş goes to 770, whose rounding dropped the most, and makes it
// 33.34. In the last case nothing was rounded, so 99.99 against 100.00 keeps its difference.
test.each<[string, Partial<ClassificationRule>, Voucher[], Record<string, number>]>([
  [
    'ordinary vouchers that close the income statement are left out, costs and tax stay',
    {},
    [OPENING, ...BUSINESS, ...RESULTS, closing('K')],
    { ...BALANCES, ...INCOME },
  ],
  [
    'they count where closing vouchers do',
    { closingRule: 'dahil' },
    [OPENING, ...BUSINESS, ...RESULTS],
    {
      ...BALANCES,
      '590': -375,
      ...Object.fromEntries(Object.keys(INCOME).map((code) => [code, 0])),
      '690': 0,
      '692': 0,
    },
  ],
  [
    'the accounting program prints them as they were booked',
    { asPrinted: true },
    [OPENING, ...BUSINESS, ...RESULTS, closing('K')],
    {
      ...BALANCES,
      '590': -375,
      ...Object.fromEntries(Object.keys(INCOME).map((code) => [code, 0])),
      '690': 0,
      '692': 0,
    },
  ],
  [
    'the next year takes the result over as it was booked',
    { ...YEAR_2026, closingValues: ['K'] },
    [OPENING, ...BUSINESS, ...RESULTS, closing('K'), ['2026-01-02', 'M', { '590': 375, '570': -375 }]],
    { ...BALANCES, '570': -375, '590': 0 },
  ],
  [
    'without voucher types, the voucher that leaves no balance closes the year',
    UNTYPED,
    [OPENING, ...BUSINESS, ...RESULTS, closing('M')],
    { ...BALANCES, ...INCOME },
  ],
  [
    'and the next year counts it, or its opening would double all balances',
    { ...YEAR_2026, ...UNTYPED },
    [
      OPENING,
      ...BUSINESS,
      ...RESULTS,
      closing('M'),
      ['2026-01-01', 'M', { ...BALANCES, '590': -375 }],
      ['2026-02-01', 'M', { '102': 7, '120': -7 }],
    ],
    { ...BALANCES, '102': 407, '120': 2993, '590': -375 },
  ],
  [
    'an opening without a type repeats the balances of a year that isn’t closed yet',
    { ...YEAR_2026, ...UNTYPED },
    [
      OPENING,
      ...BUSINESS,
      ['2026-01-01', 'M', { ...BALANCES, '590': -375 }],
      ['2026-01-01', 'M', { '102': 50, '500': -50 }],
    ],
    { ...BALANCES, '102': 450, '500': -3050, '590': -375 },
  ],
  [
    'money that comes in on the first day opens nothing',
    { ...YEAR_2026, ...UNTYPED },
    [OPENING, ['2026-01-01', 'M', { '102': 50, '500': -50 }]],
    { '102': 550, '153': 2500, '500': -3050 },
  ],
  [
    'a difference that only rounding explains goes to a rounded amount',
    {},
    [OPENING, ['2025-05-01', 'M', { '740': '33.3333', '760': '33.3333', '770': '33.3334', '102': '-100' }]],
    { '102': 400, '153': 2500, '500': -3000, '740': 33.33, '760': 33.33, '770': 33.34 },
  ],
  [
    'one kuruş between plain amounts stays',
    {},
    [OPENING, ['2025-05-01', 'M', { '770': '99.99', '102': '-100.00' }]],
    { '102': 400, '153': 2500, '500': -3000, '770': 99.99 },
  ],
])('%s', (_case, rule, vouchers, nets) => {
  expect(derive(rule, vouchers).nets).toEqual(nets);
});

// With index % 2, vouchers 5, 7, 9 and 11 of the last day share the number '1'. The last of them
// is the closing, so its lines mix with those of three others.
test.each<[string, Partial<ClassificationRule>, string, (index: number) => string]>([
  ['in two branches', {}, 'K', (index) => String(index % 2)],
  ['in two branches, without voucher types', UNTYPED, 'M', (index) => String(index % 2)],
  ['nowhere', {}, 'K', () => ''],
])('vouchers that close the year are known though numbers are given %s', (_case, rule, type, numberOf) => {
  const vouchers = [OPENING, ...BUSINESS, ...RESULTS, closing(type)];
  expect(derive(rule, vouchers, numberOf).nets).toEqual({ ...BALANCES, ...INCOME });
});

test('without numbers and types a closing is told by its text from larger amounts of its day, or they are said to be lost', () => {
  // These two cancel out, but their 5000 on 153 outweighs the closing's 100, so the largest line
  // of that account is the wrong one.
  const cancelled: Voucher[] = [
    ['2025-12-31', 'M', { '153': 5000, '320': -5000 }],
    ['2025-12-31', 'M', { '153': -5000, '320': 5000 }],
  ];
  const vouchers = [OPENING, ...BUSINESS, ...cancelled, ...RESULTS, closing('M')];
  const { nets, warnings } = derive(UNTYPED, vouchers, () => '', String);
  expect(nets).toEqual({ ...BALANCES, ...INCOME, '320': 0 });
  expect(warnings).toEqual([]);
  // With no text either, nothing singles out the closing, and the warning has to say so.
  expect(derive(UNTYPED, vouchers, () => '').warnings.join()).toContain(
    '31.12.2025 gününün öbür fişlerinden',
  );
});

test('an opening without a type is known beside a payment with its number', () => {
  // Of the lines on balance accounts, the largest of each account are 500, 2500, -20 and -3000.
  // They are off by -20, which is just the 360 line, so that one goes and the opening remains.
  const rent: Voucher = ['2025-01-01', 'A', { '770': 100, '360': -20, '102': -80 }];
  expect(derive(UNTYPED, [OPENING, rent], () => '1')).toMatchObject({
    opening: 'fis',
    nets: { '102': 420, '360': -20, '770': 100 },
  });
});

test('income that was closed together with its tax is missed', () => {
  // Tax goes straight to 370 here, so the business voucher that books it on 691 is dropped below.
  const all: Voucher = [
    '2025-12-31',
    'M',
    { '600': 3000, '621': -2400, '632': -100, '370': -125, '590': -375 },
  ];
  const { warnings } = derive({}, [OPENING, ...BUSINESS.slice(0, -1), all, closing('K')]);
  expect(warnings).toEqual([expect.stringContaining('gelir ve giderler sıfır görünür')]);
});

test('without voucher types, equity on the first day shows that the opening is there', () => {
  const [, , balances] = OPENING;
  const sale: Voucher = ['2025-03-01', 'M', { '120': 1, '600': -1 }];
  expect(derive(UNTYPED, [['2025-01-01', 'M', balances], sale]).opening).toBe('fis');
  expect(derive(UNTYPED, [['2025-01-01', 'M', { '100': 1, '600': -1 }], sale]).opening).toBe(null);
});
