// The position of the Ek-C form: what the company holds in foreign currency against its size.
import { parseIsoDate } from '../../dates/iso-date.ts';
import { Decimal, ZERO } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { src } from '../../money/source-ref.ts';
import {
  DD_KODLARI,
  eksikParametreNedeni,
  okuParametre,
  type ParametreKullanimi,
  parametreDurumu,
  parametreKullanimi,
} from '../../parametre/doviz/parametreler.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatNumberTR } from '../../text/numbers.ts';
import { type DegerlenmisKalem, degerleKalem, type KalemGirdisi } from './kalemler.ts';

/**
 * One candidate for the denominator; a null tutar means not entered, which is kept apart from an
 * entered zero.
 */
export interface PaydaGirdisi {
  etiket: string;
  kaynak: string;
  tutar: Decimal | null;
}

/** The greater of net sales (B) and total assets (C). Why there is none is added to the caller's reasons. */
export function hesaplaPayda(b: PaydaGirdisi, c: PaydaGirdisi, nedenler: string[]): Figure {
  const kaynaklar = [
    src('girdi', 'payda-b', `${b.etiket} (${b.kaynak})`),
    src('girdi', 'payda-c', `${c.etiket} (${c.kaynak})`),
  ];
  const girdiler = [b, c];
  const etiketler = (secilen: readonly PaydaGirdisi[]) => secilen.map(({ etiket }) => etiket);
  // Puts the same reason into the caller's list and into the missing figure, so the two can't
  // differ; eksikler names the inputs to blame.
  const ret = (neden: string, eksikler: readonly PaydaGirdisi[]) => {
    nedenler.push(neden);
    return missing(neden, kaynaklar, etiketler(eksikler), 'para');
  };
  // A Decimal is an object, so an entered zero passes here and only null is caught. One known
  // amount isn't enough: with B = 100 and C unknown, the greater could be any amount from 100 up.
  if (!b.tutar || !c.tutar) {
    const eksikler = girdiler.filter(({ tutar }) => !tutar);
    return ret(
      `${etiketler(eksikler).join(' ve ')} girilmemiş; payda maks{net satış hasılatı; aktif toplamı} olduğu için iki tutar da bilinmeden oran hesaplanamaz. Sıfır varsayılmaz; Gelir İdaresi Başkanlığına verilen en güncel yıllık beyannameden girilmelidir.`,
      eksikler,
    );
  }
  // Must come before the maximum is taken: maks{-5; 100} is 100, which would hide the wrong entry.
  const eksiler = girdiler.filter(({ tutar }) => tutar?.lessThan(0));
  if (eksiler.length)
    return ret(
      `${etiketler(eksiler).join(' ve ')} eksi girilmiş; bu tutarlar eksi olamaz. Tutarı beyannameden yeniden kontrol edin.`,
      eksiler,
    );
  const payda = Decimal.max(b.tutar, c.tutar);
  // With negatives ruled out, a zero maximum means that both are zero. One zero alone is fine:
  // maks{0; 500} gives 500.
  if (payda.isZero())
    return ret(
      `${b.etiket} ve ${c.etiket} sıfır olduğu için payda sıfırdır; sıfır paydayla oran hesaplanamaz.`,
      girdiler,
    );
  const [satis, aktif] = [formatNumberTR(b.tutar, 2), formatNumberTR(c.tutar, 2)];
  return figure(payda, kaynaklar, {
    unit: 'para',
    note: `Payda = maks{B; C}: ${b.etiket} ${satis} TL, ${c.etiket} ${aktif} TL; büyük olan alınır.`,
  });
}

export const POZISYON_UYGUNLUKLARI = ['hesaplanamiyor', 'uygun_degil', 'uygun'] as const;
export type PozisyonUygunlugu = (typeof POZISYON_UYGUNLUKLARI)[number];

export const POZISYON_UYGUNLUK_ADLARI: Readonly<Record<PozisyonUygunlugu, string>> = {
  hesaplanamiyor: 'Hesaplanamıyor',
  uygun_degil: 'Uygun değil',
  uygun: 'Uygun',
};

export interface PozisyonGirdisi {
  kalemler: readonly KalemGirdisi[];
  formTarihi: string;
  netSatis: PaydaGirdisi;
  aktifToplami: PaydaGirdisi;
  /** The user says that the form has no items. */
  kalemYokOnayi: boolean;
}

export interface PozisyonSonucu {
  kalemler: DegerlenmisKalem[];
  pay: Figure;
  payda: Figure;
  oran: Figure;
  /** The highest ratio with which a company may use the support. */
  esik: Figure;
  uygunluk: PozisyonUygunlugu;
  /** Why the ratio can't be told, or why the company doesn't qualify. */
  nedenler: string[];
  parametreler: ParametreKullanimi[];
}

function kalemToplami(kalemler: readonly DegerlenmisKalem[], kalemYokOnayi: boolean, nedenler: string[]) {
  // An empty list is unknown until the user confirms it. Once confirmed, it runs on to the sum
  // below, which starts at ZERO, so the total is a known 0 and not a missing figure.
  if (!kalemler.length && !kalemYokOnayi) {
    const neden =
      'Ek-C kalemi girilmemiş. Döviz varlıklarını Ek-C pozisyonu sekmesinde girin; formda kalem yoksa bunu dosya bilgilerinde onaylayın.';
    nedenler.push(neden);
    return missing(neden, [], ['Ek-C kalemleri'], 'para');
  }
  const kaynaklar = kalemler.flatMap(({ tlKarsiligi }) => tlKarsiligi.sources);
  // One item without a value withholds the whole total, since a sum of the rest would leave part
  // of the holdings out of the ratio.
  const eksikler = kalemler.filter(({ tlKarsiligi }) => !tlKarsiligi.value);
  if (eksikler.length) {
    nedenler.push(
      ...eksikler.map(({ aciklama, turAdi, sorunlar }) => `${aciklama || turAdi}: ${sorunlar.join(' ')}`),
    );
    const adlar = eksikler.map(({ aciklama, turAdi }) => aciklama || turAdi);
    return missing(
      `TL karşılığı hesaplanamayan kalemler var: ${adlar.join(', ')}.`,
      kaynaklar,
      adlar,
      'para',
    );
  }
  // The fallback to ZERO only satisfies the type: items without a value have already led to a
  // return above.
  const toplam = kalemler.reduce((sum, { tlKarsiligi }) => sum.plus(tlKarsiligi.value ?? ZERO), ZERO);
  return figure(toplam, kaynaklar, { unit: 'para' });
}

export function hesaplaPozisyon(
  { kalemler: girdiler, formTarihi, netSatis, aktifToplami, kalemYokOnayi }: PozisyonGirdisi,
  parametreler: ParameterSet,
): PozisyonSonucu {
  // One array that the steps below fill in turn, so their order is the order in which the user
  // reads the reasons.
  const nedenler: string[] = [];
  const ortakSorun =
    parseIsoDate(formTarihi) === null
      ? 'Dosyanın Ek-C düzenleme tarihi okunamadığı için kur tarihi denetlenemedi; dosyanın tarihini düzeltin.'
      : null;
  const kalemler = girdiler.map((kalem) => degerleKalem(kalem, formTarihi, ortakSorun));
  const pay = kalemToplami(kalemler, kalemYokOnayi, nedenler);
  const payda = hesaplaPayda(netSatis, aktifToplami, nedenler);
  // The ratio cites the two totals, not their inputs; the first doubt found among the items'
  // sources is handed on so that it isn't lost at this level.
  const kaynaklar = [
    src('hesap', 'ek-c-pay', 'Ek-C kalemlerinin TL toplamı', {
      doubt: pay.sources.find(({ doubt }) => doubt)?.doubt,
    }),
    src('hesap', 'ek-c-payda', 'Net satış hasılatı ile aktif toplamının büyüğü'),
  ];
  // A total of 250 against a denominator of 1000 gives 0.25. hesaplaPayda returns a missing figure
  // for zero, so the division can't be by zero. If both sides are missing, the names of both
  // sides' gaps are joined.
  const oran =
    pay.value && payda.value
      ? figure(pay.value.div(payda.value), kaynaklar, { unit: 'oran' })
      : missing(nedenler.join(' '), kaynaklar, [...(pay.missing ?? []), ...(payda.missing ?? [])], 'oran');

  const okuma = okuParametre(parametreler, DD_KODLARI.azamiPozisyonOrani, formTarihi);
  const esikNedeni = okuma.deger ? null : eksikParametreNedeni(okuma, formTarihi);
  // Added only after oran was built, because oran joins the whole list as its own reason and a
  // missing threshold doesn't stop the ratio from being computed.
  if (esikNedeni) nedenler.push(esikNedeni);
  const esik = okuma.deger
    ? figure(okuma.deger, [okuma.kaynak], { unit: 'oran', ...parametreDurumu(okuma) })
    : missing(esikNedeni ?? '', [okuma.kaynak], [okuma.code], 'oran');

  const uygunluk = uygunlukOf(oran, esik);
  // The comparison used the full figures, while the message shows four decimals, so a very narrow
  // excess can print as two equal numbers.
  if (uygunluk === 'uygun_degil' && oran.value && esik.value)
    nedenler.push(
      `Ek-C oranı (${formatNumberTR(oran.value, 4)}) en yüksek oranı (${formatNumberTR(esik.value, 4)}) aşıyor; bu pozisyonla destekten yararlanılamaz.`,
    );
  return {
    kalemler,
    pay,
    payda,
    oran,
    esik,
    uygunluk,
    nedenler,
    parametreler: parametreKullanimi([okuma]),
  };
}

/**
 * The limit itself still qualifies: with a threshold of 0.10, a ratio of 0.10 is 'uygun' and
 * 0.1001 is 'uygun_degil'. A ratio of zero is a Decimal object and therefore counts as known.
 */
function uygunlukOf(oran: Figure, esik: Figure): PozisyonUygunlugu {
  if (!oran.value || !esik.value) return 'hesaplanamiyor';
  return oran.value.lessThanOrEqualTo(esik.value) ? 'uygun' : 'uygun_degil';
}
