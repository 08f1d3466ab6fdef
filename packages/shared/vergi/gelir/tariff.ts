/*
 * Reads the income tax brackets from the parameters and taxes a base with them. `gvTarifesi` pairs
 * rates with upper limits, the third of which differs for wages, and gives null when a figure is
 * unknown or the limits do not rise. `tarifeUygula` slices a base over such a table without
 * rounding; its `taban` lets a caller put one kind of income on top of another, so that the upper
 * part starts in the bracket where the lower one ended.
 */
import { Decimal, ZERO } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import type { VergiHesap } from '../hesap/context.ts';
import { GV_KODLARI } from '../parameter-codes.ts';

export type TarifeTuru = 'ucretDisi' | 'ucret';

/** Only the last bracket has no upper limit. */
export type Tarife = readonly { ust: Decimal | null; oran: Decimal }[];

export interface TarifeSonucu {
  /** Not rounded. */
  vergi: Decimal;
  marjinalOran: Decimal;
  /**
   * Taken over the whole base, the part below `taban` included; zero when nothing is taxed.
   */
  efektifOran: Decimal;
  dilimler: { alt: Decimal; ust: Decimal | null; oran: Decimal; tutar: Decimal; vergi: Decimal }[];
}

/** Reads every code before it judges any, so that all that are missing are named at once. */
export function gvTarifesi(
  { p }: Pick<VergiHesap, 'p'>,
  tur: TarifeTuru,
): { tarife: Tarife; kaynaklar: SourceRef[] } | null {
  const rates = GV_KODLARI.tarifeOranlari.map((code, index) =>
    p.sayi(code, `Gelir vergisi tarifesi ${index + 1}. dilim oranı`),
  );
  const limits = [
    p.sayi(GV_KODLARI.dilim1, 'Gelir vergisi tarifesi 1. dilim üst sınırı'),
    p.sayi(GV_KODLARI.dilim2, 'Gelir vergisi tarifesi 2. dilim üst sınırı'),
    tur === 'ucret'
      ? p.sayi(GV_KODLARI.dilim3Ucret, 'Gelir vergisi ücret tarifesi 3. dilim üst sınırı')
      : p.sayi(GV_KODLARI.dilim3, 'Gelir vergisi tarifesi 3. dilim üst sınırı'),
    p.sayi(GV_KODLARI.dilim4, 'Gelir vergisi tarifesi 4. dilim üst sınırı'),
  ];
  if (!rates.every((rate) => rate !== null) || !limits.every((limit) => limit !== null)) return null;
  // Equal limits are refused too, as they would leave an empty bracket.
  const falling = limits.find(({ value }, index) => limits[index - 1]?.value.greaterThanOrEqualTo(value));
  if (falling) {
    p.bicimHatasi(falling.parameter.code, 'Gelir vergisi tarifesi dilim sınırları artan olmalıdır');
    return null;
  }
  return {
    tarife: rates.map(({ value }, index) => ({ ust: limits[index]?.value ?? null, oran: value })),
    kaynaklar: [...rates, ...limits].map(({ source }) => source),
  };
}

/** Taxes what of the base lies above `taban`; nothing lies below it by default. */
export function tarifeUygula(matrah: Decimal, tarife: Tarife, taban: Decimal = ZERO): TarifeSonucu {
  const [first] = tarife;
  if (!first) throw new RangeError('Tarife boş olamaz.');
  if (tarife.at(-1)?.ust) throw new RangeError('Tarifenin son dilimi üst sınırsız olmalıdır.');
  const dilimler = tarife.flatMap(({ ust, oran }, index) => {
    const alt = tarife[index - 1]?.ust ?? ZERO;
    // A base of 250 with `taban` 50, taxed at 0.1 up to 100 and 0.2 above, gives slices of 50 and
    // 150 and a tax of 5 + 30 = 35. A bracket wholly below `taban` or above the base comes out at
    // zero or less and is dropped.
    const tutar = Decimal.min(matrah, ust ?? matrah).minus(Decimal.max(alt, taban));
    return tutar.greaterThan(0) ? { alt, ust, oran, tutar, vergi: tutar.times(oran) } : [];
  });
  const vergi = dilimler.reduce((sum, dilim) => sum.plus(dilim.vergi), ZERO);
  return {
    vergi,
    marjinalOran: (dilimler.at(-1) ?? first).oran,
    efektifOran: dilimler.length ? vergi.dividedBy(matrah) : ZERO,
    dilimler,
  };
}
