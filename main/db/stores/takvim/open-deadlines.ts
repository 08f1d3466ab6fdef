// Which deadlines some of the companies still owe.
import type { Db } from '../../connection.ts';
import { listCompanies } from '../sirket/companies.ts';
import { taxRecords } from './filed-taxes.ts';
import type { knownToOwe } from './office.ts';
import type { taxDeadlinesBetween } from './tax-calendar.ts';

/** Whether some of the companies still owe a deadline; "belki" when nobody knows whether they have its tax. */
export type OpenFor = (sees?: (companyId: string) => boolean) => 'evet' | 'belki' | null;

/**
 * For each deadline, whether the companies that owe it have all filed and paid what there is to pay. Those that nobody has are
 * left out, since none of the companies owes the tax or all file by the quarter.
 */
export function openDeadlines(
  db: Db,
  { deadlines }: ReturnType<typeof taxDeadlinesBetween>,
  companyIds: readonly string[],
  owes: ReturnType<typeof knownToOwe>,
): ReadonlyMap<string, OpenFor> {
  const companies = listCompanies(db, { companyIds });
  const { stateOf, filingOf, comesWithQuarter } = taxRecords(db, deadlines, companyIds);
  const open = new Map<string, OpenFor>();
  for (const row of deadlines) {
    const owing = companies.flatMap((company) => {
      const { id } = company;
      const told = filingOf(id, row) ? 'evet' : owes(company, row);
      return told && !comesWithQuarter(id, row) ? { id, told } : [];
    });
    if (!companies.length) open.set(row.id, () => 'evet');
    else if (owing.length)
      open.set(row.id, (sees = () => true) => {
        const seen = owing.filter(({ id }) => sees(id));
        if (seen.every(({ id }) => stateOf(id, row).isSettled)) return null;
        return seen.some(({ told }) => told === 'evet') ? 'evet' : 'belki';
      });
  }
  return open;
}
