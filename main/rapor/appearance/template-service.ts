/*
 * Lists, saves, archives and previews report templates. Rows leave through one conversion that
 * parses their layout leniently, and the built-in template, which is no row, is added to the list
 * by hand. Saves keep the rule that a report code has at most one default, and that an archived
 * template is none. A preview renders a sample with the layout from the request, writes it to a
 * temporary file and opens it once the request has gone through.
 */
import type { ModuleId } from '#shared/access/modules.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  type ReportTemplate,
  raporTemplateList,
  raporTemplatePreview,
  raporTemplateSave,
  raporTemplateStatus,
} from '#shared/contracts/rapor/appearance.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import {
  BUILTIN_TEMPLATE_ID,
  DEFAULT_TEMPLATE_LAYOUT,
  type TemplateLayout,
} from '#shared/rapor/appearance.ts';
import { ALL_REPORTS_CODE, TABLE_REPORT_CODE } from '#shared/rapor/codes.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { reportTemplates } from '../../db/schema/index.ts';
import {
  getReportTemplate,
  listDefaultReportTemplates,
  listReportTemplates,
  type ReportTemplateRow,
} from '../../db/stores/rapor/report-templates.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { reportRegistry } from '../definitions/registry.ts';
import { buildSampleDocument } from '../output/sample-document.ts';
import { createRenderContext, envOf } from '../pipeline/environment.ts';
import { renderDocument } from '../pipeline/produce.ts';
import { writePreviewFile } from './preview-file.ts';
import { parseLayout } from './templates.ts';

const TABLE = 'report_templates';
const DIGEST_IN_NAME = 12;

/**
 * Defined in code, not stored in the table. It isn't marked as default, though it is what a report
 * gets when no default template exists.
 */
const builtinTemplate: ReportTemplate = {
  id: BUILTIN_TEMPLATE_ID,
  name: 'Varsayılan şablon',
  moduleId: 'rapor',
  reportCode: ALL_REPORTS_CODE,
  layout: DEFAULT_TEMPLATE_LAYOUT,
  isDefault: false,
  builtin: true,
  status: 'aktif',
  version: 0,
  createdAt: '',
  createdBy: null,
  updatedAt: '',
  updatedBy: null,
};

export function registerTemplates(router: Router, deps: ServiceDeps): void {
  // The filter applies to the stored templates alone; the built-in one comes first whatever it
  // says.
  router.handle(raporTemplateList, (filter, { db }) => [
    builtinTemplate,
    ...listReportTemplates(db, filter).map(toTemplate),
  ]);
  router.handle(raporTemplateSave, save);
  router.handle(raporTemplateStatus, setStatus);
  router.handle(
    raporTemplatePreview,
    (_input, ctx, path: string) => {
      // The viewer starts only after the commit. The answer has been given by then, so a failure
      // to open is logged and doesn't fail the request.
      ctx.afterCommit(() =>
        deps.openPath(path).catch((error) => ctx.logger.warn('Önizleme açılamadı.', error)),
      );
      return { ok: true } as const;
    },
    { prepare: ({ layout }, ctx) => writeSample(layout, ctx, deps) },
  );
}

/**
 * A layout that can't be read shows as the built-in one, so a single bad row doesn't break the
 * list.
 */
const toTemplate = (row: ReportTemplateRow): ReportTemplate => ({
  ...row,
  layout: parseLayout(row.layoutJson),
  builtin: false,
});

function requireTemplate({ db }: HandlerContext, id: string): ReportTemplateRow {
  const row = getReportTemplate(db, id);
  if (!row) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Şablon'));
  return row;
}

/** Gives the module to which a template of that code belongs. */
function assertReportCode(code: string): ModuleId {
  // These two codes stand for no single report and are accepted without a look into the registry.
  if (code === ALL_REPORTS_CODE || code === TABLE_REPORT_CODE) return 'rapor';
  const definition = reportRegistry.get(code);
  if (!definition) throw fieldError('reportCode', 'Şablonun uygulanacağı rapor bulunamadı.');
  return definition.moduleId;
}

/**
 * Creates a template, or updates one when both id and version are given. The checks come before
 * the first write, so a refused save leaves the other defaults alone.
 */
function save({ id, version, layout, ...fields }: InputOf<typeof raporTemplateSave>, ctx: HandlerContext) {
  const moduleId = assertReportCode(fields.reportCode);
  const before = id && version ? requireTemplate(ctx, id) : undefined;
  if (fields.isDefault && before?.status === 'arsiv')
    throw fieldError(
      'isDefault',
      'Arşivdeki şablon varsayılan yapılamaz. Önce şablonu yeniden etkinleştirin.',
    );
  // First: the table allows one default for a code.
  if (fields.isDefault) clearOtherDefaults(ctx, fields.reportCode, before?.id);
  // For a new template the last spread adds nothing, so no id or version is passed on and the save
  // makes a new row.
  const values = { ...fields, moduleId, layoutJson: canonicalJson(layout), ...(before && { id, version }) };
  const after = saveWithHistory(reportTemplates, values, ctx.repo);
  auditRecord(ctx, { table: TABLE, id: after.id, before, after });
  return toTemplate(after);
}

/**
 * The template being saved is skipped because a write here would raise its version before the
 * caller saves it with the version it was given. Defaults of other codes aren't touched.
 */
function clearOtherDefaults({ db, repo }: HandlerContext, code: string, keptId: string | undefined): void {
  for (const { id, version, reportCode } of listDefaultReportTemplates(db))
    if (reportCode === code && id !== keptId)
      saveWithHistory(
        reportTemplates,
        { id, version, isDefault: false },
        repo,
        'Başka şablon varsayılan yapıldı.',
      );
}

function setStatus(
  { id, version, status, reason }: InputOf<typeof raporTemplateStatus>,
  ctx: HandlerContext,
) {
  const current = requireTemplate(ctx, id);
  // Repeating the present status is refused, so history and audit don't fill up with changes that
  // change nothing.
  if (current.status === status)
    throw new ZvError('DOGRULAMA', status === 'arsiv' ? 'Şablon zaten arşivde.' : 'Şablon zaten etkin.');
  // The default flag goes in both directions: an archived template can't keep it, and a
  // reactivated one has to be made default again.
  const row = saveWithHistory(reportTemplates, { id, version, status, isDefault: false }, ctx.repo, reason, {
    action: 'status',
  });
  auditRecord(ctx, { table: TABLE, id, before: { status: current.status }, after: { status }, reason });
  return toTemplate(row);
}

/**
 * Runs as the prepare step of the preview, as rendering and writing are asynchronous. The layout
 * comes from the request and needn't have been saved, and the origin carries the built-in
 * template's id.
 */
async function writeSample(layout: TemplateLayout, ctx: HandlerContext, deps: ServiceDeps): Promise<string> {
  const rc = createRenderContext(envOf(ctx, deps), ctx.requireUser(), ctx.nowDate, layout);
  const origin = { moduleId: 'rapor', templateId: BUILTIN_TEMPLATE_ID } as const;
  const { sha256, buffer } = await renderDocument(buildSampleDocument(rc), 'pdf', rc, origin);
  // Part of the document's digest goes into the name, so previews with different content are told
  // apart.
  return writePreviewFile(`sablon-onizleme-${sha256.slice(0, DIGEST_IN_NAME)}.pdf`, buffer);
}
