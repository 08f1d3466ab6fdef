/*
 * Finds the corporate tax rate of a kind of company on a given day by choosing a parameter code
 * and reading it through the calculation. Both exported functions choose the code in `rateCode`;
 * one adds the transitional rates of provisional periods, the other lets a rate entered by hand
 * come first.
 */
import { D } from '../../money/decimal.ts';
import { KURUM_TURU_ADLARI, type KurumTuru } from '../corporation-kinds.ts';
import type { VergiHesap } from '../hesap/context.ts';
import type { ParametreOkumasi } from '../hesap/reader.ts';
import { GECIS_KODU_OF, KV_KODLARI, KV_TEMEL_ORAN_KODU } from '../parameter-codes.ts';

const GENEL_ORAN_ADIMI =
  'YİD/KÖİ sözleşme tarafı şirketlere özel oran bu hesap döneminde henüz yürürlükte değil; genel kurumlar vergisi oranı uygulandı.';

function rateCode(h: VergiHesap, kurumTuru: KurumTuru, date: string) {
  // Until its own rate is in force, a `yidKoi` company takes the general one; other kinds go
  // straight to their code.
  const general = kurumTuru === 'yidKoi' && h.p.yururlukOncesi(KV_KODLARI.yidKoiOran, date);
  return general
    ? { general, code: KV_KODLARI.genelOran, name: 'Kurumlar vergisi oranı' }
    : {
        general,
        code: KV_TEMEL_ORAN_KODU[kurumTuru],
        name: `Kurumlar vergisi oranı (${KURUM_TURU_ADLARI[kurumTuru]})`,
      };
}

/**
 * The base rate of a kind of corporation. A provisional period names its last day, and a flag that all periods of
 * the calculation share, so that they explain the general rate once.
 */
export function temelOranOf(
  h: VergiHesap,
  kurumTuru: KurumTuru,
  periodEnd?: string,
  explained = { deger: false },
): ParametreOkumasi | null {
  const date = periodEnd ?? h.asOf;
  const { general, code, name } = rateCode(h, kurumTuru, date);
  if (general && !explained.deger) {
    h.adim(GENEL_ORAN_ADIMI);
    explained.deger = true;
  }
  // Only a provisional period can have a transitional rate. `bul` looks for it first, so that a
  // day without one falls back to the regular code.
  const transitional = periodEnd && GECIS_KODU_OF[code];
  return transitional && h.p.bul(transitional, date)
    ? h.p.sayi(transitional, `${name} (geçici vergi geçiş oranı)`, date)
    : h.p.sayi(code, name, date);
}

/**
 * Reads by the calculation's own day and, unlike `temelOranOf`, writes no step when the general
 * rate steps in.
 */
export function genelOranOf(
  h: VergiHesap,
  { elleGenelOran, kurumTuru = 'genel' }: { elleGenelOran?: string | null; kurumTuru?: KurumTuru },
): Pick<ParametreOkumasi, 'value' | 'source'> | null {
  if (elleGenelOran) {
    const value = D(elleGenelOran);
    return {
      value,
      source: h.girdiOran('elleGenelOran', 'Dönemin genel kurumlar vergisi oranı (elle)', value),
    };
  }
  const { code, name } = rateCode(h, kurumTuru, h.asOf);
  return h.p.sayi(code, name);
}
