/*
 * Runs analyses of one small balance against loaded sector sets and checks what reaches the
 * thresholds, the comparison, the summary and the report. Two readings are kept apart: the bands,
 * which a run takes from the set when it is made, and the comparison, which is built anew at each
 * request. A set has to be loaded before the analysis if the run is to take bands from it.
 */
import { expect, test } from 'vitest';
import { sektorKiyasOzeti } from '#shared/oran/sektor/executive-summary.ts';
import { SEKTOR_KIYAS_REPORT_CODE } from '#shared/rapor/codes.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { companies, ratioThresholds } from '../../db/schema/index.ts';
import { createBuildContext } from '../../rapor/definitions/build-context.ts';
import { reportRegistry } from '../../rapor/definitions/registry.ts';
import { type TestBalance, testAnalyses } from '../../testing/test-analyses.ts';
import { pickSectorFile, testSectorFile, testSectorSet } from '../../testing/test-sector.ts';

/** A current ratio of 1.2, a gross margin of 10 % and finance expenses of 5 % of sales; nothing is sold on credit. */
const SHOP: TestBalance[] = [
  ['100', '1200'],
  ['320', '', '1000'],
  ['500', '', '150'],
  ['600', '', '1000'],
  ['621', '900'],
  ['660', '50'],
];

/**
 * Lower quartile, median and upper quartile. Against SHOP the current ratio 1.2 lies under 1.3,
 * debt to assets 1000/1200 = 0.83 over 0.75, the margin 0.10 under 0.12 and the finance expenses
 * 0.05 over 0.045, all four unfavourable. The cash ratio 1.2 over 0.5 is the one good result, and
 * DSO has no value.
 */
const METRICS = {
  CARI_ORAN: ['1.3', '1.5', '1.90'],
  NAKIT_ORANI: ['0.1', '0.2', '0.5'],
  BORC_AKTIF: ['0.4', '0.6', '0.75'],
  DSO: ['20', '45', '80'],
  BRUT_MARJ: ['0.12', '0.2', '0.3'],
  FIN_GIDER_SATIS: ['0.005', '0.02', '0.045'],
} as const;

/**
 * A card that is passed in replaces the default as a whole, so {} leaves the company without a
 * NACE code.
 */
async function wholesaler(card: Partial<typeof companies.$inferInsert> = { naceCode: '46.51' }) {
  const analyses = await testAnalyses();
  const { core, owner, books, companyId } = analyses;
  saveWithHistory(companies, { ...card, id: companyId, version: 1 }, books.repo);
  // The file is picked before the call because the request itself names none.
  const load = (...sets: object[]) => {
    pickSectorFile(core, testSectorFile(sets));
    return owner.call('sektor.veriYukle', {});
  };
  const analyse = async () => {
    const { id: runId } = await analyses.run(2025, SHOP);
    const { thresholds } = await owner.call('analiz.ozet', { runId });
    return { runId, thresholds, view: await owner.call('sektor.kiyas', { runId }) };
  };
  return { ...analyses, load, analyse };
}

test('an analysis takes its bands from the set, stored thresholds first, and keeps them', async () => {
  const { owner, books, load, analyse } = await wholesaler();
  await load(testSectorSet(METRICS));
  // One open-ended band from 0 up makes any debt ratio IYI. The set would put 0.83 beyond its
  // worst quartile, so IYI further down proves that the stored threshold won.
  const bandsJson = JSON.stringify([{ band: 'IYI', label: 'İyi', min: '0', max: null }]);
  const stored = {
    naceCode: '46.51',
    ratioCode: 'BORC_AKTIF',
    validFrom: '2025-01-01',
    source: 'Oda',
    bandsJson,
  };
  saveWithHistory(ratioThresholds, stored, books.repo);
  const { runId, thresholds, view } = await analyse();
  expect(thresholds).toMatchObject({
    sectorRatios: ['BORC_AKTIF', 'BRUT_MARJ', 'CARI_ORAN', 'DSO', 'NAKIT_ORANI'],
    sectorSet: {
      label: view.setLabel,
      note: expect.stringMatching(/bölüm 46 setiyle .* NACE kaynağı: elle/),
    },
  });
  expect(view.rerunSuggested).toBe(false);

  // The new set replaces the old one after the run. The run still rates 1.2 as ZAYIF with the old
  // target of 1.90, whereas the comparison already uses the new quartiles, where 1.2 exceeds 1 and
  // is IYI. The differing set ids turn rerunSuggested on.
  await load(testSectorSet({ CARI_ORAN: ['0.5', '0.8', '1'] }));
  const ratio = (code: string) => owner.call('analiz.oranBilgi', { code, runId });
  expect((await ratio('BORC_AKTIF')).current?.band).toBe('IYI');
  expect(await ratio('CARI_ORAN')).toMatchObject({
    current: { band: 'ZAYIF' },
    thresholdSource: 'dogrulanmali',
    thresholdBadge: 'Sektör eşiği (doğrulanmalı) — Deneme 2024, NACE 46, tüm ölçekler',
    naceCode: '46.51',
    basis: { text: expect.stringContaining('dosya deneme.xlsx, erişim 2026-01-05: Cari Oran bantları') },
    comment: { hedef: expect.stringContaining('sektör hedefi 1,90 kat — Deneme 2024, NACE 46') },
  });
  expect(await owner.call('sektor.kiyas', { runId })).toMatchObject({
    rerunSuggested: true,
    rows: [{ sectorBand: 'IYI' }],
  });
});

// A set three years older than the period still gives bands, one four years older doesn't. The
// comparison keeps its row and its assessment in both cases; just the band is missing.
test.each([
  [2022, 'ZAYIF'],
  [2021, null],
])('a set of %i gives 2025 the band %s', async (yil, sectorBand) => {
  const { load, analyse } = await wholesaler();
  await load(testSectorSet({ CARI_ORAN: METRICS.CARI_ORAN }, { yil }));
  const { thresholds, view } = await analyse();
  expect(thresholds.sectorRatios).toEqual(sectorBand ? ['CARI_ORAN'] : []);
  expect(view).toMatchObject({ rerunSuggested: false, rows: [{ sectorBand, assessment: 'olumsuz' }] });
});

test('the year in which a fiscal year ends chooses the set, for the bands and beside them', async () => {
  const { owner, books, companyId, run, load } = await wholesaler();
  // The two sets differ in their median, so the value in the row tells which was chosen. The
  // period runs from July 2024 to June 2025: 0.9 stands for the year of its end, 0.8 would stand
  // for the year of its start.
  const setOf = (yil: number, median: string) => testSectorSet({ CARI_ORAN: ['0.5', median, '3'] }, { yil });
  await load(setOf(2024, '0.8'), setOf(2025, '0.9'));
  books.periodOfDays(companyId, '2024-07-01', '2025-06-30');
  const { id: runId } = await run(2024, SHOP);
  const { setLabel, rows } = await owner.call('sektor.kiyas', { runId });
  const { thresholds } = await owner.call('analiz.ozet', { runId });
  expect([setLabel, rows[0]?.median.value]).toEqual([thresholds.sectorSet?.label, '0.9']);
});

// 46.51 is the code that finds the set of division 46 in the other tests. Marked as us97 it must
// not match by its digits alone. The last column is the screen to which the summary sends the
// reader.
test.each([
  ['no code', {}, 'nace_yok', '/veri/sirketler'],
  [
    'a code of the older classification',
    { naceCode: '46.51', naceClassification: 'us97' },
    'eslesme_yok',
    '/uyum/yasal-parametreler',
  ],
] as const)('a company with %s gets neither bands nor a comparison', async (_, card, state, rota) => {
  const { load, analyse } = await wholesaler(card);
  await load(testSectorSet(METRICS));
  const { thresholds, view } = await analyse();
  expect([view.state, view.rows, thresholds.sectorRatios]).toEqual([state, [], []]);
  expect(sektorKiyasOzeti(view, 'ADA')).toMatchObject({
    duzey: 'eksik',
    yargi: expect.stringContaining(view.message ?? '?'),
    yol: [{ sorumlu: 'Finans sorumlusu', hedef: { rota } }],
  });
});

// Four ratios are unfavourable and two of them carry the VDK flag. The flagged ones come first as
// yuksek and aren't repeated among the orta ones, which gives four entries instead of six. The
// steps have an order of their own and stop at three, so FIN_GIDER_SATIS gets none.
test('the summary puts flagged ratios first, each once, and gives three steps', async () => {
  const { load, analyse } = await wholesaler();
  await load(testSectorSet(METRICS));
  const { yargi, dikkat, yol } = sektorKiyasOzeti((await analyse()).view, 'ADA');
  expect(yargi).toContain(
    '5 oran sektörle kıyaslandı: 1 olumlu, 4 olumsuz, 2 oranda VDK sektör sapması işareti var.',
  );
  expect(dikkat.map(({ oncelik, hedef }) => `${oncelik} ${hedef?.satir}`)).toEqual([
    'yuksek BRUT_MARJ',
    'yuksek FIN_GIDER_SATIS',
    'orta CARI_ORAN',
    'orta BORC_AKTIF',
  ]);
  expect(dikkat[2]?.metin).toBe(
    'Cari Oran: şirket 1,20 kat; sektöre göre medyanın altında (alt çeyreğin altında), değerlendirme olumsuz.',
  );
  expect(yol.map(({ hedef }) => hedef?.satir)).toEqual(['CARI_ORAN', 'BORC_AKTIF', 'BRUT_MARJ']);
});

// SHOP has no credit sales and so no DSO, which is the one ratio in this set.
test('a set of which nothing can be compared is no good news', async () => {
  const { load, analyse } = await wholesaler();
  await load(testSectorSet({ DSO: METRICS.DSO }));
  expect(sektorKiyasOzeti((await analyse()).view, 'ADA').duzey).toBe('eksik');
});

test('the report writes each value in its unit and never a missing one as a number', async () => {
  const { core, owner, companyId, load, analyse } = await wholesaler();
  await load(testSectorSet({ DSO: METRICS.DSO, BRUT_MARJ: METRICS.BRUT_MARJ }));
  // The report is asked for by company, without a run id, so an analysis has to exist first.
  await analyse();
  const ctx = createBuildContext(core.database.db, owner.user, new Date(0), '1.0.0');
  const document = await reportRegistry.get(SEKTOR_KIYAS_REPORT_CODE)?.build({ sirket: companyId }, ctx);
  // The median of DSO is shown even though the company has no value; the deviation then is a dash,
  // not 0. For the margin, 0.10 less the median 0.20 gives −10,0 points.
  expect(document?.sections.find(({ type }) => type === 'table')).toMatchObject({
    rows: [
      {
        sirket: { value: null, notCalculable: true, note: expect.any(String) },
        medyan: { value: '45 gün' },
        sapma: '—',
      },
      { sirket: { value: '%10,0' }, sapma: '−10,0 puan', bant: 'Zayıf', vdk: 'Var' },
    ],
  });
});
