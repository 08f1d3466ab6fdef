// The tables of a result, told once for the screen and the document.
import { formatNumber } from '../../../text/display.ts';
import type { FigureDto } from '../../../wire/figure-dto.ts';
import type {
  ResultOfKind,
  ScenarioComparison,
  SensitivityResult,
  YatirimResult,
} from '../analysis/results.ts';
import { percentText, pointsText } from '../figures.ts';
import {
  DCF_COLUMN_LABELS,
  dcfColumnsOf,
  FLOW_ITEM_LABELS,
  FLOW_ITEMS,
  PEER_MULTIPLE_LABELS,
  PEER_MULTIPLES,
  PERIOD_UNIT_LABELS,
  SCENARIO_FIGURE_LABELS,
} from '../kinds.ts';

/**
 * `key` names the field of a row that the column shows, so it must match the result's field name
 * exactly.
 */
export interface ResultColumn {
  key: string;
  label: string;
  type: 'metin' | 'tamsayi' | 'tarih' | 'para' | 'yuzde' | 'sayi';
  decimals?: number;
}

/** Numbers are decimal texts, amounts in the currency's main unit. */
export type ResultCell = string | number | null | FigureDto;

/**
 * Rows may carry fields that no column names. The builders below mostly hand over the result's
 * rows as they are and let the columns choose.
 */
export interface ResultTable {
  key: string;
  title: string;
  columns: readonly ResultColumn[];
  rows: readonly Readonly<Record<string, ResultCell>>[];
}

/**
 * Makes a column builder for one type. `usual` fills in when the caller gives no decimals:
 * `number('a', 'b')` gets 2 and `number('a', 'b', 6)` gets 6, while a builder made without `usual`
 * leaves them undefined.
 */
const of =
  (type: ResultColumn['type'], usual?: number) =>
  (key: string, label: string, decimals = usual): ResultColumn => ({ key, label, type, decimals });
/**
 * Matched by position, so the names and the calls must stay in the same order.
 */
const [text, whole, money, percent, number] = [
  of('metin'),
  of('tamsayi'),
  of('para'),
  of('yuzde', 2),
  of('sayi', 2),
];
/**
 * Six places, because a discount factor rounded to the usual two would look the same across
 * neighbouring periods: 0.9524 and 0.9479 both read as 0.95.
 */
const FACTOR = number('discountFactor', 'İskonto çarpanı', 6);
const PRESENT_VALUE = money('presentValue', 'Bugünkü değer');

/**
 * The item columns appear only in `kalem` mode, since typed net flows have no breakdown. The real
 * column depends on `real`, which is null when no inflation rate was entered.
 */
export const flowTable = ({ mode, periodUnit, real, rows }: ResultOfKind<'fizibilite'>): ResultTable => ({
  key: 'akis',
  title: 'Nakit akışı',
  columns: [
    whole('period', PERIOD_UNIT_LABELS[periodUnit]),
    ...(mode === 'kalem' ? FLOW_ITEMS.map((item) => money(item, FLOW_ITEM_LABELS[item])) : []),
    money('net', 'Net akış'),
    ...(real ? [money('real', 'Reel akış')] : []),
    FACTOR,
    PRESENT_VALUE,
    money('cumulative', 'Kümülatif'),
    money('discountedCumulative', 'İskontolu kümülatif'),
  ],
  rows,
});

export function scenarioTable({ scenarios }: ScenarioComparison): ResultTable {
  const columns = { npv: money, irr: percent, mirr: percent, payback: number, discountedPayback: number };
  // Object.entries turns the keys into plain strings, so the lookup is typed as one that may miss.
  // A figure that isn't listed here falls back to a two-place number, which would show a rate as a
  // bare fraction; new rates and amounts have to be added.
  const kinds: Partial<Record<string, typeof money>> = {
    ...columns,
    profitabilityIndex: number,
    roi: percent,
  };
  // Columns follow the order of SCENARIO_FIGURE_LABELS. The flows are taken out of each scenario
  // because a list of flows isn't a cell value.
  return {
    key: 'senaryo',
    title: 'Senaryolar',
    columns: [
      text('label', 'Senaryo'),
      ...Object.entries(SCENARIO_FIGURE_LABELS).map(([key, label]) => (kinds[key] ?? number)(key, label)),
    ],
    rows: scenarios.map(({ flows: _, ...scenario }) => scenario),
  };
}

/**
 * The tested change becomes part of the headings: 0.1 gives "%10,00 azalırsa" and "%10,00
 * artarsa".
 */
export const tornadoTable = ({ rows, change }: NonNullable<SensitivityResult['tornado']>): ResultTable => ({
  key: 'tornado',
  title: 'Değişkenlerin NBD’ye etkisi',
  columns: [
    text('label', 'Değişken'),
    money('npvLow', `${percentText(change)} azalırsa`),
    money('npvHigh', `${percentText(change)} artarsa`),
    money('swing', 'Fark'),
  ],
  rows,
});

/**
 * Multiplier and change tell the same threshold twice: a multiplier of 1.25 is a change of 0.25,
 * shown as 25 percent. Where no threshold was found, the message says so.
 */
export const breakEvenTable = ({ items }: NonNullable<SensitivityResult['breakEven']>): ResultTable => ({
  key: 'esik',
  title: 'Eşikler',
  columns: [
    text('label', 'Değişken'),
    number('multiplier', 'Çarpan', 4),
    percent('change', 'Değişim'),
    text('message', 'Açıklama'),
  ],
  rows: items,
});

/** Values over two assumptions. */
export interface ResultMatrix {
  caption: string;
  corner: string;
  rowLabels: string[];
  columnLabels: string[];
  /**
   * Read as `cells[row][column]`, in the order of the two label lists.
   */
  cells: (string | null)[][];
  /** Where the entered assumptions stand. */
  baseCell: { row: number; column: number } | null;
}

/**
 * `y` runs down and `x` across. The cells are passed on untouched, so they must already be
 * arranged by y first.
 */
export function npvMatrix({ x, y, cells }: NonNullable<SensitivityResult['matrix']>): ResultMatrix {
  // Steps of kind `puan` are shifts in percentage points, others are relative changes: 0.02 reads
  // "+2 puan" in the first case and "%2" in the second.
  const labels = ({ kind, steps }: typeof x) =>
    steps.map((step) => (kind === 'puan' ? pointsText(step) : percentText(step, 0)));
  // The entered assumptions sit where both steps are zero. The match is on the exact text '0', and
  // an axis without it gives -1, which leaves the matrix with no base cell.
  const [row, column] = [y.steps.indexOf('0'), x.steps.indexOf('0')];
  return {
    caption: 'Hassasiyet matrisi (NBD)',
    corner: `${y.label} ↓ / ${x.label} →`,
    rowLabels: labels(y),
    columnLabels: labels(x),
    cells,
    baseCell: row < 0 || column < 0 ? null : { row, column },
  };
}

/**
 * The base cell is taken as the middle one, so both axes need an odd number of values with the
 * entered assumption at the centre: five rates give index 2, but four would give 1.5, which is no
 * cell.
 */
export function equityMatrix({
  rowRates,
  columns,
  columnKind,
  cells,
}: NonNullable<ResultOfKind<'dcf'>['matrix']>): ResultMatrix {
  const growth = columnKind === 'buyume';
  return {
    caption: 'Hassasiyet matrisi (özkaynak değeri)',
    corner: `İskonto oranı ↓ / ${growth ? 'Terminal büyüme' : 'Çıkış çarpanı'} →`,
    rowLabels: rowRates.map((rate) => percentText(rate)),
    columnLabels: columns.map((value) => (growth ? percentText(value) : formatNumber(value))),
    cells,
    baseCell: { row: (rowRates.length - 1) / 2, column: (columns.length - 1) / 2 },
  };
}

/**
 * Implied values are joined to their statistics by index, so both lists must keep the same order
 * of multiples. On a shared field name the implied row wins.
 */
function multiplesTables({ peers, statistics, implied, summary }: ResultOfKind<'carpan'>): ResultTable[] {
  return [
    {
      key: 'aralik',
      title: 'Değer aralığı',
      columns: [
        text('label', 'Yöntem'),
        money('low', 'Düşük'),
        money('mid', 'Orta'),
        money('high', 'Yüksek'),
      ],
      rows: summary,
    },
    {
      key: 'ima',
      title: 'İma edilen özkaynak değerleri',
      columns: [
        text('label', 'Çarpan'),
        number('median', 'Medyan'),
        number('mean', 'Ortalama'),
        money('base', 'Hedefin tutarı'),
        money('byMedian', 'Medyanla'),
        money('byMean', 'Ortalamayla'),
        money('perShareMedian', 'Pay başına'),
      ],
      rows: implied.map((row, index) => ({ ...statistics[index], ...row })),
    },
    {
      key: 'emsal',
      title: 'Emsaller',
      columns: [
        text('name', 'Emsal'),
        text('source', 'Kaynak'),
        of('tarih')('date', 'Tarih'),
        ...PEER_MULTIPLES.map((key) => number(key, PEER_MULTIPLE_LABELS[key])),
      ],
      rows: peers,
    },
  ];
}

function tablesOf(result: YatirimResult): ResultTable[] {
  switch (result.kind) {
    case 'fizibilite':
      return [flowTable(result)];
    case 'dcf': {
      // The approach decides which amounts are shown, so the columns come from dcfColumnsOf
      // instead of a fixed list.
      const amounts = dcfColumnsOf(result.approach).map((key) => money(key, DCF_COLUMN_LABELS[key]));
      return [
        {
          key: 'yillar',
          title: 'Yıllara göre akışlar',
          columns: [whole('year', 'Yıl'), ...amounts],
          rows: result.rows,
        },
      ];
    }
    // Components and structure are joined by position, as in the multiples tables; sorting just
    // one of them would put weights beside the wrong source.
    case 'wacc':
      return [
        {
          key: 'bilesen',
          title: 'WACC bileşenleri',
          columns: [
            text('label', 'Kaynak'),
            percent('weight', 'Ağırlık'),
            percent('cost', 'Maliyet'),
            percent('contribution', 'Katkı'),
          ],
          rows: result.components.map((part, index) => ({ ...result.structure[index], ...part })),
        },
      ];
    case 'carpan':
      return multiplesTables(result);
    case 'temettu': {
      // Amounts for one share need four places. That is also why the two-stage table builds its
      // own present value column instead of using PRESENT_VALUE.
      const dividend = number('dividend', 'Temettü', 4);
      return [
        {
          key: 'gecmis',
          title: 'Temettü geçmişi',
          columns: [text('year', 'Yıl'), dividend],
          rows: result.history,
        },
        {
          key: 'iki-asama',
          title: 'Yüksek büyüme dönemi',
          columns: [whole('year', 'Yıl'), dividend, FACTOR, number('presentValue', 'Bugünkü değer', 4)],
          rows: result.twoStageRows,
        },
      ];
    }
    // The shift is replaced after the spread, so the row keeps its other numbers and only this
    // cell becomes text, such as "+1 puan" for 0.01.
    case 'tahvil':
      return [
        {
          key: 'kupon',
          title: 'Kalan akışlar',
          columns: [
            whole('period', 'Dönem'),
            number('years', 'Süre (yıl)', 4),
            money('coupon', 'Kupon'),
            money('principal', 'Anapara'),
            money('cashFlow', 'Akış'),
            FACTOR,
            PRESENT_VALUE,
          ],
          rows: result.rows,
        },
        {
          key: 'faiz',
          title: 'Faiz duyarlılığı',
          columns: [
            text('shift', 'Getiri değişimi'),
            percent('yield', 'Getiri'),
            money('price', 'Temiz fiyat'),
            percent('change', 'Kirli fiyattaki değişim'),
            percent('estimate', 'Durasyon ve konveksiteyle'),
          ],
          rows: result.sensitivity.map((row) => ({ ...row, shift: pointsText(row.shift) })),
        },
      ];
  }
}

/**
 * Tables without rows are left out, so a dividend result with a history but no two-stage rows
 * gives a single table, and a failed feasibility result gives none.
 */
export const resultTables = (result: YatirimResult): ResultTable[] =>
  tablesOf(result).filter(({ rows }) => rows.length);
