/*
 * Defines what the direct cash flow table takes in and gives back, along with the labels its parts
 * share. The key sets of the activity and cash figures are derived from the label objects, so a
 * new label requires a figure wherever those records are built. The functions at the end supply
 * the results for when something can't be computed: a bridge without rows, and a table whose
 * statement figures are missing with a reason while the ledger balances are still given.
 */
import type { Decimal } from '../../../money/decimal.ts';
import { type Figure, type FigureStatus, missing } from '../../../money/figure.ts';
import type { CashFlowClassCode } from '../cash-flow-classes.ts';
import type { ParsedMizanLine } from '../lines/parsed-mizan.ts';
import { ledgerFigure, missingMoney, STATEMENT_INPUT } from './balances.ts';
import type { DateRange } from './bank-statement.ts';
import type { ClassRow } from './classes.ts';
import { type CoverageAccount, daysOf, type StatementAccount } from './coverage.ts';

/** The cash flow by the indirect method, as far as it is compared. */
export interface ComparedCashflow {
  /**
   * When false, the bridge shows the reason and doesn't read the figures.
   */
  available: boolean;
  reason: string | null;
  figures: { faaliyet: Figure; yatirim: Figure; finansman: Figure };
}

/**
 * The dates are ISO strings and both belong to the period.
 */
export interface DirectCashflowInput {
  periodLabel: string;
  periodStart: string;
  periodEnd: string;
  accounts: readonly StatementAccount[];
  /** Without lines when there is no such trial balance. */
  currentLines: readonly ParsedMizanLine[];
  /**
   * The trial balance behind the opening balances; the current lines give the closing ones.
   */
  openingLines: readonly ParsedMizanLine[];
  /** None without an opening balance sheet. */
  indirect: ComparedCashflow | null;
}

/**
 * A single class, a sum of classes, and a cash balance.
 */
export const DIRECT_LINE_KINDS = ['KALEM', 'TOPLAM', 'BAKIYE'] as const;

export interface DirectCashflowLine {
  /**
   * A class code, an activity key or the key of a statement balance, depending on the kind.
   */
  key: string;
  label: string;
  kind: (typeof DIRECT_LINE_KINDS)[number];
  figure: Figure;
  /**
   * Set on class lines only, and left out for money between own accounts. The flows and the line
   * count are likewise given for class lines alone.
   */
  flowClass?: CashFlowClassCode;
  inflow?: Decimal;
  outflow?: Decimal;
  lineCount?: number;
  note?: string;
}

/**
 * Used for the table lines and also as the start of the messages about figures that couldn't be
 * computed.
 */
export const ACTIVITY_LABELS = {
  isletme: 'İşletme faaliyetlerinden net nakit',
  yatirim: 'Yatırım faaliyetlerinden net nakit',
  finansman: 'Finansman faaliyetlerinden net nakit',
  netDegisim: 'Net nakit değişimi',
} as const;
export type ActivityKey = keyof typeof ACTIVITY_LABELS;
export type ActivityFigures = Record<ActivityKey, Figure>;

/**
 * The statement and ledger balances are read from their sources; the two for accounts outside the
 * statements are the difference between them.
 */
export const CASH_LABELS = {
  statementOpening: 'Dönem başı nakit (ekstre)',
  statementClosing: 'Dönem sonu nakit (ekstre)',
  ledgerOpening: 'Dönem başı 102 Bankalar bakiyesi (açılış bilançosu)',
  ledgerClosing: 'Dönem sonu 102 Bankalar bakiyesi',
  outsideOpening: 'Ekstre kapsamı dışındaki hesaplar (dönem başı)',
  outsideClosing: 'Ekstre kapsamı dışındaki hesaplar (dönem sonu)',
} as const;
export type CashFigures = Record<keyof typeof CASH_LABELS, Figure>;

/**
 * An unavailable bridge has empty lists and an empty summary, so readers can go through it without
 * a check for null.
 */
export interface CashflowBridge {
  available: boolean;
  reason: string | null;
  /**
   * The difference is direct minus indirect.
   */
  rows: readonly { key: string; label: string; indirect: Figure; direct: Figure; difference: Figure }[];
  /** What the two methods can differ by. */
  reasons: readonly { key: string; label: string; amount: Figure; text: string }[];
  summary: string;
}

export interface DirectCashflow {
  /**
   * False when no account has a covered day; the reason then says why and the lists of classes and
   * lines are empty.
   */
  available: boolean;
  reason: string | null;
  periodLabel: string;
  periodStart: string;
  periodEnd: string;
  periodDays: number;
  /**
   * Follows the coverage: "kesin" when every account-day is covered, "kismi" when only some are,
   * and "eksik" when the table is empty.
   */
  status: FigureStatus;
  coverage: {
    ratio: Figure;
    full: boolean;
    /**
     * Days summed over the accounts, so two accounts covered for a 31-day month make 62.
     */
    coveredAccountDays: number;
    totalAccountDays: number;
    coveredAccounts: number;
    totalAccounts: number;
    /**
     * Includes the accounts that aren't covered, with a note on each. An unused account is absent
     * when the books show that nothing is missing.
     */
    accounts: readonly CoverageAccount[];
  };
  /**
   * One row for each class, including those without movements.
   */
  classes: readonly ClassRow[];
  activities: ActivityFigures;
  cash: CashFigures;
  lines: readonly DirectCashflowLine[];
  bridge: CashflowBridge;
  /**
   * Partial coverage comes first, then unclassified lines, then a gap between the balances and the
   * movements.
   */
  warnings: readonly string[];
  comments: readonly string[];
}

export const periodOf = ({ periodStart, periodEnd }: DirectCashflowInput): DateRange => ({
  from: periodStart,
  to: periodEnd,
});

export const noBridge = (reason: string): CashflowBridge => ({
  available: false,
  reason,
  rows: [],
  reasons: [],
  summary: '',
});

/** The answer when no statement tells of the period. */
export function emptyResult(
  input: DirectCashflowInput,
  reason: string,
  accounts: readonly CoverageAccount[],
): DirectCashflow {
  const { periodLabel, periodStart, periodEnd, openingLines, currentLines } = input;
  // Computed from the period and not from the accounts, as there may be none.
  const periodDays = daysOf(periodOf(input));
  // Puts the same reason behind each figure's own label, so every empty figure explains itself.
  const notComputed = (label: string) => missingMoney(`${label} hesaplanamadı: ${reason}`);
  // The total of account-days is still given, and is 0 without accounts; the ratio is a missing
  // figure, so nothing is divided by it. The ledger balances need no statement and stay real, but
  // what lies outside the statements can't be told without a statement balance to subtract.
  return {
    available: false,
    reason,
    periodLabel,
    periodStart,
    periodEnd,
    periodDays,
    status: 'eksik',
    coverage: {
      ratio: missing(`Kapsama oranı hesaplanamadı: ${reason}`, [], [STATEMENT_INPUT], 'yuzde'),
      full: false,
      coveredAccountDays: 0,
      totalAccountDays: accounts.length * periodDays,
      coveredAccounts: 0,
      totalAccounts: accounts.length,
      accounts,
    },
    classes: [],
    activities: {
      isletme: notComputed(ACTIVITY_LABELS.isletme),
      yatirim: notComputed(ACTIVITY_LABELS.yatirim),
      finansman: notComputed(ACTIVITY_LABELS.finansman),
      netDegisim: notComputed(ACTIVITY_LABELS.netDegisim),
    },
    cash: {
      statementOpening: notComputed(CASH_LABELS.statementOpening),
      statementClosing: notComputed(CASH_LABELS.statementClosing),
      ledgerOpening: ledgerFigure(openingLines, CASH_LABELS.ledgerOpening),
      ledgerClosing: ledgerFigure(currentLines, CASH_LABELS.ledgerClosing),
      outsideOpening: notComputed(CASH_LABELS.outsideOpening),
      outsideClosing: notComputed(CASH_LABELS.outsideClosing),
    },
    lines: [],
    bridge: noBridge(`Doğrudan tablo üretilemediği için dolaylı tabloyla köprü kurulamadı: ${reason}`),
    warnings: [],
    comments: [],
  };
}
