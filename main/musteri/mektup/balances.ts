import type { Steps } from '#shared/data/steps.ts';
import { cariBakiyeleri } from '#shared/musteri/mektup/balances.ts';
import type { ChosenLedger } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { standingBalances } from '../../db/stores/belge/standing-balances.ts';
import { customersOfCodes } from '../muavin/entries.ts';

/** The balances of which letters tell: each account has its own, also where one customer has two. */
export function* letterBalances(
  db: Db,
  muavin: ChosenLedger,
  asked: { companyId: string; accountPrefix: string; asOf: string },
) {
  const { entries, missing } = yield* standingBalances(db, muavin, {
    ...asked,
    customersOn: customersOfCodes(db, asked.companyId),
    apart: true,
  });
  const balances: Generated<typeof cariBakiyeleri> = yield* cariBakiyeleri(entries, asked.asOf);
  return { balances, missing };
}

type Generated<Of extends (...given: never[]) => Steps<unknown>> =
  ReturnType<Of> extends Steps<infer Result> ? Result : never;
