/*
 * Builds the view of zone reports: which are due, which drafts no longer fit the records, which
 * finished periods have no report, and what to do next. readZoneReports rebuilds the drafts step
 * by step and hands the reasons to buildRaporlarView as a map by report id; buildRaporlarView can
 * also be called alone, and then tells of no outdated draft. missingReports works on the reports
 * and templates of a view, so a caller that holds a view can ask it again without listing them
 * anew. Days are ISO strings, and today comes in from the caller.
 */
import type { TeknokentRaporlarView } from '#shared/contracts/tesvik/teknokent/views.ts';
import type { Steps } from '#shared/data/steps.ts';
import { holdsOn } from '#shared/dates/span.ts';
import { zoneSpan } from '#shared/tesvik/teknokent/window.ts';
import {
  changedSections,
  dueStateOf,
  periodsWithoutReport,
  reportDueDate,
  type TgbDraft,
} from '#shared/tesvik/teknokent/zone-report.ts';
import { formatDate } from '#shared/text/dates.ts';
import { identityKey, uncapitalized } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { tgbReports } from '../../db/schema/index.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { listTgbRegistrations } from '../../db/stores/tesvik/teknokent/records.ts';
import {
  listTgbReportEvents,
  listTgbReports,
  listTgbReportTemplates,
  type TgbReportRow,
} from '../../db/stores/tesvik/teknokent/reports.ts';
import { buildDraft } from './draft.ts';
import { storedDraft } from './zone-reports.ts';

interface Scope {
  /** None for every company. */
  companyIds: readonly string[] | undefined;
  /**
   * Brings in archived companies, reports and templates. A single named company is listed even if
   * it is archived and this is false.
   */
  includeArchived: boolean;
  /**
   * Picks the report whose events and stored draft are returned; if it isn't among the listed
   * reports, selected is null.
   */
  reportId?: string | undefined;
  today: string;
}

type ReportView = TeknokentRaporlarView['reports'][number];

/** The stages of projects and rights go on after a report was sent; what happened in its period stays as it was. */
const OF_THE_PERIOD: readonly string[] = ['personel', 'gelirler', 'giderler'];

/**
 * The section of projects is dropped here, so closing a project after its report was sent asks for
 * no correction, while a late expense of the period does.
 */
const ofThePeriod = (draft: TgbDraft): TgbDraft => ({
  ...draft,
  sections: draft.sections.filter(({ key }) => OF_THE_PERIOD.includes(key)),
});

/** Why the draft of a report that waits to be sent, or to be accepted, no longer fits the records. */
export function* outdatedDraft(
  db: Db,
  { id, draftAt, reportStatus }: Pick<TgbReportRow, 'id' | 'draftAt' | 'reportStatus'>,
): Steps<string | null> {
  // Without a draft there is nothing to compare, and an accepted report is settled. Both cases end
  // here, before a draft is rebuilt.
  if (!draftAt || reportStatus === 'kabul_edildi') return null;
  const row = findById({ db }, tgbReports, id);
  // The caller need only pass three fields; the stored draft comes from the full record.
  const kept = row && storedDraft(row);
  if (!kept) return null;
  const isSent = reportStatus === 'gonderildi';
  const today = yield* buildDraft(db, row);
  // Today's draft is cut down for a sent report, the kept one is passed whole. The names of the
  // changed sections go into the sentence below.
  const changed = changedSections(kept, isSent ? ofThePeriod(today) : today);
  if (!changed.length) return null;
  return isSent
    ? `Gönderilen rapordan sonra kayıtlar değişti (${changed.join(', ')}); taslağı yeniden hazırlayıp düzeltmeyi gönderin.`
    : `Taslak hazırlandıktan sonra kayıtlar değişti (${changed.join(', ')}); taslağı yeniden hazırlayın.`;
}

/**
 * Rebuilds a draft for each active report in scope that has one and isn't accepted, so the work
 * grows with their number. Only a report with a reason gets an entry.
 */
function* outdatedDrafts(db: Db, scope: Scope): Steps<Map<string, string>> {
  const outdated = new Map<string, string>();
  for (const report of listTgbReports(db, { companyIds: scope.companyIds, statuses: ['aktif'] })) {
    const why = yield* outdatedDraft(db, report);
    if (why) outdated.set(report.id, why);
  }
  return outdated;
}

/**
 * The argument is evaluated first: the comparison runs to its end in steps, then the view is built
 * in one go.
 */
export function* readZoneReports(db: Db, scope: Scope): Steps<TeknokentRaporlarView> {
  return buildRaporlarView(db, scope, yield* outdatedDrafts(db, scope));
}

export interface MissingReport {
  /** The latest of its kind that the company has opened. */
  latest: ReportView;
  dueDate: string | null;
  text: string;
}

/** Of reports that a zone wants again and again, those whose periods are over and that nobody has opened. */
export function missingReports(
  db: Db,
  { reports, templates, asOf: today }: Pick<TeknokentRaporlarView, 'reports' | 'templates' | 'asOf'>,
): MissingReport[] {
  const used = templates.filter(({ status }) => status === 'aktif');
  const active = reports.filter(({ status }) => status === 'aktif');
  // A kind is zone and name without the version label, so reports made from versions 2025/1 and
  // 2025/2 of a template form one series. Templates that aren't active have no kind, and their
  // reports start no series.
  const kindOf = new Map(used.map(({ id, zoneName, name }) => [id, identityKey(zoneName, name)]));
  const series = Map.groupBy(
    active.filter(({ templateId }) => kindOf.has(templateId)),
    ({ companyId, templateId }) => `${companyId} ${kindOf.get(templateId)}`,
  );
  // Without a series no period can be missed, so the registrations needn't be read.
  if (!series.size) return [];
  const companyIds = [...new Set(active.map(({ companyId }) => companyId))];
  const registrations = listTgbRegistrations(db, { companyIds });
  return [...series.values()].flatMap((own) => {
    // The newest report decides which template, and so which rhythm and due day, holds for the
    // whole series. ISO dates sort correctly as text.
    const latest = own.toSorted((a, b) => b.periodTo.localeCompare(a.periodTo))[0];
    const template = used.find(({ id }) => id === latest?.templateId);
    if (!latest || !template) return [];
    const inZone = registrations.filter(
      ({ companyId, zoneName }) =>
        companyId === latest.companyId && identityKey(zoneName) === identityKey(template.zoneName),
    );
    // A period is kept if some registration in the zone had not ended when the period began; only
    // the end is tested, not the start. Without a registration there, no period is dropped.
    const missing = periodsWithoutReport(own, template, today).filter(
      ({ periodFrom }) =>
        !inZone.length || inZone.some((dates) => holdsOn({ to: zoneSpan(dates).to }, periodFrom)),
    );
    // One sentence stands for the whole gap. If eleven months are missing, it names the first,
    // adds that ten later ones follow, and gives the due date of the first.
    const [first, ...more] = missing;
    if (!first) return [];
    const dueDate = reportDueDate(first.periodTo, template.dueDay);
    const others = more.length ? ` ve sonraki ${more.length} dönemin` : ' döneminin';
    return {
      latest,
      dueDate,
      text: `${formatDate(first.periodFrom)} – ${formatDate(first.periodTo)}${others} rapor kaydı açılmamış${dueDate ? `; son teslim ${formatDate(dueDate)}` : ''}.`,
    };
  });
}

/** What is due when; drafts are compared by whoever reads them. */
export function buildRaporlarView(
  db: Db,
  scope: Scope,
  outdated: ReadonlyMap<string, string> = new Map(),
): TeknokentRaporlarView {
  const { companyIds, includeArchived, reportId, today } = scope;
  const companies = listCompanies(db, {
    companyIds,
    includeArchived: includeArchived || companyIds?.length === 1,
  });
  const companyName = new Map(companies.map(({ id, name }) => [id, name]));
  const allTemplates = listTgbReportTemplates(db);
  // Archived templates are mapped too, so a report keeps the name of its template after that was
  // put away.
  const templateOf = new Map(allTemplates.map((template) => [template.id, template]));
  const reports = listTgbReports(db, {
    companyIds: companies.map(({ id }) => id),
    statuses: includeArchived ? [] : ['aktif'],
  }).map((report): ReportView => {
    const template = templateOf.get(report.templateId);
    return {
      ...report,
      companyName: companyName.get(report.companyId) ?? 'Şirket',
      templateName: template ? `${template.name} (${template.versionLabel})` : '—',
      zoneName: template?.zoneName ?? '—',
      dueState: dueStateOf(report, today),
      draftOutdated: outdated.get(report.id) ?? null,
    };
  });
  const active = reports.filter(({ status }) => status === 'aktif');
  const templates = allTemplates.filter(({ status }) => includeArchived || status === 'aktif');
  const chosen = reports.find(({ id }) => id === reportId);
  const row = chosen && findById({ db }, tgbReports, chosen.id);
  const missing = missingReports(db, { reports, templates, asOf: today });
  return {
    asOf: today,
    headline: headlineOf(active),
    attention: [
      ...missing.map(({ latest, text }) => `${latest.companyName}, ${latest.templateName}: ${text}`),
      ...active.flatMap(attentionOf),
    ],
    next: nextOf(active, templates.length, missing.length),
    templates,
    reports,
    selected: row
      ? { reportId: row.id, events: listTgbReportEvents(db, [row.id]), draft: storedDraft(row) }
      : null,
  };
}

/** The manager company has had the report and wants it again. */
export const isReturned = ({ reportStatus }: Pick<ReportView, 'reportStatus'>): boolean =>
  reportStatus === 'duzeltme_istendi' || reportStatus === 'reddedildi';

const nameOf = ({ companyName, templateName, periodFrom, periodTo }: ReportView) =>
  `${companyName}, ${templateName}, ${formatDate(periodFrom)} – ${formatDate(periodTo)}`;

function headlineOf(reports: readonly ReportView[]): string {
  if (!reports.length) return 'Bölge raporu kaydı yok.';
  const sent = reports.filter(({ dueState }) => dueState === 'tamam').length;
  return `${reports.length} rapordan ${sent} tanesinin gönderim kaydı var.`;
}

function attentionOf(report: ReportView): string[] {
  const { dueState, draftOutdated } = report;
  const due = report.dueDate && formatDate(report.dueDate);
  // A returned report is told as such even when it is late, since the first condition wins. The
  // last branch may give false, and a missing draft reason null; flatMap drops both.
  const told = [
    isReturned(report)
      ? 'düzeltilip yeniden gönderilmeli.'
      : dueState === 'gecti'
        ? `son teslim ${due} idi, gönderim kaydı yok.`
        : dueState === 'yaklasiyor' && `son teslim ${due}.`,
    draftOutdated && uncapitalized(draftOutdated),
  ];
  return told.flatMap((text) => (text ? `${nameOf(report)}: ${text}` : []));
}

function nextOf(reports: readonly ReportView[], templateCount: number, missingCount: number): string[] {
  if (!templateCount) return ['Yönetici şirketin istediği raporun şablonunu ekleyin.'];
  if (!reports.length) return ['Dönemin rapor kaydını açın.'];
  // A report with an outdated draft counts for redrafting only. Of three reports with one
  // outdated, the counts by status cover the other two.
  const current = reports.filter(({ draftOutdated }) => !draftOutdated);
  const outdated = reports.length - current.length;
  const count = (status: ReportView['reportStatus']) =>
    current.filter(({ reportStatus }) => reportStatus === status).length;
  // A count of 0 makes its && give 0 instead of a sentence, so the filter keeps strings alone.
  const steps = [
    outdated && `${outdated} raporun taslağını yeniden hazırlayın; kayıtlar taslaktan sonra değişti.`,
    count('hazirlaniyor') && `${count('hazirlaniyor')} raporun taslağını hazırlayın.`,
    count('taslak_uretildi') &&
      `${count('taslak_uretildi')} taslağı portala yükleyip gönderim kaydını girin.`,
    count('duzeltme_istendi') && `${count('duzeltme_istendi')} raporun istenen düzeltmesini gönderin.`,
    count('reddedildi') && `${count('reddedildi')} reddedilen raporu düzeltip yeniden gönderin.`,
    missingCount > 0 && 'Biten dönemlerin açılmamış rapor kayıtlarını açın.',
  ].filter((step) => typeof step === 'string');
  return steps.length ? steps : ['Açık iş yok; yeni dönemin rapor kaydını zamanında açın.'];
}
