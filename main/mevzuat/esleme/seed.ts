/*
 * Adds a list of built-in mappings to the table and can be run again at will. It collects the keys
 * of all stored mappings, whatever their state, and inserts only pairs of text and target whose
 * key isn't among them. All of it runs in one transaction, so a failure leaves no half of the list
 * behind.
 */
import { ESLEME_TOHUMU } from '#shared/mevzuat/esleme/tohum.ts';
import { maddeAnahtarindanEtiket } from '#shared/mevzuat/kayit/madde-anahtari.ts';
import { type DatabaseHandle, withTransaction } from '../../db/connection.ts';
import { systemContext } from '../../db/history/save.ts';
import {
  type EslemeKimligi,
  ekleMevzuatEsleme,
  listMevzuatEslemeleri,
} from '../../db/stores/mevzuat/mappings.ts';

/**
 * A mapping without an article leaves its place empty, as in “kanun|5520||parametre|KV_ORANI”.
 */
export const kimlikAnahtari = (mapping: EslemeKimligi): string =>
  [mapping.belgeTur, mapping.belgeNo, mapping.maddeAnahtari, mapping.hedefTur, mapping.hedefKod].join('|');

/** Adds the built-in mappings that are new. One that a user has deactivated stays as he left it. */
export function tohumuYukle(
  handle: DatabaseHandle,
  now = new Date().toISOString(),
  { paketSurumu, eslemeler } = ESLEME_TOHUMU,
): { eklenen: number; toplam: number } {
  return withTransaction(handle, () => {
    const repo = systemContext(handle.db, now);
    const known = new Set(listMevzuatEslemeleri(handle.db).map(kimlikAnahtari));
    const counts = { eklenen: 0, toplam: 0 };
    for (const { belgeTur, belgeNo, madde, dayanak, hedefler } of eslemeler)
      for (const { tur: hedefTur, kod: hedefKod, ad: hedefAd } of hedefler) {
        counts.toplam++;
        const identity = { belgeTur, belgeNo, maddeAnahtari: madde ?? '', hedefTur, hedefKod };
        const key = kimlikAnahtari(identity);
        if (known.has(key)) continue;
        // Catches a pair that the list itself names twice: toplam counts it both times, eklenen
        // once.
        known.add(key);
        ekleMevzuatEsleme(
          repo,
          {
            ...identity,
            kaynak: 'tohum',
            durum: 'gecerli',
            hedefAd,
            dayanak,
            paketSurumu,
            maddeEtiketi: maddeAnahtarindanEtiket(madde),
          },
          'Yerleşik başlangıç eşlemesi',
        );
        counts.eklenen++;
      }
    return counts;
  });
}
