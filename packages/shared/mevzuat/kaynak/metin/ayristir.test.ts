/*
 * Feeds short printed extracts of Turkish legislation to the text parser and compares the
 * articles, titles, facts and states that come out. Most cases go through two helpers: one joins
 * its arguments into a text and parses it, the other also puts a law's name and number on top and
 * cuts each article down to a short row. The tables call the functions for headings, kind, number,
 * text quality and word processor pages directly. The cases share no changing state, so their
 * order doesn't matter.
 */
import { expect, test } from 'vitest';
import { parseMevzuatMetni } from './ayristir.ts';
import { baslikBul } from './basliklar.ts';
import { numaraBul, turBelirle } from './kimlik.ts';
import { metinKalitesi } from './metin-kalitesi.ts';
import { wordHtmlMetni } from './word-html.ts';

/**
 * No hints are passed, so every fact in a result must come from the lines themselves.
 */
const read = (...lines: string[]) => parseMevzuatMetni(lines.join('\n'));
/**
 * The fourth element exists only for a repealed article, so rows of articles in force must be
 * expected with three. At least one line has to be an article heading, because a law without any
 * makes the parser throw.
 */
const articles = (...lines: string[]) =>
  read('DENEME KANUNU', 'Kanun Numarası : 7300', ...lines).maddeler.map(
    ({ anahtar, baslik, metin, yururluk }) => [
      anahtar,
      baslik,
      metin,
      ...(yururluk === 'mulga' ? ['mülga'] : []),
    ],
  );

// Expected values are flat pairs of key and remaining text. A heading for a range gives a pair for
// each number with the same rest: "Madde 53 – 55 – (Mülga)" yields 53, 54 and 55. In "Madde 7 – 15
// (onbeş) gün" the second number already belongs to the sentence, so only 7 is a heading. A letter
// l among digits counts as 1, and an empty list means no heading.
test.each([
  ['MADDE 1 – Metin', ['madde:1', 'Metin']],
  ['Ek Madde 3 -', ['ek:3', '']],
  ['GEÇİCİ MADDE 2 – (1) Metin', ['gecici:2', '(1) Metin']],
  ['Ek Geçici Madde 1-', ['ek_gecici:1', '']],
  ['Mükerrer Madde 5- Metin', ['mukerrer:5', 'Metin']],
  ['Madde 32/c – Metin', ['madde:32/C', 'Metin']],
  ['Madde 5/i- Metin', ['madde:5/İ', 'Metin']],
  ['Madde 4l7 – Metin', ['madde:417', 'Metin']],
  ['Madde l8 –', ['madde:18', '']],
  ['Madde 87 (Mülga: 20/6/2012-6331/37 md.)', ['madde:87', '(Mülga: 20/6/2012-6331/37 md.)']],
  ['MADDE 113(1) Metin', ['madde:113', '(1) Metin']],
  ['Madde 5‑ Metin', ['madde:5', 'Metin']],
  [
    'Ek Madde 1 – 2 (Ek: 1/1/1980-1/1 md.)',
    ['ek:1', '(Ek: 1/1/1980-1/1 md.)', 'ek:2', '(Ek: 1/1/1980-1/1 md.)'],
  ],
  ['Madde 7 – 15 (onbeş) gün', ['madde:7', '15 (onbeş) gün']],
  ['Madde 15 – 13 üncü maddede', ['madde:15', '13 üncü maddede']],
  ['Madde 53 – 55 – (Mülga)', ['madde:53', '(Mülga)', 'madde:54', '(Mülga)', 'madde:55', '(Mülga)']],
  ['Madde 257, 313, 323', []],
  ['Geçici Madde 3', []],
  ['Maddede 3 – kişi', []],
])('heading "%s"', (line, expected) => {
  expect(baslikBul([line]).flatMap(({ tur, no, kalan }) => [`${tur}:${no}`, kalan])).toEqual(expected);
});

test('a consolidated law gives its facts and articles, whatever stands around them', () => {
  // The name contains 375 and a decree's title, yet the number must be 7524, which stands on the
  // line after its label, and the kind must be a law. "Madde 3" at the end belongs to the list of
  // amending laws and must not become an article.
  const law = read(
    'VERGİ KANUNLARI İLE 375 SAYILI KANUN',
    'HÜKMÜNDE KARARNAMEDE DEĞİŞİKLİK YAPILMASINA DAİR KANUN (1)(2)',
    'Kanun Numarası :',
    '7524',
    'Kabul Tarihi : 28/07/2024',
    'Yayımlandığı R. Gazete : Tarih : 02/08/2024 Sayı : 32620',
    'BİRİNCİ BÖLÜM',
    'Genel Hükümler',
    'Amaç:',
    'MADDE 1- Bu Kanunun amacı;',
    'a) Vergiyi düzenlemek.',
    'b) Eski kanuna işlenemeyen hükümler.',
    'İKİNCİ BÖLÜM',
    'Çeşitli Hükümler',
    'MADDE 2-',
    'Kapsam budur.',
    '(1) SAYILI TABLO',
    'Akitler binde 9,48',
    '7524 SAYILI KANUNA EK VE DEĞİŞİKLİK GETİREN MEVZUATIN LİSTESİ',
    'Madde 3 – 1/1/2025',
  );
  expect(law).toMatchObject({
    tur: 'kanun',
    numara: '7524',
    ad: 'VERGİ KANUNLARI İLE 375 SAYILI KANUN HÜKMÜNDE KARARNAMEDE DEĞİŞİKLİK YAPILMASINA DAİR KANUN',
    kabulTarihi: '2024-07-28',
    resmiGazeteTarihi: '2024-08-02',
    resmiGazeteSayisi: '32620',
  });
  // Two lines of the name, the label, the number and two lines of dates remain; the part's
  // heading, its name and the title "Amaç:" are cut off.
  expect(law.ustBilgi.split('\n')).toHaveLength(6);
  // "Çeşitli Hükümler" names the part above article 2, so it is neither that article's title nor
  // text of article 1.
  expect(law.maddeler.map(({ anahtar, baslik, metin }) => [anahtar, baslik, metin])).toEqual([
    ['madde:1', 'Amaç', 'Bu Kanunun amacı;\na) Vergiyi düzenlemek.\nb) Eski kanuna işlenemeyen hükümler.'],
    ['madde:2', null, 'Kapsam budur.'],
    ['ekli:1', '(1) SAYILI TABLO', 'Akitler binde 9,48'],
  ]);
});

test('a heading over several lines begins its article; provisions of amending laws are none', () => {
  // Headings are broken at different places: before the number, before the dash and after
  // "Geçici". The last line would give a second `gecici:1` if headings behind the end of the
  // articles counted.
  const found = articles(
    'MADDE',
    '9-',
    '(1) Zararlar.',
    'MADDE 27',
    '- (1) Usul.',
    'Geçici',
    'Madde 1 –',
    'Geçiş.',
    '1 Sayılı Usulsüzlük Cezalarına Ait Cetvel [181]',
    'Sermaye şirketleri 20.000',
    '4/1/1961 TARİHLİ VE 213 SAYILI ANA KANUNA',
    'İŞLENEMEYEN GEÇİCİ MADDELER:',
    'Geçici Madde 1 – Başka.',
  );
  // Schedules are numbered by their order in the text, not by their printed number. Their titles
  // keep a footnote mark such as [181], which an article's title loses.
  expect(found).toEqual([
    ['madde:9', null, '(1) Zararlar.'],
    ['madde:27', null, '(1) Usul.'],
    ['gecici:1', null, 'Geçiş.'],
    ['ekli:1', '1 Sayılı Usulsüzlük Cezalarına Ait Cetvel [181]', 'Sermaye şirketleri 20.000'],
    [
      'ekli:2',
      '4/1/1961 TARİHLİ VE 213 SAYILI ANA KANUNA İŞLENEMEYEN GEÇİCİ MADDELER:',
      'Geçici Madde 1 – Başka.',
    ],
  ]);
});

test('a part’s heading with a footnote, a tariff’s last amount and another law’s provisions stay in their places', () => {
  const found = articles(
    'Madde 1 – Bir.',
    'İKİNCİ BÖLÜM [117]',
    'Usulsüzlük',
    'Madde 2 – İki.',
    '(1) SAYILI TARİFE [68]',
    'Sulh işleri',
    '121.600 TL.',
    '(2) SAYILI TARİFE',
    'Noterlik işleri',
    '31/5/2006 TARİHLİ VE 5510 SAYILI KANUNA İŞLENEMEYEN',
    'GEÇİCİ MADDELER',
    'GEÇİCİ MADDE 1 – Başka.',
  );
  // Titles are left out of the comparison; what counts is that no part heading or neighbouring
  // tariff slips into a text.
  expect(found.map(([key, , text]) => [key, text])).toEqual([
    ['madde:1', 'Bir.'],
    ['madde:2', 'İki.'],
    ['ekli:1', 'Sulh işleri\n121.600 TL.'],
    ['ekli:2', 'Noterlik işleri'],
    ['ekli:3', 'GEÇİCİ MADDELER\nGEÇİCİ MADDE 1 – Başka.'],
  ]);
});

test('a lettered title belongs to the next article, a lettered clause to its own', () => {
  // Above article 2 the outline climbs from "aa)" over "a)" and "1." to "III -". All four lines
  // leave article 1, but only the lowest becomes the title. "b) Şahıslar" stays in article 3,
  // because the line above it is a clause of the same level without a closing mark.
  const found = articles(
    'MADDE 1 – Bir.',
    'III - Borçlar',
    '1. Sigortacı',
    'a) Riziko',
    'aa) Genel olarak',
    'MADDE 2 – İki.',
    'bb) İmkânsızlık',
    'MADDE 3 – Üç:',
    'a) Kurumlar',
    'b) Şahıslar',
    'MADDE 4 – Dört.',
  );
  expect(found).toEqual([
    ['madde:1', null, 'Bir.'],
    ['madde:2', 'aa) Genel olarak', 'İki.'],
    ['madde:3', 'bb) İmkânsızlık', 'Üç:\na) Kurumlar\nb) Şahıslar'],
    ['madde:4', null, 'Dört.'],
  ]);
});

test('a last sentence with a footnote is no title of the next article, a title with the note of its change is', () => {
  // Marks are removed before a line is judged. Without "[162]" the first sentence ends in a full
  // stop and is no title; with it, the line would pass for one.
  const found = articles(
    'Madde 1 – Bir.',
    'Bu hüküm 2028 yılına kadar uygulanmaz. [162]',
    'Madde 2 – İki.',
    'Kazanç istisnası (Değişik Başlık: 27/12/2023-7491/7 md. )',
    'Madde 3 – Üç.',
  );
  expect(found).toEqual([
    ['madde:1', null, 'Bir.\nBu hüküm 2028 yılına kadar uygulanmaz. [162]'],
    ['madde:2', null, 'İki.'],
    ['madde:3', 'Kazanç istisnası', 'Üç.'],
  ]);
});

test('printed lines keep titles with a colon, additional articles and schedules apart', () => {
  // "EK" on a line of its own belongs to the heading below it, or `madde:1` and `madde:2` would
  // appear twice. The schedule's last line has no full stop, and still the next schedule must
  // begin after it.
  const found = articles(
    'Madde 1 – Vergi dairesi mükellefi tespit eden, vergi tarh eden,',
    'tahakkuk ettiren dairedir. [1]',
    'Vergi mahremiyeti: [3]',
    'Madde 2 – Görevliler öğrendikleri sırları kimseye',
    'ifşa edemezler.',
    'EK',
    'MADDE 1 – Bir.',
    'EK',
    'MADDE 2 – İki.',
    '1 Sayılı Cezalara Ait Cetvel',
    'Sermaye şirketleri için bu kanunda yazılı olan',
    'tutarlar uygulanır',
    '4/1/1961 TARİHLİ VE 213 SAYILI ANA KANUNA',
    'Geçici Madde 1 – Başka.',
  );
  expect(found.map(([key, title]) => [key, title])).toEqual([
    ['madde:1', null],
    ['madde:2', 'Vergi mahremiyeti'],
    ['ek:1', null],
    ['ek:2', null],
    ['ekli:1', '1 Sayılı Cezalara Ait Cetvel'],
    ['ekli:2', '4/1/1961 TARİHLİ VE 213 SAYILI ANA KANUNA'],
  ]);
});

test('the articles of quoted new wording belong to another text; an unclosed quotation hides none', () => {
  // The opening mark in article 1 has no counterpart and hides nothing. The one before "Yeni
  // başlık" begins its line and closes after the inner pair, so article 69 is skipped. "MADDE 2-
  // 53-" then stands for 52 articles, from 2 to 53.
  expect(
    articles(
      'MADDE 1- 193 sayılı Kanuna “ve ibaresi ile aşağıdaki madde eklenmiştir.',
      '“Yeni başlık',
      'MADDE 69- Yeni “hüküm”.”',
      'MADDE 2- 53- (Yerine işlenmiştir.)',
    ).map(([key]) => key),
  ).toEqual(['madde:1', ...Array.from({ length: 52 }, (_, index) => `madde:${index + 2}`)]);
});

test('an article is repealed only when nothing of it is left', () => {
  // Notes in parentheses are taken out first, and what remains decides. Article 2 still has
  // "Ödenir", article 3 has only a note with parentheses inside it, and article 4 is empty too,
  // but its note tells of a change and not of a repeal.
  expect(
    articles(
      'Madde 1 – (Mülga: 4/6/2008-5766/23 md.)',
      'Madde 2 – (1) (Mülga:2/3/2024-7499/33 md.)',
      '(2) Ödenir.',
      'Madde 3 – (Ek: 1/1/2000-4500/1 md.; İptal: Ana. Mah. (E. 1994/65) kararı ile.)',
      'Madde 4 – (Değişik: 1/1/2000-4500/1 md.)',
    ).map(([key, , , state]) => [key, state]),
  ).toEqual([
    ['madde:1', 'mülga'],
    ['madde:2', undefined],
    ['madde:3', 'mülga'],
    ['madde:4', undefined],
  ]);
});

test('printed lines become paragraphs again', () => {
  // Blank lines and clause letters begin a new paragraph, while other broken lines are joined with
  // a space, as in "b) Yoksa bu madde uygulanır."
  expect(
    articles(
      '',
      'Temerrüt faizi',
      '',
      'Madde 2 –',
      'Bir miktar paranın ödenmesinde',
      'temerrüde düşen borçlu, geçmiş günler',
      'için faiz öder.',
      '',
      'Türkiye',
      'Cumhuriyet Merkez Bankasının oranı',
      'uygulanır; ancak;',
      'a) Sözleşme varsa,',
      'b) Yoksa bu madde',
      'uygulanır.',
    ),
  ).toEqual([
    [
      'madde:2',
      'Temerrüt faizi',
      'Bir miktar paranın ödenmesinde temerrüde düşen borçlu, geçmiş günler için faiz öder.\n' +
        'Türkiye Cumhuriyet Merkez Bankasının oranı uygulanır; ancak;\na) Sözleşme varsa,\nb) Yoksa bu madde uygulanır.',
    ],
  ]);
});

test('a name right above the first article is no title', () => {
  // If the capitals were taken as the title of article 1, the header would be empty and the text
  // would lose its name.
  expect(read('GELİR VERGİSİ GENEL TEBLİĞİ', 'MADDE 1- Metin', 'Yürürlük', 'MADDE 2- Metin')).toMatchObject({
    ad: 'GELİR VERGİSİ GENEL TEBLİĞİ',
    maddeler: [{ baslik: null }, { baslik: 'Yürürlük' }],
  });
});

test('a page of the Official Gazette tells its day above the name', () => {
  const page = ['4 Temmuz 2026 CUMARTESİ', 'Resmî Gazete', 'Sayı : 33300'];
  // The day and number at the top of the page take precedence over dates read from the header.
  const facts = { resmiGazeteTarihi: '2026-07-04', resmiGazeteSayisi: '33300' };
  expect(
    read(
      ...page,
      'TEBLİĞ',
      'Hazine ve Maliye Bakanlığından:',
      'GELİR VERGİSİ',
      'GENEL TEBLİĞİ',
      'MADDE 1- Metin',
    ),
  ).toMatchObject({ ...facts, ad: 'GELİR VERGİSİ GENEL TEBLİĞİ', tur: 'teblig' });
  // Here the number stands below the name, so the name has to end before that line.
  expect(read(...page, 'KANUN', 'PARKLAR KANUNU', 'Kanun No. 7576', 'MADDE 1- Metin')).toMatchObject({
    ...facts,
    ad: 'PARKLAR KANUNU',
    numara: '7576',
  });
});

test('a communiqué may have no articles; a law without any is none', () => {
  // The whole text becomes a single article with the key `metin:1`, which is allowed for
  // communiqués but not for laws.
  expect(
    read('VERGİ USUL KANUNU GENEL TEBLİĞİ', '(SIRA NO: 585)', 'Oran % 25,49 olarak tespit edilmiştir.'),
  ).toMatchObject({
    tur: 'teblig',
    ad: 'VERGİ USUL KANUNU GENEL TEBLİĞİ (SIRA NO: 585)',
    maddeler: [{ anahtar: 'metin:1' }],
  });
  // The call is wrapped in a function so that `expect` can catch the error; the sentence need only
  // be part of its message.
  expect(() => read('DENEME KANUNU', 'Madde yok.')).toThrow('Metinde madde başlığı bulunamadı.');
});

test.each([
  ['TEBLİGAT KANUNU', '', 'kanun'],
  ['375 SAYILI KANUN HÜKMÜNDE KARARNAMEDE DEĞİŞİKLİK YAPILMASINA DAİR KANUN', '', 'kanun'],
  ['375 SAYILI KANUN HÜKMÜNDE KARARNAME', '', 'khk'],
  ['VERGİ USUL KANUNU GENEL TEBLİĞİ', '', 'teblig'],
  ['UZAKTAN ÇALIŞMA YÖNETMELİĞİ', '', 'yonetmelik'],
  ['Bir yönetmelik', '', 'genelge'],
  ['Başlıksız', 'KANUN NUMARASI: 5', 'kanun'],
] as const)('%s is of the kind that its name tells', (name, header, expected) => {
  // The hint is `genelge` in every row, and only "Bir yönetmelik" expects it, so no other row can
  // pass by falling back to it.
  expect(turBelirle(name, header, 'genelge')).toBe(expected);
});

// The last two rows have the same line: a presidential decree's number counts for that kind only,
// and for a law the hint is returned.
test.each([
  ['Kanun Numarası : 2918', 'kanun', '2918'],
  ['Kanun Hükmünde Kararnamenin Tarihi : 27/6/1989 No : 375', 'khk', '375'],
  ['(SAYI: 2019/1)', 'teblig', '2019/1'],
  ['Cumhurbaşkanlığı Kararnamesi Numarası : 1', 'cbk', '1'],
  ['Cumhurbaşkanlığı Kararnamesi Numarası : 1', 'kanun', 'ipucu'],
] as const)('the number in "%s" for %s', (header, kind, expected) => {
  expect(numaraBul(header, kind, 'ipucu')).toBe(expected);
});

/**
 * 320 characters, enough that the cases built with it aren't turned down for being short.
 */
const LONG = 'Uzun bir metin. '.repeat(20);

// An undefined reason means that the text is usable. The words of an error page don't count once
// an article is named, and a text in English passes.
test.each([
  ['kısa', 'metin çok kısa'],
  [`Sayfa Bulunamadı Mevzuat Bilgi Sistemi ${LONG}`, 'kaynak sayfası bulunamadı (404)'],
  [`Sayfa Bulunamadı Mevzuat Bilgi Sistemi Madde 1 ${LONG}`, undefined],
  [`${LONG}${'(cid:12)'.repeat(40)}`, 'PDF metin katmanı okunamadı'],
  ['?FEEG< 1:5 2> 0K=HL<LI TEBLİĞ '.repeat(20), 'PDF metin katmanı okunamadı'],
  ['The rate of duty applies to goods. '.repeat(20), undefined],
  [`${LONG}${'yatÄ±rÄ±m '.repeat(5)}`, 'karakter kodlaması bozuk'],
])('whether a text can be used: %#', (text, reason) => {
  const { ok, neden } = metinKalitesi(text);
  expect([ok, neden]).toEqual([!reason, reason ? expect.stringContaining(reason) : null]);
});

test("a word processor's page loses its footnotes and what points to them", () => {
  // The link in the sentence and the block `ftn1` are the two ends of one footnote, and both have
  // to go.
  const page =
    '<p>Faiz ödenir.<a href="#_ftn1" name="_ftnref1"><sup>[1]</sup></a></p><div id="ftn1"><p>[1] 7061 sayılı Kanun</p></div>';
  expect(wordHtmlMetni(page)).toBe('Faiz ödenir.');
});
