/*
 * Turns the period-end closing view into a printable report. The loader supplies the view,
 * createRunReport wraps it as a report for an analysis run, and closingDocument lays it out: a
 * quality verdict, the checklist, recommendations for the open items and the basis of each item.
 * If the view carries a message instead of a usable result, the report consists of that message
 * alone.
 */
import type { KapanisView } from '#shared/contracts/kapanis/analiz-kapanis.ts';
import {
  CLOSING_QUALITY_LABELS,
  interimClosingText,
  NO_OPENING_BALANCE_TEXT,
  needsAttention,
} from '#shared/kapanis/closing-checklist.ts';
import { KAPANIS_KONTROL_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportCell, ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { UYUM_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { EMPTY_VALUE, formatMoney } from '#shared/text/display.ts';
import { capitalized } from '#shared/text/folding.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { createRunReport, type ReportLoader } from '../../analiz/reports/run-report.ts';
import { textCell } from '../../analiz/reports/text-cell.ts';
import { kapanisKontrolOzeti } from '../checklist/summary.ts';

const TITLE = 'Kapanış Kontrol Listesi raporu';

/**
 * Takes the loader as an argument, so this module decides only how the view is shown and
 * summarised, not how it is obtained.
 */
export const createKapanisKontrolReport = (loader: ReportLoader<KapanisView>) =>
  createRunReport(
    {
      code: KAPANIS_KONTROL_REPORT_CODE,
      title: TITLE,
      description:
        'Ara dönem kapanış kontrol listesi: amortisman, kıdem, reeskont, VUK 280 kur değerlemesi, stok sayımı ve SMM, 7/A yansıtma, dönem ayırıcılar, geçici vergi mahsubu ve ortak cari adat; durum, etki tahmini, öneri ve dayanak.',
      restsOnRecords: true,
      document: closingDocument,
      summary: kapanisKontrolOzeti,
    },
    loader,
  );

/** As text, because an item that has no impact is not one whose impact is unknown. */
export const impactCell = (impact: FigureDto | null): ReportCell =>
  impact ? textCell(impact, formatMoney) : EMPTY_VALUE;

/**
 * The scope is filled in even when only the message is shown, so its values must cope with gaps: a
 * missing run drops the version suffix, a missing period gives the empty value and a missing
 * opening reads as none.
 */
function closingDocument(view: KapanisView, companyLabel: string): ReportDocument {
  const { run, periodLabel, openingLabel, message } = view;
  return {
    code: KAPANIS_KONTROL_REPORT_CODE,
    title: TITLE,
    scope: [
      { label: 'Şirket', value: companyLabel },
      { label: 'Dönem', value: `${periodLabel ?? EMPTY_VALUE}${run ? ` · sürüm ${run.runNo}` : ''}` },
      { label: 'Açılış bilançosu', value: openingLabel ?? 'Yok' },
    ],
    sections: message
      ? [{ type: 'warning', level: 'uyari', messages: [message] }]
      : [...overview(view), checklistTable(view), ...recommendations(view), basisList(view)],
    disclaimer: UYUM_DISCLAIMER,
    orientation: 'yatay',
  };
}

function overview({ quality, interim, months, openingLabel }: KapanisView): ReportSection[] {
  // The two notices are independent: an interim period without an opening balance gets both, a
  // full period with one gets neither, and then the warning section is left out as well.
  const messages = [
    ...(interim ? [interimClosingText(months)] : []),
    ...(openingLabel ? [] : [NO_OPENING_BALANCE_TEXT]),
  ];
  return [
    {
      type: 'paragraph',
      heading: 'Kapanış kalitesi',
      text: `${CLOSING_QUALITY_LABELS[quality.level]}. ${quality.headline}`,
    },
    ...(messages.length ? [{ type: 'warning', level: 'bilgi', messages } as const] : []),
  ];
}

/**
 * The evidence column is typed as money and takes figure cells. The impact column holds text,
 * because impactCell formats the amount itself, so it has to ask for right alignment explicitly.
 */
const checklistTable = ({ items }: KapanisView): ReportSection => ({
  type: 'table',
  heading: 'Kontrol listesi',
  columns: [
    { key: 'title', label: 'Madde', weight: 0.6 },
    { key: 'statusLabel', label: 'Durum', weight: 0.5 },
    { key: 'message', label: 'Bulgu', weight: 1.4 },
    { key: 'evidence', label: 'Kontrol tutarı', type: 'para' },
    { key: 'impact', label: 'Etki tahmini', align: 'right', weight: 1.3 },
    { key: 'impactLabel', label: 'Etkinin anlamı', weight: 0.65 },
  ],
  rows: items.map(({ title, statusLabel, message, evidence, impact, impactLabel }) => ({
    title,
    statusLabel,
    message: capitalized(message),
    evidence: figureCell(evidence),
    impact: impactCell(impact),
    impactLabel: impactLabel ?? EMPTY_VALUE,
  })),
  source: 'Analiz çalıştırmasının mizanı.',
});

function recommendations({ items }: KapanisView): ReportSection[] {
  // Keeps just the items that needsAttention picks, in checklist order, reduced to the two fields
  // that the columns show.
  const open = items.filter(needsAttention).map(({ title, recommendation }) => ({ title, recommendation }));
  const columns = [
    { key: 'title', label: 'Madde' },
    { key: 'recommendation', label: 'Öneri', weight: 2.5 },
  ];
  // With nothing open the section is omitted, so the report has no heading over an empty table. An
  // array is returned so that the caller can spread either result.
  return open.length ? [{ type: 'table', tag: 'yorum', heading: 'Öneriler', columns, rows: open }] : [];
}

/**
 * Covers all items, including those that need no attention, because the basis explains why an item
 * was checked and not only why it is open.
 */
const basisList = ({ items }: KapanisView): ReportSection => ({
  type: 'table',
  heading: 'Maddelerin dayanağı',
  columns: [
    { key: 'title', label: 'Madde' },
    { key: 'basis', label: 'Dayanak', weight: 2.5 },
  ],
  rows: items.map(({ title, basis }) => ({ title, basis })),
});
