// What one company of a view still pays another comes to that one on the same day, however late it is. A payment that
// counts without its collection would take money out of a group that keeps it.
import { isPastDue } from '../../banka/kredi/product.ts';
import { payDayOf } from '../../dates/due-day.ts';
import { daysBetween } from '../../dates/iso-date.ts';
import { partyKey } from '../../text/party-key.ts';

const notBefore = (first: string, day: string): string => (day < first ? first : day);

interface Claim {
  companyId: string;
  currency: string;
  amountMinor: bigint;
  counterparty: string | null;
  comparedAs?: string;
  dueDate: string;
  payDay?: string;
  isWithinGroup?: true;
  staysInGroup?: true;
}

/** What one company of a view pays another is neither income nor expense of them together. */
export const leavesGroup = ({ staysInGroup }: { staysInGroup?: true }): boolean => !staysInGroup;
export const WITHIN_GROUP_NOTE =
  'Görünümdeki şirketlerin birbirine ödeyecekleri toplamlarda yoktur: para birinden çıkar, ötekine girer.';

interface Sides<Money> {
  isPayment: (record: Money) => boolean;
  isCollection: (record: Money) => boolean;
  /** What both records have in common beside their amount. */
  markOf?: (record: Money) => string;
  /** The last one on which the company's money is known; none where the view doesn't know it. */
  balanceDayOf: (companyId: string, currency: string) => string | undefined;
  /** Of papers: a company gave this one away before its day. Whoever has it now names the company from which it came. */
  isPassedOn?: (record: Money) => boolean;
  /** A collection that no view counts on, but from a sister company that pays it. */
  isUncounted?: (record: Money) => boolean;
}

const wordsOf = (name: string): string[] => name.split(/\s+/).map(partyKey);

/** By the words with which its name begins, as a group's people call it; none of those that two of them share. */
function companiesByShortName(companies: readonly { id: string; name: string }[]) {
  const found = new Map<string, string | undefined>();
  for (const { id, name } of companies) {
    const words = wordsOf(name).filter(Boolean);
    for (const [index] of words.slice(1).entries()) {
      const short = words.slice(0, index + 1).join('');
      found.set(short, found.has(short) ? undefined : id);
    }
  }
  return found;
}

/** Tells the company of a view that a record of another one names as its party. */
export function sisterFinder(companies: readonly { id: string; name: string }[]) {
  const companyCalled = new Map(companies.map(({ id, name }) => [partyKey(name), id]));
  const byShortName = companiesByShortName(companies);
  const find = (party: string) => {
    const key = partyKey(party);
    // With its legal form it is another firm's whole name.
    const isShort = wordsOf(party.trim()).every(Boolean);
    return key ? (companyCalled.get(key) ?? (isShort ? byShortName.get(key) : undefined)) : undefined;
  };
  // Tens of thousands of records name a few hundred parties.
  const companyOfParty = new Map<string, string | undefined>();
  return (companyId: string, party: string | null | undefined): string | undefined => {
    if (companies.length < 2 || !party) return undefined;
    if (!companyOfParty.has(party)) companyOfParty.set(party, find(party));
    const sister = companyOfParty.get(party);
    return sister === companyId ? undefined : sister;
  };
}

const daysApart = (one: Claim, other: Claim): number =>
  Math.abs(daysBetween(one.dueDate, other.dueDate) ?? Number.POSITIVE_INFINITY);

/** Gives the late collections from sister companies the day on which these are expected to pay. */
export function withSisterMoney<Money extends Claim>(
  records: readonly Money[],
  companies: readonly { id: string; name: string }[],
  asOf: string,
  {
    isPayment,
    isCollection,
    markOf = () => '',
    balanceDayOf,
    isPassedOn,
    isUncounted = () => false,
  }: Sides<Money>,
): readonly Money[] {
  const names = new Map(companies.map(({ id, name }) => [id, partyKey(name)]));
  /** None where the record names nobody. */
  const namesCompany = (record: Money, companyId: string): boolean | null => {
    const party = partyKey(record.comparedAs ?? record.counterparty);
    const name = names.get(companyId);
    return party && name ? party.startsWith(name) || name.startsWith(party) : null;
  };
  const namesOther = (record: Money, other: Money): boolean | null => {
    const told = namesCompany(record, other.companyId);
    return told === false && isPassedOn
      ? companies.some(({ id }) => id !== record.companyId && namesCompany(record, id))
      : told;
  };
  const keyOf = (record: Money) => `${record.currency}:${record.amountMinor}:${markOf(record)}`;
  const payments = Map.groupBy(records.filter(isPayment), keyOf);
  const paidBy = new Map<Money, Money>();
  const isLate = ({ dueDate }: Money) => isPastDue(dueDate, asOf);
  const collections = records.filter(isCollection);
  // A rent of the same amount each month: next month's payment is next month's collection, not one that nobody noted.
  for (const record of [...collections.filter((one) => !isLate(one)), ...collections.filter(isLate)]) {
    const open = payments.get(keyOf(record)) ?? [];
    const [payment] = open
      .filter((one) => {
        if (one.companyId === record.companyId) return false;
        const told = [namesOther(one, record), namesOther(record, one)];
        return told.includes(true) && !told.includes(false);
      })
      .sort((a, b) => daysApart(a, record) - daysApart(b, record));
    if (!payment) continue;
    open.splice(open.indexOf(payment), 1);
    paidBy.set(record, payment);
  }
  const sisters = new Map(
    [...paidBy].flatMap(([collection, payment]) => [
      [collection, payment.companyId] as const,
      [payment, collection.companyId] as const,
    ]),
  );
  const passedOn = Map.groupBy(
    records.filter((record) => isPassedOn?.(record)),
    keyOf,
  );
  const sisterCalled = sisterFinder(companies);
  const namedSister = (record: Money) => {
    if (!isPayment(record) && (!isCollection(record) || isLate(record))) return undefined;
    const sister = sisterCalled(record.companyId, record.comparedAs ?? record.counterparty);
    // Its money comes from outside, or goes there.
    const hasLeft = passedOn.get(keyOf(record))?.some(({ companyId }) => companyId === sister);
    return hasLeft ? undefined : sister;
  };
  return records.flatMap((record) => {
    const payment = paidBy.get(record);
    if (!payment && isUncounted(record)) return [];
    const sister = sisters.get(record) ?? namedSister(record);
    const stays = sister && [record.companyId, sister].every((id) => balanceDayOf(id, record.currency));
    return {
      ...record,
      ...(sister && { isWithinGroup: true }),
      ...(payment && isLate(record) && { payDay: notBefore(asOf, payDayOf(payment.dueDate)) }),
      ...(stays && { staysInGroup: true }),
    };
  });
}
