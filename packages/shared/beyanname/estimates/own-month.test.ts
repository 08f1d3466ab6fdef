/*
 * Builds small November trial balances from round figures, beside the October ones printed before
 * them, and checks which VAT ownMonth leaves to November itself. Mostly its lines and the VAT it
 * says was carried in then go on to turetKdv, whose amounts are compared, since an error in either
 * half shows up there as VAT counted twice or not at all. The same facts are printed in several
 * ways: with the opening inside the turnovers, apart from them or left out, and with netting done,
 * pending or dated back. The two sheets have to be consistent with each other, because the opening
 * is inferred by comparing them.
 */
import { expect, test } from 'vitest';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { D, Decimal, ZERO } from '../../money/decimal.ts';
import { ownMonth } from './own-month.ts';
import { turetKdv } from './vat.ts';
import { acilistakiKdv, carriedVat } from './vat-netting.ts';
import { namedByUse } from './withheld-by-use.ts';

/** Turnovers, and what the account had before them where they leave that out. */
function line(accountCode: string, debit: number, credit: number, opening = 0): ParsedMizanLine {
  // The opening goes into the balance but not into the totals. A print is read as having its
  // opening apart when the balance of 500 differs from its movement: line('500', 0, 0, -900)
  // closes at 900 credit with no turnover, while CAPITAL closes at just what it turned over.
  const balance = D(opening + debit - credit);
  return {
    rowNo: 0,
    accountCode,
    accountName:
      accountCode === '360.02' ? 'Ödenecek KDV' : accountCode === '136' ? 'KDV tevkifatı' : 'Hesap',
    debitTotal: D(debit),
    creditTotal: D(credit),
    debitBalance: Decimal.max(balance, ZERO),
    creditBalance: Decimal.max(balance.neg(), ZERO),
  };
}

const NOVEMBER = { startDate: '2025-11-01', endDate: '2025-11-30' };
const CAPITAL = line('500', 0, 900);

// October left 50 - 30 = 20 to pay, and was printed before it was netted. November's own VAT is 100 - 40.
const OCTOBER = [line('191', 30, 0), line('391', 0, 50), CAPITAL];
test.each([
  [
    'October is netted in November',
    [line('191', 70, 30), line('391', 50, 150), line('360.02', 0, 20), CAPITAL],
  ],
  ['October was netted since', [line('191', 40, 0), line('391', 0, 100), line('360.02', 20, 20), CAPITAL]],
  ['October isn’t netted yet', [line('191', 70, 0), line('391', 0, 150), line('360.01', 0, 9), CAPITAL]],
  [
    'both are netted in one voucher',
    [line('191', 40, 70, 30), line('391', 150, 100, -50), line('360.02', 0, 80), line('500', 0, 0, -900)],
  ],
])('a month’s VAT is its own however it is printed and netted: %s', (_, lines) => {
  // ownMonth gives null where the opening can't be told. That null is passed on as the estimate,
  // so the match below fails instead of passing on empty figures.
  const month = ownMonth(lines, OCTOBER, ZERO);
  const estimate = month && turetKdv(month.lines, NOVEMBER, carriedVat(month.carried, 'Ekim'));
  expect(estimate).toMatchObject({
    tutarlar: {
      hesaplananMinor: { value: D(100) },
      indirilecekMinor: { value: D(40) },
      odenecekMinor: { value: D(60) },
    },
  });
});

test('a month that nets the one before tells what that carried on, also where some was asked back', () => {
  // October ended with 70 more to deduct, of which 45 were asked back.
  const before = [line('191', 90, 0), line('391', 0, 20), CAPITAL];
  const lines = [line('190', 25, 0), line('191', 130, 90), line('391', 20, 30), CAPITAL];
  // 70 is what October's return carried on, yet the 25 standing on 190 win: once the month before
  // is cleared on 191 and 391 while November's own VAT is still open, 190 holds just what was
  // carried in.
  expect(ownMonth(lines, before, D(70))?.carried).toEqual(D(25));
  // All of it, before November was printed.
  const refund = { ...line('136.05', 70, 0), accountName: 'İade Alınacak KDV' };
  // Nothing on 191 or 391 was cleared here, so only the refund tells: 70 left less 70 asked back
  // is nothing, which means October was netted. The zero on 190 then has to win over the 70 as
  // well, and it does because a Decimal of zero is an object and so truthy.
  expect(
    ownMonth([line('191', 40, 0), line('391', 0, 100), refund, CAPITAL], before, D(70))?.carried,
  ).toEqual(ZERO);
});

test.each([
  ['190.02', 'İade Edilecek KDV'],
  ['190.02', 'İhracat KDV İadesi'],
  ['192.01', 'İhracattan İade Alınacak KDV'],
  ['192.02', 'Tevkifattan İade Alınacak KDV'],
])(
  'what an exporter asks back on %s “%s” is carried on no more, and until the month is netted it may be less',
  (code, accountName) => {
    const askedBack = { ...line(code, 0, 0, 45), accountName };
    const before = [line('190.01', 25, 0), askedBack, CAPITAL];
    const lines = [line('190.01', 25, 0), askedBack, line('191', 90, 0), line('391', 0, 20), CAPITAL];
    const month = ownMonth(lines, before, null);
    // The account asked back is dropped from both sheets before anything is summed. If the 45 on
    // 190.02 stayed in, 70 would seem to be carried.
    expect(month?.carried).toEqual(D(25));
    const sales = [...(month?.lines ?? []), line('601', 0, 500)];
    // 25 carried in + 90 - 20 = 95.
    expect(turetKdv(sales, NOVEMBER, carriedVat(D(25), 'Ekim'))).toMatchObject({
      tutarlar: { devredenMinor: { value: D(95), status: 'kismi' } },
    });
  },
);

test.each([
  [10, '360.02'],
  [10, '360'],
  // More than was carried in.
  [170, '360'],
])(
  'VAT that was carried into a month and moved to 191 is deducted once, with %s payable on %s',
  (payable, due) => {
    const before = [line('190', 50, 0), CAPITAL];
    const lines = [
      line('190', 50, 50),
      line('191', 90, 90),
      line('391', 90 + payable, 90 + payable),
      line(due, 0, payable),
      CAPITAL,
    ];
    // With 10 payable, 50 carried + 90 on 191 - 100 on 391 leaves 40, though 10 are owed. Only
    // without the 50 that 190 gave to 191 does that come to -10, so they are taken off 191: 50
    // carried and 40 of its own make 90. With 170 on an account that names no tax, -120 would pass
    // as part of what is due; -170 matches it in full, and that decides.
    const month = ownMonth(lines, before, null);
    const estimate = month && turetKdv(month.lines, NOVEMBER, carriedVat(month.carried, 'Ekim'));
    expect(estimate).toMatchObject({
      tutarlar: { indirilecekMinor: { value: D(90) }, odenecekMinor: { value: D(payable) } },
    });
  },
);

test.each(['İade Alınacak KDV', 'Tevkifat KDV İade Alacağı'])(
  'who asks VAT back on “%s” and moves to 191 what was carried in deducts it once, too',
  (accountName) => {
    // This account runs on from month to month, so the month's own refund is the difference: 160 -
    // 100 = 60.
    const refund = (debit: number) => ({ ...line('136.05', debit, 0), accountName });
    const before = [line('190', 30, 0), refund(100), CAPITAL];
    const lines = [
      line('190', 70, 30),
      line('191', 110, 110),
      line('391', 10, 10),
      // Of 30 + 80 - 10 he asked 60 back and carries 40 on.
      refund(160),
      CAPITAL,
    ];
    // 30 + 110 - 10 = 130, but only 40 + 60 = 100 were carried on or asked back. The 30 too many
    // are what 190 credited, so 191 keeps 80 of its own.
    const month = ownMonth(lines, before, null);
    const estimate = month && turetKdv(month.lines, NOVEMBER, carriedVat(month.carried, 'Ekim'));
    expect(estimate).toMatchObject({
      tutarlar: { indirilecekMinor: { value: D(110), status: 'tahmini' }, devredenMinor: { value: D(40) } },
    });
  },
);

test('VAT that a contractor’s buyers withheld is none of his beside what the month asked back', () => {
  const refund = (debit: number) => ({
    ...line('136.05', debit, 0),
    accountName: 'Tevkifat KDV İade Alacağı',
  });
  const before = [line('190', 150, 0), refund(100), CAPITAL];
  // Of 240 his buyers withheld 120. Of 150 + 370 - 120 he asked 150 back and carries 250 on.
  const lines = [
    { ...line('136.01', 120, 120), accountName: 'Tevkifatlı KDV' },
    line('190', 250, 0),
    line('191', 370, 370),
    line('391', 240, 240),
    refund(250),
    CAPITAL,
  ];
  // 190 has no credit beyond its opening, so nothing was moved to 191 and its 370 stay whole. The
  // refund of the month is 250 - 100 = 150.
  const month = ownMonth(lines, before, null);
  const estimate = month && turetKdv(month.lines, NOVEMBER, carriedVat(month.carried, 'Ekim'));
  expect(estimate).toMatchObject({
    tutarlar: { hesaplananMinor: { value: D(120) }, devredenMinor: { value: D(250) } },
  });
});

test.each([
  ['once it is netted', (vat: number) => vat],
  ['and isn’t netted yet', () => 0],
])(
  'VAT that buyers withhold may stand on “Tevkifattan İade Alınacak KDV”: the month tells, %s',
  (_, nettedOf) => {
    // Netting mirrors the larger side, so that 120 / 0 becomes 120 / 120 and the account closes at
    // nil. Otherwise the line stays one-sided.
    const moved = (code: string, debit: number, credit: number) => ({
      ...line(code, Math.max(debit, nettedOf(credit)), Math.max(credit, nettedOf(debit))),
      accountName: code === '192.05' ? 'Tevkifattan İade Alınacak KDV' : 'Hesap',
    });
    const printed = [moved('192.05', 120, 0), moved('191', 70, 0), moved('391', 0, 240), CAPITAL];
    const [lines, before] = namedByUse(printed, [CAPITAL]);
    const month = ownMonth(lines, before, null);
    // 240 less the 120 withheld is 120, and less the 70 on 191 leaves 50 to pay.
    expect(month && turetKdv(month.lines, NOVEMBER, null)).toMatchObject({
      tutarlar: { hesaplananMinor: { value: D(120) }, odenecekMinor: { value: D(50) } },
    });
  },
);

test.each([
  ['601', 'kismi'],
  ['600', 'tahmini'],
])(
  'VAT of a month that isn’t netted yet is the most that sales on %s deduct in the next',
  (sales, status) => {
    const before = [line('191', 90, 0), line('391', 0, 20), CAPITAL];
    const lines = [line('191', 130, 0), line('391', 0, 30), line(sales, 0, 500), CAPITAL];
    const month = ownMonth(lines, before, null);
    // October's 90 - 20 = 70 are still open in November's sheet, so a refund may yet lower them.
    // isMost says so and is handed on as enCok; 70 + 40 = 110 is then an upper bound.
    const carried = { ...carriedVat(month?.carried ?? ZERO, 'Ekim'), enCok: month?.isMost };
    expect(turetKdv(month?.lines ?? [], NOVEMBER, carried)).toMatchObject({
      tutarlar: { indirilecekMinor: { value: D(110), status }, odenecekMinor: { value: ZERO } },
    });
    // Also where a ledger's own entry opens with it.
    expect(turetKdv(month?.lines ?? [], NOVEMBER, acilistakiKdv(before))).toMatchObject({
      tutarlar: { indirilecekMinor: { value: D(110), status } },
    });
  },
);

test.each([
  ['VAT of the month before was paid in it', [line('360.02', 20, 0)], true, 'tahmini'],
  ['nothing says that VAT was paid', [], false, 'kismi'],
])(
  'a month printed without any opening knows what was carried into it where %s',
  (_, paid, hadToPay, status) => {
    // Running totals can't fall, but 102 goes from 90 to 80 in debit: November's sheet holds its
    // own turnovers alone.
    const before = [line('191', 30, 0), line('391', 0, 50), line('600', 0, 250), line('102', 90, 60)];
    const lines = [
      line('191', 40, 0),
      line('391', 0, 100),
      line('600', 0, 500),
      line('102', 80, 70),
      ...paid,
    ];
    const month = ownMonth(lines, before, ZERO);
    expect(month).toMatchObject({ carried: ZERO, hadToPay });
    // Without a payment on 360.02 the zero carried in is only a lower bound, which enAz marks.
    const carried = { ...carriedVat(ZERO, 'Ekim'), ...(!month?.hadToPay && { enAz: true as const }) };
    expect(turetKdv(month?.lines ?? [], NOVEMBER, carried)).toMatchObject({
      tutarlar: { odenecekMinor: { value: D(60), status } },
    });
  },
);

// October carried 30 + 40 - 20 on, November 50 + 60 - 10. Both are netted in November's voucher.
test.each([
  ['by its difference', [line('190', 70, 0), line('191', 60, 100), line('391', 30, 10)]],
  ['by way of 191', [line('190', 100, 30), line('191', 90, 130), line('391', 30, 10)]],
])('a month that is printed without its opening carries on what two months left: %s', (_, lines) => {
  const before = [line('190', 30, 0), line('191', 40, 0), line('391', 0, 20), CAPITAL];
  // 191 is cleared by 100, which is October's 40 and November's 60, so it opened with 40; 391
  // likewise with 20. By way of 191 both sides hold 30 more, which came from 190 and are taken off
  // again.
  const month = ownMonth(lines, before, null);
  const estimate = month && turetKdv(month.lines, NOVEMBER, carriedVat(month.carried, 'Ekim'));
  expect(estimate).toMatchObject({
    tutarlar: { indirilecekMinor: { value: D(110) }, devredenMinor: { value: D(100) } },
  });
});

test('a month is told apart from the one before where deliveries for export deferred some of that one’s VAT', () => {
  // October's 50 - 30 were netted since: 5 became payable, 15 deferred.
  const before = [line('191', 30, 0), line('391', 0, 50), line('392', 0, 40), line('360.02', 0, 0), CAPITAL];
  const lines = [line('191', 60, 0), line('391', 0, 90), line('392', 0, 55), line('360.02', 5, 5), CAPITAL];
  // 392 stood at 40, and October's 20 would bring it to 60 with what became payable. 55 + 5 is
  // just that, so October is netted and the 60 and 90 are November's own.
  const month = ownMonth(lines, before, ZERO);
  expect(month && turetKdv(month.lines, NOVEMBER, carriedVat(month.carried, 'Ekim'))).toMatchObject({
    tutarlar: { hesaplananMinor: { value: D(90) }, indirilecekMinor: { value: D(60) } },
  });
});

test('VAT beyond what the sales bear tells other deliveries, or in a first month that earlier ones may be in it', () => {
  // Sales of 500, and a machine for 50.
  const lines = [line('191', 40, 0), line('391', 0, 110), line('600', 0, 500), CAPITAL];
  // 110 is 20% of 550, so 50 of deliveries are missing from the sales. That holds only because the
  // month is known to be apart from October, which the last argument of turetKdv tells.
  const month = ownMonth(lines, [line('191', 0, 0), CAPITAL], ZERO);
  const carried = carriedVat(ZERO, 'Ekim');
  expect(turetKdv(month?.lines ?? [], NOVEMBER, carried, [], null, month)).toMatchObject({
    tutarlar: { matrahMinor: { value: D(550), status: 'kismi' }, hesaplananMinor: { status: 'tahmini' } },
  });
  // Without that argument the extra 10 may be VAT of earlier months, so the base stays at 500 and
  // it is the VAT that is partial.
  expect(turetKdv(lines, NOVEMBER, carried)).toMatchObject({
    tutarlar: { matrahMinor: { value: D(500) }, hesaplananMinor: { value: D(110), status: 'kismi' } },
  });
});
