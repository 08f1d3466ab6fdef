/*
 * Decides which template a report is produced with and turns its stored layout into a usable one.
 * A template asked for by id must be active and fit the report, or the request fails; without an
 * id the defaults are searched and the built-in template closes the chain. A gentler check serves
 * reports that nobody asks for by hand: it drops an unusable id instead of throwing.
 */
import { z } from 'zod';
import { ZvError } from '#shared/errors/zv-error.ts';
import {
  BUILTIN_TEMPLATE_ID,
  DEFAULT_TEMPLATE_LAYOUT,
  LOGO_POSITIONS,
  type TemplateLayout,
} from '#shared/rapor/appearance.ts';
import { ALL_REPORTS_CODE } from '#shared/rapor/codes.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import {
  getReportTemplate,
  listDefaultReportTemplates,
  type ReportTemplateRow,
} from '../../db/stores/rapor/report-templates.ts';
import { readStored, storedColor, storedText } from './stored-fields.ts';

export interface ResolvedTemplate {
  id: string;
  layout: TemplateLayout;
}

const BUILTIN: ResolvedTemplate = { id: BUILTIN_TEMPLATE_ID, layout: DEFAULT_TEMPLATE_LAYOUT };

const storedLayout = z.object({
  headerText: storedText,
  logoPosition: z.enum(LOGO_POSITIONS).catch(DEFAULT_TEMPLATE_LAYOUT.logoPosition),
  color: storedColor,
  footerText: storedText,
});

/** What can't be read is as in the built-in layout. */
export const parseLayout = (layoutJson: string): TemplateLayout =>
  readStored(storedLayout, parseJson(layoutJson));

/** The template that was asked for, else the default of the report, else that of all reports, else the built-in one. */
export function resolveTemplate(db: Db, reportCode: string, requestedId?: string | null): ResolvedTemplate {
  // The built-in template is no row, so a lookup by its id would end in the "not found" error.
  if (requestedId === BUILTIN_TEMPLATE_ID) return BUILTIN;
  const row = requestedId ? requestedTemplate(db, reportCode, requestedId) : defaultTemplate(db, reportCode);
  return row ? { id: row.id, layout: parseLayout(row.layoutJson) } : BUILTIN;
}

/** For a report that comes by itself: when its template was retired, it comes in the usual look. */
export function templateStillUsed(db: Db, reportCode: string, id: string | null): string | null {
  // No choice and the built-in template can't be retired, so both come back unchanged.
  if (!id || id === BUILTIN_TEMPLATE_ID) return id;
  const row = getReportTemplate(db, id);
  // Null sends a later resolve to the defaults, where the retired id would have made it throw.
  return row?.status === 'aktif' && fits(row, reportCode) ? id : null;
}

const fits = (row: ReportTemplateRow, reportCode: string): boolean =>
  row.reportCode === ALL_REPORTS_CODE || row.reportCode === reportCode;

function requestedTemplate(db: Db, reportCode: string, id: string): ReportTemplateRow {
  const row = getReportTemplate(db, id);
  // A missing row and an archived one end in the same error.
  if (row?.status !== 'aktif')
    throw new ZvError('BULUNAMADI', 'Seçilen şablon bulunamadı veya arşive alınmış.');
  if (!fits(row, reportCode)) throw new ZvError('DOGRULAMA', 'Seçilen şablon bu rapor için tanımlanmamış.');
  return row;
}

function defaultTemplate(db: Db, reportCode: string): ReportTemplateRow | undefined {
  const defaults = new Map(listDefaultReportTemplates(db).map((row) => [row.reportCode, row]));
  // If just the general code has a default, "mizan" gets that one; once "mizan" has its own, that
  // wins.
  return defaults.get(reportCode) ?? defaults.get(ALL_REPORTS_CODE);
}
