// The spendings under certificates: an investment may have tens of thousands.
import {
  and,
  asc,
  count,
  desc,
  eq,
  gt,
  inArray,
  like,
  lte,
  max,
  min,
  ne,
  not,
  or,
  sql,
  sum,
} from 'drizzle-orm';
import { BEFORE_INVOICE, isLand } from '#shared/tesvik/yatirim/belge/spendings.ts';
import { USABLE_CERTIFICATE_STATUSES } from '#shared/vergi/tesvik/certificates.ts';
import type { Db } from '../../../connection.ts';
import { incentiveCertificates, incentiveSpendings } from '../../../schema/index.ts';
import { inList, ofKinds } from '../../conditions.ts';
import { filterOf, type IncentiveFilter } from './filter.ts';

export type IncentiveSpendingRow = typeof incentiveSpendings.$inferSelect;

const { certificateId, spentOn, id, tags, status, amountMinor, description } = incentiveSpendings;

export const listIncentiveSpendings = (
  db: Db,
  filter: IncentiveFilter<IncentiveSpendingRow['status']> = {},
): IncentiveSpendingRow[] =>
  db
    .select()
    .from(incentiveSpendings)
    .where(filterOf(filter, incentiveSpendings))
    .orderBy(asc(spentOn), asc(id))
    .all();

export const findIncentiveSpendings = (db: Db, ids: readonly string[]): IncentiveSpendingRow[] =>
  ids.length ? db.select().from(incentiveSpendings).where(inList(id, ids)).all() : [];

const isForTax = sql`',' || ${tags} || ',' LIKE '%,vergi,%'`;

/** Each certificate's newest spendings, and how many it has. */
export function latestSpendings(
  db: Db,
  certificateIds: readonly string[],
  statuses: readonly IncentiveSpendingRow['status'][],
  most: number,
): { spending: IncentiveSpendingRow; total: number }[] {
  const ranked = db
    .select({
      id: sql<string>`${id}`.as('ranked_id'),
      place:
        sql<number>`row_number() OVER (PARTITION BY ${certificateId} ORDER BY ${spentOn} DESC, ${id} DESC)`.as(
          'place',
        ),
      total: sql<number>`count(*) OVER (PARTITION BY ${certificateId})`.as('total'),
    })
    .from(incentiveSpendings)
    .where(and(inList(certificateId, certificateIds), ofKinds(status, statuses)))
    .as('ranked');
  return db
    .select({ spending: incentiveSpendings, total: ranked.total })
    .from(ranked)
    .innerJoin(incentiveSpendings, eq(id, ranked.id))
    .where(lte(ranked.place, most))
    .orderBy(desc(spentOn), desc(id))
    .all();
}

/** One page of a certificate's spendings, the newest first. */
export const pageOfSpendings = (
  db: Db,
  certificate: string,
  statuses: readonly IncentiveSpendingRow['status'][],
  { offset, limit }: { offset: number; limit: number },
): IncentiveSpendingRow[] =>
  db
    .select()
    .from(incentiveSpendings)
    .where(and(eq(certificateId, certificate), ofKinds(status, statuses)))
    .orderBy(desc(spentOn), desc(id))
    .limit(limit)
    .offset(offset)
    .all();

export const countSpendings = (
  db: Db,
  certificate: string,
  statuses: readonly IncentiveSpendingRow['status'][],
): number =>
  db
    .select({ total: count() })
    .from(incentiveSpendings)
    .where(and(eq(certificateId, certificate), ofKinds(status, statuses)))
    .get()?.total ?? 0;

/** None where the description doesn't end in one. */
const invoiceNo = sql`CASE WHEN instr(${description}, ${BEFORE_INVOICE}) > 0 THEN
  replace(upper(substr(${description}, instr(${description}, ${BEFORE_INVOICE}) + ${BEFORE_INVOICE.length})), ' ', '') END`;

/**
 * Of each certificate the spendings that look like another one, under it or another certificate of the company that is in
 * use: of the same day, kind, amount and description, or under another one of the same invoice, whatever it is called there.
 * The first of them is no copy. `inTaxBasis` where one raises the tax reduction by the day.
 */
export function repeatedSpendings(
  db: Db,
  certificateIds: readonly string[],
  day: string,
): Map<string, { count: number; amountMinor: number; inTaxBasis: boolean }> {
  const { companyId, kind } = incentiveSpendings;
  const sameDay = sql`${companyId}, ${spentOn}, ${amountMinor}`;
  const described = sql`${kind}, coalesce(trim(${description}), '')`;
  const certificates = incentiveCertificates;
  const owners = db
    .select({ companyId: certificates.companyId })
    .from(certificates)
    .where(inList(certificates.id, certificateIds));
  const inUse = db
    .select({ id: certificates.id })
    .from(certificates)
    .where(
      and(inArray(certificates.companyId, owners), ofKinds(certificates.status, USABLE_CERTIFICATE_STATUSES)),
    );
  const ranked = db
    .select({
      certificateId,
      amountMinor,
      inTaxBasis: sql<number>`(${spentOn} <= ${day} AND ${isForTax})`.as('in_tax_basis'),
      isCopy: sql<number>`(
        row_number() OVER (PARTITION BY ${sameDay}, ${described} ORDER BY ${id}) > 1
        OR instr(${description}, ${BEFORE_INVOICE}) > 0
          AND first_value(${certificateId}) OVER (PARTITION BY ${sameDay}, ${invoiceNo} ORDER BY ${id}) <> ${certificateId}
      )`.as('is_copy'),
    })
    .from(incentiveSpendings)
    .where(and(inArray(certificateId, inUse), eq(status, 'aktif')))
    .as('ranked');
  const rows = db
    .select({
      certificateId: ranked.certificateId,
      count: count(),
      amountMinor: sum(ranked.amountMinor).mapWith(Number),
      inTaxBasis: max(ranked.inTaxBasis).mapWith(Boolean),
    })
    .from(ranked)
    .where(and(eq(ranked.isCopy, 1), inList(ranked.certificateId, certificateIds)))
    .groupBy(ranked.certificateId)
    .all();
  return new Map(rows.map(({ certificateId: of, ...repeated }) => [of, repeated]));
}

/** The certificates whose tax reduction counts by the day what is described as land. */
export const withLandSpendings = (
  db: Db,
  certificateIds: readonly string[],
  day: string,
): ReadonlySet<string> =>
  new Set(
    db
      .selectDistinct({ certificateId, description })
      .from(incentiveSpendings)
      .where(
        and(
          inList(certificateId, certificateIds),
          eq(status, 'aktif'),
          lte(spentOn, day),
          isForTax,
          or(...['arsa', 'araz', 'tarla', 'parsel'].map((word) => like(description, `%${word}%`))),
        ),
      )
      .all()
      .flatMap((row) => (isLand(row.description) ? row.certificateId : [])),
  );

/** The day that each certificate's id stands for; one without a day is left out. */
export type DayOf = Readonly<Record<string, string>>;

/** Between which days each certificate's supports count what was spent; a day that isn't known bounds nothing. */
export interface CountedDays {
  first: DayOf;
  last: DayOf;
}

const isBefore = (days: DayOf) =>
  sql<number>`coalesce(${spentOn} < ${JSON.stringify(days)} ->> ${certificateId}, 0)`;

const isOutside = ({ first, last }: CountedDays) =>
  sql<number>`(${isBefore(first)} OR coalesce(${spentOn} > ${JSON.stringify(last)} ->> ${certificateId}, 0))`;

/** How many active spendings are older than their certificate's day. */
export const countSpendingsBefore = (db: Db, days: DayOf): Map<string, number> =>
  new Map(
    db
      .select({ certificateId, total: count() })
      .from(incentiveSpendings)
      .where(and(inList(certificateId, Object.keys(days)), eq(status, 'aktif'), isBefore(days)))
      .groupBy(certificateId)
      .all()
      .map((row) => [row.certificateId, row.total]),
  );

/** The active spendings that the certificates' tax reduction counts. */
const taxBasisOf = (certificateIds: readonly string[], days: CountedDays) =>
  and(inList(certificateId, certificateIds), eq(status, 'aktif'), sql`${isOutside(days)} = 0`, isForTax);

/** What each certificate's tax reduction counts of the spendings after a day, in kuruş. */
export const sumTaxBasisAfter = (
  db: Db,
  certificateIds: readonly string[],
  day: string,
  days: CountedDays,
): Map<string, number> =>
  new Map(
    db
      .select({ certificateId, total: sum(amountMinor).mapWith(Number) })
      .from(incentiveSpendings)
      .where(and(taxBasisOf(certificateIds, days), gt(spentOn, day)))
      .groupBy(certificateId)
      .all()
      .map((row) => [row.certificateId, row.total]),
  );

/** What was spent on anything but buildings, without the spendings that are named. */
export const sumSpendingsBeside = (
  db: Db,
  certificateIds: readonly string[],
  named: readonly string[],
): Map<string, number> =>
  new Map(
    db
      .select({ certificateId, total: sum(amountMinor).mapWith(Number) })
      .from(incentiveSpendings)
      .where(
        and(
          inList(certificateId, certificateIds),
          eq(status, 'aktif'),
          ne(incentiveSpendings.kind, 'bina'),
          not(inList(id, named)),
        ),
      )
      .groupBy(certificateId)
      .all()
      .map((row) => [row.certificateId, row.total]),
  );

/** How many of a certificate's spendings for the tax reduction hold an amount that may be a machine's price. */
export function countMachinesByAmount(db: Db, certificateIds: readonly string[]) {
  const found = new Map(
    db
      .select({ certificateId, amountMinor, total: count() })
      .from(incentiveSpendings)
      .where(
        and(
          inList(certificateId, certificateIds),
          eq(status, 'aktif'),
          isForTax,
          ne(incentiveSpendings.kind, 'bina'),
        ),
      )
      .groupBy(certificateId, amountMinor)
      .all()
      .map((row) => [`${row.certificateId} ${row.amountMinor}`, row.total]),
  );
  return (certificate: string, minor: number): number => found.get(`${certificate} ${minor}`) ?? 0;
}

/** What each certificate's tax reduction counts in each month, in kuruş. */
export function sumTaxBasisByMonth(db: Db, certificateIds: readonly string[], days: CountedDays) {
  const month = sql<string>`substr(${spentOn}, 1, 7)`;
  return db
    .select({ certificateId, month, amountMinor: sum(amountMinor).mapWith(Number) })
    .from(incentiveSpendings)
    .where(taxBasisOf(certificateIds, days))
    .groupBy(certificateId, month)
    .all();
}

/**
 * The active spendings for the certificates' totals, up to a day where one is given. Of those that the same supports
 * count, the first `alone` stand for themselves and the others are one row.
 */
export function groupedSpendings(
  db: Db,
  certificateIds: readonly string[],
  alone: number,
  { days, until }: { days?: CountedDays; until?: string | undefined } = {},
) {
  const uncounted = isOutside(days ?? { first: {}, last: {} });
  const ranked = db
    .select({
      id,
      certificateId,
      spentOn,
      amountMinor,
      description,
      tags,
      uncounted: uncounted.as('uncounted'),
      place:
        sql<number>`min(${alone + 1}, row_number() OVER (PARTITION BY ${certificateId}, ${tags}, ${uncounted} ORDER BY ${spentOn}, ${id}))`.as(
          'place',
        ),
    })
    .from(incentiveSpendings)
    .where(
      and(
        inList(certificateId, certificateIds),
        eq(status, 'aktif'),
        until === undefined ? undefined : lte(spentOn, until),
      ),
    )
    .as('ranked');
  const [firstDay, firstId] = [min(ranked.spentOn), min(ranked.id)];
  return db
    .select({
      id: sql<string>`${firstId}`,
      certificateId: ranked.certificateId,
      spentOn: sql<string>`${firstDay}`,
      amountMinor: sum(ranked.amountMinor).mapWith(Number),
      description: min(ranked.description),
      tags: ranked.tags,
      count: count(),
    })
    .from(ranked)
    .groupBy(ranked.certificateId, ranked.tags, sql`${ranked.uncounted}`, sql`${ranked.place}`)
    .orderBy(firstDay, firstId)
    .all();
}
