// What the reports of screens share: their cover, their frame and their cells.

import type { ScopeEntry } from '#shared/analiz/period-basis.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { DecimalInput } from '#shared/money/decimal.ts';
import type { Figure } from '#shared/money/figure.ts';
import { toMinor } from '#shared/money/minor.ts';
import type {
  KeyValueSection,
  ReportCell,
  ReportCellRecord,
  ReportDocument,
  ReportItem,
  TableSection,
} from '#shared/rapor/document.ts';
import { notCalculableCell } from '#shared/rapor/figure-cell.ts';
import { companyCodesOf, type ReportParamValue } from '#shared/rapor/params.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { REPORT_DISCLAIMER } from '#shared/text/disclaimers.ts';
import {
  BILGI_BEKLENIYOR,
  EMPTY_VALUE,
  formatDays,
  formatInteger,
  formatMoney,
  formatPercent,
  formatRatio,
} from '#shared/text/display.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { type CompanyRow, findCompanyByCode } from '../../db/stores/sirket/companies.ts';
import { everyCompanyText, type ReportBuildContext } from '../definitions/build-context.ts';

export const SCREEN_REPORT_HEADINGS = { kunye: 'Künye' } as const;

/**
 * `screenDocument` puts this first among the footnotes. Its last promise is kept by `writtenCell`,
 * which leaves a missing value null instead of writing zero.
 */
const STANDARD_FOOTNOTE =
  'Değerler ekrandaki servis işlevleriyle aynı girdilerden okunur (yeniden hesap yoktur); "Bilgi bekleniyor" değerin mevcut veriden hesaplanamadığını gösterir ve sıfır yazılmaz.';

/** The companies that a parameter names by their codes, in its order. */
export function companiesByCodes(
  ctx: ReportBuildContext,
  value: ReportParamValue | undefined,
  label: string,
): CompanyRow[] {
  // `companyCodesOf` has already dropped repeats and empty parts, so 'ATL, BRK,ATL,' looks up ATL
  // and BRK once each.
  return companyCodesOf(value).map((code) => {
    const company = findCompanyByCode(ctx.db, code);
    // An archived company gets the same message as an unknown code.
    if (!company || company.status === 'arsiv')
      throw new ZvError('DOGRULAMA', `${label}: "${code}" kodlu şirket bulunamadı.`);
    // Besides refusing a company the user can't reach, this notes it in the context as touched,
    // which `touchedCompanyIds` later tells. Skipping it would lose both.
    ctx.assertCompanyAccess(company.id);
    return company;
  });
}

/**
 * The texts arrive ready to print; only the company is still worked into a label.
 */
interface ScreenCover {
  company?: Pick<CompanyRow, 'code' | 'name' | 'naceCode'> | null;
  /** Stands where the report is about no single company. */
  companyText?: string;
  period: string;
  run: string;
  source: string;
  extra?: readonly ReportItem[];
}

/**
 * A given company wins over `companyText`, whose default depends on the user's scope, so that a
 * user of few companies isn't told of all. The NACE line appears only with a company, and shows
 * the empty sign if the code is unknown. The cover thus has six items with a company and five
 * without, before `extra`; the company always comes first.
 */
export const screenCover = (
  ctx: Pick<ReportBuildContext, 'now' | 'scope'>,
  { company, companyText = everyCompanyText(ctx), period, run, source, extra = [] }: ScreenCover,
): KeyValueSection => ({
  type: 'keyValue',
  heading: SCREEN_REPORT_HEADINGS.kunye,
  items: [
    { label: 'Şirket', value: company ? companyLabel(company) : companyText },
    ...(company ? [{ label: 'NACE kodu', value: company.naceCode ?? EMPTY_VALUE }] : []),
    { label: 'Dönem', value: period },
    { label: 'Analiz çalıştırması', value: run },
    { label: 'Rapor tarihi', value: formatDateTime(ctx.now) },
    { label: 'Veri kaynağı', value: source },
    ...extra,
  ],
});

/**
 * The fixed fields are spread last, so a caller can neither replace the disclaimer nor the
 * orientation. Its own footnotes follow the standard one.
 */
export const screenDocument = ({
  footnotes = [],
  ...document
}: Pick<
  ReportDocument,
  'code' | 'title' | 'subtitle' | 'scope' | 'sections' | 'footnotes' | 'dataDate'
>): ReportDocument => ({
  ...document,
  footnotes: [STANDARD_FOOTNOTE, ...footnotes],
  disclaimer: REPORT_DISCLAIMER,
  orientation: 'otomatik',
});

interface RunSubject {
  company: Pick<CompanyRow, 'code' | 'name'>;
  summary: { periodLabel: string; runNo: number };
  periodBasis?: ScopeEntry | null;
}

/**
 * The run number stands beside the period, as one period can be analysed more than once: '2024'
 * with run 3 reads '2024 (sürüm 3)'. The period basis is added only where there is one.
 */
export const runScope = ({ company, summary, periodBasis }: RunSubject): ScopeEntry[] => [
  { label: 'Şirket', value: companyLabel(company) },
  { label: 'Dönem', value: `${summary.periodLabel} (sürüm ${summary.runNo})` },
  ...(periodBasis ? [periodBasis] : []),
];

/** An item in two periods; the amounts are lira, the others fractions. */
export interface DetailRow {
  label: string;
  /**
   * Given in lira, but `detailTable` passes it through `toMinor`, as money columns count in kuruş:
   * 12.50 becomes 1250. Null means unknown and stays null, so it can't be mistaken for an amount
   * of zero.
   */
  prev: DecimalInput | null;
  curr: DecimalInput | null;
  /**
   * Goes into its percent column unchanged, as do the two shares; unlike the amounts, it must not
   * pass through `toMinor`.
   */
  change: string | null;
  shareBefore: string | null;
  shareAfter: string | null;
  /** It holds amounts of other rows. */
  isTotal: boolean;
}

/** The table of horizontal and vertical analysis. */
export const detailTable = (
  heading: string,
  sheetName: string,
  rows: readonly DetailRow[],
): TableSection => ({
  type: 'table',
  heading,
  sheetName,
  landscape: true,
  columns: [
    { key: 'label', label: 'Kalem', weight: 3 },
    { key: 'prev', label: 'Önceki', type: 'para', weight: 1.4 },
    { key: 'curr', label: 'Cari', type: 'para', weight: 1.4 },
    { key: 'change', label: 'Yatay değişim', type: 'yuzde', weight: 1 },
    { key: 'shareBefore', label: 'Dikey pay (önceki)', type: 'yuzde', weight: 1 },
    { key: 'shareAfter', label: 'Dikey pay (cari)', type: 'yuzde', weight: 1 },
  ],
  rows: rows.map(({ label, isTotal, prev, curr, change, shareBefore, shareAfter }) => ({
    label: { value: label, bold: isTotal },
    change,
    shareBefore,
    shareAfter,
    prev: prev === null ? null : toMinor(prev),
    curr: curr === null ? null : toMinor(curr),
  })),
  source:
    'Yatay değişim önceki döneme göre; dikey pay bilançoda aktif / pasif toplamına, gelir tablosunda net satışlara göredir.',
});

/**
 * The keys must match the unit of a metric letter for letter; 'tl' wouldn't find the entry of
 * 'TL'.
 */
const METRIC_TEXTS: Readonly<Record<string, (value: DecimalInput) => string>> = {
  puan: formatInteger,
  '%': formatPercent,
  gün: formatDays,
  TL: formatMoney,
};

/**
 * A unit that isn't listed, such as 'x', is written as a ratio and raises no error.
 */
export const metricText = (value: DecimalInput, unit: string): string =>
  (METRIC_TEXTS[unit] ?? formatRatio)(value);

/** A figure as text, for a column whose rows differ in their unit; only one that isn't exact keeps its note. */
export function writtenCell(
  { value, status, note, notCalculable }: Figure | FigureDto,
  write: (value: DecimalInput) => string,
): ReportCellRecord {
  // This comes first, so that a figure which can't be calculated isn't shown as one whose data is
  // still awaited.
  if (notCalculable) return notCalculableCell(note);
  // The status 'eksik' decides even if a value is there: the number is withheld. Without a note
  // the cell gets the standard waiting text.
  if (value === null || status === 'eksik')
    return { value: null, status: 'eksik', note: note ?? `${BILGI_BEKLENIYOR}.` };
  // The note's key is left out altogether when the figure is exact or the note is empty.
  return { value: write(value), status, ...(status !== 'kesin' && note && { note }) };
}

/**
 * No metric at all gives an empty cell with no status, unlike a metric whose value is missing,
 * which tells why.
 */
export const metricCell = (metric: Figure | FigureDto | null | undefined, unit: string): ReportCell =>
  metric ? writtenCell(metric, (value) => metricText(value, unit)) : null;
