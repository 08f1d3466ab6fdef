/*
 * Defines the consolidation report: its parameters, and how a group's view becomes a printable
 * document. On build, the company codes are resolved to companies, consolidationView joins their
 * latest runs, and the view is laid out as a cover, the scope, the warnings, the statements with
 * ratios, and the eliminations. No amounts are computed here; they are formatted as the view gives
 * them. The way to analyse the joined trial balance is passed in from outside and handed on
 * unchanged.
 */
import type { ConsolidationView } from '#shared/contracts/kapanis/konsolidasyon.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { interimOptions } from '#shared/kapanis/grup/names.ts';
import { KONSOLIDASYON_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportSection, TableSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { textParam } from '#shared/rapor/params.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { noteBooks } from '../../db/noted-books.ts';
import { periodLengths } from '../../db/stores/sirket/periods.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import {
  companiesByCodes,
  metricCell,
  screenCover,
  screenDocument,
} from '../../rapor/screens/screen-document.ts';
import { companyIdsInReach } from '../../router/context.ts';
import { consolidationView } from './consolidation.ts';
import {
  companiesParam,
  GROUP_REPORT,
  moneyColumn,
  warningsOf,
  YEAR_PARAM,
  yearParam,
} from './report-parts.ts';

const TITLE = 'Konsolidasyon raporu';

export const RATIOS_HEADING = 'Anahtar oranlar';

/**
 * Company columns are keyed by position (c0, c1, …), not by name, so two companies of one name
 * keep separate columns. This relies on perCompany having the order of view.companies. Indentation
 * stops at level 4, so deeper items line up with it.
 */
const lineTable = (
  heading: string,
  lines: ConsolidationView['balanceSheet'],
  { companies }: ConsolidationView,
): TableSection => ({
  type: 'table',
  heading,
  sheetName: heading,
  landscape: true,
  columns: [
    { key: 'label', label: 'Kalem', weight: 3 },
    ...companies.map(({ name }, index) => moneyColumn(`c${index}`, name)),
    moneyColumn('all', 'Konsolide', 1.5),
  ],
  rows: lines.map(({ label, level, isTotal, perCompany, consolidated }) => ({
    label: { value: label, bold: isTotal, indent: Math.min(level, 4) },
    ...Object.fromEntries(perCompany.map((figure, index) => [`c${index}`, figureCell(figure)])),
    all: { ...figureCell(consolidated), bold: true },
  })),
  source:
    'Şirket tutarları her şirketin kendi analiz çalıştırmasından; konsolide tutar eliminasyon sonrası birleşik mizandan.',
});

/**
 * Called for an available view alone; an unavailable one has empty statements and would print bare
 * tables.
 */
const results = (view: ConsolidationView): ReportSection[] => [
  lineTable('Konsolide bilanço', view.balanceSheet, view),
  lineTable('Konsolide gelir tablosu', view.incomeStatement, view),
  {
    type: 'table',
    heading: RATIOS_HEADING,
    columns: [
      { key: 'name', label: 'Oran', weight: 3 },
      { key: 'value', label: 'Değer', align: 'right' },
      { key: 'band', label: 'Bant' },
    ],
    rows: view.ratios.map(({ name, unit, value, bandLabel }) => ({
      name,
      value: metricCell(value, unit),
      band: bandLabel ?? EMPTY_VALUE,
    })),
  },
];

/**
 * Scope, warnings and eliminations are printed even when there is no consolidated result, because
 * they tell the reader why it is lacking.
 */
const sectionsOf = (view: ConsolidationView): ReportSection[] => [
  {
    type: 'table',
    heading: 'Kapsam',
    columns: [
      { key: 'name', label: 'Şirket' },
      { key: 'runLabel', label: 'Çalıştırma' },
      { key: 'note', label: 'Durum' },
    ],
    rows: view.companies,
  },
  ...warningsOf(view.warnings),
  ...(view.available ? results(view) : []),
  {
    type: 'table',
    heading: 'Eliminasyon kayıtları',
    columns: [
      { key: 'fromName', label: 'Şirket' },
      { key: 'toName', label: 'Karşı şirket' },
      { key: 'accountCode', label: 'Hesap' },
      moneyColumn('amountMinor', 'Tutar'),
      { key: 'reason', label: 'Açıklama', weight: 2 },
      { key: 'note', label: 'Sonuç', weight: 2 },
    ],
    rows: view.eliminations,
  },
];

/** A group may close each of its months. */
const EVERY_LENGTH = Array.from({ length: FULL_YEAR_MONTHS }, (_, index) => index + 1);

/**
 * The parameter itself accepts each length from 1 to 12 months, while choices offers those for
 * which the asker's companies have periods.
 */
export const consolidationReport = (analyze: Parameters<typeof consolidationView>[2]): ReportDefinition => ({
  ...GROUP_REPORT,
  restsOnRecords: true,
  code: KONSOLIDASYON_REPORT_CODE,
  title: TITLE,
  description:
    'Grup şirketlerinin aynı dönem son analizlerinin birleşimi: kapsam, konsolide bilanço ve gelir tablosu, anahtar oranlar, uygulanan eliminasyonlar ve eliminasyon kayıtları.',
  params: [
    YEAR_PARAM,
    {
      key: 'donemUzunlugu',
      label: 'Dönem uzunluğu',
      type: 'secim',
      options: interimOptions(EVERY_LENGTH),
      defaultValue: '12',
    },
    companiesParam('Şirketler', true),
  ],
  choices: {
    // Taken from the companies within the asker's reach, so the list differs from one user to
    // another.
    donemUzunlugu: (asker) => interimOptions(periodLengths(asker.db, companyIdsInReach(asker))),
  },
  async build(params, ctx) {
    const year = yearParam(params);
    const companies = companiesByCodes(ctx, params.sirketler, 'Konsolidasyon');
    // Stops before any analysis is started: with no company there is nothing to join, and the
    // error is tied to the field where the codes are typed.
    if (!companies.length)
      throw fieldError(
        'sirketler',
        'Birleştirilecek şirketlerin kodlarını virgülle ayırarak yazın (ör. ATL,BRK).',
        { issue: 'En az bir şirket kodu yazın.' },
      );
    // A report asked for without a length is that of a whole year, the same 12 that the parameter
    // has as its default.
    const view = await consolidationView(
      ctx,
      {
        year,
        interimMonths: Number(textParam(params, 'donemUzunlugu') ?? 12),
        companyIds: companies.map(({ id }) => id),
      },
      analyze,
    );
    // Companies without a run have a null runId and drop out here, so what is noted are the runs
    // that the view names.
    noteBooks(...view.companies.flatMap(({ runId }) => runId ?? []));
    const companyText = companies.map(({ code }) => code).join(', ');
    const cover = screenCover(ctx, {
      companyText,
      period: view.periodLabel,
      run: 'Her şirketin bu dönemdeki son çalıştırması',
      source: 'Şirketlerin mizanları ve eliminasyon kayıtları',
    });
    // The data date is the group's balance day; where the view has none the key is left out
    // altogether, not set to null.
    return screenDocument({
      code: KONSOLIDASYON_REPORT_CODE,
      title: TITLE,
      scope: [
        { label: 'Şirketler', value: companyText },
        { label: 'Dönem', value: view.periodLabel },
      ],
      sections: [cover, ...sectionsOf(view)],
      footnotes: [view.disclaimer],
      ...(view.balanceDay && { dataDate: view.balanceDay }),
    });
  },
});
