// What the program follows: the articles that its figures rest on and those that users chose.

import type { DegisenMadde } from '#shared/mevzuat/esleme/esleme.ts';
import { belgeEtiketi } from '#shared/mevzuat/esleme/metinler.ts';
import { type IzlemeAnahtari, type IzlenenBelge, yildizliKartlar } from '#shared/mevzuat/izleme/izleme.ts';
import type { Db } from '../../db/connection.ts';
import { listMevzuatBelgeleriNumaralarla } from '../../db/stores/mevzuat/depo/documents.ts';
import { listMevzuatEslemeleri } from '../../db/stores/mevzuat/mappings.ts';
import { listMevzuatIzlemeSecimleri } from '../../db/stores/mevzuat/watch-selections.ts';

const izlemeAnahtarlari = (db: Db): IzlemeAnahtari[] => [
  ...listMevzuatEslemeleri(db, ['gecerli']),
  ...listMevzuatIzlemeSecimleri(db).filter(({ durum }) => durum === 'aktif'),
];

/** Each followed text once, with the name under which it is stored. */
export function izlenenBelgeler(db: Db): IzlenenBelge[] {
  const keys = Map.groupBy(izlemeAnahtarlari(db), ({ belgeTur, belgeNo }) => `${belgeTur}:${belgeNo}`);
  const texts = [...keys.values()].flatMap(([first]) => first ?? []);
  const stored = listMevzuatBelgeleriNumaralarla(
    db,
    texts.map(({ belgeNo }) => belgeNo),
  );
  const names = new Map(stored.toReversed().map(({ tur, numara, ad }) => [`${tur}:${numara}`, ad]));
  return texts.map(({ belgeTur, belgeNo }) => ({
    tur: belgeTur,
    no: belgeNo,
    etiket: belgeEtiketi(belgeTur, belgeNo),
    ad: names.get(`${belgeTur}:${belgeNo}`) ?? null,
  }));
}

/** By the ids of the cards that concern something followed, the names of what they concern. */
export const yildizliKartlariBul = (
  db: Db,
  cards: readonly (DegisenMadde & { id: string })[],
): Map<string, string[]> => (cards.length ? yildizliKartlar(cards, izlemeAnahtarlari(db)) : new Map());
