// Report templates of the zones, and a company's reports on their way to the manager company.

import { createHash } from 'node:crypto';
import { basename } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  type teknokentRaporOlay,
  type teknokentRaporOlustur,
  type teknokentRaporTaslak,
  type teknokentSablonKaydet,
  type teknokentTaslakIndir,
  tgbTaslakSchema,
} from '#shared/contracts/tesvik/teknokent/reports.ts';
import { withPauses } from '#shared/data/steps.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { basisJson } from '#shared/money/settled.ts';
import {
  applyReportEvent,
  draftToCsv,
  reportDueDate,
  type TgbDraft,
} from '#shared/tesvik/teknokent/zone-report.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { tgbReportEvents, tgbReports, tgbReportTemplates } from '../../db/schema/index.ts';
import {
  countTgbReportEvents,
  findActiveTgbReport,
  findTwinTemplate,
  type TgbReportRow,
  type TgbReportTemplateRow,
} from '../../db/stores/tesvik/teknokent/reports.ts';
import { replaceFile } from '../../files/replace-file.ts';
import { askSavePath } from '../../files/save-path.ts';
import type { HandlerContext } from '../../router/context.ts';
import { assertCanCreate, auditRecord, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { upsert } from '../../router/records.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { buildDraft } from './draft.ts';

/**
 * Asks for a template that can be used now. A missing row and an archived one end in the same
 * field error. Besides openReport, the restore of an archived report in status.ts relies on it.
 */
export function openTemplate({ db }: Pick<HandlerContext, 'db'>, templateId: string): TgbReportTemplateRow {
  const template = findById({ db }, tgbReportTemplates, templateId);
  if (template?.status !== 'aktif') throw fieldError('templateId', 'Rapor şablonu bulunamadı ya da arşivde.');
  return template;
}

/**
 * Adds a template when there is no id and changes the existing one otherwise. All refusals come
 * before upsert, so a refused input leaves the table as it was.
 */
export function saveTemplate(input: InputOf<typeof teknokentSablonKaydet>, ctx: HandlerContext) {
  const { id, version, ...values } = input;
  const current = id ? findById(ctx, tgbReportTemplates, id) : null;
  if (id && !current) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Rapor şablonu'));
  // Only the step from active to archived needs the permission; editing a template that is already
  // archived passes without it.
  if (current?.status === 'aktif' && values.status === 'arsiv' && !ctx.hasPermission('delete'))
    throw new ZvError('YETKI_YOK', "Kaydı arşive almak için 'Arşivleme ve silme' yetkisi gerekir.", {
      permission: 'delete',
    });
  // Asked only when the template ends up active, which includes bringing one back from the
  // archive. Archived templates may share zone, name and version.
  if (values.status === 'aktif' && findTwinTemplate(ctx.db, values, id))
    throw fieldError('versionLabel', 'Aynı bölge, ad ve sürümle etkin bir şablon zaten var.');
  const saved = upsert(
    ctx,
    tgbReportTemplates,
    { id, version },
    values,
    {},
    { created: 'Rapor şablonu eklendi', updated: 'Rapor şablonu güncellendi' },
  );
  // The audit entry holds just these three fields. For a new template `current` is null, its
  // spread adds nothing, and the entry has no `before`.
  const told = ({ versionLabel, dueDay, status }: TgbReportTemplateRow) => ({ versionLabel, dueDay, status });
  auditRecord(ctx, {
    table: 'tgb_report_templates',
    id: saved.id,
    ...(current && { before: told(current) }),
    after: told(saved),
  });
  return saved;
}

/**
 * Opens a report for one template and period. The template has to be active, as its dueDay may be
 * needed for the due date.
 */
export function openReport(input: InputOf<typeof teknokentRaporOlustur>, ctx: HandlerContext) {
  const { companyId, templateId, periodFrom, periodTo } = input;
  requireActiveCompany(ctx, companyId);
  assertCanCreate(ctx);
  const template = openTemplate(ctx, templateId);
  if (findActiveTgbReport(ctx.db, input))
    throw fieldError('periodFrom', 'Bu şablon ve dönem için zaten bir rapor kaydı var.');
  // A due date from the input wins; null or undefined falls back to the one reckoned from the
  // period's end. The result is stored with the report, so a later change of the template's dueDay
  // in saveTemplate doesn't move it.
  const dueDate = input.dueDate ?? reportDueDate(periodTo, template.dueDay);
  const values = { companyId, templateId, periodFrom, periodTo, dueDate, basisJson: basisJson({}) };
  const report = saveWithHistory(tgbReports, values, ctx.repo, 'Rapor kaydı açıldı');
  auditRecord(ctx, {
    table: 'tgb_reports',
    id: report.id,
    companyId,
    after: { templateId, periodFrom, periodTo, dueDate },
  });
  return report;
}

interface OwnReport {
  companyId: string;
  reportId: string;
}

/**
 * Ownership is checked before the archive state. The caller brings the message, since drafting and
 * adding an event are refused in different words. draftOf does without this function, so the draft
 * of an archived report can still be exported.
 */
function requireReport(
  ctx: HandlerContext,
  { companyId, reportId }: OwnReport,
  archived: string,
): TgbReportRow {
  const report = requireOwned(ctx, tgbReports, { id: reportId, companyId }, 'Rapor');
  if (report.status !== 'aktif') throw fieldError('reportId', archived);
  return report;
}

const NO_DRAFT_OF_ARCHIVED = 'Arşivdeki rapor için taslak üretilemez.';

/**
 * Not an async function: a refusal is thrown at once, before any building starts, and not as a
 * rejected promise.
 */
export function prepareDraft(input: OwnReport, ctx: HandlerContext): Promise<TgbDraft> {
  const report = requireReport(ctx, input, NO_DRAFT_OF_ARCHIVED);
  return withPauses(buildDraft(ctx.db, report), setImmediate);
}

export function keepDraft(
  input: InputOf<typeof teknokentRaporTaslak>,
  ctx: HandlerContext,
  draft: TgbDraft,
): ResultOf<typeof teknokentRaporTaslak> {
  const { companyId, reportId: id, version } = input;
  // Read anew, because the report may have been archived or moved on while the draft was being
  // built.
  const { reportStatus: before } = requireReport(ctx, input, NO_DRAFT_OF_ARCHIVED);
  const draftJson = JSON.stringify(draft);
  // The hash is taken of the very text that goes into draftJson. Hashing another serialization of
  // the same draft could give a different value. writeDraft later puts this hash into its audit
  // entry.
  const draftHash = createHash('sha256').update(draftJson).digest('hex');
  // Only 'hazirlaniyor' moves on to 'taslak_uretildi'. In any other status a new draft replaces
  // the old one and the status stays, so drafting again never sets a report back.
  const reportStatus = before === 'hazirlaniyor' ? 'taslak_uretildi' : before;
  const report = saveWithHistory(
    tgbReports,
    { id, version, draftJson, draftHash, draftAt: ctx.now, reportStatus },
    ctx.repo,
    'Rapor taslağı üretildi (gönderilmedi)',
  );
  auditRecord(ctx, {
    table: 'tgb_reports',
    id,
    companyId,
    action: 'taslak',
    before: { reportStatus: before },
    after: { reportStatus, draftHash },
  });
  return { report, draft, csv: draftToCsv(draft) };
}

/** The draft that a report keeps; none when there is none, or when its text can't be read. */
export const storedDraft = ({ draftJson }: Pick<TgbReportRow, 'draftJson'>): TgbDraft | null =>
  draftJson ? (tgbTaslakSchema.safeParse(parseJson(draftJson)).data ?? null) : null;

/**
 * Gives the report with its readable draft. A stored text that fails the schema counts as no draft
 * and ends in the same error as an empty one.
 */
export function draftOf(ctx: HandlerContext, { companyId, reportId }: OwnReport) {
  const report = requireOwned(ctx, tgbReports, { id: reportId, companyId }, 'Rapor');
  const draft = storedDraft(report);
  if (!draft) throw new ZvError('BULUNAMADI', 'Bu raporun taslağı yok. Önce taslağı hazırlayın.');
  return { report, draft };
}

/** Spreadsheet programs read the file's letters rightly only with it. */
const BYTE_ORDER_MARK = '\uFEFF';

/**
 * The report is read for its period, which names the file. The promise may bring null, which
 * writeDraft takes as cancelled.
 */
export function askDraftPath(input: OwnReport, ctx: HandlerContext, deps: ServiceDeps) {
  const { periodFrom, periodTo } = draftOf(ctx, input).report;
  return askSavePath(deps, 'csv', {
    title: 'Taslağı CSV olarak kaydet',
    defaultFileName: `teknokent-rapor-taslak-${periodFrom}-${periodTo}.csv`,
    filters: [{ name: 'CSV dosyası', extensions: ['csv'] }],
  });
}

export function writeDraft(
  input: InputOf<typeof teknokentTaslakIndir>,
  ctx: HandlerContext,
  { path, outdated }: { path: string | null; outdated: string | null },
): ResultOf<typeof teknokentTaslakIndir> {
  // Without a path nothing is written or audited, and the notice about an outdated draft is
  // dropped as well.
  if (!path) return { status: 'iptal', fileName: null, outdated: null };
  // Read after the dialog has closed, so the file's content and the draftHash in the audit entry
  // come from the same row.
  const { report, draft } = draftOf(ctx, input);
  try {
    // Buffer.from encodes as UTF-8, so the mark becomes the three bytes EF BB BF at the start of
    // the file.
    replaceFile(path, Buffer.from(BYTE_ORDER_MARK + draftToCsv(draft)));
  } catch (error) {
    // The cause goes only to the log; the user gets a message that asks for another folder.
    ctx.logger.error('Taslak dosyası yazılamadı.', error);
    throw new ZvError(
      'DOGRULAMA',
      'Taslak seçilen konuma yazılamadı. Yazma izniniz olan başka bir klasör seçin.',
    );
  }
  // Only the name goes into the audit entry and the answer, not the folder the user chose. The
  // entry is made after the write, so a failed export leaves none.
  const fileName = basename(path);
  auditRecord(ctx, {
    table: 'tgb_reports',
    id: report.id,
    companyId: report.companyId,
    action: 'taslak:dosya',
    after: { fileName, draftHash: report.draftHash },
  });
  return { status: 'ok', fileName, outdated };
}

/**
 * With 499 events stored one more is accepted; with 500 the next is refused.
 */
const MOST_EVENTS = 500;

export function addReportEvent(
  input: InputOf<typeof teknokentRaporOlay>,
  ctx: HandlerContext,
): ResultOf<typeof teknokentRaporOlay> {
  // What is left in `event` is both judged by applyReportEvent and stored as the event row, so the
  // report's own version has to be taken out here.
  const { companyId, reportId, version, ...event } = input;
  const { reportStatus: before } = requireReport(ctx, input, 'Arşivdeki rapora kayıt eklenemez.');
  assertCanCreate(ctx);
  // The current status and the event together decide the next status. An event that doesn't fit is
  // refused under `kind` before anything is saved.
  const outcome = applyReportEvent(before, event);
  if (!outcome.ok) throw fieldError('kind', outcome.message);
  if (countTgbReportEvents(ctx.db, reportId) >= MOST_EVENTS)
    throw new ZvError('DOGRULAMA', 'Bu rapora çok sayıda kayıt eklenmiş; yeni bir rapor kaydı açın.');
  // The report is saved before the event: if this save throws, no event row is written for a
  // status that was never reached.
  const report = saveWithHistory(
    tgbReports,
    { id: reportId, version, reportStatus: outcome.status },
    ctx.repo,
    `Rapor kaydı: ${event.kind}`,
  );
  const saved = saveWithHistory(
    tgbReportEvents,
    { ...event, companyId, reportId },
    ctx.repo,
    'Rapor kaydı eklendi',
  );
  auditRecord(ctx, {
    table: 'tgb_reports',
    id: reportId,
    companyId,
    action: `rapor:${event.kind}`,
    before: { reportStatus: before },
    after: { reportStatus: outcome.status, portalRef: event.portalRef, eventDate: event.eventDate },
  });
  return { report, event: saved };
}
