/*
 * Takes a produced report to disk in two steps. chooseOutput asks for a path, which waits on the
 * user and so belongs before the transaction; finishOutput then persists the report, audits it and
 * returns the result. A null choice links the two: cancelling the dialog yields null, and
 * finishOutput answers that with 'iptal' without writing anything.
 */
import { existsSync } from 'node:fs';
import type { ReportOutput } from '#shared/contracts/rapor/rapor.ts';
import { REPORT_FORMAT_EXTENSIONS, REPORT_FORMAT_LABELS } from '#shared/rapor/formats.ts';
import type { Db } from '../../db/connection.ts';
import { askSavePath } from '../../files/save-path.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { readReportSettings } from '../appearance/settings.ts';
import { type ProducedReport, persistReport } from '../pipeline/persist.ts';
import { toGeneratedReport } from './saved-reports.ts';

export interface OutputChoice {
  produced: ProducedReport;
  filePath: string;
  openAfter: boolean;
}

/**
 * Asks where the report goes, while an operation prepares; null when the user cancels. Given the database, the
 * dialog starts in the folder of the report settings.
 */
export async function chooseOutput(
  deps: Pick<ServiceDeps, 'saveFile'>,
  produced: ProducedReport,
  openAfter: boolean,
  db?: Db,
): Promise<OutputChoice | null> {
  const extension = REPORT_FORMAT_EXTENSIONS[produced.format];
  // A configured folder that is gone from the disk is treated below as if none were set.
  const folder = db && readReportSettings(db).defaultFolder;
  const filePath = await askSavePath(deps, extension, {
    title: 'Raporu kaydet',
    defaultFileName: produced.fileName,
    defaultDir: folder && existsSync(folder) ? folder : undefined,
    filters: [{ name: `${REPORT_FORMAT_LABELS[produced.format]} dosyası`, extensions: [extension] }],
  });
  return filePath ? { produced, filePath, openAfter } : null;
}

/** Writes the file with its record, in the operation's transaction. */
export function finishOutput(
  ctx: HandlerContext,
  deps: Pick<ServiceDeps, 'openPath'>,
  choice: OutputChoice | null,
  audited: Readonly<Record<string, unknown>> = {},
): ReportOutput {
  if (!choice) return { status: 'iptal' };
  const { produced, filePath, openAfter } = choice;
  const row = persistReport(ctx.repo, { produced, filePath });
  const { id, companyId, reportCode, format, fileName, sizeBytes, sha256 } = row;
  // audited is spread last, so a caller's key replaces a field of the same name.
  ctx.audit({
    entityTable: 'generated_reports',
    entityId: id,
    companyId,
    after: { reportCode, format, fileName, sizeBytes, sha256, ...audited },
  });
  // Opening waits for the commit, so an operation that is rolled back doesn't open a file without
  // a record. A failure is only logged, because the report is saved by then.
  if (openAfter)
    ctx.afterCommit(() =>
      deps.openPath(filePath).catch((error) => ctx.logger.warn('Rapor dosyası açılamadı.', error)),
    );
  return { status: 'ok', report: toGeneratedReport(row, ctx.requireUser().displayName), opened: openAfter };
}
