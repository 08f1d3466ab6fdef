import { selectionsBySum } from '#shared/nakit/daily/fewest-that-add-up.ts';
import type { Db } from '../../connection.ts';
import { listFiledReturns, taxToPayBy } from '../beyanname/declarations.ts';
import { fixedDutiesOnSlips } from '../beyanname/slip-duties.ts';
import type { listSentCalendarReturns } from './office.ts';

/**
 * What the returns of each company ask for, alone or together with others of the same month, as the tax or with its stamp duty:
 * only of just as much a movement that names nothing may have paid a tax.
 */
export function askedSums(
  db: Db,
  companyIds: readonly string[],
  years: readonly string[],
  sent: ReturnType<typeof listSentCalendarReturns>,
): ReadonlyMap<string, ReadonlySet<number>> {
  const filed = listFiledReturns(db, years, companyIds);
  const taxes = taxToPayBy(
    db,
    filed.map(({ id }) => id),
  );
  const dutiesOf = fixedDutiesOnSlips(db);
  const asked = [
    ...filed.flatMap(({ id, companyId, filedAt, kind, otherTax }) => {
      const minor = taxes.get(id)?.taxMinor;
      const [dutyMinor = 0] = filedAt ? dutiesOf({ kind, otherTax }, filedAt) : [];
      return minor ? { companyId, month: filedAt?.slice(0, 7), minor, dutyMinor } : [];
    }),
    ...sent.flatMap(({ companyId, sentOn, accrualMinor }) =>
      accrualMinor ? { companyId, month: sentOn?.slice(0, 7), minor: accrualMinor, dutyMinor: 0 } : [],
    ),
  ];
  const sums = new Map<string, Set<number>>();
  for (const together of Map.groupBy(asked, ({ companyId, month }) => `${companyId} ${month}`).values()) {
    const [{ companyId } = { companyId: '' }] = together;
    const own = sums.get(companyId) ?? new Set();
    sums.set(companyId, own);
    for (const withDuty of [false, true]) {
      const amounts = together.map(({ minor, dutyMinor }) => ({
        amountMinor: BigInt(withDuty ? minor + dutyMinor : minor),
      }));
      for (const sum of selectionsBySum(amounts).keys()) own.add(Number(sum));
    }
    // A year's income tax is paid in two halves.
    for (const { minor } of together) own.add(Math.ceil(minor / 2)).add(Math.floor(minor / 2));
  }
  return sums;
}
