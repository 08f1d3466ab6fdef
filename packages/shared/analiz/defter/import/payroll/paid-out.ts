// What a payroll's own columns tell to be paid out of its wages: to the workers, and for them to a pension fund, a bailiff or whoever
// else is owed. All of it is a part of the gross wages that count already.
import { addMonths, monthOf } from '../../../../dates/months.ts';
import type { Row } from '../../../../sheets/sheet.ts';
import { categoryOf } from '../again/typed-entries.ts';
import type { ListedEntry } from '../book/listed-entries.ts';
import { textOf } from '../book/listed-entries.ts';
import { isCommonSum } from '../book/one-thing.ts';
import { PAID_BEFORE } from './paid-wages.ts';
import { areSame, type Payroll, sumsOf } from './payroll-list.ts';
import { subsetsOf } from './subsets.ts';
import type { DutiesByMonth } from './taxes-paid.ts';
import { columnsOf } from './wages-columns.ts';
import {
  COST,
  COUNTED,
  EARNED,
  EMPLOYERS,
  GROSS_WAGE,
  INCOME_TAX,
  LOWERS_PREMIUM,
  NET_WAGE,
  OF_WAGE,
  PREMIUM,
  spelt,
  TOTAL,
} from './words.ts';

const MOST_KEPT = 6;

/** What was kept back of a net wage, as its name or what was left to pay tells. */
function keptOfNet(payroll: Payroll, nets: readonly number[]): readonly number[] {
  const { amounts, is, valuesIn } = payroll;
  const others = amounts.filter(
    (column) =>
      !nets.includes(column) &&
      valuesIn(column).some(Boolean) &&
      !is(column, ...OF_WAGE, PREMIUM, EMPLOYERS, COST, TOTAL, GROSS_WAGE, EARNED, COUNTED, LOWERS_PREMIUM),
  );
  const proven = nets.flatMap((left) =>
    nets.flatMap(
      (net) =>
        subsetsOf(others.slice(0, MOST_KEPT)).find(
          (some) => some.length > 0 && areSame(valuesIn(net), sumsOf(payroll, [left, ...some])),
        ) ?? [],
    ),
  );
  return [...new Set([...proven, ...others.filter((column) => is(column, PAID_BEFORE))])];
}

/** In kuruş, of all workers together and of each. */
export function sumsPaidOut(proven: Payroll, rows: readonly Row[]): number[] {
  // A pension's 3 % are as much as both sides' unemployment insurance, by which figures alone would name it.
  const texts = Array.from(rows[proven.headerRow] ?? [], spelt);
  const payroll: Payroll = {
    ...proven,
    is: (column, ...names) => names.some((one) => one.test(texts[column] ?? '')),
  };
  const { amounts, is, valuesIn } = payroll;
  const nets = amounts.filter(
    (column) =>
      (is(column, NET_WAGE) || proven.is(column, NET_WAGE)) && !is(column, INCOME_TAX, COST, EMPLOYERS),
  );
  const sums = [...nets, ...keptOfNet(payroll, nets)].flatMap((column) => [
    valuesIn(column).reduce((sum, value) => sum + value, 0),
    ...valuesIn(column),
  ]);
  return [...new Set(sums.map(Math.abs))].filter(Boolean);
}

/** Whom his employer pays for a worker. */
const TO_OTHERS = /\b(?:icra\w*|haciz\w*|nafaka\w*|bes|emeklilik|otomatik katilim|sendika\w*|kefalet\w*)\b/;
const WAGE_PAID = /\b(?:maas|ucret|personel)\w*/;

/** Wages are paid until then in the next month: what comes later is that month's own. */
const LAST_PAY_DAY = 15;

/** The month whose payroll has an entry's very sum among these; of a round one words have to tell it, too. */
export function paidOutOf(
  entry: ListedEntry,
  payrolls: ReadonlyMap<string, readonly ListedEntry[]>,
  duties: DutiesByMonth,
): string | undefined {
  const isToOthers = TO_OTHERS.test(textOf(entry));
  const isOpen = categoryOf(entry) === 'diger' && !isCommonSum(entry.amountMinor);
  const mayBe = isOpen || isToOthers || WAGE_PAID.test(textOf(entry));
  if (entry.kind !== 'gider' || entry.vatMinor || !mayBe) return undefined;
  const paidIn = monthOf(entry.entryDate);
  const isOfBefore = isToOthers || Number(entry.entryDate.slice(-2)) <= LAST_PAY_DAY;
  return [...(isOfBefore ? [addMonths(paidIn, -1)] : []), paidIn].find((month) =>
    columnsOf(payrolls.get(month) ?? [], duties[month]?.columns)?.paidOutMinor?.includes(entry.amountMinor),
  );
}
