// Whether a provisional return's base holds what may not be deducted, and takes off no more losses than it may.
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { atOnce } from '#shared/data/steps.ts';
import { sumsOfSome } from '#shared/data/sums-of-some.ts';
import { ZERO } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { exemptDividends } from '#shared/vergi/dividends.ts';
import { TOLERATED } from '../../analiz/defter/filed-income.ts';
import type { Db } from '../../db/connection.ts';
import { mainAccountLines } from '../../db/stores/analiz/trial-balance-sums.ts';
import { type DeclarationRow, listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import { knownOfRecord } from '../../db/stores/known-until-written.ts';
import { companyYears, paysIncomeTaxOn, taxQuartersOfYear } from '../../db/stores/sirket/fiscal-years.ts';
import { type MizanSatiri, notDeductibleIn } from '../../vergi/girdiler/analysis.ts';
import { lossesBefore } from '../../vergi/girdiler/past-losses.ts';
import { quarterBooks } from '../../vergi/girdiler/quarter-books.ts';
import { quarterReliefs } from '../../vergi/girdiler/year-reliefs.ts';
import { linesOf, premiumsOwed, surelyIn, surelyNotDeductible, wrongLosses } from './annual-base.ts';
import { isAnnualIncomeTax } from './filed-income.ts';
import { booksUntil, type Difference, quarterLeftBehind } from './quarter-profit.ts';

/** Some programs print whole lira. */
const ROUNDED_MINOR = 100_00;
/** Returns round their kuruş. */
const SAME_MINOR = 100;
/** The sums of more of them would fit any amount. */
const MOST_ACCOUNTS = 8;

const SHORT =
  '%10’u aşan eksik için ceza ve gecikme faizi istenir (GVK mük. md. 120). Kayıtlar doğruysa düzeltme beyannamesi verin.';

const LATER =
  'Sonraki geçici vergi beyannamesinde, en geç yıllık beyannamede düşün; orada da düşülmezse sonraki yıllara kalmaz.';

/** Where a quarter's return has another profit than the books, or makes another base of it than they tell. */
export const quarterOff = knownOfRecord(
  (db: Db, row: DeclarationRow): Difference | null =>
    quarterLeftBehind(db, row) ?? baseOff(db, row) ?? ownLossesLeft(db, row),
);

/**
 * What a base lacks of the costs that surely may not be deducted: all of them, or some accounts whole while the others are added.
 * Any other amount may come from an exemption that the books don't tell.
 */
function leftOutOf(
  lines: readonly MizanSatiri[],
  named: number,
  isAdded: (minor: number, leeway: number) => boolean,
): { minor: number; ofMinor: number } | null {
  const groups = notDeductibleIn(lines);
  const accounts = groups.flatMap((group) => sumsOfSome(surelyIn(group.lines).slice(0, MOST_ACCOUNTS)));
  const sums = [named, ...groups.map(({ total }) => decimalToMinor(total))];
  for (const minor of [named, ...accounts.filter((sum) => sum < named)])
    for (const ofMinor of sums)
      if (isAdded(ofMinor - minor, minor === named ? ROUNDED_MINOR : SAME_MINOR)) return { minor, ofMinor };
  return null;
}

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
  const owed = isOwnEnd ? premiumsOwed(db, row, run.id) : null;
  if (named > ROUNDED_MINOR || owed) {
    const reliefs = atOnce(quarterReliefs(db, { companyId, periodId }, year, endDate));
    const losses = decimalToMinor(reliefs.pastLosses);
    const others = reliefs.ofMinimumToo
      .plus(reliefs.ofOrdinaryTax)
      .plus(exemptDividends(mainAccountLines(db, mizan.id)));
    const all = losses + decimalToMinor(others);
    const isAdded = (added: number, leeway: number) =>
      [0, losses, all].some((off) => Math.abs(profit + added - off - base) < leeway);
    const leftOut = named > ROUNDED_MINOR ? leftOutOf(lines, named, isAdded) : null;
    const sums = [0, named, ...notDeductibleIn(lines).map(({ total }) => decimalToMinor(total))];
    const premiums =
      owed &&
      sums.some((sum) => isAdded(sum, ROUNDED_MINOR)) &&
      base < (profit + named + owed.minor - all) * (1 - TOLERATED)
        ? `${owed.text} ${periodLabel} geçici vergi beyannamesinde eklenmemiş, matrah (${formatMoneyMinor(base)}) eksik görünüyor.`
        : null;
    const due = profit + (leftOut?.ofMinor ?? 0) - all;
    if (leftOut && base < due * (1 - TOLERATED))
      return {
        runId: run.id,
        text: `${periodLabel} geçici vergi beyannamesinde matrah ${formatMoneyMinor(base)}: defterdeki ${formatMoneyMinor(leftOut.minor)} kanunen kabul edilmeyen gider eklenmemiş görünüyor, matrah ${formatMoneyMinor(due - base)} eksik.${premiums ? ` ${premiums}` : ''}`,
        advice: SHORT,
      };
    if (premiums) return { runId: run.id, text: premiums, advice: SHORT };
  }
  const losses = paysIncomeTaxOn(db, companyId, endDate)
    ? null
    : wrongLosses(db, row, { year, endDate, lines, trialBalanceId: mizan.id });
  // The next return makes up for it.
  if (!losses || (losses.isUnused && isFollowed(db, row, year, endDate))) return null;
  return { runId: run.id, text: losses.text, advice: losses.isUnused ? LATER : SHORT };
}

/**
 * What a person's return leaves of the losses that his books tell: its base is the whole profit, with or without costs that may
 * not be deducted. Where such costs are as much as the losses, nobody knows.
 */
function ownLossesLeft(db: Db, row: DeclarationRow): Difference | null {
  const { companyId, periodId, periodLabel } = row;
  const { ticariKarMinor: profit, matrahMinor: base } = storedTotals(row);
  const years = companyYears(db, companyId);
  const quarter = years.taxQuarterNamed(periodLabel);
  if (!quarter || !profit || !base || !paysIncomeTaxOn(db, companyId, quarter.endDate)) return null;
  const { endDate } = quarter;
  const year = years.nameAt(endDate);
  const { figure } = atOnce(lossesBefore(db, { companyId, year, periodId })) ?? {};
  const losses = decimalToMinor(figure?.value ?? ZERO);
  if (losses < ROUNDED_MINOR || isFollowed(db, row, year, endDate)) return null;
  const days = { startDate: years.fiscalYearAt(quarter.startDate).startDate, endDate };
  const books = booksUntil(db, companyId, days);
  const lines = books?.isOwnEnd ? linesOf(db, row, { runId: books.run.id }) : [];
  const added = [0, ...notDeductibleIn(lines).map(({ total }) => decimalToMinor(total))];
  const isBase = (off: number) => added.some((one) => Math.abs(profit + one - off - base) < ROUNDED_MINOR);
  if (!isBase(0) || isBase(losses)) return null;
  const unknown = figure?.missing?.length ? ` Kesin değil; bilinmeyen: ${figure.missing.join(', ')}.` : '';
  return {
    runId: books?.run.id ?? '',
    text: `Geçmiş yıl zararı düşülmemiş görünüyor: ${formatMoneyMinor(Math.min(losses, base), 'TRY')} düşülebilir (GVK md. 88).${unknown}`,
    advice: LATER,
  };
}

/** Whether a later return of the same year was filed. */
function isFollowed(db: Db, { companyId, periodId }: DeclarationRow, year: number, endDate: string): boolean {
  const later = taxQuartersOfYear(db, companyId, year, periodId).filter((one) => one.endDate > endDate);
  const labels = [String(year), ...later.map(({ label }) => label)];
  return listDeclarations(db, {
    companyId,
    kinds: ['gecici', 'kurumlar', 'diger'],
    statuses: ['verildi'],
  }).some(
    (other) => labels.includes(other.periodLabel) && (other.kind !== 'diger' || isAnnualIncomeTax(other)),
  );
}
