/*
 * Values the lines of the position form in lira. degerleKalem looks up the line's kind, gathers
 * every problem with its amount, unit, rate and date, and computes a value only if there is none;
 * the signed results can then be added up. Amounts stay positive on entry, since the sign belongs
 * to the kind. Problems are returned as sentences for the user, not thrown.
 */
import type { Doubted } from '../../data/repeated.ts';
import type { Decimal } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { formatNumberTR } from '../../text/numbers.ts';
import { kurTarihiSorunlari } from './tarihler.ts';

/** The lines of the Ek-C formula. Amounts are entered without a sign: the line gives it (Ek-C note 8). */
export const DD_KALEM_TURLERI = [
  { kod: 'kasa', ad: 'Kasa', etki: 1 },
  { kod: 'alinan_cekler', ad: 'Alınan çekler', etki: 1 },
  { kod: 'bankalar', ad: 'Bankalar', etki: 1 },
  { kod: 'verilen_cekler', ad: 'Verilen çekler', etki: -1 },
  { kod: 'diger_hazir_degerler', ad: 'Diğer hazır değerler', etki: 1 },
  { kod: 'menkul_kiymetler', ad: 'Menkul kıymetler', etki: 1 },
  { kod: 'ortak_alacaklari', ad: 'Ortaklardan alacaklar', etki: 1 },
] as const;

/**
 * Typed as plain strings, so that a code of unknown origin can be looked up with includes.
 */
export const DD_KALEM_TURU_KODLARI: readonly string[] = DD_KALEM_TURLERI.map(({ kod }) => kod);

/** Lines of the balance sheet that the formula leaves out. */
export const DD_ESKI_KALEM_TURLERI: readonly string[] = [
  'alicilar',
  'alacak_senetleri',
  'banka_kredileri',
  'saticilar',
  'borc_senetleri',
];

export interface KalemGirdisi extends Doubted {
  id: string;
  tur: string;
  aciklama: string;
  paraBirimi: string;
  tutar: Decimal;
  kur: Decimal | null;
  /** For so many units of the currency the rate is quoted. */
  kurBirimi: number;
  degerlemeTarihi: string | null;
  kurKaynagi: string | null;
  kaynakEtiketi: string;
}

/**
 * The three omitted fields are not lost: they go into the sources of tlKarsiligi.
 */
export interface DegerlenmisKalem extends Omit<KalemGirdisi, 'kurKaynagi' | 'kaynakEtiketi' | 'doubt'> {
  turAdi: string;
  /** The sign with which the amount enters the formula. */
  etki: 1 | -1 | null;
  tlKarsiligi: Figure;
  /**
   * Empty exactly when tlKarsiligi has a value.
   */
  sorunlar: string[];
}

/**
 * Undefined for a code outside the formula, old kinds included.
 */
export const kalemTuru = (kod: string) => DD_KALEM_TURLERI.find((tur) => tur.kod === kod);

/** A rate with all its digits. */
export const kurMetni = (kur: Decimal): string => formatNumberTR(kur, kur.decimalPlaces());

/** "USD kuru 40,5 (1 birim için); kaynak: banka dekontu" */
export const kurEtiketi = (ad: string, kur: Decimal, birim: number, kaynak: string | null): string =>
  `${ad} ${kurMetni(kur)} (${birim} birim için)${kaynak ? `; kaynak: ${kaynak}` : ''}`;

export const KUR_BIRIMI_SORUNU = 'Kurun miktar birimi 1 veya 100 gibi pozitif bir tam sayı olmalıdır.';
/**
 * The unit is a divisor, so zero must not pass; 2.5 is refused as well.
 */
export const isKurBirimi = (birim: number): boolean => Number.isInteger(birim) && birim > 0;

/**
 * Old kinds get their own message, because an item saved under one needs a new kind and not just a
 * correction.
 */
function turSorunu(kod: string): string | null {
  if (kalemTuru(kod)) return null;
  return DD_ESKI_KALEM_TURLERI.includes(kod)
    ? `"${kod}" türü 26.10.2026 tarihli talimattaki Ek-C formülünde yer almıyor (formül yalnız kasa, alınan çekler, bankalar, verilen çekler, diğer hazır değerler, menkul kıymetler ve ortak alacaklarını kullanır). Kalemi uygun Ek-C satırı türüyle yeniden kaydedin.`
    : `"${kod}" tanımlı bir kalem türü değil; kalemin türünü seçin.`;
}

/**
 * A missing rate and a rate of zero or less are told apart, as the user has to do different things
 * about them.
 */
function kurSorunu(kur: Decimal | null): string | null {
  if (!kur) return 'Değerleme kuru girilmemiş; kur olmadan TL karşılığı hesaplanamaz.';
  return kur.greaterThan(0) ? null : 'Değerleme kuru sıfırdan büyük olmalıdır.';
}

/** Values an item of the form in lira; whatever is wrong with it leaves it without a value. */
export function degerleKalem(
  { kurKaynagi, kaynakEtiketi, doubt, ...kalem }: KalemGirdisi,
  formTarihi: string,
  ortakSorun?: string | null,
): DegerlenmisKalem {
  const { id, tur: kod, aciklama, paraBirimi, tutar, kur, kurBirimi, degerlemeTarihi } = kalem;
  const tur = kalemTuru(kod);
  const kaynaklar: SourceRef[] = [
    src('girdi', id, `${aciklama || tur?.ad || kod} (${kaynakEtiketi})`, { doubt }),
  ];
  // Kept apart from the list below because it also decides whether the rate is named as a source.
  const kurHatasi = kurSorunu(kur);
  if (kur && !kurHatasi)
    kaynaklar.push(src('kur', `${id}:kur`, kurEtiketi(`${paraBirimi} kuru`, kur, kurBirimi, kurKaynagi)));
  // Every check runs, so the user sees all problems at once. The order here is the order of the
  // sentences in the note. The filter drops the nulls of passed checks and an ortakSorun that
  // wasn't given.
  const sorunlar = [
    turSorunu(kod),
    tutar.lessThan(0)
      ? 'Tutar eksi girilmiş. Tutarlar eksi yazılmaz; verilen çek gibi formülde çıkarılan kalemlerin işaretini kalem türü belirler (Ek-C açıklama 8). Tutarı artı olarak yazın.'
      : null,
    isKurBirimi(kurBirimi) ? null : KUR_BIRIMI_SORUNU,
    kurHatasi,
    ...(degerlemeTarihi === null
      ? [
          'Kur tarihi yazılmamış; Ek-C’ye göre içinde bulunulan yılın ilk iş günü ilan edilen kur (altın için Borsa İstanbul fiyatı) yazılmalıdır.',
        ]
      : kurTarihiSorunlari(degerlemeTarihi, formTarihi)),
    ortakSorun,
  ].filter((sorun) => typeof sorun === 'string');
  // With no problems both the kind and the rate are present; testing them again only narrows the
  // types. Example: 10,000 at 25 for 100 units is 2,500, and −2,500 for verilen_cekler.
  return {
    ...kalem,
    turAdi: tur?.ad ?? kod,
    etki: tur?.etki ?? null,
    tlKarsiligi:
      sorunlar.length || !tur || !kur
        ? missing(sorunlar.join(' '), kaynaklar, [aciklama || kod], 'para')
        : figure(tutar.times(kur).div(kurBirimi).times(tur.etki), kaynaklar, { unit: 'para' }),
    sorunlar,
  };
}
