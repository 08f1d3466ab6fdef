/*
 * Shows the ratios of a run group by group, with their values, bands, changes and step-by-step
 * comments, and adds the working capital and further ratios where the run has statements. The read
 * step turns the run into ratio infos, and the tables and the summary are built from that list.
 * The loader of these infos and the appendix table are exported, so other reports explain a ratio
 * with the same data and wording.
 */
import type { BandCode } from '#shared/analiz/bands.ts';
import type { AdvancedRatiosView } from '#shared/contracts/oran/analiz-gelismis.ts';
import type { RatioInfoDto } from '#shared/contracts/oran/oran-bilgi.ts';
import { ratioCountSentence } from '#shared/oran/count-sentence.ts';
import { RATIO_GROUP_LABELS } from '#shared/oran/definitions/definition.ts';
import { ORANLAR_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportCell, ReportSection, TableSection } from '#shared/rapor/document.ts';
import { notCalculableCell } from '#shared/rapor/figure-cell.ts';
import { BILGI_BEKLENIYOR, EMPTY_VALUE } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { readContext } from '../../rapor/screens/read-context.ts';
import { writtenCell } from '../../rapor/screens/screen-document.ts';
import { loadExtended } from '../advanced/debt-service.ts';
import { advancedRatiosView } from '../advanced/views.ts';
import { statementsOfRun } from '../ratios/extended-ratios.ts';
import { ratioInfosForRun, ratioInfoToDto } from '../ratios/ratio-infos.ts';
import {
  ANALIZ_REPORT_HEADINGS,
  definition,
  type LoadedRun,
  rightColumn,
  valueCell,
} from './run-document.ts';
import { infoBand, oranlarOzeti } from './summaries.ts';

/**
 * Each pair joins a field of a ratio's comment to its printed step name. The order here is the
 * order of the rows, and the length fixes how many rows one commented ratio takes, now six.
 */
const STEPS = [
  ['durum', 'Durum'],
  ['kanit', 'Kanıt'],
  ['neden', 'Neden'],
  ['etki', 'Etki'],
  ['aksiyon', 'Aksiyon'],
  ['hedef', 'Hedef'],
] as const;

/**
 * The company is taken from the run itself, so the infos can't be built for a company other than
 * the one the run belongs to.
 */
export const ratioInfosOf = (db: Db, { run }: LoadedRun): RatioInfoDto[] =>
  ratioInfosForRun(db, run).map((entry) => ratioInfoToDto(entry, { run, companyId: run.companyId }));

export const ratiosReport = (): ReportDefinition => ({
  gathers: ['banka'],
  ...definition({
    code: ORANLAR_REPORT_CODE,
    title: 'Oranlar ve Yorumlar raporu',
    description:
      '28 oran grup grup: değer, bant, önceki dönem, değişim, eşik kaynağı ve altı adımlı yorumlar; çalışma sermayesi ve ek oranlar.',
    // The && carries a falsy result of statementsOfRun on as advanced, and loadExtended isn't
    // called then. The sections must therefore test advanced before they use it.
    read: (ctx, loaded) => ({
      infos: ratioInfosOf(ctx.db, loaded),
      // A run of the predecessor kept nothing from which they could be made.
      advanced:
        statementsOfRun(ctx.db, loaded.run) &&
        advancedRatiosView(loadExtended(readContext(ctx), loaded.run.id)),
    }),
    sections: ({ infos, advanced }) => [
      ...ratioSections(infos),
      ...(advanced ? [workingCapitalTable(advanced.workingCapital), extendedTable(advanced.ratios)] : []),
    ],
    summary: ({ infos }, loaded) => oranlarOzeti(infos, loaded),
  }),
});

/**
 * The columns for the previous period and the difference appear only with a previousLabel, which
 * also serves as the heading of the first of them. The rows carry both cells either way, so the
 * choice lies in the column list alone.
 */
const workingCapitalTable = ({
  items,
  previousLabel,
}: AdvancedRatiosView['workingCapital']): TableSection => ({
  type: 'table',
  heading: 'Çalışma sermayesi ve nakit döngüsü',
  sheetName: 'Çalışma sermayesi',
  columns: [
    { key: 'label', label: 'Gösterge', weight: 3 },
    rightColumn('value', 'Cari', 1.4),
    ...(previousLabel
      ? [rightColumn('previous', previousLabel, 1.4), rightColumn('change', 'Fark', 1.4)]
      : []),
  ],
  rows: items.map(({ label, value, previous, change }) => ({
    label,
    value: valueCell(value),
    previous: valueCell(previous),
    change: valueCell(change),
  })),
});

/**
 * A ratio without a band label gets the empty mark in its band cell, so the column is filled for
 * each row.
 */
const extendedTable = (ratios: AdvancedRatiosView['ratios']): TableSection => ({
  type: 'table',
  heading: 'Ek oranlar',
  columns: [
    { key: 'name', label: 'Oran', weight: 3 },
    rightColumn('value', 'Değer', 1.4),
    { key: 'band', label: 'Bant', weight: 1.2 },
  ],
  rows: ratios.map(({ name, value, bandLabel }) => ({
    name,
    value: valueCell(value),
    band: bandLabel ?? EMPTY_VALUE,
  })),
  source: 'Ek oranlar sağlık puanını değiştirmez.',
});

/**
 * Puts the counts first, then the value tables of all groups, then their comment tables, so the
 * figures can be read without the long texts in between.
 */
function ratioSections(infos: readonly RatioInfoDto[]): ReportSection[] {
  // Counts by infoBand, the judged band, and not by the raw band of the current value, so the
  // numbers agree with the findings' view of a band. A ratio without a judged band is counted in
  // none. Given several bands it adds them up: 3 weak and 2 critical ratios make 5.
  const inBands = (...bands: BandCode[]) =>
    infos.filter((info) => bands.some((band) => band === infoBand(info))).length;
  // The groups follow the order of RATIO_GROUP_LABELS, and those without ratios are dropped. An
  // info whose group has no label there would be counted in the summary above but stand in no
  // table, so a new group needs its label.
  const groups = Object.entries(RATIO_GROUP_LABELS)
    .map(([code, label]) => ({ label, ratios: infos.filter(({ group }) => group === code) }))
    .filter(({ ratios }) => ratios.length);
  // A comment table is first built and then dropped if it has no rows, which happens when no ratio
  // of the group has a comment. Its value table stays.
  return [
    {
      type: 'keyValue',
      heading: ANALIZ_REPORT_HEADINGS.oranOzet,
      items: [
        {
          label: 'Hesaplanan oran',
          value: ratioCountSentence(infos.length, infos.filter(({ current }) => current).length),
        },
        { label: 'İyi bantta', value: inBands('IYI'), type: 'tamsayi' },
        { label: 'Zayıf veya kritik', value: inBands('ZAYIF', 'KRITIK'), type: 'tamsayi' },
        { label: 'Aşırı bantta (atıl kaynak işareti olabilir)', value: inBands('ASIRI'), type: 'tamsayi' },
      ],
    },
    ...groups.map(({ label, ratios }) => valueTable(label, ratios)),
    ...groups.map(({ label, ratios }) => commentTable(label, ratios)).filter(({ rows }) => rows.length),
  ];
}

/**
 * The order of the tests decides the cell: a current value comes first, then "not calculable" with
 * its reason, then "not applicable". What is left is a value still awaited, whose note falls back
 * to the general waiting text if no reason was stored.
 */
const ratioValueCell = ({
  current,
  missingReason,
  notCalculable,
  notApplicable,
}: RatioInfoDto): ReportCell => {
  // The second argument ignores the number it is offered and returns the text already formatted
  // for this ratio, so the report shows the same rounding and unit as the info.
  if (current) return writtenCell(current.value, () => current.valueText);
  if (notCalculable) return notCalculableCell(missingReason);
  // Nothing is awaited of a ratio whose base the business doesn't have.
  return notApplicable
    ? EMPTY_VALUE
    : { value: null, status: 'eksik', note: missingReason ?? `${BILGI_BEKLENIYOR}.` };
};

/**
 * In the band column "not applicable" goes before any band label. The change is taken from the
 * previous entry, so without a previous period both that value and the change show the empty mark.
 */
const valueTable = (group: string, ratios: readonly RatioInfoDto[]): TableSection => ({
  type: 'table',
  heading: `${group} oranları`,
  sheetName: group,
  landscape: true,
  columns: [
    { key: 'name', label: 'Oran', weight: 2.4 },
    rightColumn('value', 'Değer', 1.2),
    { key: 'band', label: 'Bant', weight: 1.2 },
    rightColumn('previous', 'Önceki dönem', 1.2),
    rightColumn('change', 'Değişim', 1.1),
    { key: 'threshold', label: 'Eşik kaynağı', weight: 2.4 },
  ],
  rows: ratios.map((info) => ({
    name: info.name,
    value: ratioValueCell(info),
    band: info.notApplicable ? 'Uygulanmaz' : (info.current?.bandLabel ?? EMPTY_VALUE),
    previous: info.previous?.valueText ?? EMPTY_VALUE,
    change: info.previous?.changeText ?? EMPTY_VALUE,
    threshold: info.thresholdBadge,
  })),
  source: 'Formüller ve bant cetvelleri Oranlar ve Yorumlar ekranındaki kartlarla aynıdır.',
});

/**
 * A ratio with a comment gives six rows, one for each entry of STEPS, and its name stands only in
 * the first, where the index is 0; the other five leave that cell blank. A ratio without a comment
 * gives no row, and this is how a table can end up empty and be dropped by ratioSections.
 */
const commentTable = (group: string, ratios: readonly RatioInfoDto[]): TableSection => ({
  type: 'table',
  tag: 'yorum',
  heading: `${ANALIZ_REPORT_HEADINGS.yorumlar} — ${group}`,
  sheetName: `Yorumlar ${group}`,
  columns: [
    { key: 'name', label: 'Oran', weight: 1.6 },
    { key: 'step', label: 'Adım', weight: 0.8 },
    { key: 'text', label: 'Açıklama', weight: 6 },
  ],
  rows: ratios.flatMap(({ name, comment }) =>
    comment ? STEPS.map(([key, step], index) => ({ name: index ? '' : name, step, text: comment[key] })) : [],
  ),
  source:
    'Altı adımlı yorumlar şablon ve kural tabanlıdır (yapay zekâ kullanılmaz); her sayı oran kaydındaki kanıta iner.',
});

/**
 * Prints whatever list it is given, so choosing the ratios is up to the caller. Without an ideal
 * band the cell says that the ratio has none, but still names the source of the threshold. The
 * advice texts are joined into one cell, and an empty result turns into the empty mark.
 */
export const infoAppendix = (infos: readonly RatioInfoDto[]): TableSection => ({
  type: 'table',
  tag: 'yorum',
  heading: ANALIZ_REPORT_HEADINGS.oranEkleri,
  sheetName: 'Oran bilgi ekleri',
  landscape: true,
  columns: [
    { key: 'name', label: 'Oran', weight: 1.4 },
    { key: 'what', label: 'Nedir', weight: 3 },
    { key: 'ideal', label: 'Olması gereken', weight: 2.2 },
    { key: 'toDo', label: 'Ne yapmalı', weight: 4 },
  ],
  rows: infos.map(({ name, shortDescription, formulaText, idealBand, thresholdBadge, whatToDo }) => ({
    name,
    what: `${shortDescription} Formül: ${formulaText}.`,
    ideal: `${idealBand ? `İyi bant ${idealBand.rangeText} (${idealBand.meaning})` : 'Bantsız gösterge'} — ${thresholdBadge}.`,
    toDo: whatToDo.map(({ text }) => text).join(' ') || EMPTY_VALUE,
  })),
  source:
    'Oran bilgi modeli (Oran bilgisi penceresiyle aynı kaynak): eşikler genel pakettir; sektör eşiği yoksa "Genel eşik — sektör verisi bulunmuyor" yazılır. "Ne yapmalı" maddeleri yorum, 30/60/90 plan ve sağlık skoru hamlesinden gelir.',
});
