/*
 * Finds, for one shock at a time, how large it must be before a result crosses a threshold.
 * breakEvenCells reads the thresholds once and hands each pair of range and target to search. That
 * rejects what can't be judged, tests the unshocked figures, then the far end of the range, and
 * only then halves the interval. Each trial applies its shock to the same unshocked input through
 * applyStressShock, so trials don't build on one another.
 */
import { type BandCode, findBand } from '../../analiz/bands.ts';
import type { ExtendedRatioSnapshot } from '../../analiz/snapshot/amounts.ts';
import { ebitdaOf } from '../../analiz/snapshot/extended-snapshot.ts';
import { ebitOf } from '../../analiz/tablolar/income/ebit.ts';
import { D, Decimal, decimalText, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { readDecimal } from '../../text/display.ts';
import { capitalized } from '../../text/folding.ts';
import { libraryBand } from '../library/library.ts';
import { applyStressShock, type DebtService, type StressBase } from './apply.ts';
import { type ShockKey, STRESS_SHOCK_LABELS, shockText } from './shocks.ts';

const VALID_FROM = '2026-01-01';

export const STRESS_TARGETS = ['ZARAR', 'CARI_KRITIK', 'FAIZ_ZAYIF', 'DSCR_KRITIK'] as const;
export type StressTarget = (typeof STRESS_TARGETS)[number];

export const TARGET_LABELS: Readonly<Record<StressTarget, string>> = {
  ZARAR: 'Vergi öncesi zarara geçiş',
  CARI_KRITIK: 'Cari oranın kritik banda inmesi',
  FAIZ_ZAYIF: 'Faiz karşılamanın zayıf banda inmesi',
  DSCR_KRITIK: 'Borç servisi karşılamanın kritik banda inmesi',
};

const range = (key: ShockKey, to: string) => ({ key, label: STRESS_SHOCK_LABELS[key].label, from: '0', to });

/**
 * Sales and margin run downwards from zero, the others upwards, so the search starts at the mild
 * end either way. Sizes are fractions except for the days: -0.9 is a fall of 90 %, 5 a rise of 500
 * %.
 */
export const STRESS_BREAKEVEN_RANGES = defined(
  [
    range('salesChange', '-0.9'),
    range('grossMarginPts', '-0.5'),
    range('financeExpenseChange', '5'),
    range('interestRateAdd', '1'),
    range('collectionDays', '365'),
    range('inventoryChange', '3'),
    range('fxShock', '2'),
  ],
  'Zevra kuralı: bundan ağır bir şokta diğer kalemlerin sabit kaldığı varsayımı anlamını yitirir.',
  VALID_FROM,
);

/**
 * 365 days halved thirty times leaves about 0.0000003 of a day.
 */
export const STRESS_BREAKEVEN_ITERATIONS = defined(
  30,
  'Otuz bölme, en geniş aralığı da gösterilen basamağın altına indirir.',
  VALID_FROM,
);
/**
 * Must stay 2: search divides low + high by it, and with 3 the pair 0.6 and 0.9 would give 0.5,
 * outside the interval.
 */
export const STRESS_BREAKEVEN_SPLIT = defined(2, 'Aralık her adımda ikiye bölünür.', VALID_FROM);

export const BREAK_EVEN_STATUSES = ['bulundu', 'zaten_asilmis', 'aralikta_yok', 'hesaplanamadi'] as const;

/**
 * The value is signed like its range for 'bulundu', zero for 'zaten_asilmis' and null for the
 * other two.
 */
interface Finding {
  status: (typeof BREAK_EVEN_STATUSES)[number];
  value: Decimal | null;
  text: string;
}

export interface BreakEvenCell extends Finding {
  driver: ShockKey;
  driverLabel: string;
  target: StressTarget;
}

/**
 * An edge that the override lacks falls back to the library; DSCR reads the library alone. Falling
 * into the weak band means dropping below the lower edge of KABUL, hence 'min' there and 'max' for
 * the critical bands.
 */
export function targetThresholds(overrides: StressBase['overrides']): Record<StressTarget, Decimal | null> {
  const edge = (code: string, band: BandCode, side: 'min' | 'max', override = overrides?.[code]) => {
    // A sector's bands may lack this one.
    const bound = (override && findBand(override, band)?.[side]) ?? libraryBand(code, band)?.[side];
    return readDecimal(bound);
  };
  return {
    ZARAR: ZERO,
    CARI_KRITIK: edge('CARI_ORAN', 'KRITIK', 'max'),
    FAIZ_ZAYIF: edge('FAIZ_KARSILAMA', 'KABUL', 'min'),
    DSCR_KRITIK: readDecimal(libraryBand('DSCR', 'KRITIK')?.max),
  };
}

/**
 * Null unless the divisor is positive, so a company without finance expense has no interest cover
 * to judge. A zero numerator still counts, because a Decimal object is truthy.
 */
const quotient = (above: Decimal | null, below: Decimal | null | undefined) =>
  above && below?.greaterThan(0) ? above.dividedBy(below) : null;

/**
 * In each measure lower is worse, which lets conditionMet use one "less than" for all targets.
 */
const MEASURES: Readonly<
  Record<StressTarget, (snapshot: ExtendedRatioSnapshot, debtService: DebtService | null) => Decimal | null>
> = {
  ZARAR: ({ extras }) => extras.profitBeforeTax,
  CARI_KRITIK: ({ base }) => quotient(base.donen, base.kvyk),
  FAIZ_ZAYIF: (snapshot) => quotient(ebitOf(snapshot), snapshot.base.financeExpense),
  DSCR_KRITIK: (snapshot, debtService) => quotient(ebitdaOf(snapshot), debtService?.value),
};

/** Whether the threshold is crossed; none when the figures don't tell. */
const conditionMet = (
  target: StressTarget,
  snapshot: ExtendedRatioSnapshot,
  debtService: DebtService | null,
  threshold: Decimal,
): boolean | null => MEASURES[target](snapshot, debtService)?.lessThan(threshold) ?? null;

const notFound = (text: string): Finding => ({ status: 'hesaplanamadi', value: null, text });

function search(
  input: StressBase,
  { key, from, to }: ReturnType<typeof range>,
  target: StressTarget,
  threshold: Decimal | null,
): Finding {
  if (key === 'fxShock' && !input.fxPosition)
    return notFound('Kur şoku için net yabancı para pozisyonu girilmedi; kırılma aranmadı.');
  // A debt position is negative; zero and positive ones end here.
  if (key === 'fxShock' && !input.fxPosition?.value.lessThan(0))
    return notFound(
      'Net yabancı para pozisyonu borç yönünde olmadığı için kur artışı zarar doğurmaz; kırılma aranmadı.',
    );
  // Catches only a null threshold: the zero of ZARAR is an object and passes.
  if (!threshold) return notFound('Eşik tanımı bulunamadı.');
  const crossedNow = conditionMet(target, input.current, input.debtService, threshold);
  if (crossedNow === null) return notFound('Bu eşik için gerekli veri yok.');
  if (crossedNow) return { status: 'zaten_asilmis', value: ZERO, text: 'Mevcut durumda eşik zaten aşılmış.' };

  // Gives null when the shock can't be applied, which differs from "not crossed".
  const crosses = (size: Decimal) => {
    const { applied, snapshot, debtService } = applyStressShock(input, { [key]: decimalText(size) });
    return applied ? conditionMet(target, snapshot, debtService, threshold) : null;
  };
  let [low, high] = [D(from), D(to)];
  // Halving needs a crossing at the far end, so that end is tried first.
  const atWorst = crosses(high);
  if (atWorst === null) return notFound('Şok bu veriyle uygulanamıyor.');
  if (!atWorst)
    return {
      status: 'aralikta_yok',
      value: null,
      text: `Aralıkta kırılma yok: ${shockText(key, to)} bile eşik aşılmıyor.`,
    };
  // Keeps high on the crossed side and low on the other, and relies on a single crossing between
  // them. For sales, low 0 and high -0.9 give -0.45; if that crosses, the next trial is -0.225.
  for (let step = 0; step < STRESS_BREAKEVEN_ITERATIONS.value; step++) {
    const middle = low.plus(high).dividedBy(STRESS_BREAKEVEN_SPLIT.value);
    if (crosses(middle)) high = middle;
    else low = middle;
  }
  // Away from zero: the size that is told does cross the threshold.
  const value = high.toDecimalPlaces(key === 'collectionDays' ? 0 : 4, Decimal.ROUND_UP);
  // The rounded size is both stored and told: -0.12341 becomes -0.1235, and 42.3 days become 43.
  return { status: 'bulundu', value, text: `${capitalized(shockText(key, value))} eşik aşılır.` };
}

/** For each shock by itself, the size at which each threshold is first crossed. */
export function breakEvenCells(input: StressBase): BreakEvenCell[] {
  const thresholds = targetThresholds(input.overrides);
  // Seven ranges by four targets give 28 cells, the targets grouped under their shock.
  return STRESS_BREAKEVEN_RANGES.value.flatMap((searched) =>
    STRESS_TARGETS.map((target) => ({
      driver: searched.key,
      driverLabel: searched.label,
      target,
      ...search(input, searched, target, thresholds[target]),
    })),
  );
}
