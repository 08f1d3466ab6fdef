/*
 * Turns rows of analyses and cards into the objects that the contracts describe, without touching
 * the database. Codes gain a name in words, and JSON columns pass through the readers of
 * stored-json.ts, so an unreadable one shows as empty. In both conversions the row is spread first
 * and the derived fields follow, so a derived field wins over a column of the same name.
 */
import type { AnalizOzeti } from '#shared/contracts/mevzuat/analiz.ts';
import type { KartDto } from '#shared/contracts/mevzuat/kart.ts';
import { GAZETE_OGE_TUR_ADLARI } from '#shared/mevzuat/gazete/belge/turler.ts';
import {
  HEDEF_TUR_ADLARI,
  KART_ISLEM_ADLARI,
  MEVZUAT_ANALIZ_DURUM_ADLARI,
  MEVZUAT_ANALIZ_KAYNAK_ADLARI,
  MEVZUAT_KART_DURUM_ADLARI,
  MEVZUAT_KART_DURUMLARI,
  ONCEKI_DURUM_ADLARI,
  ONCEKI_DURUMLARI,
} from '#shared/mevzuat/kart/adlar.ts';
import type { MevzuatAnalizi } from '../../db/stores/mevzuat/analyses.ts';
import type { MevzuatKarti } from '../../db/stores/mevzuat/cards.ts';
import { okuFark, okuHedef, okuMetinler } from './stored-json.ts';

/** An analysis in a list. `yeniSayisi`: its cards that nobody has looked at. */
export const analizOzetiDto = (analysis: MevzuatAnalizi, yeniSayisi: number): AnalizOzeti => ({
  ...analysis,
  kaynakAdi: MEVZUAT_ANALIZ_KAYNAK_ADLARI[analysis.kaynakTuru],
  durumAdi: MEVZUAT_ANALIZ_DURUM_ADLARI[analysis.durum],
  yeniSayisi,
  olusturma: analysis.createdAt,
  bitis: analysis.bitisZamani,
});

/** The kind of a document of the Gazette in words. */
export const ogeTurAdi = (tur: string): string =>
  Object.entries(GAZETE_OGE_TUR_ADLARI).find(([code]) => code === tur)?.[1] ?? tur;

/** A column may hold what another version of the program wrote. */
const known = <Value extends string>(values: readonly Value[], value: string, other: Value): Value =>
  values.find((one) => one === value) ?? other;

export function kartDto(row: MevzuatKarti): KartDto {
  const hedef = okuHedef(row.hedefJson);
  // An unknown code becomes 'uygulanamaz' before its message is looked up, so the lookup gets a
  // code from the list.
  const oncekiDurum = known(ONCEKI_DURUMLARI, row.oncekiDurum, 'uygulanamaz');
  const incelemeDurumu = known(MEVZUAT_KART_DURUMLARI, row.incelemeDurumu, 'yeni');
  // The name in the `hedefAd` column goes before the one inside the JSON, and a target that could
  // not be read stays null. A null `islem` likewise gives a null `islemAdi`.
  return {
    ...row,
    surum: row.version,
    bolumTuruAdi: ogeTurAdi(row.bolumTuru),
    hedef: hedef && { ...hedef, ad: row.hedefAd ?? hedef.ad, turAdi: HEDEF_TUR_ADLARI[hedef.tur] },
    islemAdi: row.islem && KART_ISLEM_ADLARI[row.islem],
    notlar: okuMetinler(row.notlarJson),
    oncekiDurum,
    oncekiIletisi: ONCEKI_DURUM_ADLARI[oncekiDurum],
    onceki: row.oncekiMetin,
    yeniEtiketi: row.yeniEtiketi ?? 'Yeni hali',
    fark: okuFark(row.farkJson),
    oncekiNotlar: okuMetinler(row.oncekiNotlarJson),
    incelemeDurumu,
    incelemeDurumAdi: MEVZUAT_KART_DURUM_ADLARI[row.incelemeDurumu] ?? row.incelemeDurumu,
  };
}
