// Tax rulings are documents of the legislation store whose versions have their whole text in one article.
import { and, asc, eq, sql } from 'drizzle-orm';
import type { Db } from '../../../connection.ts';
import { mevzuatBelgeleri, mevzuatMaddeleri, mevzuatSurumleri } from '../../../schema/index.ts';
import { inList, within } from '../../conditions.ts';
import { bulunanBelgeler } from './search.ts';

const belge = mevzuatBelgeleri;
const surum = mevzuatSurumleri;
const madde = mevzuatMaddeleri;

/** Dated rulings first, the newest at the top. `fts` is a query of the search index. */
export const listMevzuatOzelgeleri = (
  db: Db,
  { baslangic, bitis, fts }: { baslangic?: string; bitis?: string; fts?: string } = {},
) =>
  db
    .select({
      belgeId: belge.id,
      surumId: belge.guncelSurumId,
      numara: belge.numara,
      ad: belge.ad,
      tarih: belge.yayimTarihi,
      resmiUrl: belge.resmiUrl,
      erisimTarihi: sql<string>`coalesce(${surum.erisimTarihi}, ${belge.erisimTarihi})`,
      surumNo: belge.guncelSurumNo,
      sha256: belge.guncelSha256,
      ustBilgi: surum.ustBilgi,
    })
    .from(belge)
    .leftJoin(surum, eq(surum.id, belge.guncelSurumId))
    .where(
      and(
        eq(belge.tur, 'ozelge'),
        within(belge.yayimTarihi, baslangic, bitis),
        fts === undefined ? undefined : bulunanBelgeler(belge.id, fts),
      ),
    )
    .orderBy(sql`${belge.yayimTarihi} DESC NULLS LAST`, asc(belge.id))
    .all();

export type MevzuatOzelgesi = ReturnType<typeof listMevzuatOzelgeleri>[number];

const READ_AT_ONCE = 400;

/** The text of each of these versions: that of its first article. */
export function getMevzuatOzelgeMetinleri(db: Db, surumIdler: readonly string[]): Map<string, string> {
  const metinler = new Map<string, string>();
  for (let start = 0; start < surumIdler.length; start += READ_AT_ONCE) {
    const rows = db
      .select({ surumId: madde.surumId, metin: madde.metin })
      .from(madde)
      .where(inList(madde.surumId, surumIdler.slice(start, start + READ_AT_ONCE)))
      .orderBy(asc(madde.surumId), asc(madde.sira))
      .all();
    for (const { surumId, metin } of rows) if (!metinler.has(surumId)) metinler.set(surumId, metin);
  }
  return metinler;
}
