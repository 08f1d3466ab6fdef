/*
 * Finds the articles that differ between two stored versions of a document. Articles are matched
 * by key and compared by digest first; full texts are read only where the digests differ, and are
 * then compared without regard to spacing. sonSurumDegisikligi chooses the two versions and names
 * the articles, while the version history uses the same comparison for its counts.
 */
import { bosluksuz } from '#shared/mevzuat/fark/paragraphs.ts';
import { maddeEtiketiOlustur } from '#shared/mevzuat/kayit/madde-anahtari.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { mevzuatBelgeleri } from '../../db/schema/index.ts';
import {
  listMevzuatMaddeOzetDegerleri,
  mevzuatMaddeMetinleri,
} from '../../db/stores/mevzuat/depo/articles.ts';
import { listMevzuatSurumleri } from '../../db/stores/mevzuat/depo/versions.ts';

export interface DegisenMadde {
  anahtar: string;
  etiket: string;
  tur: 'eklendi' | 'degisti' | 'cikarildi';
}

/** Which articles the newest version of a document changed; none while there is only one version. */
export function sonSurumDegisikligi(db: Db, belgeId: string) {
  const belge = findById({ db }, mevzuatBelgeleri, belgeId);
  // The former version is the first in the list that no later entry exceeds in access date. If the
  // newest was read in March and is followed by a copy dated 2019 and then a February reading, the
  // copy is passed over and February is taken. The last entry has nothing after it and so passes,
  // which leaves onceki undefined only when there is no former version. The dates are compared as
  // strings, so they must sort in time order.
  const [yeni, ...former] = listMevzuatSurumleri(db, belgeId);
  // An old copy that was imported late stands between two readings of the present text.
  const onceki = former.find(({ erisimTarihi }, index) =>
    former.slice(index + 1).every((older) => older.erisimTarihi <= erisimTarihi),
  );
  // An unknown document gives null as well, not an error as in belgeyiAl.
  if (!belge || !yeni || !onceki) return null;
  return {
    belgeId,
    belgeAdi: belge.ad,
    yeniSurumId: yeni.id,
    yeniSurumNo: yeni.surumNo,
    oncekiSurumNo: onceki.surumNo,
    erisimTarihi: yeni.erisimTarihi,
    degisenMaddeler: changedArticles(db, surumMaddeleri(db, onceki.id), surumMaddeleri(db, yeni.id)),
  };
}

type ArticleDigest = ReturnType<typeof listMevzuatMaddeOzetDegerleri>[number];

export interface SurumMaddeleri {
  id: string;
  /** By key. */
  maddeler: ReadonlyMap<string, ArticleDigest>;
}

export const surumMaddeleri = (db: Db, id: string): SurumMaddeleri => ({
  id,
  maddeler: new Map(listMevzuatMaddeOzetDegerleri(db, id).map((madde) => [madde.anahtar, madde])),
});

/** The articles of both versions whose words differ. Another form of the source only breaks the lines elsewhere. */
export function metniDegisenler(db: Db, before: SurumMaddeleri, after: SurumMaddeleri): Set<string> {
  // A key missing from the older version is an addition, not a rewording, and is left to the
  // callers.
  const rewritten = [...after.maddeler.values()].flatMap(({ anahtar, metinSha256 }) => {
    const known = before.maddeler.get(anahtar);
    return known && known.metinSha256 !== metinSha256 ? [anahtar] : [];
  });
  // Equal digests settle the matter without reading any text.
  if (!rewritten.length) return new Set();
  const [old, current] = [before, after].map(({ id }) => mevzuatMaddeMetinleri(db, id, rewritten));
  return new Set(
    rewritten.filter((key) => bosluksuz(old?.get(key) ?? '') !== bosluksuz(current?.get(key) ?? '')),
  );
}

function changedArticles(db: Db, before: SurumMaddeleri, after: SurumMaddeleri): DegisenMadde[] {
  const rewritten = metniDegisenler(db, before, after);
  // The label is built from tur and no because a key may carry a repeat count, as in "madde:5:2".
  const named = ({ anahtar, tur, no }: ArticleDigest, change: DegisenMadde['tur']): DegisenMadde => ({
    anahtar,
    etiket: maddeEtiketiOlustur(tur, no),
    tur: change,
  });
  // Added and changed articles come in the order of the newer version, the removed ones after them
  // in the order of the older.
  return [
    ...[...after.maddeler.values()].flatMap((madde) => {
      if (!before.maddeler.has(madde.anahtar)) return [named(madde, 'eklendi')];
      return rewritten.has(madde.anahtar) ? [named(madde, 'degisti')] : [];
    }),
    ...[...before.maddeler.values()]
      .filter(({ anahtar }) => !after.maddeler.has(anahtar))
      .map((madde) => named(madde, 'cikarildi')),
  ];
}
