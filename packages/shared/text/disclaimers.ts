/** Stands below what the program finds about taxes and other duties. */
export const UYUM_DISCLAIMER =
  'Bu sonuçlar girilen kayıtlardan hesaplanan ön değerlendirmelerdir. Vergi, ceza ya da hak doğurmaz; beyan ve başvurudan önce güncel mevzuatla karşılaştırın ve mali müşavirinize danışın.';
