// The legal values of the support. None is built in: users enter them from the central bank's instruction.
import { z } from 'zod';
import type { Decimal } from '../../money/decimal.ts';
import type { FigureStatus } from '../../money/figure.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { formatDateTR } from '../../text/dates.ts';
import type { LegalValueType } from '../record-values.ts';
import { askedOf, askedParameterSchema, isUnverified } from '../uses.ts';
import {
  type ParameterSet,
  type ParameterVersion,
  parameterDecimal,
  parameterSource,
  resolveParameter,
} from '../versions.ts';
import { DD_ISLEM_TURLERI, DD_ISLEM_TURU_ADLARI, type DdIslemTuru } from './islem-turleri.ts';

/**
 * Codes under which the ledger is asked for the support's values. The gross support rates are not
 * among them: destekOraniKodu builds one code for each kind of sale, and DD_PARAMETRELER puts both
 * groups into one list.
 */
export const DD_KODLARI = {
  azamiPozisyonOrani: 'DD_AZAMI_POZISYON_ORANI',
  komisyonOrani: 'DD_KOMISYON_ORANI',
  pesinBelgeSuresiAy: 'DD_PESIN_BELGE_SURESI_AY',
  azamiSatis: 'DD_AZAMI_SATIS_TUTARI',
  azamiDestek: 'DD_AZAMI_DESTEK_TUTARI',
  kistDonemKatsayisi: 'DD_KIST_DONEM_KATSAYISI',
  teyitGecerlilikGun: 'DD_LIMIT_TEYIDI_GECERLILIK_GUN',
} as const;

/** The code of the kind's gross support rate. */
export const destekOraniKodu = (tur: DdIslemTuru): string => `DD_DESTEK_ORANI_${tur.toUpperCase()}`;

/**
 * What a user is told about one parameter. The unit in birim is for reading, while deger is the
 * ledger's value type, and the two need not look alike: a period in months or days has the unit
 * 'ay' or 'gün' but is recorded as 'katsayi'.
 */
export interface DdParametre {
  code: string;
  ad: string;
  nasilGirilir: string;
  birim: 'oran' | 'katsayı' | 'TL' | 'ay' | 'gün';
  deger: LegalValueType;
}

/**
 * Ends the entry hint of each rate, because rates are kept as fractions: 0,125 means 12.5 percent,
 * whereas 12,5 would mean 1250 percent.
 */
const ORAN_YAZIMI = 'Oranı ondalık yazın: %12,5 için 0,125.';

/** Every parameter of the support, in the order in which a user enters them. */
export const DD_PARAMETRELER: readonly DdParametre[] = [
  {
    code: DD_KODLARI.azamiPozisyonOrani,
    ad: 'Döviz dönüşümü — en yüksek Ek-C pozisyon oranı',
    nasilGirilir: `Ek-C oranı bunu aşan şirket destekten yararlanamaz. ${ORAN_YAZIMI}`,
    birim: 'oran',
    deger: 'oran',
  },
  ...DD_ISLEM_TURLERI.map(
    (tur): DdParametre => ({
      code: destekOraniKodu(tur),
      ad: `Döviz dönüşümü — brüt destek oranı, ${DD_ISLEM_TURU_ADLARI[tur].toLocaleLowerCase('tr')}`,
      nasilGirilir: `Satışın TL karşılığına uygulanan brüt destek oranı. ${ORAN_YAZIMI}`,
      birim: 'oran',
      deger: 'oran',
    }),
  ),
  {
    code: DD_KODLARI.komisyonOrani,
    ad: 'Döviz dönüşümü — aracı banka komisyon oranı',
    nasilGirilir: `Brüt destek üzerinden kesilen komisyonun oranı; komisyon yoksa 0 yazın. ${ORAN_YAZIMI}`,
    birim: 'oran',
    deger: 'oran',
  },
  {
    code: DD_KODLARI.pesinBelgeSuresiAy,
    ad: 'Döviz dönüşümü — peşin ihracatta belge ibraz süresi (ay)',
    nasilGirilir: 'Satıştan sonra belgelerin ibrazı için verilen süreyi ay olarak yazın.',
    birim: 'ay',
    deger: 'katsayi',
  },
  {
    code: DD_KODLARI.azamiSatis,
    ad: 'Döviz dönüşümü — azami satış tutarı (yıllık, TL)',
    nasilGirilir: 'Banka teyidi olmayan şirkette satış limiti yerine geçer; tam yılın tutarını yazın.',
    birim: 'TL',
    deger: 'tutar',
  },
  {
    code: DD_KODLARI.azamiDestek,
    ad: 'Döviz dönüşümü — azami destek tutarı (yıllık, TL)',
    nasilGirilir: 'Banka teyidi olmayan şirkette destek tavanı yerine geçer; tam yılın tutarını yazın.',
    birim: 'TL',
    deger: 'tutar',
  },
  {
    code: DD_KODLARI.kistDonemKatsayisi,
    ad: 'Döviz dönüşümü — kıst dönem katsayısı',
    nasilGirilir:
      'Yalnız yılın ortasında başlayan ilk dönem için girin; yürürlük tarihi dönemin ilk günüdür. Bitiş yazılmazsa dönem yıl sonunda biter.',
    birim: 'katsayı',
    deger: 'katsayi',
  },
  {
    code: DD_KODLARI.teyitGecerlilikGun,
    ad: 'Döviz dönüşümü — limit teyidinin geçerlilik süresi (gün)',
    nasilGirilir: 'Teyidin kaç gün güncel sayılacağını yazın; girilmezse güncellik denetlenmez.',
    birim: 'gün',
    deger: 'katsayi',
  },
];

/** Parameters that only some kinds of sale need; with no kind named, a file can do without the value. */
export const DD_KOSULLU_PARAMETRELER: Readonly<Record<string, readonly DdIslemTuru[]>> = {
  [DD_KODLARI.komisyonOrani]: DD_ISLEM_TURLERI,
  [DD_KODLARI.pesinBelgeSuresiAy]: ['ihracat_pesin'],
  [DD_KODLARI.azamiSatis]: [],
  [DD_KODLARI.azamiDestek]: [],
  [DD_KODLARI.kistDonemKatsayisi]: [],
  [DD_KODLARI.teyitGecerlilikGun]: [],
};

/** Whether a file whose sales are of these kinds needs the parameter. */
export function gerekliParametre(code: string, turler: ReadonlySet<DdIslemTuru>): boolean {
  const oranTuru = DD_ISLEM_TURLERI.find((tur) => destekOraniKodu(tur) === code);
  if (oranTuru) return turler.has(oranTuru);
  // An empty list and an absent one differ. The code of azamiSatis has an empty list, so some() is
  // false and it is not required whatever the kinds. The code of azamiPozisyonOrani isn't in the
  // table, so it is required even when turler is empty. A new optional parameter therefore has to
  // be entered in the table.
  return DD_KOSULLU_PARAMETRELER[code]?.some((tur) => turler.has(tur)) ?? true;
}

/** What asking the ledger for a code on a day gave. */
export interface ParametreOkumasi {
  code: string;
  /**
   * Null when no version applied on the day. Read with deger, it tells a missing value from one
   * that is recorded but isn't a number.
   */
  param: ParameterVersion | null;
  /** None without a version, and for one that holds a text. */
  deger: Decimal | null;
  /**
   * The recorded text without outer spaces, present even where deger is null.
   */
  metin: string | null;
  /**
   * False also when there is no version, so it doesn't show that a value was found.
   */
  dogrulanmamis: boolean;
  kaynak: SourceRef;
}

/**
 * A missing version is no error here: the reading then has nulls and a source that names the code
 * and the day. Callers have to check deger before they calculate, and can hand the same reading to
 * eksikParametreNedeni for the message.
 */
export function okuParametre(set: ParameterSet, code: string, tarih: string): ParametreOkumasi {
  const param = resolveParameter(set, code, tarih);
  return {
    code,
    param,
    deger: parameterDecimal(param),
    metin: param?.value.trim() ?? null,
    dogrulanmamis: param !== null && isUnverified(param),
    kaynak: param
      ? parameterSource(
          param,
          `${param.name || code} (${param.value}; yürürlük ${formatDateTR(param.validFrom)})`,
        )
      : src(
          'parametre',
          code,
          `${code} (parametre defterinde ${formatDateTR(tarih)} tarihinde geçerli sürüm yok)`,
          {
            table: 'legal_parameters',
          },
        ),
  };
}

/** Says of a value that couldn't be read what the user has to enter. */
export function eksikParametreNedeni({ code, param }: ParametreOkumasi, tarih: string): string {
  const ad = DD_PARAMETRELER.find((parametre) => parametre.code === code)?.ad ?? code;
  // Doesn't look at deger itself, so it is meant for readings already found unusable. With a
  // version the fault lies in its text; without one, the value still has to be entered.
  return param
    ? `“${ad}” parametresi (${code}) sayı olarak okunamıyor. Değeri Parametreler ekranında düzeltin.`
    : `“${ad}” parametresinin (${code}) ${formatDateTR(tarih)} tarihinde geçerli değeri yok. Değeri TCMB talimatından Parametreler ekranına girin.`;
}

export interface OkumaDurumu {
  status: Extract<FigureStatus, 'kesin' | 'tahmini'>;
  note?: string;
}

/** What a figure built on these readings may claim to be. */
export function parametreDurumu(...okumalar: readonly ParametreOkumasi[]): OkumaDurumu {
  const kodlar = okumalar.filter(({ dogrulanmamis }) => dogrulanmamis).map(({ code }) => code);
  // One unverified reading is enough for 'tahmini'. No readings at all, or readings without a
  // version, give 'kesin', so missing values have to be dealt with before this is asked.
  if (!kodlar.length) return { status: 'kesin' };
  return {
    status: 'tahmini',
    note: `Doğrulanmamış parametreyle hesaplandı (${kodlar.join(', ')}); parametre onaylanana kadar sonuç kesin sayılmaz.`,
  };
}

const KULLANIM_DURUMLARI = { onayli: 'Yürürlükte', dogrulanmali: 'Doğrulanmalı', yok: 'Eksik' } as const;

/**
 * Takes the labels as status, not the keys 'onayli', 'dogrulanmali' and 'yok', so rewording a
 * label also changes which data the schema accepts.
 */
export const parametreKullanimiSchema = askedParameterSchema.extend({
  status: z.enum(Object.values(KULLANIM_DURUMLARI)),
});
export type ParametreKullanimi = z.output<typeof parametreKullanimiSchema>;

/** Each version that was read, once. */
export function parametreKullanimi(okumalar: readonly ParametreOkumasi[]): ParametreKullanimi[] {
  const tekil = new Map<string, ParametreKullanimi>();
  for (const { code, param } of okumalar) {
    // The start date tells versions of a code apart: one code read for two days gives two entries
    // if versions from 2025-01-01 and 2026-01-01 answered, but one if the same version did.
    // Readings without a version share an empty date and fall together.
    const key = `${code} ${param?.validFrom ?? ''}`;
    const asked = askedOf(code, param);
    // The first reading of a version stays, and a Map keeps the order of insertion, so the result
    // follows the order in which the values were read.
    if (!tekil.has(key)) tekil.set(key, { ...asked, status: KULLANIM_DURUMLARI[asked.status] });
  }
  return [...tekil.values()];
}
