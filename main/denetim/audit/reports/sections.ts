/*
 * Supplies the pieces the audit reports are put together from: the chosen company, tables, score
 * and finding texts, and the audit guide. The section builders are plain functions without shared
 * state; table expands short column tuples, and findingTable and guideSections build on it.
 * Sections passed through comment carry a tag, so whatever a report cannot do without must stay
 * outside it.
 */
import { AUDIT_GUIDE_INTRO, AUDIT_GUIDE_TOPICS } from '#shared/denetim/audit/guide.ts';
import {
  AUDIT_DISCLAIMER,
  AUDIT_LEVEL_LABELS,
  agencyText,
  familyLabel,
} from '#shared/denetim/audit/labels.ts';
import type { AuditFinding, ViewScore } from '#shared/denetim/audit/result.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ReportColumn, ReportSection, TableSection } from '#shared/rapor/document.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { REPORT_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { BILGI_BEKLENIYOR, formatMoney } from '#shared/text/display.ts';
import type { SourceRefDto } from '#shared/wire/figure-dto.ts';
import type { ReportBuildContext } from '../../../rapor/definitions/build-context.ts';
import { requireCompany } from '../../../sirket/companies/company.ts';
import { facts } from '../../../uyum/compliance/run-identity.ts';

export const AUDIT_REPORT = { moduleId: 'uyum', permission: 'export', restsOnRecords: true } as const;
export const DISCLAIMER = `${REPORT_DISCLAIMER} ${AUDIT_DISCLAIMER}`;

/**
 * Refuses an empty company parameter before any lookup, and checks access before the company's
 * fields reach the caller. The added label joins code and name for the report's scope lines.
 */
export function companyOf(params: ReportParams, ctx: ReportBuildContext) {
  const id = textParam(params, COMPANY_PARAM.key);
  if (!id) throw new ZvError('DOGRULAMA', 'Genel değerlendirme için şirket seçin.');
  const company = requireCompany(ctx.db, id);
  ctx.assertCompanyAccess(id);
  return { ...company, label: `${company.code} · ${company.name}` };
}

/**
 * Renames now to nowDate, the shape in which the live audit computation takes its reader.
 */
export const readerOf = ({ db, now }: ReportBuildContext) => ({ db, nowDate: now });

type Column = readonly [key: string, label: string, weight: number, type?: ReportColumn['type']];

/**
 * A tuple such as ['amount', 'Tutar (TL)', 2, 'sayi'] becomes a column object with those four
 * fields; with three entries the type stays undefined.
 */
export const table = (
  heading: string,
  columns: readonly Column[],
  rows: TableSection['rows'],
): TableSection => ({
  type: 'table',
  heading,
  rows,
  columns: columns.map(([key, label, weight, type]) => ({ key, label, weight, type })),
});

/** Something that the reader may leave out. */
export const comment = (section: ReportSection): ReportSection => ({ ...section, tag: 'yorum' });

/**
 * A null score is written as pending, with the count of computed scenarios showing how far the
 * data reaches. Otherwise the decimal point becomes a comma, so "62.5" prints as "62,5 / 100".
 */
export function scoreText({ score: { value }, level, computed, total }: ViewScore): string {
  if (value === null) return `${BILGI_BEKLENIYOR} (${computed} / ${total} senaryo hesaplandı)`;
  return `${value.replace('.', ',')} / 100 · ${AUDIT_LEVEL_LABELS[level]} (${computed} / ${total} senaryo)`;
}

export const findingTable = (heading: string, findings: readonly AuditFinding[]) =>
  table(
    heading,
    [
      ['title', 'Senaryo', 5],
      ['family', 'Aile', 3],
      ['agencies', 'Kurum', 2],
      ['level', 'Seviye', 1.6],
      ['value', 'Değer', 2.2],
    ],
    findings.map(({ title, family, agencies, level, valueText }) => ({
      title,
      family: familyLabel(family),
      agencies: agencyText(agencies),
      level: AUDIT_LEVEL_LABELS[level],
      value: valueText,
    })),
  );

const MOST_SOURCES = 8;

/**
 * Gives an empty string for no sources, which callers rely on to fall back to another text with
 * ||. Amounts are printed for trial balance sources alone.
 */
export function sourceText(sources: readonly SourceRefDto[]): string {
  const shown = sources
    .slice(0, MOST_SOURCES)
    .map(({ label, amount, kind }) =>
      amount && kind === 'mizan' ? `${label}: ${formatMoney(amount)}` : label,
    );
  // Repeats are dropped after the cut to eight: ten sources whose first eight hold two equal texts
  // print seven texts and then the closing words for the rest.
  return [...new Set(shown), ...(sources.length > MOST_SOURCES ? ['ve diğerleri'] : [])].join('; ');
}

export const findingDetail = (finding: AuditFinding): ReportSection =>
  comment(
    facts(`${finding.title} (${AUDIT_LEVEL_LABELS[finding.level]})`, [
      ['Değer', finding.valueText],
      ['Eşik', finding.thresholdText],
      ['Neden', finding.reason],
      ['Kaynak kayıtlar', sourceText(finding.value.sources) || finding.evidence.join('; ')],
      ['Çözüm önerisi', finding.remedy],
      ['Hazırlanacak belgeler', finding.documents.join('; ')],
      ['Dayanak', finding.sources.map(({ title }) => title).join('; ')],
    ]),
  );

/**
 * Each topic gives one row per summary line, checklist line and letter step. The steps are
 * numbered from 1 again within each topic, because index starts at 0 in every ifLetter list.
 */
export const guideSections = (): ReportSection[] => [
  comment({ type: 'paragraph', heading: 'Denetim rehberi: giriş', text: AUDIT_GUIDE_INTRO.join(' ') }),
  comment({
    ...table(
      'Denetim rehberi',
      [
        ['topic', 'Başlık', 2.2],
        ['part', 'Bölüm', 1.4],
        ['item', 'Madde', 7],
      ],
      AUDIT_GUIDE_TOPICS.flatMap(({ title: topic, summary, checklist, ifLetter }) => [
        ...summary.map((item) => ({ topic, part: 'Özet', item })),
        ...checklist.map((item) => ({ topic, part: 'Nelere dikkat', item })),
        ...ifLetter.map((step, index) => ({
          topic,
          part: 'Yazı gelirse ne yapmalı',
          item: `${index + 1}) ${step}`,
        })),
      ]),
    ),
    sheetName: 'Denetim rehberi',
    landscape: true,
    source:
      'Risk ve Uyum > Rehberler > Denetim Rehberi; kamuya açık kaynaklardan derlenmiştir, resmî seçim kriteri değildir.',
  }),
];
