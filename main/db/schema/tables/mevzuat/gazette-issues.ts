import { integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import { idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';

/** What stands in each issue of the Official Gazette. */
export const mevzuatGazeteSayilari = table(
  'mevzuat_gazete_sayilari',
  {
    id: idColumn(),
    tarih: text().notNull(),
    sayi: integer().notNull(),
    /** The day's repeated issues bear the same number: the first is 1, the second 2; the issue itself is 0. */
    mukerrer: integer().notNull().default(0),
    pdfUrl: text(),
    kaynakUrl: text().notNull(),
    /** Of the index as it was read, not of the page. */
    sha256: text().notNull(),
    ogeSayisi: integer().notNull(),
    fihristJson: text().notNull(),
    erisimTarihi: text().notNull(),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('mevzuat_gazete_sayilari_sayi_uq').on(t.tarih, t.sayi, t.mukerrer)],
);
