/*
 * Judges whether companies may be deleted for good by what still hangs on them. The periods are
 * first boiled down to two tallies per company, which deletabilityOf then weighs together with the
 * record counts. Each store is asked once for the whole list of ids. Only the listing narrows the
 * ids to the user's scope; the other functions count whatever they are given.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { CompanyDeletability, companiesDeletability } from '#shared/contracts/sirket/archiving.ts';
import { deletabilityOf, isPeriodClosed, type PeriodBlocks } from '#shared/sirket/companies/deletability.ts';
import type { Db } from '../../db/connection.ts';
import { countProgramSources } from '../../db/stores/kaynak/data-sources.ts';
import { countCompanyRecords, countPeriodReferences } from '../../db/stores/linkage.ts';
import { listPeriodsOfCompanies } from '../../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../../router/context.ts';

/** For each company its closed periods and those to which something refers. */
export function periodBlocksOf(db: Db, companyIds: readonly string[]): Map<string, PeriodBlocks> {
  const periods = listPeriodsOfCompanies(db, companyIds);
  const references = countPeriodReferences(
    db,
    periods.map(({ id }) => id),
  );
  // Seeded with zeros, so a company without periods still has an entry.
  const blocks = new Map(companyIds.map((id): [string, PeriodBlocks] => [id, { closed: 0, withRecords: 0 }]));
  for (const period of periods) {
    const ofCompany = blocks.get(period.companyId);
    if (!ofCompany) continue;
    if (isPeriodClosed(period)) ofCompany.closed++;
    // A period that is closed and also referred to raises both tallies.
    if (references.get(period.id)?.length) ofCompany.withRecords++;
  }
  return blocks;
}

/** The deletability of several companies, counted at once. */
export function deletabilitiesOf(db: Db, companyIds: readonly string[]): Map<string, CompanyDeletability> {
  const counts = countCompanyRecords(db, companyIds);
  const blocks = periodBlocksOf(db, companyIds);
  return new Map(companyIds.map((id) => [id, deletabilityOf(id, counts.get(id) ?? [], 0, blocks.get(id))]));
}

export function listDeletability(
  { ids }: InputOf<typeof companiesDeletability>,
  { db, scope }: HandlerContext,
) {
  // Ids outside the user's scope drop out without an error, so the answer may be shorter than the
  // question.
  const reachable = ids.filter((id) => scope.all || scope.ids.has(id));
  const sources = countProgramSources(db, reachable);
  return [...deletabilitiesOf(db, reachable).values()].map((deletability) => ({
    ...deletability,
    programSourceCount: sources.get(deletability.id) ?? 0,
  }));
}
