// What the reduced-rate calculation records of each certificate. `null` stands for one that was not computed.
import { type Decimal, toMoney, ZERO } from '../../money/decimal.ts';
import { decimalToMinor } from '../../money/minor.ts';
import { EMPTY_VALUE } from '../../text/display.ts';
import { fark, topla } from '../hesap/arithmetic.ts';
import { sutunlar, type VergiTablosu } from '../hesap/result.ts';
import { oranHucre, paraHucre } from '../hesap/texts.ts';
import type { OzelKazanc } from '../kurumlar/slices.ts';
import { POOL_BASIS_LABELS } from './certificates.ts';
import { type BelgeHesabi, type Kaynak, toplamOf } from './distribution.ts';
import { rejimMetni } from './regime.ts';
import type { SureDurumu } from './use-capping.ts';

/**
 * A certificate with a reason in `neden` took no part in the distribution, and `blocked` voids the
 * results of all of them. Both give null here, so that initial zeros never pass for results.
 */
const computed = (hesap: BelgeHesabi, blocked: boolean) => (blocked || hesap.neden ? null : hesap);

/** What the contribution ledger still lacks of the year's use. */
const defterFarki = ({ kullanim, belge }: BelgeHesabi, source: Kaynak) =>
  kullanim[source].minus(belge.zincir[source]);

/**
 * The order of the checks matters: each later text relies on values that the earlier ones have
 * ruled out as missing. With `sira` 3, `azami` 10 and `kalanDonem` 7 it gives "3. dönem / azami 10
 * (7 dönem kaldı)".
 */
function sureMetni({ risk, sira, azami, kalanDonem }: SureDurumu): string {
  // Goes first, so that an unknown first period isn't reported as a right without a limit or with
  // time left.
  if (risk === 'bilinmiyor') return 'Hesaplanamadı (hakkın kullanılabileceği ilk dönem bilinmiyor)';
  if (azami === null) return 'Eski rejim: azami dönem sınırı yok';
  if (sira === null) return `Azami ${azami} dönem; süre dolmadı`;
  return `${sira}. dönem / azami ${azami} (${risk === 'doldu' ? 'süre doldu' : `${kalanDonem} dönem kaldı`})`;
}

/**
 * Excluded and blocked certificates keep their row, with number and regime but no computed
 * amounts.
 */
export const hareketTablosu = (
  belgeler: readonly BelgeHesabi[],
  blocked: boolean,
  senaryo: string,
  genel?: Decimal,
): VergiTablosu => ({
  key: 'belgeHareketi',
  title: `${senaryo}: belge bazlı katkı hareketi`,
  columns: sutunlar({
    belge: ['Belge', 'metin'],
    rejim: ['Rejim (tarihlerden türetildi)', 'metin'],
    indirimliOran: ['İndirimli oran', 'oran'],
    yatirimKazanci: ['Yatırım kazancı (kümülatif)', 'para'],
    digerKazanc: ['Diğer faaliyet kazancı (kümülatif)', 'para'],
    kumulatifKullanim: ['Kullanılan katkı (kümülatif)', 'para'],
    defterFarki: ['Deftere yazılacak fark', 'para'],
    kullanilamayan: ['Sınır nedeniyle kullanılamayan', 'para'],
    yanan: ['Yanan', 'para'],
    kalan: ['Dönem sonu kalan', 'para'],
  }),
  rows: belgeler.map((hesap) => {
    const done = computed(hesap, blocked);
    // `done.fark` is what the certificate takes off the general rate: with 0.25 and a reduction
    // share of 0.60 it is 0.15, which leaves a reduced rate of 0.10. The ledger difference nets
    // both sources: 100 and 20 used against 70 and 25 in the ledger give 30 - 5 = 25, while
    // `belgeEki` keeps the two apart.
    return {
      belge: hesap.belge.no,
      rejim: rejimMetni(hesap.rejim),
      indirimliOran: oranHucre(fark(genel, done?.fark)),
      yatirimKazanci: paraHucre(done?.kazanc.yatirim),
      digerKazanc: paraHucre(done?.kazanc.diger),
      kumulatifKullanim: paraHucre(done && toplamOf(done.kullanim)),
      defterFarki: paraHucre(done && defterFarki(done, 'yatirim').plus(defterFarki(done, 'diger'))),
      kullanilamayan: paraHucre(done?.kullanilamayan),
      yanan: paraHucre(done?.yanan),
      kalan: paraHucre(done?.kalan),
    };
  }),
});

/**
 * Pool and earlier use come from the certificate itself, so they show even when the calculation is
 * blocked; increase and remainder need a computed result.
 */
export const takipTablosu = (belgeler: readonly BelgeHesabi[], blocked: boolean): VergiTablosu => ({
  key: 'belgeTakip',
  title: 'Belge bazlı kalan hak, süre ve riskler',
  columns: sutunlar({
    belge: ['Belge', 'metin'],
    durum: ['Durum', 'metin'],
    hak: ['Katkı havuzu', 'para'],
    hakTuru: ['Hak türü', 'metin'],
    artis: ['Yeniden değerleme artışı', 'para'],
    oncekiKullanim: ['Önceki yıllarda kullanılan', 'para'],
    kalan: ['Dönem sonu kalan', 'para'],
    sure: ['Süre', 'metin'],
    not: ['Not', 'metin'],
  }),
  rows: belgeler.map((hesap) => {
    const { belge, neden, sure, sinirlar } = hesap;
    // An excluded certificate shows no duration: `belgeHesabi` looks up no limits for it, and the
    // null maximum would read as an old regime without one. Earlier use is tested against a null
    // pool only; a pool of zero is still an object and shows it.
    return {
      belge: belge.no,
      durum: neden ?? (belge.durum === 'tamamlandi' ? 'Tamamlandı (hak sürer)' : 'Etkin'),
      hak: paraHucre(belge.havuz),
      hakTuru: POOL_BASIS_LABELS[belge.havuzTuru ?? 'bilinmiyor'],
      artis: paraHucre(computed(hesap, blocked)?.artis),
      oncekiKullanim: paraHucre(belge.havuz && toplamOf(belge.oncekiYillar)),
      kalan: paraHucre(computed(hesap, blocked)?.kalan),
      sure: neden ? EMPTY_VALUE : sureMetni(sure),
      not: sinirlar.join(' ') || EMPTY_VALUE,
    };
  }),
});

/** Saved with the calculation: the contribution ledger is written from it. */
export function belgeEki(hesap: BelgeHesabi, blocked: boolean) {
  const done = computed(hesap, blocked);
  // A missing amount is saved as 0, so a zero alone doesn't tell whether the certificate was
  // computed.
  const minor = (amount: Decimal | null | undefined) => decimalToMinor(toMoney(amount ?? ZERO));
  // Earnings without a special kind count in neither sum: parts of 100 with a null `kazanc` and 40
  // of `uretim` give a cumulative 140, but 40 here.
  const ofKind = (source: Kaynak, kind: OzelKazanc) =>
    minor(
      done && topla(done.dilimler[source].filter(({ kazanc }) => kazanc === kind).map(({ tutar }) => tutar)),
    );
  // `dahil` tells a computed zero from a missing one, and `kalanMinor` stays null where nothing
  // was computed. The certificate's own reason goes before the general one. Ledger differences may
  // be negative: 50 used against 80 recorded gives -30.
  return {
    belgeId: hesap.belge.girdi.belgeId,
    belgeNo: hesap.belge.no,
    dahil: done !== null,
    neden: hesap.neden ?? (blocked ? 'Eksik bilgi nedeniyle hesap tamamlanamadı.' : null),
    yatirimKumulatifMinor: minor(done?.kazanc.yatirim),
    digerKumulatifMinor: minor(done?.kazanc.diger),
    yatirimUretimMinor: ofKind('yatirim', 'uretim'),
    yatirimIhracatMinor: ofKind('yatirim', 'ihracat'),
    digerUretimMinor: ofKind('diger', 'uretim'),
    digerIhracatMinor: ofKind('diger', 'ihracat'),
    yatirimKullanimMinor: minor(done?.kullanim.yatirim),
    digerKullanimMinor: minor(done?.kullanim.diger),
    yatirimDefterFarkiMinor: minor(done && defterFarki(done, 'yatirim')),
    digerDefterFarkiMinor: minor(done && defterFarki(done, 'diger')),
    yananMinor: minor(done?.yanan),
    kullanilamayanMinor: minor(done?.kullanilamayan),
    kalanMinor: done && minor(done.kalan),
  };
}
