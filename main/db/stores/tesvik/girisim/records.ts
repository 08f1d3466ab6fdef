/*
 * Reads the venture and intellectual property records: deals, badges, shares, fund obligations
 * with their investments, and assets with their incomes and tasks. The lists pass their filter
 * through scoped, which narrows by company and status, and the child lists can be narrowed further
 * to given obligations or assets. Archived rows come along unless the filter names statuses. Every
 * list ends its order with the id, so equal rows keep their places.
 */
import { and, asc, desc, eq } from 'drizzle-orm';
import type { VcRegime } from '#shared/tesvik/girisim/obligation-values.ts';
import type { Db } from '../../../connection.ts';
import {
  girisBadges,
  girisDeals,
  girisIpAssets,
  girisIpIncomes,
  girisIpTasks,
  girisShares,
  girisVcInvestments,
  girisVcObligations,
} from '../../../schema/index.ts';
import { inList } from '../../conditions.ts';
import { readOnce } from '../../known-until-written.ts';
import { type CompanyFilter, scoped } from '../destek/projects.ts';

export type GirisDealRow = typeof girisDeals.$inferSelect;
export type GirisObligationRow = typeof girisVcObligations.$inferSelect;
export type GirisInvestmentRow = typeof girisVcInvestments.$inferSelect;
export type GirisIpAssetRow = typeof girisIpAssets.$inferSelect;

/**
 * The latest agreement comes first, and deals of the same day run by label.
 */
export const listGirisDeals = (db: Db, filter: CompanyFilter): GirisDealRow[] =>
  db
    .select()
    .from(girisDeals)
    .where(scoped(girisDeals, filter))
    .orderBy(desc(girisDeals.agreementOn), asc(girisDeals.label), asc(girisDeals.id))
    .all();

export const listGirisBadges = (db: Db, filter: CompanyFilter) =>
  db
    .select()
    .from(girisBadges)
    .where(scoped(girisBadges, filter))
    .orderBy(asc(girisBadges.name), asc(girisBadges.id))
    .all();

/**
 * Keeps the shares of one person together, in the order they were granted.
 */
export const listGirisShares = (db: Db, filter: CompanyFilter) =>
  db
    .select()
    .from(girisShares)
    .where(scoped(girisShares, filter))
    .orderBy(asc(girisShares.personRef), asc(girisShares.grantedOn), asc(girisShares.id))
    .all();

/**
 * The four values that together identify a company's active obligation.
 */
interface ObligationKey {
  companyId: string;
  regime: VcRegime;
  incomeYear: number;
  fundYear: number;
}

/**
 * Tests for 'aktif' itself, so archived obligations may share the key. As get takes the first row
 * without an order, at most one active obligation per key is expected.
 */
export const findGirisVcObligation = (
  db: Db,
  { companyId, regime, incomeYear, fundYear }: ObligationKey,
): GirisObligationRow | undefined =>
  db
    .select()
    .from(girisVcObligations)
    .where(
      and(
        eq(girisVcObligations.companyId, companyId),
        eq(girisVcObligations.status, 'aktif'),
        eq(girisVcObligations.regime, regime),
        eq(girisVcObligations.incomeYear, incomeYear),
        eq(girisVcObligations.fundYear, fundYear),
      ),
    )
    .get();

/**
 * The fund year leads and the income year follows: fund 2025 with income 2024 comes before fund
 * 2024 with income 2024, and that before fund 2024 with income 2023.
 */
export const listGirisVcObligations = readOnce((db, filter: CompanyFilter): GirisObligationRow[] =>
  db
    .select()
    .from(girisVcObligations)
    .where(scoped(girisVcObligations, filter))
    .orderBy(
      desc(girisVcObligations.fundYear),
      desc(girisVcObligations.incomeYear),
      asc(girisVcObligations.regime),
      asc(girisVcObligations.id),
    )
    .all(),
);

/**
 * obligationIds is taken out first, and the rest goes to scoped. Left undefined, it adds no
 * condition, as and skips undefined parts. An empty list is truthy and still reaches inList, so it
 * isn't treated like a missing one.
 */
export const listGirisVcInvestments = (
  db: Db,
  { obligationIds, ...filter }: CompanyFilter & { obligationIds?: readonly string[] },
): GirisInvestmentRow[] =>
  db
    .select()
    .from(girisVcInvestments)
    .where(
      and(
        scoped(girisVcInvestments, filter),
        obligationIds && inList(girisVcInvestments.obligationId, obligationIds),
      ),
    )
    .orderBy(asc(girisVcInvestments.paidOn), asc(girisVcInvestments.createdAt), asc(girisVcInvestments.id))
    .all();

export const listGirisIpAssets = (db: Db, filter: CompanyFilter): GirisIpAssetRow[] =>
  db
    .select()
    .from(girisIpAssets)
    .where(scoped(girisIpAssets, filter))
    .orderBy(asc(girisIpAssets.title), asc(girisIpAssets.id))
    .all();

/**
 * Shared by the incomes and tasks of assets. Without assetIds, the rows of every asset within the
 * company filter are read.
 */
type AssetFilter = CompanyFilter & { assetIds?: readonly string[] };

/**
 * Incomes run from the latest back, while the tasks below start with the earliest due.
 */
export const listGirisIpIncomes = (db: Db, { assetIds, ...filter }: AssetFilter) =>
  db
    .select()
    .from(girisIpIncomes)
    .where(and(scoped(girisIpIncomes, filter), assetIds && inList(girisIpIncomes.assetId, assetIds)))
    .orderBy(desc(girisIpIncomes.incomeOn), asc(girisIpIncomes.id))
    .all();

export const listGirisIpTasks = (db: Db, { assetIds, ...filter }: AssetFilter) =>
  db
    .select()
    .from(girisIpTasks)
    .where(and(scoped(girisIpTasks, filter), assetIds && inList(girisIpTasks.assetId, assetIds)))
    .orderBy(asc(girisIpTasks.dueOn), asc(girisIpTasks.id))
    .all();
