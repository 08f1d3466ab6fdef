/*
 * Sorts the counted bank movements into cash flow classes and sums each class. Every class yields
 * one row, even without movements, followed by a row for money that stays among the company's own
 * accounts. A row's net figure refers to the statements that contributed to it and carries the
 * certainty handed in by the caller.
 */
import { type Decimal, toMoney, ZERO } from '../../../money/decimal.ts';
import { type Figure, type FigureStatus, figure } from '../../../money/figure.ts';
import { src } from '../../../money/source-ref.ts';
import { CASH_FLOW_CLASSES, type CashFlowActivity, type CashFlowClassCode } from '../cash-flow-classes.ts';
import { sumOf } from '../lines/sums.ts';
import type { BankMovement } from './bank-statement.ts';
import type { CountedStatement } from './coverage.ts';

/** Money exchanged or sent between a company's own accounts belongs to no activity. */
export const OWN_MONEY = {
  code: 'KENDI_HESAPLAR',
  label: 'Kendi hesapları arasındaki aktarımlar ve döviz alım satımı',
  shortLabel: 'Kendi hesapları',
  activity: null,
} as const;

export interface ClassRow {
  code: CashFlowClassCode | typeof OWN_MONEY.code;
  label: string;
  activity: CashFlowActivity | null;
  inflow: Decimal;
  /** Negative or zero. */
  outflow: Decimal;
  /**
   * Inflow plus outflow, with a source for each contributing statement.
   */
  net: Figure;
  lineCount: number;
}

/** How sure the table's amounts are, and why they are no surer. */
export interface Certainty {
  status: FigureStatus;
  note: string | undefined;
}

/**
 * The mark for own money wins over the class of the line, so such a movement is never counted in
 * both rows.
 */
const codeOf = ({ flowClass, isOwnMoney }: BankMovement) => (isOwnMoney ? OWN_MONEY.code : flowClass);

/** What each class brought in and took out. */
export const classRows = (statements: readonly CountedStatement[], certainty: Certainty): ClassRow[] =>
  [...CASH_FLOW_CLASSES.value, OWN_MONEY].map(({ code, label, shortLabel, activity }) => {
    // Statements without a line of this class are dropped here, so they don't show up among the
    // sources.
    const ofClass = statements.flatMap(({ lines, ...statement }) => {
      const amounts = lines.filter((line) => codeOf(line) === code).map(({ amount }) => amount);
      return amounts.length ? [{ ...statement, amounts }] : [];
    });
    const amounts = ofClass.flatMap((statement) => statement.amounts);
    const totalOf = (some: readonly Decimal[]) => toMoney(sumOf(some, (amount) => amount));
    const inflow = totalOf(amounts.filter((amount) => amount.greaterThan(ZERO)));
    // An amount of zero lands on this side. It changes no sum but still counts as a line.
    const outflow = totalOf(amounts.filter((amount) => !amount.greaterThan(ZERO)));
    const sources = ofClass.map((statement) =>
      src('kayit', statement.id, `${statement.label || 'Ekstre'} · ${shortLabel}`, {
        amount: totalOf(statement.amounts),
        table: 'bank_statements',
      }),
    );
    const net = figure(inflow.plus(outflow), sources, { ...certainty, unit: 'para' });
    return { code, label, activity, inflow, outflow, net, lineCount: amounts.length };
  });
