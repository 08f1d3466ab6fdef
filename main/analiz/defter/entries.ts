import type { BookEntrySource } from '#shared/analiz/defter/entries.ts';
import type { defterKayitEkle, defterKayitIptal } from '#shared/contracts/analiz/defter.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { D } from '#shared/money/decimal.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { findById, type NewRecord, saveWithHistory } from '../../db/history/save.ts';
import { bookEntries } from '../../db/schema/index.ts';
import type { BookEntryRow } from '../../db/stores/analiz/books.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus } from '../../router/guards.ts';
import { requireBookContext } from './book-context.ts';
import { duplicateError, duplicateNotes } from './duplicates.ts';
import { toBookEntryDto } from './records.ts';

type EntryRow = InputOf<typeof defterKayitEkle>['rows'][number];

export function addEntries(
  { companyId, periodId, rows, acceptDuplicates }: InputOf<typeof defterKayitEkle>,
  ctx: HandlerContext,
) {
  const { period } = requireBookContext(ctx, companyId, periodId);
  assertInPeriod(rows, period);
  assertMonthsOpen(ctx, companyId, rows);
  const numbered = rows.map((row, index) => ({ ...row, rowNo: index + 1 }));
  const duplicates = duplicateNotes(ctx.db, companyId, periodId, numbered);
  if (duplicates.length && !acceptDuplicates) throw duplicateError(duplicates);
  const created = rows.map((row) => storeEntry(ctx, period, row, 'elle', null));
  auditNewEntries(ctx, period, created, { acceptedDuplicates: duplicates.length });
  return { created: created.map(toBookEntryDto), duplicates };
}

function assertInPeriod(rows: readonly EntryRow[], { startDate, endDate }: FiscalPeriodRow): void {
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
  rows: readonly { entryDate: string }[],
): void {
  for (const date of new Set(rows.map(({ entryDate }) => entryDate))) ctx.assertMonthOpen(companyId, date);
}

type EntryValues = Omit<
  NewRecord<typeof bookEntries>,
  'companyId' | 'periodId' | 'source' | 'sourceRef' | 'status'
>;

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
  ctx.audit({
    entityTable: 'book_entries',
    entityId: ids[0] ?? null,
    companyId,
    after: { periodId, count: ids.length, ids, ...details },
  });
}

export function cancelEntry(input: InputOf<typeof defterKayitIptal>, ctx: HandlerContext) {
  const before = findById(ctx, bookEntries, input.id);
  if (!before) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Defter kaydı'));
  ctx.assertCompanyAccess(before.companyId);
  ctx.assertMonthOpen(before.companyId, before.entryDate);
  const after = changeStatus(ctx, bookEntries, before, { ...input, status: 'iptal' }, ['aktif']);
  auditRecord(ctx, {
    table: 'book_entries',
    id: after.id,
    companyId: after.companyId,
    before: { status: before.status },
    after: { status: after.status },
    reason: input.reason,
  });
  return toBookEntryDto(after);
}
