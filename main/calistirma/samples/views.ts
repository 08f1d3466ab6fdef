/*
 * Builds the answer for a screen that has no sample records: a status of its own, no company or
 * period, no indicators and no table, just texts that explain the gap and the first step.
 */
import type { OrnekGorunum } from '#shared/contracts/sirket/ornek.ts';
import { ORNEK_EKRAN_ETIKETLERI, type OrnekEkran } from '#shared/sirket/ornek/screens.ts';

/** The view of a screen whose records the sample company lacks (`ne`): nothing is made up. */
export function fiksturYok(ekran: OrnekEkran, ne: string): OrnekGorunum {
  // The label and `ne` are set into Turkish sentences, so `ne` has to be a noun phrase that fits
  // before "bulunmadığından" and "yok".
  const baslik = ORNEK_EKRAN_ETIKETLERI[ekran];
  return {
    ekran,
    baslik,
    durum: 'fikstur_yok',
    sirket: null,
    donem: null,
    degerlendirme: {
      yargi: `${baslik} için örnek şirkette ${ne} bulunmadığından örnek değer gösterilmiyor; ekranın gerçek kayıtla nasıl görüneceği uydurulmadı.`,
      dikkat: [
        'Bu görünümde hiçbir tutar, tarih veya adet yoktur; "ÖRNEK" etiketi gerçek kayıt olmadığını belirtir.',
      ],
      yol: [
        `${baslik} ekranında ilk kaydı ekleyin; ekran gerçek verinizle dolar ve genel değerlendirme notu kendiliğinden görünür.`,
      ],
    },
    gostergeler: [],
    tablo: null,
    kaynak: `Örnek şirkette ${ne} yok; bu nedenle değer üretilmedi.`,
  };
}
