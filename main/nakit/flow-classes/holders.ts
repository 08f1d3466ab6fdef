import { HOLDERS_ACCOUNTS, holderFinder } from '#shared/nakit/named-holder.ts';
import type { Db } from '../../db/connection.ts';
import { sonMizanSatirlari } from '../../db/stores/analiz/trial-balance-lines.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { knownPartyFinder } from '../../db/stores/uyum/related-parties.ts';

/** Finds whom a movement's text names of those who have an account in the company's latest trial balance. */
export function holderReader(db: Db, companyId: string, startDate: string) {
  const knownParty = knownPartyFinder(db, { companyId, startDate });
  const lines = sonMizanSatirlari(db, [companyId], HOLDERS_ACCOUNTS).flatMap((mizan) => mizan.lines);
  return holderFinder(
    getCompany(db, companyId)?.name ?? '',
    lines.map(({ accountCode, accountName }) => ({
      accountCode,
      accountName,
      known: knownParty(accountCode, accountName),
    })),
  );
}
