// The dated records of a project. While a support takes a share of one, its amount stays as it is.
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type destekGelirKaydet,
  type destekGelirler,
  type destekGiderKaydet,
  type destekGiderler,
  type destekZamanKaydet,
  type destekZamanlar,
  MOST_PROJECT_ROWS,
} from '#shared/contracts/tesvik/destek/entries.ts';
import { monthEnd } from '#shared/dates/months.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { destekExpenses, destekProjects, destekRevenues, destekTimeEntries } from '../../db/schema/index.ts';
import { isAllocated } from '../../db/stores/tesvik/destek/allocations.ts';
import {
  countDestekExpenses,
  countDestekRevenues,
  countDestekTimeEntries,
  type EntryFilter,
  listDestekExpenses,
  listDestekRevenues,
  listDestekTimeEntries,
} from '../../db/stores/tesvik/destek/entries.ts';
import { findArgeDayOfEntry } from '../../db/stores/tesvik/personel/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireOwned } from '../../router/guards.ts';
import { upsert } from '../../router/records.ts';
import { assertDayCapacity, takesMore } from '../personel/guards.ts';
import { editedOfProject, openProjectOf } from './project-saves.ts';
import { shownStatuses } from './projects.ts';
import { checkChild } from './refs.ts';

/**
 * One type covers the three list requests, so pageFilter may read only the fields that all three
 * of them carry.
 */
type PageInput = InputOf<typeof destekZamanlar | typeof destekGiderler | typeof destekGelirler>;

/**
 * Turns a list request into the filter that both the listing and the counting store functions
 * take. With month '2026-02' the filter starts at '2026-02-01' and ends at monthEnd('2026-02');
 * without a month neither bound is set, and dates don't narrow the list.
 */
function pageFilter(
  { companyId, projectId, month, includeArchived, offset }: PageInput,
  ctx: HandlerContext,
): EntryFilter {
  // The result isn't used: the call is there to stop the request by throwing, so it must stay
  // ahead of any read of the project's entries.
  requireOwned(ctx, destekProjects, { id: projectId, companyId }, 'Proje');
  return {
    projectId,
    statuses: shownStatuses(includeArchived),
    ...(month && { from: `${month}-01`, to: monthEnd(month) }),
    limit: MOST_PROJECT_ROWS,
    offset,
  };
}

/**
 * Takes the two store functions of one entry kind and gives back a handler, so times, expenses and
 * revenues are paged by the same rules.
 */
const pageReader =
  <Row>(
    list: (db: HandlerContext['db'], filter: EntryFilter) => Row[],
    count: (db: HandlerContext['db'], filter: EntryFilter) => number,
  ) =>
  (input: PageInput, ctx: HandlerContext) => {
    // Listing and counting share this one filter. If they got different ones, the total could
    // speak of other rows than the page shows.
    const filter = pageFilter(input, ctx);
    return { items: list(ctx.db, filter), total: count(ctx.db, filter), limit: MOST_PROJECT_ROWS };
  };

export const pageOfTimes = pageReader(listDestekTimeEntries, countDestekTimeEntries);
export const pageOfExpenses = pageReader(listDestekExpenses, countDestekExpenses);
export const pageOfRevenues = pageReader(listDestekRevenues, countDestekRevenues);

/**
 * The ids that an entry may point to. For the three optional ones, leaving the field out and
 * sending null mean the same, as checkChildren defaults them to null.
 */
interface Children {
  companyId: string;
  projectId: string;
  workPackageId?: string | null;
  partyId?: string | null;
  workplaceId?: string | null;
}

/** The package, party and workplace that an entry names, beside those that it named before. */
function checkChildren(
  ctx: HandlerContext,
  { companyId, projectId, workPackageId = null, partyId = null, workplaceId = null }: Children,
  before?: Children | null,
): void {
  // Each check gets the input field's name along with the id. For a new entry there is no earlier
  // row, so the last argument is undefined.
  checkChild(ctx, companyId, projectId, workPackageId, 'package', 'workPackageId', before?.workPackageId);
  checkChild(ctx, companyId, projectId, partyId, 'party', 'partyId', before?.partyId);
  checkChild(ctx, companyId, projectId, workplaceId, 'workplace', 'workplaceId', before?.workplaceId);
}

/** A support that takes a share of the time was granted for it as it stands. */
export function requireUnallocatedTime({ db }: HandlerContext, companyId: string, id: string): void {
  // Looks for shares of the kind 'zaman' only. The error sits on the minutes field even when it
  // was the cost that changed.
  if (isAllocated(db, companyId, ['zaman'], id))
    throw fieldError(
      'minutes',
      'Bu zaman kaydı bir desteğe tahsis edilmiş; süre ya da maliyet değiştirilmeden önce tahsisleri arşive alın.',
    );
}

/** Where the day was recorded, the wage incentive reads it from there: the two must not part. */
export const OF_STAFF_DAY =
  'Bu süre Ar-Ge Personeli ve Zaman Kayıtları ekranında kayıtlı; kişiyi, günü, süreyi ve projeyi orada değiştirin.';

/**
 * Saves a new or edited time entry. Every check stands before the upsert, so an entry that one of
 * them refuses is not written. A new check belongs there too.
 */
export function saveTime(input: InputOf<typeof destekZamanKaydet>, ctx: HandlerContext) {
  // The keys and the version are taken out, so that values holds only the entry's own fields;
  // upsert gets the whole input and the two owner ids separately.
  const { companyId, projectId, id: _id, version: _version, ...values } = input;
  const { minutes, workDate, costMinor } = values;
  openProjectOf(ctx, input);
  const before = editedOfProject(ctx, destekTimeEntries, input, 'Zaman kaydı');
  checkChildren(ctx, input, before);
  // Only a changed duration or cost asks about allocations. Moving 480 minutes to another work
  // package at the same cost passes, as the share rests on neither.
  if (before && (before.minutes !== minutes || before.costMinor !== costMinor))
    requireUnallocatedTime(ctx, companyId, before.id);
  // The lookup of the linked staff day comes last, so it runs only when the duration, the day or
  // the person differs. A linked day that isn't 'aktif' doesn't block the edit.
  if (
    before &&
    (before.minutes !== minutes || before.workDate !== workDate || before.personRef !== values.personRef) &&
    findArgeDayOfEntry(ctx.db, before)?.status === 'aktif'
  )
    throw fieldError('minutes', `${OF_STAFF_DAY} Burada maliyet ve iş paketi düzenlenebilir.`);
  // Both sides of the comparison below get the same category, so a difference between them can't
  // come from it.
  const slice = { ...values, category: 'merkez_ici' } as const;
  // The stored entry counts as the earlier state only for the same person. If 60 minutes pass from
  // one person to another, earlier is null and the new person's day is judged as if the entry were
  // new.
  const earlier = before?.personRef === values.personRef ? { ...before, category: slice.category } : null;
  // The capacity check runs only when takesMore says that the edit needs more of the day. The
  // stored row's id goes along, or null for a new entry.
  if (takesMore(earlier, slice))
    assertDayCapacity(ctx, { companyId, ...values }, slice, [before?.id ?? null]);
  const saved = upsert(
    ctx,
    destekTimeEntries,
    input,
    values,
    { companyId, projectId },
    { created: 'Zaman kaydı eklendi', updated: 'Zaman kaydı güncellendi' },
  );
  // Comes after the upsert because a new entry has its id only then. For a new entry there are no
  // earlier minutes to note.
  auditRecord(ctx, {
    table: 'destek_time_entries',
    id: saved.id,
    companyId,
    before: before && { minutes: before.minutes },
    after: { minutes, workDate },
  });
  return saved;
}

/**
 * Follows the same order as saveTime: project, earlier row, named children, allocations, then the
 * write and its audit record.
 */
export function saveExpense(input: InputOf<typeof destekGiderKaydet>, ctx: HandlerContext) {
  const { companyId, projectId, id: _id, version: _version, ...values } = input;
  const { amountMinor, kind } = values;
  openProjectOf(ctx, input);
  const before = editedOfProject(ctx, destekExpenses, input, 'Gider kaydı');
  checkChildren(ctx, input, before);
  // A support may hold an expense under either of two allocation kinds, so both are searched. The
  // kind is locked as well as the amount; other fields of an allocated expense can still be
  // edited.
  if (
    before &&
    (before.amountMinor !== amountMinor || before.kind !== kind) &&
    isAllocated(ctx.db, companyId, ['gider', 'varlik'], before.id)
  )
    throw fieldError(
      'amountMinor',
      'Bu gider bir desteğe tahsis edilmiş; tutar ya da tür değiştirilmeden önce tahsisleri arşive alın.',
    );
  const saved = upsert(
    ctx,
    destekExpenses,
    input,
    values,
    { companyId, projectId },
    { created: 'Gider eklendi', updated: 'Gider güncellendi' },
  );
  auditRecord(ctx, {
    table: 'destek_expenses',
    id: saved.id,
    companyId,
    before: before && { amountMinor: before.amountMinor },
    after: { amountMinor, kind },
  });
  return saved;
}

/**
 * Works like saveExpense, but an allocation locks only the amount: the kind of an allocated
 * revenue can still change.
 */
export function saveRevenue(input: InputOf<typeof destekGelirKaydet>, ctx: HandlerContext) {
  const { companyId, projectId, id: _id, version: _version, ...values } = input;
  const { amountMinor, kind } = values;
  openProjectOf(ctx, input);
  const before = editedOfProject(ctx, destekRevenues, input, 'Gelir kaydı');
  checkChildren(ctx, input, before);
  // Raising an allocated revenue from 10000 to 12000 stops here until its allocations are
  // archived; saving it again with 10000 passes.
  if (before && before.amountMinor !== amountMinor && isAllocated(ctx.db, companyId, ['gelir'], before.id))
    throw fieldError(
      'amountMinor',
      'Bu gelir bir desteğe tahsis edilmiş; tutar değiştirilmeden önce tahsisleri arşive alın.',
    );
  const saved = upsert(
    ctx,
    destekRevenues,
    input,
    values,
    { companyId, projectId },
    { created: 'Gelir eklendi', updated: 'Gelir güncellendi' },
  );
  auditRecord(ctx, {
    table: 'destek_revenues',
    id: saved.id,
    companyId,
    before: before && { amountMinor: before.amountMinor },
    after: { amountMinor, kind },
  });
  return saved;
}
