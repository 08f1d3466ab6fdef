// What bounds the use of a certificate's contribution in one period (KVK md. 32/A).
import { D, Decimal, ONE, toMoney, ZERO } from '../../money/decimal.ts';
import { INCENTIVE_PARAMETER_CODES } from '../../tesvik/yatirim/parameter-codes.ts';
import { hesaplaKatkiKullanimi } from '../../tesvik/yatirim/use-capping.ts';
import type { VergiHesap } from '../hesap/context.ts';
import type { InLira } from '../hesap/inputs.ts';
import { tlMetni } from '../hesap/texts.ts';
import { TESVIK_KODLARI } from '../parameter-codes.ts';
import type { TesvikInput } from '../tesvik-input.ts';

export interface KullanimKurallari {
  /** The periods in which the reduced rate applies; none under the old regime. */
  azamiDonem: number | null;
  /** The share of the contribution that other income may use. */
  digerOrani: Decimal;
  /** The periods in which it may; none where that is as long as the investment goes on. */
  digerDonemi: number | null;
}

export const ESKI_BELGEDE_DIGER_KAZANC =
  'Diğer faaliyet kazancına uygulanacak katkı payı eski Karar belgesinde yazılıdır; bu oran bilinmediği için diğer kazançta katkı kullanılmadı.';

/** None when the ledger lacks one of them. The share printed on a certificate goes before the decree's. */
export function kullanimKurallari(
  h: VergiHesap,
  yeniRejim: boolean,
  decree9903: boolean,
  typedShare?: string | null,
): KullanimKurallari | null {
  const { otherIncomeCap, usagePeriodLimit } = INCENTIVE_PARAMETER_CODES;
  const digerOrani = typedShare
    ? D(typedShare)
    : yeniRejim || decree9903
      ? h.p.sayi(otherIncomeCap, 'Katkının diğer kazançlarda kullanılabilecek payı')?.value
      : ZERO;
  if (!yeniRejim) return digerOrani ? { azamiDonem: null, digerOrani, digerDonemi: null } : null;
  const azami = h.p.sayi(usagePeriodLimit, 'İndirimli oranın uygulanabileceği dönem sayısı')?.value;
  const periods = h.p.sayi(
    TESVIK_KODLARI.digerKazancDonemi,
    'Katkının diğer kazançlarda kullanılabileceği dönem sayısı',
  )?.value;
  return digerOrani && azami && periods
    ? { azamiDonem: azami.toNumber(), digerOrani, digerDonemi: periods.toNumber() }
    : null;
}

/** One source's use, in kuruş. */
export function kullanim(
  matrah: Decimal,
  oranFarki: Decimal,
  kalanKatki: Decimal,
  digerKalanSinir?: Decimal,
) {
  const { talep, kullanilan, sinir } = hesaplaKatkiKullanimi({
    matrah,
    oranFarki,
    kalanKatki,
    digerKalanSinir,
  });
  return {
    kullanilan: toMoney(kullanilan),
    kullanilamayan: toMoney(talep).minus(toMoney(kullanilan)),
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
