// The stored documents and what became of their texts.
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { mevzuatBelgeler, mevzuatSurumler } from '#shared/contracts/mevzuat/metin.ts';
import type { SurumFarki } from '#shared/mevzuat/fark/surum-farki.ts';
import { mevzuatTurAdi } from '#shared/mevzuat/kayit/kinds.ts';
import { aramaSozcukleri } from '#shared/mevzuat/metin/search-words.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import type { Db } from '../../db/connection.ts';
import { countMevzuatTurleri, listMevzuatAdlari } from '../../db/stores/mevzuat/depo/documents.ts';
import { listMevzuatGecmisi, listMevzuatSurumleri } from '../../db/stores/mevzuat/depo/versions.ts';
import { belgeBilgisi, belgeyiAl } from './document-views.ts';
import { metniDegisenler, type SurumMaddeleri, surumMaddeleri } from './last-change.ts';

export function belgeListesi(
  db: Db,
  { tur, ara }: InputOf<typeof mevzuatBelgeler>,
): ResultOf<typeof mevzuatBelgeler> {
  const kind = tur ?? undefined;
  const words = aramaSozcukleri(ara);
  // Each search word must begin some word of the number or the name, in any order. The words
  // "gelir" and "19" match a document with the parts "193", "gelir", "vergisi", "kanunu"; "93"
  // does not, as no part begins with it.
  const matches = ({ ad, numara }: { ad: string; numara: string | null }) => {
    const parts = aramaSozcukleri(`${numara ?? ''} ${ad}`);
    return words.every((word) => parts.some((part) => part.startsWith(word)));
  };
  // Undefined means that no search was made, while an empty list means that nothing matched.
  // Merging the two would turn a search without hits into the full list.
  const belgeIdler = words.length
    ? listMevzuatAdlari(db, kind)
        .filter(matches)
        .map(({ id }) => id)
    : undefined;
  const { satirlar, toplam } = listMevzuatGecmisi(db, { tur: kind, belgeIdler });
  // The counts by kind ignore the search and the chosen kind, so they describe the whole store.
  return {
    belgeler: satirlar.map(({ tur: own, ...belge }) => ({ ...belge, turAdi: mevzuatTurAdi(own) })),
    toplam,
    turler: countMevzuatTurleri(db).map((each) => ({ ...each, turAdi: mevzuatTurAdi(each.tur) })),
  };
}

/** Counts what the comparison of the two versions shows, without reading the texts that stayed. */
function farkOzeti(db: Db, before: SurumMaddeleri, after: SurumMaddeleri): SurumFarki {
  // Articles are paired by key, and those found in one version only drop out. The subtractions
  // below rest on this: 10 articles after, 9 before and 8 shared give 2 added and 1 removed.
  const shared = [...after.maddeler.values()].flatMap((yeni) => {
    const eski = before.maddeler.get(yeni.anahtar);
    return eski ? [{ eski, yeni }] : [];
  });
  const changed = metniDegisenler(db, before, after);
  // A new heading counts as a change even if the words stayed, with a missing heading equal to an
  // empty one. An article that was reworded and repealed at once is counted under both
  // degisenMadde and mulgaOlanMadde.
  return {
    degisenMadde: shared.filter(
      ({ eski, yeni }) => changed.has(yeni.anahtar) || (eski.baslik ?? '') !== (yeni.baslik ?? ''),
    ).length,
    eklenenMadde: after.maddeler.size - shared.length,
    cikarilanMadde: before.maddeler.size - shared.length,
    mulgaOlanMadde: shared.filter(
      ({ eski, yeni }) => eski.yururluk === 'yururlukte' && yeni.yururluk === 'mulga',
    ).length,
  };
}

export function surumGecmisi(db: Db, belgeId: string): ResultOf<typeof mevzuatSurumler> {
  const belge = belgeyiAl(db, belgeId);
  // The article digests are loaded once per version, because a version in the middle takes part in
  // two comparisons.
  const versions = listMevzuatSurumleri(db, belgeId).map((surum) => ({
    ...surum,
    ...surumMaddeleri(db, surum.id),
  }));
  return {
    belge: belgeBilgisi(belge),
    surumler: versions.map((surum, index) => {
      // The next index is the version before this one. For versions 3, 2 and 1, 3 is compared with
      // 2, 2 with 1, and 1 gets null.
      const older = versions[index + 1];
      const { id, surumNo, erisimTarihi, maddeSayisi } = surum;
      return {
        id,
        surumNo,
        erisimTarihi,
        maddeSayisi,
        guncel: id === belge.guncelSurumId,
        farkOzeti: older ? farkOzeti(db, older, surum) : null,
      };
    }),
    hukukiNot: MEVZUAT_HUKUKI_NOT,
  };
}
