import type { Steps } from '#shared/data/steps.ts';
import { type AgingOptions, buildAging } from '#shared/musteri/muavin/aging.ts';
import type { ChosenLedger } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { standingBalances } from '../../db/stores/belge/standing-balances.ts';
import { customersOfCodes } from './entries.ts';

type Asked = Pick<AgingOptions, 'asOf' | 'direction' | 'accountPrefix' | 'keys'> & {
  companyId: string;
  /** The keys' older ones, which another counterparty may have since. */
  formerCodes?: readonly string[];
};

export type Aging = ReturnType<typeof buildAging> extends Steps<infer Result> ? Result : never;

export function* agingOfLedger(
  db: Db,
  muavin: ChosenLedger,
  { companyId, formerCodes = [], ...asked }: Asked,
): Steps<Aging> {
  const standing = yield* standingBalances(db, muavin, {
    companyId,
    asOf: asked.asOf,
    accountPrefix: asked.accountPrefix,
    keys: asked.keys ? [...new Set([...asked.keys, ...formerCodes])] : null,
    customersOn: customersOfCodes(db, companyId),
  });
  return yield* buildAging(standing.entries, { ...asked, ...standing });
}
