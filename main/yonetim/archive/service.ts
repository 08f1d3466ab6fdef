/*
 * Answers the request for the archive list: archived companies and periods, each with its latest
 * archive event and whether it can be deleted. The handler turns the caller's scope into company
 * ids once and hands them to both list builders. Each builder first loads its rows, then fetches
 * events, counts and related companies for all the ids together, and last joins them in memory by
 * id. Nothing is written here.
 */
import {
  type ArchivedCompanyRow,
  type ArchivedPeriodRow,
  arsivListe,
} from '#shared/contracts/yonetim/arsiv.ts';
import { periodDeletabilityOf } from '#shared/sirket/companies/deletability.ts';
import type { Db } from '../../db/connection.ts';
import { latestArchiveEvents } from '../../db/stores/history.ts';
import { countPeriodReferences } from '../../db/stores/linkage.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { closedMonthsOf, listArchivedPeriods } from '../../db/stores/sirket/periods.ts';
import { userNames } from '../../db/stores/users/users.ts';
import { companyIdsEvenArchived } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { deletabilitiesOf } from '../../sirket/companies/deletability.ts';

export function registerArsivService(router: Router): void {
  router.handle(arsivListe, (_input, { db, scope }) => {
    const companyIds = companyIdsEvenArchived({ scope });
    return { companies: archivedCompanies(db, companyIds), periods: archivedPeriods(db, companyIds) };
  });
}

function archivedCompanies(db: Db, companyIds?: readonly string[]): ArchivedCompanyRow[] {
  // includeArchived adds archived companies to the others, so the status filter is still needed to
  // leave just the archived ones.
  const archived = listCompanies(db, { includeArchived: true, companyIds }).filter(
    ({ status }) => status === 'arsiv',
  );
  const ids = archived.map(({ id }) => id);
  const deletabilities = deletabilitiesOf(db, ids);
  const eventOf = archiveEventsOf(db, 'companies', ids);
  return archived.flatMap(({ id, version, code, name, taxNo }) => {
    const deletability = deletabilities.get(id);
    // A company without a deletability result is dropped from the list, since its counts and
    // reason would have nothing to come from.
    if (!deletability) return [];
    // Periods already have their own number in periodCount, so fiscal_periods is taken out of
    // tables: a company with one period and nothing else gives periodCount 1 and an empty tables
    // list.
    const { periodCount, recordCount, tables, deletable, reason } = deletability;
    return {
      id,
      version,
      code,
      name,
      taxNo,
      ...eventOf(id),
      periodCount,
      recordCount,
      tables: tables.filter(({ table }) => table !== 'fiscal_periods'),
      deletable,
      notDeletableReason: reason,
    };
  });
}

function archivedPeriods(db: Db, companyIds?: readonly string[]): ArchivedPeriodRow[] {
  const archived = listArchivedPeriods(db, companyIds);
  const ids = archived.map(({ id }) => id);
  // Three periods of two companies give two ids here, so each owner is asked for once.
  const owners = [...new Set(archived.map(({ companyId }) => companyId))];
  // Archived owners have to be included, or their periods would fall back to the placeholder code
  // and name below.
  const companies = new Map(
    listCompanies(db, { includeArchived: true, companyIds: owners }).map((company) => [company.id, company]),
  );
  const references = countPeriodReferences(db, ids);
  // Closed months are kept by company, not by period: periods of one company all get the same
  // list, and periodDeletabilityOf gets the period beside it.
  const closedMonths = closedMonthsOf(db, owners);
  const eventOf = archiveEventsOf(db, 'fiscal_periods', ids);
  return archived.map((period) => {
    const { id, version, companyId, label, year, interimMonths } = period;
    const company = companies.get(companyId);
    const { recordCount, tables, deletable, reason } = periodDeletabilityOf(
      period,
      references.get(id) ?? [],
      closedMonths.get(companyId) ?? [],
    );
    return {
      id,
      version,
      companyId,
      companyCode: company?.code ?? '—',
      companyName: company?.name ?? 'Bilinmeyen şirket',
      companyArchived: company?.status === 'arsiv',
      label,
      year,
      interimMonths,
      ...eventOf(id),
      recordCount,
      tables,
      deletable,
      notDeletableReason: reason,
    };
  });
}

/**
 * Loads events and user names once and returns a lookup for single ids, so mapping the rows runs
 * no further queries. Without an event all three fields are null; with an event whose user has no
 * known name, only archivedBy is.
 */
function archiveEventsOf(db: Db, table: string, ids: readonly string[]) {
  const events = latestArchiveEvents(db, table, ids);
  const names = userNames(db);
  return (id: string) => {
    const event = events.get(id);
    return {
      archivedAt: event?.at ?? null,
      archivedBy: (event?.by && names.get(event.by)) ?? null,
      archiveReason: event?.reason ?? null,
    };
  };
}
