// An invoice in euros that its customer paid in dollars stays open among the euros, and the payment among the dollars.
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import type { Steps } from '#shared/data/steps.ts';
import { bakiyeMetni } from '#shared/musteri/mektup/balances.ts';
import { formatInteger } from '#shared/text/display.ts';
import { type ChosenLedger, muavinUntil } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { ledgerCurrencies } from '../../db/stores/belge/current-ledger.ts';
import { letterBalances } from '../mektup/balances.ts';

type Balance =
  ReturnType<typeof letterBalances> extends Steps<infer All extends { balances: unknown[] }>
    ? All['balances'][number]
    : never;

const LIRA = 'TRY';

/** Whether the lira of an account hold its movements in another currency, too, and leave nothing open. */
const isSettled = (inLira: Balance, own: Balance): boolean =>
  inLira.bakiyeMinor === 0 &&
  inLira.hareketSayisi >= own.hareketSayisi &&
  inLira.borcMinor > own.borcMinor &&
  inLira.alacakMinor > own.alacakMinor;

/** Who may have paid, or been paid, in another currency than that of the ledger, by account; the lira hold all of it. */
export function* paidInOtherCurrency(
  db: Db,
  muavin: ChosenLedger,
  asked: { companyId: string; accountPrefix: string; asOf: string },
  known?: readonly Balance[],
): Steps<ReadonlyMap<string, string>> {
  const told = new Map<string, string>();
  if (muavin.currency === LIRA) return told;
  const { companyId, accountPrefix, asOf: until } = asked;
  const open = (known ?? (yield* letterBalances(db, muavin, asked)).balances).filter(
    ({ bakiyeMinor }) => bakiyeMinor !== 0,
  );
  const currencies = ledgerCurrencies(db, { companyId, accounts: [accountPrefix], until });
  for (const currency of currencies.filter((one) => one !== muavin.currency).reverse()) {
    const choice = yield* muavinUntil(db, { ...asked, currency });
    if (choice.durum === 'eksik') continue;
    const { balances } = yield* letterBalances(db, choice.muavin, asked);
    const others = new Map(balances.map((balance) => [canonicalCode(balance.anahtar), balance]));
    for (const own of open) {
      const code = canonicalCode(own.anahtar);
      const other = others.get(code);
      if (!other || told.has(code)) continue;
      if (Math.sign(other.bakiyeMinor) === -Math.sign(own.bakiyeMinor))
        told.set(
          code,
          `${own.unvan}: ${currency} muavininde ters yönde ${bakiyeMetni({ balanceMinor: other.bakiyeMinor, currency })} var; fatura bir para biriminde kesilip öbüründe ödendiyse ikisi birbirini kapatır.`,
        );
      else if (currency === LIRA && isSettled(other, own))
        told.set(
          code,
          `${own.unvan}: TL muavininde bakiyesi kapanmış; fatura başka para biriminde ödendiyse bu bakiye açık değildir.`,
        );
    }
  }
  return told;
}

const MOST_NAMED = 3;

/** Of the listed counterparties. */
export function namedAmong(
  told: ReadonlyMap<string, string>,
  rows: readonly { keys: readonly string[] }[],
): string[] {
  if (!told.size) return [];
  const found = rows.flatMap(({ keys }) => [
    ...new Set(keys.flatMap((key) => told.get(canonicalCode(key)) ?? [])),
  ]);
  const more = found.length - MOST_NAMED;
  return [
    ...found.slice(0, MOST_NAMED),
    ...(more > 0
      ? [
          `${formatInteger(more)} carinin daha başka para biriminde ters yönde bakiyesi var ya da TL bakiyesi kapanmış.`,
        ]
      : []),
  ];
}
