// With which balances earlier books leave a period, in the form of an opening voucher.
import { foldText } from '../../text/folding.ts';
import { partyKey } from '../../text/party-key.ts';
import { anaHesapKodu, canonicalCode } from './account-code.ts';

export interface CarriedLine {
  accountCode: string;
  date: string;
  debit: number;
  credit: number;
  description: string;
  documentNo: string | null;
}

/** Debit less credit of an account's earlier lines, in kuruş. */
export interface Balance {
  accountCode: string;
  net: number;
  /** They belong to an earlier income statement. */
  isConcluded: boolean;
}

/** The balances with which the fiscal year before ended. */
export interface LastYear {
  label: string;
  balances: (Balance & { accountName: string })[];
}

/** An account goes on under another code where it alone bears its name before and after. */
export const accountNameKey = (code: string, name: string): string =>
  `${anaHesapKodu(code)} ${foldText(name)}`;

/** Another program may spell a firm's legal form otherwise. */
const firmNameKey = (code: string, name: string): string =>
  `${anaHesapKodu(code)} ${partyKey(name) || foldText(name)}`;

/** Last year's balances under the codes that a new chart of accounts gives their accounts. */
export function underNewCodes(
  balances: LastYear['balances'],
  chart: readonly (readonly [code: string, name: string | null])[],
): LastYear['balances'] {
  const named = chart.map(([code, name]) => ({ code: canonicalCode(code), name: name ?? '' }));
  const names = new Map(named.map(({ code, name }) => [code, name]));
  const bearers = [accountNameKey, firmNameKey].map((keyOf) => ({
    keyOf,
    now: Map.groupBy(named, ({ code, name }) => keyOf(code, name)),
    before: Map.groupBy(balances, ({ accountCode, accountName }) => keyOf(accountCode, accountName)),
  }));
  return balances.map((balance) => {
    const { accountCode, accountName } = balance;
    const key = accountNameKey(accountCode, accountName);
    if (accountNameKey(accountCode, names.get(accountCode) ?? '') === key) return balance;
    for (const { keyOf, now, before } of bearers) {
      const own = keyOf(accountCode, accountName);
      const [only, another] = now.get(own) ?? [];
      if (only && !another && before.get(own)?.length === 1) return { ...balance, accountCode: only.code };
    }
    return balance;
  });
}

/**
 * Where one database holds several years, its chart has an account's old code and its new one. From when on the new one holds
 * is told by the period's movements: none of a main account's old codes has any, and only one new code bears the name.
 */
export function renumberedWithin(
  chart: readonly (readonly [code: string, name: string | null])[],
  { before, moved }: Record<'before' | 'moved', ReadonlySet<string>>,
): ReadonlyMap<string, string> {
  const goOn = new Set([...moved].filter((code) => before.has(code)).map(anaHesapKodu));
  const named = chart.flatMap(([listed, name]) => {
    const code = canonicalCode(listed);
    return name && !goOn.has(anaHesapKodu(code)) ? { code, key: accountNameKey(code, name) } : [];
  });
  const bearers = (codes: ReadonlySet<string>) =>
    Map.groupBy(
      named.filter(({ code }) => codes.has(code)),
      ({ key }) => key,
    );
  const present = bearers(moved);
  return new Map(
    [...bearers(before)].flatMap(([key, [old, namesake]]) => {
      const [only, another] = present.get(key) ?? [];
      return old && only && !namesake && !another ? [[old.code, only.code] as const] : [];
    }),
  );
}

const CARRIED = 'Önceki dönemden devir';
export const CARRIED_RESULT = 'Önceki dönemin gelir ve gider sonucu';
/** Income and cost accounts begin each period at zero: their result stands in the equity. */
const YEARLY_ACCOUNT = /^[67]/;
export const RESULT_ACCOUNTS = { profit: '570', loss: '580' };
/** VAT is netted each month: what earlier ones left open is owed, or carried on. As a balance it would pass for new VAT. */
const VAT_ACCOUNT = /^[13]91/;
/** The credits of 191 and the debits of 391 since. */
export interface NettedVat {
  deducted: number;
  reckoned: number;
}
const CARRIED_VAT = 'Önceki dönemin mahsup edilmemiş KDV’si';
export const VAT_ACCOUNTS = { carried: '190', owed: '360' };

/** With a debit net, or a credit one below zero. */
export const carriedLine = (
  accountCode: string,
  net: number,
  date: string,
  {
    description,
    documentNo = null,
  }: { description?: string | null | undefined; documentNo?: string | null } = {},
): CarriedLine => ({
  accountCode,
  date,
  debit: Math.max(net, 0),
  credit: Math.max(-net, 0),
  description: description ?? CARRIED,
  documentNo,
});

/**
 * What earlier books leave to a period: each account's balance, past years' results in the equity, VAT netted. Where the
 * period nets that VAT itself, it finds it on its accounts.
 */
export function carryOver(
  balances: Iterable<Balance>,
  { periodStart, asPrinted }: { periodStart: string; asPrinted?: boolean },
  netted: NettedVat = { deducted: 0, reckoned: 0 },
): CarriedLine[] {
  const own = new Map<string, number>();
  const all = [...balances];
  const openOn = (main: string) =>
    Math.abs(all.reduce((sum, { accountCode, net }) => (accountCode.startsWith(main) ? sum + net : sum), 0));
  const keepsVat = asPrinted || (openOn('191') <= netted.deducted && openOn('391') <= netted.reckoned);
  let [result, vat] = [0, 0];
  for (const { accountCode, net, isConcluded } of all) {
    if (YEARLY_ACCOUNT.test(accountCode) && isConcluded) result += net;
    else if (!keepsVat && VAT_ACCOUNT.test(accountCode)) vat += net;
    else own.set(accountCode, (own.get(accountCode) ?? 0) + net);
  }
  const line = (accountCode: string, net: number, description?: string) =>
    net ? [carriedLine(accountCode, net, periodStart, { description })] : [];
  return [
    ...[...own].flatMap(([accountCode, net]) => line(accountCode, net)),
    ...line(vat < 0 ? VAT_ACCOUNTS.owed : VAT_ACCOUNTS.carried, vat, CARRIED_VAT),
    ...line(result < 0 ? RESULT_ACCOUNTS.profit : RESULT_ACCOUNTS.loss, result, CARRIED_RESULT),
  ];
}
