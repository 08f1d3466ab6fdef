// Stored records as their calculators take them.
import type { ParameterSet } from '#shared/parametre/versions.ts';
import type { BadgeInput } from '#shared/tesvik/girisim/badge.ts';
import type { DealInput } from '#shared/tesvik/girisim/deal.ts';
import type { IpAssetInput } from '#shared/tesvik/girisim/ip.ts';
import {
  type CountedPayments,
  computeVcObligation,
  type VcInvestmentInput,
  type VcObligationInput,
  type VcObligationResult,
} from '#shared/tesvik/girisim/obligation.ts';
import type { girisBadges } from '../../db/schema/index.ts';
import type {
  GirisDealRow,
  GirisInvestmentRow,
  GirisIpAssetRow,
  GirisObligationRow,
} from '../../db/stores/tesvik/girisim/records.ts';

/**
 * The calculator calls the field kind where the row says dealKind; the rest passes through, the id
 * included, by which results are matched to their deals.
 */
export const dealInput = ({ dealKind: kind, ...deal }: GirisDealRow): DealInput & { id: string } => ({
  ...deal,
  kind,
});
/**
 * The row is handed on as it is. The return type does the work: a column that stops fitting the
 * calculator's input fails to compile here.
 */
export const badgeInput = (badge: typeof girisBadges.$inferSelect): BadgeInput => badge;
export const investmentInput = (investment: GirisInvestmentRow): VcInvestmentInput => investment;
export const assetInput = (asset: GirisIpAssetRow): IpAssetInput => asset;

/** An archived investment doesn't count. */
export const obligationInput = (
  obligation: GirisObligationRow,
  investments: readonly GirisInvestmentRow[],
): VcObligationInput => ({
  ...obligation,
  investments: investments.filter(({ status }) => status === 'aktif').map(investmentInput),
});

/** Each obligation by its id; one payment counts for one duty of its company. */
export function assessObligations(
  obligations: readonly GirisObligationRow[],
  investments: readonly GirisInvestmentRow[],
  set: ParameterSet,
  today: string,
): ReadonlyMap<string, VcObligationResult> {
  // Archived investments are still in these groups; obligationInput takes them out.
  const investmentsOf = Map.groupBy(investments, ({ obligationId }) => obligationId);
  const payments = new Map<string, CountedPayments>();
  return new Map(
    obligations.map((obligation) => {
      const { id, companyId } = obligation;
      // Obligations of one company share this map, and it is passed to the calculator each time,
      // so payments counted for one are known to the next. The order of the obligations therefore
      // matters. Other companies have maps of their own.
      const own = payments.get(companyId) ?? new Map();
      payments.set(companyId, own);
      // An obligation without investments is still assessed, with an empty list, so each id passed
      // in has a result.
      const input = obligationInput(obligation, investmentsOf.get(id) ?? []);
      return [id, computeVcObligation(input, set, today, own)];
    }),
  );
}
