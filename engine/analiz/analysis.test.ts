/*
 * Checks the cash flow, depreciation, statement totals, confidence score, action plan and period
 * basis on small hand-made books. Most cases give closing balances as a plain record, which
 * withTurnovers turns into trial balance lines with the year's debits and credits. cashflowOf then
 * derives the balance sheet, net profit and depreciation from those lines before it builds the
 * cash flow, so a case states only books and expected money. Flows are compared in the order
 * operating, investing, financing, and the amounts are small enough to add up by hand.
 */
import { expect, test } from 'vitest';
import { buildBalanceSheet } from '#shared/analiz/tablolar/balance/build.ts';
import { netResultFromBalance } from '#shared/analiz/tablolar/balance/net-result.ts';
import { buildIncomeStatement } from '#shared/analiz/tablolar/income/build.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { trialBalance } from '#shared/analiz/tablolar/testing/trial-balance.ts';
import { D } from '#shared/money/decimal.ts';
import { planAssessmentActions } from '#shared/oran/health/action-plan.ts';
import { buildIndirectCashflow } from './cash-flow/build.ts';
import { periodDepreciation } from './cash-flow/depreciation.ts';
import { type ConfidenceInput, computeConfidence } from './confidence.ts';
import { resolvePeriodBasis } from './period-basis.ts';
import { statementTotals } from './totals.ts';

/**
 * Account code to signed balance: debit balances are positive, credit balances negative. Books
 * that balance therefore add up to zero, as OPENING does: 100 + 500 − 100 − 200 − 300.
 */
type Balances = Readonly<Record<string, number>>;

/** Cash 100; machines 500, a fifth of them written off; loan 200, capital 300. */
const OPENING = { 100: 100, 253: 500, 257: -100, 300: -200, 500: -300 };

/**
 * Totals of the year by account code; the optional third entry replaces the account's name, which
 * matters where a result depends on names. Some cases count the opening balance into these totals
 * and others don't: a machine account that opens at 500 and loses 100 appears both as [500, 100]
 * and as [0, 100].
 */
type Turnovers = Readonly<Record<string, readonly [debit: number, credit: number, accountName?: string]>>;

/**
 * The lines come from the closing balances alone, so turnovers of a code without a line there are
 * dropped. An account that was opened and emptied within the year must therefore be listed with a
 * closing balance of 0.
 */
const withTurnovers = (closing: Balances, turnovers: Turnovers) =>
  trialBalance(closing).map((line) => {
    // Without an entry both totals are zero, even if the account has a balance. Without a third
    // element the name given by trialBalance stays.
    const [debit, credit, accountName = line.accountName] = turnovers[line.accountCode] ?? [0, 0];
    return { ...line, accountName, debitTotal: D(debit), creditTotal: D(credit) };
  });

/**
 * Net profit and depreciation are derived from the same lines as the sheet, so they can't
 * contradict the balances of a case. Only the closing lines get turnovers; the opening ones are
 * plain balances. The VAT rate is fixed at 20 %.
 */
function cashflowOf(closing: Balances, opening: Balances = OPENING, turnovers: Turnovers = {}) {
  const lines = withTurnovers(closing, turnovers);
  const openingLines = trialBalance(opening);
  const sheet = buildBalanceSheet(lines);
  return buildIndirectCashflow({
    lines,
    openingLines,
    sheet,
    netProfit: netResultFromBalance(sheet, lines).figure,
    depreciation: periodDepreciation(lines, openingLines),
    vatRate: D('0.2'),
  });
}

// Each row gives the closing balances after a year that began with OPENING, the three expected
// flows and the change in cash. Where all flows are known they add up to that change, as in the
// first row: 40 − 100 + 70 = 10. The status is that of the investing figure and is 'tahmini'
// unless a row says otherwise.
test.each<[string, Balances, { flows: (number | null)[]; cash: number; status?: string }]>([
  [
    // Profit 70 + depreciation 50 − receivables 80; machines for 100; loan +60, capital +20, dividend −10.
    'a year of business',
    { 100: 110, 120: 80, 253: 600, 257: -150, 300: -260, 500: -320, 570: 10, 590: -70 },
    { flows: [40, -100, 70], cash: 10 },
  ],
  ['a year without any movement', OPENING, { flows: [0, 0, 0], cash: 0 }],
  [
    // Profit 10 and trade debts 20; the partner lent 60 and took 15 out.
    'a partner who lends',
    { 100: 175, 131: 15, 253: 500, 257: -100, 300: -200, 320: -20, 331: -60, 500: -300, 590: -10 },
    { flows: [30, 0, 45], cash: 75 },
  ],
  [
    // Profit 10; one company of the group lent 60, another was lent 25.
    'loans within a group',
    { 100: 145, 133: 25, 253: 500, 257: -100, 300: -200, 333: -60, 500: -300, 590: -10 },
    { flows: [10, -25, 60], cash: 45 },
  ],
  [
    // Revalued by half: machines 750, depreciation 150 and 75 of this year; profit 25.
    'a revaluation',
    { 100: 200, 253: 750, 257: -225, 300: -200, 500: -300, 522: -200, 590: -25 },
    { flows: [100, 0, 0], cash: 100 },
  ],
  [
    // Land that stood at 100 rose by 300; depreciation 50 as in any year, profit 50.
    'a revaluation of land',
    { 100: 100, 250: 400, 253: 500, 257: -150, 300: -200, 500: -300, 522: -300, 590: -50 },
    { flows: [100, -100, 0], cash: 0 },
  ],
  [
    // The machines were sold with their depreciation: nobody can tell the two flows apart.
    'assets that left with their depreciation',
    { 100: 500, 300: -200, 500: -300 },
    { flows: [null, null, 0], cash: 400, status: 'kismi' },
  ],
])('the cash flow of %s', (_, closing, { flows, cash, status = 'tahmini' }) => {
  // The zero for 590 comes first in the spread, so a row with a result of its own overrides it and
  // the others still have a result account.
  const cashflow = cashflowOf({ 590: 0, ...closing });
  // An unknown flow stays null here and isn't turned into 0, because the last row must tell "can't
  // be determined" from "nothing moved".
  expect(
    [cashflow.faaliyetNakit, cashflow.yatirimNakit, cashflow.finansmanNakit].map(
      (flow) => flow?.toNumber() ?? null,
    ),
  ).toEqual(flows);
  // The change in cash is read from the balance sheets, so it is known even where two of the flows
  // are null; the difference is zero in that row, too.
  expect(cashflow.bilancoNakitDegisimi).toEqual(D(cash));
  expect(cashflow.fark).toEqual(D(0));
  expect(cashflow.figures.yatirim.status).toBe(status);
});

// Equity including the open profit was 60 + 40 = 100 and is 90 now. Taken alone, that fall of 10
// would look like a payout to the owners; the turnovers of 370, 10 set up and 10 paid, show that
// it was tax and belongs to operations.
test('the tax on a year whose books were still open is paid by the business, not to its owners', () => {
  // A profit of 40 stood in the open accounts; 10 were put by for its tax and paid since.
  const opening = { 100: 100, 500: -60, 600: -40 };
  const closing = { 100: 90, 370: 0, 500: -60, 570: -30, 590: 0 };
  const { faaliyetNakit, finansmanNakit } = cashflowOf(closing, opening, { 370: [10, 10] });
  expect([faaliyetNakit, finansmanNakit].map(Number)).toEqual([-10, 0]);
});

// Rows hold opening balances, closing balances, turnovers and the expected depreciation; the
// turnovers include the openings. In the first row 257 was credited 190, of which 100 is the
// opening and 30 the revaluation (150 added to cost less 120 in 522), which leaves 60. The change
// in balance alone, 177 − 100 = 77, would be wrong.
test.each<[string, Balances, Balances, Turnovers, number]>([
  [
    // Raised by 30 % to 650 and 130; then one of 65 was sold with its 13, and 60 were written off.
    'a revaluation and a sale',
    { 253: 500, 257: -100 },
    { 253: 585, 257: -177, 522: -120 },
    { 253: [650, 65], 257: [13, 190], 522: [0, 120] },
    60,
  ],
  [
    // A car of 100 went with its 80; what was left rose by 30 %, and 65 were written off.
    'a sale before the revaluation',
    { 253: 500, 254: 100, 257: -180 },
    { 253: 650, 254: 0, 257: -195, 522: -120 },
    { 253: [650, 0], 254: [100, 100], 257: [80, 275], 522: [0, 120] },
    65,
  ],
  [
    'a move to new accounts',
    { 25301: 500, 25701: -100 },
    { 25301: 0, 25302: 500, 25701: 0, 25702: -150 },
    { 25301: [500, 500], 25302: [500, 0], 25701: [100, 100], 25702: [0, 150] },
    50,
  ],
  [
    'a car that was bought and sold',
    { 253: 500, 257: -100 },
    { 253: 500, 254: 0, 257: -150, 25754: 0 },
    { 254: [100, 100], 257: [0, 150], 25754: [20, 20] },
    70,
  ],
])('the depreciation of a year with %s', (_, opening, closing, turnovers, expected) => {
  const lines = withTurnovers(closing, turnovers);
  // The last two rows depend on turnovers. The move credits 150 to 25702, of which 100 only came
  // over from 25701, so 50 remain. The car's 25754 opens and closes at nothing, yet its 20 count
  // on top of the 50 in 257.
  expect(periodDepreciation(lines, trialBalance(opening))?.value).toEqual(D(expected));
});

// The gains are taken out of the profit and the full prices shown as investing. The gains are 70 −
// 40 = 30 on the shares and 65 − (100 − 60) = 25 on the machine. Operating is 75 − 55 + 50
// depreciation = 70, investing 70 + 65 = 135, and together they are the 205 by which cash rose.
test('the price of shares and machines that were sold came from an investment, and the machines’ depreciation counts', () => {
  const opening = { 100: 100, 245: 40, 253: 500, 257: -100, 300: -200, 500: -340 };
  // Shares went for 70; a machine of 100, of which 60 were written off, for 65. Sales brought 70, depreciation was 50.
  const closing = { 100: 305, 253: 400, 257: -90, 300: -200, 500: -340, 590: -75, 645: 0, 679: 0 };
  const { faaliyetNakit, yatirimNakit, finansmanNakit } = cashflowOf(closing, opening, {
    253: [500, 100],
    257: [60, 150],
    645: [30, 30],
    679: [25, 25, 'Makine satış kârı'],
  });
  expect([faaliyetNakit, yatirimNakit, finansmanNakit].map(Number)).toEqual([70, 135, 0]);
});

// Runs the same lease twice, with the openings of 301 and 302 left out of the turnovers and then
// counted in. Both readings must give the same flows.
test.each([0, 1])(
  'what is leased is no investment, and its rent repays a debt, with %d openings in the turnovers',
  (carried) => {
    // The lease debt opens at 50 of rent less 10 of interest not yet due, so 40 net.
    const opening = { 100: 100, 301: -50, 302: 10, 500: -60 };
    // A machine of 240 for 300 of rent, of which 90 is due within a year now; 70 was paid, 15 of it interest.
    const closing = { 100: 30, 260: 240, 301: -70, 302: 15, 401: -210, 402: 40, 500: -60, 590: 15 };
    // The new lease adds 300 − 60 = 240 of debt and the same amount to 260, which moves no cash.
    // Of the 70 paid, 15 are interest in operations and 55 repay debt in financing. The transfers
    // from 401 to 301 (90) and from 402 to 302 (20) only change the due date and must not count as
    // payments.
    const { yatirimNakit, finansmanNakit, faaliyetNakit } = cashflowOf(closing, opening, {
      260: [240, 0],
      301: [70, 90 + 50 * carried],
      302: [20 + 10 * carried, 15],
      401: [90, 300],
      402: [60, 20],
    });
    expect([faaliyetNakit, yatirimNakit, finansmanNakit].map(Number)).toEqual([-15, 0, -55]);
  },
);

// Each row lists what differs from OPENING at the year's end, the turnovers and the three flows.
// Several rows come in pairs that differ in one detail: insurance money for a destroyed car is
// investing (45), but for a repair it is operating (45), next to the 60 − 20 = 40 that a sold car
// brought. Interest of 1000 with 200 of VAT, charged to a partner's account, raises that account
// by 1200 and moves no cash at all.
test.each<[string, Balances, Turnovers, number[]]>([
  [
    'a dollar loan that the exchange rate raised, in a closed year',
    { 300: -230, 590: 30, 780: 0, 660: 0 },
    { 780: [30, 30, 'Kur farkı giderleri'], 660: [30, 30, 'Kur farkı giderleri'] },
    [0, 0, 0],
  ],
  [
    'what the exchange rate added to a supplier’s dollars, though it stands among the costs of loans',
    { 32001: -30, 590: 30, 780: 0 },
    { 32001: [0, 30, 'Satıcı USD'], 780: [30, 30, 'Kur farkı giderleri'] },
    [0, 0, 0],
  ],
  [
    'what the exchange rate added to a dollar account',
    { 10201: 20, 590: -20 },
    { 10201: [20, 0, 'Banka USD'], 646: [20, 20, 'Kambiyo kârları'] },
    [0, 0, 0],
  ],
  [
    'what it added to a dollar account, though a supplier here is named for his imports',
    { 10201: 20, 590: -20 },
    {
      10201: [20, 0, 'Banka USD'],
      32001: [5, 5, 'Demir İthalat İhracat Ltd. Şti.'],
      646: [20, 20, 'Kambiyo kârları'],
    },
    [0, 0, 0],
  ],
  [
    'what it added to an exporter’s dollar account, where the result’s name tells',
    { 10201: 20, 590: -20 },
    { 601: [9, 9, 'Yurt dışı satışlar'], 646: [20, 20, 'Banka kur farkı gelirleri'] },
    [0, 0, 0],
  ],
  [
    'what it added to the euros of a sister company that owes them',
    { 100: 50, 13301: 70, 590: -20 },
    { 13301: [70, 0, 'Bora GmbH EUR'], 646: [20, 20, 'Kambiyo kârları'] },
    [0, -50, 0],
  ],
  [
    'what it added to the euros that a bank and the parent company lent',
    { 30001: -110, 33301: -110, 590: 20, 100: 300 },
    {
      30001: [0, 110, 'Banka EUR kredisi'],
      33301: [0, 110, 'Ada Holding EUR'],
      656: [20, 20, 'Kambiyo zararları'],
    },
    [0, 0, 200],
  ],
  [
    'what it added to a lease, in a year in which a machine was bought, too',
    { 100: 50, 253: 550, 260: 90, 301: -110, 590: 20 },
    { 253: [50, 0], 260: [90, 0], 301: [0, 110], 780: [20, 20, 'Fin. kiralama kur farkı'] },
    [0, -50, 0],
  ],
  [
    'a scrapped machine',
    { 253: 400, 257: -60, 590: 60 },
    { 253: [0, 100], 257: [40, 0], 689: [60, 60, 'Hurdaya ayrılan makine zararı'] },
    [0, 0, 0],
  ],
  [
    'insurance money for a car that burnt down, whose loss has no name',
    { 100: 145, 253: 400, 257: -60, 590: 15 },
    {
      253: [0, 100],
      257: [40, 0],
      679: [45, 45, 'Sigorta tazminatı'],
      689: [60, 60, 'Diğer olağandışı zararlar'],
    },
    [0, 45, 0],
  ],
  [
    'no insurance money for a repair, in a year in which another car was sold',
    { 100: 185, 253: 400, 257: -60, 590: -25 },
    {
      253: [0, 100],
      257: [40, 0],
      679: [45, 45, 'Kasko hasar tazminatı'],
      689: [20, 20, 'Araç satış zararı'],
    },
    [45, 40, 0],
  ],
  [
    'a machine that a partner brought in as capital',
    { 100: 100, 254: 80, 500: -380, 590: 0 },
    { 100: [30, 30], 254: [80, 0], 500: [0, 80] },
    [0, 0, 0],
  ],
  [
    'no machine that new capital may have paid',
    { 100: 100, 254: 80, 500: -380, 590: 0 },
    { 100: [80, 80], 254: [80, 0], 500: [0, 80] },
    [0, -80, 80],
  ],
  [
    'a fund that grew',
    { 100: 40, 118: 75, 590: -15 },
    { 642: [15, 15, 'Para piyasası fonu gelirleri'] },
    [0, -60, 0],
  ],
  [
    'interest that a partner owes',
    { 131: 20, 590: -20 },
    { 642: [20, 20, 'Ortaklardan adat faizi'] },
    [0, 0, 0],
  ],
  [
    'interest on a partner’s account',
    { 131: 20, 590: -20 },
    { 642: [20, 20, 'Ortağın cari hesap faizi'] },
    [0, 0, 0],
  ],
  [
    'the VAT on interest that a partner owes',
    { 131: 1200, 391: -200, 590: -1000 },
    { 391: [0, 200], 642: [1000, 1000, 'Ortaklardan adat faizi'] },
    [0, 0, 0],
  ],
  [
    'the VAT on interest that a sister company charges, in a year that is being closed',
    { 191: 200, 333: -1200, 590: 1000 },
    {
      191: [200, 0],
      780: [1000, 1000, 'Grup şirketi faizi'],
      660: [1000, 1000, 'Grup şirketi faizi'],
    },
    [0, 0, 0],
  ],
  [
    'no VAT that a partner who lends can’t charge',
    { 100: 100 + 5000 - 200, 191: 200, 331: -6000, 590: 1000 },
    { 191: [200, 0], 331: [0, 6000], 780: [1000, 1000, 'Ortaklara faiz'] },
    [-200, 0, 5000],
  ],
  [
    'the VAT on interest that the parent company charges as a partner',
    { 191: 200, 331: -1200, 590: 1000 },
    { 191: [200, 0], 331: [0, 1200, 'Ada Holding A.Ş.'], 780: [1000, 1000, 'Grup şirketi faizi'] },
    [0, 0, 0],
  ],
  [
    'nothing of the interest that was paid to a partner at once',
    { 100: 80, 590: 20 },
    { 780: [20, 20, 'Ortaklara ödenen faiz'] },
    [-20, 0, 0],
  ],
  [
    'a machine whose gain waits for another one',
    { 100: 180, 253: 400, 257: -60, 549: -20, 590: 0 },
    { 253: [0, 100], 257: [40, 0], 549: [0, 20, 'Yenileme fonu'] },
    [0, 80, 0],
  ],
  [
    'what a sister company lends, though it stands among other debts',
    { 100: 160, 33601: -60, 590: 0 },
    { 33601: [0, 60, 'Grup şirketi Bora'] },
    [0, 0, 60],
  ],
  ['what a company card has paid', { 309: -25, 590: 25 }, { 309: [0, 25, 'Şirket kredi kartı'] }, [0, 0, 0]],
])('the cash flow of the business leaves out %s', (_, changed, turnovers, flows) => {
  // Gives each account with turnovers a closing balance of 0, or its line and its name would never
  // reach the cash flow.
  const named = Object.fromEntries(Object.keys(turnovers).map((code) => [code, 0]));
  // Later spreads win: the zeros override OPENING, and the row's own balances override the zeros.
  // A row whose turnovers name an account of OPENING must therefore state its closing balance as
  // well, or the account closes at zero.
  const { faaliyetNakit, yatirimNakit, finansmanNakit, fark } = cashflowOf(
    { ...OPENING, ...named, ...changed },
    OPENING,
    turnovers,
  );
  // The appended 0 is the difference from the change in cash on the balance sheet, so no row can
  // pass with flows that miss some of the money.
  expect([faaliyetNakit, yatirimNakit, finansmanNakit, fark].map(Number)).toEqual([...flows, 0]);
});

// Both rows have 60 in the fund and the same turnovers; what differs is the other side. In the
// first, cash rose by 60, which is operating money. In the second, 570 was debited, so equity only
// moved from one account to another.
test.each([
  ['came from its institution', { 100: 160, 54901: -60, 590: 0 }, [60, 0, 0]],
  ['was put there out of an earlier profit', { 54901: -60, 570: 60, 590: 0 }, [0, 0, 0]],
])('a research grant in a fund of the equity is no money of the owners, where it %s', (_, changed, flows) => {
  // The opening lists 54901 and 570 with zero, so both accounts have a line at the start of the
  // year, too.
  const { faaliyetNakit, yatirimNakit, finansmanNakit } = cashflowOf(
    { ...OPENING, ...changed },
    { ...OPENING, 54901: 0, 570: 0 },
    { 54901: [0, 60, 'TÜBİTAK 1501 özel fonu'] },
  );
  expect([faaliyetNakit, yatirimNakit, finansmanNakit].map(Number)).toEqual(flows);
});

// The columns are last year's closing balances, the balances since, the flows, and whether the
// comments must mention a difference from last year's closing. In the first three rows the year
// began with other balances than the last one ended with, which is no payment by owners. In the
// loss row 580 fell from 100 to 60 while cash rose by 40, so the 40 is financing.
test.each<[string, Balances, Balances, number[], boolean]>([
  // Profit 10 in cash; the year before had put by 30 of tax after 590 was carried over.
  ['its tax was put by', { 370: -30, 590: -70 }, { 590: -100 }, [10, 0, 0], true],
  ['goods were missing', { 153: 20, 590: -120 }, { 153: 50, 590: -150 }, [10, 0, 0], true],
  [
    'depreciation came late',
    { 253: 90, 257: -50, 590: -140 },
    { 253: 90, 257: -20, 590: -170 },
    [0, 0, 0],
    true,
  ],
  ['owners paid for a loss', { 500: -300, 580: 100 }, { 100: 240, 500: -300, 580: 60 }, [10, 0, 40], false],
  ['a reserve became profit', { 540: -50, 570: -50 }, { 540: 0, 570: -100 }, [10, 0, 0], false],
  ['owners paid capital', { 570: -100 }, { 100: 240, 500: -140, 570: -100 }, [10, 0, 40], false],
])('where %s, the owners paid what they paid', (_, before, since, flows, isTold) => {
  // Cash of 200 and capital of 100 are shared by the rows; an entry of the row replaces them, as
  // capital of 300 does in the loss row.
  const closed = { 100: 200, 500: -100, ...before };
  // The new year's profit of 10 stands in the open account 600, not in 590, so whatever 590 holds
  // belongs to the year before.
  const now: Balances = { 100: 200, 500: -100, ...since, 600: -10 };
  // Cash is raised by the same 10 to keep the books in balance. The turnovers of 580 reach only
  // the row that has 580 in its new balances, since no zero lines are added here.
  const { faaliyetNakit, yatirimNakit, finansmanNakit, yorum } = cashflowOf(
    { ...now, 100: Number(now[100]) + 10 },
    closed,
    { 580: [100, 40] },
  );
  expect([faaliyetNakit, yatirimNakit, finansmanNakit].map(Number)).toEqual(flows);
  // The sentence looked for says that the opening differs from last year's closing trial balance.
  // It must be absent where equity really changed during the year.
  expect(yorum.some((sentence) => sentence.includes('önceki yılın kapanış mizanından farklı'))).toBe(isTold);
});

// The balances were carried over with 20 of depreciation, before the last 30 were booked. So 257
// falls from 50 to 20 and 590 grows from 140 to 170 without a sale or any money.
test('depreciation that last year booked after its balances were carried over is no investment', () => {
  const closed = { 100: 200, 253: 90, 257: -50, 500: -100, 590: -140 };
  const { lines } = cashflowOf({ ...closed, 100: 210, 257: -20, 590: -170, 600: -10 }, closed);
  // Keeps the item lines that are not zero. A null amount passes the filter as well, because
  // optional chaining yields undefined and its negation is true; it is printed as "null".
  const amounts = lines.flatMap(({ kind, label, amount }) =>
    kind === 'KALEM' && !amount?.isZero() ? `${label} ${amount}` : [],
  );
  // Besides the profit only the undetermined depreciation is left. A further entry would mean that
  // the 30 had been taken for an investment or a payment.
  expect(amounts).toEqual(['Dönem net kârı (zararı) 10', 'Dönem amortismanı null']);
});

/** What the business and its investments brought in a year that began with these balances, and in the next one. */
const flowsOfTwoYears = (first: ParsedMizanLine[], ...years: ParsedMizanLine[][]) =>
  years.map((lines, index) => {
    // The lines of one year, with their names and turnovers, are the opening of the next; only the
    // first year starts from the balances handed in.
    const openingLines = years[index - 1] ?? first;
    const sheet = buildBalanceSheet(lines);
    // Depreciation is a fixed zero, as these years have no account for it, which leaves the
    // assets' own changes as the only source of investing flows.
    const { figures, fark } = buildIndirectCashflow({
      lines,
      openingLines,
      sheet,
      netProfit: netResultFromBalance(sheet, lines).figure,
      depreciation: { value: D(0), sources: [] },
      vatRate: D('0.2'),
    });
    // Financing is not returned, but the difference is, so money that ended up in the wrong
    // section or in none still shows.
    return [figures.faaliyet.value, figures.yatirim.value, fark].map(Number);
  });

// The income account names the subsidiary in one row and not in the other. In the second row the
// same account also holds a loan of 40, so 13301 closes at 10 + 40 = 50 and the two parts have to
// be told apart.
test.each([
  ['İştiraklerden temettü', 0],
  ['Ada Üretim temettü geliri', 40],
])('a dividend of a subsidiary (“%s”) is income once it is paid, and never a loan', (income, lent) => {
  // 80 of the 90 have come by the year's end, the rest in the next one.
  const ofYear = withTurnovers(
    { 100: 180 - lent, 13301: 10 + lent, 500: -100, 64001: -90 },
    { 13301: [90 + lent, 80, 'Ada Üretim A.Ş.'], 64001: [0, 90, income] },
  );
  // The 90 of profit has moved to 570, and the year adds 5 of its own. Cash grows by 15: the
  // remaining 10 of the dividend and those 5.
  const ofNext = withTurnovers(
    { 100: 195 - lent, 13301: lent, 500: -100, 570: -90, 600: -5 },
    { 13301: [10 + lent, 10, 'Ada Üretim A.Ş.'] },
  );
  // Operations get 80 and then 10 + 5 = 15; the loan appears once, in the year it was given. It is
  // written 0 - lent because -lent would be negative zero for the first row, which toEqual tells
  // apart from 0.
  expect(flowsOfTwoYears(trialBalance({ 100: 100, 500: -100 }), ofYear, ofNext)).toEqual([
    [80, 0 - lent, 0],
    [15, 0, 0],
  ]);
});

test.each([
  ['a machine', '25301', 20],
  ['shares', '24501', 0],
])('%s bought on credit is an investment as it is paid', (_, asset, vat) => {
  // The machine is invoiced at 120 including VAT, the shares at 100 without it.
  const invoice = 100 + vat;
  // A quarter is paid in the year, the rest in the next one.
  const ofYear = withTurnovers(
    { 100: 200 - invoice / 4, [asset]: 100, 191: vat, 32005: -0.75 * invoice, 500: -190, 600: -10 },
    { 32005: [invoice / 4, invoice] },
  );
  // The supplier's account is cleared, so cash is down by the whole invoice: 210 − 120 = 90 for
  // the machine.
  const ofNext = withTurnovers(
    { 100: 210 - invoice, [asset]: 100, 191: vat, 32005: 0, 500: -200, 600: -10 },
    { 32005: [0.75 * invoice, 0.75 * invoice] },
  );
  // Each payment is split between price and VAT. Of the first 30 for the machine, 25 are investing
  // and 5 lower operating, which leaves 10 − 5 = 5; of the other 90, 75 are investing and 15 VAT.
  expect(flowsOfTwoYears(trialBalance({ 100: 190, 500: -190 }), ofYear, ofNext)).toEqual([
    [10 - vat / 4, -25, 0],
    [10 - 0.75 * vat, -75, 0],
  ]);
});

// The last column is the part of the 60 received that belongs to the price. The machine's invoice
// is 180 with 30 of VAT, so 60 × 150 ÷ 180 = 50; the shares bear no VAT, so all 60 count.
test.each([
  ['a machine', '25301', 'Makine satış kârı', 30, 50],
  ['shares', '24501', 'İştirak hissesi satış kârı', 0, 60],
])('%s sold on credit brings money as it is paid', (_, asset, gain, vat, paid) => {
  const invoice = 150 + vat;
  // 60 are paid in the year, the rest in the next one.
  const ofYear = withTurnovers(
    { 100: 60, [asset]: 0, 391: -vat, 13605: invoice - 60, 500: -100, 67901: -50 },
    { [asset]: [100, 100], 13605: [invoice, 60], 67901: [0, 50, gain] },
  );
  const ofNext = withTurnovers(
    { 100: invoice + 10, 391: -vat, 13605: 0, 500: -150, 600: -10 },
    { 13605: [invoice - 60, invoice - 60] },
  );
  // In the second year operations get the rest of the VAT and the profit of 10. For the machine
  // that is 20 + 10 = 30, and investing gets 150 − 50 = 100.
  expect(flowsOfTwoYears(trialBalance({ [asset]: 100, 500: -100 }), ofYear, ofNext)).toEqual([
    [60 - paid, paid, 0],
    [vat - 50 + paid, 150 - paid, 0],
  ]);
});

// The subsidiary was lent 200 and returned 70, while the dividend of 90 passed through 13302 and
// was paid in full. The 70 must not be taken for the dividend: operating is 90 and investing −130.
test('a dividend with an account of its own isn’t looked for among what the same subsidiary was lent', () => {
  const openingLines = trialBalance({ 100: 100, 500: -100 });
  const lines = withTurnovers(
    { 100: 60, 13301: 130, 13302: 0, 500: -100, 64101: -90 },
    {
      13301: [200, 70, 'Ada Üretim A.Ş.'],
      13302: [90, 90, 'Ada Üretim temettü alacağı'],
      64101: [0, 90, 'Ada Üretim temettü geliri'],
    },
  );
  const sheet = buildBalanceSheet(lines);
  const netProfit = netResultFromBalance(sheet, lines).figure;
  // This case needs neither depreciation nor a VAT rate, so the builder also has to work with null
  // for both.
  const books = { lines, openingLines, sheet, netProfit, depreciation: null, vatRate: null };
  const { figures } = buildIndirectCashflow(books);
  expect([figures.faaliyet, figures.yatirim].map(({ value }) => Number(value))).toEqual([90, -130]);
});

// The gain is 150 − (250 − 50) + 100 = 50. Investing shows the price alone, the gain leaves
// operating at 0, and the fall of 522 by 100 must not appear as money paid to the owners.
test('the revaluation of a sold machine is no money, neither in its price nor from the owners', () => {
  const opening = { 100: 100, 253: 500, 257: -100, 500: -300, 522: -200 };
  // It went for 150: cost 250, of which 50 were written off; its part of the fund, 100, counts into the gain.
  const closing = { 100: 250, 253: 250, 257: -50, 500: -300, 522: -100, 590: -50, 679: 0 };
  const { faaliyetNakit, yatirimNakit, finansmanNakit } = cashflowOf(closing, opening, {
    253: [500, 250],
    257: [50, 100],
    679: [50, 50, 'Makine satış kârı'],
  });
  expect([faaliyetNakit, yatirimNakit, finansmanNakit].map(Number)).toEqual([0, 150, 0]);
});

// The loan grew from 200 to 230 through the exchange rate alone, so the loss of 30 is added back
// to operations and is no new borrowing.
test('an exchange loss is a loan’s where nothing else is owed in a currency; else a cash flow says that it can’t tell', () => {
  const closing = { ...OPENING, 300: 0, 30001: -230, 656: 30, 590: 0 };
  const loan: Turnovers = { 30001: [0, 230, 'Banka USD kredisi'] };
  const ofLoan = cashflowOf(closing, OPENING, loan);
  expect([ofLoan.faaliyetNakit, ofLoan.finansmanNakit].map(Number)).toEqual([0, 0]);
  // One supplier's name holds a currency, the other a foreign company form. Either is enough to
  // make the loss ambiguous, even though the account closes at zero.
  for (const supplier of ['Satıcı EUR', 'Ege Handels GmbH']) {
    const mixed = cashflowOf({ ...closing, 320: 0 }, OPENING, { ...loan, 320: [9, 9, supplier] });
    expect(mixed.yorum.at(-1)).toContain('kur farkı hesap adlarından anlaşılmıyor');
  }
});

// Cost rose by 200, accumulated depreciation by 40 and 502 took up the net 160, all without cash.
// Operating is then null, not a guess.
test('a cash flow says that a restatement for inflation moved no cash', () => {
  const restated = { ...OPENING, 253: 700, 257: -140, 502: -160, 590: 0 };
  const cashflow = cashflowOf(restated);
  expect(cashflow.yorum.at(-1)).toContain('düzeltme nakit hareketi değildir');
  expect(cashflow.faaliyetNakit).toBeNull();
  // Turning the 160 of 502 into capital afterwards only moves equity, so nothing is left to
  // comment on.
  expect(cashflowOf({ ...restated, 500: -460, 502: 0 }, restated).yorum).toEqual([]);
});

test('a cash flow tells from which groups it comes, and that a sheet behind it does not balance', () => {
  // The closing balances add up to 50, not zero: cash grew and nothing explains it. That gives a
  // difference of 0 − 50 = −50.
  const cashflow = cashflowOf({ 100: 150, 253: 500, 257: -100, 300: -200, 500: -300, 590: 0 });
  expect(cashflow.fark).toEqual(D(-50));
  expect(cashflow.yorum.at(-1)).toContain('50,00 ₺ fark var');
  expect(cashflow.figures.finansman.sources).toMatchObject([
    { id: 'GRUP.30', label: '30 grubu (açılışa göre fark)', amount: D(0) },
    { id: 'GRUP.40' },
    { id: 'GRUP.50' },
  ]);
  // With cash and capital alone, and no result account, there is no cash flow to offer.
  expect(cashflowOf({ 100: 5, 500: -5 }).available).toBe(false);
});

test('profits are hidden while costs are missing from them, whatever the balance sheet says', () => {
  // The net result is handed over separately from the lines, so a case can let it disagree with
  // the income statement or leave it out.
  const totalsOf = (balances: Balances, result: number | null) => {
    const lines = trialBalance(balances);
    return statementTotals(
      buildBalanceSheet(lines),
      buildIncomeStatement(lines),
      result === null ? null : D(result),
    );
  };
  // Costs of 800 still stand in 710 and have not reached the income statement. Sales are known,
  // but each profit would be too high, so all three are null although the balance sheet suggests
  // 200.
  const broken = { 100: 200, 600: -1000, 710: 800 };
  expect(totalsOf(broken, 200)).toMatchObject({
    netSatis: D(1000),
    brutKar: null,
    faaliyetKari: null,
    netKar: null,
  });
  // Without income accounts the net profit comes from the balance sheet; in the next check,
  // without a result from there, it comes from the income statement.
  expect(totalsOf({ 100: 250, 590: -250 }, 250)).toMatchObject({ netSatis: null, netKar: D(250) });
  expect(totalsOf({ 100: 10, 600: -10 }, null)).toMatchObject({ brutKar: D(10), netKar: D(10) });
});

/**
 * Baseline that each row below changes in part. Its five skipped rows still cost nothing: the
 * deltas are just 60 + 20 + 15 = 95.
 */
const PLAIN: ConfidenceInput = {
  sourceType: 'XLSX',
  hasIncomeStatement: true,
  spendsBeforeIncome: false,
  hasPreviousPeriod: true,
  hasSyntheticPnl: false,
  warningCount: 0,
  skippedRowCount: 5,
  ocr: false,
};

// The deltas add up to the score, such as 60 + 20 + 15 − 15 − 5 = 75. Boosts are expected to be
// empty unless a row lists them, so a row without them also checks that nothing is offered.
test.each<[string, Partial<ConfidenceInput>, { score: number; deltas: number[]; boosts?: number[] }]>([
  ['a plain workbook', {}, { score: 95, deltas: [60, 20, 15] }],
  ['many warnings', { warningCount: 9, skippedRowCount: 6 }, { score: 75, deltas: [60, 20, 15, -15, -5] }],
  [
    'a scan without income statement or past',
    { sourceType: 'PDF', ocr: true, hasIncomeStatement: false, hasPreviousPeriod: false },
    { score: 35, deltas: [50, -15], boosts: [20, 15, 15] },
  ],
])('the confidence in %s', (_, input, { score, deltas, boosts = [] }) => {
  const confidence = computeConfidence({ ...PLAIN, ...input });
  expect(confidence.score).toBe(score);
  expect(confidence.breakdown.map(({ delta }) => delta)).toEqual(deltas);
  expect(confidence.boosts.map(({ gain }) => gain)).toEqual(boosts);
});

// Starts from input that gives no reason to act, where three standing items remain. Setting
// outOfBand alone empties the 60-day list, so the monitoring item goes away.
test('the action plan leaves a company at rest only when no ratio is weak', () => {
  const nothing = {
    topMoves: [],
    currentRatioTargets: {},
    dso: null,
    financeExpense: D(0),
    coverageNote: 'Eksik yok.',
    outOfBand: false,
  };
  expect(planAssessmentActions(nothing).items.map(({ code, horizon }) => [code, horizon])).toEqual([
    ['SEKTOR_KALIBRASYON', 90],
    ['VERI_GUVEN', 30],
    ['IZLEME', 60],
  ]);
  expect(planAssessmentActions({ ...nothing, outOfBand: true }).actions60).toEqual([]);
  // One ratio move, a current ratio target and a weak collection period together. The texts show
  // Turkish number formats, and 80.4 days are shown as 80.
  const plan = planAssessmentActions({
    ...nothing,
    topMoves: [{ ratioCode: 'ROA', ratioName: 'ROA', move: 'artırın', estimatedGain: 4 }],
    currentRatioTargets: { goodBandFloor: '1.5', assetIncreaseToGood: '30', liabilityDecreaseToGood: '20' },
    dso: { value: D('80.4'), band: 'ZAYIF', unit: 'gün' },
    financeExpense: D(5),
  });
  expect(plan.actions30).toEqual(['ROA: artırın — tahmini sağlık puanı katkısı +4 puan.']);
  expect(plan.actions60).toEqual([
    "Cari oranı 1,5 bandına taşımak: dönen varlıklarda 30,00 ₺ artış veya KVYK'de 20,00 ₺ azalış planlayın.",
    'Tahsilat süresini (80 gün) kısaltmak için vade ve tahsilat politikasını gözden geçirin.',
  ]);
  // Only the ratio move carries an estimated gain; the other items must give null, not zero.
  expect(plan.items.map(({ healthGain }) => healthGain)).toEqual([4, null, null, null, null]);
});

// With 12 months the previous period serves as opening and as comparison. With 6 it serves only as
// comparison, since its end is not where the year began.
test('an interim period opens with the end of last year, never with the previous interim period', () => {
  const previousLines = trialBalance({ 100: 1 });
  const old = { previousLines, previousPeriodLabel: '2024' };
  expect(resolvePeriodBasis({ ...old, interimMonths: 12 })).toMatchObject({
    openingLabel: '2024',
    comparativeLabel: '2024',
  });
  expect(resolvePeriodBasis({ ...old, interimMonths: 6 })).toMatchObject({
    openingLines: null,
    comparativeMonths: 6,
  });
  // An empty list of opening lines counts as none. Without a number of months the previous period
  // isn't used for comparison either, so each field is null.
  expect(resolvePeriodBasis({ ...old, openingLines: [] })).toEqual({
    openingLines: null,
    openingLabel: null,
    comparativeLines: null,
    comparativeLabel: null,
    comparativeMonths: null,
  });
});
