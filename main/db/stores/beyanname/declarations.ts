import { and, asc, desc, eq, isNull, ne, not, or, type SQL } from 'drizzle-orm';
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { otherTaxIn } from '#shared/beyanname/records/other-tax.ts';
import { MOST_WAGES_FOR_TAX } from '#shared/beyanname/records/stamp-duty.ts';
import type { DeclarationStatus } from '#shared/beyanname/records/statuses.ts';
import { declarationFieldAllowed, storedTotals } from '#shared/beyanname/records/totals.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import type { Db } from '../../connection.ts';
import { declarations, fiscalPeriods } from '../../schema/index.ts';
import {
  inList,
  newestFirst,
  notOfArchivedPeriod,
  ofCompanies,
  ofKinds,
  same,
  startsWith,
  startsWithAny,
} from '../conditions.ts';
import { companyYears, namedFiscalYear, periodsOfFiscalYear } from '../sirket/fiscal-years.ts';
import { getFiscalPeriod } from '../sirket/periods.ts';
import type { FiledTax } from './slip-duties.ts';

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
        // An estimate rests on its period's books.
        or(ne(declarations.status, 'turetilmis'), notOfArchivedPeriod(declarations.periodId)),
      ),
    )
    .orderBy(desc(declarations.periodLabel), asc(declarations.kind), ...newestFirst(declarations))
    .all();

/** The records of a company's declarations of a kind for a period. */
export const ofReturn = (companyId: string, kind: DeclarationKind, periodLabel: string): SQL | undefined =>
  and(
    eq(declarations.companyId, companyId),
    eq(declarations.kind, kind),
    eq(declarations.periodLabel, periodLabel),
  );

export type ReturnOf = Pick<DeclarationRow, 'companyId' | 'kind' | 'periodLabel' | 'periodId'> & {
  /** Names the tax of a return that has no kind of its own. */
  note?: string | null | undefined;
};

/**
 * The records of one return. Several fiscal years may bear the name of a corporate tax return, as when a liquidation
 * begins: then each has its own, and a record that names no period belongs to the first.
 */
function ofOneReturn(db: Db, { companyId, kind, periodLabel, periodId }: ReturnOf): SQL | undefined {
  const named = ofReturn(companyId, kind, periodLabel);
  const years = kind === 'kurumlar' ? periodsOfFiscalYear(db, companyId, Number(periodLabel)) : [];
  if (years.length < 2) return named;
  const own = years.find(({ id }) => id === periodId) ?? years[0];
  const ofOthers = inList(
    declarations.periodId,
    years.flatMap(({ id }) => (id === own?.id ? [] : id)),
  );
  return own === years[0]
    ? and(named, or(isNull(declarations.periodId), not(ofOthers)))
    : and(named, eq(declarations.periodId, own?.id ?? ''));
}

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

export function slotHolder(db: Db, declaration: ReturnOf, slot: SlotStatus): DeclarationRow | undefined {
  const found = db
    .select()
    .from(declarations)
    .where(and(ofOneReturn(db, declaration), eq(declarations.status, slot)))
    .all();
  if (declaration.kind !== 'diger') return found[0];
  const tax = otherTaxIn(declaration.note);
  return tax ? found.find(({ note }) => otherTaxIn(note) === tax) : undefined;
}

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
    : slotHolder(db, { companyId, kind, periodLabel, periodId: null }, 'verildi');

/** The filed record or draft that isn't an estimate from the books. */
export const realDeclarationOf = (
  db: Db,
  companyId: string,
  kind: DeclarationKind,
  periodLabel: string,
): DeclarationRow | undefined =>
  filedElseDraft(db, and(ofReturn(companyId, kind, periodLabel), ne(declarations.source, 'turetilmis')));

/** The corporate tax return of a fiscal period. One that names only the year belongs to the whole fiscal year. */
export function kurumlarDeclarationOf(
  db: Db,
  companyId: string,
  periodId: string,
  year: number | null,
): DeclarationRow | undefined {
  const period = year === null ? undefined : getFiscalPeriod(db, periodId);
  const isWholeYear = period && companyYears(db, companyId).closesYear(period);
  const named = { companyId, kind: 'kurumlar', periodLabel: String(year), periodId } as const;
  return filedElseDraft(
    db,
    and(
      eq(declarations.companyId, companyId),
      eq(declarations.kind, 'kurumlar'),
      or(eq(declarations.periodId, periodId), isWholeYear ? ofOneReturn(db, named) : undefined),
    ),
  );
}

/**
 * Of two fiscal years with one name, the tax calendar's row stands for the last. A return tells by its period which one it
 * declares; without any, one that was filed in the year of its name may be that of the first.
 */
function isOfLastYear(
  db: Db,
  {
    companyId,
    kind,
    periodLabel,
    filedAt,
    yearEnd,
  }: Pick<DeclarationRow, 'companyId' | 'kind' | 'periodLabel' | 'filedAt'> & { yearEnd: string | null },
): boolean {
  if (kind !== 'kurumlar' || Number(yearEnd?.slice(5, 7)) === FULL_YEAR_MONTHS) return true;
  if (yearEnd)
    return periodsOfFiscalYear(db, companyId, Number(periodLabel)).every(({ endDate }) => endDate <= yearEnd);
  if (!filedAt?.startsWith(periodLabel)) return true;
  return filedAt > namedFiscalYear(db, companyId, Number(periodLabel)).endDate;
}

/** Who has filed which return of these years; the figures stay unread. */
export function listFiledReturns(db: Db, years: readonly string[], companyIds?: readonly string[]) {
  const { id, companyId, kind, periodLabel, filedAt, status, note } = declarations;
  return db
    .select({ id, companyId, kind, periodLabel, filedAt, note, yearEnd: fiscalPeriods.endDate })
    .from(declarations)
    .leftJoin(fiscalPeriods, eq(fiscalPeriods.id, declarations.periodId))
    .where(and(eq(status, 'verildi'), ofCompanies(companyId, companyIds), startsWithAny(periodLabel, years)))
    .orderBy(asc(companyId), asc(id))
    .all()
    .map(({ note, yearEnd, ...row }) => ({
      ...row,
      ofLastYear: isOfLastYear(db, { ...row, yearEnd }),
      otherTax: row.kind === 'diger' ? otherTaxIn(note) : null,
    }));
}

/** What each of the returns leaves to pay; nothing where its kind asks for none, null where it doesn't say. */
export const taxToPayBy = (
  db: Db,
  ids: readonly string[],
): ReadonlyMap<string, FiledTax & Pick<DeclarationRow, 'filedAt' | 'replacesId'>> =>
  new Map(
    listDeclarations(db, { ids }).map(({ id, kind, note, filedAt, replacesId, ...row }) => {
      const { odenecekMinor, devredenMinor = 0, matrahMinor } = storedTotals(row);
      const asked = odenecekMinor ?? (devredenMinor > 0 ? 0 : null);
      const taxMinor = declarationFieldAllowed(kind, 'odenecekMinor') ? asked : 0;
      const otherTax = kind === 'diger' ? otherTaxIn(note) : null;
      const paymentsMinor = matrahMinor ?? (taxMinor ?? 0) * MOST_WAGES_FOR_TAX.value;
      return [id, { kind, otherTax, filedAt, replacesId, taxMinor, paymentsMinor }];
    }),
  );

const TOTALS_OF_BUSINESS = ['matrahMinor', 'hesaplananMinor', 'ticariKarMinor'];

/** Who has VAT to deduct or to carry over has a business, though he may have sold nothing yet. */
export const declaresBusiness = (db: Db, companyId: string): boolean =>
  listDeclarations(db, { companyId, kinds: ['kdv1', 'gecici'], statuses: ['verildi'] }).some((row) =>
    [...TOTALS_OF_BUSINESS, 'indirilecekMinor', 'devredenMinor'].some((key) => storedTotals(row)[key]),
  );

/** Of each filed return that tells of sales or a profit since a year's first month: the months of which it tells. */
export const monthsOfBusiness = (db: Db, companyId: string, firstMonth: string): string[][] =>
  listDeclarations(db, { companyId, kinds: ['kdv1', 'gecici'], statuses: ['verildi'] })
    .filter((row) => TOTALS_OF_BUSINESS.some((key) => storedTotals(row)[key]))
    .map(({ kind, periodLabel }) => {
      const own = monthsOfPeriod(periodLabel);
      // Provisional tax is on the profit since the year's first day.
      return kind === 'gecici' ? [firstMonth, ...own] : own;
    })
    .filter((own) => own.every((month) => month >= firstMonth));
