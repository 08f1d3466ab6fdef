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

/** The buyers that withhold from any amount are few; the others do so from a limit on (KDVGUT I/C-2.1.3.2.1). */
const BUILDING_WORK: (typeof KDV_TEVKIFAT_TURLERI)[number]['kod'] = 'YAPIM_MUHENDISLIK';

/** One transaction may be too small for withholding; whether it is part of a larger one only the user knows. */
export function checkWithholdingLimit(
  h: VergiHesap,
  what: string,
  kod: string | null,
  matrah: Decimal | null,
  kdv: Decimal | null,
): void {
  const limit = h.p.uyariSiniri(KDV_KODLARI.tevkifatSiniri, 'KDV tevkifatı alt sınırı');
  const total = toplam(matrah, kdv);
  if (limit && total?.lessThanOrEqualTo(limit.value)) {
    h.uyari(
      `${what} KDV dahil ${limit.remark ? 'yılın' : tlMetni(limit.value)} sınırını aşmıyor; daha büyük bir işin parçası değilse tevkifat uygulanmaz. Hesapta seçiminize göre tevkifat yapıldı.${limit.remark ? ` ${limit.remark}` : ''}`,
    );
    return;
  }
  const building =
    kod === BUILDING_WORK &&
    h.p.sayi(KDV_KODLARI.yapimTevkifatSiniri, 'Yapım işlerinde KDV tevkifatı sınırı');
  if (building && total?.lessThan(building.value))
    h.uyari(
      `${what} KDV dahil ${tlMetni(building.value)} tutarının altında: bu yapım işinde yalnız kamu kurumları ve tebliğin I/C-2.1.3.1/b ayrımında sayılan diğer alıcılar tevkifat yapar. Alıcı bunlardan değilse ve iş bedelinin tamamı bu tutara ulaşmıyorsa tevkifat uygulanmaz. Hesapta seçiminize göre tevkifat yapıldı.`,
    );
}
