import { integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import { idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';

/** A question to the legislation store, with the sources as they read on that day. */
export const mevzuatArastirmalari = table('mevzuat_arastirmalari', {
  id: idColumn(),
  konu: text().notNull(),
  /** The kinds of document that were searched; an empty list means all. */
  turlerJson: text().notNull().default('[]'),
  baslangic: text(),
  bitis: text(),
  /** Tells which search was used. */
  sorguAciklamasi: text().notNull(),
  toplamEslesme: integer().notNull().default(0),
  programSurumu: text().notNull(),
  // The store as it was then.
  depoBelgeSayisi: integer().notNull().default(0),
  depoSonErisim: text(),
  kaynaklarJson: text().notNull().default('[]'),
  /** Documents that the topic or the sources name and the store lacks. */
  eksikBelgelerJson: text().notNull().default('[]'),
  ozetDurumu: text().$type<'yok' | 'uretildi' | 'reddedildi'>().notNull().default('yok'),
  ozetMetin: text(),
  ozetZamani: text(),
  ...recordColumns(),
});

export type SatirNotuDurumu = 'yok' | 'not_alindi' | 'ilgisiz' | 'gorev';

/** What a user noted beside a source of a research, or beside a ruling. */
export const mevzuatSatirNotlari = table(
  'mevzuat_satir_notlari',
  {
    id: idColumn(),
    hedefTuru: text().$type<'arastirma' | 'ozelge'>().notNull(),
    hedefId: text().notNull(),
    /** The row within the research. */
    satirRef: text().notNull(),
    metin: text(),
    durum: text().$type<SatirNotuDurumu>().notNull().default('yok'),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('mevzuat_satir_notlari_satir_uq').on(t.hedefTuru, t.hedefId, t.satirRef)],
);

/** Who gets the monthly bulletin. */
export const mevzuatBultenAlicilari = table('mevzuat_bulten_alicilari', {
  id: idColumn(),
  ad: text().notNull(),
  eposta: text().notNull(),
  ...recordColumns<'aktif' | 'kapali'>(),
});
