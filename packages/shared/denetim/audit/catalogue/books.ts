/*
 * Describes audit scenarios as data, in three families: margins against the sector, expenses
 * against sales, and signs of sales that were left out. Nothing is calculated here. Each entry
 * spreads what measure returns for its code, its required inputs and its threshold keys, then adds
 * the texts that users read; whatever stands after the spread wins over a field of the same name.
 * The words in braces in a reason are placeholders for figures, so their names have to match those
 * that the calculation of that scenario supplies.
 */
import { AUDIT_SOURCES } from '../sources.ts';
import { family, measure, RATIO_DOCS } from './scenario.ts';

/**
 * Four ratios of the income statement set against the sector's, so each needs both inputs. They
 * share one threshold key, DENETIM_SEKTOR_SAPMA: changing its value moves all four at once. Three
 * titles speak of a margin below the sector and the last of a cost ratio above it, yet measure
 * gets "ust" for each. That argument therefore doesn't tell the side; in the reason, {konum} does.
 * With a margin of 10% against 18%, {fark} and {konum} have to say that the company is 8 points
 * below. The four reasons use the same placeholders.
 */
export const SEKTOR = family('sektor_sapma', ['VDK'], AUDIT_SOURCES.VUK, [
  {
    ...measure('SEK_BRUT_MARJ', 'ust', 'yuzde', 3, ['gelir_tablosu', 'sektor'], ['DENETIM_SEKTOR_SAPMA']),
    title: 'Brüt kâr marjı sektörün altında',
    whatItChecks: 'Brüt kâr marjını sektör değeriyle karşılaştırır.',
    reasonTemplate:
      'Brüt kâr marjı {firma}; sektör {sektor} ({kaynak}). Sektörün {fark} {konum}. Dikkat eşiği {esik}.',
    remedy:
      'Fiyat, iskonto ve maliyet etkisini ürün grubuna göre açıklayın; faturasız satış kalmadığını doğrulayın.',
    evidence: ['Gelir tablosu', 'Sektör verisi'],
    documents: [...RATIO_DOCS, 'Ürün grubu kârlılık tablosu'],
  },
  {
    ...measure('SEK_FAAL_MARJ', 'ust', 'yuzde', 2, ['gelir_tablosu', 'sektor'], ['DENETIM_SEKTOR_SAPMA']),
    title: 'Faaliyet kâr marjı sektörün altında',
    whatItChecks: 'Faaliyet kâr marjını sektör değeriyle karşılaştırır.',
    reasonTemplate:
      'Faaliyet kâr marjı {firma}; sektör {sektor} ({kaynak}). Sektörün {fark} {konum}. Dikkat eşiği {esik}.',
    remedy: 'Marjı düşüren faaliyet giderlerini ayırın ve işle ilgilerini belgeleyin.',
    evidence: ['Gelir tablosu', 'Sektör verisi'],
    documents: [...RATIO_DOCS, 'Faaliyet giderleri dökümü'],
  },
  {
    ...measure('SEK_NET_MARJ', 'ust', 'yuzde', 2, ['gelir_tablosu', 'sektor'], ['DENETIM_SEKTOR_SAPMA']),
    title: 'Net kâr marjı sektörün altında',
    whatItChecks: 'Net kâr marjını sektör değeriyle karşılaştırır.',
    reasonTemplate:
      'Net kâr marjı {firma}; sektör {sektor} ({kaynak}). Sektörün {fark} {konum}. Dikkat eşiği {esik}.',
    remedy: 'Faaliyet kârından net kâra geçişte kur, faiz ve tek seferlik kalemleri açıklayın.',
    evidence: ['Gelir tablosu', 'Sektör verisi'],
    documents: [...RATIO_DOCS, 'Kârlılık köprü tablosu'],
  },
  {
    ...measure('SEK_FIN_GIDER', 'ust', 'yuzde', 2, ['gelir_tablosu', 'sektor'], ['DENETIM_SEKTOR_SAPMA']),
    title: 'Finansman gideri oranı sektörün üstünde',
    whatItChecks: 'Finansman giderinin satışlara oranını sektör değeriyle karşılaştırır.',
    reasonTemplate:
      'Finansman gideri oranı {firma}; sektör {sektor} ({kaynak}). Sektörün {fark} {konum}. Dikkat eşiği {esik}.',
    remedy: 'Kredilerin işletmede kullanıldığını gösterin; ortaklara aktarılan kısmın faizini yansıtın.',
    evidence: ['Finansman giderleri', 'Sektör verisi'],
    documents: [...RATIO_DOCS, 'Kredi kullanım dökümü'],
  },
]);

/**
 * Six entries divide one group of expenses by net sales, each with a threshold key of its own, so
 * one can be adjusted without the others. Expenses of 300.000 on net sales of 2.000.000 give 15%
 * for {deger}. GID_ARTIS differs: it sets the growth of operating expenses against that of net
 * sales, so it also needs the previous trial balance and has placeholders for both rates. With
 * expenses up 40% and sales up 25%, the difference is 15 points. The general supporting papers in
 * RATIO_DOCS come first in each list of documents, followed by those of the entry.
 */
export const GIDER = family('gider_fazlalik', ['VDK'], AUDIT_SOURCES.KVK, [
  {
    ...measure('GID_PAZARLAMA', 'ust', 'yuzde', 2, ['gelir_tablosu'], ['DENETIM_PAZARLAMA_SATIS']),
    title: 'Pazarlama giderleri satışlara göre yüksek',
    whatItChecks: 'Pazarlama, satış ve dağıtım giderlerini net satışlara oranlar.',
    reasonTemplate: 'Pazarlama giderleri {gider}; net satışlara oranı {deger}. Dikkat eşiği {esik}.',
    remedy: 'Reklam, komisyon ve ağırlama giderlerinde hizmetin alındığını belgeleyin.',
    evidence: ['631 ve 76 grubu', 'Net satışlar'],
    documents: [...RATIO_DOCS, 'Reklam ve komisyon sözleşmeleri'],
  },
  {
    ...measure('GID_GYG', 'ust', 'yuzde', 2, ['gelir_tablosu'], ['DENETIM_GYG_SATIS']),
    title: 'Genel yönetim giderleri satışlara göre yüksek',
    whatItChecks: 'Genel yönetim giderlerini net satışlara oranlar.',
    reasonTemplate: 'Genel yönetim giderleri {gider}; net satışlara oranı {deger}. Dikkat eşiği {esik}.',
    remedy:
      'Danışmanlık, araç ve seyahat giderlerini gözden geçirin; kişisel harcamaları KKEG olarak ayırın.',
    evidence: ['632 ve 77 grubu', 'Net satışlar'],
    documents: [...RATIO_DOCS, 'Danışmanlık sözleşmeleri'],
  },
  {
    ...measure('GID_KARSILIK', 'ust', 'yuzde', 2, ['gelir_tablosu'], ['DENETIM_KARSILIK_SATIS']),
    title: 'Karşılık giderleri satışlara göre yüksek',
    whatItChecks: 'Karşılık giderlerini net satışlara oranlar.',
    reasonTemplate: 'Karşılık giderleri {gider}; net satışlara oranı {deger}. Dikkat eşiği {esik}.',
    remedy: 'Kanuni şartı taşımayan karşılıkları matraha ekleyin.',
    evidence: ['654 karşılık giderleri', 'Net satışlar'],
    documents: [...RATIO_DOCS, 'Dava ve icra dosyaları'],
  },
  {
    ...measure('GID_KAMBIYO', 'ust', 'yuzde', 2, ['gelir_tablosu'], ['DENETIM_KAMBIYO_SATIS']),
    title: 'Kambiyo zararları satışlara göre yüksek',
    whatItChecks: 'Kambiyo zararlarını net satışlara oranlar.',
    reasonTemplate: 'Kambiyo zararları {gider}; net satışlara oranı {deger}. Dikkat eşiği {esik}.',
    remedy: 'Kur farklarını döviz pozisyonuyla eşleştirin; alacakların da değerlendiğini doğrulayın.',
    evidence: ['656 kambiyo zararları', 'Net satışlar'],
    documents: [...RATIO_DOCS, 'Kur değerleme tablosu'],
  },
  {
    ...measure('GID_FINANSMAN', 'ust', 'yuzde', 2, ['gelir_tablosu'], ['DENETIM_FINANSMAN_SATIS']),
    title: 'Finansman giderleri satışlara göre yüksek',
    whatItChecks: 'Finansman giderlerini net satışlara oranlar.',
    reasonTemplate: 'Finansman giderleri {gider}; net satışlara oranı {deger}. Dikkat eşiği {esik}.',
    remedy: 'Gider kısıtlamasını ve yatırım maliyetine eklenmesi gereken faizleri kontrol edin.',
    evidence: ['660, 661 ve 780', 'Net satışlar'],
    documents: [...RATIO_DOCS, 'Kredi sözleşmeleri ve faiz dekontları'],
  },
  {
    ...measure('GID_OLAGANDISI', 'ust', 'yuzde', 2, ['gelir_tablosu'], ['DENETIM_OLAGANDISI_SATIS']),
    title: 'Olağandışı giderler satışlara göre yüksek',
    whatItChecks: 'Olağandışı gider ve zararları net satışlara oranlar.',
    reasonTemplate: 'Olağandışı giderler {gider}; net satışlara oranı {deger}. Dikkat eşiği {esik}.',
    remedy: 'Ceza, önceki dönem gideri ve belgesiz zararların KKEG yazıldığını doğrulayın.',
    evidence: ['68 grubu', 'Net satışlar'],
    documents: [...RATIO_DOCS, 'KKEG dökümü'],
  },
  {
    ...measure(
      'GID_ARTIS',
      'ust',
      'yuzde',
      2,
      ['gelir_tablosu', 'onceki_mizan'],
      ['DENETIM_GIDER_ARTIS_FARKI'],
    ),
    title: 'Faaliyet giderleri satışlardan hızlı artıyor',
    whatItChecks: 'Faaliyet giderlerinin artışını net satışların artışıyla karşılaştırır.',
    reasonTemplate:
      'Faaliyet giderlerinde {giderArtis}, net satışlarda {satisArtis} var; fark {deger}. Dikkat eşiği {esik}.',
    remedy: 'En çok artan gider kalemlerinin nedenini yazılı olarak açıklayın.',
    evidence: ['İki dönemin faaliyet giderleri ve net satışları'],
    documents: [...RATIO_DOCS, 'Karşılaştırmalı gider tablosu'],
  },
]);

/**
 * SAT_POS_BEYAN compares card receipts with declared sales including VAT, because customers pay
 * the VAT by card too: receipts of 1.200.000 match sales of 1.000.000 plus 20% VAT, whereas
 * against the net figure they would look 20% too high. It also names two agencies, after the
 * spread, where the family is given VDK alone. SAT_STOK_SATIS is the one entry here with "ozel"
 * instead of "ust": it looks at two movements in opposite directions, sales down and stock up, so
 * its reason has two changes and no single {deger}, and it needs the previous trial balance.
 */
export const SATIS = family('satis_kaynakli', ['VDK'], AUDIT_SOURCES.VUK, [
  {
    ...measure('SAT_POS_BEYAN', 'ust', 'yuzde', 4, ['banka_pos', 'kdv_beyan'], ['DENETIM_POS_BEYAN_FARK']),
    agency: ['VDK', 'GIB'],
    title: 'POS tahsilatı beyan edilen satışlardan fazla',
    whatItChecks: 'POS tahsilatını KDV beyannamelerindeki KDV dahil satışla karşılaştırır.',
    reasonTemplate:
      'POS tahsilatı {pos}; beyan edilen KDV dahil satış {beyan}. Tahsilat beyana göre {deger}. Dikkat eşiği {esik}.',
    remedy: 'Aylık POS dökümünü faturalarla eşleştirin; avansları ve önceki dönem tahsilatlarını ayırın.',
    evidence: ['POS tahsilatı', 'KDV beyan özetleri'],
    documents: ['Banka POS dökümleri', 'Z raporları'],
  },
  {
    ...measure(
      'SAT_NAKIT_PAYI',
      'ust',
      'yuzde',
      2,
      ['banka_pos', 'gelir_tablosu'],
      ['DENETIM_NAKIT_SATIS_PAYI'],
    ),
    title: 'Nakit satışların payı yüksek',
    whatItChecks: 'Nakit tahsil edilen satışları net satışlara oranlar.',
    reasonTemplate: 'Nakit satışlar {nakit}; net satışlara oranı {deger}. Dikkat eşiği {esik}.',
    remedy: 'Tevsik sınırını aşan tahsilatları bankadan geçirin.',
    evidence: ['Nakit satış (kullanıcı girişi)', 'Net satışlar'],
    documents: ['Kasa defteri', 'Tahsilat makbuzları'],
  },
  {
    ...measure('SAT_108', 'ust', 'yuzde', 2, ['mizan', 'gelir_tablosu'], ['DENETIM_108_SATIS']),
    title: 'Diğer hazır değerler satışlara göre yüksek',
    whatItChecks: '108 hesabında bekleyen kart alacaklarını net satışlara oranlar.',
    reasonTemplate: '108 bakiyesi {bakiye}; net satışlara oranı {deger}. Dikkat eşiği {esik}.',
    remedy: 'Bakiyeyi bankanın bloke dökümüyle karşılaştırın; hesaba geçenleri kapatın.',
    evidence: ['108 diğer hazır değerler', 'Net satışlar'],
    documents: ['108 muavini', 'POS bloke dökümü'],
  },
  {
    ...measure(
      'SAT_STOK_SATIS',
      'ozel',
      'yuzde',
      3,
      ['mizan', 'gelir_tablosu', 'onceki_mizan'],
      ['DENETIM_SATIS_STOK_DEGISIM'],
    ),
    title: 'Satışlar düşerken stoklar artıyor',
    whatItChecks:
      'Satış ve stok değişiminin yönünü karşılaştırır; kayıtta kalan stok faturasız satışı düşündürür.',
    reasonTemplate: 'Net satışlarda {satisDegisim}, stoklarda {stokDegisim} var. Dikkat eşiği {esik}.',
    remedy: 'Fiili sayım yapın ve kayıtla farkını düzeltin.',
    evidence: ['İki dönemin net satışları ve stokları'],
    documents: ['Sayım tutanağı', 'Stok hareket dökümü'],
  },
]);
