/*
 * Runs amending instructions in the wording of the Gazette through the analysis and applies the
 * resulting card to a stored article, so parsing, finding the place and changing the text are
 * tested together. The cases fall into three outcomes: a new text, a stored text that has the
 * change already, and a refusal with its reason. Many of the later cases repeal something, because
 * what is missing afterwards shows exactly where the program takes a place to begin and end.
 */
import { expect, test } from 'vitest';
import { analizEtGazete } from '../gazete/analiz.ts';
import { type DepoMaddesi, kartMetinleriniKur } from './metinler.ts';

/**
 * Each line serves a case: clause (b) carries a note, (c) is repealed already, paragraph 2 has
 * “Bakanlık” beside “Bakanlıkça”, and paragraph 3 has “Bakanlık” twice.
 */
const NUMBERED: DepoMaddesi = {
  anahtar: 'madde:5',
  baslik: 'İstisnalar',
  metin: [
    '(1) Kurumlar vergisinden istisna kazançlar:',
    'a) Kurumların elde ettikleri kâr payları. Bakanlık oranı belirler.',
    'b) (Değişik: 1/2/2020-7000/5 md.) Emisyon primi kazancı.',
    'c) (Mülga: 1/2/2021-7100/6 md.)',
    '(2) Bakanlık usulleri belirler. Bakanlıkça istenen belgeler verilir.',
    '(3) Oran %10 olarak uygulanır. Bakanlık oranı ve Bakanlık süresi ilan edilir.',
  ].join('\n'),
};
/** Its paragraphs have no numbers, and the line behind the list may belong to the last clause. */
const OLD: DepoMaddesi = {
  anahtar: 'madde:40',
  baslik: null,
  metin: [
    'Aşağıdaki giderler indirilir:',
    '1. Genel giderler;',
    '2. Yolculuk giderleri.',
    'Bu giderlerin belgelenmesi şarttır.',
    'Cumhurbaşkanı oranı artırabilir.',
  ].join('\n'),
};

/** The texts of the first card that the instruction gives for the article. */
function textsOf(instruction: string, madde = NUMBERED, lawNo: string | null = null) {
  // The instruction is set into a complete amending law, since the analysis reads a law and not a
  // loose sentence. It must therefore begin with the article, as in “5 inci maddesinin …”.
  const law = `ÖRNEK KANUNUNDA DEĞİŞİKLİK YAPILMASINA DAİR KANUN\nMADDE 1- 5520 sayılı Kurumlar Vergisi Kanununun ${instruction}`;
  const [card] = analizEtGazete(law, { turIpucu: 'kanun' }).kartlar;
  // Fails with the reason of the analysis, so that an instruction that wasn't understood isn't
  // mistaken for a fault in changing the text.
  if (card?.tur !== 'degisiklik') throw new Error(`Kart yok: ${card?.elleNedeni}`);
  return kartMetinleriniKur(card, true, madde, lawNo);
}

const NEW = 'aşağıdaki şekilde değiştirilmiştir.';
/**
 * Instruction, passage before, passage after. The expected article is NUMBERED with the first
 * occurrence of the passage replaced, so the passage must be long enough to hit the right spot:
 * “Bakanlık” alone would hit clause (a).
 */
const changes: [string, string, string][] = [
  // "Bakanlıkça" has an amendment of its own, and the other paragraphs keep their wording.
  [
    'ikinci fıkrasında yer alan “Bakanlık” ibaresi “Kurum” şeklinde değiştirilmiştir.',
    '(2) Bakanlık usulleri',
    '(2) Kurum usulleri',
  ],
  [
    'üçüncü fıkrasında yer alan “Bakanlık” ibareleri “Kurum” şeklinde değiştirilmiştir.',
    'Bakanlık oranı ve Bakanlık süresi',
    'Kurum oranı ve Kurum süresi',
  ],
  [
    'ikinci fıkrasında yer alan “belgeler” ibaresinden sonra gelmek üzere “, bilgiler” ibaresi eklenmiştir.',
    'belgeler verilir',
    'belgeler, bilgiler verilir',
  ],
  [
    'ikinci fıkrasında yer alan “istenen” ibaresi madde metninden çıkarılmıştır.',
    'Bakanlıkça istenen belgeler',
    'Bakanlıkça belgeler',
  ],
  [
    `birinci fıkrasının (b) bendi ${NEW}\n“b) Yeni istisna.”`,
    'b) (Değişik: 1/2/2020-7000/5 md.) Emisyon primi kazancı.',
    'b) Yeni istisna.',
  ],
  [
    'birinci fıkrasının (a) bendi yürürlükten kaldırılmıştır.',
    'a) Kurumların elde ettikleri kâr payları. Bakanlık oranı belirler.\n',
    '',
  ],
  [
    `üçüncü fıkrasının birinci cümlesi ${NEW}\n“Oran %15 olur.”`,
    'Oran %10 olarak uygulanır.',
    'Oran %15 olur.',
  ],
  ['ikinci fıkrasının birinci cümlesi yürürlükten kaldırılmıştır.', 'Bakanlık usulleri belirler. ', ''],
  [
    'ikinci fıkrasına aşağıdaki cümle eklenmiştir.\n“Süre bir aydır.”',
    'verilir.',
    'verilir. Süre bir aydır.',
  ],
  [
    'ikinci fıkrasından sonra gelmek üzere aşağıdaki fıkra eklenmiştir.\n“(3) Ara hüküm.”',
    'verilir.',
    'verilir.\n(3) Ara hüküm.',
  ],
];

test.each(changes)('5 inci maddesinin %s', (instruction, before, after) => {
  const { durum, onceki, yeniHali, fark, notlar } = textsOf(`5 inci maddesinin ${instruction}`);
  expect([durum, onceki, yeniHali]).toEqual([
    'depoda',
    NUMBERED.metin,
    NUMBERED.metin.replace(before, after),
  ]);
  // Only the new paragraph “(3)” meets a number that is taken, which gives the one note about
  // numbering.
  expect(notlar).toHaveLength(after.includes('(3)') ? 1 : 0);
  // Joins the diff without one kind of part: without the added words it must spell the old text,
  // without the removed ones the new text. Blanks are left out of the comparison on both sides.
  const spelled = (dropped: string) =>
    fark
      .flatMap(({ kind, text }) => (kind === dropped ? [] : text))
      .join('')
      .replace(/\s/g, '');
  expect([spelled('eklendi'), spelled('cikarildi')]).toEqual(
    [onceki, yeniHali].map((text) => text?.replace(/\s/g, '')),
  );
});

// When a whole article brings a title, both texts start with theirs; the colon of “Muafiyet:” is
// dropped. When the title changes alone, the texts are just the two titles.
test('a whole article brings its title, and a title changes alone', () => {
  const whole = textsOf(`5 inci maddesi başlığıyla birlikte ${NEW}\n“Muafiyet:\nMADDE 5- (1) Yeni hüküm.”`);
  expect(whole.yeniHali).toBe('Muafiyet\n(1) Yeni hüküm.');
  expect(whole.onceki).toBe(`İstisnalar\n${NUMBERED.metin}`);
  const title = textsOf('5 inci maddesinin başlığı “Muafiyet” şeklinde değiştirilmiştir.');
  expect([title.onceki, title.yeniHali]).toEqual(['İstisnalar', 'Muafiyet']);
});

// One case each for a repealed clause that keeps its letter and note, a phrase already exchanged,
// a clause that differs from the new wording only by its note, and a paragraph that is already
// there.
test.each([
  ['5 inci maddesinin birinci fıkrasının (c) bendi yürürlükten kaldırılmıştır.', NUMBERED],
  ['5 inci maddesinin üçüncü fıkrasında yer alan “%8” ibaresi “%10” şeklinde değiştirilmiştir.', NUMBERED],
  [`5 inci maddesinin birinci fıkrasının (b) bendi ${NEW}\n“b) Emisyon primi kazancı.”`, NUMBERED],
  ['40 ıncı maddesine aşağıdaki fıkra eklenmiştir.\n“Cumhurbaşkanı oranı artırabilir.”', OLD],
])('the stored text has the change already: %s', (instruction, madde) => {
  const { onceki, yeniHali, fark, notlar } = textsOf(instruction, madde);
  // There is no earlier text to show then, so onceki is null and the diff empty, while yeniHali is
  // the stored text.
  expect([onceki, yeniHali, fark]).toEqual([null, madde.metin, []]);
  expect(notlar[0]).toMatch(/^Değişiklik belgenin depodaki metnine işlenmiş\./);
});

// The phrase stands twice under a singular “ibaresi”, stands only in another paragraph, or the
// paragraph doesn't exist or can't be counted for sure. The stored text is still shown as onceki,
// but yeniHali stays null.
test.each([
  [
    '5 inci maddesinin üçüncü fıkrasında yer alan “Bakanlık” ibaresi “Kurum” şeklinde değiştirilmiştir.',
    NUMBERED,
    '“Bakanlık” ibaresi belirtilen yerde 2 kez geçiyor.',
  ],
  [
    '5 inci maddesinin üçüncü fıkrasında yer alan “belgeler” ibaresi “evrak” şeklinde değiştirilmiştir.',
    NUMBERED,
    '“belgeler” ibaresi belirtilen yerde bulunamadı.',
  ],
  ['5 inci maddesinin dördüncü fıkrası yürürlükten kaldırılmıştır.', NUMBERED, 'Değişen yer'],
  [`40 ıncı maddesinin ikinci fıkrası ${NEW}\n“Yeni hüküm.”`, OLD, 'Değişen yer'],
])('nothing is guessed: %s', (instruction, madde, reason) => {
  const { durum, onceki, yeniHali, fark, notlar } = textsOf(instruction, madde);
  expect([durum, onceki, yeniHali, fark]).toEqual(['depoda', madde.metin, null, []]);
  expect(notlar.join()).toContain(reason);
});

// The line behind the list may or may not open a paragraph, so the third one has no sure
// beginning. “oranı” stands once in the article, which settles the phrase all the same.
test('in an article without numbers, a phrase that stands once is found wherever its paragraph begins', () => {
  const { yeniHali } = textsOf(
    '40 ıncı maddesinin üçüncü fıkrasında yer alan “oranı” ibaresi “haddi” şeklinde değiştirilmiştir.',
    OLD,
  );
  expect(yeniHali).toMatch(/Cumhurbaşkanı haddi artırabilir\.$/);
});

// If such a line counted as a paragraph, every ordinal after it would be off by one. A note on the
// article stays when a paragraph goes; one on the paragraph below goes with it; one on a sentence
// belongs to the paragraph around it.
test.each([
  [
    'the whole article',
    '(Ek:28/7/2024-7524/36 md.)\n(1) Bir.\n(2) İki.\n(3) Üç.',
    'birinci',
    '(Ek:28/7/2024-7524/36 md.)\n(2) İki.\n(3) Üç.',
  ],
  [
    'an article without numbers',
    '(Değişik: 23/6/1982-2686/3 md.)\nBir.\nİki.',
    'ikinci',
    '(Değişik: 23/6/1982-2686/3 md.)\nBir.',
  ],
  ['the paragraph below it', 'Bir.\n(Ek fıkra: 1/2/2020-7000/5 md.)\nİki.\nÜç.', 'ikinci', 'Bir.\nÜç.'],
  [
    'a sentence below it',
    'Bir.\n(Ek cümle: 1/2/2020-7000/5 md.)\nYine bir.\nİki.',
    'ikinci',
    'Bir.\n(Ek cümle: 1/2/2020-7000/5 md.)\nYine bir.',
  ],
  [
    'an article, broken over two lines',
    '(Değişik:\n27/12/2023-7491/7 md. )\nBir.\nİki.',
    'ikinci',
    '(Değişik:\n27/12/2023-7491/7 md. )\nBir.',
  ],
  [
    'a sentence, at the end of the line before it',
    'Bir. (Ek cümle:8/4/2022-7394/3 md.)\nYine bir. [1]\n[2]\nİki.\nÜç.',
    'ikinci',
    'Bir. (Ek cümle:8/4/2022-7394/3 md.)\nYine bir. [1]\n[2]\nÜç.',
  ],
])('a line that holds only the note of %s is no paragraph', (_, metin, fikra, yeniHali) => {
  const repealed = textsOf(`5 inci maddesinin ${fikra} fıkrası yürürlükten kaldırılmıştır.`, {
    ...NUMBERED,
    metin,
  });
  expect(repealed.yeniHali).toBe(yeniHali);
});

// “(…)” shows that words were left out, so the next line continues the sentence and “İki.” is the
// second paragraph. Without it, “Türk Lirasına” might open a paragraph of its own, and the count
// is uncertain.
test.each([
  ['Destek 100.000 (…) [19]\nTürk Lirasına kadar verilir.\nİki.\nÜç.', '\nİki.'],
  ['Destek 100.000\nTürk Lirasına kadar verilir.\nİki.', null],
])('a sentence goes on behind words that were left out; else nothing is guessed: %s', (metin, removed) => {
  const repeal = '5 inci maddesinin ikinci fıkrası yürürlükten kaldırılmıştır.';
  const { yeniHali } = textsOf(repeal, { ...NUMBERED, metin });
  // A null in the table stands for a refusal and is expected as it is; otherwise the named passage
  // must be gone and the rest unchanged.
  expect(yeniHali).toBe(removed && metin.replace(removed, ''));
});

// The null cases have a line behind the last clause that may close the list or belong to the
// clause. A note such as “(Ek fıkra: …)” on that line settles it. Other cases have marks on a line
// of their own, paragraphs numbered “1)” or “1.”, and full stops inside parentheses, which end no
// sentence.
test.each([
  ['(5) numaralı bendi', 'Gelirler:\n5.\nBeş;\n6.\nAltı;', '5.\nBeş;\n'],
  ['(b) bendi', 'Gelirler:\na) A,\nb) B,\n(Ek fıkra: 1/2/2020-7000/5 md.) Oran belirlenir.', 'b) B,\n'],
  ['(b) bendi', 'Gelirler:\na) A,\nb) B.\nOran belirlenir.', null],
  ['(2) numaralı bendi', 'İşçinin;\n1. İstifası;\n2. Ölümü;\nHallerinde tazminat ödenir.', null],
  ['(2) numaralı fıkrası', '1) Bir:\na) A.\n2) İki:\na) B.\n3) Üç.', '2) İki:\na) B.\n'],
  ['(2) numaralı fıkrasının (a) bendi', '1. Bir:\na) A,\n2. İki:\na) B,\nb) C.', 'a) B,\n'],
  [
    'birinci cümlesi',
    'Gelir (zarar düşülür. Fark yazılır.) budur. Oran belirlenir.',
    'Gelir (zarar düşülür. Fark yazılır.) budur. ',
  ],
  ['birinci fıkrası', 'Oran %15’tir.\n(4)\nCumhurbaşkanı belirler.', 'Oran %15’tir.\n(4)\n'],
])('what is repealed ends where it does: its %s in %j', (place, metin, removed) => {
  const { yeniHali } = textsOf(`5 inci maddesinin ${place} yürürlükten kaldırılmıştır.`, {
    ...NUMBERED,
    metin,
  });
  expect(yeniHali).toBe(removed && metin.replace(removed, ''));
});

// The match covers “% 10” with its blank, so the blank goes when “%12” takes its place.
test('a rate is found however its sign is spaced', () => {
  const { yeniHali } = textsOf(
    '5 inci maddesinin birinci fıkrasında yer alan “%10” ibaresi “%12” şeklinde değiştirilmiştir.',
    { ...NUMBERED, metin: 'Oran, % 10’dur.' },
  );
  expect(yeniHali).toBe('Oran, %12’dur.');
});

// Here the year 2023 stands in the note as well as in the wording. The plural “ibareleri” allows
// both hits in the wording; the note must keep its date.
test('a phrase is changed in the wording, never in the notes of earlier changes', () => {
  const change = (metin: string) =>
    textsOf(
      '5 inci maddesinin birinci fıkrasında yer alan “2023” ibareleri “2024” şeklinde değiştirilmiştir.',
      { ...NUMBERED, metin },
    );
  const note = '(1) (Ek:28/12/2023-7491/30 md.)';
  expect(change(`${note} 2023 hesap dönemi ve 2023 takvim yılı için uygulanır.`).yeniHali).toBe(
    `${note} 2024 hesap dönemi ve 2024 takvim yılı için uygulanır.`,
  );
  // With 2024 in the wording, the 2023 left in the note must not count as the old phrase, or the
  // change would not be seen as done.
  expect(change(`${note} 2024 hesap dönemi için uygulanır.`)).toMatchObject({
    onceki: null,
    notlar: [expect.stringMatching(/^Değişiklik belgenin depodaki metnine işlenmiş/)],
  });
});

// “yüzde 80” and “yüzde sekseni” differ as text, so a comparison can't show that the change is in.
// The number 7600 in the note equals that of the amending law; with 7601 the same article counts
// as unchanged.
test('the note of the amending provision tells that the text has its change, however it was printed', () => {
  const metin = '(Değişik: 13/1/2026-7600/1 md.) Faiz, reeskont oranının yüzde 80’idir.';
  const instruction = `5 inci maddesi ${NEW}\n“MADDE 5- Faiz reeskont oranının yüzde sekseni üzerinden yapılır.”`;
  const [own, other] = ['7600', '7601'].map((lawNo) => textsOf(instruction, { ...NUMBERED, metin }, lawNo));
  expect([own?.onceki, other?.onceki]).toEqual([null, metin]);
});

// A mark like “[24]”, or a bare “3” at the end, is no sentence: it goes when the sentence before
// it goes and stays when that one stays.
test.each([
  ['Bir. İki. [24] [25]', 'son', 'Bir.'],
  ['Bir.[24] İki. 3', 'son', 'Bir.[24]'],
  ['Bir.[24] İki.', 'birinci', 'İki.'],
])('footnotes belong to the sentence before them: "%s" without its %s sentence', (metin, ordinal, rest) => {
  const madde = { anahtar: 'madde:5', baslik: null, metin };
  expect(textsOf(`5 inci maddesinin ${ordinal} cümlesi yürürlükten kaldırılmıştır.`, madde).yeniHali).toBe(
    rest,
  );
});
