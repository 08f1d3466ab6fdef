/*
 * Suggests whether a business keeps a balance sheet or the simpler books, by comparing its year
 * with the legal limits in force on a date. The limits are read first, then the kind of business
 * decides which figures meet which limits; one figure beyond its limit is enough for a balance
 * sheet. A missing limit or a lack of figures ends in a result without a suggestion, not in an
 * error. A separate check for purchases and sales reports only what lies more than a fifth beyond.
 */
import { type Decimal, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { VUK_177_BIRLESIK_CARPANI, YASAL_HAD_KODLARI } from '../../parametre/codes.ts';
import { ParameterReader } from '../../parametre/reader.ts';
import type { ParameterRef, ParameterSet } from '../../parametre/versions.ts';
import { warningLimit } from '../../parametre/warning-limit.ts';
import { formatTRY } from '../../text/display.ts';
import { capitalized } from '../../text/folding.ts';

type LimitCode = (typeof YASAL_HAD_KODLARI)[keyof typeof YASAL_HAD_KODLARI];

/**
 * Keyed by the codes themselves, so that a code added to YASAL_HAD_KODLARI doesn't compile until
 * it has a label here.
 */
const LIMIT_LABELS: Readonly<Record<LimitCode, string>> = {
  VUK_177_ALIS_HADDI: 'Yıllık alış haddi',
  VUK_177_SATIS_HADDI: 'Yıllık satış haddi',
  VUK_177_HASILAT_HADDI: 'Yıllık iş hasılatı haddi',
  VUK_177_BIRLESIK_HADDI: 'Alım satım ve diğer iş birlikte: birleşik had',
};

export const IS_TURLERI = ['alim_satim', 'diger', 'birlikte'] as const;

export interface BookTypeFigures {
  /** Buying and selling goods, other business, or both together. */
  isTuru: (typeof IS_TURLERI)[number];
  /**
   * Null means that nobody entered the amount, which is told apart from a real zero: 0 is compared
   * with its limit, null is not.
   */
  yillikAlis: Decimal | null;
  yillikSatis: Decimal | null;
  isHasilati: Decimal | null;
}

interface Limit {
  code: LimitCode;
  label: string;
  value: Decimal;
}

/**
 * With 'hesaplanamadi' there is neither a suggested book nor a changeover, but the limits and
 * references are filled all the same, so that a reader can see what was looked up.
 */
export interface BookTypeSuggestion {
  durum: 'asiyor' | 'asmiyor' | 'hesaplanamadi';
  onerilenDefter: 'bilanco' | 'isletme' | null;
  /** The limits that the ledger holds for the date. */
  hadler: Limit[];
  gerekce: string;
  /** When a business that keeps the other kind of books changes over; null without a suggestion. */
  gecis: string | null;
  parameterRefs: ParameterRef[];
}

/** A year beyond the limit by no more than a fifth changes nothing by itself (VUK md. 179 and 180). */
const TOLERANCE = defined(
  '1.2',
  'VUK md. 180/1: hadlerden % 20 yi aşan bir nispette fazla olursa.',
  '1961-01-01',
);

const CHANGES_OVER = {
  soon: 'İşletme hesabı tutan, haddi %20’den çok aştığı için izleyen hesap döneminde bilanço esasına geçer (VUK md. 180).',
  later:
    'Aşım %20’yi geçmiyor: işletme hesabı tutan, ancak iki dönem üst üste aşarsa izleyen dönemde bilanço esasına geçer (VUK md. 180).',
  back: 'Bilanço esasına göre defter tutan, iş hacmi haddin %20’den çok altındaysa ya da üç dönem üst üste altında kaldıysa işletme hesabına geçebilir (VUK md. 179).',
} as const;

export function vuk177Hadleri(
  parameters: ParameterSet,
  date: string,
): { hadler: Limit[]; refs: ParameterRef[] } {
  // One reader serves all codes, and its references are taken after the last lookup. A code
  // without a value drops out of the limits, yet keeps its place among the references.
  const reader = new ParameterReader(parameters, date);
  const hadler = Object.values(YASAL_HAD_KODLARI).flatMap((code) => {
    const value = reader.decimal(code);
    return value ? { code, label: LIMIT_LABELS[code], value } : [];
  });
  return { hadler, refs: reader.refs() };
}

/** What is compared with a limit; no amount when the user gave none. */
interface Comparison {
  text: string;
  amount: Decimal | null;
  limit: LimitCode;
}

/** What the kind of business has to be measured by, and what to say when no figure was given. */
function comparisonsOf(figures: BookTypeFigures): { comparisons: Comparison[]; missingFigures: string } {
  const { yillikAlis, yillikSatis, isHasilati } = figures;
  const { vuk177Alis, vuk177Satis, vuk177Hasilat, vuk177Birlesik } = YASAL_HAD_KODLARI;
  switch (figures.isTuru) {
    case 'alim_satim':
      return {
        comparisons: [
          { text: 'yıllık alış', amount: yillikAlis, limit: vuk177Alis },
          { text: 'yıllık satış', amount: yillikSatis, limit: vuk177Satis },
        ],
        missingFigures: 'Yıllık alış veya satış tutarı girilmediği için değerlendirme yapılamadı.',
      };
    case 'diger':
      return {
        comparisons: [{ text: 'iş hasılatı', amount: isHasilati, limit: vuk177Hasilat }],
        missingFigures: 'Yıllık iş hasılatı girilmediği için değerlendirme yapılamadı.',
      };
    case 'birlikte': {
      const { value: multiplier } = VUK_177_BIRLESIK_CARPANI;
      // Without this, two missing figures would add up to 0 and pass as a year below the limit. If
      // just one is missing it counts as 0, and the result says so later on.
      const known = isHasilati !== null || yillikSatis !== null;
      const total = (isHasilati ?? ZERO).times(multiplier).plus(yillikSatis ?? ZERO);
      const text = `iş hasılatı × ${multiplier} + satış`;
      return {
        comparisons: [{ text, amount: known ? total : null, limit: vuk177Birlesik }],
        missingFigures: 'İş hasılatı ve yıllık satış girilmediği için değerlendirme yapılamadı.',
      };
    }
  }
}

/** Compares a business's year with the limits of VUK md. 177 in force on the date. */
export function defterTuruOnerisi177(
  figures: BookTypeFigures,
  parameters: ParameterSet,
  date: string,
): BookTypeSuggestion {
  const { hadler, refs: parameterRefs } = vuk177Hadleri(parameters, date);
  const limitOf = (code: LimitCode) => hadler.find((limit) => limit.code === code)?.value;
  const { comparisons, missingFigures } = comparisonsOf(figures);
  const notComputable = (gerekce: string): BookTypeSuggestion => ({
    durum: 'hesaplanamadi',
    onerilenDefter: null,
    hadler,
    gerekce,
    gecis: null,
    parameterRefs,
  });
  const codes = comparisons.map(({ limit }) => limit);
  // Limits are checked before figures, so a missing limit is named even when no amount was
  // entered. All that this kind of business needs must be there: for trade, a known purchase limit
  // alone doesn't do.
  if (codes.some((code) => !limitOf(code)))
    return notComputable(
      `Gerekli VUK md. 177 hadleri (${codes.join(', ')}) ${date.slice(0, 4)} yılı için tanımlı değil; Parametreler ekranından ekleyin.`,
    );
  if (comparisons.every(({ amount }) => amount === null)) return notComputable(missingFigures);

  // Strictly greater: an amount equal to its limit stays below. A null amount drops out here and
  // can't count as exceeding.
  const exceeded = comparisons.flatMap(({ text, amount, limit: code }) => {
    const limit = limitOf(code);
    return limit && amount?.gt(limit) ? { text, amount, limit } : [];
  });
  const items = exceeded.map(
    ({ text, amount, limit }) => `${text} ${formatTRY(amount)} > ${formatTRY(limit)}`,
  );
  // Used only when nothing was exceeded, since a figure still to come could then turn the result.
  // For trade, one of two amounts may be missing and the sentence makes the result conditional;
  // for both kinds together the missing one was already counted as 0.
  const unknown =
    figures.isTuru === 'birlikte'
      ? [
          figures.isHasilati ? [] : 'İş hasılatı girilmedi, 0 sayıldı.',
          figures.yillikSatis ? [] : 'Yıllık satış girilmedi, 0 sayıldı.',
        ].flat()
      : comparisons.flatMap(({ text, amount }) =>
          amount === null
            ? `${capitalized(text)} girilmedi: bu sonuç, o da haddini aşmıyorsa geçerlidir.`
            : [],
        );
  // One amount this far beyond is enough. Against a combined limit of 700.000 the bound is
  // 840.000: a total of 800.000 calls for a balance sheet, but changes the books only if the next
  // period exceeds the limit, too.
  const isFarBeyond = exceeded.some(({ amount, limit }) => amount.gt(limit.times(TOLERANCE.value)));
  return exceeded.length
    ? {
        durum: 'asiyor',
        onerilenDefter: 'bilanco',
        hadler,
        gerekce: `VUK md. 177 haddi aşıldı (${items.join('; ')}); birinci sınıf tüccar olarak bilanço esasına göre defter tutulur.`,
        gecis: isFarBeyond ? CHANGES_OVER.soon : CHANGES_OVER.later,
        parameterRefs,
      }
    : {
        durum: 'asmiyor',
        onerilenDefter: 'isletme',
        hadler,
        gerekce:
          'VUK md. 177 hadleri aşılmadı; işletme hesabı esası seçilebilir (isteyen bilanço esasını seçebilir).',
        gecis: [...unknown, CHANGES_OVER.back].join(' '),
        parameterRefs,
      };
}

/**
 * By which of a year's figures a merchant has to change over to a balance sheet at once. The limits of trade are the highest:
 * whoever sells beyond them does so in any other business, too.
 */
export function farBeyondLimits(
  { purchases, sales }: Record<'purchases' | 'sales', Decimal>,
  parameters: ParameterSet,
  date: string,
): { text: string; remark: string | null }[] {
  const { vuk177Alis, vuk177Satis } = YASAL_HAD_KODLARI;
  return [
    { text: 'alış', amount: purchases, code: vuk177Alis },
    { text: 'satış', amount: sales, code: vuk177Satis },
  ].flatMap(({ text, amount, code }) => {
    // A figure whose limit can't be found is passed over in silence, so an empty list doesn't
    // prove that both were compared. Where the limit comes with a remark, the text leaves out its
    // amount and the remark goes to the caller.
    const limit = warningLimit(parameters, code, date);
    return limit && amount.gt(limit.value.times(TOLERANCE.value))
      ? {
          text: `${text} ${formatTRY(amount)}${limit.remark ? '' : `, had ${formatTRY(limit.value)}`}`,
          remark: limit.remark,
        }
      : [];
  });
}
