import { index, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type {
  EslemeDurumu,
  EslemeHedefTuru,
  EslemeKaynagi,
  EtkiDurumu,
} from '#shared/mevzuat/esleme/adlar.ts';
import { idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';

/** An article, or a whole document when the key is empty. */
const provisionColumns = () => ({
  belgeTur: text().notNull(),
  belgeNo: text().notNull(),
  maddeAnahtari: text().notNull().default(''),
  maddeEtiketi: text(),
});

const targetColumns = () => ({
  hedefTur: text().$type<EslemeHedefTuru>().notNull(),
  hedefKod: text().notNull(),
  hedefAd: text().notNull(),
});

/** Which articles the program's own figures and screens rest on. */
export const mevzuatEslemeleri = table(
  'mevzuat_eslemeleri',
  {
    id: idColumn(),
    kaynak: text().$type<EslemeKaynagi>().notNull(),
    durum: text().$type<EslemeDurumu>().notNull(),
    ...provisionColumns(),
    ...targetColumns(),
    dayanak: text().notNull(),
    /** The built-in set that brought it. */
    paketSurumu: text(),
    kararZamani: text(),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('mevzuat_eslemeleri_kimlik_uq').on(
      t.belgeNo,
      t.maddeAnahtari,
      t.hedefTur,
      t.hedefKod,
      t.belgeTur,
    ),
  ],
);

/** A change of the law that may concern what rests on it, for a user to verify. */
export const mevzuatEtkileri = table(
  'mevzuat_etkileri',
  {
    id: idColumn(),
    /** The same for the same change and target. */
    etkiAnahtari: text().notNull(),
    eslemeId: text()
      .notNull()
      .references(() => mevzuatEslemeleri.id),
    /** A change card, or a new version of a stored text. */
    kaynakTuru: text().$type<'kart' | 'surum'>().notNull(),
    kaynakKimligi: text().notNull(),
    analizId: text(),
    belgeId: text(),
    belgeAdi: text(),
    ...provisionColumns(),
    ...targetColumns(),
    /** "belge": nobody could tell which article of the document changed. */
    eslesmeDuzeyi: text().$type<'belge' | 'madde'>().notNull(),
    islemAdi: text(),
    yururlukTarihi: text(),
    ozet: text().notNull(),
    durum: text().$type<EtkiDurumu>().notNull().default('yeni'),
    /** Its state before its change was judged irrelevant or its mapping was switched off. */
    askidakiDurum: text().$type<EtkiDurumu>(),
    kullaniciNotu: text(),
    /** The row of the due calendar that reminds of it. */
    vadeTakvimiId: text(),
    vadeTarihi: text(),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('mevzuat_etkileri_anahtar_uq').on(t.etkiAnahtari),
    index('mevzuat_etkileri_durum_idx').on(t.durum, t.createdAt, t.id),
    index('mevzuat_etkileri_zaman_idx').on(t.createdAt, t.id),
  ],
);

/** What users follow beside the articles that the program rests on. */
export const mevzuatIzlemeSecimleri = table(
  'mevzuat_izleme_secimleri',
  {
    id: idColumn(),
    ...provisionColumns(),
    ad: text().notNull(),
    durum: text().$type<'aktif' | 'pasif'>().notNull().default('aktif'),
    ...recordColumns(),
  },
  (t) => [uniqueIndex('mevzuat_izleme_secimleri_madde_uq').on(t.belgeTur, t.belgeNo, t.maddeAnahtari)],
);
