import { setImmediate } from 'node:timers/promises';
import { MODULE_IDS, type ModuleId } from '#shared/access/modules.ts';
import type { TableSource } from '#shared/contracts/rapor/rapor.ts';
import { withPauses } from '#shared/data/steps.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { TABLE_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportFormat } from '#shared/rapor/formats.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../../router/context.ts';
import { readReportSettings } from '../appearance/settings.ts';
import { defaultLook, type ReportEnv } from '../pipeline/environment.ts';
import { companyOfFile } from '../pipeline/file-subject.ts';
import type { ProducedReport } from '../pipeline/persist.ts';
import { renderDocument } from '../pipeline/produce.ts';
import { tableToDocument } from './table-document.ts';

type Table = TableSource & { format: ReportFormat };

/** A screen's table with all that its writer needs. */
export async function buildTableReport(table: Table, ctx: HandlerContext, env: ReportEnv) {
  const document = await withPauses(tableToDocument(table), setImmediate);
  const companyIds = requireCompanies(ctx, table.companyIds ?? []);
  return { document, companyIds, ...defaultLook(env, ctx, TABLE_REPORT_CODE) };
}

export async function produceTableReport(
  table: Table,
  ctx: HandlerContext,
  env: ReportEnv,
): Promise<ProducedReport> {
  const { source, scope, period, format, permission } = table;
  const moduleId = table.module ?? moduleOf(source) ?? 'rapor';
  const { document, rc, templateId, companyIds } = await buildTableReport(table, ctx, env);
  const { fileNamePattern } = readReportSettings(ctx.db);
  const [first = null, ...others] = companyIds;
  const companyId = others.length ? null : first;
  const rendered = await renderDocument(document, format, rc, {
    moduleId,
    templateId,
    fileNamePattern,
    fileSubject: { ...companyOfFile(ctx.db, companyId), label: period },
  });
  return {
    ...rendered,
    params: { kaynak: source, kapsam: scope },
    companyId,
    companyIds,
    needs: [
      ...(permission ? [permission] : []),
      ...([moduleId, moduleOf(source)].includes('musteri') && source !== NOTES_TABLE
        ? ['musteri' as const]
        : []),
    ],
  };
}

const moduleOf = (source: string | null): ModuleId | undefined =>
  MODULE_IDS.find((id) => id === source?.split('.', 1)[0]);

/** The only screen of customers that opens without access to their files. */
const NOTES_TABLE = 'musteri.senetler';

/** Each once, sorted. */
function requireCompanies({ db, assertCompanyAccess }: HandlerContext, given: readonly string[]): string[] {
  const companyIds = [...new Set(given)].sort();
  const known = new Set(listCompanies(db, { companyIds, includeArchived: true }).map(({ id }) => id));
  for (const id of companyIds) {
    if (!known.has(id)) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Tablodaki şirketlerden biri'));
    assertCompanyAccess(id);
  }
  return companyIds;
}
