import type { AnalizOzeti } from '#shared/contracts/mevzuat/analiz.ts';
import { MEVZUAT_ANALIZ_DURUM_ADLARI, MEVZUAT_ANALIZ_KAYNAK_ADLARI } from '#shared/mevzuat/kart/adlar.ts';
import type { MevzuatAnalizi } from '../../db/stores/mevzuat/analyses.ts';

/** An analysis in a list. `yeniSayisi`: its cards that nobody has looked at. */
export const analizOzetiDto = (analysis: MevzuatAnalizi, yeniSayisi: number): AnalizOzeti => ({
  ...analysis,
  kaynakAdi: MEVZUAT_ANALIZ_KAYNAK_ADLARI[analysis.kaynakTuru],
  durumAdi: MEVZUAT_ANALIZ_DURUM_ADLARI[analysis.durum],
  yeniSayisi,
  olusturma: analysis.createdAt,
  bitis: analysis.bitisZamani,
});
