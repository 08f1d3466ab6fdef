// How much of the price of assets that were traded on credit is still owed on accounts that hold other debts, too.

export interface OwedEntry {
  txDate: string;
  accountCode: string;
  /** Lines of one voucher share it. */
  voucher: string;
  /** What raises the debt is above zero. */
  minor: number;
  /** Of what raised it, the assets' price with its VAT; the rest is owed for other things. */
  traded?: { minor: number; withoutVat: number };
}

interface Price {
  whole: number;
  open: number;
  /** Of each lira of it, what isn't VAT. */
  share: number;
}

interface Account {
  /** What is owed for anything else; below zero what was paid in advance. */
  others: number;
  prices: Price[];
}

const netOf = ({ prices }: Account) => prices.reduce((sum, { open, share }) => sum + open * share, 0);

const MOST_INSTALMENTS = 12;

/** What is left of the price, all of it, or one of its equal instalments. */
const isPaidBy = (minor: number, { open, whole }: Price): boolean =>
  minor === open ||
  (minor <= open &&
    Math.abs(Math.round(whole / minor) * minor - whole) <= MOST_INSTALMENTS &&
    whole / minor <= MOST_INSTALMENTS + 1);

/** A payment of just the price is for it; any other pays the account's other debts first. What it paid of the prices. */
function pay(account: Account, minor: number): Price[] {
  const exact = account.prices.find((price) => price.open > 0 && isPaidBy(minor, price));
  const ofOthers = exact ? 0 : Math.min(Math.max(account.others, 0), minor);
  account.others -= ofOthers;
  let left = minor - ofOthers;
  const paid = (exact ? [exact] : account.prices).flatMap((price) => {
    const part = Math.min(price.open, left);
    price.open -= part;
    left -= part;
    return part ? { ...price, whole: part, open: part } : [];
  });
  account.others -= left;
  return paid;
}

/** What an account owes more: the price of an asset, prices that another account owed before, or anything else. */
function owe(account: Account, { minor, traded }: OwedEntry, moved: readonly Price[]): void {
  const prices = traded
    ? [{ whole: traded.minor, open: traded.minor, share: traded.withoutVat / traded.minor }]
    : moved;
  let left = minor;
  for (const { open, ...price } of prices) {
    const owed = Math.min(open, left);
    const paidBefore = Math.min(Math.max(-account.others, 0), owed);
    left -= owed;
    account.others += paidBefore;
    account.prices.push({ ...price, open: owed - paidBefore });
  }
  account.others += left;
}

/**
 * By how much the unpaid prices grew from the first day on, on each account that held one. The entries lie in the order of their days and end
 * with the balances.
 */
export function unpaidGrowth(
  entries: readonly OwedEntry[],
  balances: ReadonlyMap<string, number>,
  startDate: string,
): Map<string, number> {
  const accounts = new Map<string, Account>();
  for (const [code, own] of Map.groupBy(entries, ({ accountCode }) => accountCode)) {
    const moved = own.reduce((sum, { minor }) => sum + minor, 0);
    const balance = balances.get(code);
    accounts.set(code, { others: balance === undefined ? 0 : balance - moved, prices: [] });
  }
  const owed = () => new Map(Array.from(accounts, ([code, account]) => [code, netOf(account)]));
  const accountOf = ({ accountCode }: OwedEntry) => accounts.get(accountCode) ?? { others: 0, prices: [] };
  let before: Map<string, number> | undefined;
  for (const [, voucher] of Map.groupBy(entries, (entry) => `${entry.txDate} ${entry.voucher}`)) {
    if ((voucher[0]?.txDate ?? '') >= startDate) before ??= owed();
    const paid = voucher
      .filter(({ minor }) => minor < 0)
      .flatMap((entry) => pay(accountOf(entry), -entry.minor));
    // A note or another account of the supplier may have taken its place.
    const isMoved = voucher.reduce((sum, { minor }) => sum + minor, 0) === 0;
    for (const entry of voucher) if (entry.minor > 0) owe(accountOf(entry), entry, isMoved ? paid : []);
  }
  const opening = before ?? owed();
  return new Map(
    Array.from(owed()).flatMap(([code, net]) =>
      accounts.get(code)?.prices.length ? [[code, Math.round(net - (opening.get(code) ?? 0))]] : [],
    ),
  );
}
