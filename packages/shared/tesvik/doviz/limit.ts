// What a company may still sell, and receive, under the support. A bank confirms the limits; the program only adds up.
import { daysBetween } from '../../dates/iso-date.ts';
import { type Decimal, ZERO } from '../../money/decimal.ts';
import { type Figure, figure, missing, partial } from '../../money/figure.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import type { LimitTuketenDurum } from '../../parametre/doviz/islem-turleri.ts';
import {
  DD_KODLARI,
  eksikParametreNedeni,
  okuParametre,
  type ParametreKullanimi,
  type ParametreOkumasi,
  parametreDurumu,
  parametreKullanimi,
} from '../../parametre/doviz/parametreler.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatTRY } from '../../text/display.ts';

export const DD_LIMIT_TURLERI = ['satis', 'destek'] as const;
export type LimitTuru = (typeof DD_LIMIT_TURLERI)[number];
export const DD_LIMIT_TURU_ADLARI: Readonly<Record<LimitTuru, string>> = {
  satis: 'Satış limiti',
  destek: 'Destek tavanı',
};

export const DD_LIMIT_KAYIT_TURLERI = ['teyit', 'harici_kullanim'] as const;
export type LimitKayitTuru = (typeof DD_LIMIT_KAYIT_TURLERI)[number];
export const DD_LIMIT_KAYIT_TURU_ADLARI: Readonly<Record<LimitKayitTuru, string>> = {
  teyit: 'Limit teyidi',
  harici_kullanim: 'Program dışı kullanım',
};

export const DD_LIMIT_KAYNAKLARI = ['tcmb', 'banka', 'elle'] as const;
export type LimitKaynagi = (typeof DD_LIMIT_KAYNAKLARI)[number];
export const DD_LIMIT_KAYNAGI_ADLARI: Readonly<Record<LimitKaynagi, string>> = {
  tcmb: 'TCMB',
  banka: 'Aracı banka',
  elle: 'Şirketin kendi kaydı',
};

/**
 * denetlenmiyor means that a confirmation exists but no validity period is known to judge it by;
 * yok means that there is none in this period.
 */
export const TEYIT_GUNCELLIKLERI = ['guncel', 'eski', 'denetlenmiyor', 'yok'] as const;
export type TeyitGuncelligi = (typeof TEYIT_GUNCELLIKLERI)[number];

export interface LimitKaydi {
  id: string;
  limitTuru: LimitTuru;
  kayitTuru: LimitKayitTuru;
  tutar: Decimal;
  tarih: string;
  kaynak: LimitKaynagi;
  referans: string | null;
}

/** What a realised sale takes from the limits. */
export interface LimitKullanimi {
  id: string;
  durum: LimitTuketenDurum;
  /** The day on which it was recorded as realised. */
  tarih: string;
  satisTarihi: string;
  satisTl: Decimal | null;
  brutDestek: Decimal | null;
  etiket: string;
}

export interface LimitDonemi {
  baslangic: string;
  bitis: string;
  /** The first period, which began within a year. */
  kist: boolean;
}

/**
 * The limit, what was used of it and what is left, with the notes and parameters that explain
 * them.
 */
export interface LimitDurumu {
  limitTuru: LimitTuru;
  teyitliLimit: Figure;
  limitKaynagi: LimitKaynagi | 'mevzuat';
  /**
   * Filled also when a confirmation sets the limit, so that the two can be compared; null when the
   * parameters don't give it.
   */
  mevzuatTavani: Figure | null;
  teyitTarihi: string | null;
  teyitGuncel: TeyitGuncelligi;
  donem: LimitDonemi;
  yerelKullanim: Figure;
  hariciKullanim: Figure;
  kalan: Figure;
  /** The first is the headline. */
  notlar: string[];
  parametreler: ParametreKullanimi[];
}

/**
 * Takes the year from the first four characters, so dates must be written as YYYY-MM-DD.
 */
const yilSonu = (tarih: string) => `${tarih.slice(0, 4)}-12-31`;

/**
 * Finds the period that a day belongs to: the first period while its coefficient holds, otherwise
 * the calendar year. With a coefficient from 2026-10-26 and no end, 2026-11-10 falls in 2026-10-26
 * to 2026-12-31, and 2027-01-01 in the whole of 2027.
 */
export function limitDonemi(tarih: string, parametreler: ParameterSet): LimitDonemi {
  const { param } = okuParametre(parametreler, DD_KODLARI.kistDonemKatsayisi, tarih);
  // Without an end the coefficient holds for its own year only, or each later year would begin in the first.
  const bitis = param && (param.validTo || yilSonu(param.validFrom));
  return param && bitis && tarih <= bitis
    ? { baslangic: param.validFrom, bitis, kist: true }
    : { baslangic: `${tarih.slice(0, 4)}-01-01`, bitis: yilSonu(tarih), kist: false };
}

const TAVAN_KODLARI = { satis: DD_KODLARI.azamiSatis, destek: DD_KODLARI.azamiDestek } as const;
/**
 * The field of a sale that each limit adds up: its lira amount or its gross support.
 */
const HARCANAN = { satis: 'satisTl', destek: 'brutDestek' } as const;
const ARANAN = { satis: 'TL karşılığı', destek: 'brüt desteği' } as const;

interface LimitGirdisi {
  limitTuru: LimitTuru;
  /** The company's entries; of confirmations of one day the first is the newest. */
  kayitlar: readonly LimitKaydi[];
  kullanimlar: readonly LimitKullanimi[];
  asOf: string;
  parametreler: ParameterSet;
}

/**
 * Works out what is left of one limit on the day asOf. The newest confirmation of the period sets
 * the limit, or the instruction's amount if there is none; sales in the program and use entered
 * from outside are then taken off. Call it once for each kind of limit.
 */
export function hesaplaLimitDurumu({
  limitTuru,
  kayitlar,
  kullanimlar,
  asOf,
  parametreler,
}: LimitGirdisi): LimitDurumu {
  const donem = limitDonemi(asOf, parametreler);
  // Both ends belong to the period.
  const donemde = (tarih: string) => tarih >= donem.baslangic && tarih <= donem.bitis;
  // Entries of the other limit must go first, or a newer confirmation of the sales limit could
  // replace that of the support.
  const kendi = kayitlar.filter((kayit) => kayit.limitTuru === limitTuru);
  // What a bank confirmed in another period, maybe a part of a year, says nothing of this one's limit.
  const teyit = kendi
    .filter(({ kayitTuru, tarih }) => kayitTuru === 'teyit' && tarih >= donem.baslangic && tarih <= asOf)
    .reduce<LimitKaydi | null>((yeni, kayit) => (yeni && yeni.tarih >= kayit.tarih ? yeni : kayit), null);
  // Worked out even when a confirmation exists, for the note that warns of a confirmed limit above
  // it.
  const tavan = mevzuatTavani(limitTuru, donem, asOf, parametreler);
  const gecerlilik = okuParametre(parametreler, DD_KODLARI.teyitGecerlilikGun, asOf);
  const teyitGuncel = guncellik(teyit, asOf, gecerlilik);
  // An old confirmation still sets the limit and is only marked as an estimate; the instruction's
  // amount doesn't replace it.
  const teyitliLimit = teyit ? teyitTutari(teyit, teyitGuncel) : tavan.tutar;

  // The day of the sale decides the period, not the day it was recorded: a sale of 31 December
  // entered in January uses up the old year's limit.
  const yerelKullanim = kullanilan(
    limitTuru,
    kullanimlar.filter(({ satisTarihi }) => donemde(satisTarihi)),
  );
  // Reaches to the end of the period and not just to asOf, so use dated later in the period is
  // already taken off.
  const harici = kendi.filter(({ kayitTuru, tarih }) => kayitTuru === 'harici_kullanim' && donemde(tarih));
  const hariciKullanim = figure(
    harici.reduce((sum, { tutar }) => sum.plus(tutar), ZERO),
    harici.map(kayitKaynagi),
    { unit: 'para' },
  );
  const kalan = kalanTutar(teyitliLimit, yerelKullanim, hariciKullanim);
  const tavanVar = tavan.tutar.value !== null;
  // The remaining amount must stay the first note. Conditions that don't hold leave false, null or
  // undefined in the list, which the filter removes. If a confirmation stands and the
  // instruction's amount is unknown, its readings are left out of parametreler, since nothing
  // shown depends on them.
  return {
    limitTuru,
    teyitliLimit,
    limitKaynagi: teyit?.kaynak ?? 'mevzuat',
    mevzuatTavani: tavanVar ? tavan.tutar : null,
    teyitTarihi: teyit?.tarih ?? null,
    teyitGuncel,
    donem,
    yerelKullanim,
    hariciKullanim,
    kalan,
    notlar: [
      anaNot(limitTuru, kalan),
      !teyit && 'Bu dönemin limiti bankadan teyit edilmedi; teyidi Genel sekmesinde girin.',
      teyitGuncel === 'eski' && 'Limit teyidi güncel değil; bankanızdan yeni teyit alıp girin.',
      yerelKullanim.status === 'kismi' && yerelKullanim.note,
      teyit &&
        tavan.tutar.value?.lessThan(teyit.tutar) &&
        `Teyitli limit, talimattaki azami tutarı (${formatTRY(tavan.tutar.value)}) aşıyor; girilen teyidi kontrol edin.`,
    ].filter((not) => typeof not === 'string'),
    parametreler: parametreKullanimi([
      ...(teyit && !tavanVar ? [] : tavan.okumalar),
      ...(gecerlilik.param ? [gecerlilik] : []),
    ]),
  };
}

function anaNot(limitTuru: LimitTuru, { value }: Figure): string {
  const ad = DD_LIMIT_TURU_ADLARI[limitTuru];
  // Only null gets here: a Decimal of zero is an object and therefore truthy, so a limit used up
  // exactly is reported as zero left.
  if (!value) return `${ad}: kalan tutar hesaplanamıyor.`;
  return value.lessThan(0)
    ? `${ad} ${formatTRY(value.neg())} aşılmış görünüyor.`
    : `${ad}: tahminen ${formatTRY(value)} kaldı.`;
}

const kayitKaynagi = ({ id, kayitTuru, tarih, tutar, referans }: LimitKaydi): SourceRef =>
  src(
    'kayit',
    id,
    `${DD_LIMIT_KAYIT_TURU_ADLARI[kayitTuru]}, ${formatDateTR(tarih)}${referans ? ` (${referans})` : ''}`,
    { amount: tutar, date: tarih, table: 'dd_limit_entries' },
  );

const teyitTutari = (teyit: LimitKaydi, guncel: TeyitGuncelligi): Figure =>
  figure(teyit.tutar, [kayitKaynagi(teyit)], {
    unit: 'para',
    ...(guncel === 'eski' && { status: 'tahmini', note: 'Teyit güncel değil; limit değişmiş olabilir.' }),
  });

/** The instruction's own amount, of which a first period gets its part. */
function mevzuatTavani(limitTuru: LimitTuru, { kist }: LimitDonemi, asOf: string, set: ParameterSet) {
  // Read as of asOf, so a limit follows the version in force on that day.
  const tutar = okuParametre(set, TAVAN_KODLARI[limitTuru], asOf);
  // Null outside the first period, where the full amount applies and no coefficient may be asked
  // for.
  const katsayi = kist ? okuParametre(set, DD_KODLARI.kistDonemKatsayisi, asOf) : null;
  const okumalar = katsayi ? [tutar, katsayi] : [tutar];
  const kaynaklar = okumalar.map(({ kaynak }) => kaynak);
  // The amount stands first in the list, so when both are missing the note names the amount.
  const eksik = okumalar.find(({ deger }) => !deger);
  // In the first period a missing coefficient leaves no value: the full amount would promise too
  // much.
  if (!tutar.deger || eksik) {
    const neden = eksikParametreNedeni(eksik ?? tutar, asOf);
    return {
      okumalar,
      tutar: missing(
        `Limit teyidi girilmedi ve talimattaki azami tutar bilinmiyor. Bankanın teyit ettiği limiti girin. ${neden}`,
        kaynaklar,
        [(eksik ?? tutar).code],
        'para',
      ),
    };
  }
  // For example 100,000 × 0.2 = 20,000 in the first period.
  const azami = katsayi?.deger ? tutar.deger.times(katsayi.deger) : tutar.deger;
  return { okumalar, tutar: figure(azami, kaynaklar, { unit: 'para', ...parametreDurumu(...okumalar) }) };
}

/** How long a confirmation is good the ledger says. */
function guncellik(
  teyit: LimitKaydi | null,
  asOf: string,
  { deger: gecerlilik }: ParametreOkumasi,
): TeyitGuncelligi {
  if (!teyit) return 'yok';
  if (!gecerlilik) return 'denetlenmiyor';
  // The last day still counts: with 15 days, a confirmation of 20 November is current on 5
  // December and old on the 6th.
  return gecerlilik.lessThan(daysBetween(teyit.tarih, asOf) ?? 0) ? 'eski' : 'guncel';
}

/**
 * Adds up what the given sales take from one limit. The caller has already picked those of the
 * period.
 */
function kullanilan(limitTuru: LimitTuru, kullanimlar: readonly LimitKullanimi[]): Figure {
  const alan = HARCANAN[limitTuru];
  // A sale whose amount is unknown stays among the sources, without an amount.
  const kaynaklar = kullanimlar.map(({ id, etiket, satisTarihi, [alan]: tutar }) =>
    src('kayit', id, etiket, {
      date: satisTarihi,
      table: 'dd_transactions',
      ...(tutar && { amount: tutar }),
    }),
  );
  // Unknown amounts are skipped, so the sum is the least that was used.
  const toplam = kullanimlar.reduce((sum, { [alan]: tutar }) => (tutar ? sum.plus(tutar) : sum), ZERO);
  // Null alone counts as unknown; a sale with a support of zero is complete.
  const eksikler = kullanimlar.filter(({ [alan]: tutar }) => !tutar).map(({ etiket }) => etiket);
  return eksikler.length
    ? partial(
        toplam,
        kaynaklar,
        eksikler,
        'para',
        `${eksikler.length} gerçekleşmiş satışın ${ARANAN[limitTuru]} bilinmiyor; kullanım bundan fazladır.`,
      )
    : figure(toplam, kaynaklar, { unit: 'para' });
}

/**
 * Subtracts both kinds of use from the limit. The result may be negative, which anaNot words as a
 * limit passed.
 */
function kalanTutar(limit: Figure, yerel: Figure, harici: Figure): Figure {
  // The use appears as two sums rather than sale by sale; the single entries are in the sources of
  // yerelKullanim and hariciKullanim.
  const kaynaklar = [
    ...limit.sources,
    src('hesap', 'yerel-kullanim', 'Program kayıtlarındaki kullanım', { amount: yerel.value ?? ZERO }),
    src('hesap', 'harici-kullanim', 'Girilen harici kullanım', { amount: harici.value ?? ZERO }),
  ];
  // Without a limit nothing can be left, so its reason and its missing parts are passed on.
  if (!limit.value) return missing(limit.note ?? '', kaynaklar, limit.missing, 'para');
  const kalan = limit.value.minus(yerel.value ?? ZERO).minus(harici.value ?? ZERO);
  // Partial use makes the rest an upper bound: 900 − 70 = 830 with one support unknown. With
  // complete use it is still an estimate, as the program knows only what was entered.
  return yerel.status === 'kismi'
    ? partial(kalan, kaynaklar, yerel.missing ?? [], 'para', yerel.note)
    : figure(kalan, kaynaklar, {
        unit: 'para',
        status: 'tahmini',
        note: 'Program kayıtlarına ve girilen harici kullanıma göre tahmindir; kesin tutarı bankanız bildirir.',
      });
}
