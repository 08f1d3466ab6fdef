// Stored records as their calculators take them.
import type { BadgeInput } from '#shared/tesvik/girisim/badge.ts';
import type { DealInput } from '#shared/tesvik/girisim/deal.ts';
import type { IpAssetInput } from '#shared/tesvik/girisim/ip.ts';
import type { VcInvestmentInput, VcObligationInput } from '#shared/tesvik/girisim/obligation.ts';
import type { girisBadges } from '../../db/schema/index.ts';
import type {
  GirisDealRow,
  GirisInvestmentRow,
  GirisIpAssetRow,
  GirisObligationRow,
} from '../../db/stores/tesvik/girisim/records.ts';

export const dealInput = ({ dealKind: kind, ...deal }: GirisDealRow): DealInput & { id: string } => ({
  ...deal,
  kind,
});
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
