import { type Decimal, ZERO } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { carpim, toplam } from '../hesap/arithmetic.ts';
import type { VergiHesap } from '../hesap/context.ts';
import { tlMetni } from '../hesap/texts.ts';
import { KDV_KODLARI, KDV_ORAN_KODLARI } from '../parameter-codes.ts';
import { KDV_ORAN_ADLARI, type KdvOranTuru } from './inputs.ts';
import { KDV_TEVKIFAT_TURLERI, kdvTevkifatKodu } from './withholding-kinds.ts';

export interface OkunanOran {
  value: Decimal | null;
  source?: SourceRef;
}

export const SIFIR_ORAN: OkunanOran = { value: ZERO };

export const kdvOrani = (h: VergiHesap, tur: KdvOranTuru, date?: string): OkunanOran =>
  tur === 'istisna'
    ? SIFIR_ORAN
    : (h.p.sayi(KDV_ORAN_KODLARI[tur], `KDV oranı (${KDV_ORAN_ADLARI[tur]})`, date) ?? { value: null });

/** The part of a VAT amount that the buyer withholds, with its fraction as the communiqué writes it. */
export function tevkifatOf(h: VergiHesap, kod: string | null, kdv: Decimal | null) {
  const kind = KDV_TEVKIFAT_TURLERI.find((known) => known.kod === kod);
  if (!kind) return { tutar: ZERO, kesir: null, source: null };
  const oran = h.p.sayi(kdvTevkifatKodu(kind.kod), `KDV tevkifat oranı (${kind.ad})`);
  return { tutar: carpim(kdv, oran?.value), kesir: oran?.parameter.value ?? null, source: oran?.source };
}

/** One transaction may be too small for withholding; whether it is part of a larger one only the user knows. */
export function checkWithholdingLimit(
  h: VergiHesap,
  what: string,
  matrah: Decimal | null,
  kdv: Decimal | null,
): void {
  const limit =
    h.p.bul(KDV_KODLARI.tevkifatSiniri) && h.p.sayi(KDV_KODLARI.tevkifatSiniri, 'KDV tevkifatı alt sınırı');
  if (limit && toplam(matrah, kdv)?.lessThanOrEqualTo(limit.value))
    h.uyari(
      `${what} KDV dahil ${tlMetni(limit.value)} sınırını aşmıyor; daha büyük bir işin parçası değilse tevkifat uygulanmaz. Hesapta seçiminize göre tevkifat yapıldı.`,
    );
}
