// A payroll may tell no more than what its workers cost: then the book can't tell what was withheld from them (GVK md. 94/1).
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import type { WagesOfMonth } from '#shared/analiz/defter/import/payroll/wages-columns.ts';
import { monthEnd, monthOf } from '#shared/dates/months.ts';
import { ONE } from '#shared/money/decimal.ts';
import { PAYROLL_CODES } from '#shared/parametre/payroll-codes.ts';
import { parameterDecimal, resolveParameter } from '#shared/parametre/versions.ts';
import { normalizeImportText } from '#shared/sheets/list-cells.ts';
import { formatMonth } from '#shared/text/dates.ts';
import type { Db } from '../../db/connection.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';

const WHOLE_COST = /\bbrut ucret ve isveren payi$/;

/**
 * The months in which some worker costs more than one with the minimum wage, of which no tax is withheld. Who came late in the year owes none
 * of a higher one, either: a payroll that tells the stamp duty has told so.
 */
export function wagesTaxUntold(
  db: Db,
  entries: readonly Pick<BookEngineEntry, 'date' | 'description' | 'amount' | 'withholding'>[],
  /** What the payrolls of the book have told in columns. */
  columns: () => readonly WagesOfMonth[],
): string[] {
  const wages = entries.filter(({ description }) => WHOLE_COST.test(normalizeImportText(description)));
  if (!wages.length) return [];
  const { set } = legalParameterSet(db);
  const months = [...Map.groupBy(wages, ({ date }) => monthOf(date))].flatMap(([month, paid]) => {
    const legal = (code: string) => parameterDecimal(resolveParameter(set, code, monthEnd(month)));
    const [least, premium, fund] = [
      PAYROLL_CODES.minimumWage,
      PAYROLL_CODES.sgkEmployerRate,
      PAYROLL_CODES.unemploymentEmployerRate,
    ].map(legal);
    const isUntold = paid.every(({ withholding }) => withholding.isZero());
    const untaxed = least && premium && fund && least.times(ONE.plus(premium).plus(fund));
    if (!untaxed || !isUntold || !paid.some(({ amount }) => amount.minus(untaxed).gt(ONE))) return [];
    const told = columns().filter((one) => one.month === month);
    return told.length && told.every(({ stampMinor }) => stampMinor !== null) ? [] : [month];
  });
  return months.length
    ? [
        `Ücretlerden kesilen vergi bordroda yazmıyor (${months.toSorted().map(formatMonth).join(', ')}): giderlerde kesilen stopaj bunu içermez. Ödeyeceğiniz tutarı muhtasar beyannamesinden alın.`,
      ]
    : [];
}
