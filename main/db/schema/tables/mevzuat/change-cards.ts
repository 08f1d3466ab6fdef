import { index, integer, text, uniqueIndex } from 'drizzle-orm/sqlite-core';
import type { IbareYeri, KartIslemi } from '#shared/mevzuat/gazete/kart/kart.ts';
import type { KartDurumu, OncekiDurum } from '#shared/mevzuat/kart/adlar.ts';
import { flagColumn, idColumn, recordColumns } from '../../columns.ts';
import { table } from '../../table.ts';
import { mevzuatAnalizleri, mevzuatAnalizParcalari } from './gazette-analyses.ts';

/** Changes of the law, one card for each, that users go through. */
export const mevzuatDegisiklikKartlari = table(
  'mevzuat_degisiklik_kartlari',
  {
    id: idColumn(),
    analizId: text()
      .notNull()
      .references(() => mevzuatAnalizleri.id),
    parcaId: text().references(() => mevzuatAnalizParcalari.id),
    sira: integer().notNull(),
    /** Found in the text, or left to be worked out by hand. */
    tur: text().$type<'degisiklik' | 'elle'>().notNull(),
    bolumBasligi: text().notNull(),
    bolumTuru: text().notNull(),
    /** The amending provision. */
    atif: text().notNull(),
    // The act that is amended.
    hedefTur: text(),
    hedefNo: text(),
    hedefAd: text(),
    hedefJson: text(),
    // The place in the act.
    konumEtiketi: text(),
    maddeAnahtari: text(),
    konumJson: text(),
    islem: text().$type<KartIslemi>(),
    eskiIbare: text(),
    yeniIbare: text(),
    ibareYeri: text().$type<IbareYeri>(),
    /** The wording beside which a new one goes. */
    capaIbare: text(),
    yeniMetin: text(),
    yeniMadde: flagColumn().notNull().default(false),
    yururlukTarihi: text(),
    yururlukNotu: text(),
    kaynakMetin: text().notNull(),
    elleNedeni: text(),
    notlarJson: text(),
    // The article before and after, as the legislation store had it when the issue was analysed.
    oncekiDurum: text().$type<OncekiDurum>().notNull().default('uygulanamaz'),
    hedefBelgeId: text(),
    oncekiSurumNo: integer(),
    oncekiSha256: text(),
    oncekiMetin: text(),
    yeniHali: text(),
    yeniEtiketi: text(),
    farkJson: text(),
    oncekiNotlarJson: text(),
    incelemeDurumu: text().$type<KartDurumu>().notNull().default('yeni'),
    kullaniciNotu: text(),
    aciklama: text(),
    ...recordColumns(),
  },
  (t) => [
    uniqueIndex('mevzuat_degisiklik_kartlari_sira_uq').on(t.analizId, t.sira),
    index('mevzuat_degisiklik_kartlari_durum_idx').on(t.analizId, t.incelemeDurumu),
    index('mevzuat_degisiklik_kartlari_hedef_idx').on(t.hedefTur, t.hedefNo, t.maddeAnahtari),
    index('mevzuat_degisiklik_kartlari_zaman_idx').on(t.createdAt, t.id),
  ],
);
