import { and, asc, desc, eq, ne, or, type SQL } from 'drizzle-orm';
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import type { DeclarationStatus } from '#shared/beyanname/records/statuses.ts';
import type { Db } from '../../connection.ts';
import { declarations } from '../../schema/index.ts';
import { inList, newestFirst, ofCompanies, ofKinds, same, startsWith, startsWithAny } from '../conditions.ts';
import { getFiscalPeriod } from '../sirket/periods.ts';

export type DeclarationRow = typeof declarations.$inferSelect;

/** A return has at most one record in each of these: filed, and as a draft. */
export type SlotStatus = 'verildi' | 'taslak';
const SLOTS: readonly SlotStatus[] = ['verildi', 'taslak'];

export const getDeclaration = (db: Db, id: string): DeclarationRow | undefined =>
  db.select().from(declarations).where(eq(declarations.id, id)).get();

export interface DeclarationFilter {
  companyId?: string;
  /** Without effect beside one company. */
  companyIds?: readonly string[] | null;
  kinds?: readonly DeclarationKind[];
  periodLabel?: string;
  /** With all its months and quarters. */
  year?: number;
  periodId?: string;
  /** Without any, every status: archived and replaced records and estimates too. */
  statuses?: readonly DeclarationStatus[];
  ids?: readonly string[];
}

export const listDeclarations = (db: Db, filter: DeclarationFilter = {}): DeclarationRow[] =>
  db
    .select()
    .from(declarations)
    .where(
      and(
        filter.companyId === undefined
          ? ofCompanies(declarations.companyId, filter.companyIds)
          : eq(declarations.companyId, filter.companyId),
        ofKinds(declarations.kind, filter.kinds),
        same(declarations.periodLabel, filter.periodLabel),
        filter.year === undefined ? undefined : startsWith(declarations.periodLabel, String(filter.year)),
        same(declarations.periodId, filter.periodId),
        ofKinds(declarations.status, filter.statuses),
        filter.ids && inList(declarations.id, filter.ids),
      ),
    )
    .orderBy(desc(declarations.periodLabel), asc(declarations.kind), ...newestFirst(declarations))
    .all();

/** The records of one return: a company's declaration of a kind for a period. */
export const ofReturn = (companyId: string, kind: DeclarationKind, periodLabel: string): SQL | undefined =>
  and(
    eq(declarations.companyId, companyId),
    eq(declarations.kind, kind),
    eq(declarations.periodLabel, periodLabel),
  );

/** Of the filed records and drafts that match, the newest filed one, else the newest draft. */
function filedElseDraft(db: Db, where: SQL | undefined): DeclarationRow | undefined {
  const rows = db
    .select()
    .from(declarations)
    .where(and(where, inList(declarations.status, SLOTS)))
    .orderBy(...newestFirst(declarations))
    .all();
  return rows.find(({ status }) => status === 'verildi') ?? rows[0];
}

export const slotHolder = (
  db: Db,
  { companyId, kind, periodLabel }: Pick<DeclarationRow, 'companyId' | 'kind' | 'periodLabel'>,
  slot: SlotStatus,
): DeclarationRow | undefined =>
  db
    .select()
    .from(declarations)
    .where(and(ofReturn(companyId, kind, periodLabel), eq(declarations.status, slot)))
    .get();

/** What counts for a return: the filed record, else the draft. */
export const currentDeclaration = (
  db: Db,
  companyId: string,
  kind: DeclarationKind,
  periodLabel: string,
  { includeDraft = true }: { includeDraft?: boolean } = {},
): DeclarationRow | undefined =>
  includeDraft
    ? filedElseDraft(db, ofReturn(companyId, kind, periodLabel))
    : slotHolder(db, { companyId, kind, periodLabel }, 'verildi');

/** The filed record or draft that isn't an estimate from the books. */
export const realDeclarationOf = (
  db: Db,
  companyId: string,
  kind: DeclarationKind,
  periodLabel: string,
): DeclarationRow | undefined =>
  filedElseDraft(db, and(ofReturn(companyId, kind, periodLabel), ne(declarations.source, 'turetilmis')));

/** The corporate tax return of a fiscal period. One that names only the year belongs to the period of twelve months. */
export function kurumlarDeclarationOf(
  db: Db,
  companyId: string,
  periodId: string,
  year: number | null,
): DeclarationRow | undefined {
  const isWholeYear = year !== null && getFiscalPeriod(db, periodId)?.interimMonths === 12;
  return filedElseDraft(
    db,
    and(
      eq(declarations.companyId, companyId),
      eq(declarations.kind, 'kurumlar'),
      or(
        eq(declarations.periodId, periodId),
        isWholeYear ? eq(declarations.periodLabel, String(year)) : undefined,
      ),
    ),
  );
}

/** Who has filed which return of these years; the figures stay unread. */
export function listFiledReturns(db: Db, years: readonly string[], companyIds?: readonly string[]) {
  const { id, companyId, kind, periodLabel, filedAt, status } = declarations;
  return db
    .select({ id, companyId, kind, periodLabel, filedAt })
    .from(declarations)
    .where(and(eq(status, 'verildi'), ofCompanies(companyId, companyIds), startsWithAny(periodLabel, years)))
    .orderBy(asc(companyId), asc(id))
    .all();
}
