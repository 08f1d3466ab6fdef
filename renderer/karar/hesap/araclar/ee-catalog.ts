/*
 * Builds the reference list of engineering-economy methods, where each row pairs a formula with a
 * short note and the route of the calculator that applies it. Rows are grouped by a helper that
 * stamps one chapter title and one route on the methods passed to it. The equivalence-factor rows
 * are derived from the shared conversion table, so a new conversion there adds a row here.
 */
import { HESAP_KIND_ROUTES, type HesapKind } from '#shared/karar/hesap/kinds.ts';
import { CONVERSION_TEXT } from '#shared/karar/muhendislik/factors.ts';

export interface CatalogEntry {
  chapter: string;
  name: string;
  formula: string;
  relation: string;
  route: string;
}

/**
 * The route is looked up once per call from the kind, so methods that open different calculators
 * need separate calls even under the same title. That is why the simple and effective interest
 * rows are not merged.
 */
const chapter = (
  title: string,
  kind: HesapKind,
  ...methods: (readonly [name: string, formula: string, relation: string])[]
): CatalogEntry[] =>
  methods.map(([name, formula, relation]) => ({
    chapter: title,
    name,
    formula,
    relation,
    route: HESAP_KIND_ROUTES[kind],
  }));

const EQUIVALENCE = 'Faiz ve eşdeğerlik';

/**
 * Two of these sentences, for ee_seriler and ee_yenileme, are reused below as row notes, so
 * editing them also changes the catalog.
 */
export const EE_RELATIONS = {
  ee_esdegerlik: 'Eşdeğerlik faktörleri, seriler ve değerleme ölçütlerinin yapı taşıdır.',
  ee_seriler: 'Artan bir seri, eşdeğerlik faktörleriyle tek tutara veya eşit ödemelere indirgenir.',
  ee_degerleme:
    'Gelecek değer ve yıllık eşdeğer, net bugünkü değerin bir faktörle çarpımıdır; üçü aynı kararı verir.',
  ee_yenileme: 'Yenileme kararı, yıllık eşdeğer maliyetin ömürleri farklı iki varlığa uygulanmasıdır.',
} as const;

/**
 * Rows keep the order of the calls. In the mapped factor rows, `as const` keeps each row a
 * three-item tuple; without it the type widens to string[] and chapter rejects it.
 */
export const EE_CATALOG: readonly CatalogEntry[] = [
  ...chapter(EQUIVALENCE, 'basit_faiz', ['Basit faiz', 'I = P × i × n', 'Faiz yalnız anaparaya işler.']),
  ...chapter(EQUIVALENCE, 'efektif_faiz', [
    'Efektif faiz',
    'i = (1 + r ÷ m)ᵐ − 1',
    'Faktörlerde kullanılan oran, dönemin efektif oranıdır.',
  ]),
  ...chapter(
    EQUIVALENCE,
    'ee_esdegerlik',
    ...Object.values(CONVERSION_TEXT).map(
      ({ factor, formula, from, to }) =>
        [`${factor} faktörü`, formula, `Bilinen ${from}, aranan ${to}.`] as const,
    ),
  ),
  ...chapter(
    'Özel seriler',
    'ee_seriler',
    [
      'Geometrik seri',
      'F = A₁ × ((1 + k)ⁿ − (1 + i)ⁿ) ÷ (k − i)',
      'Artış sıfırsa eşit ödemeli seriye dönüşür.',
    ],
    ['Aritmetik seri', 'P = A₁ × (P/A) + G × (P/G)', EE_RELATIONS.ee_seriler],
    [
      'Üç nokta tahmini',
      'E = (kötümser + 4 × en olası + iyimser) ÷ 6',
      'Belirsiz bir tutarı, diğer yöntemlere girecek tek değere indirir.',
    ],
  ),
  ...chapter(
    'Değerleme ölçütleri',
    'ee_degerleme',
    ['Net bugünkü değer', 'NBD = Σ akım(t) ÷ (1 + i)ᵗ', 'Diğer ölçütler bundan türer.'],
    ['Net gelecek değer', 'NGD = NBD × (1 + i)ⁿ', 'NBD’nin ömrün sonuna taşınmış hâlidir.'],
    ['Yıllık eşdeğer (YEM / YEH)', 'A = NBD × (A/P)', 'Ömürleri farklı seçenekleri karşılaştırır.'],
    ['İç verim oranı', 'NBD(İVO) = 0', 'Olağan bir yatırımda beklenen getiriden büyükse NBD artıdır.'],
    ['Fayda / maliyet oranı', 'F/M = BD(girişler) ÷ BD(çıkışlar)', 'NBD artıysa 1’den büyüktür.'],
    ['Geri ödeme süresi', 'Σ akım(t) ≥ 0 olan ilk t', 'Paranın zaman değerini ve sonraki akışları görmez.'],
    [
      'İskontolu geri ödeme süresi',
      'Σ akım(t) ÷ (1 + i)ᵗ ≥ 0 olan ilk t',
      'Birikimli bugünkü değerin sıfıra ulaştığı andır.',
    ],
  ),
  ...chapter('Yenileme kararı', 'ee_yenileme', [
    'Yıllık eşdeğer maliyet',
    'YEM = P × (A/P) − H × (A/F) + işletme gideri',
    EE_RELATIONS.ee_yenileme,
  ]),
];
