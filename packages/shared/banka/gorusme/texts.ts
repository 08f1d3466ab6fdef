export const BANK_FILE_TITLE = 'Banka Görüşme Dosyası';

export const BANK_FILE_DISCLAIMER = 'Bu değerlendirme resmî bir derecelendirme değildir.';
export const BANK_FILE_DISCLAIMER_DETAIL =
  'Dosya, şirketin kayıtlarından ve mizan analizinden görüşmeye hazırlık için derlenir. Hazırlık skoru programın kendi ölçütüdür; skor modelleri başka ülkelerin şirketleri üzerinde geliştirilmiştir. Bankalar kendi yöntemleriyle farklı sonuca varabilir.';
