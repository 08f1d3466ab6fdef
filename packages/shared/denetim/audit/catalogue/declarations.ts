/*
 * Holds the rows that set what was declared or notified against the books, against another
 * declaration or against money movements, together with rows on correction returns and a falling
 * margin. The rows are built as data through measure and grouped by family, with VDK as the
 * default agency of all four groups. Rows that also concern GIB spell out their own agency list.
 * The two Ba and Bs rows take their end period and its explanation from method.ts, so that both
 * stop at the same point. Percentages, multiples and counts are kept apart by the unit given to
 * measure, and the wording of each template has to agree with that unit.
 */
import { BABS_REMOVED_FROM_PERIOD, BABS_REMOVED_REASON } from '../method.ts';
import { AUDIT_SOURCES } from '../sources.ts';
import { family, measure } from './scenario.ts';

/**
 * HB_GECICI_YILLIK looks in one direction only, an annual base below the last provisional one:
 * 1,000,000 falling to 850,000 is a 15% drop. HB_TICARI_KAR compares declared commercial profit
 * with profit before tax, and in an interim period the provisional return takes the place of the
 * annual one. HB_KKEG_DOKUM and HB_ZARAR_MAHSUP compare two amounts directly, so they have no
 * parameter and their templates contain no {esik}. The balance of account 580 is a commercial loss
 * while the deduction is a tax loss, which is why the remedy asks for the difference to be
 * explained.
 */
export const HATALI_BEYAN = family('hatali_beyan', ['VDK'], AUDIT_SOURCES.KVK, [
  {
    ...measure(
      'HB_GECICI_YILLIK',
      'ust',
      'yuzde',
      3,
      ['beyan_uyum', 'kv_beyanname'],
      ['DENETIM_GECICI_YILLIK_FARK'],
    ),
    title: 'Yıllık matrah geçici vergi matrahından düşük',
    whatItChecks: 'Son geçici vergi matrahını yıllık matrahla karşılaştırır.',
    reasonTemplate:
      'Geçici vergi matrahı {gecici}; yıllık matrah {yillik}. Yıllık matrah {deger}. Dikkat eşiği {esik}.',
    remedy: 'Matrahı düşüren dönem sonu kayıtlarını tek tek belgeleyin.',
    evidence: ['Geçici vergi matrahı', 'Yıllık matrah'],
    documents: ['Geçici ve yıllık beyannameler', 'Matrah köprü tablosu'],
  },
  {
    ...measure(
      'HB_TICARI_KAR',
      'ust',
      'yuzde',
      3,
      ['kv_beyanname', 'gelir_tablosu'],
      ['DENETIM_BEYAN_TABLO_FARK'],
    ),
    title: 'Beyannamedeki ticari kâr gelir tablosundan farklı',
    whatItChecks:
      'Beyan edilen ticari kârı vergi öncesi kârla karşılaştırır; ara dönemde geçici vergi beyannamesini alır.',
    reasonTemplate: 'Beyannamede {beyan}; gelir tablosunda {tablo}. Fark {deger}. Dikkat eşiği {esik}.',
    remedy: 'Beyandan sonra değişen kayıtları bulun; hatalı olan tarafı düzeltin.',
    evidence: ['Beyanname', 'Vergi öncesi kâr'],
    documents: ['Kurumlar vergisi ya da geçici vergi beyannamesi', 'Kesin mizan'],
  },
  {
    ...measure('HB_KKEG_DOKUM', 'ozel', 'para', 1, ['kv_beyanname']),
    title: 'KKEG toplamı dökümüyle tutmuyor',
    whatItChecks: 'Beyannamedeki KKEG toplamını kalemlerinin toplamıyla karşılaştırır.',
    reasonTemplate: 'KKEG toplamı {toplam}; kalemlerin toplamı {kalemler}. Fark {deger}.',
    remedy: 'Dökümde eksik kalan kalemleri tamamlayın.',
    evidence: ['Beyanname KKEG kalemleri'],
    documents: ['KKEG dökümü', 'Nazım hesap muavini'],
  },
  {
    ...measure('HB_ZARAR_MAHSUP', 'ozel', 'para', 3, ['kv_beyanname', 'mizan']),
    title: 'Mahsup edilen zarar kayıtlı zarardan fazla',
    whatItChecks: 'Mahsup edilen geçmiş yıl zararını 580 bakiyesiyle karşılaştırır.',
    reasonTemplate: 'Mahsup edilen zarar {mahsup}; kayıtlı geçmiş yıl zararı {kayitli}.',
    remedy: 'Mali zararları yıl yıl beyannamelerle doğrulayın; ticari zarardan farkını açıklayın.',
    evidence: ['Beyanname', '580 geçmiş yıllar zararları'],
    documents: ['Önceki yılların beyannameleri', 'Zarar mahsup tablosu'],
  },
]);

/**
 * HBL_BA and HBL_BS are twins for purchases and sales. They share the DENETIM_BABS_FARK threshold,
 * the retirement period and reason, and the communiqué cited as their source in place of the
 * group's VUK entry, so an edit to one normally belongs in the other too. They stay in the
 * catalogue with retiredFrom rather than being deleted, which keeps their codes and wording
 * available for earlier periods. HBL_EBELGE_BEYAN and HBL_EDEFTER carry no retirement fields.
 * HBL_EDEFTER judges a yes-or-no answer, hence its flagLevel and the absence of a threshold.
 */
export const HATALI_BILDIRIM = family('hatali_bildirim', ['VDK'], AUDIT_SOURCES.VUK, [
  {
    ...measure('HBL_BA', 'ust', 'yuzde', 2, ['beyan_uyum'], ['DENETIM_BABS_FARK']),
    agency: ['VDK', 'GIB'],
    retiredFrom: BABS_REMOVED_FROM_PERIOD,
    retiredReason: BABS_REMOVED_REASON,
    sources: [AUDIT_SOURCES.TEBLIG_565],
    title: 'Form Ba toplamı defterdeki alışlardan farklı',
    whatItChecks: 'Form Ba toplamını defterdeki alışlarla karşılaştırır.',
    reasonTemplate: 'Form Ba {form}; defter {defter}. Fark {deger}. Dikkat eşiği {esik}.',
    remedy: 'Farkı satıcı bazında bulun; bildirim haddi altındaki alışları ayırın.',
    evidence: ['Form Ba ve defter toplamı (kullanıcı girişi)'],
    documents: ['Form Ba', 'Satıcı mutabakatları'],
  },
  {
    ...measure('HBL_BS', 'ust', 'yuzde', 2, ['beyan_uyum'], ['DENETIM_BABS_FARK']),
    agency: ['VDK', 'GIB'],
    retiredFrom: BABS_REMOVED_FROM_PERIOD,
    retiredReason: BABS_REMOVED_REASON,
    sources: [AUDIT_SOURCES.TEBLIG_565],
    title: 'Form Bs toplamı defterdeki satışlardan farklı',
    whatItChecks: 'Form Bs toplamını defterdeki satışlarla karşılaştırır.',
    reasonTemplate: 'Form Bs {form}; defter {defter}. Fark {deger}. Dikkat eşiği {esik}.',
    remedy: 'Farkı alıcı bazında bulun; bildirim haddi altındaki satışları ayırın.',
    evidence: ['Form Bs ve defter toplamı (kullanıcı girişi)'],
    documents: ['Form Bs', 'Alıcı mutabakatları'],
  },
  {
    ...measure(
      'HBL_EBELGE_BEYAN',
      'ust',
      'yuzde',
      3,
      ['beyan_uyum', 'kdv_beyan'],
      ['DENETIM_EBELGE_BEYAN_FARK'],
    ),
    agency: ['VDK', 'GIB'],
    title: 'e-Belge satışları KDV matrahından farklı',
    whatItChecks: 'e-Belge satış toplamını beyan edilen KDV matrahıyla karşılaştırır.',
    reasonTemplate: 'e-Belge satışları {ebelge}; KDV matrahı {matrah}. Fark {deger}. Dikkat eşiği {esik}.',
    remedy: 'Farkı ay ay bulun; iptal, iade ve istisna faturalarını ayırın.',
    evidence: ['e-Belge satış toplamı', 'KDV beyan özetleri'],
    documents: ['e-Fatura ve e-Arşiv listesi', 'KDV beyannameleri'],
  },
  {
    ...measure('HBL_EDEFTER', 'bayrak', 'metin', 2, ['beyan_uyum']),
    flagLevel: 'yuksek',
    agency: ['VDK', 'GIB'],
    title: 'e-Defter beratları süresinde yüklenmemiş',
    whatItChecks: 'Beratların süresinde yüklenip yüklenmediğine bakar.',
    reasonTemplate: 'Beratlar süresinde yüklendi mi: {yanit}.',
    remedy: 'Eksik beratları yükleyin ve gecikmenin nedenini belgeleyin.',
    evidence: ['e-Defter yanıtı (kullanıcı girişi)'],
    documents: ['Berat yükleme kayıtları'],
  },
]);

/**
 * The first two rows compare with sales including KDV, because cheques and bank receipts contain
 * the tax; net sales alone would make the ratio too high. With sales of 1,000,000 and KDV of
 * 200,000 the base is 1,200,000, so cheques of 1,800,000 give 1.5 'kat'. KB_TAHSILAT_SATIS instead
 * reports the excess as 'yuzde': receipts of 1,500,000 on the same base are 25% over. {satisNot}
 * tells the reader which sales figure was used. KB_CEK_ALIS compares two movement totals, the
 * credits of 103 and 320, so it needs no income statement.
 */
export const KARSILASTIRMALI = family('karsilastirmali_beyan', ['VDK'], AUDIT_SOURCES.VUK, [
  {
    ...measure(
      'KB_CEK_SATIS',
      'ust',
      'kat',
      3,
      ['hareket_toplamlari', 'gelir_tablosu'],
      ['DENETIM_CEK_SATIS_ORANI'],
    ),
    title: 'Alınan çekler satışlardan fazla',
    whatItChecks: 'Yıl içinde alınan çekleri KDV dahil satışlarla karşılaştırır.',
    reasonTemplate:
      'Yıl içinde alınan çekler {cek}; karşılaştırılan satış {satis} ({satisNot}). Oran {deger} kat. Dikkat eşiği {esik} kat.',
    remedy: 'Çekleri faturalarla eşleştirin; avans, teminat ve devreden çekleri ayırın.',
    evidence: ['101 alınan çekler borç toplamı', '391 hesaplanan KDV alacak toplamı', 'Net satışlar'],
    documents: ['Çek portföy defteri', 'Banka tahsil bordroları'],
  },
  {
    ...measure(
      'KB_TAHSILAT_SATIS',
      'ust',
      'yuzde',
      3,
      ['banka_pos', 'gelir_tablosu'],
      ['DENETIM_TAHSILAT_SATIS_FARK'],
    ),
    title: 'Bankaya giren ticari tahsilat satışlardan fazla',
    whatItChecks:
      'Bankaya giren ticari tahsilatları (kredi, ortak ve virman girişleri hariç) KDV dahil satışlarla karşılaştırır.',
    reasonTemplate:
      'Ticari tahsilat {tahsilat}; karşılaştırılan satış {satis} ({satisNot}). Tahsilat satışa göre {deger}. Dikkat eşiği {esik} fazlalık.',
    remedy:
      'Banka hesap özetlerindeki girişleri alıcı cari hesaplarıyla eşleştirin; satış dışı girişlerin (avans, iade, emanet) belgelerini dosyalayın.',
    evidence: ['Ticari tahsilat (kullanıcı girişi)', 'Net satışlar', '391 hesaplanan KDV'],
    documents: ['Banka hesap özetleri', 'Alıcı cari hesap muavinleri'],
  },
  {
    ...measure('KB_CEK_ALIS', 'ust', 'kat', 2, ['hareket_toplamlari'], ['DENETIM_CEK_ALIS_ORANI']),
    title: 'Verilen çekler alışlardan fazla',
    whatItChecks: 'Verilen çekleri satıcılara borçlanma toplamıyla karşılaştırır.',
    reasonTemplate:
      'Verilen çekler {cek}; satıcılara borçlanma {alis}. Oran {deger} kat. Dikkat eşiği {esik} kat.',
    remedy: 'Her çeki bir alış faturasına veya avans sözleşmesine bağlayın.',
    evidence: ['103 verilen çekler alacak toplamı', '320 satıcılar alacak toplamı'],
    documents: ['Çek karnesi ve ödeme listesi', 'Satıcı cari hesap muavinleri'],
  },
]);

/**
 * The two correction rows count returns, not amounts, and share DENETIM_DUZELTME_SAYISI, so
 * changing that parameter moves both. DV_MARJ_DUSUS is 'ozel' because it takes two facts together:
 * sales went up and the net margin went down. Its threshold is in points, not in relative change:
 * a margin falling from 12% to 7% is 5 points, although it lost about 42% of its value. It needs
 * the previous trial balance for the comparison. The key 'davranis' is also used by the
 * ZARAR_BEYANI signal in derived.ts, so this array is not the whole family.
 */
export const DAVRANIS = family('davranis', ['VDK'], AUDIT_SOURCES.VUK, [
  {
    ...measure('DV_KAR_AZALTAN', 'ust', 'adet', 3, ['beyan_uyum'], ['DENETIM_DUZELTME_SAYISI']),
    title: 'Kârı veya matrahı azaltan düzeltme beyannamesi',
    whatItChecks: 'Kurumlar ve gelir vergisi matrahını azaltan düzeltmeleri sayar.',
    reasonTemplate: 'Matrahı azaltan düzeltme beyannamesi sayısı {deger}. Dikkat eşiği {esik}.',
    remedy: 'Her düzeltmenin gerekçesini ve belgesini dosyalayın.',
    evidence: ['Düzeltme beyannameleri listesi (kullanıcı girişi)'],
    documents: ['Düzeltme beyannameleri ve tahakkuk fişleri', 'Düzeltme gerekçe notu'],
  },
  {
    ...measure('DV_KDV_AZALTAN', 'ust', 'adet', 3, ['beyan_uyum'], ['DENETIM_DUZELTME_SAYISI']),
    agency: ['VDK', 'GIB'],
    title: 'KDV’yi azaltan düzeltme beyannamesi',
    whatItChecks: 'Ödenecek KDV’yi azaltan düzeltmeleri sayar.',
    reasonTemplate: 'KDV’yi azaltan düzeltme beyannamesi sayısı {deger}. Dikkat eşiği {esik}.',
    remedy: 'Sonradan eklenen faturaların teslim ve ödeme belgelerini hazırlayın.',
    evidence: ['Düzeltme beyannameleri listesi (kullanıcı girişi)'],
    documents: ['KDV düzeltme beyannameleri', 'İlgili faturalar ve iade belgeleri'],
  },
  {
    ...measure(
      'DV_MARJ_DUSUS',
      'ozel',
      'yuzde',
      2,
      ['gelir_tablosu', 'onceki_mizan'],
      ['DENETIM_MARJ_DUSUS'],
    ),
    title: 'Satışlar artarken net kâr marjı sert düştü',
    whatItChecks: 'Net kâr marjını ve satışları önceki dönemle karşılaştırır.',
    reasonTemplate:
      'Net kâr marjı {onceki} iken {cari} oldu ({deger}); net satışlarda {satisDegisim} var. Dikkat eşiği {esik} puan düşüş.',
    remedy: 'Düşüşü fiyat, maliyet, kur ve faiz etkilerine ayırarak açıklayın.',
    evidence: ['Cari ve önceki dönem gelir tablosu'],
    documents: ['Kârlılık köprü tablosu', 'Fiyat ve maliyet değişim açıklaması'],
  },
]);
