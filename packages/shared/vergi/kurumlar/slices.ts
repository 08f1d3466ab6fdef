// The parts of the base that are taxed below the base rate (KVK md. 32/6, 7 and 8).
import { Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import type { KurumTuru } from '../corporation-kinds.ts';
import { fark, sifirAlti } from '../hesap/arithmetic.ts';
import type { Kaynaklar, VergiHesap } from '../hesap/context.ts';
import type { ParametreOkumasi } from '../hesap/reader.ts';
import { tlMetni, yuzdeMetni } from '../hesap/texts.ts';
import { KV_KODLARI } from '../parameter-codes.ts';

export interface OranDilimi {
  etiket: string;
  /** None for what the general rate applies to. */
  kazanc: OzelKazanc | null;
  tutar: Decimal;
  oran: Decimal;
  vergi: Decimal;
  /** The tax that the lower rate forgoes. */
  alinmayan: Decimal;
  kaynaklar: Kaynaklar;
}

export interface DilimGirdisi {
  kurumTuru?: KurumTuru;
  ihracatKazanci?: Decimal;
  uretimKazanci?: Decimal;
  halkaArzIndirimiVar?: boolean;
}

export type OzelKazanc = 'ihracat' | 'uretim';

/** Some earnings have points off the general rate, others a rate of their own. */
export function ozelOran(kazanc: OzelKazanc, uretimOraniVar: boolean) {
  if (kazanc === 'ihracat')
    return { kod: KV_KODLARI.ihracatIndirimi, puan: true, ad: 'İhracat kazancı indirimi' };
  return uretimOraniVar
    ? { kod: KV_KODLARI.uretimOrani, puan: false, ad: 'Üretim kazancına uygulanan oran' }
    : { kod: KV_KODLARI.uretimIndirimi, puan: true, ad: 'Üretim kazancı indirimi' };
}

/** Together they never exceed the base; the export cut is given first. */
export function matrahPaylari(
  matrah: Decimal,
  { ihracatKazanci = ZERO, uretimKazanci = ZERO }: DilimGirdisi,
) {
  const ihracat = Decimal.min(ihracatKazanci, matrah);
  const uretim = Decimal.min(uretimKazanci, matrah.minus(ihracat));
  const kesilen = ihracatKazanci.plus(uretimKazanci).greaterThan(matrah);
  return { ihracat, uretim, kalan: matrah.minus(ihracat).minus(uretim), kesilen };
}

export const dilimAdimi = ({ etiket, tutar, oran, vergi }: OranDilimi): string =>
  `${etiket}: ${tlMetni(tutar)} × ${yuzdeMetni(oran)} = ${tlMetni(vergi)}.`;

/** The whole base in slices, by the rates of the period's last day; none when one of them can't be priced. */
export function oranDilimleri(
  h: VergiHesap,
  matrah: Decimal,
  temel: Pick<ParametreOkumasi, 'value' | 'source'> | null,
  girdi: DilimGirdisi,
  date?: string,
): OranDilimi[] | null {
  const dilimler: OranDilimi[] = [];
  let priced = temel !== null;
  const dilim = (etiket: string, kazanc: OzelKazanc | null, tutar: Decimal, rateOf: () => Rate) => {
    if (!tutar.greaterThan(0)) return;
    const { value, sources: kaynaklar } = rateOf();
    if (!value || !temel) priced = false;
    else {
      const [vergi, alinmayan] = [
        toMoney(tutar.times(value)),
        toMoney(tutar.times(temel.value.minus(value))),
      ];
      dilimler.push({ etiket, kazanc, tutar, oran: value, vergi, alinmayan, kaynaklar });
    }
  };
  const cut = (from: Rate, code: string, label: string): Rate => {
    const points = h.p.sayi(code, label, date);
    return { value: sifirAlti(fark(from.value, points?.value)), sources: [...from.sources, points?.source] };
  };

  const { halkaArzIndirimiVar = false, kurumTuru } = girdi;
  const halkaArz = halkaArzIndirimiVar && kurumTuru !== 'finans';
  if (halkaArzIndirimiVar && !halkaArz)
    h.uyari('Halka arz indirimi banka ve finans kurumlarına uygulanmaz (KVK md. 32/6); dikkate alınmadı.');
  const base: Rate = { value: temel?.value, sources: [temel?.source] };
  // The other two cuts are taken off the rate that remains after this one.
  const general = halkaArz ? cut(base, KV_KODLARI.halkaArzIndirimi, 'Halka arz indirimi') : base;

  const { ihracat, uretim, kalan, kesilen } = matrahPaylari(matrah, girdi);
  if (kesilen)
    h.uyari(
      `İhracat ve üretim kazançları matrahı aşıyor; indirimli oran matrahla (${tlMetni(matrah)}) sınırlandı.`,
    );
  const uretimOraniVar = h.p.bul(KV_KODLARI.uretimOrani, date) !== null;
  if (uretimOraniVar && ihracat.greaterThan(0))
    h.uyari(
      'Bu dönemde üretim kazancının kendi oranı vardır: kendi ürettiğiniz malların ihracat kazancını da üretim kazancına yazın; ona ayrıca ihracat indirimi uygulanmaz (KVK md. 32/8).',
    );
  const ozel = (kazanc: OzelKazanc): Rate => {
    const { kod, puan, ad } = ozelOran(kazanc, uretimOraniVar);
    if (puan) return cut(general, kod, ad);
    const own = h.p.sayi(kod, ad, date);
    return { value: own?.value, sources: [own?.source] };
  };
  dilim('İhracat kazancı', 'ihracat', ihracat, () => ozel('ihracat'));
  dilim('Üretim kazancı', 'uretim', uretim, () => ozel('uretim'));
  dilim(
    halkaArz ? 'Diğer kazanç (halka arz indirimli)' : 'Genel orana tabi kazanç',
    null,
    kalan,
    () => general,
  );
  return priced ? dilimler : null;
}

interface Rate {
  value: Decimal | null | undefined;
  sources: Kaynaklar;
}
