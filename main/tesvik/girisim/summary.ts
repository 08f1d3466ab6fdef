// What the views of startup and export records say above them.
import type { ProjectChoices } from '#shared/contracts/tesvik/girisim/view.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { collectAttention, collectNext, headlineOf, type IssueEntry } from '#shared/tesvik/girisim/issue.ts';
import type { Db } from '../../db/connection.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { type CompanyFilter, listDestekProjects } from '../../db/stores/tesvik/destek/projects.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';

export interface ViewOptions {
  /** None for every company. */
  companyIds: readonly string[] | undefined;
  includeArchived: boolean;
  today: string;
}

export const shownRecords = ({ companyIds, includeArchived }: ViewOptions): CompanyFilter => ({
  companyIds: companyIds ?? null,
  ...(!includeArchived && { statuses: ['aktif'] }),
});

export const loadGirisParams = (db: Db): ParameterSet => legalParameterSet(db).set;

export const companyNameMap = (db: Db, companyIds: readonly string[]): Map<string, string> =>
  new Map(listCompanies(db, { companyIds, includeArchived: true }).map(({ id, name }) => [id, name]));

/** The support projects of the companies, as forms offer them. */
export const projectChoices = (db: Db, companyIds: readonly string[] | null | undefined): ProjectChoices =>
  listDestekProjects(db, { companyIds: companyIds ?? null }).map(
    ({ id, companyId, code, title, status }) => ({
      id,
      companyId,
      name: `${code} · ${title}`,
      archived: status !== 'aktif',
    }),
  );

interface Subject {
  /** As the headline counts the records. */
  noun: string;
  /** A step for each issue that calls for one. */
  steps: Readonly<Record<string, string>>;
  /** The first step without any record, and what is said when nothing is to be done. */
  empty: string;
  quiet: string;
}

/** An archived record is shown, but asks for nothing. */
export function summaryOf(
  db: Db,
  records: readonly { companyId: string }[],
  entries: readonly IssueEntry[],
  { noun, steps, empty, quiet }: Subject,
) {
  const companyIds = [...new Set([...records, ...entries].map(({ companyId }) => companyId))];
  const told = (among: readonly IssueEntry[]) =>
    collectAttention(among, companyNameMap(db, companyIds), companyIds.length > 1);
  return {
    headline: headlineOf(entries, records.length, noun),
    attention: told(entries),
    criticalCount: told(entries.filter(({ issue }) => issue.severity === 'kritik')).length,
    next: collectNext(entries, steps, records.length ? quiet : empty),
  };
}
