/*
 * Lists saved reports with signs of whether they still hold, and guards the way to their files.
 * The list narrows the rows to what the viewer may see, looks up the marks for the whole batch,
 * and turns to rebuilding a report just where nothing else has flagged it. locateFile and
 * requireShareableReport load one row and put it through the same visibility rule before they look
 * at the file, which must have a known extension, exist and not have been replaced by a later
 * report.
 */
import { existsSync } from 'node:fs';
import { extname } from 'node:path';
import { MODULE_IDS, MODULE_LABELS } from '#shared/access/modules.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import type { GeneratedReport, raporHistory } from '#shared/contracts/rapor/rapor.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { REPORT_FORMAT_EXTENSIONS } from '#shared/rapor/formats.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { storedJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { generatedReports } from '../../db/schema/index.ts';
import {
  findReanalysedReports,
  findReplacedReports,
  findReportsOfOldLedgers,
  findWithdrawnReports,
  type GeneratedReportRow,
  isGeneratedReportVisible,
  listGeneratedReports,
} from '../../db/stores/rapor/generated-reports.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { listUserDisplayNames } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import { outdatedResultIn } from '../definitions/settled-records.ts';
import { reportViewerOf } from '../open-results.ts';
import type { ReportEnv } from '../pipeline/environment.ts';
import { outdatedAmounts } from './outdated-amounts.ts';

/** A stored path may have come with a backup: the program reaches only for what it writes itself. */
const OPENABLE_EXTENSIONS: readonly string[] = Object.values(REPORT_FORMAT_EXTENSIONS);

/**
 * The last four fields are neutral defaults: listSavedReports overrides them with what it finds,
 * while a report that was just saved takes them as they are. fileExists is read from the disk at
 * the time of the call.
 */
export function toGeneratedReport(row: GeneratedReportRow, createdByName: string | null): GeneratedReport {
  const { id, moduleId, reportCode, title, format, fileName, sizeBytes, sha256 } = row;
  const { companyId, periodId, templateId, scheduledReportId, createdAt, createdBy } = row;
  return {
    id,
    moduleId,
    reportCode,
    title,
    format,
    fileName,
    sizeBytes,
    sha256,
    companyId,
    periodId,
    templateId,
    scheduledReportId,
    createdAt,
    createdBy,
    createdByName,
    filters: storedJson<GeneratedReport['filters']>(row.filtersJson) ?? {},
    fileExists: existsSync(row.filePath),
    analysisWithdrawn: false,
    analysisRenewed: false,
    ledgerRenewed: false,
    resultOutdated: null,
  };
}

/** Folded as the user types it, which the database can't do. */
function searched(db: Db, search: string): (row: GeneratedReportRow) => boolean {
  const wanted = normalizeForSearch(search);
  // Archived companies are included so that their reports can still be found by company name.
  const names = new Map<string | null, string>(
    listCompanies(db, { includeArchived: true }).map(({ id, name }) => [id, name]),
  );
  // Module label, title, file name and company are folded as one text joined by spaces, so a
  // search may run from the end of one into the next. An unknown module or a report without a
  // company leaves its word out.
  return ({ moduleId, title, fileName, companyId }) => {
    const module = MODULE_IDS.find((id) => id === moduleId);
    const words = [module && MODULE_LABELS[module], title, fileName, names.get(companyId)];
    return normalizeForSearch(words.filter(Boolean).join(' ')).includes(wanted);
  };
}

export async function listSavedReports(
  { search, ...filter }: InputOf<typeof raporHistory>,
  ctx: HandlerContext,
  env: ReportEnv,
): Promise<GeneratedReport[]> {
  const matches = search ? searched(ctx.db, search) : undefined;
  const rows = listGeneratedReports(ctx.db, { ...filter, ...reportViewerOf(ctx), matches });
  // Rows without a maker are dropped and repeated ids merged before the names are fetched.
  const names = listUserDisplayNames(ctx.db, [...new Set(rows.flatMap(({ createdBy }) => createdBy ?? []))]);
  const ids = rows.map(({ id }) => id);
  // These four lookups are made once for the whole list; the loop then just checks ids against
  // their results.
  const replaced = findReplacedReports(ctx.db, ids);
  const withdrawn = findWithdrawnReports(ctx.db, ids);
  const reanalysed = findReanalysedReports(ctx.db, ids);
  const ofOldLedgers = findReportsOfOldLedgers(ctx.db, ids);
  const listed: GeneratedReport[] = [];
  for (const row of rows) {
    const marks = {
      analysisWithdrawn: withdrawn.has(row.id),
      analysisRenewed: reanalysed.has(row.id),
      ledgerRenewed: ofOldLedgers.has(row.id),
    };
    // Something may well exist at the path, but it is the later report's file, so this overrides
    // the fileExists that was read from the disk.
    const isGone = replaced.has(row.id);
    // outdatedAmounts may build the report anew, so it is skipped for a row that already bears a
    // mark, and also when outdatedResultIn has given a reason. Rows are awaited one after another,
    // which keeps the rebuilds of one listing from overlapping.
    const isMarked = isGone || Object.values(marks).some(Boolean);
    listed.push({
      ...toGeneratedReport(row, names.get(row.createdBy ?? '') ?? null),
      ...(isGone && { fileExists: false }),
      ...marks,
      resultOutdated:
        (await outdatedResultIn(ctx, row)) ?? (isMarked ? null : await outdatedAmounts(env, row)),
    });
  }
  return listed;
}

export function assertReportVisible(ctx: HandlerContext, { id }: GeneratedReportRow): void {
  if (!isGeneratedReportVisible(ctx.db, id, reportViewerOf(ctx)))
    throw new ZvError('YETKI_YOK', 'Bu rapora erişim yetkiniz yok.');
}

/** Where the file of a saved report lies. */
export function locateFile(ctx: HandlerContext, id: string): string {
  const row = findById(ctx, generatedReports, id);
  if (!row) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Rapor kaydı'));
  // Visibility is settled before the file is looked at, so a user without access hears nothing
  // about whether it exists.
  assertReportVisible(ctx, row);
  assertOwnFile(
    ctx,
    row,
    'Rapor dosyası kaydedildiği yerde bulunamadı. Taşınmış veya silinmiş olabilir; raporu yeniden üretin.',
  );
  return row.filePath;
}

/** A file over which a later report was saved is that one's, and may hold another company's figures. */
function assertOwnFile({ db }: HandlerContext, { id, filePath }: GeneratedReportRow, missing: string): void {
  // The extension is compared without its dot and in lower case: 'rapor.PDF' gives '.PDF', then
  // 'PDF', then 'pdf'.
  if (!OPENABLE_EXTENSIONS.includes(extname(filePath).slice(1).toLowerCase()))
    throw new ZvError('DOGRULAMA', 'Bu dosya türü programdan açılamaz.');
  if (!existsSync(filePath) || findReplacedReports(db, [id]).size) throw new ZvError('BULUNAMADI', missing);
}

export function requireShareableReport(
  ctx: HandlerContext,
  id: string,
  { requireFile }: { requireFile: boolean },
): GeneratedReportRow {
  const row = findById(ctx, generatedReports, id);
  // An archived record counts as missing here and gives the same error as an unknown id.
  if (!row || row.status === 'arsiv') throw new ZvError('BULUNAMADI', bulunamadiIletisi('Rapor kaydı'));
  assertReportVisible(ctx, row);
  // Without requireFile the row comes back even if its file is gone or was replaced.
  if (requireFile)
    assertOwnFile(
      ctx,
      row,
      'Rapor dosyası kaydedildiği yerde bulunamadı. Taşınmış veya silinmiş olabilir; raporu yeniden üretip paylaşın.',
    );
  return row;
}
