/*
 * Checks the Turkish texts written about ratios, from band ranges and target gaps up to whole
 * comments. Most cases build a RatioResult with resultOf, using the library's own definitions, so
 * a changed threshold or label there shows up here as a changed sentence. The small helpers are
 * tested on their own first, and commentRatios is then run on lists of results to see how one
 * ratio or a period option alters the text of another.
 */
import { expect, test } from 'vitest';
import { bandScale, findBand, resolveBand } from '../../analiz/bands.ts';
import { D } from '../../money/decimal.ts';
import { notApplicableResult } from '../evaluation/not-applicable.ts';
import { type RatioResult, valuedFigure } from '../evaluation/result.ts';
import { findRatioDefinition } from '../library/library.ts';
import { actionOf } from './advice.ts';
import { bandRangeText, bandScaleText, bandSummaryText, pickTargetBand } from './bands.ts';
import { commentRatios } from './comment.ts';
import { generalActions } from './general-actions.ts';
import { daysNote, trendSentence } from './notes.ts';
import { targetGap } from './target-gap.ts';

/**
 * Throws on an unknown code, so a mistyped ratio fails with its code as the message and not as a
 * missing property later on.
 */
function definition(code: string) {
  const def = findRatioDefinition(code);
  if (!def) throw new Error(code);
  return def;
}

/** A ratio of the given value whose terms are 100 times as large. */
function resultOf(code: string, value: string): RatioResult {
  const def = definition(code);
  // Amounts are 100 times the ratio, so a gap in money differs visibly from one in the ratio: 1.2
  // gives terms of 120 and 100.
  const term = (label: string, amount: string) => ({ label, value: D(amount).times(100), sources: [] });
  return {
    def,
    code,
    status: 'CALCULATED',
    value: D(value),
    band: resolveBand(def, D(value)),
    numerator: term('Pay', value),
    denominator: term('Payda', '1'),
    prevValue: null,
    change: null,
    figure: valuedFigure(def, D(value), [], false),
  };
}

/**
 * Bounds stand between the bands they separate: KRITIK ends at 1, ZAYIF runs from 1 to 1.5 and IYI
 * starts at 1.5.
 */
const BANDS = bandScale(['KRITIK', 'a'], '1', ['ZAYIF', 'b'], '1.5', ['IYI', 'c']);

test('bands are written with their bounds', () => {
  // The summary writes bounds as short as they are, while the scale below pads them to the two
  // decimals of the unit "kat".
  expect(bandSummaryText({ bands: BANDS })).toBe('Kritik <1 · Zayıf 1–1,5 · İyi >1,5');
  expect(bandScaleText({ bands: BANDS, unit: 'kat' })).toBe('Kritik <1,00 · Zayıf 1,00–1,50 · İyi >1,50');
  expect(
    [
      { min: '30', max: '60' },
      { min: '60', max: null },
      { min: null, max: '30' },
      { min: null, max: null },
    ].map((band) => bandRangeText('gün', band)),
  ).toEqual(['30 – 60 gün', '≥ 60 gün', '< 30 gün', 'Sınırsız']);
});

// A value of 60 already belongs to the band above the good one, yet its target is still 60,
// reached from the upper side. An ASIRI band below the good one is neutral: it has a target but
// counts as no weakness.
test.each([
  ['below the good band', BANDS, 'KRITIK', '0.5', { label: 'iyi bandın alt', value: '1.5', neutral: false }],
  [
    'on its upper bound',
    bandScale(['IYI', ''], '60', ['ZAYIF', '']),
    'ZAYIF',
    '60',
    { label: 'iyi bandın üst', value: '60', side: 'ust' },
  ],
  [
    'an excess below the good band',
    bandScale(['ASIRI', ''], '30', ['IYI', '']),
    'ASIRI',
    '10',
    { value: '30', lowerExcess: true, neutral: true },
  ],
  ['in the good band', BANDS, 'IYI', '2', null],
])('the target of a value %s', (_, bands, current, value, expected) => {
  const target = pickTargetBand(bands, current, 'yuksek_iyi', D(value));
  // A null expectation needs its own check, because toMatchObject compares only against objects.
  if (expected) expect(target).toMatchObject(expected);
  else expect(target).toBeNull();
});

test('days of receivables say that fees were invoiced ahead, days of debts don’t', () => {
  const period = { periodLabel: '2025', periodMonths: 12, unearned: D(2400) };
  // Both ratios get the same unearned amount, but only the receivables comment may cite it.
  const comments = commentRatios([resultOf('DSO', '330'), resultOf('DPO', '90')], period);
  expect(comments.map(({ neden }) => neden.includes('2.400,00'))).toEqual([true, false]);
});

// For the current ratio, 1.5 × 100 − 120 leaves 30,00 ₺ missing. The cash cycle is 80.6 − 60 =
// 20.6 days off, written as 21. The next two cases name a target without a gap, and a good ratio
// yields an empty object.
test.each([
  [
    'money that is missing',
    'CARI_ORAN',
    '1.2',
    { hedef: '1,5', hedef_metin: '1,50 kat', hedef_fark: '30,00 ₺' },
  ],
  [
    'days of the cash cycle',
    'NAKIT_DONUSUM',
    '80.6',
    { hedef: '60', hedef_metin: '60 gün', hedef_fark_gun: '21' },
  ],
  ['a working capital, which is money itself', 'NIS', '-5', { hedef: '0', hedef_metin: '0,00 ₺' }],
  ['a fast payment, which is no fault', 'DPO', '20', { hedef: '30', hedef_metin: '30 gün' }],
  ['a good ratio', 'CARI_ORAN', '2', {}],
])('the gap of %s', (_, code, value, expected) => {
  expect(targetGap(definition(code), resultOf(code, value))).toEqual(expected);
});

test('general advice follows the direction of the ratio', () => {
  // Builds the input generalActions expects: each band with its range text, and the IYI band
  // picked out, which is undefined for a ratio without one.
  const textsOf = (code: string) => {
    const def = definition(code);
    const bands = def.bands.map((band) => ({ ...band, rangeText: bandRangeText(def.unit, band) }));
    return generalActions(
      def,
      bands.find(({ band }) => band === 'IYI'),
      bands,
    ).map(({ text }) => text);
  };
  expect(textsOf('DSO')[0]).toContain('iyi bandın (< 45 gün) üstündeyse');
  expect(textsOf('CARI_ORAN')[1]).toContain('tek başına atıl kaynak kanıtı değildir');
  // Four texts: the target range, the excess band, the fast payment note and the request to choose
  // a run.
  expect(textsOf('DPO')).toHaveLength(4);
  // A single text shows that the branch for ratios without bands was taken, as a banded ratio gets
  // at least two.
  expect(textsOf('SATIS_BUYUME')).toHaveLength(1);
  expect(textsOf('ROE')).toHaveLength(2);
});

// "Pay" and "Payda" are the term labels set by resultOf. Some ratios are advised on the numerator
// alone, and a shrinking SATIS_BUYUME gets a sentence that names neither term.
test.each([
  ['CARI_ORAN', '1.4', '"Pay" tarafını artıran ya da "Payda" tarafını azaltan adımlar planlayın.'],
  ['CARI_ORAN', '2', 'Mevcut düzeyi koruyun ve gelecek dönem yeniden bakın.'],
  ['DPO', '100', '"Pay" tarafını azaltan adımlar planlayın.'],
  ['DPO', '150', '"Pay" tarafını azaltan adımlar planlayın.'],
  ['NAKIT_KALITESI', '0.2', '"Pay" tarafını artıran adımlar planlayın.'],
  [
    'SATIS_BUYUME',
    '-0.33',
    'Düşüşün hangi hesaplardan geldiğini inceleyin ve onu durduracak adımlar planlayın.',
  ],
])('the advice on a %s of %s leads toward the good band', (code, value, advice) => {
  expect(actionOf(resultOf(code, value))).toBe(advice);
});

test('notes on the period and on the trend', () => {
  // A full year without VAT in the balances has nothing to explain, so there is no note at all.
  expect(daysNote(12, false)).toBeUndefined();
  expect(daysNote(6, false)).toBe('Ara dönem: 6 aylık dönem için 182,5 gün (365 × 6 / 12) esas alındı.');
  expect(trendSentence(D('0.15'), D('0.1'), 'artis')).toBe(
    'Önceki dönem %10,0, bu dönem %15,0 (+5,0 puan): artış.',
  );
  expect(trendSentence(D('0.15'), null, null)).toMatch(/yön belirlenemedi/);
});

test('every ratio with something to say gets a comment whose numbers stand in its evidence', () => {
  const reason = 'İşletmede dönem sonu stok bulunmuyor.';
  const term = { label: 'Stoklar', value: D(0), sources: [] };
  // The ROE entry has lost its value and must drop out without a comment, which the empty rest of
  // the destructuring below proves.
  const ratios = [
    resultOf('CARI_ORAN', '1.1'),
    { ...resultOf('ROE', '0.1'), value: null },
    notApplicableResult(definition('DIO'), reason, term, { ...term, value: null }, null),
  ];
  const [current, inventory, ...others] = commentRatios(ratios, { periodLabel: '2025', periodMonths: 12 });
  expect(others).toEqual([]);
  // Terms of 110 and 100 against a target of 1.5 give a gap of 150 − 110 = 40,00 ₺.
  expect(current).toMatchObject({
    band: 'ZAYIF',
    durum: 'Cari Oran 1,10 kat (2025); "Zayıf" bandında.',
    neden: `${findBand(definition('CARI_ORAN'), 'ZAYIF')?.meaning}.`,
    hedef: 'Hedef: 1,50 kat (aradaki fark 40,00 ₺).',
    evidence: { deger: '1,10 kat', pay: '110,00 ₺', payda: '100,00 ₺', hedef: '1,5' },
  });
  // A term of zero is written as an amount, a term without a value as "yok".
  expect(inventory).toMatchObject({
    band: 'UYGULANMAZ',
    durum: `Stokta Kalma Süresi bu işletmede uygulanmaz (2025): ${reason}`,
    kanit: expect.stringContaining('Stoklar: 0,00 ₺, Stoklar: yok.'),
    evidence: { uygulanmaz: reason },
  });
});

test('a company without loans isn’t told to owe less that is due soon', () => {
  // Only the loans ratio changes between the two calls, so a difference in the first comment's
  // advice must come from looking at the other result.
  const advice = (loans: string) =>
    commentRatios([resultOf('KV_BORC_PAYI', '1'), resultOf('FIN_BORC_AKTIF', loans)], {
      periodLabel: '2025',
      periodMonths: 12,
    })[0]?.aksiyon;
  expect([advice('0.3'), advice('0')]).toEqual([
    expect.stringContaining('azaltan adımlar'),
    expect.stringContaining('gerekmez'),
  ]);
});

test.each([
  ['BORC_AKTIF', true],
  ['CARI_ORAN', true],
  ['ROE', false],
])(
  'while works over several years go on, %s says that their progress payments are no debt: %s',
  (code, isTold) => {
    const [comment] = commentRatios([resultOf(code, '0.9')], {
      periodLabel: '2025',
      periodMonths: 12,
      longTermWork: true,
    });
    // If no comment came back, this would be undefined and fail for both expectations.
    expect(comment?.neden.includes('hakediş geri ödenecek borç değildir')).toBe(isTold);
  },
);
