// The saves that the kinds of records of incentives and supports share.
import { getTableName } from 'drizzle-orm';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import type { NewRecord } from '../db/history/save.ts';
import type { HandlerContext } from '../router/context.ts';
import { auditRecord, requireOwned } from '../router/guards.ts';
import { type CompanyRecordTable, type Edited, type SaveReasons, upsert } from '../router/records.ts';

export type Row<T extends CompanyRecordTable> = T['$inferSelect'];

export interface Kind<T extends CompanyRecordTable> {
  table: T;
  /** How a missing record is named. */
  noun: string;
  reasons: SaveReasons;
  /** The fields that the audit trail shows before and after. */
  before: readonly (keyof Row<T>)[];
  after: readonly (keyof Row<T>)[];
}

/** The record that a save corrects. One of another parent is as good as none. */
export function edited<T extends CompanyRecordTable>(
  ctx: HandlerContext,
  { table, noun }: Kind<T>,
  { id, companyId }: Edited & { companyId: string },
  isOfParent: (row: Row<T>) => boolean = () => true,
  strangerNoun = noun,
): Row<T> | null {
  if (!id) return null;
  const row = requireOwned(ctx, table, { id, companyId }, noun);
  if (!isOfParent(row)) throw new ZvError('BULUNAMADI', bulunamadiIletisi(strangerNoun));
  return row;
}

export function save<T extends CompanyRecordTable, Values extends Partial<NewRecord<T>>>(
  ctx: HandlerContext,
  { table, reasons, before, after }: Kind<T>,
  current: Row<T> | null,
  input: Edited,
  values: Values,
  fixed: Omit<NewRecord<T>, keyof Values> & { companyId: string },
  /** What the audit trail tells beside the record's own fields. */
  outcome: object = {},
): Row<T> {
  const saved = upsert(ctx, table, input, values, fixed, reasons);
  const told = (row: Row<T>, fields: readonly (keyof Row<T>)[]) =>
    Object.fromEntries(fields.map((field) => [field, row[field]]));
  auditRecord(ctx, {
    table: getTableName(table),
    id: saved.id,
    companyId: fixed.companyId,
    ...(current && { before: told(current, before) }),
    after: { ...told(saved, after), ...outcome },
  });
  return saved;
}
