import type { BookAccountSummary, BookEngineEntry } from '#engine/analiz/books/records.ts';
import { type BookEntryKind, SALES_KINDS, SPENDING_KINDS } from '#shared/analiz/defter/entries.ts';
import { GV_TARIFE_ORAN_1, YOUNG_OWNER_EXEMPTION_CODE } from '#shared/analiz/defter/parameters.ts';
import { type BookPart, bookParts } from '#shared/analiz/defter/spans.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addMonthsClamped, monthOf } from '#shared/dates/months.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { lawDayWithin } from '#shared/parametre/tax-year.ts';
import { type ParameterSet, parameterDecimal, resolveParameter } from '#shared/parametre/versions.ts';
import type { Db } from '../../db/connection.ts';
import { companyYears, namedFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import {
  changedQuarter,
  differingQuarter,
  differingWithholdings,
  differingYear,
  type FiledIncome,
  type FormerProfit,
  filedIncome,
  fitsProfit,
  shortYear,
} from './filed-income.ts';
import { formerEntries, type KeptEntry, provenChange } from './former-books.ts';
import type { BookYear } from './year.ts';

interface BookOfReturns {
  period: FiscalPeriodRow;
  year: BookYear;
  /** What is looked at: returns of later months have their own. */
  until: string;
  parameters: ParameterSet;
  summaryOf(part: BookPart): Steps<BookAccountSummary | null>;
  /** What the year before has lost. */
  lossBefore(): Steps<Decimal | null>;
}

const LOWERS_PROFIT: readonly BookEntryKind[] = ['gider', 'emtia_alis'];

/** What some entries bring to the profit of a part. */
const profitOf = (entries: readonly BookEngineEntry[], { startDate, endDate }: BookPart): Decimal =>
  entries.reduce((sum, { kind, earnedOn, amount }) => {
    if (earnedOn === null || earnedOn < startDate || earnedOn > endDate) return sum;
    if (SALES_KINDS.includes(kind)) return sum.plus(amount);
    return LOWERS_PROFIT.includes(kind) ? sum.minus(amount) : sum;
  }, ZERO);

const withheldFrom = (entries: readonly BookEngineEntry[], { startDate, endDate }: BookPart): Decimal =>
  entries.reduce(
    (sum, { kind, earnedOn, withholding }) =>
      SALES_KINDS.includes(kind) && earnedOn !== null && earnedOn >= startDate && earnedOn <= endDate
        ? sum.plus(withholding)
        : sum,
    ZERO,
  );

const YEARS_EXEMPT = 3;

/** What a young owner is exempt of, and whether the business is known to be as new as that asks. */
function youngOwner(db: Db, part: BookPart, { period, parameters }: BookOfReturns) {
  const { beganOn } = companyYears(db, period.companyId);
  const amount = parameterDecimal(
    resolveParameter(parameters, YOUNG_OWNER_EXEMPTION_CODE, lawDayWithin(part, part.endDate)),
  );
  const isYoung = !beganOn || addMonthsClamped(beganOn, 12 * YEARS_EXEMPT) > part.startDate;
  return amount && isYoung ? { amount, isSure: beganOn !== null } : null;
}

/** What may lower the base of a provisional return that doesn't tell its profit. */
function* deductionsOf(
  db: Db,
  filed: FiledIncome,
  part: BookPart,
  profit: Decimal,
  book: BookOfReturns,
): Steps<Decimal[]> {
  const deductions: Decimal[] = [];
  const loss = yield* book.lossBefore();
  if (loss) deductions.push(loss);
  const exempt = youngOwner(db, part, book)?.amount;
  // A return without a base tells of an exempt profit or of a loss: that of which the book has changed since is in question.
  const hasChanged = book.year.entries.some(({ id, date }) => id > filed.id && date <= part.endDate);
  if (exempt && (profit.gt(exempt) || !hasChanged)) deductions.push(exempt);
  return deductions;
}

/** Single entries, in months that the book held already: what else came later may be the lists of which the return was made. */
function isBeside(added: readonly KeptEntry[], former: readonly KeptEntry[]): boolean {
  const isHeld = ({ date }: KeptEntry) => former.some((kept) => monthOf(kept.date) >= monthOf(date));
  return added.length < former.length && added.every(isHeld);
}

export interface ReturnNote {
  /** Of the return. */
  id: string;
  text: string;
}

interface IncomeReturnNotes {
  all: readonly string[];
  /** Of them, that of the year's annual return. */
  ofYear: ReturnNote | null;
}

/** What of the returns of profit and withheld tax doesn't fit the book of a fiscal year, up to a day. */
export function* incomeReturnNotes(db: Db, book: BookOfReturns): Steps<IncomeReturnNotes> {
  const { period, year, until, parameters, summaryOf } = book;
  const { companyId } = period;
  const returns = filedIncome.get().of(db, companyId);
  const cancelled = year.cancelled();
  if (!returns.length || !(year.entries.length || cancelled.length)) return { all: [], ofYear: null };
  const years = companyYears(db, companyId);
  const { startDate, endDate } = years.fiscalYearOf(period);
  const quarters = years.taxQuartersOf({ startDate, endDate });
  const written = [...year.entries, ...cancelled];
  const holdsAll = (lastDay: string) =>
    quarters.every(
      (quarter) =>
        quarter.startDate > lastDay ||
        quarter.endDate < (years.beganOn ?? '') ||
        written.some(({ date }) => date >= quarter.startDate && date <= quarter.endDate),
    );
  const annual = returns.find(
    ({ kind, periodLabel, periodId }) =>
      kind === 'yillik' &&
      namedFiscalYear(db, companyId, Number(periodLabel), periodId).startDate === startDate,
  );
  const filedOf = (label: string | undefined) =>
    years.taxQuarterNamed(label ?? '')?.startDate === quarters.find((one) => one.label === label)?.startDate
      ? returns.find(({ kind, periodLabel }) => kind === 'gecici' && periodLabel === label)
      : undefined;
  // A fee or rent counts from the day on which somebody wrote that it was paid.
  const earned = year.entries.map((entry) => ({ ...entry, writtenAt: entry.changedAt }));
  const formerProfits = (filed: FiledIncome, part: BookPart, { profit, withholding }: BookAccountSummary) => {
    const found: FormerProfit[] = [];
    const changed = (some: readonly KeptEntry[]) => ({
      profit: profitOf(some, part),
      withheld: withheldFrom(some, part),
    });
    const goneSince = cancelled.filter(({ changedAt }) => changedAt >= filed.filedOn);
    provenChange(filed, earned, goneSince, ({ since, gone }) => {
      const [more, less] = [changed(gone), changed(since)];
      found.push({
        profit: (profit.value ?? ZERO).plus(more.profit).minus(less.profit),
        withheld: (withholding.onIncome.value ?? ZERO).plus(more.withheld).minus(less.withheld),
        hasLost: gone.length > 0,
        isSince:
          since.every(({ id }) => id > filed.id) &&
          gone.every(({ changedAt }) => changedAt >= filed.notedAt) &&
          isBeside(since, formerEntries(earned, { since, gone })),
      });
      return null;
    });
    return found;
  };
  // Sales of a whole year with the costs of some months are a list that was loaded in part.
  const hasCostsBesideSales = quarters.every((quarter) => {
    const own = year.entries.filter(({ date }) => date >= quarter.startDate && date <= quarter.endDate);
    const has = (kinds: readonly BookEntryKind[]) => own.some(({ kind }) => kinds.includes(kind));
    return has(SPENDING_KINDS) || !has(SALES_KINDS);
  });
  /** Rents and what the simple method earns are no profit that a return names. Some years have no fourth provisional return. */
  function* isTaxedBusiness({ provisionalTax }: BookAccountSummary): Steps<boolean> {
    const before = provisionalTax ? undefined : bookParts(years, period).at(-2);
    return ((before && (yield* summaryOf(before))?.provisionalTax) ?? provisionalTax)?.applicable ?? false;
  }
  const notes: string[] = [];
  let annualNote: ReturnNote | null = null;
  for (const part of bookParts(years, period)) {
    if (part.endDate > until) continue;
    const quarter = quarters.find((one) => one.endDate === part.endDate);
    const filed = filedOf(quarter?.label);
    const ofYear = part.endDate === endDate ? annual : undefined;
    const summary = filed || ofYear ? yield* summaryOf(part) : null;
    const profit = summary?.profit.value;
    if (!quarter || !summary || !profit) continue;
    const isKnown = summary.profit.status === 'kesin' && !year.mayBeOlder && holdsAll(part.endDate);
    if (filed) {
      const isMadeUp =
        annual !== undefined ||
        quarters.some(({ number, label }) => number > quarter.number && filedOf(label));
      const rate = parameterDecimal(
        resolveParameter(parameters, GV_TARIFE_ORAN_1, lawDayWithin(part, part.endDate)),
      );
      const formers = formerProfits(filed, part, summary);
      const fitting = formers.find((one) => fitsProfit(filed, one.profit, rate));
      const former = fitting ?? formers[0] ?? null;
      const isLast = quarter.endDate === endDate;
      const booked = { summary, former, isKnown: isKnown || fitting !== undefined, rate, isMadeUp, isLast };
      if (differingQuarter(filed, { ...booked, deductions: [] })) {
        const deductions = yield* deductionsOf(db, filed, part, profit, book);
        notes.push(...[differingQuarter(filed, { ...booked, deductions }) ?? []].flat());
      }
      // Once the annual return is filed, that has to hold it.
      if (!booked.isKnown && !annual)
        notes.push(
          ...[
            changedQuarter(
              filed,
              booked,
              formers.find(({ isSince }) => isSince),
            ) ?? [],
          ].flat(),
        );
    }
    yield;
    if (!ofYear) continue;
    const isWhole = isKnown && hasCostsBesideSales && (yield* isTaxedBusiness(summary));
    const short = isWhole
      ? shortYear(ofYear, profit, {
          nonDeductible: summary.nonDeductible.value ?? ZERO,
          fixedAssets: summary.fixedAssetPurchases.value ?? ZERO,
          exempt: youngOwner(db, part, book),
        })
      : null;
    const text = differingYear(ofYear, profit, isKnown, formerProfits(ofYear, part, summary), short);
    annualNote = text ? { id: ofYear.id, text } : null;
  }
  const isOfPart = (month: string) => `${month}-01` >= startDate && `${month}-01` <= until;
  const ofWithheld = differingWithholdings(returns, year.entries, cancelled, isOfPart);
  return { all: [...notes, ...(annualNote ? [annualNote.text] : []), ...ofWithheld], ofYear: annualNote };
}
