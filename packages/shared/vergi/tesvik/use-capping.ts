/*
 * Measures a period's use of contribution against what is left of it, and a year's place against
 * the longest time of use. A claim is income times the gap between the two rates, which one cap
 * and then the other may lower. Neither function reads or writes anything beyond its arguments.
 */
import type { Decimal } from '../../money/decimal.ts';
import { sifirAlti } from '../hesap/arithmetic.ts';

interface KatkiTalebi {
  matrah: Decimal;
  /** The corporate rate less the reduced one. */
  oranFarki: Decimal;
  kalanKatki: Decimal;
  /** For income from other activities: what is left under its cap. */
  digerKalanSinir?: Decimal;
}

export interface KatkiKullanimi {
  talep: Decimal;
  kullanilan: Decimal;
  kullanilamayan: Decimal;
  /** What capped the use. */
  sinir: 'kalan_katki' | 'diger_siniri' | null;
}

export function hesaplaKatkiKullanimi({
  matrah,
  oranFarki,
  kalanKatki,
  digerKalanSinir,
}: KatkiTalebi): KatkiKullanimi {
  const talep = sifirAlti(matrah).times(oranFarki);
  let kullanilan = talep;
  let sinir: KatkiKullanimi['sinir'] = null;
  for (const [name, left] of [
    ['kalan_katki', kalanKatki],
    ['diger_siniri', digerKalanSinir],
  ] as const) {
    const cap = sifirAlti(left);
    // Strictly less, so on a tie the earlier cap keeps the name: a claim of 100 with both caps at
    // 80 reports kalan_katki.
    if (cap?.lessThan(kullanilan)) [kullanilan, sinir] = [cap, name];
  }
  return { talep, kullanilan, kullanilamayan: talep.minus(kullanilan), sinir };
}

export interface SureDurumu {
  /** The year's place among the periods of use. */
  sira: number | null;
  azami: number | null;
  /** Counting this one. */
  kalanDonem: number | null;
  risk: 'yok' | 'bilinmiyor' | 'yaklasiyor' | 'doldu';
}

export function hesaplaSureDurumu(
  hesapYili: number,
  ilkDonemYili: number | null,
  azami: number | null,
  uyariDonem: number,
): SureDurumu {
  const sira = ilkDonemYili === null ? null : hesapYili - ilkDonemYili + 1;
  if (azami === null) return { sira, azami, kalanDonem: null, risk: 'yok' };
  if (sira === null) return { sira, azami, kalanDonem: null, risk: 'bilinmiyor' };
  const kalanDonem = azami - sira + 1;
  // With a limit of 5 and a first year of 2025, 2028 is the fourth and leaves 2, counting itself;
  // 2030 leaves 0 and is doldu.
  const risk = kalanDonem <= 0 ? 'doldu' : kalanDonem <= uyariDonem ? 'yaklasiyor' : 'yok';
  return { sira, azami, kalanDonem, risk };
}
