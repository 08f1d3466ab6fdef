/*
 * Feeds whole amending instructions in Turkish through analizEtGazete and compares the cards that
 * come out, in their order. kartlar wraps an instruction and its quoted wording in a small gazette
 * text, and kisa flattens each card into one line, so that a table row can hold input and result
 * side by side. The first table covers instructions that are understood. The tests after it cover
 * those that must end as an "elle" card for a person, and how much of the place and the wording
 * may still be relied on behind such a card.
 */
import { expect, test } from 'vitest';
import { analizEtGazete } from '../analiz.ts';
import type { DegisiklikKarti } from './kart.ts';

const kisa = ({ tur, hedef, konum, islem, ...card }: DegisiklikKarti): string =>
  tur === 'elle'
    ? 'elle'
    : [
        islem,
        hedef?.no ?? hedef?.ad,
        konum?.anahtar,
        konum?.etiket.split(' — ')[1],
        card.eskiIbare && `-${card.eskiIbare}`,
        card.capaIbare && `@${card.capaIbare}`,
        card.ibareYeri,
        card.yeniIbare && `+${card.yeniIbare}`,
        card.yeniMetin && `=${card.yeniMetin.replaceAll('\n', ' / ')}`,
      ]
        .filter(Boolean)
        .join(' | ');

/** The quoted wording that follows an instruction stands behind its bars. */
function kartlar(instruction: string): string[] {
  // "…değiştirilmiştir.|İki.|Üç." becomes one sentence and two separately quoted blocks. " / "
  // with its spaces stands for a line break here and again in the output of kisa, while "32/A" and
  // "2/1/1961" stay whole. A test instruction can therefore hold neither "|" nor a spaced slash as
  // text of its own.
  const [sentence, ...blocks] = instruction.split('|');
  const quoted = blocks.map((block) => `“${block.replaceAll(' / ', '\n')}”`);
  const text = [
    `MADDE 1- ${sentence?.replaceAll(' / ', '\n')}`,
    ...quoted,
    'MADDE 2- Bu Kanun yayımı tarihinde yürürlüğe girer.',
  ];
  // Most rows say "Aynı Kanunun" without an act before it, so the title hint has to supply the act
  // that is meant. The closing MADDE 2 amends nothing and must yield no card, or every list
  // compared here would be one too long.
  return analizEtGazete(text.join('\n\n'), {
    turIpucu: 'kanun',
    baslikIpucu: 'DENEME KANUNUNDA DEĞİŞİKLİK YAPILMASINA DAİR KANUN',
  }).kartlar.map(kisa);
}

/**
 * Expected where the act comes from the title hint: it has no number, so kisa falls back on the
 * name. Rows that say "Aynı Tebliğin" expect it too.
 */
const DK = 'Deneme Kanunu';

// Several rows pin how lists are shared out. Two old phrases and two new ones pair up by position
// (A with C, B with D), while a single new phrase serves all the old ones. Ranges follow the
// Turkish alphabet: between "A" and "D", aradakiHarfler slices positions 1 to 3 and gives B, C and
// Ç, so "(A) ila (D)" means five clauses. Articles become a card each, but clauses or paragraphs
// of one article that change together share a card.
test.each<[string, string[]]>([
  // Phrases
  [
    '193 sayılı Kanunun 40 ıncı maddesinin birinci fıkrasının (5) numaralı bendinde yer alan “A” ibaresi “B” şeklinde değiştirilmiştir.',
    ['ibare_degistirme | 193 | madde:40 | birinci fıkra, (5) bendi | -A | +B'],
  ],
  [
    'Aynı Kanunun 7 nci maddesinde yer alan “A” ve “B” ibareleri sırasıyla “C” ve “D” şeklinde değiştirilmiştir.',
    [`ibare_degistirme | ${DK} | madde:7 | -A | +C`, `ibare_degistirme | ${DK} | madde:7 | -B | +D`],
  ],
  [
    'Aynı Kanunun 7 nci maddesinde yer alan “A” ibaresi “B”, “C” ibaresi “D” şeklinde değiştirilmiştir.',
    [`ibare_degistirme | ${DK} | madde:7 | -A | +B`, `ibare_degistirme | ${DK} | madde:7 | -C | +D`],
  ],
  [
    '193 sayılı Kanunun 27 nci ve 30 uncu maddelerinin birinci fıkralarında yer alan “A” ibareleri “B” şeklinde değiştirilmiştir.',
    [
      'ibare_degistirme | 193 | madde:27 | birinci fıkra | -A | +B',
      'ibare_degistirme | 193 | madde:30 | birinci fıkra | -A | +B',
    ],
  ],
  [
    'Aynı Kanunun 23 üncü maddesinin birinci fıkrasında yer alan “A” ve “B” ibareleri madde metninden çıkarılmış, “C” ibaresi “D” olarak değiştirilmiştir.',
    [
      `ibare_cikarma | ${DK} | madde:23 | birinci fıkra | -A`,
      `ibare_cikarma | ${DK} | madde:23 | birinci fıkra | -B`,
      `ibare_degistirme | ${DK} | madde:23 | birinci fıkra | -C | +D`,
    ],
  ],
  [
    'Aynı Kanunun ek 5 inci maddesinin son fıkrasına “A” ibaresinden önce gelmek üzere “B” ibaresi, üçüncü fıkrasının sonuna “C” ibaresi eklenmiştir.',
    [
      `ibare_ekleme | ${DK} | ek:5 | son fıkra | @A | once | +B`,
      `ibare_ekleme | ${DK} | ek:5 | üçüncü fıkra | sonuna | +C`,
    ],
  ],
  [
    '4760 sayılı Kanunda yer alan “A” ibareleri “B” şeklinde değiştirilmiştir.',
    ['ibare_degistirme | 4760 | -A | +B'],
  ],
  // Whole parts
  [
    'Aynı Kanunun 7 nci maddesinin birinci ve ikinci fıkralarının birinci cümleleri sırasıyla aşağıdaki şekilde değiştirilmiştir.|Bir.|İki.',
    [
      `degistirme | ${DK} | madde:7 | birinci fıkra, birinci cümle | =Bir.`,
      `degistirme | ${DK} | madde:7 | ikinci fıkra, birinci cümle | =İki.`,
    ],
  ],
  [
    '213 sayılı Kanunun 5 inci maddesinin başlığı “Yeni başlık” şeklinde ve (B) fıkrası aşağıdaki şekilde değiştirilmiştir.|B) Yeni.',
    [
      'baslik_degistirme | 213 | madde:5 | başlık | =Yeni başlık',
      'degistirme | 213 | madde:5 | (B) fıkrası | =B) Yeni.',
    ],
  ],
  [
    'Aynı Kanunun 4 üncü maddesinin birinci fıkrasının (a) bendinin ikinci cümlesi ile (b) bendi aşağıdaki şekilde değiştirilmiştir.|İkinci.|b) Yeni,',
    [
      `degistirme | ${DK} | madde:4 | birinci fıkra, (a) bendi, ikinci cümle | =İkinci.`,
      `degistirme | ${DK} | madde:4 | birinci fıkra, (b) bendi | =b) Yeni,`,
    ],
  ],
  [
    'Aynı Kanunun 4 üncü maddesinin ikinci ve dördüncü fıkraları aşağıdaki şekilde değiştirilmiş ve maddeye aşağıdaki fıkra eklenmiştir.|İki.|Dört.|Yeni.',
    [
      `degistirme | ${DK} | madde:4 | ikinci ve dördüncü fıkra | =İki. / Dört.`,
      `ekleme | ${DK} | madde:4 | =Yeni.`,
    ],
  ],
  [
    'Aynı Kanunun 3 üncü ve 5 inci maddeleri aşağıdaki şekilde değiştirilmiştir.|MADDE 3- Üç. / MADDE 5- Beş.',
    [`degistirme | ${DK} | madde:3 | =MADDE 3- Üç.`, `degistirme | ${DK} | madde:5 | =MADDE 5- Beş.`],
  ],
  [
    'Aynı Kanunun 4 üncü maddesinin (a) ila (ç) bentleri ile 11 inci maddesinin on ikinci fıkrası yürürlükten kaldırılmıştır.',
    [
      `yururlukten_kaldirma | ${DK} | madde:4 | (a), (b), (c) ve (ç) bentleri`,
      `yururlukten_kaldirma | ${DK} | madde:11 | on ikinci fıkra`,
    ],
  ],
  [
    'Aynı Kanunun 5 ila 7 nci ve geçici 9 uncu maddeleri yürürlükten kaldırılmıştır.',
    ['madde:5', 'madde:6', 'madde:7', 'gecici:9'].map((key) => `yururlukten_kaldirma | ${DK} | ${key}`),
  ],
  [
    'Aynı Kanunun 32/A ila 32/Ç maddeleri ile 5 inci maddesinin (A) ila (D) bentleri yürürlükten kaldırılmıştır.',
    [
      ...['32/A', '32/B', '32/C', '32/Ç'].map((no) => `yururlukten_kaldirma | ${DK} | madde:${no}`),
      `yururlukten_kaldirma | ${DK} | madde:5 | (A), (B), (C), (Ç) ve (D) bentleri`,
    ],
  ],
  [
    '2/1/1961 tarihli ve 195 sayılı Basın İlan Kurumu Teşkiline Dair Kanun yürürlükten kaldırılmıştır.',
    ['yururlukten_kaldirma | 195'],
  ],
  [
    '2007/13033 sayılı Bakanlar Kurulu Kararının eki Karara ekli (II) sayılı listenin 17 nci sırası yürürlükten kaldırılmıştır.',
    ['yururlukten_kaldirma | 2007/13033 | (17) numaralı sıra'],
  ],
  // Additions
  [
    '5520 sayılı Kanuna 32/C maddesinden sonra gelmek üzere aşağıdaki 32/Ç maddesi eklenmiştir.|MADDE 32/Ç- Yeni.',
    ['ekleme | 5520 | madde:32/Ç | =MADDE 32/Ç- Yeni.'],
  ],
  [
    '5510 sayılı Kanuna aşağıdaki geçici maddeler eklenmiştir.|GEÇİCİ MADDE 100- Bir. / İkinci başlık / GEÇİCİ MADDE 101- İki.',
    [
      'ekleme | 5510 | gecici:100 | =GEÇİCİ MADDE 100- Bir.',
      'ekleme | 5510 | gecici:101 | =İkinci başlık / GEÇİCİ MADDE 101- İki.',
    ],
  ],
  [
    'Aynı Kanunun 5 inci maddesinin birinci fıkrasına (c) bendinden sonra gelmek üzere aşağıdaki (ç) bendi eklenmiş ve diğer bentler buna göre teselsül ettirilmiştir.|ç) Yeni,',
    [`ekleme | ${DK} | madde:5 | birinci fıkra, (c) bendinden sonra | =ç) Yeni,`],
  ],
  [
    'Aynı Kanunun 5 inci maddesinin birinci fıkrasına “A.” cümlesinden sonra gelmek üzere aşağıdaki cümle eklenmiştir.|Yeni.',
    [`ekleme | ${DK} | madde:5 | birinci fıkra | @A. | sonra | =Yeni.`],
  ],
  // A communiqué without articles
  [
    'Aynı Tebliğin (I/C-2.1.) bölümünden sonra gelmek üzere aşağıdaki bölüm eklenmiş, aynı bölümün ikinci paragrafı yürürlükten kaldırılmıştır.|2.2. Yeni',
    ['ekleme | Deneme Kanunu | =2.2. Yeni', 'elle'],
  ],
  [
    'Aynı Tebliğin “5.6. İstisna” başlıklı bölümünün birinci paragrafında yer alan “A” ibaresi “B” olarak değiştirilmiş ve aynı bölümün sonuna aşağıdaki paragraf eklenmiştir.|Yeni.',
    [`ibare_degistirme | ${DK} | birinci paragraf | -A | +B`, `ekleme | ${DK} | sonuna | =Yeni.`],
  ],
  [
    'Aynı Tebliğin 1.8.1 numaralı maddesinde aşağıdaki düzenlemeler yapılmıştır. / a) Birinci fıkrasında yer alan “A” ibaresi “B” olarak değiştirilmiştir. / b) Üçüncü fıkrası yürürlükten kaldırılmıştır.',
    [`ibare_degistirme | ${DK} | birinci fıkra | -A | +B`, `yururlukten_kaldirma | ${DK} | üçüncü fıkra`],
  ],
  // An article that waits for the list below it is no object of its own
  [
    'Aynı Kanunun 5 inci maddesinin; / a) Birinci fıkrası yürürlükten kaldırılmıştır. / b) İkinci fıkrasında yer alan “A” ibaresi “B” olarak değiştirilmiştir.',
    [
      `yururlukten_kaldirma | ${DK} | madde:5 | birinci fıkra`,
      `ibare_degistirme | ${DK} | madde:5 | ikinci fıkra | -A | +B`,
    ],
  ],
  // Several texts in one sentence
  [
    '193 sayılı Kanunun 94 üncü maddesi yürürlükten kaldırılmış, 5520 sayılı Kanunun 15 inci maddesinin ikinci fıkrası aşağıdaki şekilde değiştirilmiş ve maddeye aşağıdaki fıkra eklenmiştir.|İki.|Üç.',
    [
      'yururlukten_kaldirma | 193 | madde:94',
      'degistirme | 5520 | madde:15 | ikinci fıkra | =İki.',
      'ekleme | 5520 | madde:15 | =Üç.',
    ],
  ],
])('%s', (instruction, expected) => {
  // The whole list is compared, so a surplus card, a lost one or a changed order fails the row as
  // much as wrong content does.
  expect(kartlar(instruction)).toEqual(expected);
});

// Some rows fail on the grammar. "“A” ibaresi eklenmiştir" names neither an end nor an anchor, so
// yer.uc is null and ibareEklemeleri gives nothing. "ikinci fıkrası ile üçüncü fıkrasında" counts
// one object before a place, which sets karisik, and that is accepted only for replacements. Other
// rows read well as sentences, but their quoted wording contradicts them, such as MADDE 4 under an
// instruction for article 3.
test.each([
  ['an unknown word', 'Aynı Tebliğin ekinde yer alan Ek-1 ekteki şekilde değiştirilmiştir.'],
  ['a phrase without a place', 'Aynı Kanunun 80 inci maddesinin birinci fıkrasına “A” ibaresi eklenmiştir.'],
  [
    'articles that may be provisional',
    'Aynı Kanunun geçici 3 üncü ve 4 üncü maddeleri yürürlükten kaldırılmıştır.',
  ],
  [
    'an object that may be a place',
    'Aynı Kanunun 5 inci maddesinin ikinci fıkrası ile üçüncü fıkrasında yer alan “A” ibaresi yürürlükten kaldırılmıştır.',
  ],
  [
    'wording of another article',
    'Aynı Kanunun 3 üncü maddesi aşağıdaki şekilde değiştirilmiştir.|MADDE 4- Dört.',
  ],
  [
    'wording of another clause',
    'Aynı Kanunun 3 üncü maddesinin (g) bendi aşağıdaki şekilde değiştirilmiştir.|ğ) Yumuşak,',
  ],
  ['a range that may hold more', 'Aynı Kanunun 5/A ila 7 nci maddeleri yürürlükten kaldırılmıştır.'],
  [
    'wording that goes on with other paragraphs',
    'Aynı Kanunun 3 üncü maddesinin dördüncü fıkrası aşağıdaki şekilde değiştirilmiştir.|(4) Dört. / (5) Beş.',
  ],
  ['missing wording', 'Aynı Kanunun 3 üncü maddesi aşağıdaki şekilde değiştirilmiştir.'],
])('an instruction with %s is left to a person', (_, instruction) => {
  // Exactly one card is expected: no half of the instruction may be carried out beside it, and the
  // quoted wording must not turn up as a second card.
  expect(kartlar(instruction)).toEqual(['elle']);
});

// The article is told only when the change lies in a single one. Two articles (103 and 104) leave
// it undefined, and so does an article that is merely referred to, as in "103 üncü maddeye göre".
test.each([
  [
    '193 sayılı Kanunun 103 üncü maddesinin birinci fıkrasında yer alan tarife yeniden belirlenmiştir.',
    'madde:103',
  ],
  [
    '193 sayılı Kanunun “Tarife” başlıklı 103 üncü maddesindeki tarife aşağıdaki şekilde değiştirilmiştir.|Yeni.',
    'madde:103',
  ],
  ['193 sayılı Kanunun 103 üncü ve 104 üncü maddelerinde yer alan tarife yeniden belirlenmiştir.', undefined],
  ['193 sayılı Kanunda yer alan ve 103 üncü maddeye göre artan tutarlar değiştirilmiştir.', undefined],
])('what is left to a person still tells its article, where it is in one: %s', (instruction, anahtar) => {
  // Only one row has a "|"; in the others block is undefined and no quotation is appended.
  const [sentence, block] = instruction.split('|');
  // Called directly and not through kartlar, whose kisa would hide the place of an "elle" card.
  const { kartlar: cards } = analizEtGazete(`MADDE 1- ${sentence}${block ? `\n\n“${block}”` : ''}`, {
    turIpucu: 'kanun',
    baslikIpucu: 'DENEME KANUNUNDA DEĞİŞİKLİK YAPILMASINA DAİR KANUN',
  });
  // The key is undefined both when the card has no place and when its place has no article key.
  expect(cards.map(({ tur, konum }) => [tur, konum?.anahtar])).toEqual([['elle', anahtar]]);
});

// Three verbs give three cards. "(c) bendi" leans on a place that the unread part may have moved,
// so its whole repeal goes to a person, including the clear "maddenin ikinci fıkrası" beside it.
// "maddeye" needs only the article, which was named before the unknown words, so the addition
// still lands in madde:5.
test('behind an instruction that was not understood, a place that rests on it is not guessed', () => {
  expect(
    kartlar(
      'Aynı Kanunun 5 inci maddesinin zımni hükmü değiştirilmiş, (c) bendi ve maddenin ikinci fıkrası yürürlükten kaldırılmış, maddeye aşağıdaki fıkra eklenmiştir.|Yeni.',
    ),
  ).toEqual(['elle', 'elle', `ekleme | ${DK} | madde:5 | =Yeni.`]);
});

// With an unread instruction in front, counting blocks no longer shows which wording belongs to
// whom. In the last row "a)" and "b)" match the clauses that the second instruction names, so that
// card is made. In the first two rows the addition names no number for its new paragraphs, so even
// "(7) Yedi." can't be claimed for it.
test.each([
  [
    'zımni başlığı ile birinci fıkrası aşağıdaki şekilde değiştirilmiş ve maddeye aşağıdaki fıkra eklenmiştir.|Başlık|Bir.|Yeni.',
    [],
  ],
  [
    'zımni ikinci ve üçüncü fıkraları aşağıdaki şekilde değiştirilmiş ve maddeye aşağıdaki fıkralar eklenmiştir.|(2) İki.|(3) Üç.|(7) Yedi.',
    [],
  ],
  [
    'zımni cümlesi aşağıdaki şekilde değiştirilmiş, ikinci fıkrasının (a) ve (b) bentleri aşağıdaki şekilde değiştirilmiştir.|Cümle.|a) Bir,|b) İki,',
    [`degistirme | ${DK} | madde:6 | ikinci fıkra, (a) ve (b) bentleri | =a) Bir, / b) İki,`],
  ],
])('once it is open whose wording is whose, only numbers tell: %s', (instruction, expected) => {
  // Article 6 is named ahead of the unknown word in each row, which is why the surviving card can
  // still carry madde:6.
  const cards = kartlar(`Aynı Kanunun 6 ncı maddesinin ${instruction}`);
  // The number of "elle" cards is left open here; an empty list means that no change was made out
  // on its own.
  expect(cards.filter((card) => card !== 'elle')).toEqual(expected);
});

// "aynı bölümün" finds its section although the instruction that named it was not understood.
test('a section stays known behind an instruction that was not understood', () => {
  expect(
    kartlar(
      'Aynı Tebliğin (II/F-4.15.) bölümünün zımni paragrafı değiştirilmiş ve aynı bölümün dördüncü paragrafı yürürlükten kaldırılmıştır.',
    ),
  ).toEqual(['elle', `yururlukten_kaldirma | ${DK} | dördüncü paragraf`]);
  // The counterpart: without a section named before it, the same paragraph could be in any of
  // them, so no repeal card is made.
  expect(kartlar('Aynı Tebliğin dördüncü paragrafı yürürlükten kaldırılmıştır.')).toEqual(['elle']);
});

// Two clauses are asked for and three blocks follow. The first two are joined as the wording of
// one card, and "c)" gets an "elle" card of its own, neither dropped nor added to clause (b).
test('quoted wording that no instruction asks for is shown to a person', () => {
  expect(
    kartlar(
      'Aynı Kanunun 4 üncü maddesinin (a) ve (b) bentleri aşağıdaki şekilde değiştirilmiştir.|a) Bir,|b) İki,|c) Üç,',
    ),
  ).toEqual([`degistirme | ${DK} | madde:4 | (a) ve (b) bentleri | =a) Bir, / b) İki,`, 'elle']);
});
