/*
 * Turns a period's bank accounts and ledger lines into the finished direct cash flow table.
 * Coverage is worked out per account first, and the books may then raise it to full; the outcome
 * fixes the status and note of the amounts taken from statements. Movements are gathered into
 * class rows, those into activity totals, and these together with the cash balances feed the table
 * lines, the bridge and the warnings. When no account is covered, the work ends early with an
 * empty result.
 */
import { D, toMoney, toRatio } from '../../../money/decimal.ts';
import { type Figure, figure } from '../../../money/figure.ts';
import { mergeSources } from '../../../money/merge-sources.ts';
import { formatPercent, formatTRY } from '../../../text/display.ts';
import type { CashFlowActivity } from '../cash-flow-classes.ts';
import { sumOf } from '../lines/sums.ts';
import { balanceFigure, differenceFigure, ledgerFigure } from './balances.ts';
import { buildBridge } from './bridge.ts';
import { type Certainty, type ClassRow, classRows, OWN_MONEY } from './classes.ts';
import { type CoverageAccount, coverageOf, isCovered } from './coverage.ts';
import { coveredByBooks } from './covered-by-books.ts';
import {
  ACTIVITY_LABELS,
  type ActivityFigures,
  type ActivityKey,
  CASH_LABELS,
  type CashFigures,
  type DirectCashflow,
  type DirectCashflowInput,
  type DirectCashflowLine,
  emptyResult,
  periodOf,
} from './direct-cash-flow.ts';

const NO_ACCOUNTS = 'Şirketin kayıtlı banka hesabı yok. Banka hesaplarını ve dönemin ekstrelerini ekleyin.';
const NO_STATEMENTS = 'Bu döneme ait TL banka ekstresi yok. Dönemin ekstrelerini içe aktarın.';

/** The cash flow of a period by the direct method, from what the banks reported. */
export function buildDirectCashflow(input: DirectCashflowInput): DirectCashflow {
  // The steps below depend on each other in this order: coverage decides the certainty, the
  // certainty goes into the classes, and the classes are summed into activities.
  const { periodLabel, periodStart, periodEnd } = input;
  const covered = coveredByBooks(
    input.accounts.map((account) => coverageOf(account, periodOf(input))),
    input,
  );
  const accounts = covered.map(({ account }) => account);
  // Tested after the books have had their say. Accounts in another currency or without statements
  // don't count as covered, so a company with only such accounts gets the text about statements,
  // not the one about accounts.
  if (!accounts.some(isCovered))
    return emptyResult(input, accounts.length ? NO_STATEMENTS : NO_ACCOUNTS, accounts);

  const coverage = coverageTotals(accounts);
  // One account without full coverage is enough for this note, which travels with the class and
  // activity figures and is also the first warning.
  const note = coverage.full
    ? undefined
    : `Ekstreler banka hesaplarının hesap-günlerinin ${formatPercent(coverage.ratio.value)} kadarını kapsıyor; tutarlar yalnız kapsanan günleri içerir.`;
  const certainty: Certainty = { status: coverage.full ? 'kesin' : 'kismi', note };
  // Accounts that aren't covered bring an empty list of statements, so they add nothing here.
  const statements = covered.flatMap((one) => one.statements);
  const classes = classRows(statements, certainty);
  const activities = activityTotals(classes, certainty);
  const cash = cashFigures(input, accounts, certainty);
  // Class rows exist even for classes without movements, so finding this row doesn't mean there
  // are unclassified lines; its line count has to be checked.
  const unclassified = classes.find(({ code }) => code === 'DIGER');
  return {
    available: true,
    reason: null,
    periodLabel,
    periodStart,
    periodEnd,
    periodDays: accounts[0]?.periodDays ?? 0,
    status: certainty.status,
    coverage,
    classes,
    activities,
    cash,
    lines: tableLines(classes, activities, cash),
    bridge: buildBridge(input.indirect, activities, cash, unclassified),
    warnings: [
      ...(note ? [note] : []),
      ...(unclassified?.lineCount
        ? [`${unclassified.lineCount} ekstre satırı sınıflandırılamadı ve "Diğer" sınıfında gösterildi.`]
        : []),
      ...balanceWarning(activities.netDegisim, cash),
    ],
    comments: [operatingComment(activities.isletme)],
  };
}

/**
 * Coverage is measured in account-days: four accounts over 31 days make 124, and two of them
 * covered for 15 days each make 30, a ratio of about 24%. An account in another currency adds its
 * days to the total but none to the covered ones, so it keeps the table partial. The caller has
 * already made sure that at least one account is covered, so the list isn't empty when the
 * division is made.
 */
function coverageTotals(accounts: readonly CoverageAccount[]): DirectCashflow['coverage'] {
  const coveredAccountDays = accounts.reduce((sum, { coveredDays }) => sum + coveredDays, 0);
  const totalAccountDays = accounts.reduce((sum, { periodDays }) => sum + periodDays, 0);
  return {
    ratio: figure(toRatio(D(coveredAccountDays).dividedBy(totalAccountDays)), [], { unit: 'yuzde' }),
    full: coveredAccountDays === totalAccountDays,
    coveredAccountDays,
    totalAccountDays,
    coveredAccounts: accounts.filter(isCovered).length,
    totalAccounts: accounts.length,
    accounts,
  };
}

/**
 * Outflows are negative or zero already, so adding them to the inflows gives the net. The sources
 * come from the rows' net figures, merged into one list.
 */
function activityTotals(classes: readonly ClassRow[], certainty: Certainty): ActivityFigures {
  const total = (rows: readonly ClassRow[]) =>
    figure(
      toMoney(sumOf(rows, ({ inflow, outflow }) => inflow.plus(outflow))),
      mergeSources(rows.flatMap(({ net }) => net.sources)),
      { ...certainty, unit: 'para' },
    );
  const of = (activity: CashFlowActivity) => total(classes.filter((row) => row.activity === activity));
  // The net change sums all class rows, including transfers between own accounts, which have no
  // activity. It can therefore differ from the sum of the three activities.
  return {
    isletme: of('ISLETME'),
    yatirim: of('YATIRIM'),
    finansman: of('FINANSMAN'),
    netDegisim: total(classes),
  };
}

function cashFigures(
  { openingLines, currentLines }: DirectCashflowInput,
  accounts: readonly CoverageAccount[],
  { status }: Certainty,
): CashFigures {
  // The statement balances carry the coverage status, while the ledger balances are computed
  // without it. What lies outside the statements is ledger minus statement: 70 in the books
  // against 65 in the statements leaves 5.
  const labels = CASH_LABELS;
  const statementOpening = balanceFigure(accounts, ({ opening }) => opening, status, labels.statementOpening);
  const statementClosing = balanceFigure(accounts, ({ closing }) => closing, status, labels.statementClosing);
  const ledgerOpening = ledgerFigure(openingLines, labels.ledgerOpening);
  const ledgerClosing = ledgerFigure(currentLines, labels.ledgerClosing);
  return {
    statementOpening,
    statementClosing,
    ledgerOpening,
    ledgerClosing,
    outsideOpening: differenceFigure(ledgerOpening, statementOpening, labels.outsideOpening),
    outsideClosing: differenceFigure(ledgerClosing, statementClosing, labels.outsideClosing),
  };
}

/**
 * The order of the pairs is the order of the sections in the table.
 */
const ACTIVITY_KEYS: readonly [CashFlowActivity, ActivityKey][] = [
  ['ISLETME', 'isletme'],
  ['YATIRIM', 'yatirim'],
  ['FINANSMAN', 'finansman'],
];

function tableLines(
  classes: readonly ClassRow[],
  activities: ActivityFigures,
  cash: CashFigures,
): DirectCashflowLine[] {
  const total = (key: ActivityKey): DirectCashflowLine => ({
    key,
    label: ACTIVITY_LABELS[key],
    kind: 'TOPLAM',
    figure: activities[key],
  });
  const balance = (key: 'statementOpening' | 'statementClosing'): DirectCashflowLine => ({
    key,
    label: CASH_LABELS[key],
    kind: 'BAKIYE',
    figure: cash[key],
  });
  // Each activity lists its classes and then its total. Activity classes appear even when empty,
  // but the row without an activity appears only when it has lines, placed after the three
  // sections and before the net change that includes it.
  return [
    ...ACTIVITY_KEYS.flatMap(([activity, key]) => [
      ...classes.filter((row) => row.activity === activity).map(classLine),
      total(key),
    ]),
    ...classes.filter(({ activity, lineCount }) => !activity && lineCount > 0).map(classLine),
    total('netDegisim'),
    balance('statementOpening'),
    balance('statementClosing'),
  ];
}

/**
 * The row for own accounts gets no flow class, because its code isn't one of the cash flow
 * classes.
 */
const classLine = ({ code, label, net, inflow, outflow, lineCount }: ClassRow): DirectCashflowLine => ({
  key: code,
  label,
  kind: 'KALEM',
  figure: net,
  ...(code !== OWN_MONEY.code && { flowClass: code }),
  inflow,
  outflow,
  lineCount,
});

/** Movements that are missing in a statement, or stand in it twice, show between its balances. */
function balanceWarning(netChange: Figure, { statementOpening, statementClosing }: CashFigures): string[] {
  // A partial sum has a value but also lists what is missing. Comparing it would report a gap that
  // comes from the missing balance and not from the movements.
  const isWhole = ({ value, missing }: Figure) => value !== null && !missing?.length;
  if (!isWhole(statementOpening) || !isWhole(statementClosing)) return [];
  // Closing minus opening, less the sum of the lines. Balances going from 0 to 21 with lines
  // adding up to 20 leave a gap of 1.
  const gap = differenceFigure(
    differenceFigure(statementClosing, statementOpening, CASH_LABELS.statementClosing),
    netChange,
    ACTIVITY_LABELS.netDegisim,
  ).value;
  return gap && !gap.isZero()
    ? [
        `Ekstre bakiyelerinin değişimi satırların toplamından ${formatTRY(gap.abs())} farklı; eksik ya da yinelenen ekstre olup olmadığını kontrol edin.`,
      ]
    : [];
}

function operatingComment({ value }: Figure): string {
  if (!value || value.isZero()) return 'İşletme faaliyetleri dönemde net nakit üretmedi.';
  // The sentence itself tells the direction, so a negative amount is printed without its sign.
  return value.isNegative()
    ? `İşletme faaliyetleri dönemde ${formatTRY(value.abs())} nakit tüketti.`
    : `İşletme faaliyetleri dönemde ${formatTRY(value)} nakit üretti.`;
}
