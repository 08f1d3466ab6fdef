/*
 * Registers the handlers for fiscal periods and holds those that list, create, correct, open and
 * close one. Creating and updating take the same path: the days are checked and give the length
 * and label, the year must fit them, and they must not be taken by another period. An update also
 * requires open months and a book whose entries stay inside the new days. The checks come before
 * the save, which is followed by the audit record and the notice that data changed. Month locks
 * and bulk actions are wired in from their own modules.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  periodsBulkArchive,
  periodsBulkDelete,
  periodsBulkRestore,
} from '#shared/contracts/sirket/archiving.ts';
import {
  periodsClosed,
  periodsCloseMonth,
  periodsCreate,
  periodsList,
  periodsLocks,
  periodsReopenMonth,
  periodsSetStatus,
  periodsUpdate,
} from '#shared/contracts/sirket/periods.ts';
import { VERI_TURLERI } from '#shared/data/data-kinds.ts';
import { monthOf, monthRange } from '#shared/dates/months.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import type { PeriodDays } from '#shared/sirket/periods/fiscal-year.ts';
import { formatPeriod } from '#shared/sirket/periods/periods.ts';
import { refusedDays } from '#shared/sirket/periods/refused-days.ts';
import { monthsOfDays } from '#shared/sirket/periods/year-days.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { fiscalPeriods } from '../../db/schema/index.ts';
import { analysedPeriods } from '../../db/stores/analiz/analysis-runs.ts';
import { recordedBookTypes } from '../../db/stores/analiz/book-types.ts';
import { bookEntryOutside } from '../../db/stores/linkage.ts';
import { withPartsOfYears } from '../../db/stores/sirket/company-profile.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import {
  type FiscalPeriodRow,
  findPeriodOfDays,
  getFiscalPeriod,
  listClosedPeriods,
  listFiscalPeriods,
  listPeriodLocks,
} from '../../db/stores/sirket/periods.ts';
import { companyIdsEvenArchived, type HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus, requireActiveCompany } from '../../router/guards.ts';
import { assertMonthOpen } from '../../router/month-check.ts';
import type { Router } from '../../router/router.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { archivePeriods, deletePeriods, restorePeriods } from './bulk-actions.ts';
import { closeMonth, reopenMonth } from './month-locks.ts';
import { yearInTheWay } from './year-in-the-way.ts';

export function registerPeriodService(router: Router): void {
  router.handle(periodsList, list);
  router.handle(periodsCreate, createPeriod);
  router.handle(periodsUpdate, updatePeriod);
  router.handle(periodsSetStatus, setStatus);
  // Archived companies are included in the scope, so their locks can still be read; the closed
  // periods below are listed by the same rule.
  router.handle(periodsLocks, ({ year }, ctx) => listPeriodLocks(ctx.db, year, companyIdsEvenArchived(ctx)));
  router.handle(periodsClosed, ({ year }, ctx) =>
    listClosedPeriods(ctx.db, year, companyIdsEvenArchived(ctx)),
  );
  router.handle(periodsCloseMonth, closeMonth);
  router.handle(periodsReopenMonth, reopenMonth);
  router.handle(periodsBulkArchive, archivePeriods);
  router.handle(periodsBulkRestore, restorePeriods);
  router.handle(periodsBulkDelete, deletePeriods);
}

function list({ companyId, includeArchived }: InputOf<typeof periodsList>, ctx: HandlerContext) {
  // Book types and analysed periods are loaded once for the company and then looked up by period
  // id. A period without a recorded type gets undefined.
  const types = recordedBookTypes(ctx.db, companyId);
  const analysed = analysedPeriods(ctx.db, companyId);
  const periods = listFiscalPeriods(ctx.db, companyId, { includeArchived });
  return withPartsOfYears(ctx.db, [companyId])(periods).map((period) => ({
    ...period,
    bookType: types.get(period.id),
    analysed: analysed.has(period.id),
  }));
}

export function createPeriod(input: InputOf<typeof periodsCreate>, ctx: HandlerContext) {
  const { year, fiscalYearEnd = null } = input;
  requireActiveCompany(ctx, input.companyId, 'dönem');
  // Missing days are filled in from the company's fiscal years. The length is then counted from
  // the days: 2026-05-12 to 2026-12-31 gives 8 months, even if 12 were chosen.
  const values = namedPeriod({ year, ...companyYears(ctx.db, input.companyId).daysOf(input), fiscalYearEnd });
  assertYearFits(ctx, input.companyId, values);
  assertDaysFree(ctx, input.companyId, values);
  // The standard label steps in for null or undefined; an empty string would be kept, so a blank
  // label must have been turned into one of these before it gets here.
  const label = input.label ?? values.label;
  const period = saveWithHistory(fiscalPeriods, { companyId: input.companyId, ...values, label }, ctx.repo);
  const { id, companyId } = period;
  auditRecord(ctx, { table: 'fiscal_periods', id, companyId, after: period });
  // Ledgers and bank statements of its days may have come before it.
  veriDegisti(ctx, { companyId, periodId: id, turler: ['muavin', 'ekstre'] });
  return period;
}

/** A period's length and its standard label follow from its days. */
function namedPeriod(days: Omit<PeriodDays, 'status'> & { year: number }) {
  // The days have to be accepted before months are counted and a label is formed from them; the
  // error names the field at fault.
  const refused = refusedDays(days);
  if (refused) throw fieldError(refused.path, refused.message);
  const period = { ...days, interimMonths: monthsOfDays(days) };
  return { ...period, label: formatPeriod(period) };
}

/** A period bears the name of a calendar year into which its fiscal year reaches. */
function assertYearFits(
  { db }: HandlerContext,
  companyId: string,
  { year, startDate, endDate, fiscalYearEnd }: PeriodDays & { year: number },
): void {
  // The fiscal year around the period's end widens the range. With one from July 2026 to June
  // 2027, the half year from 2027-01-01 may still be called 2026.
  const fiscalYear = companyYears(db, companyId).fiscalYearAt(endDate);
  // Dates written as year, month and day sort in calendar order as plain strings, so the first and
  // last give the earliest and latest year. Days from 2025-07-01 to 2026-06-30 allow both 2025 and
  // 2026.
  const days = [startDate, fiscalYearEnd ?? endDate, fiscalYear.startDate, fiscalYear.endDate].sort();
  const [first, last] = [days.at(0), days.at(-1)].map((day) => Number(day?.slice(0, 4)));
  if (first === undefined || last === undefined || (year >= first && year <= last)) return;
  throw fieldError(
    'year',
    `Dönemin günleri ${first === last ? first : `${first}–${last}`} yılında; yılı da öyle yazın.`,
  );
}

/**
 * The id is passed when a period is updated, so that it doesn't collide with itself. A new period
 * has none, and any match is a conflict.
 */
function assertDaysFree(ctx: HandlerContext, companyId: string, days: PeriodDays, id?: string): void {
  const taken = findPeriodOfDays(ctx.db, companyId, days);
  // Overlap is looked for when no period with the same days was found; otherwise the more exact
  // messages below apply.
  const otherYear = taken ? null : yearInTheWay(ctx.db, companyId, { ...days, id });
  if (otherYear) throw fieldError('startDate', otherYear);
  if (!taken || taken.id === id) return;
  // An archived period still keeps its place. It gets its own message because the way out is to
  // restore or delete it, not to choose another year.
  if (taken.status === 'arsiv')
    throw fieldError(
      'year',
      'Bu yıl ve uzunlukta bir dönem arşivde duruyor. Yeni dönem açmak yerine Şirketler ekranında "Arşivdekileri göster" ile işaretleyip "Seçilileri geri al" deyin ya da önce kalıcı silin.',
      { issue: 'Bu dönem arşivde; geri alın.' },
    );
  throw fieldError('year', 'Bu şirket için aynı yıl ve uzunlukta bir dönem zaten var.', {
    issue: 'Bu yıl ve dönem uzunluğu zaten tanımlı.',
  });
}

/**
 * Both updating and changing the status begin here, so an archived period is refused before
 * anything else about the request is judged.
 */
function requirePeriod(ctx: HandlerContext, id: string): FiscalPeriodRow {
  const period = getFiscalPeriod(ctx.db, id);
  if (!period) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Dönem'));
  if (period.status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Dönem arşivde. Önce dönemi arşivden çıkarın.');
  return period;
}

function updatePeriod(input: InputOf<typeof periodsUpdate>, ctx: HandlerContext) {
  const { id, version, year, startDate, endDate, fiscalYearEnd = null, reason } = input;
  const before = requirePeriod(ctx, id);
  const { companyId } = before;
  requireActiveCompany(ctx, companyId, 'dönem');
  const values = namedPeriod({ year, startDate, endDate, fiscalYearEnd });
  assertYearFits(ctx, companyId, values);
  // Old and new days both count: a period can neither leave a closed month nor reach into one.
  // Moving the start from January to May 2026 still requires January to April to be open.
  for (const days of [before, values])
    for (const month of monthRange(monthOf(days.startDate), monthOf(days.endDate)))
      assertMonthOpen(ctx.db, companyId, month);
  assertDaysFree(ctx, companyId, values, id);
  // The result is the date of an entry that the new days would leave out. An entry of 2026-06-01
  // with a new start of 2026-07-01 lies before it, so the start is marked; one after the end marks
  // the end.
  const outside = bookEntryOutside(ctx.db, id, values);
  if (outside)
    throw fieldError(
      outside < startDate ? 'startDate' : 'endDate',
      `Dönemin ${formatDateTR(outside)} tarihli defter kaydı yeni günlerin dışında kalıyor. Önce kaydı iptal edin ya da günleri buna göre yazın.`,
    );
  // A label that the program gave follows the days.
  const label = input.label && input.label !== formatPeriod(before) ? input.label : values.label;
  const after = saveWithHistory(fiscalPeriods, { id, version, ...values, label }, ctx.repo, reason);
  auditRecord(ctx, { table: 'fiscal_periods', id, companyId, before, after, reason });
  // A correction can move days in and out of the period, so every kind in VERI_TURLERI is
  // reported, where creation names two.
  veriDegisti(ctx, { companyId, periodId: id, turler: VERI_TURLERI });
  return after;
}

function setStatus(input: InputOf<typeof periodsSetStatus>, ctx: HandlerContext) {
  const before = requirePeriod(ctx, input.id);
  // Opening and closing are the statuses allowed here. The archive has its own handlers, which
  // apply further checks.
  const after = changeStatus(ctx, fiscalPeriods, before, input, ['acik', 'kapali']);
  auditRecord(ctx, {
    table: 'fiscal_periods',
    id: after.id,
    companyId: after.companyId,
    before: { status: before.status },
    after: { status: after.status },
    reason: input.reason,
  });
  return after;
}
