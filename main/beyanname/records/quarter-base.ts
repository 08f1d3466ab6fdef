// Whether a provisional return's base holds what may not be deducted, and takes off no more losses than it may.
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { atOnce } from '#shared/data/steps.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { exemptDividends } from '#shared/vergi/dividends.ts';
import { TOLERATED } from '../../analiz/defter/filed-income.ts';
import type { Db } from '../../db/connection.ts';
import { mainAccountLines } from '../../db/stores/analiz/trial-balance-sums.ts';
import type { DeclarationRow } from '../../db/stores/beyanname/declarations.ts';
import { knownOfRecord } from '../../db/stores/known-until-written.ts';
import { companyYears, paysIncomeTaxOn } from '../../db/stores/sirket/fiscal-years.ts';
import { quarterBooks } from '../../vergi/girdiler/quarter-books.ts';
import { quarterReliefs } from '../../vergi/girdiler/year-reliefs.ts';
import { linesOf, surelyNotDeductible, wrongLosses } from './annual-base.ts';
import { booksUntil, type Difference, quarterLeftBehind } from './quarter-profit.ts';

/** Some programs print whole lira. */
const ROUNDED_MINOR = 100_00;

const SHORT =
  '%10’u aşan eksik için ceza ve gecikme faizi istenir (GVK mük. md. 120). Kayıtlar doğruysa düzeltme beyannamesi verin.';

/** Where a quarter's return has another profit than the books, or makes another base of it than they tell. */
export const quarterOff = knownOfRecord(
  (db: Db, row: DeclarationRow): Difference | null => quarterLeftBehind(db, row) ?? baseOff(db, row),
);

function baseOff(db: Db, row: DeclarationRow): Difference | null {
  const { companyId, periodId, periodLabel } = row;
  const { ticariKarMinor: profit, matrahMinor: base } = storedTotals(row);
  const years = companyYears(db, companyId);
  const quarter = years.taxQuarterNamed(periodLabel);
  if (!quarter || profit === undefined || base === undefined) return null;
  const { endDate } = quarter;
  const days = { startDate: years.fiscalYearAt(quarter.startDate).startDate, endDate };
  const books = booksUntil(db, companyId, days);
  if (!books) return null;
  const { run, mizan, isOwnEnd } = books;
  const lines = isOwnEnd
    ? linesOf(db, row, { runId: run.id })
    : (atOnce(quarterBooks(db, { companyId, periodId: mizan.periodId }, days))?.satirlar ?? []);
  const year = years.nameAt(endDate);
  const named = surelyNotDeductible(lines, () => ZERO);
  if (named > ROUNDED_MINOR) {
    const reliefs = atOnce(quarterReliefs(db, { companyId, periodId }, year, endDate));
    const losses = decimalToMinor(reliefs.pastLosses);
    const others = reliefs.ofMinimumToo
      .plus(reliefs.ofOrdinaryTax)
      .plus(exemptDividends(mainAccountLines(db, mizan.id)));
    const all = losses + decimalToMinor(others);
    // A base that the profit makes without them has had nothing added.
    const isLeftOut = [0, losses, all].some((off) => Math.abs(profit - off - base) < ROUNDED_MINOR);
    const due = profit + named - all;
    if (isLeftOut && base < due * (1 - TOLERATED))
      return {
        runId: run.id,
        text: `${periodLabel} geçici vergi beyannamesinde matrah ${formatMoneyMinor(base)}: defterdeki ${formatMoneyMinor(named)} kanunen kabul edilmeyen gider eklenmemiş görünüyor, matrah ${formatMoneyMinor(due - base)} eksik.`,
        advice: SHORT,
      };
  }
  const losses = paysIncomeTaxOn(db, companyId, endDate)
    ? null
    : wrongLosses(db, row, { year, endDate, lines, trialBalanceId: mizan.id });
  return losses ? { runId: run.id, text: losses, advice: SHORT } : null;
}
