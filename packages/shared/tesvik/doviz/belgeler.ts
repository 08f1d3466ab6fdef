// The documents that a sale needs, and until when.
import { daysBetween } from '../../dates/iso-date.ts';
import type { DdIslemTuru } from '../../parametre/doviz/islem-turleri.ts';
import {
  DD_KODLARI,
  okuParametre,
  type ParametreKullanimi,
  type ParametreOkumasi,
  parametreKullanimi,
} from '../../parametre/doviz/parametreler.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { ayEkle, gunEkle } from './tarihler.ts';

/**
 * Shows which documents a sale of currency needs, how far each one has come and when its time runs
 * out, and does the same for the payment of the support. belgeKontrol walks the list fixed for the
 * kind of sale, matches it with the recorded states and reads any period from the parameter set as
 * of the sale's date. odemeKontrol uses the same period and the same date calculation, but looks
 * at the payment record. Today's date is passed in, so equal input gives equal answers. A period
 * that is absent from the parameters leaves the last day null, with a note that says why.
 */
export interface BelgeTanimi {
  kod: string;
  ad: string;
  aciklama: string;
  /** The program can print a draft of it. */
  taslakUretilir: boolean;
  sure?: { parametre: string; birim: 'ay' | 'gun' };
}

const POZISYON_FORMU: BelgeTanimi = {
  kod: 'pozisyon_formu',
  ad: 'Ek-C pozisyon formu',
  aciklama: 'Şirketin döviz pozisyonunu gösteren imzalı form.',
  taslakUretilir: true,
};
const GUMRUK_BEYANNAMESI: BelgeTanimi = {
  kod: 'gumruk_beyannamesi',
  ad: 'Gümrük beyannamesi',
  aciklama: 'Satılan dövizin dayandığı ihracatın beyanname bilgisi.',
  taslakUretilir: false,
};
const FATURA: BelgeTanimi = {
  kod: 'fatura',
  ad: 'Hizmet faturası',
  aciklama: 'Satılan dövizin dayandığı hizmetin kesin faturası.',
  taslakUretilir: false,
};
/**
 * Must be defined before the lists below, which read it while the module loads. odemeKontrol uses
 * it too, so the papers and the payment share one period.
 */
const PESIN_SURESI = { parametre: DD_KODLARI.pesinBelgeSuresiAy, birim: 'ay' } as const;

export const DD_BELGE_LISTELERI: Readonly<Record<DdIslemTuru, readonly BelgeTanimi[]>> = {
  ihracat: [POZISYON_FORMU, GUMRUK_BEYANNAMESI],
  ihracat_aracili: [POZISYON_FORMU, GUMRUK_BEYANNAMESI],
  // Paid before the goods leave: the papers follow the sale (instruction art. 5/1-b).
  ihracat_pesin: [
    { ...POZISYON_FORMU, sure: PESIN_SURESI },
    { ...GUMRUK_BEYANNAMESI, sure: PESIN_SURESI },
  ],
  hizmet: [POZISYON_FORMU, FATURA],
  serbest_bolge: [POZISYON_FORMU, GUMRUK_BEYANNAMESI],
};

/** "taslak_hazir": only a draft exists; "kayitli": the signed or approved document is recorded. */
export const DD_BELGE_DURUMLARI = ['bekliyor', 'taslak_hazir', 'kayitli'] as const;
export type DdBelgeDurumu = (typeof DD_BELGE_DURUMLARI)[number];
export const DD_BELGE_DURUMU_ADLARI: Readonly<Record<DdBelgeDurumu, string>> = {
  bekliyor: 'Bekliyor',
  taslak_hazir: 'Yalnız taslak hazır',
  kayitli: 'İmzalı / onaylı kayıtlı',
};

/**
 * The period itself is left out; the row carries the last day worked out from it.
 */
export interface BelgeSatiri extends Omit<BelgeTanimi, 'sure'> {
  durum: DdBelgeDurumu;
  sonGun: string | null;
  /** Why there is no last day. */
  sonGunNotu: string | null;
  kalanGun: number | null;
  gecikti: boolean;
}

interface SonGun {
  sonGun: string | null;
  kalanGun: number | null;
}

/**
 * Counts from the sale's date and not from today. Both fields are null when the period is unknown
 * or the date cannot be moved on.
 */
function sonGunOf(
  { deger }: ParametreOkumasi,
  birim: 'ay' | 'gun',
  islemTarihi: string,
  bugun: string,
): SonGun {
  // A value is an object here, so a period of 0 still counts as present.
  const sonGun = deger && (birim === 'ay' ? ayEkle : gunEkle)(islemTarihi, deger.toNumber());
  return { sonGun: sonGun || null, kalanGun: sonGun ? daysBetween(bugun, sonGun) : null };
}

interface BelgeGirdisi {
  tur: DdIslemTuru;
  islemTarihi: string;
  bugun: string;
  kayitlar: readonly { kod: string; durum: DdBelgeDurumu }[];
  parametreler: ParameterSet;
}

export function belgeKontrol({ tur, islemTarihi, bugun, kayitlar, parametreler }: BelgeGirdisi): {
  satirlar: BelgeSatiri[];
  eksikSayisi: number;
  gecikenSayisi: number;
  parametreler: ParametreKullanimi[];
} {
  const okumalar: ParametreOkumasi[] = [];
  const satirlar = DD_BELGE_LISTELERI[tur].map(({ sure, ...tanim }): BelgeSatiri => {
    // The first record with the code wins; a document without a record is taken as still awaited.
    const durum = kayitlar.find(({ kod }) => kod === tanim.kod)?.durum ?? 'bekliyor';
    // No period means no lateness: the document can be missing, but is never counted as overdue.
    if (!sure)
      return {
        ...tanim,
        durum,
        sonGun: null,
        sonGunNotu:
          'Talimat bu belge için gün sayısı vermez; belge, talep sırasında aracı bankaya ibraz edilir.',
        kalanGun: null,
        gecikti: false,
      };
    // Read as of the day of the sale, so the period is the one that held then and not the one of
    // today.
    const okuma = okuParametre(parametreler, sure.parametre, islemTarihi);
    okumalar.push(okuma);
    const { sonGun, kalanGun } = sonGunOf(okuma, sure.birim, islemTarihi, bugun);
    // A draft does not stop the clock: only a recorded document does. With 0 days left the row is
    // not yet late; at -1 it is.
    return {
      ...tanim,
      durum,
      sonGun,
      sonGunNotu: sonGun ? null : sonGunNedeni(okuma),
      kalanGun,
      gecikti: durum !== 'kayitli' && kalanGun !== null && kalanGun < 0,
    };
  });
  return {
    satirlar,
    eksikSayisi: satirlar.filter(({ durum }) => durum !== 'kayitli').length,
    gecikenSayisi: satirlar.filter(({ gecikti }) => gecikti).length,
    parametreler: parametreKullanimi(okumalar),
  };
}

/**
 * A value without a last day means that the date was at fault; otherwise the parameter was. It is
 * defined after its user, which works because belgeKontrol is called only once the module has
 * loaded.
 */
const sonGunNedeni = ({ code, deger }: ParametreOkumasi) =>
  deger
    ? 'İşlem tarihi okunamadığı için son gün hesaplanmadı.'
    : `Süre parametresi (${code}) defterde olmadığı için son gün hesaplanmadı.`;

interface OdemeGirdisi extends Omit<BelgeGirdisi, 'kayitlar'> {
  odemeKaydiVar: boolean;
}

/** Until when the support has to be paid: only an export paid in advance has a last day. */
export function odemeKontrol({
  tur,
  islemTarihi,
  bugun,
  odemeKaydiVar,
  parametreler,
}: OdemeGirdisi): SonGun & {
  gecikti: boolean;
  not: string;
} {
  const suresiz = { sonGun: null, kalanGun: null, gecikti: false };
  if (tur !== 'ihracat_pesin')
    return {
      ...suresiz,
      not: 'Talimat destek ödemesi için gün sayısı vermez; destek, satışın yapıldığı gün aracı bankaya aktarılır (md. 5/2). Ödeme kaydı yoksa bankanızdan sorun.',
    };
  const okuma = okuParametre(parametreler, PESIN_SURESI.parametre, islemTarihi);
  if (!okuma.deger)
    return {
      ...suresiz,
      not: `Peşin ihracat belge süresi parametresi (${okuma.code}) defterde olmadığı için son gün hesaplanmadı.`,
    };
  // The deadline is worked out like that of the documents, but lateness here depends on the
  // payment record and not on the papers.
  const { sonGun, kalanGun } = sonGunOf(okuma, PESIN_SURESI.birim, islemTarihi, bugun);
  return {
    sonGun,
    kalanGun,
    gecikti: !odemeKaydiVar && kalanGun !== null && kalanGun < 0,
    not: 'Peşin ihracatta destek, gümrük beyanname bilgisi ve pozisyon formu ibraz edildikten sonra ödenir; süre dolduğu hâlde belgeler ibraz edilmediyse destek ödenmez (md. 5/1-b).',
  };
}
