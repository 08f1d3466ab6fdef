/*
 * Checks the sector comparison from end to end on small data sets built in memory. The helpers
 * turn short texts into statistics and sets, which then go through the derivation of bands, the
 * naming of targets, the choice of a set and the comparison itself. Most tables write the expected
 * result as one string, so a row can be read as input and outcome side by side.
 */
import { expect, test } from 'vitest';
import { D } from '../../money/decimal.ts';
import { figure } from '../../money/figure.ts';
import type { SectorScale } from '../../sirket/companies/company-types.ts';
import { pickTargetBand } from '../commentary/bands.ts';
import { sectorTargetText, sectorThresholdOverrides } from './bands.ts';
import { compareWithSectorSet } from './comparison.ts';
import type { SectorDataset, SectorStats } from './dataset.ts';
import { selectSectorSet } from './selection.ts';

/** Lower quartile, median, upper quartile and aggregate; "-" for what the source lacks. */
function stats(text: string): SectorStats {
  // The defaults fill in parts left off at the end, so '0.02 0.04 0.08' has no aggregate, while
  // '-' leaves a gap in the middle.
  const [lowerQuartile = null, median = null, upperQuartile = null, aggregate = null] = text
    .split(' ')
    .map((value) => (value === '-' ? null : D(value)));
  return { lowerQuartile, median, upperQuartile, aggregate };
}

/**
 * A code of one character makes a section set and a longer one a division set. The id repeats
 * code, year and scale, so that a test can tell which set was chosen.
 */
const set = (
  naceCode: string,
  year: number,
  scale: SectorScale = 'tum',
  metrics: SectorDataset['metrics'] = {},
): SectorDataset => ({
  id: `${naceCode} ${year} ${scale}`,
  naceCode,
  naceLevel: naceCode.length === 1 ? 'kisim' : 'bolum',
  naceName: 'Ticaret',
  year,
  scale,
  firmCount: null,
  metrics,
  source: { name: 'Deneme', file: 'a.xlsx', publishedAt: null, accessedAt: '2026-01-05', sha256: null },
});

/**
 * Holds statistics for a single metric, so the others have nothing to be compared with.
 */
const setOf = (code: string, text: string) => set('46', 2024, 'tum', { [code]: stats(text) });

// The expected text lists the bands upwards with each lower limit before its band; the lowest has
// no limit. A critical band below zero appears for a profit margin unless the lower quartile is
// itself negative. No bands come from a missing median, from quartiles out of order or from a
// metric that isn't core.
test.each([
  ['CARI_ORAN', '1.05 1.35 1.90', 'ZAYIF 1.05 KABUL 1.9 IYI'],
  ['DSO', '20 45 80', 'IYI 20 KABUL 80 ZAYIF'],
  ['DPO', '35 60 95', 'KABUL 35 IYI 95 ZAYIF'],
  ['BRUT_MARJ', '0.12 0.2 0.3', 'KRITIK 0 ZAYIF 0.12 KABUL 0.3 IYI'],
  ['BRUT_MARJ', '0 0.2 0.3', 'KRITIK 0 ZAYIF 0 KABUL 0.3 IYI'],
  ['BRUT_MARJ', '-0.01 0.2 0.3', 'ZAYIF -0.01 KABUL 0.3 IYI'],
  ['CARI_ORAN', '1 - 2', undefined],
  ['CARI_ORAN', '1.5 1.2 2', undefined],
  ['FAVOK_MARJ', '0.1 0.2 0.3', undefined],
])('the quartiles of %s at %s give the bands %s', (code, quartiles, expected) => {
  const bands = sectorThresholdOverrides(setOf(code, quartiles))[code]?.bands;
  expect(bands?.flatMap(({ band, min }) => (min ? [min, band] : band)).join(' ')).toBe(expected);
});

// At 36.5 days the company lies below the lower quartile of 45, in KABUL. The target picked from
// there has to be neutral, although the better band starts at a longer term.
test('a company that pays its suppliers sooner than the sector is not told to owe them more', () => {
  const { bands = [] } = sectorThresholdOverrides(setOf('DPO', '45 60 95')).DPO ?? {};
  expect(pickTargetBand(bands, 'KABUL', 'orta_iyi', D('36.5'))?.neutral).toBe(true);
});

// With quartiles 1, 2 and 3, a target is named after the outer quartile it equals. The median 2 is
// neither, so no text is expected.
test.each([
  ['CARI_ORAN', '3', 'üst'],
  ['DSO', '1', 'alt'],
  ['DPO', '1', 'alt'],
  ['DPO', '3', 'üst'],
  ['DPO', '2', null],
])('the target of %s at %s is named as its quartile', (code, target, side) => {
  const { bands = [], source = '' } = sectorThresholdOverrides(setOf(code, '1 2 3'))[code] ?? {};
  expect(sectorTargetText({ bands, thresholdSource: source }, 'X', target)).toBe(
    side && `sektör hedefi X — Deneme 2024, NACE 46, tüm ölçekler ${side} çeyreği`,
  );
  // The same bands under a source that isn't worded like a sector set give no sector target.
  expect(sectorTargetText({ bands, thresholdSource: 'Oda 2024 — NACE 46' }, 'X', target)).toBeNull();
});

// Each row gives the sets on offer, the company's scale, the id of the set that must win and the
// end of its note. In the last row the 2026 set is later than the period and the 'buyuk' set has
// another size, so the search moves on to section G.
test.each<[string, SectorDataset[], SectorScale | null, string, string]>([
  [
    'its own size before a newer set of all firms',
    [set('46', 2025), set('46', 2023, 'kucuk'), set('46', 2024, 'kucuk')],
    'kucuk',
    '46 2024 kucuk',
    'Küçük ölçekli. Dönem yılı 2025; en güncel sektör verisi 2024 yılına aittir.',
  ],
  [
    'all firms of its division before its size in the section',
    [set('G', 2025, 'kucuk'), set('46', 2025, 'orta'), set('46', 2025)],
    'kucuk',
    '46 2025 tum',
    'Küçük ölçekli set bulunmadığı için Tüm ölçekler seti kullanıldı.',
  ],
  [
    'its section where the division has only later years and other sizes',
    [set('46', 2026), set('46', 2025, 'buyuk'), set('G', 2025)],
    null,
    'G 2025 tum',
    'kısım G (bölüm 46 için set yok) setiyle eşleşti: Ticaret, veri yılı 2025, Tüm ölçekler.',
  ],
])('a company is compared with %s', (_, sets, scale, id, noteEnd) => {
  const selection = selectSectorSet(sets, { naceCode: '46.51', periodYear: 2025, scale });
  const match = selection.kind === 'var' ? selection.match : null;
  // Just the end of the note is compared, because its opening is the same kind of sentence in each
  // case.
  expect([match?.set.id, match?.note.slice(-noteEnd.length)]).toEqual([id, noteEnd]);
});

// The closing bracket straight after 04 shows that no section is named for that division, and the
// set for A isn't matched.
test.each<[string | null, SectorDataset[], string, string]>([
  [null, [], 'nace_yok', 'NACE kodu yok'],
  ['46.51', [], 'veri_yok', 'Sektör verisi sekmesinden'],
  ['46.51', [set('47', 2024)], 'eslesme_yok', '(bölüm 46, kısım G)'],
  ['04.11', [set('A', 2024)], 'eslesme_yok', '(bölüm 04)'],
])('without a set for the code %s the reason is told', (naceCode, sets, kind, words) => {
  expect(selectSectorSet(sets, { naceCode, periodYear: 2025, scale: null })).toEqual({
    kind,
    message: expect.stringContaining(words),
  });
});

// Without a median the aggregate serves as reference, but the flag stays null for want of a lower
// quartile. With neither, nothing is compared. An expense share equal to the upper quartile of
// 0.04 is flagged already, whereas a margin equal to its lower quartile of 0.02 isn't. DPO has no
// indicator, hence undefined.
test.each([
  // metric, statistics, company: position, quartile, band, assessment, flag
  ['NET_MARJ', '0.02 0.04 0.08', '0.01', 'altinda alt_ceyrek_alti ZAYIF olumsuz true'],
  ['NET_MARJ', '0.02 0.04 0.08', '0.02', 'altinda alt_ceyrek_medyan KABUL notr false'],
  ['NET_MARJ', '0.02 0.04 0.08', '0.04', 'duzeyinde medyan_ust_ceyrek KABUL notr false'],
  ['NET_MARJ', '0.02 0.04 0.08', '0.08', 'ustunde ust_ceyrek_ustu IYI olumlu false'],
  ['NET_MARJ', '- -0.04 -', '-0.041', 'duzeyinde null null notr false'],
  ['NET_MARJ', '- - - 0.04', '0.01', 'altinda null null olumsuz null'],
  ['NET_MARJ', '0.02 - 0.08', '0.01', 'bilinmiyor null null bilinmiyor null'],
  ['NET_MARJ', '0.02 0.04 0.08', null, 'bilinmiyor null null bilinmiyor null'],
  ['FIN_GIDER_SATIS', '0.01 0.02 0.04', '0.04', 'ustunde ust_ceyrek_ustu null olumsuz true'],
  ['FIN_GIDER_SATIS', '0.01 0.02 0.04', '0', 'altinda alt_ceyrek_alti null olumlu false'],
  ['DPO', '- 60 -', '90', 'ustunde null null notr undefined'],
])('%s of the sector %s beside %s', (code, quartiles, value, expected) => {
  // The text '0' is truthy, so a ratio of zero is passed on; null leaves the company without the
  // ratio.
  const ratios = value ? [{ code, figure: figure(value) }] : [];
  // The comparison must yield exactly one row, even where the company's own value is missing.
  const { rows, summary } = compareWithSectorSet({ set: setOf(code, quartiles), bandEligible: true }, ratios);
  expect(
    rows.map(
      (row) =>
        `${row.position} ${row.quartile} ${row.sectorBand} ${row.assessment} ${row.vdk?.adverseDeviation}`,
    ),
  ).toEqual([expected]);
  // The counts are read off the expected text, so the summary has to agree with the row.
  expect(summary).toMatchObject({
    compared: Number(!expected.startsWith('bilinmiyor')),
    vdkAdverse: Number(expected.endsWith('true')),
  });
});
