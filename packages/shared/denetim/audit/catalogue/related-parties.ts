/*
 * Describes the audit rows about dealings with partners and related parties: hidden profit
 * distribution, thin capital and transfer pricing. All three groups cite KVK and are assembled the
 * same way, with measure giving the test and its inputs and family adding the group's shared
 * values. Two kinds of input feed them: ledger balances from the trial balances, and the
 * 'iliskili' list of transactions. Rows using the list mostly need a second input as well, because
 * the total of the transactions means little until it is divided by assets or net sales.
 */
import { AUDIT_SOURCES } from '../sources.ts';
import { family, measure } from './scenario.ts';

/**
 * OK_ADAT_FAIZ combines two facts, the share of partner receivables in assets and the lack of
 * interest income, so a plain upper limit would not do and it is 'ozel'. OK_ILISKILI_FAIZSIZ
 * divides by total assets and OK_ILISKILI_BELGESIZ by net sales, which explains their different
 * second inputs. OK_ODENMEMIS_SERMAYE also joins two facts: with 1,000,000 in account 500 and
 * 400,000 in 501, the unpaid share is 40%, and it matters here because partners have been lent
 * money at the same time.
 */
export const ORTULU_KAZANC = family('ortulu_kazanc', ['VDK'], AUDIT_SOURCES.KVK, [
  {
    ...measure(
      'OK_ADAT_FAIZ',
      'ozel',
      'yuzde',
      4,
      ['mizan', 'gelir_tablosu'],
      ['DENETIM_ORTAK_ALACAK_AKTIF'],
    ),
    title: 'Ortaklardan alacak var, faiz geliri yok',
    whatItChecks: 'Ortaklara kullandırılan para için faiz geliri yazılıp yazılmadığına bakar.',
    reasonTemplate:
      'Ortaklardan alacaklar {alacak} (aktife oranı {deger}); faiz geliri {faiz}. Dikkat eşiği {esik}.',
    remedy: 'Adat faizini emsal oranla hesaplayıp KDV ile fatura edin.',
    evidence: ['131 / 231 ortaklardan alacaklar', '642 faiz gelirleri'],
    documents: ['Adat tablosu', 'Faiz faturası'],
  },
  {
    ...measure(
      'OK_ILISKILI_FAIZSIZ',
      'ust',
      'yuzde',
      3,
      ['iliskili', 'mizan'],
      ['DENETIM_ILISKILI_FAIZSIZ_AKTIF'],
    ),
    title: 'İlişkili kişiye faizsiz borç verilmiş',
    whatItChecks: 'İlişkili kişilere faizsiz verilen borçları aktife oranlar.',
    reasonTemplate:
      'Faizsiz verilen borçlar {tutar} ({adet} işlem); aktife oranı {deger}. Dikkat eşiği {esik}.',
    remedy: 'Borcu sözleşmeye bağlayın ve emsal faiz işletin.',
    evidence: ['İlişkili kişi işlemleri listesi', 'Aktif toplamı'],
    documents: ['Borç sözleşmeleri', 'Emsal faiz çalışması'],
  },
  {
    ...measure(
      'OK_ILISKILI_BELGESIZ',
      'ust',
      'yuzde',
      3,
      ['iliskili', 'gelir_tablosu'],
      ['DENETIM_ILISKILI_BELGESIZ_PAY'],
    ),
    title: 'İlişkili kişi işlemleri belgelenmemiş',
    whatItChecks: 'Emsal belgesi olmayan ilişkili kişi işlemlerini net satışlara oranlar.',
    reasonTemplate:
      'Belgesiz işlemler {tutar} ({adet} işlem); net satışlara oranı {deger}. Dikkat eşiği {esik}.',
    remedy: 'Her işlem için sözleşmeyi ve fiyatın dayanağını dosyalayın.',
    evidence: ['İlişkili kişi işlemleri listesi', 'Net satışlar'],
    documents: ['Sözleşmeler', 'Emsal fiyat belgeleri'],
  },
  {
    ...measure(
      'OK_ORTAK_CARI_ARTIS',
      'ust',
      'yuzde',
      2,
      ['mizan', 'onceki_mizan'],
      ['DENETIM_ORTAK_CARI_ARTIS'],
    ),
    title: 'Ortaklardan alacaklar hızla artıyor',
    whatItChecks: 'Ortaklardan alacakları önceki dönemle karşılaştırır.',
    reasonTemplate: 'Ortaklardan alacaklar {onceki} iken {cari} oldu ({deger}). Dikkat eşiği {esik}.',
    remedy: 'Çekişlerin nedenini belgeleyin; tahsil veya kâr dağıtımıyla kapatın.',
    evidence: ['İki dönemin 131 / 231 bakiyeleri'],
    documents: ['Ortaklar cari hesap ekstresi', 'Geri ödeme planı'],
  },
  {
    ...measure('OK_ODENMEMIS_SERMAYE', 'ozel', 'yuzde', 1, ['mizan'], ['DENETIM_ODENMEMIS_SERMAYE_PAY']),
    title: 'Sermaye ödenmemişken ortaklara para kullandırılmış',
    whatItChecks: 'Ödenmemiş sermayeyi ortaklardan alacaklarla birlikte değerlendirir.',
    reasonTemplate:
      'Ödenmemiş sermaye {odenmemis} (sermayeye oranı {deger}); ortaklardan alacaklar {alacak}. Dikkat eşiği {esik}.',
    remedy: 'Sermaye taahhüdünü tahsil edin; geciken kısma faiz işletin.',
    evidence: ['500 ve 501', '131 / 231 ortaklardan alacaklar'],
    documents: ['Esas sözleşme', 'Sermaye ödeme dekontları'],
  },
]);

/**
 * The measure is debt to related parties over equity at the start of the period, which is why the
 * previous trial balance is an input: 3,500,000 of debt on opening equity of 1,000,000 is 3.5
 * 'kat'. {ozkaynakKaynak} tells the reader where the equity figure came from. OS_KAT and OS_KKEG
 * share ORTULU_SERMAYE_KATI, so the limit and the search for the matching KKEG item move together.
 * With zero or negative equity the ratio has no useful meaning, so OS_NEGATIF_OZKAYNAK covers that
 * case as a flag, without a threshold.
 */
export const ORTULU_SERMAYE = family('ortulu_sermaye', ['VDK'], AUDIT_SOURCES.KVK, [
  {
    ...measure('OS_KAT', 'ozel', 'kat', 4, ['mizan', 'onceki_mizan'], ['ORTULU_SERMAYE_KATI']),
    title: 'İlişkili kişi borçları dönem başı özkaynağın kanuni katına yaklaşıyor',
    whatItChecks: 'İlişkili kişilere borçları dönem başı özkaynakla karşılaştırır.',
    reasonTemplate:
      'İlişkili kişi borçları {borc}; dönem başı özkaynak {ozkaynak} ({ozkaynakKaynak}). Oran {deger} kat; kanuni kat {esik}.',
    remedy: 'Yıl içindeki en yüksek borcu bulun; aşan kısmı ödeyin veya sermayeye ekleyin.',
    evidence: [
      '331 / 431 ortaklara borçlar',
      'Önceki dönem özkaynak toplamı',
      'İlişkili kişi borçları (kullanıcı girişi)',
    ],
    documents: ['Ortaklar cari hesap ekstresi', 'Örtülü sermaye hesap tablosu', 'Faiz ve kur farkı dökümü'],
  },
  {
    ...measure('OS_KKEG', 'ozel', 'kat', 4, ['mizan', 'kv_beyanname'], ['ORTULU_SERMAYE_KATI']),
    title: 'Örtülü sermaye aşımı var, beyannamede KKEG kalemi görünmüyor',
    whatItChecks: 'Kanuni kat aşıldığında beyannamede örtülü sermaye kalemi arar.',
    reasonTemplate:
      'Örtülü sermaye oranı {deger} kat (kanuni kat {esik}); beyanname KKEG dökümü: {kkegDurum}.',
    remedy: 'Aşan kısmın faiz ve kur farkını hesaplayın; gerekiyorsa beyannameyi düzeltin.',
    evidence: ['Örtülü sermaye oranı', 'Beyanname KKEG kalemleri'],
    documents: ['Örtülü sermaye hesap tablosu', 'Düzeltme beyannamesi taslağı'],
  },
  {
    ...measure('OS_NEGATIF_OZKAYNAK', 'bayrak', 'para', 3, ['mizan', 'onceki_mizan']),
    flagLevel: 'yuksek',
    title: 'Özkaynak negatifken ortaklardan borç kullanılmış',
    whatItChecks: 'Dönem başı özkaynak yokken ortaklara borç bulunup bulunmadığına bakar.',
    reasonTemplate: 'Dönem başı özkaynak {ozkaynak}; ortaklara borçlar {borc}.',
    remedy: 'Borcun tamamının faiz ve kur farkını KKEG olarak değerlendirin; özkaynağı güçlendirin.',
    evidence: ['Önceki dönem özkaynak', '331 / 431 ortaklara borçlar'],
    documents: ['Örtülü sermaye hesap tablosu', 'Sermaye artırım planı'],
  },
]);

/**
 * TF_YURTDISI depends on missing documents, not on size, so it has no parameter; its template
 * gives the total and count of foreign transactions and then how many lack evidence.
 * TF_ILISKILI_PAY adds purchases and sales before dividing by net sales, so the ratio can pass
 * 100%: 700,000 bought and 500,000 sold on net sales of 1,000,000 give 120%. TF_EMSAL_SAPMA
 * reports only the largest deviation, with {islem} naming the transaction; a price of 130 against
 * a comparable 100 is 30%. Smaller deviations do not appear in the text.
 */
export const TRANSFER = family('transfer_fiyat', ['TF', 'VDK'], AUDIT_SOURCES.KVK, [
  {
    ...measure('TF_YURTDISI', 'ozel', 'para', 3, ['iliskili']),
    title: 'Yurt dışı ilişkili kişi işleminde emsal belgesi eksik',
    whatItChecks: 'Yurt dışı ilişkili kişi işlemlerinde emsal belgesi arar.',
    reasonTemplate:
      'Yurt dışı ilişkili kişi işlemleri {tutar} ({adet} işlem); emsal belgesi eksik olan {eksik} işlem.',
    remedy: 'Emsal analizini ve yıllık transfer fiyatlandırması raporunu hazırlayın.',
    evidence: ['İlişkili kişi işlemleri listesi'],
    documents: ['Transfer fiyatlandırması raporu', 'TF formu', 'Emsal analizi'],
  },
  {
    ...measure(
      'TF_ILISKILI_PAY',
      'ust_orta',
      'yuzde',
      2,
      ['iliskili', 'gelir_tablosu'],
      ['DENETIM_ILISKILI_ISLEM_PAYI'],
    ),
    title: 'İlişkili kişi işlemlerinin satışlara oranı yüksek',
    whatItChecks: 'İlişkili kişilerle alış ve satışları net satışlara oranlar.',
    reasonTemplate:
      'İlişkili kişi alım-satım toplamı {tutar}; net satışlara oranı {deger}. Dikkat eşiği {esik}.',
    remedy: 'Fiyatlandırma yöntemini yazılı hâle getirin ve emsallerle destekleyin.',
    evidence: ['İlişkili kişi işlemleri listesi', 'Net satışlar'],
    documents: ['Fiyatlandırma politikası', 'Emsal karşılaştırmaları'],
  },
  {
    ...measure('TF_EMSAL_SAPMA', 'ust', 'yuzde', 3, ['iliskili'], ['DENETIM_EMSAL_FIYAT_SAPMA']),
    title: 'İlişkili kişi işleminde emsalden büyük fiyat sapması',
    whatItChecks: 'Emsal fiyattan en büyük sapmayı ölçer.',
    reasonTemplate: 'En büyük emsal sapması {deger} ({islem}). Dikkat eşiği {esik}.',
    remedy: 'Sapmanın ticari nedenini belgeleyin veya fiyat farkını fatura edin.',
    evidence: ['İlişkili kişi işlemleri listesi'],
    documents: ['Emsal fiyat çalışması', 'Sözleşme ve fiyat teklifleri'],
  },
]);
