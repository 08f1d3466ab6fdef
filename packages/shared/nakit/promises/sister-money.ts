// What one company of a view still pays another comes to that one on the same day, however late it is. A payment that
// counts without its collection would take money out of a group that keeps it.
import { isPastDue } from '../../banka/kredi/product.ts';
import { partyKey } from '../../text/party-key.ts';

interface Claim {
  companyId: string;
  currency: string;
  amountMinor: bigint;
  counterparty: string | null;
  comparedAs?: string;
  dueDate: string;
  payDay?: string;
}

interface Sides<Money> {
  isPayment: (record: Money) => boolean;
  isCollection: (record: Money) => boolean;
  /** What both records have in common beside their amount. */
  markOf?: (record: Money) => string;
}

/** Gives the late collections from sister companies the day on which these are expected to pay. */
export function withSisterMoney<Money extends Claim>(
  records: readonly Money[],
  companies: readonly { id: string; name: string }[],
  asOf: string,
  { isPayment, isCollection, markOf = () => '' }: Sides<Money>,
): readonly Money[] {
  const names = new Map(companies.map(({ id, name }) => [id, partyKey(name)]));
  /** None where the record names nobody. */
  const namesCompany = (record: Money, companyId: string): boolean | null => {
    const party = partyKey(record.comparedAs ?? record.counterparty);
    const name = names.get(companyId);
    return party && name ? party.startsWith(name) || name.startsWith(party) : null;
  };
  const keyOf = (record: Money) => `${record.currency}:${record.amountMinor}:${markOf(record)}`;
  const payments = Map.groupBy(records.filter(isPayment), keyOf);
  return records.map((record) => {
    if (!isCollection(record) || !isPastDue(record.dueDate, asOf)) return record;
    const open = payments.get(keyOf(record)) ?? [];
    const place = open.findIndex((payment) => {
      if (payment.companyId === record.companyId) return false;
      const told = [namesCompany(payment, record.companyId), namesCompany(record, payment.companyId)];
      return told.includes(true) && !told.includes(false);
    });
    const [payment] = place < 0 ? [] : open.splice(place, 1);
    return payment ? { ...record, payDay: payment.dueDate < asOf ? asOf : payment.dueDate } : record;
  });
}
