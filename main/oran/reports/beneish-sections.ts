/*
 * Lays out the Beneish score as sections of a report: a list of key values, the table of
 * variables, and a closing part that depends on the outcome. It computes no score; it takes the
 * finished view and settles the wording, the order and the number of decimals. The first two
 * sections appear even when there is no score, so their cells have to cope with missing values.
 */
import { BENEISH_INTERCEPT } from '#engine/oran/beneish/model.ts';
import type { BeneishDto } from '#shared/contracts/oran/analiz-beneish.ts';
import { BENEISH_STATE_LABELS } from '#shared/oran/beneish-zones.ts';
import type { ReportSection, TableSection } from '#shared/rapor/document.ts';
import { formatNumber, formatPercent } from '#shared/text/display.ts';
import { writtenCell } from '../../rapor/screens/screen-document.ts';
import { ANALIZ_REPORT_HEADINGS, plainNumberCell, rightColumn } from './run-document.ts';

export function beneishSections(view: BeneishDto): ReportSection[] {
  const { score, zoneLabel, reason, periodText, thresholdsText, accrual, source, thresholdSource } = view;
  // The threshold line takes the first that exists of the zone, the reason and a fixed text. An
  // accrual without a value becomes a missing cell that carries its explanation as a note. The set
  // drops a repeated source: two equal texts are printed once, two different ones are joined by a
  // space.
  return [
    {
      type: 'keyValue',
      heading: ANALIZ_REPORT_HEADINGS.beneish,
      items: [
        { label: 'M-skoru', value: plainNumberCell(score, 2) },
        { label: 'Eşik yorumu', value: zoneLabel ?? reason ?? 'Hesaplanamadı' },
        { label: 'Dönemler', value: periodText },
        { label: 'Eşikler', value: thresholdsText },
        {
          label: 'Tahakkuk kalitesi (TATA)',
          value:
            accrual.figure.value === null
              ? { value: null, status: 'eksik', note: accrual.text }
              : writtenCell(accrual.figure, formatPercent),
        },
        {
          label: 'Puan etkisi',
          value: 'Bilgi amaçlıdır; sağlık puanına ve Vergi İnceleme Riski puanına katılmaz.',
        },
        { label: 'Kaynak', value: [...new Set([source, thresholdSource])].join(' ') },
      ],
    },
    variableTable(view),
    ...explanation(view),
  ];
}

/**
 * The keys of the columns must match those of the rows, as they tie a cell to its heading. TATA
 * gets four decimals and the others three, so 0.0123 keeps its last digit. By the formula in the
 * source line, a neutral company has each index at 1 and the accrual at 0, so its M is the
 * intercept plus the coefficients of the indexes.
 */
const variableTable = ({ variables, neutralBaseline, limitations }: BeneishDto): TableSection => ({
  type: 'table',
  heading: ANALIZ_REPORT_HEADINGS.beneishDegiskenler,
  sheetName: 'Beneish',
  landscape: true,
  columns: [
    { key: 'name', label: 'Değişken', weight: 2.2 },
    { key: 'currentText', label: 'Cari dönem', weight: 1.6 },
    { key: 'previousText', label: 'Karşılaştırma', weight: 1.6 },
    rightColumn('value', 'Değer', 0.9),
    rightColumn('coefficient', 'Katsayı', 0.8),
    rightColumn('contribution', 'Katkı', 0.8),
    rightColumn('deviation', 'Nötre göre etki', 0.9),
    { key: 'state', label: 'Durum', weight: 1 },
  ],
  rows: variables.map(
    ({ code, name, currentText, previousText, value, coefficient, contribution, deviation, state }) => ({
      name,
      currentText,
      previousText,
      value: plainNumberCell(value, code === 'TATA' ? 4 : 3),
      coefficient: formatNumber(coefficient, 3),
      contribution: formatNumber(contribution, 3),
      deviation: formatNumber(deviation, 3),
      state: BENEISH_STATE_LABELS[state],
    }),
  ),
  source: `M = ${formatNumber(BENEISH_INTERCEPT.value)} + Σ katsayı × değer; nötr şirket (endeksler 1, tahakkuk 0) M = ${formatNumber(neutralBaseline)}. ${limitations}`,
});

/**
 * A computed score ends in a paragraph that joins the drivers. Otherwise the reason is given as a
 * notice, and without a reason there is no section at all.
 */
function explanation({ available, drivers, reason }: BeneishDto): ReportSection[] {
  if (available)
    return [
      {
        type: 'paragraph',
        tag: 'yorum',
        heading: ANALIZ_REPORT_HEADINGS.beneishNeden,
        text: drivers.join(' '),
      },
    ];
  return reason
    ? [{ type: 'warning', level: 'bilgi', title: ANALIZ_REPORT_HEADINGS.beneish, messages: [reason] }]
    : [];
}
