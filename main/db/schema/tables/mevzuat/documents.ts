import { desc } from 'drizzle-orm';
import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type {
  MevzuatKaynakBicimi,
  MevzuatKaynakTuru,
  MevzuatTuru,
  Yururluk,
} from '#shared/mevzuat/kayit/kinds.ts';
import type { MaddeTuru } from '#shared/mevzuat/kayit/madde-anahtari.ts';
import { idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';

/** One source's copy of a law, a regulation or a ruling. */
export const mevzuatBelgeleri = table(
  'mevzuat_belgeleri',
  {
    id: idColumn(),
    tur: text().$type<MevzuatTuru>().notNull(),
    numara: text(),
    /** What the source knows it by. */
    kaynakAnahtari: text().notNull(),
    kaynakTuru: text().$type<MevzuatKaynakTuru>().notNull(),
    ad: text().notNull(),
    kurum: text(),
    /** The day on which a law was adopted or a ruling given. */
    yayimTarihi: text(),
    resmiGazeteTarihi: text(),
    resmiGazeteSayisi: text(),
    resmiUrl: text(),
    /** When its source was last read. */
    erisimTarihi: text().notNull(),
    // Its newest version.
    guncelSurumId: text(),
    guncelSurumNo: integer(),
    guncelSha256: text(),
    yururlukDurumu: text().$type<Yururluk>().notNull().default('yururlukte'),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('mevzuat_belgeleri_kaynak_uq').on(t.kaynakAnahtari),
    index('mevzuat_belgeleri_tur_numara_idx').on(t.tur, t.numara),
    index('mevzuat_belgeleri_numara_idx').on(t.numara),
    // The rulings, the newest first.
    index('mevzuat_belgeleri_tur_yayim_idx').on(t.tur, desc(t.yayimTarihi), t.id),
  ],
);

/** The texts that a document has had; one is added when the text changes. */
export const mevzuatSurumleri = table(
  'mevzuat_surumleri',
  {
    id: idColumn(),
    belgeId: text()
      .notNull()
      .references(() => mevzuatBelgeleri.id),
    surumNo: integer().notNull(),
    /** Of the text, however it was laid out. */
    sha256: text().notNull(),
    /** Of the file as it came. */
    kaynakSha256: text(),
    kaynakBicimi: text().$type<MevzuatKaynakBicimi>().notNull(),
    kaynakUrl: text(),
    erisimTarihi: text().notNull(),
    bayt: integer(),
    ad: text().notNull(),
    /** The lines above the first article. */
    ustBilgi: text(),
    maddeSayisi: integer().notNull(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('mevzuat_surumleri_no_uq').on(t.belgeId, t.surumNo)],
);

/** Written once, with their version. */
export const mevzuatMaddeleri = table(
  'mevzuat_maddeleri',
  {
    /** Its row in the search table has the same number. */
    seq: integer().primaryKey(),
    id: text().notNull(),
    belgeId: text()
      .notNull()
      .references(() => mevzuatBelgeleri.id),
    surumId: text()
      .notNull()
      .references(() => mevzuatSurumleri.id),
    sira: integer().notNull(),
    tur: text().$type<MaddeTuru>().notNull(),
    no: text().notNull(),
    anahtar: text().notNull(),
    baslik: text(),
    yururluk: text().$type<Yururluk>().notNull(),
    metinSha256: text().notNull(),
    /** Stands last: SQLite need not walk through it to read the others. */
    metin: text().notNull(),
  },
  (t) => [
    uniqueIndex('mevzuat_maddeleri_id_uq').on(t.id),
    uniqueIndex('mevzuat_maddeleri_sira_uq').on(t.surumId, t.sira),
    uniqueIndex('mevzuat_maddeleri_anahtar_uq').on(t.surumId, t.anahtar),
    // A search among thousands of hits looks here, not into rows that are as long as their texts.
    index('mevzuat_maddeleri_yururluk_idx').on(t.yururluk),
  ],
);
