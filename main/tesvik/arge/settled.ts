// Finalised results of others, each with whether it still fits, and the calculation as its screen shows it.
import type { ArgeHesapView, ArgeSonucu } from '#shared/contracts/tesvik/arge/views.ts';
import type { Steps } from '#shared/data/steps.ts';
import { type Basis, outdatedBy, type Settled, settledFigures } from '#shared/money/settled.ts';
import { ARGE_IND_DEDUCTION_LABELS } from '#shared/tesvik/arge/records.ts';
import { formatTRY } from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { dataVersionOf } from '../../db/stores/history.ts';
import type { ArgePeriodRow } from '../../db/stores/tesvik/arge/records.ts';
import type { Moment } from './base-view.ts';
import { calculate, type OpenResults, restsOn } from './calculation.ts';
import { withCorrectedBooks } from './corrected-books.ts';
import { type OutdatedPeriods, type StoredAmounts, storedAmounts, storedResult } from './stored-result.ts';

/**
 * Ends the messages whose remedy is to open the period and finalise it again. A change in the
 * books has its own ending, because there the income has to be corrected too.
 */
const RENEW = 'Ar-Ge İndirimi Hesabı ekranında dönemi gerekçesiyle açıp yeniden kesinleştirin.';

/**
 * For calculations made while judging: the marks on other periods are what is still being worked
 * out, so none can be passed in yet.
 */
const UNMARKED: OutdatedPeriods = new Map();

/**
 * Stored and fresh amounts both pass through here, so they are compared as formatted text under
 * the same names. A difference that formatTRY does not show counts as no change. A figure that is
 * absent gets no entry, which keeps it apart from a zero.
 */
function basisOf({ deduction, totalUsed, centerBase, taxEffect }: StoredAmounts): Basis {
  const amounts: [string, FigureDto | null | undefined][] = [
    ['indirim öncesi kazanç', deduction.earnings],
    ['kullanılan indirim', totalUsed],
    ['sonraki döneme devreden', deduction.carryOut],
    ['merkez harcaması', centerBase],
    ['vergi etkisi', taxEffect?.etki],
  ];
  return Object.fromEntries(amounts.flatMap(([name, one]) => (one ? [[name, formatTRY(one.value)]] : [])));
}

/** What was sure when it was finalised, and what has left it open since, as a grant that grew or income that is exempt. */
function doubtSince(name: string, then: StoredAmounts, today: StoredAmounts): string | null {
  // Null means that no certainty was lost, which includes a figure missing on either side. A loss
  // without a note gives an empty string, so callers must compare with null: a test for truthiness
  // would let that loss pass unnoticed.
  const lost = (before: FigureDto | undefined, now: FigureDto | undefined) =>
    before?.status === 'kesin' && now && now.status !== 'kesin' ? (now.note ?? '') : null;
  const base = lost(then.deduction.base, today.deduction.base);
  if (base !== null)
    return `${name} kesin bir harcama tabanına dayanıyordu; taban artık kesin değil. ${base} ${RENEW}`;
  const used = lost(then.totalUsed, today.totalUsed);
  return used === null ? null : `${name} indirimi kesindi, artık değil. ${used} ${RENEW}`;
}

/** A year whose books were corrected may have too little left to deduct from, or more than was used. */
function* changedByBooks(
  db: Db,
  period: ArgePeriodRow,
  { totalUsed: typed }: Pick<StoredAmounts, 'totalUsed'>,
  moment: Moment,
): Steps<string | null> {
  // With nothing corrected there is nothing to recalculate, and the books raise no warning.
  const corrected = withCorrectedBooks(db, period);
  if (!corrected) return null;
  const { totalUsed } = yield* calculate(db, corrected.period, moment, UNMARKED);
  const [used, today] = [formatTRY(typed.value), formatTRY(totalUsed.value)];
  if (used === today) return null;
  const [before, now] = corrected.profits.map((profit) => formatTRY(profit));
  // The same finding serves open and finalised periods, and only the remedy differs: a finalised
  // one must be opened before its income can be corrected.
  return `${period.fiscalYear} ${ARGE_IND_DEDUCTION_LABELS[period.deductionKind]} düzeltilen defterlere uymuyor: kazancı yazıldığında yılın kârı ${before} idi, bugün ${now}; kullanılan indirim ${used} yerine ${today} olur. ${period.finalizedAt ? 'Ar-Ge İndirimi Hesabı ekranında dönemi gerekçesiyle açın, kazancını düzeltip yeniden kesinleştirin.' : 'Dönemin kazancını düzeltin.'}`;
}

/** Of each database, until anything is written. */
const judged = new WeakMap<Db, { state: string; known: OutdatedPeriods }>();

/** Why finalised periods, and those that they rest on, no longer fit. */
function* judge(db: Db, periods: readonly ArgePeriodRow[], moment: Moment): Steps<OutdatedPeriods> {
  // Read before judging, which may pause. If something is written during a pause, the answers are
  // stored under the older version and the next call drops them.
  const state = dataVersionOf(db);
  const before = judged.get(db);
  // A copy, so a judgement still under way never shows its half-filled map to another call; the
  // map is put in place only when complete.
  const known = new Map(before?.state === state ? before.known : []);
  yield* judgeInto(known, db, periods, moment);
  judged.set(db, { state, known });
  return known;
}

/**
 * Fills the map depth first. An entry of null means judged and still fitting, while no entry means
 * not judged or without a stored result. That is why the test below is has and not get.
 */
function* judgeInto(
  known: Map<string, string | null>,
  db: Db,
  periods: readonly ArgePeriodRow[],
  moment: Moment,
): Steps<void> {
  for (const period of periods) {
    const saved = known.has(period.id) ? null : storedAmounts(period, UNMARKED);
    if (!saved) continue;
    const name = `${period.fiscalYear} ${ARGE_IND_DEDUCTION_LABELS[period.deductionKind]} (kesinleşmiş)`;
    const today = yield* calculate(db, period, moment, UNMARKED);
    // Runs from changed amounts to lost certainty to corrected books, and stops at the first
    // reason found. The second calculation, for the books, is therefore made only when the first
    // two find nothing.
    const changed =
      outdatedBy(name, basisOf(saved), basisOf(today), RENEW) ??
      doubtSince(name, saved, today) ??
      (yield* changedByBooks(db, period, saved, moment));
    // Known before the others are asked: the two columns of a year rest on each other.
    known.set(period.id, changed);
    // A period with a reason of its own keeps it, and the periods it rests on are not asked on its
    // behalf.
    if (changed) continue;
    const others = restsOn(db, period);
    yield* judgeInto(known, db, others, moment);
    const cause = others.map(({ id }) => known.get(id)).find(Boolean);
    // Replaces the null set above. If A rests on B and B on C, and only C has changed, B's message
    // ends with C's and A's with B's, so the root cause stands last.
    if (cause) known.set(period.id, `${name} güncel olmayan bir hesaba dayanıyor. ${cause}`);
  }
}

export type SettledResearch = Settled<StoredAmounts> & { period: ArgePeriodRow };

/** The finalised ones of some periods. */
export function* settledResearch(
  db: Db,
  periods: readonly ArgePeriodRow[],
  moment: Moment,
): Steps<SettledResearch[]> {
  const outdated = yield* judge(db, periods, moment);
  // Periods without a stored result drop out, as flatMap adds nothing for an empty array.
  return periods.flatMap((period) => {
    const result = storedAmounts(period, outdated);
    return result ? { period, result, outdated: outdated.get(period.id) ?? null } : [];
  });
}

export function* buildHesapView(
  db: Db,
  period: ArgePeriodRow,
  moment: Moment,
  open?: OpenResults,
): Steps<ArgeHesapView> {
  // The periods it rests on are passed in too, because judging skips a period without a stored
  // result and would not reach them through it.
  const outdated = yield* judge(db, [period, ...restsOn(db, period)], moment);
  const result = yield* calculate(db, period, moment, outdated, open);
  const why = outdated.get(period.id) ?? null;
  // For a finalised period the judgement has already weighed the books. An open one gets no
  // judgement, so its fresh result is held against the corrected books here.
  const warning = period.finalizedAt ? why : yield* changedByBooks(db, period, result, moment);
  // Puts the warning ahead of the result's own points, for the fresh and the saved result alike.
  const noted = ({ attention, ...rest }: ArgeSonucu): ArgeSonucu => ({
    ...rest,
    attention: warning ? [warning, ...attention] : attention,
  });
  const saved = storedResult(period);
  return {
    ...noted(result),
    saved: saved && noted(settledFigures(saved, why)),
    changedSinceSaved: why !== null,
  };
}
