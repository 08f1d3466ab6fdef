/*
 * Turns a report request, or a document that is already built, into the bytes, hash and file name
 * that persistReport can save. produceReport checks the format, has the document built and hands
 * it to renderDocument, whose empty origin fields it then fills with the real ones. Saving is left
 * to the caller.
 */
import { createHash } from 'node:crypto';
import type { ModuleId } from '#shared/access/modules.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { type FileSubject, reportFileName, reportName } from '#shared/rapor/file-name.ts';
import type { ReportFormat } from '#shared/rapor/formats.ts';
import type { ReportFileNamePattern } from '#shared/rapor/settings.ts';
import type { ReportRenderContext } from '#workers/report/render-context.ts';
import { readReportSettings } from '../appearance/settings.ts';
import { reportFormats } from '../definitions/registry.ts';
import { assertMayProduce, buildReportDocument, type ReportRequest } from './build.ts';
import type { ProducedReport } from './persist.ts';
import { renderReport } from './render.ts';

export async function produceReport(
  request: ReportRequest & { format: ReportFormat },
): Promise<ProducedReport> {
  const { env, user, definition, format } = request;
  // Refused before any figures are gathered. The rights are checked first, so a user who may not
  // have the report hears of that and not of the format.
  if (!reportFormats(definition).includes(format)) {
    assertMayProduce(definition, user);
    throw new ZvError('DOGRULAMA', 'Bu rapor seçilen biçimde üretilemez.');
  }
  const { document, rc, fileSubject, ...origin } = await buildReportDocument(request);
  const rendered = await renderDocument(document, format, rc, {
    moduleId: definition.moduleId,
    templateId: origin.templateId,
    fileSubject,
    fileNamePattern: readReportSettings(env.db).fileNamePattern,
  });
  // The order matters: origin must follow rendered, or the empty parameters, companies and period
  // would overwrite the real ones. The definition's code comes last and wins over the document's.
  return { ...rendered, ...origin, code: definition.code };
}

/**
 * The part of a file's origin that the document itself doesn't hold.
 */
interface DocumentOrigin {
  moduleId: ModuleId;
  templateId: string;
  fileNamePattern?: ReportFileNamePattern;
  fileSubject?: FileSubject;
}

/** For a document that no definition built; the caller adds the parameters, companies and period that it has. */
export async function renderDocument(
  document: ReportDocument,
  format: ReportFormat,
  rc: ReportRenderContext,
  { moduleId, templateId, fileNamePattern, fileSubject }: DocumentOrigin,
): Promise<ProducedReport> {
  const { code, title, fileLabel } = document;
  // A label set by the document replaces the subject's, while the company stays. An empty one
  // isn't spread, so it can't wipe out the subject's label.
  const name = reportName(title, { ...fileSubject, ...(fileLabel && { label: fileLabel }) });
  const buffer = await renderReport(document, format, rc);
  // The name takes its time from the render context, the same moment that the writer was given.
  return {
    code,
    moduleId,
    title,
    format,
    buffer,
    sha256: createHash('sha256').update(buffer).digest('hex'),
    fileName: reportFileName(name, format, rc.generatedAt, fileNamePattern),
    params: {},
    companyId: null,
    companyIds: [],
    needs: [],
    periodId: null,
    runId: null,
    books: [],
    templateId,
  };
}
