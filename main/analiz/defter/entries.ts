/*
 * Adds entries to a company's book, sets the day on which they were paid and cancels them, with an
 * audit record of what changed. Adding and dating make their checks before they write: first the
 * period or the entry with its company, then the days and the open months, and for new rows the
 * repeats. Writing goes through saveWithHistory or changeStatus, which get the context or its
 * repo. Cancelling several answers with their number, the other calls with the entries themselves.
 */
import { type BookEntrySource, kindInBook } from '#shared/analiz/defter/entries.ts';
import type {
  defterKayitEkle,
  defterKayitIptal,
  defterKayitlariIptal,
  defterKayitTahsil,
} from '#shared/contracts/analiz/defter.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { D } from '#shared/money/decimal.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { findById, type NewRecord, saveWithHistory } from '../../db/history/save.ts';
import { bookEntries } from '../../db/schema/index.ts';
import { bookTypeOfPeriod } from '../../db/stores/analiz/book-types.ts';
import type { BookEntryRow } from '../../db/stores/analiz/books.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord, changeStatus, requireActiveCompany } from '../../router/guards.ts';
import { assertCompanyNotClosed } from '../../sirket/companies/closed-company.ts';
import { requireBookContext } from './book-context.ts';
import { duplicateError, duplicateNotes, repeatedIn } from './duplicates.ts';
import { collectionOf, toBookEntryDto } from './records.ts';

type EntryRow = InputOf<typeof defterKayitEkle>['rows'][number];

export function addEntries(
  { companyId, periodId, rows, acceptDuplicates }: InputOf<typeof defterKayitEkle>,
  ctx: HandlerContext,
) {
  const { period } = requireBookContext(ctx, companyId, periodId);
  assertInPeriod(rows, period);
  for (const [index, { collectedOn }] of rows.entries())
    if (collectedOn && collectedOn > todayOf(ctx))
      throw fieldError(`rows.${index}.collectedOn`, `${index + 1}. satır: ${NOT_YET}`);
  assertMonthsOpen(ctx, companyId, rows);
  // Rows count from 1 here and in the messages, but from 0 in the field paths of errors.
  const numbered = rows.map((row, index) => ({ ...row, rowNo: index + 1 }));
  // Searched for even if the user has consented, since the reply and the audit row tell of the
  // repeats that were accepted.
  const repeated = repeatedIn(ctx.db, period, numbered);
  if (repeated.length && !acceptDuplicates) throw duplicateError(repeated);
  const created = rows.map((row) => storeEntry(ctx, period, row, 'elle', null));
  auditNewEntries(ctx, period, created, { acceptedDuplicates: repeated.length });
  return { created: created.map(toBookEntryDto), duplicates: duplicateNotes(repeated) };
}

function assertInPeriod(rows: readonly EntryRow[], { startDate, endDate }: FiscalPeriodRow): void {
  // Days are compared as text, which holds for strings that run from year to day.
  const early = rows.findIndex(({ entryDate, collectedOn }) => collectedOn && collectedOn < entryDate);
  if (early >= 0) throw fieldError(`rows.${early}.collectedOn`, `${early + 1}. satır: ${BEFORE_DOCUMENT}`);
  // Both ends belong to the period. Only entryDate is held to it: a fee of the last month may be
  // collected after the period ends.
  const outside = rows.findIndex(({ entryDate }) => entryDate < startDate || entryDate > endDate);
  if (outside < 0) return;
  const range = `${formatDateTR(startDate)} – ${formatDateTR(endDate)}`;
  throw fieldError(
    `rows.${outside}.entryDate`,
    `${outside + 1}. satır: tarih mali dönemin içinde olmalıdır (${range}).`,
  );
}

export function assertMonthsOpen(
  ctx: HandlerContext,
  companyId: string,
  rows: readonly { entryDate: string; collectedOn?: string | null }[],
): void {
  // A fee of 30 January that was collected on 3 February needs both months open. A row without a
  // collection day gives its own day twice, which the set reduces to one check.
  const days = rows.flatMap(({ entryDate, collectedOn }) => [entryDate, collectedOn ?? entryDate]);
  for (const date of new Set(days)) ctx.assertMonthOpen(companyId, date);
}

type EntryValues = Omit<
  NewRecord<typeof bookEntries>,
  'companyId' | 'periodId' | 'source' | 'sourceRef' | 'status'
>;

/**
 * What is derived stands after the spread and so wins over the caller's values. A category stays
 * only on a gider, a rate of 0.2 becomes 0.200000 and a missing one 0.000000, and a collection day
 * makes the entry collected whatever the flag says. Company and period come from one row, so they
 * can't disagree.
 */
export const storeEntry = (
  { repo }: HandlerContext,
  { id: periodId, companyId }: FiscalPeriodRow,
  values: EntryValues,
  source: BookEntrySource,
  sourceRef: string | null,
): BookEntryRow =>
  saveWithHistory(
    bookEntries,
    {
      ...values,
      companyId,
      periodId,
      expenseCategory: values.kind === 'gider' ? values.expenseCategory : null,
      vatRate: D(values.vatRate ?? 0).toFixed(6),
      collected: values.collected || Boolean(values.collectedOn),
      source,
      sourceRef,
    },
    repo,
  );

/** One audit row for all entries of a call. */
export function auditNewEntries(
  ctx: HandlerContext,
  { id: periodId, companyId }: FiscalPeriodRow,
  created: readonly BookEntryRow[],
  details: Readonly<Record<string, unknown>>,
): void {
  const ids = created.map(({ id }) => id);
  // The record hangs on the first id and lists them all; without entries the id is null and the
  // count 0.
  ctx.audit({
    entityTable: 'book_entries',
    entityId: ids[0] ?? null,
    companyId,
    after: { periodId, count: ids.length, ids, ...details },
  });
}

const NOT_YET = 'Tahsil günü bugünden sonra olamaz; gerçekleşmemiş tahsilat kaydedilmez.';
const BEFORE_DOCUMENT = 'Tahsil günü belgenin gününden önce olamaz.';

/** The day on which a fee or a rent was paid. Its document's month may be closed: only what is earned moves. */
export function setCollection(
  { id, version, collectedOn }: InputOf<typeof defterKayitTahsil>,
  ctx: HandlerContext,
) {
  const before = requireEntry(ctx, id);
  const { companyId, periodId, entryDate } = before;
  requireActiveCompany(ctx, companyId);
  if (before.status === 'iptal') throw new ZvError('DOGRULAMA', 'Kayıt iptal edilmiş.');
  const bookType = bookTypeOfPeriod(ctx.db, companyId, periodId);
  // In an isletme book an entry that is collected without a day can't be dated here: it has to be
  // unpaid still, or to have got its day before.
  const isRent = bookType === 'isletme' && (!before.collected || before.collectedOn !== null);
  if ((bookType !== 'serbest_meslek' && !isRent) || kindInBook(before.kind, bookType) !== 'gelir')
    throw new ZvError('DOGRULAMA', 'Tahsil günü yalnız serbest meslek gelirine ve ödenmemiş kiraya girilir.');
  if (collectedOn && collectedOn < entryDate) throw fieldError('collectedOn', BEFORE_DOCUMENT);
  if (collectedOn && collectedOn > todayOf(ctx)) throw fieldError('collectedOn', NOT_YET);
  // Moving a payment from March to April touches both months, so the former day is checked along
  // with the new one.
  for (const day of [collectionOf(before), collectedOn]) if (day) ctx.assertMonthOpen(companyId, day);
  // Flag and day change together: a null day takes the payment back and leaves the entry
  // uncollected.
  const after = saveWithHistory(
    bookEntries,
    { id, version, collected: collectedOn !== null, collectedOn },
    ctx.repo,
  );
  const told = ({ collected, collectedOn }: BookEntryRow) => ({ collected, collectedOn });
  auditRecord(ctx, { table: 'book_entries', id, companyId, before: told(before), after: told(after) });
  return toBookEntryDto(after);
}

/**
 * The company is known only from the row, so access is checked after the lookup and before the row
 * is handed out.
 */
function requireEntry(ctx: HandlerContext, id: string): BookEntryRow {
  const entry = findById(ctx, bookEntries, id);
  if (!entry) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Defter kaydı'));
  ctx.assertCompanyAccess(entry.companyId);
  return entry;
}

type Cancelled = Pick<InputOf<typeof defterKayitIptal>, 'id' | 'version'>;

function cancel(ctx: HandlerContext, { id, version }: Cancelled, reason: string): BookEntryRow {
  const before = requireEntry(ctx, id);
  // The month of the collection has to be open too, not just that of the document.
  assertMonthsOpen(ctx, before.companyId, [before]);
  return changeStatus(ctx, bookEntries, before, { version, reason, status: 'iptal' }, ['aktif']);
}

export function cancelEntry({ reason, ...entry }: InputOf<typeof defterKayitIptal>, ctx: HandlerContext) {
  const after = cancel(ctx, entry, reason);
  const { id, companyId, status } = after;
  auditRecord(ctx, {
    table: 'book_entries',
    id,
    companyId,
    before: { status: 'aktif' },
    after: { status },
    reason,
  });
  return toBookEntryDto(after);
}

/** Each of them keeps the reason; one audit row tells of all. */
export function cancelEntries({ items, reason }: InputOf<typeof defterKayitlariIptal>, ctx: HandlerContext) {
  const rows = items.map((item) => cancel(ctx, item, reason));
  // Entries of two companies get an audit row each, with their own ids and count.
  for (const [companyId, own] of Map.groupBy(rows, (row) => row.companyId)) {
    // The call names no company and no single record by which its guard would know one.
    assertCompanyNotClosed(ctx.db, companyId);
    const ids = own.map(({ id }) => id);
    const after = { status: 'iptal', count: ids.length, ids };
    ctx.audit({ entityTable: 'book_entries', entityId: ids[0] ?? null, companyId, after, reason });
  }
  return { cancelled: rows.length };
}
