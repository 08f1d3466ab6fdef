/*
 * Saves a produced report as a database record with history and as a file on disk. The record goes
 * first and the file last, so a failed write throws while the transaction can still take the
 * record back. The caller must therefore open the transaction and let the error pass through it;
 * catching the error inside would keep a record without its file.
 */
import type { ModuleId } from '#shared/access/modules.ts';
import { bilinenHataIletisi, hataKodu } from '#shared/errors/system-errors.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ReportFormat } from '#shared/rapor/formats.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { type RepoContext, saveWithHistory } from '../../db/history/save.ts';
import { generatedReports } from '../../db/schema/index.ts';
import type { GeneratedReportRow } from '../../db/stores/rapor/generated-reports.ts';
import { pathOnDisk } from '../../files/path-on-disk.ts';
import { replaceFile } from '../../files/replace-file.ts';
import type { ReportOrigin } from './build.ts';

/** A report's file before it is saved. */
export interface ProducedReport extends ReportOrigin {
  code: string;
  moduleId: ModuleId;
  title: string;
  format: ReportFormat;
  buffer: Uint8Array;
  /**
   * Taken from the bytes when they were rendered and recorded as given, so whoever changes the
   * buffer must renew it.
   */
  sha256: string;
  /**
   * A proposal: the record takes the last part of the path instead, and falls back on this only
   * when that part is empty.
   */
  fileName: string;
}

interface ReportToSave {
  produced: ProducedReport;
  /**
   * The path as chosen; the record and the write both use the form that pathOnDisk gives it.
   */
  filePath: string;
  scheduledReportId?: string | null;
}

/** Records a report and writes its file, within the caller's transaction: no file, no record. */
export function persistReport(
  repo: RepoContext,
  { produced, filePath: chosenPath, scheduledReportId = null }: ReportToSave,
): GeneratedReportRow {
  // Two records of one file must name it alike: the older one's report is gone.
  const filePath = pathOnDisk(chosenPath);
  const {
    moduleId,
    code,
    title,
    companyId,
    companyIds,
    needs,
    periodId,
    format,
    buffer,
    sha256,
    templateId,
    runId,
    books,
  } = produced;
  // The report's own company leads the list and the Set drops repeats: companyId A with companyIds
  // [A, B] is stored as [A, B].
  const record = {
    moduleId,
    reportCode: code,
    title,
    companyId,
    companyIdsJson: JSON.stringify([...new Set(companyId ? [companyId, ...companyIds] : companyIds)]),
    needsJson: JSON.stringify(needs),
    periodId,
    filtersJson: canonicalJson(produced.params),
    format,
    filePath,
    fileName: filePath.split(/[\\/]/).at(-1) || produced.fileName,
    sizeBytes: buffer.byteLength,
    sha256,
    templateId,
    runId,
    booksJson: JSON.stringify(books),
    scheduledReportId,
  };
  // Should the insert fail, an older file at this path hasn't been touched yet.
  const row = saveWithHistory(generatedReports, record, repo);
  try {
    replaceFile(filePath, buffer);
  } catch (failure) {
    // A full disk gets its own sentence, since the advice below about an open file or missing
    // rights wouldn't help there.
    if (hataKodu(failure) === 'ENOSPC')
      throw new ZvError('IC_HATA', `Rapor dosyası yazılamadı. ${bilinenHataIletisi(failure)}`);
    const detail = failure instanceof Error && failure.message ? ` (${failure.message})` : '';
    throw new ZvError(
      'IC_HATA',
      `Rapor dosyası yazılamadı${detail}. Aynı adlı dosya başka bir programda açık olabilir veya klasöre yazma izni yoktur.`,
    );
  }
  return row;
}
