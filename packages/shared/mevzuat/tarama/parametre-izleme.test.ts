/*
 * Tests the matching of headings with rules in two ways. A few made-up values show which rule
 * fires, for what reason and with which codes; the built-in values then show that the real table
 * picks the right subjects and leaves no legal value without a rule. Both use the default rules,
 * so a change to that table can break the expectations here.
 */
import { expect, test } from 'vitest';
import { DEFAULT_LEGAL_PARAMETERS } from '../../parametre/seeds/index.ts';
import { PARAMETRE_IZLEME_KURALLARI, TORBA_KANUN_KURALI } from './izleme-kurallari.ts';
import { etkilenenKodlar, type IzlenenParametre, parametreDayanakEslesmeleri } from './parametre-izleme.ts';

/**
 * "BASKA_KOD" can be reached only by the basis it cites, in spite of the bracket before it; "AYRI"
 * has neither a known prefix nor a basis and must never turn up.
 */
const PARAMETERS: IzlenenParametre[] = [
  { code: 'GV_TARIFE_ORAN_1', basis: 'GVK md. 103' },
  { code: 'BASKA_KOD', basis: '(GVK md. 40/1)' },
  { code: 'KDV_ORANI_GENEL', basis: 'KDVK md. 28' },
  { code: 'AYRI', basis: null },
];
/**
 * Flattens each finding to rule, reason and codes, so that a case compares all three at once.
 */
const matchesOf = (baslik: string, tur = 'teblig', kanunNo: string | null = null) =>
  parametreDayanakEslesmeleri([{ sira: 1, tur, baslik, url: 'x', kanunNo }], PARAMETERS).map(
    ({ kural, neden, kodlar }) => [kural.kod, neden, ...kodlar],
  );

const INCOME = ['BASKA_KOD', 'GV_TARIFE_ORAN_1'];

// A rule without affected values gives no finding: "213" is cited beside "193" and "3065", but no
// value here belongs to it. The omnibus law matches the income tax rule too, yet yields a single
// finding with the codes of both.
test.each([
  [
    'GELİR VERGİSİ Genel Tebliği (Seri No: 335)',
    'teblig',
    [['gelir-vergisi', 'başlıkta "Gelir Vergisi" geçiyor', ...INCOME]],
  ],
  [
    '193, 213 ve 3065 sayılı Kanunlarda Değişiklik',
    'teblig',
    [
      ['gelir-vergisi', '193 sayılı Kanuna atıf var', ...INCOME],
      ['katma-deger-vergisi', '3065 sayılı Kanuna atıf var', 'KDV_ORANI_GENEL'],
    ],
  ],
  ['Karar (Karar Sayısı: 193)', 'cb_karari', []],
  ['193 sayılı Cumhurbaşkanı Kararı', 'cb_karari', []],
  ['2012/193 sayılı Kanun', 'teblig', []],
  ['Gelir Vergisi Davası Hakkında Karar', 'yargi', []],
  [
    '193 sayılı Gelir Vergisi Kanunu Hakkında Karar',
    'yargi',
    [['gelir-vergisi', '193 sayılı Kanuna atıf var', ...INCOME]],
  ],
  ['Gelir Vergisi İlanı', 'ilan', []],
  ['Örnek Üniversitesi Gelir Vergisi Uygulama ve Araştırma Merkezi Yönetmeliği', 'yonetmelik', []],
  ['Asgari Ücret Tespit Komisyonu Kararı', 'kurul_karari', []],
  [
    'Gelir Vergisi Kanunu ile Bazı Kanunlarda Değişiklik Yapılması Hakkında Kanun',
    'kanun',
    [
      [
        TORBA_KANUN_KURALI,
        'başlıkta "Bazı Kanun" geçiyor',
        'BASKA_KOD',
        'GV_TARIFE_ORAN_1',
        'KDV_ORANI_GENEL',
      ],
    ],
  ],
])('"%s" (%s)', (title, kind, expected) => {
  expect(matchesOf(title, kind)).toEqual(expected);
});

test('a law is known by its own number', () => {
  // The title says nothing, so the match can come only from `kanunNo`.
  expect(matchesOf('Başlıksız', 'kanun', '193')).toEqual([
    ['gelir-vergisi', '193 sayılı Kanuna atıf var', ...INCOME],
  ]);
});

test.each([
  ['Asgari Ücret Tespit Komisyonu Kararı (No: 2026/1)', ['asgari-ucret']],
  ['Avukatlık Asgari Ücret Tarifesi', []],
  ['Sosyal Güvenlik Kurumu Sağlık Uygulama Tebliğinde Değişiklik Yapılmasına Dair Tebliğ', []],
  ['Serbest Muhasebeci Mali Müşavirlik ve Yeminli Mali Müşavirlik Asgari Ücret Tarifesi', []],
  ['Sosyal Sigorta İşlemleri Yönetmeliğinde Değişiklik Yapılmasına Dair Yönetmelik', ['sosyal-guvenlik']],
  ['İşveren Hissesi Sigorta Prim Desteği Süresinin Uzatılması Hakkında Karar', ['sosyal-guvenlik']],
])('the rules of the built-in values for "%s": %j', (baslik, expected) => {
  const matches = parametreDayanakEslesmeleri(
    [{ sira: 1, tur: 'teblig', baslik, url: 'x', kanunNo: null }],
    DEFAULT_LEGAL_PARAMETERS,
  );
  // The whole list is compared, so a rule that fires in addition fails the case as well.
  expect(matches.map(({ kural }) => kural.kod)).toEqual(expected);
});

test('each legal value of the ledger is watched by a rule of its subject', () => {
  // The omnibus rule borrows its prefixes from the others and can't show that a subject has a rule
  // of its own.
  const rules = PARAMETRE_IZLEME_KURALLARI.value.filter(({ kod }) => kod !== TORBA_KANUN_KURALI);
  const parameters = DEFAULT_LEGAL_PARAMETERS.map(({ code, basis }) => ({ code, basis }));
  const watched = new Set(rules.flatMap((rule) => etkilenenKodlar(rule, parameters)));
  // The program's own thresholds rest on no publication.
  const legal = parameters.filter(({ basis }) => !basis?.startsWith('Zevra yöntem değeri'));
  // Comparing with an empty list makes a failure print the codes that no rule covers. A value
  // without a basis counts as legal here and needs a matching prefix.
  expect([...new Set(legal.map(({ code }) => code))].filter((code) => !watched.has(code))).toEqual([]);
});
