// Round sums that went to the tax office.
import { isInstalment } from '../instalments.ts';
import { isInTime, isMovedSince, isRound, type OpenTaxes } from '../open-taxes.ts';

/** No slip asks for a round sum: it is a part of the only tax that was open then. Of several the user is asked. */
export function payParts(open: OpenTaxes): void {
  const parts = open.leftToOffice.filter(({ item }) => isRound(item) && !isInstalment(open, item));
  const mayBeOf = [isInTime(open), isMovedSince(open)];
  for (const { item, slips } of parts) {
    const [only, ...others] = slips.flatMap((deadline) => {
      const [restMinor] = mayBeOf.some((mayPay) => mayPay(item, deadline)) ? open.restsOf(deadline) : [];
      return restMinor ? { deadline, restMinor } : [];
    });
    if (only && !others.length && item.amountMinor < only.restMinor) open.explain(item, [only.deadline]);
  }
}
