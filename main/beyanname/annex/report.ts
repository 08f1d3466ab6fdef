/*
 * Turns the stored analysis of a corporate tax return's annexes into a report document and an
 * executive summary. The definition at the end loads one run, builds its view and adds the capital
 * parameters it used; the document and the summary are then both made from that view. An analysis
 * that isn't available still gives both, with the reason in place of figures.
 */
import {
  ANNEX_STATUS_LABELS,
  ANNEX_STATUSES,
  countOfStatus,
  NO_ANNEX_REASON,
  NO_ANNEX_TITLE,
  splitComment,
} from '#shared/beyanname/annex.ts';
import type { AnnexView } from '#shared/contracts/beyanname/annex.ts';
import { CAPITAL_PARAM_CODES } from '#shared/parametre/codes.ts';
import type { ParameterRef } from '#shared/parametre/versions.ts';
import { BEYANNAME_REPORT_CODE } from '#shared/rapor/codes.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, kisalt, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import { type ExecutiveSummary, MALI_MUSAVIR } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { REPORT_DISCLAIMER, UYUM_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { createRunReport, reportRun } from '../../analiz/reports/run-report.ts';
import { listComplianceResults } from '../../db/stores/uyum/run-results.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { storedRefsOf } from '../../uyum/compliance/run.ts';
import { identitySection } from '../../uyum/compliance/run-identity.ts';
import { buildBeyanname } from './view.ts';

/**
 * The annex view carries no parameter references; they are joined to it on loading because the
 * document's identity section needs them.
 */
type View = AnnexView & { references: ParameterRef[] };
type Section = AnnexView['sections'][number];

const periodText = ({ periodLabel, runNo }: AnnexView['run']) => `${periodLabel} (sürüm ${runNo})`;

/**
 * A section without rows becomes a single line with its status, so it stays visible in the report
 * instead of vanishing or leaving an empty table. Missing notes become empty text.
 */
const figuresOf = ({ title, status, rows }: Section): ReportSection =>
  rows.length
    ? {
        type: 'table',
        heading: `${title} (${ANNEX_STATUS_LABELS[status]})`,
        columns: [
          { key: 'label', label: 'Kalem', weight: 4 },
          { key: 'value', label: 'Değer', weight: 2, align: 'right' },
          { key: 'note', label: 'Not', weight: 3 },
        ],
        rows: rows.map((row) => ({ ...row, note: row.note ?? '' })),
        source: 'Kurumlar vergisi beyannamesi ek tabloları (çalıştırmayla birlikte saklanan analiz).',
      }
    : { type: 'keyValue', heading: title, items: [{ label: 'Durum', value: ANNEX_STATUS_LABELS[status] }] };

/**
 * Each comment is split into a tag and a body, and one without a tag gets a dash. The caller
 * passes only sections that have comments, so no empty table arises.
 */
const commentsOf = ({ title, comments }: Section): ReportSection => ({
  type: 'table',
  tag: 'yorum',
  heading: `${title}: yorumlar`,
  columns: [
    { key: 'tag', label: 'Başlık', weight: 1.2 },
    { key: 'text', label: 'Yorum', weight: 7 },
  ],
  rows: comments.map(splitComment).map(({ tag, body }) => ({ tag: tag ?? '—', text: body })),
});

/**
 * Without an analysis the one warning is all that is returned, with a general reason if the view
 * gives none. No counts are shown then, as zeros would look like a result.
 */
function sectionsOf({ available, reason, sections, warnings }: AnnexView): ReportSection[] {
  if (!available)
    return [
      { type: 'warning', level: 'uyari', title: NO_ANNEX_TITLE, messages: [reason ?? NO_ANNEX_REASON] },
    ];
  // Each status gets its entry, even at zero, so the summary has the same lines for every
  // available run.
  const counts = [
    { label: 'Bölüm', value: sections.length },
    ...ANNEX_STATUSES.map((status) => ({
      label: ANNEX_STATUS_LABELS[status],
      value: countOfStatus(sections, status),
    })),
    { label: 'Uyarı', value: warnings.length },
  ];
  // The const assertion keeps 'warning' and 'uyari' as literal types, without which the object
  // wouldn't fit ReportSection. It is built in any case but placed only if there are messages.
  const warning = {
    type: 'warning',
    tag: 'yorum',
    level: 'uyari',
    title: 'Beyan öncesi uyarılar',
    messages: warnings,
  } as const;
  // Figures of all sections come first, then the warnings, then the comments, so a section's
  // comments don't follow directly on its table.
  return [
    { type: 'keyValue', heading: 'Özet', items: counts.map((count) => ({ ...count, type: 'tamsayi' })) },
    ...sections.map(figuresOf),
    ...(warnings.length ? [warning] : []),
    ...sections.filter(({ comments }) => comments.length).map(commentsOf),
  ];
}

const buildDeclarationDocument = (view: View, companyLabel: string): ReportDocument => ({
  code: BEYANNAME_REPORT_CODE,
  title: 'Beyanname analizi raporu',
  scope: [
    { label: 'Şirket', value: companyLabel },
    { label: 'Dönem', value: periodText(view.run) },
  ],
  sections: [
    identitySection(view.run, view.references, Boolean(view.run.parameterUnverified)),
    ...sectionsOf(view),
  ],
  footnotes: ['Yabancı para duyarlılığı kur tahmini değildir; değişimin sonucu statik olarak gösterilir.'],
  disclaimer: `${REPORT_DISCLAIMER} ${UYUM_DISCLAIMER}`,
});

/**
 * Findings and steps are made from the same flagged sections in the same order, so each finding
 * has its step.
 */
function beyannameOzeti({ available, reason, sections, run }: View, companyLabel: string): ExecutiveSummary {
  // Going through the statuses on the outside sorts the sections by the order of ANNEX_STATUSES
  // and keeps their own order within a status; a single filter would leave them unsorted. Those
  // with status BILGI are dropped.
  const flagged = ANNEX_STATUSES.flatMap((wanted) =>
    sections.filter(({ status }) => status === wanted && status !== 'BILGI'),
  );
  // Shared by a finding and its step, so both lead to the same section of the same run and name
  // the same person in charge.
  const place = ({ code, title }: Section) => ({
    hedef: hedef('/uyum/beyanname-analizi', {
      parametreler: { calistirma: run.id },
      satir: code,
      referans: title,
    }),
    sorumlu: MALI_MUSAVIR,
  });
  // Spreading false adds nothing, so eksikNeden exists only when the analysis is unavailable. RISK
  // ranks as high and other flagged statuses as medium. A finding quotes the section's first
  // comment, or a general request to check it if there is none.
  return buildExecutiveSummary({
    kod: BEYANNAME_REPORT_CODE,
    konu: 'Beyanname ek tabloları',
    ...(!available && { eksikNeden: reason ?? NO_ANNEX_REASON }),
    bulgular: flagged.map((section) =>
      maddeOlustur(
        section.status === 'RISK' ? 'yuksek' : 'orta',
        kisalt(`${section.title}: ${section.comments[0] ?? 'beyan öncesi kontrol edilmeli.'}`),
        place(section),
      ),
    ),
    yol: flagged.map((section) =>
      adimOlustur(`${section.title} tutarlarını belgeleriyle doğrulayın.`, {
        ...place(section),
        sure: 'Beyandan önce',
      }),
    ),
    dayanak: ['Kurumlar vergisi beyannamesi ek tabloları'],
    kapsam: `${companyLabel}; dönem ${periodText(run)}.`,
    uyarilar: [UYUM_DISCLAIMER],
  });
}

export const createAnnexReport = (): ReportDefinition => ({
  ...createRunReport<View>(
    {
      code: BEYANNAME_REPORT_CODE,
      title: 'Beyanname analizi',
      description: 'Kurumlar vergisi beyannamesi ek tablolarının değerlendirmesi.',
      document: buildDeclarationDocument,
      summary: beyannameOzeti,
    },
    (companyId, choice, ctx) => {
      const { run, companyLabel } = reportRun(ctx, companyId, choice);
      // References are taken from what was stored with this run's results, not from today's
      // parameters, and narrowed to the capital codes.
      const references = listComplianceResults(ctx.db, run.id)
        .flatMap(storedRefsOf)
        .filter(({ code }) => CAPITAL_PARAM_CODES.some((wanted) => wanted === code));
      // The view is built from the same run as the references, so the figures and the parameters
      // listed with them belong together.
      return { view: { ...buildBeyanname(ctx.db, run), references }, companyLabel };
    },
  ),
  moduleId: 'uyum',
  restsOnRecords: true,
});
