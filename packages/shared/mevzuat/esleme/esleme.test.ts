/*
 * Follows a legal basis from its wording to its effect: the articles it cites, the mappings these
 * suggest, whether a changed article meets a mapping, and the sentence that tells a user about the
 * impact. The citation cases matter most, since suggestions are built from the same parser.
 */
import { expect, test } from 'vitest';
import { dayanaktanAtiflar } from './dayanak.ts';
import { eslemeKartaUyar, eslemeOnerileri } from './esleme.ts';
import { etkiOzetiMetni } from './metinler.ts';

/**
 * Joins a citation into one string and leaves out null parts, so a law cited as a whole reads
 * "kanun 193".
 */
const cited = (basis: string) =>
  dayanaktanAtiflar(basis).map(({ belgeTur, belgeNo, maddeAnahtari, fikra }) =>
    [belgeTur, belgeNo, maddeAnahtari, fikra].filter((part) => part !== null).join(' '),
  );

// An article goes to the nearest mention before it. In the 5520 case "md. 18" falls to 7555, which
// stands in parentheses as the amending act, and disappears with it. "2012/3305" yields nothing
// because a slash before the number rules out a law.
test.each<[string, string[]]>([
  ['213 sayılı Vergi Usul Kanunu md. 112/3: gecikme faizi', ['kanun 213 madde:112 3']],
  ['5520 sayılı KVK md. 32/A (7555 sayılı Kanun md. 18 ile değişik; …)', ['kanun 5520 madde:32/A']],
  [
    '197 sayılı Kanun md. 5, 6 ve geçici md. 8',
    ['kanun 197 madde:5', 'kanun 197 madde:6', 'kanun 197 gecici:8'],
  ],
  ['5510 sayılı Kanun geçici 17 nci madde ve md. 81/c', ['kanun 5510 gecici:17', 'kanun 5510 madde:81']],
  ['193 sayılı Kanun 40. madde 2. fıkra', ['kanun 193 madde:40']],
  [
    'VUK mükerrer md. 298/B; 585 Sıra No.lu VUK Genel Tebliği (RG 27.11.2025, 33090)',
    ['kanun 213 mukerrer:298'],
  ],
  ['GVK md. 86, mük. md. 120', ['kanun 193 madde:86', 'kanun 193 mukerrer:120']],
  ['9903 sayılı Cumhurbaşkanı Kararı md. 20/1', ['cb_karari 9903 madde:20 1']],
  ['2012/3305 sayılı Karar md. 15', []],
  // The article is the regulation's, not the law's.
  ['193 sayılı Kanun ve 28513 sayılı Yönetmelik md. 5', ['kanun 193']],
])('the basis "%s" cites %j', (basis, expected) => {
  expect(cited(basis)).toEqual(expected);
});

test('a basis suggests the mappings that are missing, in order of law and article', () => {
  // GV_1 occurs twice on purpose: only the first entry of a code counts, so article 1 is never
  // suggested.
  const parameters = [
    { code: 'KV_ORANI', name: 'Kurumlar vergisi', basis: 'KVK md. 32/1' },
    { code: 'AKV_ORANI', name: 'Asgari', basis: 'KVK md. 32/C' },
    { code: 'GV_1', name: 'Tarife', basis: 'GVK md. 103' },
    { code: 'GV_1', name: 'Tarife', basis: 'GVK md. 1' },
  ];
  const own = { belgeTur: 'kanun', belgeNo: '5520', hedefTur: 'parametre' };
  const suggested = (mappings: Parameters<typeof eslemeOnerileri>[1]) =>
    eslemeOnerileri(parameters, mappings).map(({ hedefKod, maddeAnahtari }) => [hedefKod, maddeAnahtari]);
  // "AKV_*" covers AKV_ORANI at 32/C, which leaves two. Laws sort by number, so 193 precedes 5520.
  expect(suggested([{ ...own, maddeAnahtari: 'madde:32/C', hedefKod: 'AKV_*' }])).toEqual([
    ['GV_1', 'madde:103'],
    ['KV_ORANI', 'madde:32'],
  ]);
  // A mapping of the whole law doesn't stand in for its articles, so all three suggestions remain.
  expect(suggested([{ ...own, maddeAnahtari: '', hedefKod: '*' }])).toHaveLength(3);
});

test.each([
  ['madde:40', 'madde:40', 'madde'],
  ['madde:40', 'madde:41', null],
  ['madde:40', null, 'belge'],
  ['', 'madde:41', 'madde'],
])('a mapping of "%s" and a change of "%s" meet as %s', (mapped, changed, level) => {
  const mapping = { belgeTur: 'kanun', belgeNo: '193', maddeAnahtari: mapped };
  expect(eslemeKartaUyar(mapping, { hedefTur: 'kanun', hedefNo: '193', maddeAnahtari: changed })).toBe(level);
  // The same number under another kind is another document, and even a mapping of the whole text
  // doesn't match it.
  expect(eslemeKartaUyar(mapping, { hedefTur: 'khk', hedefNo: '193', maddeAnahtari: changed })).toBeNull();
});

test('an impact is told in one sentence, and a second when its article is unknown', () => {
  const impact = {
    belgeTur: 'kanun',
    belgeNo: '193',
    maddeEtiketi: 'Madde 40',
    islemAdi: 'İbare değiştirme',
    hedefAd: 'Gider sınırı',
    hedefTurAdi: 'Parametre',
  };
  const sentence =
    '193 sayılı Kanun madde 40 değişti (ibare değiştirme); bu değişiklik parametre “Gider sınırı” öğesini etkileyebilir. Değer kendiliğinden değişmedi; resmî metni okuyup doğrulayın.';
  expect(etkiOzetiMetni({ ...impact, eslesmeDuzeyi: 'madde' })).toBe(sentence);
  // With only the document known, the article's label is left out although the impact carries one.
  expect(etkiOzetiMetni({ ...impact, eslesmeDuzeyi: 'belge' })).toMatch(
    /^193 sayılı Kanun değişti .* doğrulayın\. Değişikliğin maddesi .* bakın\.$/,
  );
});
