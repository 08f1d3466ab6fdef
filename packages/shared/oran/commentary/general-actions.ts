/*
 * Turns a ratio's definition and bands into general advice that needs no company figures. Control
 * splits on whether there is a good band: without one the ratio gets the profitability rule or a
 * hint to follow its trend, with one it gets advice by direction, then notes for particular codes.
 * Lists for banded and profitability ratios end with a request to choose a run, which asksForRun
 * lets a caller filter out.
 */
import type { RatioBand } from '../../analiz/bands.ts';
import { formatNumberTR } from '../../text/numbers.ts';
import type { RatioDefinition } from '../definitions/definition.ts';
import {
  CASH_RATIO_EXCESS_NOTE,
  DPO_FAST_PAYMENT_DAYS,
  FAST_PAYMENT_NOTE,
  lowerExcessGuidance,
  NEGATIVE_CASH_CYCLE_NOTE,
  NOT_APPLICABLE_RULE_TEXT,
  profitabilityTierRuleText,
} from './notes.ts';

/** A band with its range in the ratio's unit. */
export interface RatioInfoBand extends RatioBand {
  rangeText: string;
}

export interface RatioAction {
  text: string;
  source: 'genel' | 'yorum' | 'plan';
  /** In days. */
  horizon?: number;
}

/**
 * asksForRun recognises this step by its whole text, so it must enter a list unaltered; the same
 * holds for the next constant.
 */
const RUN_NEEDED =
  'Şirkete özel değer ve eylemler için Oranlar ve Yorumlar ekranında bir analiz çalıştırması seçilmelidir.';

const RUN_NEEDED_FOR_TIER =
  'Şirkete özel değer ve kademe için Oranlar ve Yorumlar ekranında bir analiz çalıştırması seçilmelidir.';

/** The step makes no sense to someone who has chosen a run. */
export const asksForRun = ({ text }: RatioAction): boolean =>
  text === RUN_NEEDED || text === RUN_NEEDED_FOR_TIER;

/** What to do about a ratio in any company. */
export const generalActions = (
  def: RatioDefinition,
  ideal: RatioInfoBand | undefined,
  bands: readonly RatioInfoBand[],
): RatioAction[] => actionTexts(def, ideal, bands).map((text) => ({ text, source: 'genel' }));

function actionTexts(
  def: RatioDefinition,
  ideal: RatioInfoBand | undefined,
  bands: readonly RatioInfoBand[],
): string[] {
  // A missing good band is enough to leave the banded path, since the direction texts quote its
  // range.
  if (!bands.length || !ideal) return unbandedTexts(def);
  const rule = NOT_APPLICABLE_RULE_TEXT[def.code];
  // Order matters to readers of the list: direction first, notes for single codes next, the
  // request for a run last.
  return [
    ...directionTexts(def, ideal, bands),
    ...(def.code === 'DPO'
      ? [
          `Ödeme süresi ${formatNumberTR(DPO_FAST_PAYMENT_DAYS.value, 0)} günün altındaysa: ${FAST_PAYMENT_NOTE.replace(/^Bilgi: /, '')}`,
        ]
      : []),
    ...(def.code === 'NAKIT_DONUSUM' ? [NEGATIVE_CASH_CYCLE_NOTE] : []),
    ...(rule ? [rule] : []),
    RUN_NEEDED,
  ];
}

const unbandedTexts = ({ group }: RatioDefinition): string[] =>
  group === 'KARLILIK'
    ? [profitabilityTierRuleText(), RUN_NEEDED_FOR_TIER]
    : [
        'Bu gösterge bantsızdır; sektör kıyası bağlanana kadar önceki dönemle karşılaştırılarak izlenmelidir.',
      ];

function directionTexts(
  def: RatioDefinition,
  ideal: RatioInfoBand,
  bands: readonly RatioInfoBand[],
): string[] {
  // With positive terms, a larger numerator or a smaller denominator raises the ratio; the next
  // branch advises the reverse.
  if (def.direction === 'yuksek_iyi')
    return [
      `Değer iyi bandın (${ideal.rangeText}) altındaysa formüldeki pay kalemini artıran veya payda kalemini azaltan adımlar planlanmalıdır.`,
    ];
  if (def.direction === 'dusuk_iyi')
    return [
      `Değer iyi bandın (${ideal.rangeText}) üstündeyse formüldeki pay kalemini azaltan veya payda kalemini artıran adımlar planlanmalıdır.`,
    ];
  // Reached by directions whose good band lies in the middle, so an excess band may lie on either
  // side of it.
  const excess = bands.find(({ band }) => band === 'ASIRI');
  return [
    `Hedef aralık iyi banttır (${ideal.rangeText}); değer bu aralığın dışındaysa pay ve payda kalemlerindeki sapma incelenmelidir.`,
    ...(excess ? [excessText(def, ideal, excess)] : []),
  ];
}

function excessText({ code, group }: RatioDefinition, ideal: RatioInfoBand, excess: RatioInfoBand): string {
  const { label, rangeText, max, info } = excess;
  const meaning = excess.meaning.toLocaleLowerCase('tr');
  // Bounds are decimal text and are compared as numbers, because as text "100" would sort before
  // "30". An excess band ending at 30 lies below a good band starting at 30; an open bound on
  // either side means it does not.
  const below = max !== null && ideal.min !== null && Number(max) <= Number(ideal.min);
  if (below || info)
    return `${label} bandı (${rangeText}) bilgi bandıdır: ${meaning}. ${lowerExcessGuidance(code)}`;
  // Tested before the group, so this code keeps its own note even where its group is LIKIDITE.
  if (code === 'NAKIT_ORANI') return `Aşırı bant (${rangeText}): ${meaning}. ${CASH_RATIO_EXCESS_NOTE}`;
  if (group === 'LIKIDITE')
    return `Aşırı bant (${rangeText}) tek başına atıl kaynak kanıtı değildir: nedeni dönen varlık bileşimine bağlıdır (nakit fazlası, stok ve alacak birikimi ya da uzun vadeli finansman); "atıl kaynak" yalnız nakit fazlası kanıtlanınca söz konusudur.`;
  // Debts paid too late are no surplus of means.
  if (code === 'DPO')
    return `Aşırı bant (${rangeText}) iyi haber değildir: ${meaning}; gecikmiş borçlar bir ödeme planına bağlanmalıdır.`;
  return `Aşırı bant (${rangeText}) iyi haber değildir: ${meaning}; fazla kaynak getirili alana yönlendirilmelidir.`;
}
