/*
 * Pins the cash-flow classes that keywordRule reads from a movement's text and accountRuleOf from
 * an account's code and name. Both run on the real rule tables, with nothing mocked. The outcome
 * hangs on the order of the rows and on the patterns that strip names beforehand, so a keyword
 * added or moved for one text can change the class of another.
 */
import { expect, test } from 'vitest';
import { accountRuleOf } from './flow-class-evidence.ts';
import { keywordRule } from './flow-class-keywords.ts';

// Of the amount only the sign counts, and it decides which rows may fit. 'KREDİ KARTI ÖDEME' at -1
// meets "kredi karti" in an outgoing supplier row; at 1 that row is skipped and "kredi" further
// down makes it a loan. Stripping matters as much: "Ocak kira + KDV" loses its VAT and is rent,
// while "Kira KDV tevkifatı" keeps it and meets the tax row, which stands before rent. "Şikira"
// fits nothing, as a keyword must begin a word.
test.each([
  [-1, 'KREDİ KARTI ÖDEME', 'TEDARIKCI_ODEME'],
  [1, 'KREDİ KARTI ÖDEME', 'KREDI_ANAPARA'],
  [1, 'POS KREDİ KARTI SATIŞI', 'MUSTERI_TAHSILAT'],
  [1, 'POS KREDİSİ KULLANDIRIM', 'KREDI_ANAPARA'],
  [-1, 'KASKO TAKSİT 3/6', 'TEDARIKCI_ODEME'],
  [-1, 'KURUMLAR 1. TAKSİT', 'VERGI_SGK'],
  [-1, 'GV 2. taksit', 'VERGI_SGK'],
  [-1, 'GMSİ 1. taksit', 'VERGI_SGK'],
  [-1, 'KURUMLAR 2025', 'VERGI_SGK'],
  [-1, 'FİN. KİRALAMA ÖDEMESİ', 'KREDI_ANAPARA'],
  [-1, 'FİNANSMAN TAKSİDİ', 'KREDI_ANAPARA'],
  [-1, 'OKUL TAKSİDİ', 'TEDARIKCI_ODEME'],
  [-1, 'DOĞRUDAN BORÇLANDIRMA', 'TEDARIKCI_ODEME'],
  [-1, 'Emlak Katılım kredi taksidi', 'KREDI_ANAPARA'],
  [-1, 'KKDF KESİNTİSİ', 'DIGER'],
  [-1, 'İTHALAT KKDF', 'VERGI_SGK'],
  [-1, 'BAĞ-KUR PRİMİ', 'VERGI_SGK'],
  [-1, 'ÖTV ÖDEMESİ', 'VERGI_SGK'],
  [-1, 'BCH ANAPARA ÖDEME', 'KREDI_ANAPARA'],
  [-1, 'Kredi faizi', 'FAIZ'],
  [-1, 'Giden EFT Kredi Kayıt Bürosu', 'TEDARIKCI_ODEME'],
  [1, 'VADELİ HESAP KAPANIŞ ANAPARA İADESİ', 'DIGER'],
  [1, 'Vadeli mevduat dönüşü anapara+faiz', 'DIGER'],
  [1, 'Vadeli hesap faizi', 'FAIZ'],
  [1, 'AKBANK refinansman gelen EFT', 'KREDI_ANAPARA'],
  [-1, '7440 SK 5. TAKSİT', 'VERGI_SGK'],
  [-1, 'Kira sertifikası alışı', 'YATIRIM'],
  [-1, 'KÂR PAYI DAĞITIMI', 'ORTAK'],
  [1, 'TEMETTÜ 2025 EGE A.Ş.', 'DIGER'],
  [1, 'SERMAYE ARTIRIMI AYŞE ER', 'ORTAK'],
  [-1, 'SERMAYE TAAHHÜDÜ EGE A.Ş.', 'YATIRIM'],
  [-1, 'Bağlı ortaklık hisse alımı', 'YATIRIM'],
  [-1, 'Kredi tahsis ücreti', 'DIGER'],
  [-1, 'İşletme sermayesi kredisi taksidi', 'KREDI_ANAPARA'],
  [-1, 'NAKİT HAVUZU VİRMAN ÇINAR HOLDİNG', 'KREDI_ANAPARA'],
  [1, 'Girişim sermayesi yatırım fonu satışı', 'YATIRIM'],
  [-1, 'Vergi/BSMV kesintisi', 'DIGER'],
  [1, 'GELEN  EFT ABC LTD', 'MUSTERI_TAHSILAT'],
  [-1, 'GELEN EFT', undefined],
  [-1, 'PARA PİYASASI FONU ALIŞ', 'YATIRIM'],
  [-1, 'Şikira', undefined],
  [1, 'Gelen EFT Demir Makine San. Tic. Ltd. Şti.', 'MUSTERI_TAHSILAT'],
  [1, 'Gelen havale Ada-Ege Adi Ortaklığı', 'MUSTERI_TAHSILAT'],
  [-1, 'Giden EFT Kiraz Gıda', 'TEDARIKCI_ODEME'],
  [1, 'Gelen EFT Vergi Danışmanlık A.Ş. fatura bedeli', 'MUSTERI_TAHSILAT'],
  [-1, 'Giden havale Ortak Yazılım Ltd', 'TEDARIKCI_ODEME'],
  [-1, 'Giden EFT kira Ova Enerji A.Ş.', 'KIRA'],
  [-1, 'Ocak kira + KDV', 'KIRA'],
  [-1, 'Fatura ödemesi (KDV dahil)', 'TEDARIKCI_ODEME'],
  [-1, 'Kira KDV tevkifatı', 'VERGI_SGK'],
  [-1, 'Demir Ltd makine alımı', 'YATIRIM'],
  [1, 'Gelen EFT Yapı ve Kredi Bankası Ada Ltd', 'MUSTERI_TAHSILAT'],
  [-1, 'YAPI KREDİ KREDİ TAKSİDİ', 'KREDI_ANAPARA'],
  [-1, 'YAPI KREDİ KARTI ÖDEME', 'TEDARIKCI_ODEME'],
  [1, 'YAPIKREDİ GELEN FAST ADA METAL', 'MUSTERI_TAHSILAT'],
  [-1, 'AKREDİTİF ÖDEMESİ', 'TEDARIKCI_ODEME'],
  [-1, 'FATURA TAHSİLATI TÜRK TELEKOM', 'TEDARIKCI_ODEME'],
  [1, 'Gelen EFT Ada Faktoring A.Ş.', 'KREDI_ANAPARA'],
  [-1, 'Giden EFT Ege Finansal Kiralama A.Ş.', 'KREDI_ANAPARA'],
  [-1, 'Giden EFT Deniz Araç Kiralama Ltd', 'TEDARIKCI_ODEME'],
  [-1, 'ÇEK TAKAS ÖDEMESİ 123456', 'TEDARIKCI_ODEME'],
  [1, 'Döviz satış bedeli', undefined],
  [1, 'Gelen havale, hesaplarım arası', 'DIGER'],
  [-1, 'Giden EFT Ayşe Er Ekim ayı ücreti', 'PERSONEL'],
  [-1, 'Ekim 2025 ücret ödemesi', 'PERSONEL'],
  [-1, 'Aylık ücret ödemesi', 'PERSONEL'],
  [-1, 'Giden EFT Bora Er yıllık izin ücreti', 'PERSONEL'],
  [-1, 'ÜYE İŞYERİ AYLIK ÜCRETİ', 'DIGER'],
  [1, 'HAKEDİŞ ÖDEMESİ BURSA BELEDİYESİ', 'MUSTERI_TAHSILAT'],
  [-1, 'Giden EFT danışmanlık ücreti', 'TEDARIKCI_ODEME'],
  [-1, 'MUHSGK 2025/10', 'VERGI_SGK'],
  [-1, 'GÜMRÜK TAHSİLATI 26341200IM00012345', 'VERGI_SGK'],
  [-1, 'Giden EFT Ege Gümrük Müşavirliği', 'TEDARIKCI_ODEME'],
  [-1, 'KABUL KREDİLİ İTHALAT BEDELİ', 'TEDARIKCI_ODEME'],
  [1, '', undefined],
])('%d "%s" is %s', (amount, description, flowClass) => {
  // Without a counterparty the description alone decides. keywordRule returns null when nothing
  // fits, which `?.` turns into the undefined of the table.
  expect(keywordRule(amount, description, null)?.flowClass).toBe(flowClass);
});

test('by its account a fund that is held as a security is an investment, and a dividend of a subsidiary income', () => {
  // No name is given, so the digits 11801 decide by their prefix 11.
  expect(accountRuleOf('118.01')?.flowClass).toBe('YATIRIM');
  expect(accountRuleOf('641.01')?.flowClass).toBe('DIGER');
  // No rule has a prefix that fits 336, so the class can only come from the name: the account is
  // read as 333, a debt to the group.
  expect(accountRuleOf('336.01', 'Grup şirketi Bora')?.flowClass).toBe('KREDI_ANAPARA');
  // By its code 133 would be a loan given, thus YATIRIM. The dividend in the name is looked at
  // before that and leads to 641.
  expect(accountRuleOf('133.01', 'Bora temettü alacağı')?.flowClass).toBe('DIGER');
  // Prefix 30 alone would say KREDI_ANAPARA; a card's name moves the account to 320, that of the
  // sellers.
  for (const card of ['Şirket kredi kartı', 'Bonus Business Kart', 'K.Kartı'])
    expect(accountRuleOf('300.05', card)?.flowClass).toBe('TEDARIKCI_ODEME');
  // "Kartal" only begins like "kart": the account must stay a loan under prefix 30.
  expect(accountRuleOf('300.06', 'Kartal Şb. kredisi')?.flowClass).toBe('KREDI_ANAPARA');
});
