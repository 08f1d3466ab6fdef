/*
 * Pins down how a picked file is recognised by name, extension and sample text, and how the tax
 * office's documents are read. The first group goes through belgeTuruTani and checks the suggested
 * kind and its confidence. The second covers parseFaaliyetBelgesi and the line helpers kindOf,
 * splitCodeAndName and activityFromLabel. Many samples copy the disorder of extracted text, such
 * as labels torn over two lines, extra spaces and letters in decomposed form.
 */
import { describe, expect, test } from 'vitest';
import { belgeTuruTani } from './tani.ts';
import { parseFaaliyetBelgesi } from './vergi/oku.ts';
import { activityFromLabel, foldAsciiUpper, kindOf, splitCodeAndName } from './vergi/satirlar.ts';

describe('the type of a picked file', () => {
  // Each row gives name, sample, expected kind and confidence. Close neighbours matter most: date,
  // text, debit, credit and balance make a bank statement, but an added "Evrak No" turns it into a
  // customer's at low confidence. A .docx gets no suggestion even though name and header both
  // speak for a trial balance.
  test.each([
    ['2025 Mizan.xlsx', 'Hesap Kodu Hesap Adı Borç Bakiyesi', 'mizan', 'yuksek'],
    ['mizan2025.csv', 'Hesap Kodu;Hesap Adı;Borç;Alacak', 'mizan', 'yuksek'],
    ['ÖRNEK GELİR TABLOSU.pdf', null, 'mali_tablo', 'orta'],
    ['1.xls', 'Fatura No;ETTN;Alıcı;Senaryo', 'efatura_listesi', 'orta'],
    ['kurumlar.pdf', 'KURUMLAR VERGİSİ BEYANNAMESİ Vergi Dairesi Matrah', 'beyanname', 'yuksek'],
    ['1.xls', 'Şube', 'banka_ekstresi', 'dusuk'],
    [
      '1.xml',
      '<Invoice xmlns="urn:…:ubl:schema:xsd:Invoice-2" xmlns:cac="…" xmlns:cbc="…">',
      'efatura_xml',
      'orta',
    ],
    ['1.xlsx', 'Ada A.Ş.\nTarih Fiş No Açıklama İşlem Tutarı Bakiye', 'banka_ekstresi', 'orta'],
    ['1.csv', 'Tarih;Açıklama;Borç;Alacak;Bakiye', 'banka_ekstresi', 'orta'],
    ['1.csv', 'Tarih;Açıklama;Gelir;Gider;Bakiye', 'defter', 'orta'],
    ['1.csv', 'Makbuz Tarihi;Makbuz No;Müşteri;Brüt Ücret;Stopaj;KDV', 'defter', 'orta'],
    ['1.csv', 'Tarih;Evrak No;Açıklama;Borç;Alacak;Bakiye', 'musteri_ekstresi', 'dusuk'],
    ['1.sta', null, 'banka_ekstresi', 'orta'],
    ['HesapHareketleri.xlsx', null, 'banka_ekstresi', 'orta'],
    ['1.xlsx', 'Alış Faturasının Tarihi;Alış Faturasının Serisi', 'efatura_listesi', 'dusuk'],
    ['bilanço.xlsx'.normalize('NFD'), null, 'mali_tablo', 'orta'],
    ['KDV.pdf', 'TAHAKKUK FİŞİ\nVergi Dairesi\nKatma Değer Vergisi Beyannamesi', null, 'dusuk'],
    ['1.pdf', 'VERGİ LEVHASI\nVergi Dairesi\nBeyan Olunan Matrah', null, 'dusuk'],
    ['mizan.docx', 'Hesap Kodu', null, 'dusuk'],
    ['rapor.csv', null, null, 'dusuk'],
  ])('%s with %j: %s', (ad, ornekMetin, oneri, guven) => {
    // Passes the extension with its dot and in capitals, while the tests below pass a bare "xlsx";
    // both forms have to work.
    const uzanti = ad.slice(ad.lastIndexOf('.')).toUpperCase();
    expect(belgeTuruTani({ ad, uzanti, ornekMetin })).toMatchObject({ oneri, guven });
  });

  test('a journal is none of the trial balances, whatever it is called', () => {
    // The account columns and the file name both fit a trial balance; the journal number and the
    // flag for movements have to outweigh them.
    const ornekMetin = 'Yevmiye No Fiş Tarihi Hesap Kodu Hesap Adı Borç Alacak';
    const found = belgeTuruTani({ ad: 'mizan 2025.xlsx', uzanti: 'xlsx', ornekMetin, hareketler: true });
    expect(found.adaylar.map(({ kod }) => kod)).toEqual(['musteri_ekstresi']);
  });

  test('says what speaks for it, and is never sure of a close one', () => {
    const { adaylar, guven } = belgeTuruTani({
      ad: 'mizan-bilanço.xlsx',
      uzanti: 'xlsx',
      ornekMetin: 'Hesap Kodu, Hesap Adı; Dönen Varlıklar',
    });
    // The scores are one point apart. That closeness is what keeps the confidence at "orta" below,
    // although name and header agree on the leader.
    expect(adaylar.map(({ kod, puan }) => [kod, puan])).toEqual([
      ['mizan', 5],
      ['mali_tablo', 4],
    ]);
    // The reason quotes the headings in their folded form, hence "hesap adi" with a dotted i.
    expect(adaylar[0]?.neden).toBe(
      'Mizan olabilir: dosya adında “mizan” geçiyor ve ilk satırlarda “hesap kodu”, “hesap adi” başlıkları var.',
    );
    expect(guven).toBe('orta');
  });
});

describe('documents of the tax office', () => {
  test('a tax plate', () => {
    // The gaps are deliberate: an empty name field that mustn't swallow the next line, a tax
    // office written below its label, and a blank line between the activity's label and its value.
    const plate = `GELİR İDARESİ BAŞKANLIĞI
VERGİ   LEVHASI
ADI SOYADI :
TİCARET UNVANI : ÖRNEK GIDA A.Ş.
VERGİ DAİRESİ
Kadıköy
VERGİ KİMLİK NO : 1234567890
ANA FAALİYET KODU VE ADI

47.11.01 -  Süpermarket ve   hipermarketler
NACE Rev.2`;
    // Compares the whole result, so an extra field or issue fails too. Runs of spaces in the
    // activity's name are reduced to one.
    expect(parseFaaliyetBelgesi(plate)).toEqual({
      kind: 'vergi_levhasi',
      vkn: '1234567890',
      vknChecksumOk: true,
      activity: {
        code: '47.11.01',
        name: 'Süpermarket ve hipermarketler',
        evidence: 'ANA FAALİYET KODU VE ADI',
      },
      edition: 'nace_rev2',
      taxOffice: 'Kadıköy',
      title: 'ÖRNEK GIDA A.Ş.',
      issues: [],
    });
    // Changing the last digit breaks the check digit, which is reported as the sole issue.
    expect(parseFaaliyetBelgesi(plate.replace('7890', '7891')).issues).toEqual([
      expect.stringContaining('doğrulama basamağı'),
    ]);
    expect(parseFaaliyetBelgesi('').issues).toHaveLength(2);
  });

  // The value may stand in the middle of its own label, and a code without dots has to come out as
  // 47.11.01.
  test.each([
    'ANA FAALİYET KODU VE 471101 - SÜPERMARKETLERDE\nADI TİCARET',
    'ANA FAALİYET KODU\nVE ADI 471101 - SÜPERMARKETLERDE TİCARET',
    'ANA FAALİYET\nKODU VE ADI 47.11.01 SÜPERMARKETLERDE TİCARET',
  ])('a label over two lines doesn’t hide the activity: %s', (text) => {
    expect(parseFaaliyetBelgesi(text).activity?.code).toBe('47.11.01');
  });

  // In the first text the secondary activity comes first, yet the one labelled as main wins
  // without doubt. In the second nothing marks the main one, so the first is taken and one issue
  // is raised.
  test.each([
    ['DİĞER FAALİYET KODU: 561004 - Lokanta\nANA FAALİYET KODU: 471101 - Market', '47.11.01', 0],
    ['FAALİYET KODLARI VE ADLARI\n471101 - Market\n561004 - Lokanta', '47.11.01', 1],
  ])('the main activity is taken, or a doubt is told: %s', (text, code, doubts) => {
    // The tax number is put in front so that its absence doesn't add to the issues counted. Its
    // spaces must be tolerated.
    const { activity, issues } = parseFaaliyetBelgesi(`VERGİ KİMLİK NO 123 456 7890\n${text}`);
    expect([activity?.code, issues.length]).toEqual([code, doubts]);
  });

  test('a title ends where the next column of a table begins', () => {
    const line = 'TİCARET ÜNVANI ÖRNEK GIDA LİMİTED ŞİRKETİ İŞE BAŞLAMA TARİHİ 01.03.2012';
    expect(parseFaaliyetBelgesi(line).title).toBe('ÖRNEK GIDA LİMİTED ŞİRKETİ');
  });

  test('the first title in the list counts', () => {
    // The declaration's title comes first in the text, but the plate is returned: the order of the
    // known titles decides, not the position. A line break inside a title does no harm, whereas a
    // missing space does.
    expect(kindOf('KURUMLAR VERGISI BEYANNAMESI VERGI\nLEVHASI')).toBe('vergi_levhasi');
    expect(kindOf('VERGILEVHASI')).toBe('bilinmiyor');
  });

  // A code must open the text and end cleanly. Three digits in the last part, a code after the
  // name, or a year followed by an amount give no activity at all; a code alone has a null name.
  test.each([
    ['471101', '47.11.01', null],
    ['47 11 1: Bakkal', '47.11.1', 'Bakkal'],
    ['47.11.012 Bakkal', undefined, undefined],
    ['Bakkal 47.11', undefined, undefined],
    ['2024 100.000,00', undefined, undefined],
  ])('the activity %j', (text, code, name) => {
    const activity = splitCodeAndName(text);
    expect([activity?.code, activity?.name]).toEqual([code, name]);
  });

  test('a code that is printed twice is told once', () => {
    const lines = ['Faaliyet Kodu: 62.01.01 Yazılım', 'Faaliyet Kodu', '620101', 'Faaliyet Kodu | 62.02.01'];
    // The pattern is matched against the folded lines, while the evidence comes from the originals
    // at the same index. Both arrays must therefore stay parallel. The bare 620101 repeats the
    // first code and is dropped.
    const found = activityFromLabel(lines, lines.map(foldAsciiUpper), /FAALIYET KODU/);
    expect(found.map(({ code, evidence }) => [code, evidence])).toEqual([
      ['62.01.01', lines[0]],
      ['62.02.01', lines[3]],
    ]);
  });
});
