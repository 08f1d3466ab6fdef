// Taxes and wages are planned before anybody knows them.
import { isTaxPayment } from '../../parametre/payment-title.ts';
import { namesWages } from '../daily/wages/wage-names.ts';
import { NEAR_ESTIMATE, ROUND_MINOR } from './limits.ts';

const isRound = (minor: number): boolean => minor % ROUND_MINOR.value === 0;

/** Whether an odd sum is all that was owed of a tax or wages for which a round one was planned. A part would be round, too. */
export const settlesEstimate = (
  { title, party, amountMinor }: { title: string; party?: string | null | undefined; amountMinor: number },
  paidMinor: number,
): boolean =>
  isRound(amountMinor) &&
  !isRound(paidMinor) &&
  Math.abs(paidMinor / amountMinor - 1) <= NEAR_ESTIMATE.value &&
  (isTaxPayment({ title, counterparty: party ?? null }) || namesWages(title, party));
