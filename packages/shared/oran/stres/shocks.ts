/*
 * Defines the shocks, the scenarios offered by default and the sentences that describe a size. The
 * keys tie it together: labels, sentences and the shocks of a scenario are typed by ShockKey, so a
 * new key won't compile until it has a label and a sentence. scenarioBasis tells whether a
 * scenario still has its default sizes, and shockText words a size for the break-even search.
 */
import { D, type Decimal, type DecimalInput, decimalText, HUNDRED, roundTo } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { readDecimal } from '../../text/display.ts';
import { formatFraction } from '../../text/numbers.ts';

const VALID_FROM = '2026-01-01';

/**
 * sameShock walks this list, so a key that is absent here would be ignored when sizes are
 * compared.
 */
export const STRESS_SHOCK_KEYS = [
  'salesChange',
  'grossMarginPts',
  'financeExpenseChange',
  'interestRateAdd',
  'collectionDays',
  'inventoryChange',
  'fxShock',
] as const;
export type ShockKey = (typeof STRESS_SHOCK_KEYS)[number];

/** Sizes as decimal text: days for the delay, fractions for all others. */
export type Shock = Readonly<Partial<Record<ShockKey, string>>>;

/**
 * The unit is how a size is shown, not how it is stored: 0.05 is stored for 5 %, for 5 points and
 * for 500 basis points alike.
 */
export const STRESS_SHOCK_LABELS: Readonly<
  Record<ShockKey, { label: string; hint: string; unit: 'yuzde' | 'puan' | 'baz_puan' | 'gun' }>
> = {
  salesChange: {
    label: 'Satış değişimi',
    hint: 'Düşüş eksi yazılır; satışların maliyeti aynı oranda değişir.',
    unit: 'yuzde',
  },
  grossMarginPts: {
    label: 'Brüt marj',
    hint: 'Daralma eksi yazılır; şok sonrası satışlara uygulanır.',
    unit: 'puan',
  },
  financeExpenseChange: {
    label: 'Finansman gideri',
    hint: 'Dönemin finansman giderindeki artış.',
    unit: 'yuzde',
  },
  interestRateAdd: {
    label: 'Faiz artışı',
    hint: 'Mali borçların yıllık faizine eklenir; 100 baz puan 1 puandır.',
    unit: 'baz_puan',
  },
  collectionDays: { label: 'Tahsilat gecikmesi', hint: 'Bu kadar günün satışı alacakta kalır.', unit: 'gun' },
  inventoryChange: { label: 'Stok artışı', hint: 'Artan stok nakitle alınır.', unit: 'yuzde' },
  fxShock: { label: 'Kur artışı', hint: 'Net yabancı para pozisyonuna uygulanır.', unit: 'yuzde' },
};

/**
 * A scenario may combine several shocks; keys that are left out mean no shock of that kind.
 */
export interface StressScenario {
  code: string;
  name: string;
  shock: Shock;
  /** Why these sizes. */
  basis?: string;
}

/** Each shock has a scenario of its own, against which the nearness of its break-even is judged. */
export const STRESS_TEST_PRESETS = defined<readonly Required<StressScenario>[]>(
  [
    {
      code: 'SATIS_DUSUSU',
      name: 'Satışlar %10 düşer',
      shock: { salesChange: '-0.10' },
      basis: 'Talepte ılımlı bir daralma.',
    },
    {
      code: 'MARJ_DARALMASI',
      name: 'Brüt marj 2 puan daralır',
      shock: { grossMarginPts: '-0.02' },
      basis: 'Fiyata yansıtılamayan maliyet artışı.',
    },
    {
      code: 'FINANSMAN_GIDERI',
      name: 'Finansman gideri %25 artar',
      shock: { financeExpenseChange: '0.25' },
      basis: 'Kredilerin daha pahalı yenilenmesi.',
    },
    {
      code: 'FAIZ_ARTISI',
      name: 'Faiz 500 baz puan artar',
      shock: { interestRateAdd: '0.05' },
      basis: 'Para politikasında belirgin bir sıkılaşma.',
    },
    {
      code: 'TAHSILAT_GECIKMESI',
      name: 'Tahsilat 30 gün gecikir',
      shock: { collectionDays: '30' },
      basis: 'Müşterilerin vadeyi bir ay uzatması.',
    },
    {
      code: 'STOK_ARTISI',
      name: 'Stoklar %20 artar',
      shock: { inventoryChange: '0.20' },
      basis: 'Satılamayan malın depoda birikmesi.',
    },
    {
      code: 'KUR_SOKU',
      name: 'Kur %20 yükselir',
      shock: { fxShock: '0.20' },
      basis: 'Lirada kısa sürede sert bir değer kaybı.',
    },
    {
      code: 'DURGUNLUK',
      name: 'Durgunluk',
      shock: { salesChange: '-0.15', grossMarginPts: '-0.02', interestRateAdd: '0.05', collectionDays: '30' },
      basis: 'Satış, marj, faiz ve tahsilat şoklarının birlikte gelmesi.',
    },
  ],
  'Zevra’nın kendi seçtiği örnek büyüklüklerdir; yasal bir ölçüt ya da tahmin değildir. Şirketinize göre değiştirin.',
  VALID_FROM,
);

/**
 * Text alone: nothing here calculates from it, so a change to the arithmetic of the shocks needs a
 * change of wording too. By the third sentence, debts of 1,000, a rise of 0.05 and six months give
 * 1,000 × 0.05 × 6 ÷ 12 = 25.
 */
export const STRESS_ASSUMPTIONS: readonly string[] = [
  'Satışlar değişince satışların maliyeti aynı oranda değişir; diğer giderler sabit kalır.',
  'Marj şoku, şok sonrası satışlara uygulanır.',
  'Ek faiz = mali borçlar × faiz artışı × dönem ayı ÷ 12; borç servisini de artırır. Finansman gideri şoku yalnız kârı ve nakdi etkiler.',
  'Kur farkı = net yabancı para pozisyonu × kur artışı.',
  'Kârdaki değişim, vergi etkisi olmadan özkaynağa ve nakde yansır.',
  'Geciken tahsilat (günlük satış × gün) ve artan stok nakit tüketir.',
  'Yetmeyen nakit kısa vadeli mali borçla karşılanır; bu borcun faizi hesaba katılmaz.',
];

/**
 * Compares sizes as numbers, since the text of equal sizes can differ: "-0.10" and "-0.1" are the
 * same shock.
 */
const sameShock = (a: Shock, b: Shock): boolean =>
  STRESS_SHOCK_KEYS.every((key) => {
    const [first, second] = [readDecimal(a[key]), readDecimal(b[key])];
    // When a size is missing, the two are equal only if both are; a shock of "0" is not the same
    // as none.
    return first && second ? first.equals(second) : first === second;
  });

/**
 * The code finds the default scenario and the sizes decide the wording. The name isn't compared,
 * so renaming a scenario leaves its basis as it was.
 */
export function scenarioBasis(code: string, shock: Shock): string {
  const preset = STRESS_TEST_PRESETS.value.find((known) => known.code === code);
  if (!preset) return 'Kullanıcının tanımladığı senaryo ve şok büyüklükleri.';
  return sameShock(preset.shock, shock)
    ? preset.basis
    : `Kullanıcının değiştirdiği şok büyüklükleri (varsayılan senaryonun dayanağı: ${preset.basis})`;
}

/**
 * 0.05 × 10,000 = 500 basis points.
 */
const BASIS_POINTS = 10_000;

/** A company may stand so close to a threshold that a size rounded as usual would read "%0". */
const FINEST_PLACES = 2;
/**
 * Tests the rounded percentage, not the size: 0.0004 is 0.04 %, which one place would turn into 0,
 * so two places are used. 0.12 at no places is 12 and stays so.
 */
const placesOf = (size: Decimal, places: number): number =>
  roundTo(size.times(HUNDRED), places).isZero() ? FINEST_PLACES : places;
const percent = (size: Decimal, places: number) => formatFraction(size, placesOf(size, places));

/**
 * The sentences are conditional clauses in lower case, because search puts them in mid-sentence
 * and capitalizes them itself where they open one.
 */
const SHOCK_SENTENCES: Readonly<Record<ShockKey, (size: Decimal) => string>> = {
  // The verb already says "fall", so the minus is dropped; the size is expected to be a fall.
  salesChange: (size) => `satışlar ${percent(size.abs(), 1)} düşerse`,
  // Points, not per cent: -0.025 reads as "2,5 puan", with the decimal point turned into a comma.
  grossMarginPts: (size) =>
    `brüt marj ${decimalText(roundTo(size.abs().times(HUNDRED), placesOf(size, 1))).replace('.', ',')} puan daralırsa`,
  financeExpenseChange: (size) => `finansman giderleri ${percent(size, 0)} artarsa`,
  interestRateAdd: (size) => `faiz oranı ${size.times(BASIS_POINTS).toFixed(0)} baz puan artarsa`,
  // Whole days, matching the search, which rounds its days up to a whole number.
  collectionDays: (size) => `tahsilat ${size.toFixed(0)} gün gecikirse`,
  inventoryChange: (size) => `stoklar ${percent(size, 0)} artarsa`,
  fxShock: (size) => `kur ${percent(size, 1)} yükselirse`,
};

/**
 * Takes text as well as a Decimal: search passes the end of a range as text and a found size as a
 * number.
 */
export const shockText = (key: ShockKey, size: DecimalInput): string => SHOCK_SENTENCES[key](D(size));
