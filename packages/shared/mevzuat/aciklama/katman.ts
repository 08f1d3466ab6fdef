/*
 * Turns the presence of a text writer into the state and message that screens show, and holds the
 * instruction meant for each request.
 */
import type { AciklamaUretici } from './istek.ts';

/** Whether the program may offer generated texts, as its screens say it. */
export interface KatmanDurumu {
  acik: boolean;
  ileti: string;
}

const YZ_ACIK_ILETISI =
  'Yapay zekâ katmanı açık: üretilen kısa metin yalnız kaynak parçalarına dayanır, her cümlesi [n] atfı taşır ve kaynaklarda bulunmayan sayı içeren metin gösterilmez.';
export const YZ_KAPALI_ILETISI =
  'Yapay zekâ katmanı bu kurulumda yok. Arama, kartlar ve raporlar onsuz da eksiksiz çalışır.';

/**
 * Only looks whether a writer is there and doesn't call it, so an installed writer that fails
 * still counts as open. Null and undefined both mean closed.
 */
export const yzDurumu = (uretici: AciklamaUretici | null | undefined): KatmanDurumu =>
  uretici ? { acik: true, ileti: YZ_ACIK_ILETISI } : { acik: false, ileti: YZ_KAPALI_ILETISI };

/** What every request tells its writer. */
export const YZ_TALIMATI =
  'Yalnız verilen kaynaklara dayanarak kısa ve yalın Türkçe yaz. Her cümlenin sonunda dayandığı kaynağın numarasını [n] biçiminde göster. Kaynaklarda geçmeyen hiçbir sayı, tarih, oran ya da madde numarası yazma. Kaynaklar yetmiyorsa bunu söyle; yorum ve tavsiye ekleme.';
