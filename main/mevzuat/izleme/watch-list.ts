// What is followed: the articles that the program rests on and those that users chose, each in one row.
import type { IzlemeListesi, IzlemeSatiri } from '#shared/contracts/mevzuat/izleme.ts';
import { ETKI_ACIK_DURUMLAR } from '#shared/mevzuat/esleme/adlar.ts';
import { belgeAnahtari, degisenBelge } from '#shared/mevzuat/esleme/esleme.ts';
import { belgeEtiketi } from '#shared/mevzuat/esleme/metinler.ts';
import { type IzlemeAnahtari, izlemeAdi, kartSatiraUyar } from '#shared/mevzuat/izleme/izleme.ts';
import type { Db } from '../../db/connection.ts';
import { maddeKartSayilari } from '../../db/stores/mevzuat/cards.ts';
import { listMevzuatBelgeleriNumaralarla } from '../../db/stores/mevzuat/depo/documents.ts';
import { listMevzuatEtkileri } from '../../db/stores/mevzuat/impacts.ts';
import { listMevzuatEslemeleri, type MevzuatEslemesi } from '../../db/stores/mevzuat/mappings.ts';
import {
  listMevzuatIzlemeSecimleri,
  type MevzuatIzlemeSecimi,
} from '../../db/stores/mevzuat/watch-selections.ts';

/**
 * A row names at most this many targets, while hedefSayisi keeps the full count: five different
 * targets give three names and the number 5.
 */
const NAMED_TARGETS = 3;

/**
 * A null and an empty article key give the same row key, so that a whole text meets itself
 * whichever way it was saved.
 */
const satirAnahtari = ({ belgeTur, belgeNo, maddeAnahtari }: IzlemeAnahtari): string =>
  `${belgeAnahtari(belgeTur, belgeNo)}|${maddeAnahtari ?? ''}`;

/**
 * At least one side is present: yer is the first mapping or, without mappings, the user's choice.
 */
interface Satir {
  yer: IzlemeAnahtari;
  mappings: readonly MevzuatEslemesi[];
  secim: MevzuatIzlemeSecimi | undefined;
}

/**
 * Joins mappings in force and user choices by place, so an article that has both gives one row.
 * The choices are read in every state; which of them stay is decided per row.
 */
function satirlariBirlestir(db: Db, pasifler: boolean): Satir[] {
  const mappings = Map.groupBy(listMevzuatEslemeleri(db, ['gecerli']), satirAnahtari);
  const choices = new Map(listMevzuatIzlemeSecimleri(db).map((secim) => [satirAnahtari(secim), secim]));
  return [...new Set([...mappings.keys(), ...choices.keys()])].flatMap((key): Satir[] => {
    const own = mappings.get(key) ?? [];
    const secim = choices.get(key);
    const yer = own[0] ?? secim;
    // A mapping keeps its row even if the user's choice there is passive. A passive choice without
    // mappings shows only with `pasifler`.
    return yer && (own.length || secim?.durum === 'aktif' || pasifler) ? [{ yer, mappings: own, secim }] : [];
  });
}

/**
 * Compares digits as numbers: law 488 comes before 3065, which plain text order would reverse.
 */
const byPlace = new Intl.Collator('tr', { numeric: true });

/** `pasifler`: also what users have taken off the list. `kartGunu`: only the change cards of that day count. */
export function izlemeListesiKur(db: Db, pasifler: boolean, kartGunu?: string): IzlemeListesi {
  const rows = satirlariBirlestir(db, pasifler);
  // Cards and impacts are grouped by text once, so that each row searches only those of its own
  // text.
  const cards = Map.groupBy(maddeKartSayilari(db, kartGunu), (one) => degisenBelge(one) ?? '');
  const impacts = Map.groupBy(listMevzuatEtkileri(db, ETKI_ACIK_DURUMLAR, -1), ({ belgeTur, belgeNo }) =>
    belgeAnahtari(belgeTur, belgeNo),
  );
  const numbers = [...new Set(rows.map(({ yer }) => yer.belgeNo))];
  // The store is asked by number alone, so the kind is compared through the key: another kind of
  // text with the same number doesn't count as stored.
  const stored = new Set(
    listMevzuatBelgeleriNumaralarla(db, numbers).map(({ tur, numara }) => belgeAnahtari(tur, numara ?? '')),
  );

  const satirlar = rows.map(({ yer, mappings, secim }): IzlemeSatiri => {
    const { belgeTur, belgeNo } = yer;
    const belge = belgeAnahtari(belgeTur, belgeNo);
    const own = (cards.get(belge) ?? []).filter((card) => kartSatiraUyar(yer, card));
    const kartSayisi = own.reduce((sum, { adet }) => sum + adet, 0);
    // A row for a whole text counts the open impacts on all its articles, a row for one article
    // just its own. With one impact each on articles 40 and 41, the whole text shows 2 and article
    // 40 shows 1.
    const acikEtki = (impacts.get(belge) ?? []).filter(
      ({ maddeAnahtari }) => !yer.maddeAnahtari || maddeAnahtari === yer.maddeAnahtari,
    ).length;
    const hedefler = [...new Set(mappings.map(({ hedefAd }) => hedefAd))];
    // A row without mappings is 'kullanici' whatever the state of its choice; one with mappings is
    // 'ikisi' only while the choice is active.
    return {
      anahtar: satirAnahtari(yer),
      belgeTur,
      belgeNo,
      belgeEtiketi: belgeEtiketi(belgeTur, belgeNo),
      maddeAnahtari: yer.maddeAnahtari || null,
      ad: izlemeAdi(yer),
      kaynak: !mappings.length ? 'kullanici' : secim?.durum === 'aktif' ? 'ikisi' : 'parametre',
      acikEtki,
      kartSayisi,
      sonKartTarihi:
        own
          .map(({ sonTarih }) => sonTarih)
          .sort()
          .at(-1) ?? null,
      hedefler: hedefler.slice(0, NAMED_TARGETS),
      hedefSayisi: hedefler.length,
      yildizli: acikEtki + kartSayisi > 0,
      depoda: stored.has(belge),
      secim: secim ? { id: secim.id, surum: secim.version, durum: secim.durum } : null,
    };
  });
  // Starred rows come first; the subtraction gives 0 for two rows alike in this, and then the
  // place decides.
  satirlar.sort((a, b) => Number(b.yildizli) - Number(a.yildizli) || byPlace.compare(a.anahtar, b.anahtar));
  const countOf = (test: (row: IzlemeSatiri) => boolean) => satirlar.filter(test).length;
  return {
    satirlar,
    sayilar: {
      toplam: satirlar.length,
      // An article of both kinds counts in both.
      otomatik: countOf(({ kaynak }) => kaynak !== 'kullanici'),
      kullanici: countOf(({ kaynak }) => kaynak !== 'parametre'),
      yildizli: countOf(({ yildizli }) => yildizli),
    },
  };
}
