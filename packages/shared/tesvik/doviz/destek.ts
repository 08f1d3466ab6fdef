// The support of one sale of currency, compared with what the limits still allow.
import { Decimal, ZERO } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import type { DdIslemTuru } from '../../parametre/doviz/islem-turleri.ts';
import {
  DD_KODLARI,
  destekOraniKodu,
  eksikParametreNedeni,
  type OkumaDurumu,
  okuParametre,
  type ParametreKullanimi,
  type ParametreOkumasi,
  parametreDurumu,
  parametreKullanimi,
} from '../../parametre/doviz/parametreler.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatMoney, formatTRY } from '../../text/display.ts';
import { formatNumberTR } from '../../text/numbers.ts';
import { isKurBirimi, KUR_BIRIMI_SORUNU, kurEtiketi, kurMetni } from './kalemler.ts';
import { kosulDenetimi, lehtarAyri } from './kosullar.ts';
import { DD_LIMIT_TURU_ADLARI, type LimitTuru } from './limit.ts';

/** Is kept with every frozen calculation. */
export const DOVIZ_DONUSUM_HESAP_SURUMU = 'doviz-donusum-1';

/**
 * Only a proved deduction lowers the net support; the others are listed beside the result so that
 * they stay visible.
 */
export interface Kesinti {
  ad: string;
  tutar: Decimal;
  /** Proved by a document. */
  dogrulandi: boolean;
}

export interface DestekGirdisi {
  tur: DdIslemTuru;
  islemTarihi: string;
  paraBirimi: string;
  tutar: Decimal;
  /** The rate of the sale, never that of the form. */
  kur: Decimal | null;
  /**
   * How many units of the currency the rate is quoted for; the lira amount is divided by it.
   */
  kurBirimi: number;
  kurKaynagi: string | null;
  /** None for the ledger's rate. */
  komisyonOrani: Decimal | null;
  kesintiler: readonly Kesinti[];
  anaparaLehtari: string | null;
  destekLehtari: string | null;
  /**
   * This rest and the next are in lira. Null means unknown, while zero means used up, and the two
   * lead to different answers.
   */
  kalanSatisLimiti: Decimal | null;
  kalanDestekTavani: Decimal | null;
  /** Some use is unknown, so less is left: such a rest can show an excess but no fit. */
  kalanKismi?: boolean;
  formTarihi: string | null;
  dayanakTarihi: string | null;
}

export interface DestekKalemleri {
  satisTl: Figure;
  brutDestek: Figure;
  komisyon: Figure;
  dogrulanmisKesinti: Figure;
  netDestek: Figure;
}

export const LIMIT_KARSILASTIRMALARI = ['yeterli', 'asiyor', 'bilinmiyor'] as const;
export type LimitKarsilastirmasi = (typeof LIMIT_KARSILASTIRMALARI)[number];

export interface DestekSonucu {
  talep: DestekKalemleri;
  oran: Figure;
  komisyonOrani: Figure;
  /**
   * An excess is reported even when the other limit is unknown, but a fit needs both.
   */
  limitDurumu: LimitKarsilastirmasi;
  baglayiciLimit: LimitTuru | null;
  /** The largest sale that the limits allow. */
  teorik: (DestekKalemleri & { satisTutariParaBirimi: Figure }) | null;
  gerekliDegisiklik: string | null;
  dogrulanmamisKesintiler: Pick<Kesinti, 'ad' | 'tutar'>[];
  tahsilat: {
    anapara: Figure;
    destek: Figure;
    anaparaLehtari: string | null;
    destekLehtari: string | null;
    ayriLehtar: boolean;
    /** None when the two go to different hands. */
    toplam: Figure | null;
  };
  kosulIhlalleri: string[];
  uyarilar: string[];
  parametreler: ParametreKullanimi[];
  hesapSurumu: string;
}

const ANAPARA_NOTU = 'Anapara: satılan dövizin TL karşılığı (dönüşüm kuruyla).';

interface KalemHesabi {
  satisTl: Decimal;
  oran: Decimal;
  komisyonOrani: Decimal;
  kesintiler: readonly Kesinti[];
  kaynaklar: readonly SourceRef[];
  durum: OkumaDurumu;
}

/**
 * With a sale of 100,000, a rate of 0.02, a commission of 0.05 and a proved deduction of 100, the
 * gross support is 2,000, the commission 100 and the net 1,800. The commission is taken from the
 * support, not from the sale.
 */
function kalemleriHesapla({
  satisTl,
  oran,
  komisyonOrani,
  kesintiler,
  kaynaklar,
  durum,
}: KalemHesabi): DestekKalemleri {
  const brut = satisTl.times(oran);
  const komisyon = brut.times(komisyonOrani);
  const kesinti = kesintiler
    .filter(({ dogrulandi }) => dogrulandi)
    .reduce((sum, { tutar }) => sum.plus(tutar), ZERO);
  // The sale and the deductions do not rest on a ledger rate, so they go without its status; the
  // amounts made by orana inherit it.
  const kesin = (tutar: Decimal) => figure(tutar, kaynaklar, { unit: 'para' });
  const orana = (tutar: Decimal) => figure(tutar, kaynaklar, { unit: 'para', ...durum });
  return {
    satisTl: kesin(satisTl),
    brutDestek: orana(brut),
    komisyon: orana(komisyon),
    dogrulanmisKesinti: kesin(kesinti),
    netDestek: orana(brut.minus(komisyon).minus(kesinti)),
  };
}

/**
 * The lira amount of the sale is kept when the exchange rate is known, even though a missing
 * support or commission rate leaves the rest without values.
 */
function eksikKalemler(
  neden: string,
  kaynaklar: readonly SourceRef[],
  eksikler: readonly string[],
  satisTl: Decimal | null,
): DestekKalemleri {
  const eksik = missing(neden, kaynaklar, eksikler, 'para');
  return {
    satisTl: satisTl ? figure(satisTl, kaynaklar, { unit: 'para' }) : eksik,
    brutDestek: eksik,
    komisyon: eksik,
    dogrulanmisKesinti: eksik,
    netDestek: eksik,
  };
}

/** What is wanting for the lira amount of the sale. */
function kurEksigi({ kur, kurBirimi }: DestekGirdisi): string | null {
  // The checks go from absent to not positive to a wrong unit, and the first failure is the reason
  // shown. Null means that the rate can be used.
  if (!kur) return 'İşlem kuru girilmemiş; kur olmadan satışın TL karşılığı hesaplanamaz.';
  if (!kur.greaterThan(0)) return 'İşlem kuru sıfırdan büyük olmalıdır.';
  return isKurBirimi(kurBirimi) ? null : KUR_BIRIMI_SORUNU;
}

export function hesaplaDestek(girdi: DestekGirdisi, parametreler: ParameterSet): DestekSonucu {
  const { tur, islemTarihi, paraBirimi, tutar, kur, kurBirimi, kesintiler } = girdi;
  const kurNedeni = kurEksigi(girdi);
  // A sale of 2,500 at 40 for 1 unit gives 100,000 lira. Null here goes together with a reason in
  // kurNedeni.
  const satisTl = kur && !kurNedeni ? tutar.times(kur).div(kurBirimi) : null;
  const oranOkumasi = okuParametre(parametreler, destekOraniKodu(tur), islemTarihi);
  // An entered commission rate wins, even one of 0, since it is an object and not a plain number.
  // The ledger is then not read, so its parameter is neither listed as used nor reported as
  // missing.
  const komisyonOkumasi = girdi.komisyonOrani
    ? null
    : okuParametre(parametreler, DD_KODLARI.komisyonOrani, islemTarihi);
  const okumalar = komisyonOkumasi ? [oranOkumasi, komisyonOkumasi] : [oranOkumasi];
  const oran = oranOkumasi.deger;
  const komisyonOrani = girdi.komisyonOrani ?? komisyonOkumasi?.deger ?? null;
  const komisyonKaynagi =
    komisyonOkumasi?.kaynak ??
    src('girdi', 'komisyon-orani', `İşlemde yazılan komisyon oranı ${kurMetni(komisyonOrani ?? ZERO)}`);
  const kaynaklar = [
    src('girdi', 'satis-tutari', `Satılan döviz: ${formatNumberTR(tutar, 2)} ${paraBirimi}`),
    ...(kur
      ? [src('kur', 'islem-kuru', kurEtiketi(`${paraBirimi} işlem kuru`, kur, kurBirimi, girdi.kurKaynagi))]
      : []),
    oranOkumasi.kaynak,
    komisyonKaynagi,
  ];
  // The conditions are checked before any amount, so violations are reported even when the
  // calculation cannot be done.
  const { ihlaller, uyarilar } = kosulDenetimi(girdi);
  const dogrulanmamisKesintiler = kesintiler
    .filter(({ dogrulandi }) => !dogrulandi)
    .map(({ ad, tutar }) => ({ ad, tutar }));
  const ortak = {
    dogrulanmamisKesintiler,
    kosulIhlalleri: ihlaller,
    parametreler: parametreKullanimi(okumalar),
    hesapSurumu: DOVIZ_DONUSUM_HESAP_SURUMU,
  };

  // From here on all three values are known, which the calculations below rely on. A rate of zero
  // passes, because only null is absent.
  if (!satisTl || !oran || !komisyonOrani) {
    const eksikOkumalar = okumalar.filter(({ deger }) => !deger);
    // Collects each missing item at once, so the user need not fill one gap to learn of the next.
    // At least one reason is present in this branch.
    const neden = [kurNedeni, ...eksikOkumalar.map((okuma) => eksikParametreNedeni(okuma, islemTarihi))]
      .filter(Boolean)
      .join(' ');
    const eksikler = [...(kurNedeni ? ['İşlem kuru'] : []), ...eksikOkumalar.map(({ code }) => code)];
    return {
      ...ortak,
      talep: eksikKalemler(neden, kaynaklar, eksikler, satisTl),
      oran: missing(neden, [oranOkumasi.kaynak], eksikler, 'oran'),
      komisyonOrani: missing(neden, [komisyonKaynagi], eksikler, 'oran'),
      limitDurumu: 'bilinmiyor',
      baglayiciLimit: null,
      teorik: null,
      gerekliDegisiklik: null,
      tahsilat: {
        ...lehtarlar(girdi),
        anapara: satisTl
          ? figure(satisTl, kaynaklar, { unit: 'para', note: ANAPARA_NOTU })
          : missing(neden, kaynaklar, eksikler, 'para'),
        destek: missing(neden, kaynaklar, eksikler, 'para'),
        toplam: null,
      },
      uyarilar: [...uyarilar, neden],
    };
  }

  // An entered commission rate is not among the readings, so the common status then depends on the
  // support rate alone.
  const durum = parametreDurumu(...okumalar);
  // Fixes all inputs but the sale, so that the requested sale and the largest fitting one are
  // worked out by the same formula and stay comparable.
  const hesap = (satis: Decimal) =>
    kalemleriHesapla({ satisTl: satis, oran, komisyonOrani, kesintiler, kaynaklar, durum });
  const talep = hesap(satisTl);
  const limit = limitKarsilastir(girdi, satisTl, oran, hesap);
  if (limit.limitDurumu === 'bilinmiyor')
    uyarilar.push(
      'Kalan limit bilinmediği için satışın limite sığıp sığmadığı söylenemiyor; limiti bankanızdan teyit edin.',
    );
  if (durum.note) uyarilar.push(durum.note);
  return {
    ...ortak,
    ...limit,
    talep,
    oran: figure(oran, [oranOkumasi.kaynak], { unit: 'oran', ...parametreDurumu(oranOkumasi) }),
    komisyonOrani: figure(komisyonOrani, [komisyonKaynagi], {
      unit: 'oran',
      ...komisyonDurumu(komisyonOkumasi),
    }),
    tahsilat: tahsilatOf(girdi, talep),
    uyarilar,
  };
}

/**
 * A rate typed in for the sale has no ledger reading whose status could weaken it, so it counts as
 * final.
 */
const komisyonDurumu = (okuma: ParametreOkumasi | null): OkumaDurumu =>
  okuma ? parametreDurumu(okuma) : { status: 'kesin' };

const lehtarlar = ({ anaparaLehtari, destekLehtari }: DestekGirdisi) => ({
  anaparaLehtari,
  destekLehtari,
  ayriLehtar: lehtarAyri(anaparaLehtari, destekLehtari),
});

/**
 * Principal and support are listed apart. The total takes over the status and sources of the net
 * support, the less certain of its two parts, and is left out when the recipients differ.
 */
function tahsilatOf(girdi: DestekGirdisi, { satisTl, netDestek }: DestekKalemleri): DestekSonucu['tahsilat'] {
  const { ayriLehtar, ...adlar } = lehtarlar(girdi);
  const toplam = satisTl.value && netDestek.value && satisTl.value.plus(netDestek.value);
  return {
    ...adlar,
    ayriLehtar,
    anapara: { ...satisTl, note: ANAPARA_NOTU },
    destek: netDestek,
    toplam: !ayriLehtar && toplam ? { ...netDestek, value: toplam } : null,
  };
}

type LimitSonucu = Pick<DestekSonucu, 'limitDurumu' | 'baglayiciLimit' | 'teorik' | 'gerekliDegisiklik'>;

/**
 * Compares the sale with both limits and, on an excess, names the one that allows the smaller
 * sale. hesap is then run again for the amount that fits.
 */
function limitKarsilastir(
  { tutar, paraBirimi, kalanSatisLimiti, kalanDestekTavani, kalanKismi }: DestekGirdisi,
  satisTl: Decimal,
  oran: Decimal,
  hesap: (satisTl: Decimal) => DestekKalemleri,
): LimitSonucu {
  // Each limit is also expressed as the largest sale it allows, because lira of sale and lira of
  // support cannot be compared directly. A support rest of 1,500 at 0.02 allows a sale of 75,000.
  // At a rate of zero there is nothing to divide by, so the support limit sets no largest sale.
  const sinirlar: { tur: LimitTuru; istenen: Decimal; kalan: Decimal | null; enCokSatis: Decimal | null }[] =
    [
      { tur: 'satis', istenen: satisTl, kalan: kalanSatisLimiti, enCokSatis: kalanSatisLimiti },
      {
        tur: 'destek',
        istenen: satisTl.times(oran),
        kalan: kalanDestekTavani,
        enCokSatis: kalanDestekTavani && oran.greaterThan(0) ? kalanDestekTavani.div(oran) : null,
      },
    ];
  // For a sale of 100,000 at 0.02 with rests of 80,000 and 1,500, both limits are exceeded. The
  // support limit binds, since 75,000 is less than 80,000. Unknown rests drop out here and are
  // dealt with below.
  const [baglayan] = sinirlar
    .flatMap(({ kalan, enCokSatis, ...sinir }) =>
      kalan && enCokSatis && sinir.istenen.greaterThan(kalan) ? { ...sinir, kalan, enCokSatis } : [],
    )
    .sort((a, b) => a.enCokSatis.comparedTo(b.enCokSatis));
  if (!baglayan) {
    // No excess proves a fit only if both rests are known in full.
    const bilinmiyor = kalanKismi || sinirlar.some(({ kalan }) => !kalan);
    return {
      limitDurumu: bilinmiyor ? 'bilinmiyor' : 'yeterli',
      baglayiciLimit: null,
      teorik: null,
      gerekliDegisiklik: null,
    };
  }
  const { tur, istenen, kalan, enCokSatis } = baglayan;
  // A rest below zero is shown as zero in the message.
  const asim = `${DD_LIMIT_TURU_ADLARI[tur]} aşılıyor: gereken ${formatTRY(istenen)}, kalan ${formatTRY(Decimal.max(kalan, ZERO))}.`;
  // Rounded down: a cent more would not fit.
  const sigan = tutar.times(enCokSatis).div(satisTl).toDecimalPlaces(2, Decimal.ROUND_DOWN);
  const asiyor = { limitDurumu: 'asiyor', baglayiciLimit: tur } as const;
  // Less than a cent of currency left also ends here, because rounding down turns it into zero.
  if (!sigan.greaterThan(0))
    return {
      ...asiyor,
      teorik: null,
      gerekliDegisiklik: `${asim} Bu dönemde desteklenecek satış için limit kalmadı.`,
    };
  // The lira amount is derived again from the rounded currency amount, so the two agree: 2,500
  // units for 100,000 lira, cut to 1,875 units, give 75,000. The proved deductions are taken off
  // in full here too, not in proportion.
  const teorik = hesap(satisTl.times(sigan).div(tutar));
  return {
    ...asiyor,
    teorik: {
      ...teorik,
      satisTutariParaBirimi: figure(sigan, teorik.satisTl.sources, { unit: 'para' }),
    },
    gerekliDegisiklik: `${asim} Limite sığması için satış en çok ${formatMoney(sigan, paraBirimi, { showCode: true })} olabilir.`,
  };
}
