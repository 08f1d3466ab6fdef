/*
 * The code gathers what a screen or report needs of one book period: it picks a span, reads the
 * year's entries, adds notes, saved balances and the VAT carried into the year, and has the engine
 * sum them up. It is written as generators that run in steps, and `computeView` runs them through
 * at once. A view may need the view of the year before, for its loss or its leftover VAT, so
 * `bookViewInSteps` can call itself through its helpers. What is worked out of a closed year is
 * kept under that earlier period's id in `changes` and `carriedByBooks`. VAT carried by a return
 * goes before VAT estimated from last year's book, and the stock helpers at the end compare or
 * offer opening stock.
 */
import { bookSummaryInSteps } from '#engine/analiz/books/summary.ts';
import { isProvisionalPart } from '#engine/analiz/books/taxes.ts';
import type { CarriedVat } from '#engine/analiz/books/vat-returns.ts';
import { BOOK_TYPE_DEFS } from '#shared/analiz/defter/book-type-defs.ts';
import { BOOK_SPAN_LABELS, type BookSpan, bookParts, spanOf } from '#shared/analiz/defter/spans.ts';
import type { BookView } from '#shared/contracts/analiz/defter.ts';
import { bookSummarySchema } from '#shared/contracts/analiz/defter-ozeti.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { outdatedBy } from '#shared/money/settled.ts';
import { src } from '#shared/money/source-ref.ts';
import { isAssociationsBusiness, taxedTypeOn } from '#shared/sirket/companies/association-business.ts';
import { bookTypeOn } from '#shared/sirket/companies/company-types.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { formatMoney, formatMoneyMinor, readDecimal } from '#shared/text/display.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { bookTypeOfPeriod } from '../../db/stores/analiz/book-types.ts';
import { findActiveBookSummary, listBookSummaries } from '../../db/stores/analiz/books.ts';
import { knownUntilWritten } from '../../db/stores/known-until-written.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { type FiscalPeriodRow, listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { periodOf } from '../context/records.ts';
import { carsWithVat } from './car-notes.ts';
import { carriedVat } from './carried-vat.ts';
import { incomeReturnNotes, type ReturnNote } from './filed-income-notes.ts';
import { carriedTooMuch, carriedTooMuchText, deductibleLater, filedVat } from './filed-vat.ts';
import { lateDocumentsNote } from './late-documents.ts';
import { balancesFromMinor, toBookSummaryRecord, toEngineEntry } from './records.ts';
import { isOutdatedRun, listRunsOfPeriod } from './run-list.ts';
import { type BookYear, bookYearInSteps, writtenBefore } from './year.ts';

/** What was entered decides how a period's books were kept. */
const HOLDS_ENTRIES =
  'Şirket kartında bilanço esası seçili; bu dönemde defter kaydı ya da özet girişi olduğu için dönem eski defterinde kalır. Bilanço esasına bu dönemin başında geçildiyse onları iptal edip mizan yükleyin; sonraki yıl geçilecekse bir şey yapmanız gerekmez.';

export interface BookViewWithGaps extends BookView {
  /** Of `BookYear`. */
  perhapsLacking: readonly string[];
  /** Of `BookSummaryInput`. */
  ofRent: string | undefined;
  /** Why the year's annual return doesn't fit it. */
  ofAnnualReturn: ReturnNote | null;
}

/** The book of a period summed up for one of its spans, with everything that a screen or report tells of it. */
export function* bookViewInSteps(
  db: Db,
  companyId: string,
  periodId: string,
  requested?: BookSpan,
  today?: string,
): Steps<BookViewWithGaps> {
  const company = requireCompany(db, companyId);
  const period = periodOf(db, periodId, companyId);
  const bookType = bookTypeOfPeriod(db, companyId, periodId);
  const parts = bookParts(companyYears(db, companyId), period);
  // A span that is missing or that this period doesn't have gives the last part. The calls for the
  // year before pass no span and rely on this.
  const part = parts.find((one) => one.span === requested) ?? parts.at(-1);
  if (!part) throw new RangeError(`Aralığı olmayan dönem: ${period.label}`);
  const { span } = part;
  const saved = findActiveBookSummary(db, companyId, periodId, span);
  // The loose comparison covers both no saved summary and a summary without opening stock. A saved
  // stock of 0 is a count and is still compared.
  const stock =
    saved?.openingStockMinor == null ? null : openingStockChange(db, period, saved.openingStockMinor);
  const lastRun = listRunsOfPeriod(db, companyId, periodId).find((run) => run.span === span) ?? null;
  const { set: parameters } = legalParameterSet(db);
  // The year is read once; `partOf` then cuts the requested span from it, and other spans for the
  // notes on returns.
  const year = yield* bookYearInSteps(db, period, bookType);
  const ofPart = year.partOf(part, today);
  const notes = [...(ofPart.notes ?? []), ...(yield* lateDocumentsNote(db, companyId))];
  // These facts hold for each span of the period, so they are shared by the main summary and by
  // those that `summaryOf` makes. The tax type is that of the period's last day.
  const ofCompany = {
    companyType: taxedTypeOn(company, period.endDate),
    ofAssociation: isAssociationsBusiness(company.companyType, company.name),
    name: company.name,
    naceCode: company.naceCode,
    bookType,
    hasCountedNoGoods: hasCountedNoGoods(db, companyId),
    parameters,
  };
  // It takes the row as an argument because other spans have saved balances of their own. The
  // outdated text is left undefined where no opening stock was saved or where it still fits.
  const balancesOf = (row: typeof saved) =>
    row
      ? {
          ...balancesFromMinor(row, row.id, row.source),
          openingStockOutdated:
            row.openingStockMinor === null
              ? undefined
              : openingStockChange(db, period, row.openingStockMinor)?.outdated,
        }
      : null;
  const ofReturns = yield* incomeReturnNotes(db, {
    period,
    year,
    until: part.endDate,
    parameters,
    // The span on screen reuses `ofPart`; another one is cut from the same year and gets the
    // balances saved for it.
    summaryOf(one) {
      const own = one.span === span ? ofPart : year.partOf(one, today);
      const balances = balancesOf(findActiveBookSummary(db, companyId, periodId, one.span));
      return bookSummaryInSteps({ ...ofCompany, ...own, balances });
    },
    // The loss is handed on as a positive number: a profit of -5,000 gives 5,000. A profit, a
    // zero, an unknown figure, a year on the balance sheet basis or no earlier period gives null.
    *lossBefore() {
      const before = companyYears(db, companyId).openingOf(period);
      if (!before || bookTypeOfPeriod(db, companyId, before.id) === 'bilanco') return null;
      const view = yield* bookViewInSteps(db, companyId, before.id);
      const profit = readDecimal(view.summary?.profit.value);
      return profit?.lt(0) ? profit.neg() : null;
    },
  });
  const warnings = [...ofReturns.all, ...notes];
  // The note on the balance sheet basis stands first when the company card has that basis on the
  // period's last day. `carriedByBook` runs only if no return gave a carry, which spares building
  // last year's view.
  const summed = yield* bookSummaryInSteps({
    ...ofCompany,
    ...ofPart,
    notes: bookTypeOn(company, period.endDate) === 'bilanco' ? [HOLDS_ENTRIES, ...warnings] : warnings,
    balances: balancesOf(saved),
    carriedVat: (yield* carriedByReturn(db, period, year)) ?? (yield* carriedByBook(db, period)),
  });
  // Entries that may belong to an older year make a final profit an estimate. Only the status
  // changes, in a copy; the amount stays.
  const isUnsure = year.mayBeOlder && summed?.profit.status === 'kesin';
  const summary = isUnsure ? { ...summed, profit: { ...summed.profit, status: 'tahmini' as const } } : summed;
  // The label and the profit rule are taken out here so that they don't reach the view under their
  // old names through `...def`.
  const { label: bookTypeLabel, profit: profitRule, ...def } = BOOK_TYPE_DEFS[bookType];
  const summaryDto = summary && bookSummarySchema.parse(figuresToDto(summary));
  // Without a saved opening stock the offer is whatever `openingStockOf` finds. With one, an offer
  // appears only if last year's closing count differs from it.
  return {
    ...def,
    companyId,
    companyName: company.name,
    bookType,
    bookTypeLabel,
    profitRule,
    periodId,
    periodLabel: period.label,
    year: period.year,
    span,
    endDate: part.endDate,
    spans: parts.map((one) => ({
      code: one.span,
      label: one.label,
      provisional: isProvisionalPart(one, parameters),
      note: one.note,
    })),
    summary: summaryDto,
    record: saved ? toBookSummaryRecord(saved) : null,
    openingStockOffer: saved?.openingStockMinor == null ? openingStockOf(db, period) : (stock?.offer ?? null),
    lastRun,
    lastRunOutdated: lastRun !== null && isOutdatedRun(db, lastRun.id, summaryDto),
    perhapsLacking: ofPart.perhapsLacking,
    ofRent: ofPart.ofRent,
    ofAnnualReturn: ofReturns.ofYear,
  };
}

export const computeView = (...of: Parameters<typeof bookViewInSteps>): BookViewWithGaps =>
  atOnce(bookViewInSteps(...of));

/**
 * What the return before the book's first VAT carries over: whoever came amid a year has brought his last return, not those
 * of the whole year.
 */
function* carriedByReturn(db: Db, period: FiscalPeriodRow, year: BookYear): Steps<CarriedVat | null> {
  const { entries, firstMonth } = year;
  // The loop finds the earliest month from `firstMonth` on that has an entry with VAT, in whatever
  // order the entries come. With a first month of 2026-01 and VAT in May and April it ends at
  // 2026-04; without any VAT it stays empty.
  let begun = '';
  for (const { date, vat } of entries) {
    const month = monthOf(date);
    if (month >= firstMonth && (!begun || month < begun) && !vat.isZero()) begun = month;
  }
  const { into } = carriedVat.get();
  // An empty `begun` compares as smaller than any month, so a year without VAT falls back to the
  // first month, as does one whose VAT starts there.
  const ofBegun = begun > firstMonth ? into(db, period.companyId, begun) : null;
  const carried = ofBegun ?? into(db, period.companyId, firstMonth);
  // Last year's changes matter only to a carry into the first month. One found for a later month,
  // or one that already has a flaw, is returned as it is.
  if (!carried || ofBegun || carried.flaw) return carried;
  const { late, excess } = yield* changedSince(db, period);
  if (!late.gt(0) && !excess.gt(0)) return carried;
  // `late` is VAT that last year's book gained after its returns. Of 1,000, if 300 is still not
  // deducted, `left` is 300 and the other 700 is added to the carry, so 5,000 becomes 5,700. The
  // minimum is needed because `notDeducted` also counts this year's own entries and can exceed
  // `late`.
  const left = Decimal.min(notDeducted(db, period, entries, late), late);
  const since = late.minus(left);
  const amount = carried.amount.plus(since);
  const flaws = [
    ...(left.gt(0)
      ? [
          `Önceki yılın defterinde KDV beyannamelerinin indirmediği ${formatMoney(left)} KDV var ve burada indirilmedi. Beyannamelerden sonra gelen belgelerinse deftere yazıldıkları ayın beyannamesinde indirilir (KDVK md. 29/3).`,
        ]
      : []),
    ...(excess.gt(0) ? [carriedTooMuchText(excess)] : []),
  ];
  // The source gets a new label and amount only when something was added, so that it agrees with
  // the amount beside it. With no flaws the joined text is empty and becomes null.
  return {
    amount,
    source: since.gt(0)
      ? {
          ...carried.source,
          label: `${carried.source.label}; sonraki beyannamede indirilen ${formatMoney(since)} ile`,
          amount,
        }
      : carried.source,
    flaw: flaws.join(' ') || null,
  };
}

/** The returns of a period's fiscal year and the entries that they have to tell of. */
function declaredYear(db: Db, period: FiscalPeriodRow, entries: BookYear['entries']) {
  const { companyId } = period;
  const { startDate, endDate } = companyYears(db, companyId).fiscalYearOf(period);
  // Days are compared as ISO text. A return counts only if every month of its period begins within
  // the fiscal year, so one that reaches over the year's edge is left out.
  const isOfYear = (day: string) => day >= startDate && day <= endDate;
  return {
    startDate,
    returns: filedVat
      .get()
      .of(db, companyId)
      .filter(({ periodLabel }) => monthsOfPeriod(periodLabel).every((month) => isOfYear(`${month}-01`))),
    own: entries.filter(({ date }) => isOfYear(date)),
  };
}

/** What the returns of a period's fiscal year leave to deduct of its entries and of what was left before. */
function notDeducted(
  db: Db,
  period: FiscalPeriodRow,
  entries: BookYear['entries'],
  leftBefore?: Decimal,
): Decimal {
  const { companyId } = period;
  const { startDate, returns, own } = declaredYear(db, period, entries);
  // Cars are looked for among all the entries and then removed from the year's own by identity, so
  // the list passed here must hold the same objects as `own`.
  const cars = carsWithVat(requireCompany(db, companyId).naceCode, entries);
  return deductibleLater(
    returns,
    own.filter((entry) => !cars.includes(entry)),
    carriedVat.get().into(db, companyId, monthOf(startDate))?.amount ?? ZERO,
    leftBefore,
  );
}

interface ChangedSince {
  /** What last year's book has gained to deduct. */
  late: Decimal;
  /** What its returns carry on too much for its sales. */
  excess: Decimal;
}

/** By the period that they close. */
const changes = knownUntilWritten<ChangedSince>();

/** How last year's book has changed since its returns were filed. */
function* changedSince(db: Db, period: FiscalPeriodRow): Steps<ChangedSince> {
  const { companyId } = period;
  const years = companyYears(db, companyId);
  const before = years.openingOf(period);
  const bookType = before && bookTypeOfPeriod(db, companyId, before.id);
  // Without an earlier period, or with one on the balance sheet basis, there is no book to compare
  // with its returns, and nothing counts as changed.
  if (!before || !bookType || bookType === 'bilanco') return { late: ZERO, excess: ZERO };
  const known = changes(db);
  const told = known.get(before.id);
  // A plain truth test is enough since the stored value is an object, even when both of its sums
  // are zero.
  if (told) return told;
  const { entries } = yield* bookYearInSteps(db, before, bookType);
  const { returns, own } = declaredYear(db, before, entries);
  const { naceCode } = requireCompany(db, companyId);
  // The entries of the time before are passed as a function, so they are read from the database
  // only if `carriedTooMuch` asks for them.
  const excess = carriedTooMuch(returns, own, {
    entriesBefore: () => writtenBefore(db, before).map((row) => toEngineEntry(row, bookType)),
    neverDeducted: (some) => carsWithVat(naceCode, some),
  });
  // `before` and its own entries are passed here, not the current period, and no `leftBefore`:
  // this is what last year's returns left undeducted of last year's book.
  const changed = { late: notDeducted(db, before, entries), excess };
  known.set(before.id, changed);
  return changed;
}

/** By the period that they close. */
const carriedByBooks = knownUntilWritten<CarriedVat | null>();

/** Where no return tells it, last year's books know what VAT they left over. */
export function* carriedByBook(db: Db, period: FiscalPeriodRow): Steps<CarriedVat | null> {
  const { companyId } = period;
  const before = companyYears(db, companyId).openingOf(period);
  if (!before) return null;
  const known = carriedByBooks(db);
  const told = known.get(before.id);
  // Null is a stored answer here and means that nothing is carried, so only undefined leads to a
  // new calculation.
  if (told !== undefined) return told;
  // A year on the balance sheet basis has its carry estimated by `filedVat`. For another one its
  // whole view is built, which may in turn look for a carry from the year before it.
  const amount =
    bookTypeOfPeriod(db, companyId, before.id) === 'bilanco'
      ? filedVat.get().estimatedCarry(db, companyId, before.id)
      : readDecimal((yield* bookViewInSteps(db, companyId, before.id)).summary?.vat.carriedForward.value);
  // A missing, zero or negative amount carries nothing. A positive one always comes with a flaw,
  // as it was derived from the books and not from a return.
  const carried = amount?.gt(0)
    ? {
        amount,
        source: src('kayit', before.id, `${before.label} defterinden devreden KDV`, { amount }),
        flaw: `${before.label} defterinden devreden ${formatMoney(amount)} indirildi; beyan edilen tutar için önceki ayın KDV beyannamesini Beyannamelere kaydedin.`,
      }
    : null;
  known.set(before.id, carried);
  return carried;
}

function hasCountedNoGoods(db: Db, companyId: string): boolean {
  const counted = listFiscalPeriods(db, companyId)
    .flatMap(({ id }) => listBookSummaries(db, { companyId, periodId: id }))
    .filter(({ openingStockMinor, closingStockMinor }) => (openingStockMinor ?? closingStockMinor) !== null);
  // At least one closing count must be 0 and no stock may be other than 0 or null. An opening of 0
  // alone isn't enough, and an opening of 500 with a closing of 0 fails as well.
  return (
    counted.some(({ closingStockMinor }) => closingStockMinor === 0) &&
    counted.every(({ openingStockMinor, closingStockMinor }) => !openingStockMinor && !closingStockMinor)
  );
}

/** Every part of a year begins with the stock of its first day, which last year's inventory counted. */
function openingStockOf(db: Db, period: FiscalPeriodRow): BookView['openingStockOffer'] {
  const { companyId } = period;
  const years = companyYears(db, companyId);
  const { startDate } = years.fiscalYearOf(period);
  // The first months of a year may be a period of their own.
  const others = listFiscalPeriods(db, companyId).filter(
    (one) => one.id !== period.id && years.fiscalYearOf(one).startDate === startDate,
  );
  const counted = closingSummaryBefore(db, period);
  // The period's own summaries are searched before those of other periods in the same fiscal year,
  // and the first usable opening stock wins.
  for (const one of [period, ...others])
    for (const { openingStockMinor: amountMinor, span, updatedAt } of listBookSummaries(db, {
      companyId,
      periodId: one.id,
    })) {
      const part = bookParts(years, one).find((own) => own.span === span);
      const label = part?.label ?? BOOK_SPAN_LABELS[spanOf(span)];
      // Who has corrected the inventory since begins no further part with the old one.
      const isCorrected = counted?.saved.closingStockMinor != null && counted.saved.updatedAt > updatedAt;
      // A stock of 0 is offered too, since only null means that none was entered. If the closing
      // count was saved later than this summary, the summary is passed over and the search may end
      // at the closing count below.
      if (amountMinor !== null && !isCorrected) return { amountMinor, from: `${label} özetinde` };
    }
  return closingStockBefore(db, period);
}

/** What was saved of the last days before the fiscal year. */
function closingSummaryBefore(db: Db, period: FiscalPeriodRow) {
  const { companyId } = period;
  const years = companyYears(db, companyId);
  // For a fiscal year that starts on 2026-01-01 this is 2025-12-31, the day on which an archived
  // period must end to be taken.
  const lastDay = addDays(years.fiscalYearOf(period).startDate, -1);
  // Goods that a year in the archive has counted are there all the same.
  const before =
    years.openingOf(period) ??
    listFiscalPeriods(db, companyId, { includeArchived: true }).find(({ endDate }) => endDate === lastDay);
  // Only the summary of the last part is read, because the stock at the end of an earlier part
  // isn't that of the year's end.
  const lastSpan = before && bookParts(years, before).at(-1)?.span;
  const saved = lastSpan && findActiveBookSummary(db, companyId, before.id, lastSpan);
  return saved ? { saved, label: before.label } : null;
}

/** The goods that were counted on the last day before the fiscal year. */
function closingStockBefore(db: Db, period: FiscalPeriodRow): BookView['openingStockOffer'] {
  const { saved, label } = closingSummaryBefore(db, period) ?? {};
  // Null means not counted and gives no offer, while a count of 0 gives an offer of 0.
  return saved?.closingStockMinor == null
    ? null
    : { amountMinor: saved.closingStockMinor, from: `${label} dönem sonunda` };
}

/** A saved opening stock stays; it no longer fits once the year before ends with another one. */
function openingStockChange(db: Db, period: FiscalPeriodRow, saved: number) {
  const offer = closingStockBefore(db, period);
  // Both sums are compared in the form in which the message shows them. Without a closing count to
  // compare with, the saved stock isn't called outdated.
  const outdated =
    offer &&
    outdatedBy(
      `${period.label} dönem başı emtia mevcudu`,
      { 'önceki dönem sonu mevcudu': formatMoneyMinor(saved) },
      { 'önceki dönem sonu mevcudu': formatMoneyMinor(offer.amountMinor) },
      'Dönem özetinde dönem başı mevcudunu güncelleyin.',
    );
  return outdated ? { outdated, offer } : null;
}
