// Tax rulings are documents of the legislation store whose versions have their whole text in one article.
import { and, asc, count, desc, eq, isNotNull, max, min, or, type SQL, sql } from 'drizzle-orm';
import { ILGILI_KANUN, ozelgeKunyesiniOku } from '#shared/mevzuat/kayit/ruling-head.ts';
import type { Db } from '../../../connection.ts';
import { mevzuatBelgeleri, mevzuatMaddeleri, mevzuatSurumleri } from '../../../schema/index.ts';
import { inList, startsWith, within } from '../../conditions.ts';
import { onlyRow } from '../../totals.ts';
import { bulunanBelgeler } from './search.ts';

const belge = mevzuatBelgeleri;
const surum = mevzuatSurumleri;
const madde = mevzuatMaddeleri;

export interface OzelgeSuzgeci {
  baslangic?: string;
  bitis?: string;
  /** A query of the search index. */
  fts?: string;
  kanunNo?: string;
}

const LINE_END = sql`char(10)`;
const head = sql`(${surum.ustBilgi} || ${LINE_END})`;

/** The law's number stands first in the ruling's head, before the law's name or the end of the line. */
function ofLaw(kanunNo: string): SQL {
  const start = ILGILI_KANUN + kanunNo;
  return sql`substr(${head}, 1, ${start.length + 1}) IN (${`${start} `}, ${`${start}\n`})`;
}

const matching = ({ baslangic, bitis, fts, kanunNo }: OzelgeSuzgeci): SQL | undefined =>
  and(
    eq(belge.tur, 'ozelge'),
    within(belge.yayimTarihi, baslangic, bitis),
    fts === undefined ? undefined : bulunanBelgeler(belge.id, fts),
    kanunNo === undefined ? undefined : ofLaw(kanunNo),
  );

/** The newest first, those without a date last. */
export const listMevzuatOzelgeleri = (
  db: Db,
  { limit = -1, offset = 0, ...suzgec }: OzelgeSuzgeci & { limit?: number; offset?: number } = {},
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
    .where(matching(suzgec))
    .orderBy(desc(belge.yayimTarihi), asc(belge.id))
    .limit(limit)
    .offset(offset)
    .all();

export type MevzuatOzelgesi = ReturnType<typeof listMevzuatOzelgeleri>[number];

export const countMevzuatOzelgeleri = (db: Db, suzgec: OzelgeSuzgeci = {}): number =>
  onlyRow(
    db
      .select({ adet: count() })
      .from(belge)
      .leftJoin(surum, eq(surum.id, belge.guncelSurumId))
      .where(matching(suzgec))
      .get(),
  ).adet;

/** The whole archive in figures. */
export const ozelgeArsivi = (db: Db) =>
  onlyRow(
    db
      .select({
        toplamOzelge: count(),
        enEskiTarih: min(belge.yayimTarihi),
        enYeniTarih: max(belge.yayimTarihi),
        sonErisim: max(belge.erisimTarihi),
      })
      .from(belge)
      .where(eq(belge.tur, 'ozelge'))
      .get(),
  );

/** The laws on which there are rulings, by number, each with how many. */
export function listOzelgeKanunlari(db: Db): { kanunNo: string; kanunAdi: string | null; adet: number }[] {
  const firstLine = sql<string | null>`substr(${head}, 1, instr(${head}, ${LINE_END}) - 1)`;
  const heads = db
    .select({ satir: firstLine, adet: count() })
    .from(belge)
    .innerJoin(surum, eq(surum.id, belge.guncelSurumId))
    .where(eq(belge.tur, 'ozelge'))
    .groupBy(firstLine)
    .all()
    .map(({ satir, adet }) => ({ ...ozelgeKunyesiniOku(satir), adet }));
  return [...Map.groupBy(heads, ({ kanunNo }) => kanunNo)]
    .flatMap(([kanunNo, own]) => {
      const kanunAdi = own.find((each) => each.kanunAdi)?.kanunAdi ?? null;
      return kanunNo ? [{ kanunNo, kanunAdi, adet: own.reduce((sum, { adet }) => sum + adet, 0) }] : [];
    })
    .sort((a, b) => Number(a.kanunNo) - Number(b.kanunNo));
}

/** The newest date of a ruling on one of these laws; none when no dated one is stored. */
export const sonOzelgeTarihi = (db: Db, [kanunNo, ...others]: readonly string[]): string | null =>
  kanunNo === undefined
    ? null
    : (db
        .select({ tarih: belge.yayimTarihi })
        .from(belge)
        .innerJoin(surum, eq(surum.id, belge.guncelSurumId))
        .where(
          and(
            eq(belge.tur, 'ozelge'),
            isNotNull(belge.yayimTarihi),
            or(ofLaw(kanunNo), ...others.map(ofLaw)),
          ),
        )
        .orderBy(desc(belge.yayimTarihi))
        .get()?.tarih ?? null);

const LIST_KEY = 'gib-ozelge:';

/** The highest identifier that a stored ruling has in the authority's list, where newer entries have higher ones. */
export const sonOzelgeKimligi = (db: Db): number | null =>
  db
    .select({
      son: sql<number | null>`max(CAST(substr(${belge.kaynakAnahtari}, ${LIST_KEY.length + 1}) AS INTEGER))`,
    })
    .from(belge)
    .where(startsWith(belge.kaynakAnahtari, LIST_KEY))
    .get()?.son ?? null;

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
