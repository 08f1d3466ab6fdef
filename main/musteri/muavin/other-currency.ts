// An invoice in euros that its customer paid in dollars stays open among the euros, and the payment among the dollars.
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { type EngineEntry, entryNet, ledgerKeyOf } from '#shared/belge/muavin/entry.ts';
import type { Steps } from '#shared/data/steps.ts';
import { bakiyeMetni } from '#shared/musteri/mektup/balances.ts';
import { formatInteger } from '#shared/text/display.ts';
import { type ChosenLedger, muavinUntil } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { ledgerCurrencies } from '../../db/stores/belge/current-ledger.ts';
import { letterBalances } from '../mektup/balances.ts';

type Known =
  ReturnType<typeof letterBalances> extends Steps<infer All extends { balances: unknown[] }> ? All : never;
type Balance = Known['balances'][number];

const LIRA = 'TRY';

/** Whether the lira of an account hold its movements in another currency, too, and leave nothing open. */
const isSettled = (inLira: Balance, own: Balance): boolean =>
  inLira.bakiyeMinor === 0 &&
  inLira.hareketSayisi >= own.hareketSayisi &&
  inLira.borcMinor > own.borcMinor &&
  inLira.alacakMinor > own.alacakMinor;

/** One movement has the same account, day and side in every currency. */
const movementKey = (entry: EngineEntry): string =>
  `${canonicalCode(ledgerKeyOf(entry))} ${entry.txDate} ${entryNet(entry) > 0n}`;

/**
 * What an account moved in another currency alone, on the side of its balance there. Where both ledgers hold the same
 * movements, the exchange rate itself turns a small rest in euros to the other side in lira.
 */
function movedAlone({ entries }: Known, others: Known, asOf: string): ReadonlyMap<string, bigint> {
  const own = new Set(entries.map(movementKey));
  const sideOf = new Map(
    others.balances.map(({ anahtar, bakiyeMinor }) => [canonicalCode(anahtar), bakiyeMinor > 0]),
  );
  const moved = new Map<string, bigint>();
  for (const entry of others.entries) {
    const [code, net] = [canonicalCode(ledgerKeyOf(entry)), entryNet(entry)];
    if (entry.txDate <= asOf && net > 0n === sideOf.get(code) && !own.has(movementKey(entry)))
      moved.set(code, (moved.get(code) ?? 0n) + net);
  }
  return moved;
}

/** Who may have paid, or been paid, in another currency than that of the ledger, by account; the lira hold all of it. */
export function* paidInOtherCurrency(
  db: Db,
  muavin: ChosenLedger,
  asked: { companyId: string; accountPrefix: string; asOf: string },
  known?: Known,
): Steps<ReadonlyMap<string, string>> {
  const told = new Map<string, string>();
  if (muavin.currency === LIRA) return told;
  const { companyId, accountPrefix, asOf: until } = asked;
  const ofMuavin = known ?? (yield* letterBalances(db, muavin, asked));
  const open = ofMuavin.balances.filter(({ bakiyeMinor }) => bakiyeMinor !== 0);
  const currencies = ledgerCurrencies(db, { companyId, accounts: [accountPrefix], until });
  for (const currency of currencies.filter((one) => one !== muavin.currency).reverse()) {
    const choice = yield* muavinUntil(db, { ...asked, currency });
    if (choice.durum === 'eksik') continue;
    const inOther = yield* letterBalances(db, choice.muavin, asked);
    const others = new Map(inOther.balances.map((balance) => [canonicalCode(balance.anahtar), balance]));
    const alone = movedAlone(ofMuavin, inOther, until);
    for (const own of open) {
      const code = canonicalCode(own.anahtar);
      const other = others.get(code);
      if (!other || told.has(code)) continue;
      const isOpposite = Math.sign(other.bakiyeMinor) === -Math.sign(own.bakiyeMinor);
      if (isOpposite && Math.abs(Number(alone.get(code) ?? 0n)) >= Math.abs(other.bakiyeMinor))
        told.set(
          code,
          `${own.unvan}: ${currency === LIRA ? 'TL' : currency} muavininde ters yönde ${bakiyeMetni({ balanceMinor: other.bakiyeMinor, currency })} var; fatura bir para biriminde kesilip öbüründe ödendiyse ikisi birbirini kapatır.`,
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
