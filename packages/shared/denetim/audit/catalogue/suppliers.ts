/*
 * Builds the catalogue rows for supplier risk and for open information request letters, as plain
 * data. Each row spreads the tuple made by measure (code, rule, unit, weight, inputs and
 * thresholds) and adds the Turkish texts shown to the user. family then stamps the shared key,
 * agencies and source on the rows. Nothing is computed here: the words in braces in reasonTemplate
 * are slots, and a threshold is named by its code and not by its value.
 */
import { AUDIT_SOURCES } from '../sources.ts';
import { family, measure } from './scenario.ts';

/**
 * No row names its own agency or source, so all take KURGAN, GIB and the VUK source; one that did
 * would win, because family spreads the row last. The three 'ust' rows measure a share against one
 * threshold, while the 'ozel' rows leave the level to their evaluator. KRG_TED_OLUMSUZ passes no
 * threshold codes, so it gets an empty list and its text has no {esik} slot. KRG_ACIK_YAZI differs
 * from the rest: it reads 'yazi' instead of 'tedarikci', counts in days, and its whole reason is
 * the single slot {yaziDurum}.
 */
export const KURGAN_TEDARIKCI = family('kurgan', ['KURGAN', 'GIB'], AUDIT_SOURCES.VUK, [
  {
    ...measure('KRG_TED_OLUMSUZ', 'ozel', 'yuzde', 4, ['tedarikci']),
    title: 'Hakkında olumsuz tespit olan tedarikçiden alış var',
    whatItChecks: 'Olumsuz tespitli tedarikçilerden alış olup olmadığına bakar.',
    reasonTemplate:
      'Olumsuz tespitli {adet} tedarikçiden alış {tutar} (payı {deger}); durumu bilinmeyen {bilinmeyen} tedarikçi.',
    remedy:
      'Alışın gerçekliğini teslim ve ödeme belgeleriyle kanıtlayın; kanıtlanamıyorsa düzeltmeyi değerlendirin.',
    evidence: ['Tedarikçi listesi'],
    documents: ['Fatura ve irsaliyeler', 'Banka dekontları'],
  },
  {
    ...measure('KRG_TED_YOGUNLUK', 'ozel', 'yuzde', 2, ['tedarikci'], ['DENETIM_TEDARIKCI_YOGUNLUK']),
    title: 'Alışlar tek tedarikçide yoğunlaşmış',
    whatItChecks: 'En büyük tedarikçinin payını risk işaretleriyle birlikte değerlendirir.',
    reasonTemplate:
      'En büyük tedarikçi {tedarikci}; payı {deger}; risk işaretleri: {isaretler}. Dikkat eşiği {esik}.',
    remedy: 'Tedarikçinin kapasitesini doğrulayın ve seçim nedenini belgeleyin.',
    evidence: ['Tedarikçi listesi'],
    documents: ['Tedarik sözleşmesi', 'Kapasite belgeleri'],
  },
  {
    ...measure('KRG_TED_NAKIT', 'ust', 'yuzde', 3, ['tedarikci'], ['DENETIM_TEDARIKCI_NAKIT_ODEME']),
    title: 'Tedarikçilere banka dışı ödeme yapılmış',
    whatItChecks: 'Bankadan ödenmeyen alışların payını ölçer.',
    reasonTemplate:
      'Banka dışı ödenen alışlar {tutar} ({adet} tedarikçi); payı {deger}. Dikkat eşiği {esik}.',
    remedy: 'Ödemeleri tedarikçinin kendi banka hesabına yapın.',
    evidence: ['Tedarikçi listesi'],
    documents: ['Ödeme makbuzları', 'Satıcı mutabakatları'],
  },
  {
    ...measure('KRG_TED_BELGESIZ', 'ust', 'yuzde', 3, ['tedarikci'], ['DENETIM_TEDARIKCI_BELGESIZ']),
    title: 'Alışların teslim belgesi yok',
    whatItChecks: 'Teslimi belgelenmeyen alışların payını ölçer.',
    reasonTemplate:
      'Teslim belgesi olmayan alışlar {tutar} ({adet} tedarikçi); payı {deger}. Dikkat eşiği {esik}.',
    remedy: 'Sevk ve depo giriş belgelerini faturalarla birlikte dosyalayın.',
    evidence: ['Tedarikçi listesi'],
    documents: ['Sevk irsaliyeleri', 'Depo giriş fişleri'],
  },
  {
    ...measure('KRG_TED_YENI', 'ust', 'yuzde', 2, ['tedarikci'], ['DENETIM_TEDARIKCI_YENI_PAY']),
    title: 'Yeni kurulmuş tedarikçilerin payı yüksek',
    whatItChecks: 'Yeni kurulmuş şirketlerden alışların payını ölçer.',
    reasonTemplate:
      'Yeni tedarikçilerden alışlar {tutar} ({adet} tedarikçi); payı {deger}. Dikkat eşiği {esik}.',
    remedy: 'Yeni tedarikçilerin iş yerini ve mükellefiyetini doğrulayın.',
    evidence: ['Tedarikçi listesi'],
    documents: ['Vergi levhaları', 'Ticaret sicili kayıtları'],
  },
  {
    ...measure('KRG_ACIK_YAZI', 'ozel', 'gun', 4, ['yazi'], ['DENETIM_YAZI_UYARI_GUN']),
    title: 'Yanıt bekleyen KURGAN bilgi isteme yazısı',
    whatItChecks: 'Açık bilgi isteme yazılarının son gününü izler.',
    reasonTemplate: '{yaziDurum}',
    remedy: 'İstenen bilgi ve belgeleri son günden önce gönderin ve yazıyı kapatın.',
    evidence: ['Kayıtlı yazılar'],
    documents: ['Bilgi isteme yazısı', 'Yanıt yazısı ve ekleri'],
  },
]);
