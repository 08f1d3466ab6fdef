/*
 * Builds the row of key figures shown at a glance. Each definition in a fixed table picks its
 * value from the input, and buildGlance then adds trend and tone by comparing it with the previous
 * one. A definition can return null, which drops the item, or a missing figure, which keeps the
 * item visible together with the reason for the gap. The from… helpers hold that choice for
 * scores, statements, ratios and optional sections.
 */
import { type Figure, type FigureUnit, figure, missing } from '../../money/figure.ts';
import { figureUnitOf } from '../../oran/definitions/definition.ts';
import { formatDate } from '../../text/dates.ts';
import type { SummaryScreenKey } from '../screens.ts';
import {
  type CompanySummaryInput,
  dataOf,
  ratioOf,
  type SectionData,
  type StatementValue,
  type SummaryRatio,
  type SummarySection,
} from './input.ts';

export const GLANCE_TRENDS = ['artis', 'azalis', 'yatay'] as const;
export const GLANCE_TONES = ['olumlu', 'olumsuz'] as const;

/**
 * The finished item, in which absent parts are null. GlanceValue leaves the same parts optional,
 * and buildGlance fills them in.
 */
export interface GlanceItem {
  code: string;
  label: string;
  screen: SummaryScreenKey;
  figure: Figure;
  previous: Figure | null;
  trend: (typeof GLANCE_TRENDS)[number] | null;
  /**
   * Null when there is no trend, no change, or a ratio in the ASIRI band.
   */
  tone: (typeof GLANCE_TONES)[number] | null;
  note: string | null;
}

interface GlanceValue {
  figure: Figure;
  previous?: Figure | null;
  note?: string | null;
  /**
   * Passed along only for the tone, which needs the ratio's direction and band; it is not part of
   * the finished item.
   */
  ratio?: SummaryRatio;
}

interface GlanceDefinition extends Pick<GlanceItem, 'code' | 'label' | 'screen'> {
  /** None leaves the item out. */
  value(input: CompanySummaryInput, label: string): GlanceValue | null;
}

/** The ratios behind the items that show one. */
export const GLANCE_ORAN_KODU: Readonly<Partial<Record<string, string>>> = {
  CARI_ORAN: 'CARI_ORAN',
  NET_BORC_FAVOK: 'NET_FIN_BORC_FAVOK',
  DSCR: 'DSCR',
};

/**
 * A run without the score still shows the item, with a missing figure that carries the given text.
 */
function fromScore(score: CompanySummaryInput['confidence'], label: string, absent: string): GlanceValue {
  if (!score) return { figure: missing(absent, [], [label], 'puan') };
  // Compared with null and not by truthiness, so an earlier score of 0 remains a real value to
  // compare with.
  return {
    figure: score.figure,
    previous: score.previous === null ? null : figure(score.previous, [], { unit: 'puan' }),
  };
}

const fromStatement = ({ current, previous }: StatementValue): GlanceValue => ({ figure: current, previous });

/**
 * Shows a ratio by its code. One that the run does not contain becomes a missing figure instead of
 * vanishing from the row.
 */
function fromRatio(input: CompanySummaryInput, code: string, label: string): GlanceValue {
  const ratio = ratioOf(input, code);
  if (!ratio) return { figure: missing(`${label} bu çalıştırmada bulunamadı.`, [], [label], 'kat') };
  // The figure's own unit wins over the one derived from the ratio's definition. The previous
  // value gets the same unit, so both are shown alike.
  const unit = ratio.figure.unit ?? figureUnitOf(ratio.unit);
  // The previous value is a bare Decimal and has to be wrapped as a figure. Null passes through
  // the && unchanged, and previousEstimated decides between the statuses 'tahmini' and 'kesin'.
  return {
    ratio,
    figure: { ...ratio.figure, unit },
    previous:
      ratio.previous &&
      figure(ratio.previous, [], { unit, status: ratio.previousEstimated ? 'tahmini' : 'kesin' }),
  };
}

function fromSection<Data>(
  section: SummarySection<Data> | undefined,
  label: string,
  unit: FigureUnit,
  pick: (data: Data) => GlanceValue,
): GlanceValue | null {
  // A section that was left out drops the item, while one that is waiting, locked or failed keeps
  // it and shows its reason.
  if (!section) return null;
  return section.state === 'var'
    ? pick(section.data)
    : { figure: missing(section.reason, [], [label], unit) };
}

function limitUsage({ usage }: SectionData['limits'], label: string): GlanceValue {
  // Only the rows without a bank are totals of a currency; the banks' own rows are not added up
  // here.
  const totals = usage.filter(({ bankName }) => !bankName);
  // TRY is preferred, otherwise the first total listed. With totals for USD and EUR alone, USD is
  // shown and the note names EUR as found on the limit screen.
  const chosen = totals.find(({ currency }) => currency === 'TRY') ?? totals[0];
  if (!chosen)
    return {
      figure: missing('Limit kaydı olmadığı için kullanım oranı hesaplanmadı.', [], [label], 'yuzde'),
    };
  const others = totals.filter((total) => total !== chosen).map(({ currency }) => currency);
  return {
    figure: chosen.usage,
    note: `${chosen.currency} limitleri${others.length ? `; ${others.join(', ')} limitleri Limit ve Findeks ekranındadır` : ''}.`,
  };
}

const SUMMARY_GLANCE: readonly GlanceDefinition[] = [
  {
    code: 'SAGLIK',
    label: 'Finansal sağlık puanı',
    screen: 'saglik',
    // The note is written after the spread so that it is kept, and || turns an empty coverage note
    // into null.
    value: ({ health }, label) => ({
      ...fromScore(health, label, 'Sağlık puanı kaydı bulunamadı.'),
      note: health?.coverageNote || null,
    }),
  },
  {
    code: 'GUVEN',
    label: 'Veri güven skoru',
    screen: 'saglik',
    value: ({ confidence }, label) => fromScore(confidence, label, 'Veri güven skoru kaydı bulunamadı.'),
  },
  {
    code: 'NET_SATIS',
    label: 'Net satışlar',
    screen: 'tablolar',
    value: ({ statements }) => fromStatement(statements.netSales),
  },
  {
    code: 'NET_KAR',
    label: 'Dönem net kârı',
    screen: 'tablolar',
    value: ({ statements }) => fromStatement(statements.netProfit),
  },
  {
    code: 'OZKAYNAK',
    label: 'Özkaynaklar',
    screen: 'tablolar',
    value: ({ statements }) => fromStatement(statements.equity),
  },
  {
    code: 'NIS',
    label: 'Net işletme sermayesi',
    screen: 'oranlar',
    value: ({ statements }) => fromStatement(statements.workingCapital),
  },
  {
    code: 'CARI_ORAN',
    label: 'Cari oran',
    screen: 'oranlar',
    value: (input, label) => fromRatio(input, 'CARI_ORAN', label),
  },
  {
    code: 'NET_BORC_FAVOK',
    label: 'Net borç / FAVÖK',
    screen: 'oranlar-ek',
    // The note explaining the formula is added to whatever fromRatio returns, so it also stands
    // beside a missing figure.
    value: (input, label) => ({
      ...fromRatio(input, 'NET_FIN_BORC_FAVOK', label),
      note: 'Net finansal borç (mali borçlar − hazır değerler − menkul kıymetler) / FAVÖK.',
    }),
  },
  {
    code: 'DSCR',
    label: 'Borç servisi karşılama',
    screen: 'degerlendirme',
    value: (input, label) => fromRatio(input, 'DSCR', label),
  },
  {
    code: 'NAKIT_30',
    label: '30 gün sonu nakit tahmini',
    screen: 'gunluk-finans',
    value: ({ cash }, label) =>
      fromSection(cash, label, 'para', ({ forecast30, horizonEnd }) => ({
        figure: forecast30,
        note: `TL karşılığı; ${formatDate(horizonEnd)} tarihindeki tahmini bakiye.`,
      })),
  },
  {
    code: 'LIMIT_KULLANIM',
    label: 'Limit kullanımı',
    screen: 'limit',
    value: ({ limits }, label) => fromSection(limits, label, 'yuzde', (data) => limitUsage(data, label)),
  },
  {
    code: 'KALAN_KATKI',
    label: 'Kalan yatırıma katkı',
    screen: 'tesvik-belge',
    // Does not go through fromSection: an absent section and a company without a contribution both
    // leave the item out, so no reason is shown for it.
    value: ({ incentives }) => {
      const contribution = dataOf(incentives)?.contribution;
      return contribution
        ? {
            figure: contribution,
            note: 'Teşvik belgelerinin indirimli vergiyle henüz kullanılmayan katkısı.',
          }
        : null;
    },
  },
  {
    code: 'ACIK_UYARI',
    label: 'Açık uyarı',
    screen: 'bildirim',
    value: ({ alerts }, label) =>
      fromSection(alerts, label, 'adet', ({ total, critical, warning }) => ({
        figure: total,
        note: `${critical} kritik, ${warning} uyarı düzeyinde.`,
      })),
  },
];

function trendOf({ value }: Figure, previous: Figure | null): GlanceItem['trend'] {
  // Without both values there is no trend. Zero is a Decimal object and counts as a value.
  if (!value || !previous?.value) return null;
  if (value.eq(previous.value)) return 'yatay';
  return value.gt(previous.value) ? 'artis' : 'azalis';
}

/** More is better, but not of debt; a ratio that has too much already gains nothing either way. */
function toneOf(trend: GlanceItem['trend'], ratio: SummaryRatio | undefined): GlanceItem['tone'] {
  // An unchanged value has no tone, nor does a ratio in the ASIRI band, whichever way it moved.
  if (!trend || trend === 'yatay' || ratio?.band === 'ASIRI') return null;
  // The two tests agree in the bad cases: a rise where lower is better (true, true) and a fall
  // where it is not (false, false). Items without a ratio have no direction and count as better
  // when higher.
  return (trend === 'artis') === (ratio?.direction === 'dusuk_iyi') ? 'olumsuz' : 'olumlu';
}

export const buildGlance = (input: CompanySummaryInput): GlanceItem[] =>
  SUMMARY_GLANCE.flatMap(({ code, label, screen, value }) => {
    // The label is handed in so that a missing figure can name what is absent.
    const found = value(input, label);
    if (!found) return [];
    const { previous = null, note = null, ratio } = found;
    const trend = trendOf(found.figure, previous);
    return { code, label, screen, figure: found.figure, previous, note, trend, tone: toneOf(trend, ratio) };
  });
