import { maddeEtiketiOlustur } from '#shared/mevzuat/kayit/madde-anahtari.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { mevzuatBelgeleri } from '../../db/schema/index.ts';
import { listMevzuatMaddeOzetDegerleri } from '../../db/stores/mevzuat/depo/articles.ts';
import { listMevzuatSurumleri } from '../../db/stores/mevzuat/depo/versions.ts';

export interface DegisenMadde {
  anahtar: string;
  etiket: string;
  tur: 'eklendi' | 'degisti' | 'cikarildi';
}

/** Which articles the newest version of a document changed; none while there is only one version. */
export function sonSurumDegisikligi(db: Db, belgeId: string) {
  const belge = findById({ db }, mevzuatBelgeleri, belgeId);
  const [yeni, onceki] = listMevzuatSurumleri(db, belgeId, 2);
  if (!belge || !yeni || !onceki) return null;
  return {
    belgeId,
    belgeAdi: belge.ad,
    yeniSurumId: yeni.id,
    yeniSurumNo: yeni.surumNo,
    oncekiSurumNo: onceki.surumNo,
    erisimTarihi: yeni.erisimTarihi,
    degisenMaddeler: changedArticles(
      listMevzuatMaddeOzetDegerleri(db, onceki.id),
      listMevzuatMaddeOzetDegerleri(db, yeni.id),
    ),
  };
}

type ArticleDigest = ReturnType<typeof listMevzuatMaddeOzetDegerleri>[number];

function changedArticles(before: readonly ArticleDigest[], after: readonly ArticleDigest[]): DegisenMadde[] {
  const [old, current] = [before, after].map(
    (maddeler) => new Map(maddeler.map((each) => [each.anahtar, each])),
  );
  const named = ({ anahtar, tur, no }: ArticleDigest, change: DegisenMadde['tur']): DegisenMadde => ({
    anahtar,
    etiket: maddeEtiketiOlustur(tur, no),
    tur: change,
  });
  return [
    ...after.flatMap((madde) => {
      const known = old?.get(madde.anahtar);
      if (!known) return [named(madde, 'eklendi')];
      return known.metinSha256 === madde.metinSha256 ? [] : [named(madde, 'degisti')];
    }),
    ...before.filter(({ anahtar }) => !current?.has(anahtar)).map((madde) => named(madde, 'cikarildi')),
  ];
}
