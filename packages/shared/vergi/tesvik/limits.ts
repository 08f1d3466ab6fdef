// What bounds the use of a certificate's contribution in one period (KVK md. 32/A).
import { D, Decimal, ONE, toMoney, ZERO } from '../../money/decimal.ts';
import { sifirAlti, topla } from '../hesap/arithmetic.ts';
import type { VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import { tlMetni } from '../hesap/texts.ts';
import { TESVIK_KODLARI } from '../parameter-codes.ts';
import type { TesvikInput } from '../tesvik-input.ts';
import { INCENTIVE_PARAMETER_CODES } from './parameter-codes.ts';
import { hesaplaKatkiKullanimi, hesaplaSureDurumu, type SureDurumu } from './use-capping.ts';

export interface KullanimKurallari {
  /** The periods in which the reduced rate applies; none under the old regime. */
  azamiDonem: number | null;
  /** The share of the contribution that other income may use. */
  digerOrani: Decimal;
  /** The periods in which it may; none where that is as long as the investment goes on. */
  digerDonemi: number | null;
}

export const ESKI_BELGEDE_DIGER_KAZANC =
  'Diğer faaliyet kazancına uygulanacak katkı payı eski Karar belgesinde yazılıdır; bu oran bilinmediği için diğer kazançta katkı kullanılmadı. Payı Katkı Kullanım Defteri’nin “Kazanç ve rejim” sekmesinde, belgenin indirimli vergi bilgilerine yazın.';

/** Where nobody ticked it, but the certificate's records say so. */
export const SURUYORSA_ISARETLEYIN =
  'Diğer faaliyet kazancında katkı kullanılmadı. Yatırım bu dönemde sürüyorsa belgenin “Yatırım sürüyor” kutusunu işaretleyin; katkı bu kazançta da kullanılır ve vergi düşer. Önceki bir yılda bittiyse belgenin tam işletme tarihini yazın.';

/** A lower rate uses less of the contribution in a year. */
export const GENEL_ORANLA =
  'Kazancın tamamı genel oranla hesaplandı. Üretim ve ihracat kazancının oranı daha düşüktür; katkı o kazançta daha yavaş kullanılır (KVK md. 32/7 ve 8).';

/** Where other income could use more, had more been spent: the text for old certificates isn't among the program's laws. */
export const ESKI_HAK_SINIRI =
  'Diğer faaliyet kazancındaki kullanım, harcamaların o güne kadarki katkısıyla sınırlandı. Eski rejim belgesine kanunun 7555 sayılı Kanundan önceki metni uygulanır; yatırım sürerken daha fazlasına izin veriyorsa vergi daha düşük çıkar. Beyandan önce mali müşavirinizle kontrol edin.';

/** Who gets no reduced rate whatever the certificate says. */
export const FINANS_DISINDA =
  'Finans ve sigortacılık kurumlarının yatırımlarına indirimli oran uygulanmaz (KVK md. 32/A-1)';

/** One investment's loss takes nothing from the earnings of another, whose own tax is reduced. */
export const ZARARSIZ_TOPLAM =
  'Yatırımlardan biri zarar ettiyse dönem kazancına, zararı düşmeden kazanç edenlerin toplamını yazın.';

export const YID_NOTU =
  '3996 sayılı Kanun kapsamında yapılan yatırımlara indirimli oran uygulanmaz, 6428 sayılı Kanun kapsamındakilere uygulanır (KVK md. 32/A-1). Belgenin yatırımı 3996 sayılı Kanun kapsamındaysa belgeyi hesaptan çıkarın.';

/** Gives a legal value by its code; the second text names it for the user. */
type DegerOku = (code: string, label: string) => Decimal | null | undefined;

/** The values of a tax calculation, which remembers what it was asked for. */
export const okuyucu =
  (h: VergiHesap): DegerOku =>
  (code, label) =>
    h.p.sayi(code, label)?.value;

/** None when the ledger lacks one of them. The share printed on a certificate goes before the decree's. */
export function kullanimKurallari(
  oku: DegerOku,
  yeniRejim: boolean,
  decree9903: boolean,
  typedShare?: string | null,
): KullanimKurallari | null {
  const { otherIncomeCap, usagePeriodLimit } = INCENTIVE_PARAMETER_CODES;
  const digerOrani = typedShare
    ? D(typedShare)
    : yeniRejim || decree9903
      ? oku(otherIncomeCap, 'Katkının diğer kazançlarda kullanılabilecek payı')
      : ZERO;
  if (!yeniRejim) return digerOrani ? { azamiDonem: null, digerOrani, digerDonemi: null } : null;
  const azami = oku(usagePeriodLimit, 'İndirimli oranın uygulanabileceği dönem sayısı');
  const periods = oku(
    TESVIK_KODLARI.digerKazancDonemi,
    'Katkının diğer kazançlarda kullanılabileceği dönem sayısı',
  );
  return digerOrani && azami && periods
    ? { azamiDonem: azami.toNumber(), digerOrani, digerDonemi: periods.toNumber() }
    : null;
}

/** So many periods before the end the term is pointed out. */
const SURE_UYARISI = 2;

/** The year's place in the term. Without any earlier use it is the first; else the first one has to be known. */
export const kullanimSuresi = (
  yil: number,
  ilkDonemYili: number | null,
  oncekiKullanim: Decimal,
  azamiDonem: number | null,
  enErkenYil = Number.NEGATIVE_INFINITY,
): SureDurumu => {
  const ilk = ilkDonemYili ?? (oncekiKullanim.isZero() ? yil : null);
  const sure = hesaplaSureDurumu(yil, ilk, azamiDonem, SURE_UYARISI);
  const lasts = sure.risk === 'bilinmiyor' && yil - enErkenYil < (azamiDonem ?? 0);
  return lasts ? { ...sure, risk: 'yok' } : sure;
};

/**
 * Other income gets the reduced rate under the old regime while the investment goes on, under the new one to the end of
 * the fourth period, complete or not (KVK md. 32/A-3-c).
 */
export const digerKazancaAcik = (
  { digerDonemi }: KullanimKurallari,
  yatirimDonemi: boolean,
  sira: number | null,
): boolean => (digerDonemi === null ? yatirimDonemi : (sira ?? Number.POSITIVE_INFINITY) <= digerDonemi);

/** The year's place among them. Where the first year isn't known, it is at most that since the certificate's issue. */
export function digerSirasi(
  { digerDonemi }: KullanimKurallari,
  sira: number | null,
  yil: number,
  enErkenYil = Number.NEGATIVE_INFINITY,
): number | null {
  const most = yil - enErkenYil + 1;
  return sira ?? (digerDonemi !== null && most <= digerDonemi ? most : null);
}

export const ilkYilBilinmiyor = ({ digerDonemi }: KullanimKurallari): string =>
  `Diğer faaliyet kazancında katkı yalnız ilk ${digerDonemi} dönemde kullanılabilir; indirim hakkının kullanılabileceği ilk yıl bilinmiyor. Belgenin indirimli vergi bilgilerinde bu yılı girin.`;

export const DIGER_KAZANC_KAPALI =
  'Diğer faaliyet kazancında katkı kullanılmadı: eski rejimde yatırım sürmüyor ya da yeni rejimin bunun için tanıdığı dönemler doldu.';

/**
 * What is left of the part for other income. It is a share of the whole investment's contribution; that no more is used
 * than has been earned, is a limit of its own (KVK md. 32/A-3-c).
 */
export const digerKazancSiniri = (
  toplamKatki: Decimal,
  { digerOrani }: KullanimKurallari,
  oncekiDiger: Decimal,
): Decimal => sifirAlti(toMoney(toplamKatki.times(digerOrani)).minus(oncekiDiger));

/** What was used before the ledger began may have been other income's, and then left less of its part. */
export const oncekiDigerNotu = (
  no: string,
  oncekiKullanim: Decimal | undefined,
  digerSiniri: Decimal,
  kullanilan: Decimal,
): string[] =>
  oncekiKullanim?.greaterThan(0) &&
  kullanilan.greaterThan(0) &&
  kullanilan.greaterThan(digerSiniri.minus(oncekiKullanim))
    ? [
        `${no}: belgeye yazılan önceki kullanımın ${tlMetni(oncekiKullanim)} kadarı diğer faaliyet kazancının sınırından düşülmedi. Ne kadarı bu kazançtansa sınır o kadar azalır (KVK md. 32/A-3-c); kullanımı ona göre azaltın.`,
      ]
    : [];

/** The contribution arises as money is spent. */
export const sonrakiHarcama = (no: string, tutar: Decimal | undefined): string[] =>
  tutar?.greaterThan(0)
    ? [
        `${no}: dönem sonundan sonra yapılan ${tlMetni(tutar)} harcama bu dönemde katkı doğurmaz; katkısı harcamanın yapıldığı dönemden itibaren kullanılır.`,
      ]
    : [];

/** Earnings of one rate; the reduced rate saves `fark` of each lira. */
export interface KazancDilimi {
  tutar: Decimal;
  fark: Decimal;
}

/** The earnings that a use took at the reduced rate, in the slices' order. */
export function indirimliMatrah(dilimler: readonly KazancDilimi[], kullanilan: Decimal): Decimal {
  let [left, matrah] = [kullanilan, ZERO];
  for (const { tutar, fark } of dilimler) {
    if (fark.lessThanOrEqualTo(0)) continue;
    const part = Decimal.min(tutar, left.dividedBy(fark));
    left = left.minus(part.times(fark));
    matrah = matrah.plus(part);
  }
  return toMoney(matrah);
}

/** One source's use, in kuruş. */
export function kullanim(dilimler: readonly KazancDilimi[], kalanKatki: Decimal, digerKalanSinir?: Decimal) {
  const { talep, kullanilan, sinir } = hesaplaKatkiKullanimi({
    matrah: topla(dilimler.map(({ tutar, fark }) => tutar.times(fark))),
    oranFarki: ONE,
    kalanKatki,
    digerKalanSinir,
  });
  return {
    kullanilan: toMoney(kullanilan),
    kullanilamayan: toMoney(talep).minus(toMoney(kullanilan)),
    matrah: indirimliMatrah(dilimler, kullanilan),
    sinir,
  };
}

/** An expansion's earnings, where they can't be told apart: its share of the fixed assets (KVK md. 32/A-4). */
export function tevsiKazanci(
  h: VergiHesap,
  tevsi: InLira<TesvikInput>['tevsi'],
  prefix = '',
): Decimal | null {
  if (!tevsi) return null;
  const { tevsiYatirim, donemSonuToplamSabitKiymet: assets, donemKazanci } = tevsi;
  if (assets.isZero()) {
    h.uyari(`${prefix}Dönem sonu toplam sabit kıymet sıfır olduğu için tevsi oranlaması yapılmadı.`);
    return null;
  }
  const share = Decimal.min(ONE, tevsiYatirim.dividedBy(assets));
  const kazanc = toMoney(donemKazanci.times(share));
  h.adim(
    `${prefix}Tevsi kazancı = ${tlMetni(donemKazanci)} × ${tlMetni(tevsiYatirim)} ÷ ${tlMetni(assets)} (pay en çok 1) = ${tlMetni(kazanc)}.`,
  );
  return kazanc;
}
