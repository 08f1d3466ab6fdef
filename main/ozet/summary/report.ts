/*
 * Builds the general summary report from the same stepwise view that the summary screen gets. The
 * definition's read step computes the view, its sections step lays that view out as tables and
 * paragraphs, and its summary step gives the evaluation text. The section builders are plain
 * functions of the view: they read no records and only turn codes into Turkish labels and figures
 * into cells. The notes on the run itself come from the run's stored result, not from the view, so
 * that notes already told are not repeated under data quality.
 */
import { setImmediate } from 'node:timers/promises';
import { resultNotesOf } from '#shared/analiz/period-basis.ts';
import type { CompanySummaryView } from '#shared/contracts/ozet/ozet.ts';
import { withPauses } from '#shared/data/steps.ts';
import { GENEL_OZET_REPORT_CODE } from '#shared/rapor/codes.ts';
import {
  SUMMARY_AREA_STATUS_LABELS,
  SUMMARY_DATA_STATUS_LABELS,
  SUMMARY_ROLE_LABELS,
  SUMMARY_SEVERITY_LABELS,
  type SummarySeverity,
} from '#shared/rapor/degerlendirme/labels.ts';
import type { ReportSection, TableSection } from '#shared/rapor/document.ts';
import { EMPTY_VALUE, formatTRY } from '#shared/text/display.ts';
import { ownRatioNotesOf } from '../../analiz/runs/ratio-notes.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import { bulletTable, definition, rightColumn, valueCell } from '../../oran/reports/run-document.ts';
import { numberedTable } from '../../rapor/assessment/numbered-table.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { readContext } from '../../rapor/screens/read-context.ts';
import { areaStatuses, genelOzetOzeti } from './evaluation.ts';
import { genelOzetInSteps, SUMMARY_READS_ONLY } from './view.ts';

/**
 * The definition only wires the parts together; whatever the helper returns is spread after
 * gathers, so a field of the same name from the helper would win.
 */
export const createGenelOzetReport = (): ReportDefinition => ({
  gathers: ['nakit', 'banka', 'uyum', 'tesvik'],
  ...definition({
    code: GENEL_OZET_REPORT_CODE,
    title: 'Genel Özet raporu',
    description:
      'Şirketin tam özeti: künye ve veri durumu, tek bakışta göstergeler, en önemli 10 bulgu, yedi alanda teşhis, tedavi planı, çelişkiler ve veri kalitesi.',
    // The context is made read-only with a message of its own, and withPauses awaits setImmediate
    // between the generator's steps, so other work of the process gets its turn while a large
    // company is summed up.
    read: (ctx, { run }) =>
      withPauses(genelOzetInSteps(readContext(ctx, SUMMARY_READS_ONLY), run.id), setImmediate),
    // The order of this array is the order of the sections. Contradictions get a fixed sentence
    // when there are none, while the quality section vanishes altogether when it has no message,
    // which is why it is spread in as a list.
    sections: (view, loaded) => [
      dataTable(view),
      { type: 'paragraph', tag: 'yorum', heading: 'Yönetici özeti', text: executiveSummary(view) },
      glanceTable(view),
      findingsTable(view),
      diagnosisTable(view),
      treatmentTable(view),
      bulletTable(
        'Çelişkiler',
        'Çelişkiler',
        view.quality.contradictions,
        'Gösterge blokları arasında çelişki tespit edilmedi.',
      ),
      ...qualitySections(view, ownRatioNotesOf(resultOf(loaded.run))),
    ],
    summary: (view, { run }) => genelOzetOzeti(view, resultNotesOf(resultOf(run))),
  }),
});

/**
 * Joins three sentences into one paragraph. Two counts differ on purpose: findingCount covers all
 * candidates, findings holds just the ones that were kept, for instance 10 out of more than 10.
 */
function executiveSummary(view: CompanySummaryView): string {
  const { company, run, findings, findingCount, treatment } = view;
  // Severities are counted among the kept findings, not among all candidates, so the four numbers
  // belong to findings.length in the same sentence.
  const of = (wanted: SummarySeverity) => findings.filter(({ severity }) => severity === wanted).length;
  // Compares for equality, not for "up to": a 30 day step is not counted again under 60 or 90
  // days, so the three numbers do not overlap.
  const within = (days: number) => treatment.filter(({ horizon }) => horizon === days).length;
  return [
    `${company.name} ${run.periodLabel} dönemi için ${findingCount} aday bulgu değerlendirildi; en önemli ${findings.length} bulgunun ${of('kritik')} tanesi kritik, ${of('yuksek')} tanesi yüksek, ${of('orta')} tanesi orta, ${of('dusuk')} tanesi düşük şiddettedir.`,
    `Teşhis: ${areaStatuses(view)}.`,
    `Tedavi planında ${treatment.length} adım vardır: ${within(30)} adım 30 gün, ${within(60)} adım 60 gün, ${within(90)} adım 90 gün içinde.`,
  ].join(' ');
}

/**
 * Sources and gaps share one table because both carry a status from the same label set; sources
 * come first, and a gap's reason fills the detail column.
 */
const dataTable = ({ sources, gaps }: CompanySummaryView): TableSection => ({
  type: 'table',
  heading: 'Veri durumu',
  columns: [
    { key: 'title', label: 'Veri', weight: 1.5 },
    { key: 'status', label: 'Durum', weight: 0.8 },
    { key: 'detail', label: 'Açıklama', weight: 4 },
  ],
  rows: [
    ...sources.map(({ title, status, detail }) => ({
      title,
      status: SUMMARY_DATA_STATUS_LABELS[status],
      detail,
    })),
    ...gaps.map(({ label, state, reason }) => ({
      title: label,
      status: SUMMARY_DATA_STATUS_LABELS[state],
      detail: reason,
    })),
  ],
});

/**
 * The heading of the earlier column falls back to a general label when the run has no previous
 * period. A missing earlier figure then shows the empty mark, and a missing note becomes empty
 * text, so no cell is left undefined.
 */
const glanceTable = ({ glance, previousLabel }: CompanySummaryView): TableSection => ({
  type: 'table',
  heading: 'Tek bakışta',
  columns: [
    { key: 'label', label: 'Gösterge', weight: 1.8 },
    rightColumn('value', 'Değer', 1.5),
    rightColumn('previous', previousLabel ?? 'Önceki dönem', 1.5),
    { key: 'note', label: 'Not', weight: 2.6 },
  ],
  rows: glance.map((item) => ({
    label: item.label,
    value: valueCell(item.figure),
    previous: valueCell(item.previous) ?? EMPTY_VALUE,
    note: item.note ?? '',
  })),
});

/**
 * Turns the ranked findings into a numbered table. The rows keep the order of the view, since the
 * number beside a finding is its rank; sorting here would make the source line below the table
 * untrue.
 */
function findingsTable({ findings, findingCount }: CompanySummaryView): ReportSection {
  const heading = 'En önemli bulgular';
  // An empty list becomes a paragraph, because a numbered table without rows would not tell the
  // reader that nothing stood out.
  if (!findings.length) return { type: 'paragraph', heading, text: 'Bu çalıştırmada öne çıkan bulgu yok.' };
  // The amount in a finding is decimal text by now, so an impact of "0" still counts as present
  // and is printed; the empty mark is for a missing impact or one without a value. The figure's
  // status travels with the amount, so an estimate can still be shown as one.
  return numberedTable({
    heading,
    landscape: true,
    columns: [
      { key: 'severity', label: 'Şiddet', weight: 1.5 },
      { key: 'title', label: 'Bulgu', weight: 4 },
      { key: 'reason', label: 'Gerekçe', weight: 8 },
      rightColumn('impact', 'Tutar etkisi', 3),
      { key: 'sourceLabel', label: 'Kaynak', weight: 3.5 },
    ],
    rows: findings.map(({ severity, title, reason, moneyImpact, sourceLabel }) => ({
      title,
      reason,
      sourceLabel,
      severity: SUMMARY_SEVERITY_LABELS[severity],
      impact: moneyImpact?.value
        ? { value: formatTRY(moneyImpact.value), status: moneyImpact.status }
        : EMPTY_VALUE,
    })),
    source: `${findingCount} aday bulgu şiddetine, verinin kesinliğine ve tutar etkisine göre sıralandı.`,
  });
}

/**
 * The observation cell strings together the area's sentences, the reason for what is lacking and
 * the note. Absent parts are filtered out before the join, so they leave no stray spaces; an area
 * without causes shows the empty mark.
 */
const diagnosisTable = ({ diagnosis }: CompanySummaryView): TableSection => ({
  type: 'table',
  tag: 'yorum',
  heading: 'Teşhis',
  landscape: true,
  columns: [
    { key: 'label', label: 'Alan', weight: 1.2 },
    { key: 'status', label: 'Durum', weight: 1 },
    { key: 'text', label: 'Gözlem', weight: 4 },
    { key: 'causes', label: 'Ne değişti', weight: 4 },
  ],
  rows: diagnosis.map(({ label, status, sentences, causes, missing: lacking, note }) => ({
    label,
    status: SUMMARY_AREA_STATUS_LABELS[status],
    text: [...sentences.map(({ text }) => text), lacking?.reason, note].filter(Boolean).join(' '),
    causes: causes.map(({ text }) => text).join(' ') || EMPTY_VALUE,
  })),
});

/**
 * Steps keep the order in which the view lists them, and that order gives their numbers. A step
 * without a known effect shows the empty mark.
 */
const treatmentTable = ({ treatment }: CompanySummaryView): TableSection =>
  numberedTable({
    tag: 'yorum',
    heading: 'Tedavi planı',
    landscape: true,
    columns: [
      { key: 'horizon', label: 'Süre', weight: 1.5 },
      { key: 'action', label: 'Adım', weight: 7 },
      { key: 'solvesText', label: 'Çözdüğü', weight: 3.5 },
      { key: 'impact', label: 'Beklenen etki', weight: 5 },
      { key: 'role', label: 'Sorumlu', weight: 2.5 },
    ],
    rows: treatment.map(({ horizon, action, solvesText, impactText, role }) => ({
      action,
      solvesText,
      horizon: `${horizon} gün`,
      impact: impactText ?? EMPTY_VALUE,
      role: SUMMARY_ROLE_LABELS[role],
    })),
  });

/** `told` stands at the head of the report already. */
function qualitySections(
  { quality: { unverifiedParameters, estimatedItems, checks, notes } }: CompanySummaryView,
  told: readonly string[],
): ReportSection[] {
  // Failed or notable checks come first, then the single sentence on unverified parameters if
  // there is one, then estimates and notes. Notes are compared by their exact text, so a note
  // worded differently at the head would appear twice.
  const messages = [
    ...checks,
    ...(unverifiedParameters ? [unverifiedParameters] : []),
    ...estimatedItems,
    ...notes.filter((note) => !told.includes(note)),
  ];
  // A single check raises the whole box to 'uyari'; estimates, parameters and notes alone leave it
  // at 'bilgi'.
  return messages.length
    ? [{ type: 'warning', level: checks.length ? 'uyari' : 'bilgi', title: 'Veri kalitesi', messages }]
    : [];
}
