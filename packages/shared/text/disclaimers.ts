/** Stands below what the program finds about taxes and other duties. */
export const UYUM_DISCLAIMER =
  'Bu sonuçlar girilen kayıtlardan hesaplanan ön değerlendirmelerdir. Vergi, ceza ya da hak doğurmaz; beyan ve başvurudan önce güncel mevzuatla karşılaştırın ve mali müşavirinize danışın.';

/** Stands below every score and every judgement of a ratio. */
export const RATING_DISCLAIMER =
  'Puanlar ve değerlendirmeler bilgi içindir; kredi notu ya da yatırım tavsiyesi yerine geçmez. Yüklenen mizandan genel ve sektörel eşiklerle hesaplanır; karar vermeden önce kaynak kayıtlarla karşılaştırın.';

/** Closes every report. */
export const REPORT_DISCLAIMER =
  'Bu rapor, hazırlandığı anda programda kayıtlı verilerden üretilmiştir ve bilgi içindir. Resmî belge ya da denetim raporu yerine geçmez; beyan ve karar öncesinde kaynak kayıtlarla karşılaştırın.';

/** Stands with every text of the law that the program shows, and with what it makes of it. */
export const MEVZUAT_HUKUKI_NOT =
  'Gösterilen metinler ve çıkarılan değişiklikler bilgi içindir; hukuki işlemlerde Resmî Gazete’de yayımlanan metin esastır. Karar vermeden önce resmî kaynağı okuyun.';
