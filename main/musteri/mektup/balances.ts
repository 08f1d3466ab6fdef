import { anaHesapKodu, canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { entryNet } from '#shared/belge/muavin/entry.ts';
import { partiesOf } from '#shared/belge/muavin/open-items.ts';
import type { Steps } from '#shared/data/steps.ts';
import { sumMinor } from '#shared/money/minor.ts';
import { cariBakiyeleri } from '#shared/musteri/mektup/balances.ts';
import { partyKey } from '#shared/text/party-key.ts';
import type { ChosenLedger } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { hasLedgerEntries } from '../../db/stores/belge/ledger-entries.ts';
import { standingBalances } from '../../db/stores/belge/standing-balances.ts';
import { customersOfCodes } from '../muavin/entries.ts';

/** The balances of which letters tell: each account has its own, also where one customer has two. */
export function* letterBalances(
  db: Db,
  muavin: ChosenLedger,
  asked: { companyId: string; accountPrefix: string; asOf: string },
) {
  const { entries, missing, contradictionOf } = yield* standingBalances(db, muavin, {
    ...asked,
    customersOn: customersOfCodes(db, asked.companyId),
    apart: true,
  });
  const balances: Generated<typeof cariBakiyeleri> = yield* cariBakiyeleri(entries, asked.asOf);
  return { balances, entries, missing, contradictionOf };
}

const CLAIMS_APART = [
  { account: '127', place: 'diğer ticari alacaklarda (127)' },
  { account: '128', place: 'şüpheli ticari alacaklarda (128)' },
];

export interface ClaimApart {
  place: string;
  owed: bigint;
}

/** Tells what the customer of a code owes as a late or doubtful claim: a letter about another account seems to waive it. */
export function* claimsApart(
  db: Db,
  muavin: ChosenLedger,
  { companyId, asOf }: { companyId: string; asOf: string },
): Steps<(key: string) => readonly ClaimApart[]> {
  const accounts = CLAIMS_APART.map(({ account }) => account);
  if (!hasLedgerEntries(db, muavin.ledger, accounts)) return () => [];
  const { entries, customerOf } = yield* standingBalances(db, muavin, {
    companyId,
    asOf,
    accountPrefix: '',
    customersOn: customersOfCodes(db, companyId),
  });
  const ownerOf = (key: string) => customerOf(key) ?? canonicalCode(key);
  const claims = new Map<string, readonly ClaimApart[]>();
  const until = entries.filter(({ txDate }) => txDate <= asOf);
  for (const { keys, all } of yield* partiesOf(until, { customerOf })) {
    const owed = CLAIMS_APART.map(({ account, place }) => {
      const own = all.filter(({ accountCode }) => anaHesapKodu(accountCode) === account);
      return { place, owed: sumMinor(own.map(entryNet)) };
    }).filter((claim) => claim.owed > 0n);
    if (owed.length) for (const key of keys) claims.set(ownerOf(key), owed);
  }
  return (key) => claims.get(ownerOf(key)) ?? [];
}

const ADVANCES = {
  musteri: { accountPrefix: '340', sign: -1 },
  satici: { accountPrefix: '159', sign: 1 },
};

/** Tells what a firm has paid, or was paid, before an invoice: no voucher has set it off against the balance of a letter. */
export function* advancesApart(
  db: Db,
  muavin: ChosenLedger,
  { yon, ...asked }: { companyId: string; asOf: string; yon: keyof typeof ADVANCES },
  idOf: (code: string) => string | undefined,
): Steps<(party: { anahtar: string; unvan: string }) => number> {
  const { accountPrefix, sign } = ADVANCES[yon];
  if (!hasLedgerEntries(db, muavin.ledger, [accountPrefix])) return () => 0;
  const { balances } = yield* letterBalances(db, muavin, { ...asked, accountPrefix });
  // An advance has a code of its own: whose it is is known from its name, or from a user's link.
  const keysOf = ({ anahtar, unvan }: { anahtar: string; unvan: string }) =>
    [idOf(canonicalCode(anahtar)), partyKey(unvan)].filter(Boolean);
  const paid = new Map<string | undefined, number>();
  for (const balance of balances)
    for (const key of keysOf(balance)) paid.set(key, (paid.get(key) ?? 0) + balance.bakiyeMinor * sign);
  return (party) => Math.max(0, ...keysOf(party).map((key) => paid.get(key) ?? 0));
}

type Generated<Of extends (...given: never[]) => Steps<unknown>> =
  ReturnType<Of> extends Steps<infer Result> ? Result : never;
