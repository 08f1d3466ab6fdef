/*
 * Checks the sample company from its raw lines up to the finished screens. The first tests add up
 * the trial balances, the middle ones word small hand-made analyses, and the last two call the
 * service as a signed-in owner. Changing a sample figure therefore breaks the expected totals or
 * the current ratio here.
 */
import { expect, test } from 'vitest';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { D } from '#shared/money/decimal.ts';
import { testCore } from '../../testing/test-core.ts';
import { oranlarGorunumu, oranMetni, type SampleAnalysis, saglikGorunumu } from './analysis-views.ts';
import { atlasMizanLines, atlasOpenPeriodLines, atlasPreviousOpenPeriodLines } from './atlas-lines.ts';

/**
 * Adds plain numbers, which is exact for whole lira amounts of this size.
 */
const totalOf = (lines: readonly ParsedMizanLine[], side: 'debitBalance' | 'creditBalance') =>
  lines.reduce((total, line) => total + line[side].toNumber(), 0);

// The closed year has 34 accounts and the net profit; the open year has the same 34 and four
// income accounts, whose 24,950,000 of costs lift the total from 45,340,000 to 70,290,000.
test.each([
  ['closed year', atlasMizanLines(), 35, 45_340_000],
  ['open year', atlasOpenPeriodLines(), 38, 70_290_000],
  ['year before', atlasPreviousOpenPeriodLines(), 35, undefined],
])('the trial balance of the %s balances', (_, lines, count, total) => {
  expect(lines).toHaveLength(count);
  const debit = totalOf(lines, 'debitBalance');
  expect(totalOf(lines, 'creditBalance')).toBe(debit);
  // The year before has no expected total, so only the equality of its two sides is checked.
  if (total) expect(debit).toBe(total);
});

test('last year is balanced by its retained earnings', () => {
  const last = atlasPreviousOpenPeriodLines().at(-1);
  expect([last?.rowNo, last?.accountCode, last?.creditBalance.toNumber()]).toEqual([99, '570', 2_640_000]);
});

type Ratio = SampleAnalysis['ratios'][number];
const weak = { band: 'ZAYIF', label: 'Zayıf', min: null, max: null, meaning: '' } as const;
/**
 * A weak current ratio of 1.25 by default; a test names just the fields it changes.
 */
const ratio = (fields: Partial<Ratio> = {}): Ratio => ({
  code: 'CARI_ORAN',
  value: D('1.25'),
  band: weak,
  def: { name: 'Cari oran', unit: 'kat' },
  ...fields,
});

// The last case keeps its value of 1.25, which shows that notApplicable comes before the value.
test.each<[Partial<Ratio>, string]>([
  [{}, '1,25 kat'],
  [{ value: D('0.125'), def: { name: '', unit: '%' } }, '%12,5'],
  [{ value: null }, 'Bilgi bekleniyor'],
  [{ notApplicable: { reason: '' } }, 'Uygulanmaz'],
])('a ratio %j reads "%s"', (fields, text) => {
  expect(oranMetni(ratio(fields))).toBe(text);
});

// Six equal weak ratios exceed the limit of four sentences. Of the components, the one without a
// score is passed over, and of the two with 40 points the first is named.
test('four weak ratios are named, all stand in the table; the weakest component is the first of equals', () => {
  const analysis: SampleAnalysis = {
    ratios: Array.from({ length: 6 }, () => ratio()),
    health: {
      total: 61.4,
      components: [
        { label: 'Karlılık', score: null, effectiveWeight: 20 },
        { label: 'Likidite', score: 40, effectiveWeight: 40 },
        { label: 'Borçluluk', score: 40, effectiveWeight: 40 },
      ],
      coverageNote: '',
    },
    confidence: { score: 90 },
  };
  const oranlar = oranlarGorunumu(analysis);
  expect(oranlar.degerlendirme.dikkat).toEqual(Array(4).fill('Cari oran: 1,25 kat (Zayıf).'));
  expect(oranlar.tablo?.satirlar).toHaveLength(6);
  expect(saglikGorunumu(analysis).degerlendirme).toMatchObject({
    yargi: 'Örnek şirketin sağlık skoru 61 / 100; veri güven skoru 90 / 100.',
    dikkat: ['En düşük bileşen: Likidite (40 / 100).'],
  });
});

test('the sample company is analysed for the screens that show figures', async () => {
  const owner = await (await testCore()).signedIn('sahip');
  // Accounts 100 to 190 add up to 18,420,000 and 300 to 370 to 12,970,000, which gives the
  // expected 1.42.
  const view = await owner.call('ornek.gorunum', { ekran: 'genel-bakis' });
  expect(view.gostergeler.slice(0, 3)).toMatchObject([
    { deger: expect.stringMatching(/^\d+ \/ 100$/) },
    { deger: expect.stringMatching(/^\d+ \/ 100$/) },
    { ad: 'Cari oran', deger: '1,42 kat' },
  ]);
  expect((await owner.call('ornek.gorunum', { ekran: 'oranlar' })).tablo?.satirlar.length).toBeGreaterThan(
    20,
  );
});

test('a screen without sample records says so and shows no figure', async () => {
  const owner = await (await testCore()).signedIn('sahip');
  const view = await owner.call('ornek.gorunum', { ekran: 'cekler' });
  expect(view).toMatchObject({ durum: 'fikstur_yok', gostergeler: [], tablo: null });
  // Searches the whole answer, so a digit in any text of this view fails the test.
  expect(JSON.stringify(view)).not.toMatch(/\d/);
});
