/*
 * Declares three groups of audit rows as plain data: behaviour signs seen from outside the books,
 * invitations to explain, and the conditions of the compliant-taxpayer discount. Each row spreads
 * the result of measure, which receives the code, the kind of test, the unit, a weight, the inputs
 * it reads and any threshold parameters, and then adds the Turkish wording. family receives the
 * finished rows with a group key, a default agency list and a legal source. Nothing is calculated
 * here: the braces in reasonTemplate are ordinary text until an evaluator fills them, so a
 * placeholder name has to match what that evaluator supplies.
 */
import { AUDIT_SOURCES } from '../sources.ts';
import { family, measure } from './scenario.ts';

/**
 * Rows tested as 'ust' or 'alt' name one parameter and quote it as {esik}. KSF_SGK_CIRO is the
 * 'alt' one, where a low figure is the sign: premiums of 20,000 on sales of 10,000,000 give 0.2%,
 * and its wording counts a ratio equal to the threshold as a hit. KSF_YAS_HACIM needs age and
 * volume together, so it is 'ozel', carries two parameters and shows {esikYas} and {esikHacim} in
 * place of a single {esik}. KSF_TOPTAN_ALIMSIZ is a yes-or-no finding, so it has a flagLevel and
 * no parameter.
 */
export const KASIF = family('kasif_davranis', ['GIB'], AUDIT_SOURCES.VUK, [
  {
    ...measure('KSF_SGK_CIRO', 'alt', 'yuzde', 2, ['sgk', 'gelir_tablosu'], ['DENETIM_SGK_CIRO_ORANI']),
    title: 'SGK primi ciroya göre çok düşük',
    whatItChecks: 'Ödenen primi net satışlara oranlar.',
    reasonTemplate: 'Ödenen prim {prim}; net satışlar {satis}. Oran {deger}. Dikkat eşiği {esik} ve altı.',
    remedy: 'İşin az çalışanla nasıl yürütüldüğünü belgeleyin.',
    evidence: ['Ödenen prim', 'Net satışlar'],
    documents: ['SGK hizmet listeleri', 'Taşeron sözleşmeleri'],
  },
  {
    ...measure('KSF_HIZMET_PRIM', 'ust', 'kat', 2, ['sgk'], ['DENETIM_HIZMET_PRIM_ORANI']),
    title: 'Hizmet faturaları prim matrahına göre yüksek',
    whatItChecks: 'Hizmet faturalarını prime esas kazançla karşılaştırır.',
    reasonTemplate:
      'Hizmet faturaları {hizmet}; prime esas kazanç {matrah}; çalışan sayısı {calisan}. Oran (kat) {deger}. Dikkat eşiği {esik} kat.',
    remedy: 'Hizmeti kimin, hangi personelle verdiğini belgeleyin.',
    evidence: ['SGK bilgileri (kullanıcı girişi)'],
    documents: ['Hizmet sözleşmeleri', 'Puantaj ve hakedişler'],
  },
  {
    ...measure(
      'KSF_YAS_HACIM',
      'ozel',
      'ay',
      3,
      ['profil', 'gelir_tablosu'],
      ['DENETIM_YENI_SIRKET_AY', 'DENETIM_YENI_SIRKET_HACIM'],
    ),
    title: 'Yeni şirkette yüksek iş hacmi',
    whatItChecks: 'Şirketin yaşını satış hacmiyle birlikte değerlendirir.',
    reasonTemplate:
      'Şirket {yas} aylık; net satışlar {satis}. Dikkat eşiği {esikYas} aydan genç şirkette {esikHacim}.',
    remedy: 'Hacmi karşılayan sermayeyi, iş yerini ve müşteri ilişkilerini belgeleyin.',
    evidence: ['Şirket profili', 'Net satışlar'],
    documents: ['Müşteri sözleşmeleri', 'Kira sözleşmesi'],
  },
  {
    ...measure('KSF_TOPTAN_ALIMSIZ', 'bayrak', 'metin', 3, ['gelir_tablosu']),
    flagLevel: 'yuksek',
    title: 'Toptan ticarette maliyetsiz satış',
    whatItChecks: 'Toptan ticaret yapan şirkette satışların maliyetini arar.',
    reasonTemplate: 'NACE kodu {nace}; net satışlar {satis}; satışların maliyeti {smm}.',
    remedy: 'Maliyet kaydını tamamlayın; faaliyet kodu yanlışsa düzelttirin.',
    evidence: ['NACE kodu', '62 grubu'],
    documents: ['Alış faturaları', 'Faaliyet belgesi'],
  },
  {
    ...measure('KSF_CALISAN_CIRO', 'ust', 'para', 2, ['sgk', 'gelir_tablosu'], ['DENETIM_CALISAN_BASI_CIRO']),
    title: 'Çalışan başına ciro çok yüksek',
    whatItChecks: 'Net satışları ortalama çalışan sayısına böler.',
    reasonTemplate:
      'Net satışlar {satis}; çalışan sayısı {calisan}; çalışan başına {deger}. Dikkat eşiği {esik}.',
    remedy: 'İş modelini ve dışarıdan alınan hizmetleri açıklayın.',
    evidence: ['Net satışlar', 'Ortalama çalışan sayısı'],
    documents: ['Organizasyon şeması', 'Lojistik ve fason sözleşmeleri'],
  },
  {
    ...measure(
      'KSF_HACIM_ARTIS',
      'ust',
      'yuzde',
      2,
      ['gelir_tablosu', 'onceki_mizan'],
      ['DENETIM_HACIM_ARTIS'],
    ),
    title: 'İş hacminde ani artış',
    whatItChecks: 'Net satışları önceki dönemle karşılaştırır.',
    reasonTemplate: 'Net satışlar {onceki} iken {cari} oldu ({deger}). Dikkat eşiği {esik}.',
    remedy: 'Artışı fiyat, miktar ve yeni müşteri etkisine ayırın.',
    evidence: ['İki dönemin net satışları'],
    documents: ['Müşteri bazında satış dökümü', 'Yeni sözleşmeler'],
  },
  {
    ...measure('KSF_AYNI_ORTAK', 'ust_orta', 'adet', 1, ['profil'], ['DENETIM_AYNI_ORTAK_SIRKET']),
    title: 'Aynı ortağın çok sayıda şirketi var',
    whatItChecks: 'Aynı ortağa ait diğer şirketleri sayar.',
    reasonTemplate: 'Aynı ortağa ait diğer şirket sayısı {deger}. Dikkat eşiği {esik}.',
    remedy: 'Şirketlerin ayrı faaliyetlerini ve aralarındaki işlemleri belgeleyin.',
    evidence: ['Şirket profili'],
    documents: ['Ortaklık şeması', 'Grup içi mutabakatlar'],
  },
]);

/**
 * IZ_SAHTE_BELGE sets purchases from adversely reported suppliers against total purchases: 40,000
 * out of 1,000,000 is 4%, inside the 5% its text describes. That 5% is written into whatItChecks
 * while {esik} comes from the parameter, so a change to the limit has to be made in both places.
 * The yearly cap is only mentioned to the reader and has no parameter in this row. IZ_ACIK_YAZI
 * leaves its whole sentence to {yaziDurum}, so without that value the reason has no words.
 * IZ_ONCEKI_RET states a narrower agency list than the one handed to family.
 */
export const IZAHA = family('izaha_davet', ['IZAHA_DAVET', 'GIB', 'VDK'], AUDIT_SOURCES.VUK, [
  {
    ...measure('IZ_SAHTE_BELGE', 'ozel', 'yuzde', 4, ['tedarikci'], ['DENETIM_IZAH_SAHTE_BELGE_ORANI']),
    title: 'Olumsuz tespitli belge tutarı izah sınırına göre',
    whatItChecks:
      'Olumsuz tespitli tedarikçilerden alışları resmî izah sınırıyla karşılaştırır; toplam mal ve hizmet alışlarının %5’ine kadar olan alışlar izah kapsamındadır, yıllık had ayrıca kontrol edilir.',
    reasonTemplate:
      'Olumsuz tespitli tedarikçilerden alış {tutar}; toplam alışlara oranı {deger}. Resmî izah sınırı {esik} (yıllık had ayrıca kontrol edilmelidir).',
    remedy: 'İzaha davet gelirse 30 gün içinde kanıtlarıyla yanıtlayın.',
    evidence: ['Tedarikçi listesi'],
    documents: ['İzah dilekçesi taslağı', 'Teslim ve ödeme belgeleri'],
  },
  {
    ...measure('IZ_ACIK_YAZI', 'ozel', 'gun', 4, ['yazi'], ['DENETIM_YAZI_UYARI_GUN']),
    title: 'Yanıt bekleyen izaha davet yazısı',
    whatItChecks: 'Açık izaha davet yazılarının son gününü izler.',
    reasonTemplate: '{yaziDurum}',
    remedy: 'İzahı son günden önce verin ve yazıyı kapatın.',
    evidence: ['Kayıtlı yazılar'],
    documents: ['İzaha davet yazısı', 'İzah dilekçesi', 'Kanıt belge listesi'],
  },
  {
    ...measure('IZ_ONCEKI_RET', 'bayrak', 'metin', 2, ['profil']),
    flagLevel: 'yuksek',
    agency: ['IZAHA_DAVET', 'GIB'],
    title: 'Önceki izaha davette izah kabul edilmemiş',
    whatItChecks: 'Önceki izahın sonucuna bakar.',
    reasonTemplate: 'Önceki izahın kabul edilmemesi: {yanit}.',
    remedy: 'Aynı konunun bu dönemde tekrarlanmadığını kontrol edin.',
    evidence: ['Şirket profili'],
    documents: ['Önceki izaha davet yazısı ve izah', 'Düzeltme beyannameleri'],
  },
]);

/**
 * Titles in this group state the condition as fulfilled, unlike the other groups, whose titles
 * name the problem; the remedy speaks to the case where the condition fails. All four rows are
 * 'ozel', weigh 1 and read only 'uyum_sartlari', the answers entered by the user. UY_TARHIYAT
 * lists two parameters because its tolerance is tied to the discount ceiling, so changing
 * GV_UYUMLU_MUKELLEF_TAVANI also moves this test. UY_BEYAN_SURESI and UY_359 rest on an answer
 * alone and therefore name no parameter.
 */
export const UYUM = family('uyum_puani', ['GIB'], AUDIT_SOURCES.GVK, [
  {
    ...measure('UY_BEYAN_SURESI', 'ozel', 'metin', 1, ['uyum_sartlari']),
    title: 'Son üç yılın beyannameleri süresinde verildi',
    whatItChecks: 'Beyannamelerin kanuni süresinde verilmesi şartına bakar.',
    reasonTemplate: 'Son üç yılın beyannamelerinin süresinde verilmesi: {yanit}.',
    remedy: 'Tahakkuk tarihlerini kontrol edin; geç beyan varsa indirimi uygulamayın.',
    evidence: ['Uyum şartları (kullanıcı girişi)'],
    documents: ['Beyanname tahakkuk fişleri'],
  },
  {
    ...measure(
      'UY_TARHIYAT',
      'ozel',
      'para',
      1,
      ['uyum_sartlari'],
      ['DENETIM_UYUM_TARHIYAT_TOLERANS', 'GV_UYUMLU_MUKELLEF_TAVANI'],
    ),
    title: 'Kesinleşmiş tarhiyat bulunmuyor',
    whatItChecks: 'Kesinleşmiş tarhiyatı indirim tavanına bağlı toleransla karşılaştırır.',
    reasonTemplate: 'Kesinleşmiş tarhiyat: {durum}; tutar {tutar}; tolerans {tolerans}.',
    remedy: 'Tarhiyatın kesinleşme durumunu ve tutarını vergi dairesinden teyit edin.',
    evidence: ['Uyum şartları (kullanıcı girişi)', 'Parametreler: indirim tavanı'],
    documents: ['Tarhiyat ihbarnameleri', 'Uzlaşma tutanakları'],
  },
  {
    ...measure('UY_VADESI_GECMIS', 'ozel', 'para', 1, ['uyum_sartlari'], ['DENETIM_UYUM_BORC_HADDI']),
    title: 'Vadesi geçmiş vergi borcu haddi aşmıyor',
    whatItChecks: 'Vadesi geçmiş vergi borcunu resmî hadle karşılaştırır.',
    reasonTemplate: 'Vadesi geçmiş borç {deger}; resmî had {esik}.',
    remedy: 'Beyannameyi vermeden önce vadesi geçmiş borçları ödeyin.',
    evidence: ['Uyum şartları (kullanıcı girişi)'],
    documents: ['Vergi dairesi borç dökümü'],
  },
  {
    ...measure('UY_359', 'ozel', 'metin', 1, ['uyum_sartlari']),
    title: 'Son dört yılda VUK 359 tespiti yok',
    whatItChecks:
      'Beyannamenin ait olduğu yıl ile önceki dört takvim yılında kaçakçılık fiili tespiti bulunmaması şartına bakar.',
    reasonTemplate: 'Son dört yılda VUK md. 359 tespiti: {durum}.',
    remedy: 'Tespit varsa indirimi uygulamayın; tedarikçi doğrulamasını sıkılaştırın.',
    evidence: ['Uyum şartları (kullanıcı girişi)'],
    documents: ['İnceleme raporları', 'Tedarikçi doğrulama prosedürü'],
  },
]);
