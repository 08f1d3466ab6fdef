/*
 * Produces the export of a screen's table: it checks the companies, builds the document, renders
 * it in the wanted format and returns the file with what is recorded about it. The companies come
 * first, so a table naming an unknown or closed one fails before its rows are converted. The
 * building step stands apart from the rendering and can be used without it. The record also says
 * what a reader must be allowed to see, judged by the table's module, its source and, for cash
 * tables, by the customer names in its cells.
 */
import { setImmediate } from 'node:timers/promises';
import { MODULE_IDS, type ModuleId } from '#shared/access/modules.ts';
import type { TableSource } from '#shared/contracts/rapor/rapor.ts';
import { withPauses } from '#shared/data/steps.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { TABLE_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportFormat } from '#shared/rapor/formats.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import type { Db } from '../../db/connection.ts';
import { findRunForCompany } from '../../db/stores/analiz/analysis-runs.ts';
import { listCollectionPromises } from '../../db/stores/musteri/collection-promises.ts';
import { getCompany, listCompanies } from '../../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../../router/context.ts';
import { readReportSettings } from '../appearance/settings.ts';
import { everyCompanyText } from '../definitions/build-context.ts';
import { defaultLook, type ReportEnv } from '../pipeline/environment.ts';
import { companyOfFile } from '../pipeline/file-subject.ts';
import type { ProducedReport } from '../pipeline/persist.ts';
import { renderDocument } from '../pipeline/produce.ts';
import { tableToDocument } from './table-document.ts';

type Table = TableSource & { format: ReportFormat };

/** A screen's table with all that its writer needs. */
export async function buildTableReport(table: Table, ctx: HandlerContext, env: ReportEnv) {
  const companyIds = requireCompanies(ctx, table.companyIds ?? []);
  const scope = printedScope(ctx, table, companyIds);
  // Between steps the generator waits for setImmediate, so a long table does not hold up the event
  // loop until its last row.
  const document = await withPauses(tableToDocument({ ...table, scope }), setImmediate);
  return { document, companyIds, ...defaultLook(env, ctx, TABLE_REPORT_CODE) };
}

const ALL_COMPANIES = 'Tüm şirketler';

/** The top bar over a screen's table says whose figures these are and of when; on paper nothing else would. */
function printedScope(ctx: HandlerContext, { title, scope, period }: Table, companyIds: readonly string[]) {
  const [onlyId, ...others] = companyIds;
  // Only a table of exactly one company gets its name printed, and not when the scope already
  // speaks of all companies.
  const company = onlyId && !others.length && !scope?.includes(ALL_COMPANIES) && getCompany(ctx.db, onlyId);
  // A company or period that the title or scope already mentions is not printed a second time.
  const isTold = (text: string) => title.includes(text) || Boolean(scope?.includes(text));
  return (
    [
      company && !isTold(company.name) && companyLabel(company),
      period && !isTold(period) && period,
      // A screen names the choice of its top bar, a reader elsewhere would take it at its word.
      scope?.replace(ALL_COMPANIES, everyCompanyText(ctx)),
    ]
      .filter(Boolean)
      .join(' · ') || null
  );
}

export async function produceTableReport(
  table: Table,
  ctx: HandlerContext,
  env: ReportEnv,
): Promise<ProducedReport> {
  const { source, scope, period, format, permission } = table;
  // The table's own module wins, then the first part of its source, then the general 'rapor'.
  const moduleId = table.module ?? moduleOf(source) ?? 'rapor';
  const { document, rc, templateId, companyIds } = await buildTableReport(table, ctx, env);
  const { fileNamePattern } = readReportSettings(ctx.db);
  // A file belongs to a company only when the table has exactly one; with two or more, or none,
  // companyId is null while companyIds still lists them all.
  const [first = null, ...others] = companyIds;
  const companyId = others.length ? null : first;
  const rendered = await renderDocument(document, format, rc, {
    moduleId,
    templateId,
    fileNamePattern,
    fileSubject: { ...companyOfFile(ctx.db, companyId), label: period },
  });
  // The run is recorded only if it is found under that one company, so a run id given beside
  // several companies, or one of another company, ends as null. The recorded scope is the one the
  // screen sent, not the longer printed one.
  return {
    ...rendered,
    params: { kaynak: source, kapsam: scope },
    companyId,
    companyIds,
    runId: (companyId && table.runId && findRunForCompany(ctx.db, companyId, table.runId)?.id) || null,
    needs: [
      ...(permission ? [permission] : []),
      ...(isOfCustomers(table) || namesPromises(ctx.db, table) ? ['musteri' as const] : []),
    ],
  };
}

/**
 * Either the stated module or the source's prefix is enough, so a customer table shown under
 * another module still asks for access to customers.
 */
const isOfCustomers = ({ source, module }: Table): boolean =>
  [module, moduleOf(source)].includes('musteri') && source !== NOTES_TABLE;

/** The cash screens and the cash plan, which stands under another module. */
const CASH_TABLES = /^(nakit\.|analiz\.nakit-plani)/;

/** They name the customer behind an expected collection: "Tahsilat sözü · Demir A.Ş." */
function namesPromises(db: Db, { source, companyIds, rows }: Table): boolean {
  // Leaves before the promises are read from the database, which other tables do not need.
  if (!CASH_TABLES.test(source ?? '')) return false;
  const names = new Set(
    listCollectionPromises(db, { companyIds }).map(({ counterpartyName }) => counterpartyName),
  );
  // A name must fill a whole part: the cell "Tahsilat sözü · Demir A.Ş." is split in two and its
  // second part matches, while "Demir A.Ş. ödemesi" would not.
  const isNamed = (cell: unknown) =>
    typeof cell === 'string' && cell.split(' · ').some((part) => names.has(part));
  return names.size > 0 && rows.some((row) => Object.values(row).some(isNamed));
}

/**
 * "nakit.akis" gives "nakit" if that is a module id; a missing source or an unknown prefix gives
 * undefined.
 */
const moduleOf = (source: string | null): ModuleId | undefined =>
  MODULE_IDS.find((id) => id === source?.split('.', 1)[0]);

/** The only screen of customers that opens without access to their files. */
const NOTES_TABLE = 'musteri.senetler';

/** Each once, sorted. */
function requireCompanies({ db, assertCompanyAccess }: HandlerContext, given: readonly string[]): string[] {
  const companyIds = [...new Set(given)].sort();
  // Archived companies count as known, so their tables can still be exported.
  const known = new Set(listCompanies(db, { companyIds, includeArchived: true }).map(({ id }) => id));
  for (const id of companyIds) {
    // An id that no longer exists is told apart from one that is closed to the user, and so has to
    // be tested first.
    if (!known.has(id)) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Tablodaki şirketlerden biri'));
    assertCompanyAccess(id);
  }
  return companyIds;
}
