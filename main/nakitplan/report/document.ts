/*
 * Lays a computed cash plan out as a printable report document. The build step loads the plan from
 * the report's parameters, and cashPlanDocument arranges it: scope, first negative week per
 * series, weekly tables, week ranges, then suggestions, record problems and assumptions. The
 * weekly tables take their rows from matrixRows on the wire form of a series, while the summary
 * reads the engine's series directly. Week numbers start at 1 throughout and serve both as array
 * positions, less one, and as column keys.
 */
import type { PlanSeriesDto } from '#shared/contracts/nakitplan/plan.ts';
import { NAKIT_PLANI_REPORT_CODE } from '#shared/nakit/report-codes.ts';
import type { CashPlan } from '#shared/nakitplan/engine/build.ts';
import type { PlanSeries } from '#shared/nakitplan/engine/series.ts';
import { matrixRows } from '#shared/nakitplan/matrix.ts';
import { seriesName, seriesOf, weekDates, weekDatesSuffix } from '#shared/nakitplan/plan.ts';
import { scenarioParts } from '#shared/nakitplan/scenario.ts';
import type { ReportColumn, ReportDocument, TableSection, WarningSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { formatDate, formatDateTR } from '#shared/text/dates.ts';
import { infoNote, issueNotes } from '../../nakit/reports/common.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { seriesDto } from '../plan/compute.ts';
import { CASH_PLAN_PARAMS, loadCashPlan } from './params.ts';

/** As many columns of eleven-digit amounts as a page on its side holds. */
const WEEKS_PER_TABLE = 7;

/** Where paper words a row otherwise than the screen. */
const PRINTED_LABELS: Readonly<Record<string, string>> = {
  tahsilat: 'Toplam tahsilat',
  kumulatif: 'Kümülatif net',
};

function negativeText(
  { negativeStatus, firstNegativeWeek, firstNegativeUncertain }: PlanSeries,
  plan: CashPlan,
): string {
  // Must come before the test for null. A series whose status is unknown may have no week number
  // either, and would then be printed as having no negative week.
  if (negativeStatus === 'bilinmiyor')
    return 'Bilgi bekleniyor (açılış bakiyesi veya bazı tutarlar bilinmiyor)';
  if (firstNegativeWeek === null) return 'Eksi hafta yok';
  // The week found is the first known one. When amounts are missing, an earlier week may already
  // be negative, and the text says so.
  const doubt = firstNegativeUncertain ? ' — bilinmeyen kalemler nedeniyle daha erken olabilir' : '';
  return `${firstNegativeWeek}. hafta${weekDatesSuffix(plan.weeks[firstNegativeWeek - 1])}${doubt}`;
}

function seriesTables(series: PlanSeriesDto, plan: CashPlan): TableSection[] {
  // Weeks 1 to 7 divide and round up to 1, weeks 8 to 13 to 2, so thirteen weeks make tables of
  // seven and six. This relies on numbering from 1. Map.groupBy keeps groups in the order they
  // first appear, which leaves the tables in week order.
  const parts = Map.groupBy(series.weeks, ({ index }) => Math.ceil(index / WEEKS_PER_TABLE));
  return [...parts.values()].map((weeks) => {
    // Taken from the group itself, so a short last table is labelled by what it holds, such as
    // 8–13. The same range goes into the sheet name and tells the sheets of one series apart.
    const [first, last] = [weeks[0]?.index, weeks.at(-1)?.index];
    // Columns and rows meet through their keys: the cell of week 8 is stored under h8 and shown by
    // the column with key h8, so both templates must change together. pick is given the week's
    // place in the whole series, not in this table: week 8 is the first column of the second table
    // but passes 7.
    return {
      type: 'table',
      heading: `${seriesName(series)} · haftalık nakit planı · ${first}–${last}. haftalar`,
      sheetName: `${series.converted ? 'TL karşılığı' : `Plan ${series.currency}`} H${first}-H${last}`,
      source: `Analiz > Tahmin ve plan > 13 Haftalık Nakit Planı (${weekDates({ start: plan.startDate, end: plan.endDate })})`,
      landscape: true,
      columns: [
        { key: 'kalem', label: 'Kalem', weight: 2.2 },
        ...weeks.map(
          ({ index }): ReportColumn => ({
            key: `h${index}`,
            label: `${index}. hafta ${formatDate(plan.weeks[index - 1]?.start)}`,
            type: 'para',
            currency: series.currency,
            weight: 1.4,
          }),
        ),
      ],
      rows: matrixRows(series).map(({ key, label, pick, strong, indent }) => ({
        kalem: { value: PRINTED_LABELS[key] ?? label, bold: strong, indent: indent ? 1 : 0 },
        ...Object.fromEntries(
          weeks.map((week) => [
            `h${week.index}`,
            { ...figureCell(pick(week, week.index - 1), series.currency), bold: strong },
          ]),
        ),
      })),
    };
  });
}

function cashPlanDocument(plan: CashPlan, companyText: string): ReportDocument {
  // Summary and weekly tables both run over this list, so they show the same series in the same
  // order.
  const series = seriesOf(plan);
  // Prepared up front but placed in the document just when the plan has suggestions, so no empty
  // warning box is printed.
  const actions: WarningSection = {
    type: 'warning',
    tag: 'yorum',
    level: 'uyari',
    title: 'Eksi hafta ve aksiyon önerileri',
    messages: plan.actions,
  };
  // An empty scenario joins to empty text, which the fallback turns into the wording for real
  // records. In the closing note, tag is written after the spread so that it takes the place of
  // any tag infoNote sets.
  return {
    code: NAKIT_PLANI_REPORT_CODE,
    title: '13 haftalık nakit planı',
    orientation: 'yatay',
    scope: [
      { label: 'Şirket', value: companyText },
      { label: 'Plan aralığı', value: weekDates({ start: plan.startDate, end: plan.endDate }) },
      { label: 'Hesap tarihi', value: formatDateTR(plan.asOf) },
      {
        label: 'Olası tahsilatlar',
        value: plan.options.includeProbable ? 'Toplama dahil (tahmini)' : 'Toplama dahil değil',
      },
      { label: 'Senaryo', value: scenarioParts(plan.scenario).join('; ') || 'Yok (gerçek kayıtlar)' },
    ],
    sections: [
      {
        type: 'keyValue',
        heading: 'Plan özeti',
        items: series.map((one) => ({
          label: `İlk eksi hafta · ${seriesName(one)}`,
          value: negativeText(one, plan),
        })),
      },
      ...series.flatMap((one) => seriesTables(seriesDto(one), plan)),
      {
        type: 'table',
        heading: 'Hafta aralıkları',
        sheetName: 'Haftalar',
        columns: [
          { key: 'hafta', label: 'Hafta', type: 'tamsayi', weight: 0.6 },
          { key: 'baslangic', label: 'Başlangıç', type: 'tarih', weight: 1 },
          { key: 'bitis', label: 'Bitiş', type: 'tarih', weight: 1 },
        ],
        rows: plan.weeks.map(({ index, start, end }) => ({ hafta: index, baslangic: start, bitis: end })),
      },
      ...(plan.actions.length ? [actions] : []),
      ...issueNotes('Eksik veya tutarsız kayıtlar', plan.issues),
      { ...infoNote('Planın varsayımları', ...plan.notes), tag: 'yorum' },
    ],
    footnotes: [
      'Plan bugünden başlar; her hafta 7 gündür. İlk hafta Günlük Finans 7 gün kartıyla aynı vadeleri kapsar.',
      'Açılış bakiyesi bugünün tarihli serbest bakiyedir (toplam − bloke); bakiye girilmemişse veya eskiyse kapanışlar "Bilgi bekleniyor" kalır.',
      'Farklı para birimleri toplanmaz; TL karşılığı bugünün kuruyla ayrı tablodadır. Senaryo varsayımları gerçek kayıtları değiştirmez.',
    ],
  };
}

/**
 * Ties the report's listing to its builder. The code is the same constant that the finished
 * document carries, and the parameters declared here are the ones loadCashPlan reads back by key,
 * so a renamed key has to change in both places.
 */
export const cashPlanReport: ReportDefinition = {
  code: NAKIT_PLANI_REPORT_CODE,
  moduleId: 'analiz',
  title: '13 haftalık nakit planı',
  description:
    'Her para biriminin haftalık tahsilat, ödeme ve kapanış bakiyeleri; ilk eksi hafta ve öneriler.',
  permission: 'export',
  params: CASH_PLAN_PARAMS,
  build(params, ctx) {
    // Plan and company text come from one load, so the company named in the scope is the one the
    // figures were drawn for.
    const { plan, companyText } = loadCashPlan(params, ctx);
    return cashPlanDocument(plan, companyText);
  },
};
