import { index, integer, real, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { AnalizDurumu, AnalizKaynagi, AnalizParcaDurumu } from '#shared/mevzuat/kart/adlar.ts';
import { flagColumn, idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';

/** Issues of the Official Gazette, or parts of them, that were searched for changes of the law. */
export const mevzuatAnalizleri = table(
  'mevzuat_analizleri',
  {
    id: idColumn(),
    /** A PDF file, a link, or items of a stored day's index. */
    kaynakTuru: text().$type<AnalizKaynagi>().notNull(),
    baslik: text().notNull(),
    kaynakUrl: text(),
    gazeteTarihi: text(),
    gazeteSayisi: text(),
    erisimTarihi: text().notNull(),
    girdiJson: text().notNull(),
    durum: text().$type<AnalizDurumu>().notNull().default('kuyrukta'),
    /** What is being done, in words. */
    asama: text(),
    /** 0 to 100. */
    ilerleme: real().notNull().default(0),
    hataIletisi: text(),
    baslangicZamani: text(),
    bitisZamani: text(),
    ayristiriciSurumu: text().notNull(),
    programSurumu: text().notNull(),
    belgeSha256: text(),
    belgeBayti: integer(),
    kartSayisi: integer().notNull().default(0),
    /** The cards that a user has to work out by hand. */
    elleSayisi: integer().notNull().default(0),
    uyariJson: text().notNull().default('[]'),
    bolumJson: text().notNull().default('[]'),
    /** Some of the text was read from pictures of pages. */
    taranmisMi: flagColumn().notNull().default(false),
    ...recordColumns(),
  },
  (t) => [
    index('mevzuat_analizleri_durum_idx').on(t.durum),
    index('mevzuat_analizleri_zaman_idx').on(t.createdAt, t.id),
  ],
);

/** The documents of which an analysis consists. */
export const mevzuatAnalizParcalari = table(
  'mevzuat_analiz_parcalari',
  {
    id: idColumn(),
    analizId: text()
      .notNull()
      .references(() => mevzuatAnalizleri.id),
    sira: integer().notNull(),
    baslik: text().notNull(),
    /** What kind of document the day's index says it is. */
    turIpucu: text(),
    url: text(),
    durum: text().$type<AnalizParcaDurumu>().notNull().default('bekliyor'),
    hataIletisi: text(),
    metin: text(),
    metinSha256: text(),
    bayt: integer(),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('mevzuat_analiz_parcalari_sira_uq').on(t.analizId, t.sira),
    index('mevzuat_analiz_parcalari_url_idx').on(t.url),
  ],
);
