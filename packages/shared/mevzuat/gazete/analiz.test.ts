/*
 * Runs analizEtGazete on made-up and shortened gazette texts and compares the sections, cards and
 * warnings that come back. The tests share no state: they build their text from the constants or
 * inline, and pass as options what an index would tell about it. The first two read a whole issue
 * with its page breaks, parts and numbering. The later ones take a single communiqué, law or
 * decision and draw the line between a text that changes another and one that only reports,
 * explains or uses a provision, where an empty list of cards is the right answer.
 */
import { expect, test } from 'vitest';
import { analizEtGazete } from './analiz.ts';

// From law 7576, on lines and pages as an issue's PDF has them.
const LAW = `YASAMA BÖLÜMÜ
KANUN
MİLLİ PARKLAR KANUNU VE BAZI KANUNLAR İLE 375 SAYILI KANUN
HÜKMÜNDE KARARNAMEDE DEĞİŞİKLİK YAPILMASINA DAİR
KANUN
Kanun No. 7576 Kabul Tarihi: 11/3/2026
MADDE 8- 2873 sayılı Kanunun 16 ncı maddesinin birinci fıkrasında yer alan “hükümlere istinaden;” ibaresinden
sonra gelmek üzere “av ve doğa koruma memurları, saha bekçileri ve” ibaresi ile birinci fıkrasından sonra gelmek üzere
aşağıdaki fıkra eklenmiş, mevcut ikinci fıkrasında yer alan “Orman ve Su İşleri Bakanlığı” ibaresi “Genel Müdürlük”
şeklinde değiştirilmiştir.
“Bu madde kapsamındaki av ve doğa koruma memurlarının çalışma usul ve esasları Genel Müdürlükçe çıkarılacak
Sayfa : 2 RESMÎ GAZETE 19 Mart 2026 – Sayı : 33201
yönetmelikle belirlenir.”
MADDE 9- 9/8/1983 tarihli ve 2873 sayılı Milli Parklar Kanununun mülga 10 uncu maddesi başlığı ile birlikte aşağıdaki
şekilde yeniden düzenlenmiştir.
“Gelirler:
MADDE 10- Genel Müdürlüğün gelirleri şunlardır:
a) Genel bütçeden yapılacak Hazine yardımları.
b) Diğer gelirler.”
MADDE 10- (1) 2872 sayılı Kanunun 9 uncu maddesinin birinci fıkrasının (e) bendi yürürlükten kaldırılmıştır.
(2) 2873 sayılı Kanunun;
a) 16 ncı maddesinin ikinci fıkrasının (a) bendinde yer alan “Çevre ve Şehircilik” ibaresi “Çevre” şeklinde
değiştirilmiştir.
ğ) Geçici 2 nci maddesinin birinci fıkrasında yer alan “Tarım ve Orman Bakanlığında” ibaresi “Bakanlıkta” şeklinde
değiştirilmiştir.
MADDE 11- Bu Kanun yayımı tarihinde yürürlüğe girer.
MADDE 12- Bu Kanun hükümlerini Cumhurbaşkanı yürütür.`;

/** Some PDFs give the first page's head as one line. */
const PAGE_HEAD = '19 Mart 2026 PERŞEMBE Resmî Gazete Sayı : 33201';

/**
 * Follows LAW in the text of one issue. Each document has its own trap: a repeal without an
 * article on taking effect, an amending title over an article without an amending verb, an
 * annulment between two other sentences, a notice that sounds like an amendment, and a table of
 * contents that repeats a heading.
 */
const OTHERS = `YÜRÜTME VE İDARE BÖLÜMÜ
YÖNETMELİKLER
Hazine ve Maliye Bakanlığından:
DENEME YÖNETMELİĞİ
MADDE 1- (1) Bu Yönetmeliğin amacı denemektir.
MADDE 2- (1) 3/4/2013 tarihli ve 28607 sayılı Resmî Gazete’de yayımlanan Eski Deneme Yönetmeliği yürürlükten
kaldırılmıştır.
Kişisel Verileri Koruma Kurumu (Başkanlık)’ndan:
ÖRNEK HAKKINDA YÖNETMELİKTE DEĞİŞİKLİK YAPILMASINA DAİR
YÖNETMELİK
MADDE 1- Aynı Yönetmeliğin 7 nci maddesi aşağıdaki cetvele göre uygulanır.
YARGI BÖLÜMÜ
ANAYASA MAHKEMESİ KARARI
Esas Sayısı: 2025/1. Kuralın Anayasa’ya aykırı olduğuna ve İPTALİNE karar verilmiştir. Karar oybirliğiyle alındı.
İLÂN BÖLÜMÜ
Yargı İlânları
193 sayılı Kanunun 5 inci maddesi değiştirilmiştir.
İÇİNDEKİLER
YÖNETMELİKLER
– Deneme Yönetmeliği 12`;

// The quoted text of MADDE 9 has a line that itself begins with "MADDE 10-". It must stay part of
// the quotation, so that the amending MADDE 10 after it is the only article with that number.
test('an amending law gives a card for each of its changes', () => {
  // The head is spread over three lines here, and no date is passed as an option, so both date and
  // number have to come from the text.
  const { tarih, sayi, kartlar } = analizEtGazete(
    `19 Mart 2026 PERŞEMBE\nResmî Gazete\nSayı : 33201\n${LAW}`,
  );
  expect([tarih, sayi]).toEqual(['2026-03-19', '33201']);
  // The head as a single line, with the mark of a repeated issue: the number keeps that mark, with
  // its word in lower case.
  const repeated = PAGE_HEAD.replace('33201', '33201 (5. Mükerrer)');
  expect(analizEtGazete(`${repeated}\n${LAW}`).sayi).toBe('33201 (5. mükerrer)');
  // One sentence of MADDE 8 holds three changes and gives three cards, each with a place of its
  // own. The last two cards come from the lettered items of MADDE 10 (2), which take law 2873 from
  // the line that opens the list.
  expect(kartlar.map(({ atif, hedef, konum, islem }) => [atif, hedef?.no, islem, konum?.etiket])).toEqual([
    ['MADDE 8', '2873', 'ibare_ekleme', 'Madde 16 — birinci fıkra'],
    ['MADDE 8', '2873', 'ekleme', 'Madde 16 — birinci fıkradan sonra'],
    ['MADDE 8', '2873', 'ibare_degistirme', 'Madde 16 — ikinci fıkra'],
    ['MADDE 9', '2873', 'degistirme', 'Madde 10'],
    ['MADDE 10', '2872', 'yururlukten_kaldirma', 'Madde 9 — birinci fıkra, (e) bendi'],
    ['MADDE 10', '2873', 'ibare_degistirme', 'Madde 16 — ikinci fıkra, (a) bendi'],
    ['MADDE 10', '2873', 'ibare_degistirme', 'Geçici madde 2 — birinci fıkra'],
  ]);
  const [first, second, , fourth] = kartlar;
  // The law's name stands only in a later article.
  expect(first?.hedef?.ad).toBe('Milli Parklar Kanunu');
  // Cards 1, 2 and 3 come from MADDE 8 and card 6 from MADDE 10, yet all four change article 16 of
  // law 2873. Card 7 changes provisional article 2 of the same law and stays out, as does card 4
  // on article 10.
  expect(first?.notlar).toEqual([
    'Bu sayıda aynı maddeyi değiştiren 4 kart var (kart 1, 2, 3, 6); birlikte değerlendirin.',
  ]);
  // MADDE 11 says "on the day of publication", which becomes the date in the issue's head.
  expect(first?.yururluk).toEqual({ tarih: '2026-03-19', not: 'Bu Kanun yayımı tarihinde yürürlüğe girer.' });
  // The quotation runs over a page break. The line "Sayfa : 2 …" must drop out and the two halves
  // must join into one sentence.
  expect(second?.yeniMetin).toMatch(/çıkarılacak yönetmelikle belirlenir\.$/);
  // The heading, the article's opening line and its two lettered items keep their own lines.
  expect(fourth?.yeniMetin?.split('\n')).toHaveLength(4);
});

// The two starting values are what came before, not the next number: sections go on from 3 with 4,
// and cards from 7 with 8.
test('an issue is read document by document, and later parts go on with its numbers', () => {
  const { bolumler, kartlar } = analizEtGazete(`${PAGE_HEAD}\n${LAW}\n${OTHERS}`, {
    bolumBaslangici: 3,
    siraBaslangici: 7,
  });
  // The notice counts no card although its sentence says that article 5 of law 193 was changed,
  // and the table of contents gives no section at all.
  expect(
    bolumler.map(({ sira, tur, baslik, kartSayisi, elleSayisi }) => [
      sira,
      tur,
      baslik,
      kartSayisi,
      elleSayisi,
    ]),
  ).toEqual([
    [4, 'kanun', expect.stringMatching(/^MİLLİ PARKLAR .* DAİR KANUN$/), 7, 0],
    [5, 'yonetmelik', 'DENEME YÖNETMELİĞİ', 1, 0],
    [6, 'yonetmelik', 'ÖRNEK HAKKINDA YÖNETMELİKTE DEĞİŞİKLİK YAPILMASINA DAİR YÖNETMELİK', 1, 1],
    [7, 'yargi', 'Başlıksız bölüm', 1, 1],
    [8, 'ilan', 'Başlıksız bölüm', 0, 0],
  ]);
  expect(kartlar.map(({ sira }) => sira)).toEqual([8, 9, 10, 11, 12, 13, 14, 15, 16, 17]);
  // The law takes the first seven cards, 8 to 14; these three are 15 to 17.
  const [repealed, unread, annulled] = kartlar.slice(7);
  // The day comes first in a Turkish date, so 3/4/2013 is the third of April. This regulation has
  // no article on taking effect, and the one of the law before it must not lend it a date.
  expect(repealed).toMatchObject({
    islem: 'yururlukten_kaldirma',
    hedef: { tur: 'yonetmelik', ad: 'Eski Deneme Yönetmeliği', rgTarihi: '2013-04-03', rgSayisi: '28607' },
    yururluk: { tarih: null, not: expect.stringContaining('yürürlük maddesi bulunamadı') },
  });
  // The article says only "the same regulation", so the name has to come from the document's
  // title. Without a known verb the card is left to a person, with the reason given.
  expect(unread).toMatchObject({
    hedef: { ad: 'Örnek Hakkında Yönetmelik' },
    elleNedeni: 'Madde bilinen değişiklik kalıplarına uymadı.',
  });
  // Only the sentence that annuls is shown, without the case number before it or the remark on the
  // vote after it.
  expect(annulled).toMatchObject({
    atif: 'Yargı kararı',
    kaynakMetin: 'Kuralın Anayasa’ya aykırı olduğuna ve İPTALİNE karar verilmiştir.',
  });
});

// The same sentence on law 193 stands in two communiqués, one that explains and one that amends,
// and gives a card for that law in neither.
test('a communiqué amends no law, and only its own closing article dates what it changes', () => {
  const read = (baslikIpucu: string, text: string) =>
    analizEtGazete(text, { turIpucu: 'teblig', baslikIpucu, gazeteTarihi: '2026-07-04' });
  // Names the law that made the change, 7582, before the one that was changed, 193.
  const told =
    '7582 sayılı Kanunun 5 inci maddesiyle 193 sayılı Gelir Vergisi Kanununun 23 üncü maddesine aşağıdaki bent eklenmiştir.\n\n“19. Yeni.”';
  const closing = 'Bu Tebliğ yayımı tarihinde yürürlüğe girer.';
  const explaining = read('GELİR VERGİSİ GENEL TEBLİĞİ', `MADDE 1- ${told}\n\nMADDE 2- ${closing}`);
  // The section must not count as amending either, since that flag decides which warning the
  // reader gets.
  expect([explaining.kartlar, explaining.bolumler[0]?.degistirenMi]).toEqual([[], false]);
  // MADDE 1 holds another date, 1/3/2027, for an attached tariff only. MADDE 3 names law 193
  // first, but then repeals an article of "the same communiqué".
  const amending = read(
    'ÖRNEK TEBLİĞDE DEĞİŞİKLİK YAPILMASINA DAİR TEBLİĞ',
    `MADDE 1- Ekli tarife 1/3/2027 tarihinde yürürlüğe girer.\n\nMADDE 2- ${told}\n\nMADDE 3- 193 sayılı Kanunun 23 üncü maddesi uyarınca istisna uygulanır. Aynı Tebliğin 4 üncü maddesi yürürlükten kaldırılmıştır.\n\nMADDE 4- ${closing}`,
  );
  // Both cards aim at the communiqué in the title and none at law 193. Their date is the
  // publication day of MADDE 4, not the one in MADDE 1.
  expect(amending.kartlar.map(({ tur, hedef, yururluk }) => [tur, hedef?.ad, yururluk.tarih])).toEqual([
    ['elle', 'Örnek Tebliğ', '2026-07-04'],
    ['degisiklik', 'Örnek Tebliğ', '2026-07-04'],
  ]);
});

// The hint of the index gives way to what the text shows. Read as a communiqué, the sentence would
// be taken for a change that such a text can't make.
test('a law that the index lists among communiqués is read as a law', () => {
  const { kartlar } = analizEtGazete(
    'BAZI KANUNLARDA DEĞİŞİKLİK YAPILMASINA DAİR KANUN\nKanun No. 7600 Kabul Tarihi: 13/1/2026\nMADDE 1- 193 sayılı Kanunun 21 inci maddesi yürürlükten kaldırılmıştır.',
    { turIpucu: 'teblig' },
  );
  expect(kartlar).toMatchObject([{ tur: 'degisiklik', bolumTuru: 'kanun', hedef: { no: '193' } }]);
});

test('a communiqué that sets the amounts of a law for a year gives a card for each, with its article', () => {
  // The title names no number, so the law of a card has to come from the sentence.
  const read = (text: string) =>
    analizEtGazete(text, { turIpucu: 'teblig', baslikIpucu: 'GELİR VERGİSİ GENEL TEBLİĞİ' }).kartlar;
  // States an amount without setting it anew, so it must give no card beside the one for article
  // 103.
  const told = '193 sayılı Kanunun 21 inci maddesinde yer alan istisna tutarı 47.000 TL’dir.';
  // The tariff's line stands after the colon and has to be in the card's text: a person can't read
  // the new values from the opening sentence alone.
  expect(
    read(
      `MADDE 1- (1) ${told}\n\nMADDE 2- (1) 193 sayılı Kanunun 103 üncü maddesinde yer alan tarife, 2026 takvim yılı gelirleri için aşağıdaki şekilde yeniden belirlenmiştir:\n190.000 TL’ye kadar %15`,
    ),
  ).toMatchObject([
    {
      tur: 'elle',
      hedef: { no: '193' },
      konum: { anahtar: 'madde:103' },
      kaynakMetin: expect.stringContaining('190.000 TL'),
    },
  ]);
});

test.each([
  [
    '213 sayılı Vergi Usul Kanununda yer alan ve 1/1/2027 tarihinden itibaren uygulanacak olan had ve miktarlar aşağıdaki şekilde tespit edilmiştir.',
    ['213'],
  ],
  [
    '488 sayılı Damga Vergisi Kanununa ekli (1) sayılı tabloda yer alan maktu vergiler 1/1/2027 tarihinden itibaren yeniden tespit edilmiştir.',
    ['488'],
  ],
  ['193 sayılı Kanunun 94 üncü maddesinde tevkifat oranı %15 olarak belirlenmiştir.', []],
])('a communiqué that says "%s"', (sentence, laws) => {
  // The title hint names no law, so a number among the cards can only come from the sentence. The
  // third row has a law, an article and a rate, and still gives nothing.
  const { kartlar } = analizEtGazete(`MADDE 1- (1) ${sentence}`, {
    turIpucu: 'teblig',
    baslikIpucu: 'GENEL TEBLİĞ',
  });
  expect(kartlar.map(({ hedef }) => hedef?.no)).toEqual(laws);
});

test('a text without changes says so', () => {
  // Blank lines alone end the analysis early, with a single warning and no sections.
  expect(analizEtGazete(' \n\n ').uyarilar).toEqual(['Çözümlenecek metin boş.']);
  // The first two lines together form the title, joined by a space; no title hint is passed.
  const { bolumler, uyarilar } = analizEtGazete(
    'VERGİ USUL KANUNU GENEL TEBLİĞİ\n(SIRA NO: 585)\nBu hüküm uyarınca oran % 25,49 olarak tespit edilmiştir.',
    {
      turIpucu: 'teblig',
    },
  );
  expect(bolumler).toMatchObject([
    { baslik: 'VERGİ USUL KANUNU GENEL TEBLİĞİ (SIRA NO: 585)', degistirenMi: false },
  ]);
  // The warning says outright that finding nothing is no error, as the section doesn't count as
  // amending.
  expect(uyarilar).toEqual([expect.stringContaining('Bu bir hata değildir')]);
});

test('a repeal by a list shows the list, and an unread amending text isn’t said to change nothing', () => {
  const read = (baslikIpucu: string, text: string) =>
    analizEtGazete(text, { turIpucu: 'teblig', baslikIpucu, gazeteTarihi: '2026-07-04' });
  // The two items hold no verb of their own and only make sense under the opening sentence, so
  // they go into its card. The pattern needs the s flag because they stand on separate lines.
  const repeal = read(
    'ÖRNEK TEBLİĞ',
    'MADDE 1- (1) Aşağıdaki tebliğler yürürlükten kaldırılmıştır:\na) Eski Tebliğ (Seri No: 1).\nb) Başka Tebliğ (Seri No: 2).',
  );
  expect(repeal.kartlar).toMatchObject([{ tur: 'elle', kaynakMetin: expect.stringMatching(/Eski.*Başka/s) }]);
  // The title says that the text amends, but its sentence fits no known change. The warning must
  // then send the reader to the gazette and not say that there was nothing to find.
  expect(
    read('ÖRNEK TEBLİĞDE DEĞİŞİKLİK YAPILMASINA DAİR TEBLİĞ', '1. Dördüncü bölüm kalkmıştır.').uyarilar,
  ).toEqual([expect.stringContaining('hiçbir hüküm kart olarak çözülemedi')]);
  // Here a presidential decision made the change and the communiqué passes it on, quoted phrases
  // included.
  const told =
    '10/7/2026 tarihli ve 11500 sayılı Cumhurbaşkanı Kararı ile 193 sayılı Kanunun 94 üncü maddesinde yer alan “%20” ibaresi “%17,5” şeklinde değiştirilmiştir.';
  expect(read('GELİR VERGİSİ GENEL TEBLİĞİ', `MADDE 1- ${told}`).kartlar).toEqual([]);
});

/**
 * Case endings are put right behind the name below, "da" and "ın", and the reader has to take them
 * off again.
 */
const KDV = 'Mal ve Hizmetlere Uygulanacak Katma Değer Vergisi Oranlarının Tespitine İlişkin Karar';
/**
 * The Turkish locale matters: it makes "İ" of "i", as printed titles have it, where the default
 * would give "I".
 */
const AMENDS_DECISION = `${KDV}da Değişiklik Yapılmasına Dair Karar`.toLocaleUpperCase('tr');

// Each row holds what the decision does, its text, and the expected cards as kind, number and
// name, with "-" for a missing one. In the second row the number 2007/13033 stands nowhere in the
// text, so it must be found by the decision's name.
test.each<[string, string, string[]]>([
  [
    'names its text long before the verb',
    `MADDE 1- 24/12/2007 tarihli ve 2007/13033 sayılı Bakanlar Kurulu Kararı ile yürürlüğe konulan ${KDV}ın 1 inci maddesinin birinci fıkrasının (a) bendinde yer alan “%20” ibaresi “%22” şeklinde değiştirilmiştir.`,
    [`degisiklik 2007/13033 ${KDV}`],
  ],
  [
    'is titled below its signature',
    `${AMENDS_DECISION}\nMADDE 1- Kararın 1 inci maddesinde yer alan “%20” ibaresi “%22” şeklinde değiştirilmiştir.`,
    [`degisiklik 2007/13033 ${KDV}`],
  ],
  [
    'sets an amount anew',
    'MADDE 1- 193 sayılı Gelir Vergisi Kanununun 23 üncü maddesinde yer alan tutar 400 TL olarak yeniden belirlenmiştir.',
    ['elle 193 Gelir Vergisi Kanunu'],
  ],
  [
    'only prolongs a span or lowers a rate',
    'MADDE 1- 4447 sayılı İşsizlik Sigortası Kanununun geçici 10 uncu maddesinde belirtilen süre 31/12/2028 tarihine kadar uzatılmış, 193 sayılı Gelir Vergisi Kanununun 94 üncü maddesinde yer alan oran %10’a indirilmiştir.',
    ['elle 4447 İşsizlik Sigortası Kanunu', 'elle 193 Gelir Vergisi Kanunu'],
  ],
  [
    'has no articles',
    '2006/10731 sayılı Bakanlar Kurulu Kararının 1 inci maddesinde yer alan “%5” ibaresinin “%7” şeklinde değiştirilmesine karar verilmiştir.',
    ['elle 2006/10731 -'],
  ],
  [
    'sets a rate in one sentence',
    '193 sayılı Kanunun 94 üncü maddesinin birinci fıkrasında yer alan tevkifat oranının %7,5’e indirilmesine karar verilmiştir.',
    ['elle 193 -'],
  ],
  [
    'prolongs a service',
    'Kurul üyesinin görev süresinin uzatılmasına, 5018 sayılı Kanunun 2 nci maddesi gereğince karar verilmiştir.',
    [],
  ],
  [
    'only uses its power',
    '193 sayılı Kanunun 94 üncü maddesi gereğince oran %15 olarak tespit edilmiştir.',
    [],
  ],
])('a decision that %s', (_, text, expected) => {
  // Two other decisions come first, an appointment and one that puts an attached text into force.
  // Neither may give a card, nor lend its own number to the target of the next.
  const { kartlar, uyarilar } = analizEtGazete(
    `CUMHURBAŞKANI KARARLARI\nKarar Sayısı: 11499\nAli VELİ atanmıştır.\n9 Temmuz 2026\nCUMHURBAŞKANI\nKarar Sayısı: 11500\nEkli Kararın yürürlüğe konulmasına karar verilmiştir.\n9 Temmuz 2026\nCUMHURBAŞKANI\n${text}\nMADDE 2- Bu Karar yayımı tarihinde yürürlüğe girer.`,
  );
  expect(kartlar.map(({ tur, hedef }) => `${tur} ${hedef?.no ?? '-'} ${hedef?.ad ?? '-'}`)).toEqual(expected);
  // The soothing warning may appear just where no card is expected, which also proves that no
  // section was marked as amending.
  expect(uyarilar.some((text) => text.includes('Bu bir hata değildir'))).toBe(!expected.length);
});

// The subject has to be the document itself. "Bu Tarife" dates a tariff, but in a communiqué it
// means something attached, so the card's date stays null.
test.each([
  ['YENİ YÖNETMELİK', 'Sayıştay ile birlikte hazırlanan bu Yönetmelik', '2026-07-04'],
  ['ÖRNEK ÜCRET TARİFESİ', 'Bu Tarife', '2026-07-04'],
  ['ÖRNEK TEBLİĞ', 'Bu Tarife', null],
])('%s: "%s" takes effect', (baslikIpucu, subject, date) => {
  // MADDE 1 has a form of the verb for removing beside the number of a law, but speaks of persons
  // or things on a list. The date 1/2/2010 belongs to the repealed text and must not become the
  // day of effect.
  const { kartlar } = analizEtGazete(
    `MADDE 1- Listeden 213 sayılı Kanuna göre çıkarılmış olanlar bildirilir.\nMADDE 2- 1/2/2010 tarihli ve 27000 sayılı Resmî Gazete’de yayımlanan Eski Tebliğ yürürlükten kaldırılmıştır.\nMADDE 3- ${subject} yayımı tarihinde yürürlüğe girer.`,
    { turIpucu: 'teblig', baslikIpucu, gazeteTarihi: '2026-07-04' },
  );
  expect(kartlar.map(({ hedef, yururluk }) => [hedef?.ad, yururluk.tarih])).toEqual([['Eski Tebliğ', date]]);
});
