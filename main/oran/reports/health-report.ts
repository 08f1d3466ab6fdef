/*
 * Lays out the health score of a run, the confidence score of its data and the Beneish view as one
 * report. The read step fetches the scores, the Beneish view and the ratio infos once; sections
 * and summary then share them. The scores decide which ratios appear in the closing appendix,
 * while the infos supply the explanations. Cells without a number keep apart values that still
 * await data and values that can't be calculated.
 */
import type { ScoreView } from '#shared/contracts/analiz/analiz-gorunum.ts';
import { awaitsData, gainText, type HealthComponent, pointsText } from '#shared/oran/health/score-texts.ts';
import { SAGLIK_SKORU_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportCell, ReportSection } from '#shared/rapor/document.ts';
import { notCalculableCell } from '#shared/rapor/figure-cell.ts';
import { EMPTY_VALUE, formatInteger } from '#shared/text/display.ts';
import { beneishView } from '../beneish/view.ts';
import { bandLabelOf } from '../views/ratio-cards.ts';
import { scoreView } from '../views/scores.ts';
import { beneishSections } from './beneish-sections.ts';
import { infoAppendix, ratioInfosOf } from './ratios-report.ts';
import { bulletTable, definition, plainNumberCell, rightColumn } from './run-document.ts';
import { saglikSkoruOzeti } from './summaries.ts';

export const healthReport = () =>
  definition({
    code: SAGLIK_SKORU_REPORT_CODE,
    title: 'Sağlık ve Güven Skoru raporu',
    description:
      'Sağlık puanının bileşenleri ve en etkili hamleler, veri güven skorunun kırılımı ve Beneish M-skoru.',
    read: ({ db }, loaded) => ({
      scores: scoreView(db, loaded.run),
      beneish: beneishView(db, loaded.run),
      infos: ratioInfosOf(db, loaded),
    }),
    // The appendix explains just the ratios that at least one health component lists. Since the
    // infos are filtered, it keeps their order and not that of the components, and a ratio used by
    // two components appears once for its info.
    sections: ({ scores, beneish, infos }) => [
      ...healthSections(scores),
      ...confidenceSections(scores),
      ...beneishSections(beneish),
      infoAppendix(
        infos.filter(({ code }) =>
          scores.health.components.some(({ ratios }) => ratios.some((ratio) => ratio.code === code)),
        ),
      ),
    ],
    summary: ({ scores, infos }, loaded) => saglikSkoruOzeti(scores, infos, loaded),
  });

/**
 * A cell without a value that is marked as missing, in contrast to notCalculableCell, which stands
 * for a value that no further data is awaited for.
 */
const AWAITED = { value: null, status: 'eksik' } as const;

/**
 * One ratio that awaits data is enough to mark the whole cell as awaited; otherwise it reads as
 * not calculable. Component rows pass all their ratios, ratio rows pass a list of one.
 */
const absent = (ratios: HealthComponent['ratios']): ReportCell =>
  ratios.some(awaitsData) ? AWAITED : notCalculableCell();

/**
 * Each component gives a bold row with its weight and points, followed by its ratios, indented.
 * The score is compared with null, so a component with 0 points shows 0 and not a missing cell. A
 * ratio without a value shows the empty mark if it has a band, and otherwise the cell that absent
 * picks.
 */
const healthSections = ({ health, confidence }: ScoreView): ReportSection[] => [
  {
    type: 'keyValue',
    heading: 'Skorlar',
    items: [
      { label: 'Finansal sağlık puanı (100 üzerinden)', value: plainNumberCell(health.figure, 0) },
      { label: 'Veri güven skoru (100 üzerinden)', value: plainNumberCell(confidence.figure, 0) },
      { label: 'Puanın kapsamı', value: health.coverageNote || EMPTY_VALUE },
    ],
  },
  {
    type: 'table',
    heading: 'Sağlık puanının bileşenleri',
    sheetName: 'Bileşenler',
    columns: [
      { key: 'name', label: 'Bileşen ve oranları', weight: 3 },
      rightColumn('weight', 'Ağırlık', 0.8),
      rightColumn('value', 'Değer', 1.4),
      { key: 'band', label: 'Bant', weight: 1.3 },
      rightColumn('points', 'Puan', 1.1),
    ],
    rows: health.components.flatMap(({ label, score, effectiveWeight, ratios }) => [
      {
        name: { value: label, bold: true },
        weight: `%${formatInteger(effectiveWeight)}`,
        value: '',
        band: '',
        points: score === null ? absent(ratios) : { value: formatInteger(score), bold: true },
      },
      ...ratios.map((ratio) => ({
        name: { value: ratio.name, indent: 1 },
        weight: '',
        value: ratio.value ?? (ratio.band ? EMPTY_VALUE : absent([ratio])),
        band: ratio.band ? bandLabelOf(ratio.band) : EMPTY_VALUE,
        points: pointsText(ratio),
      })),
    ]),
  },
  bulletTable(
    'En etkili üç hamle',
    'Hamleler',
    health.topMoves.map(
      ({ ratioName, move, estimatedGain }) => `${ratioName}: ${move} (tahmini ${gainText(estimatedGain)}).`,
    ),
    'Tek başına puanı yükseltecek bir oran yok.',
  ),
];

/**
 * The breakdown goes into the table as it is, so its entries must keep the fields label and delta,
 * which the column keys name. Renaming one of them in the view means renaming the column here.
 */
const confidenceSections = ({ confidence: { breakdown, boosts } }: ScoreView): ReportSection[] => [
  {
    type: 'table',
    heading: 'Veri güven skorunun kırılımı',
    sheetName: 'Güven skoru',
    columns: [
      { key: 'label', label: 'Etken', weight: 5 },
      { key: 'delta', label: 'Puan', type: 'tamsayi', weight: 1 },
    ],
    rows: breakdown,
  },
  bulletTable(
    'Veri güven skorunu artırmak için',
    'Güven önerileri',
    boosts.map(({ action, gain, unlocks }) => `${action} (${gainText(gain)}). ${unlocks}.`),
    'Skoru artıracak eksik belge yok.',
  ),
];
