/*
 * Tests the audit reports by their text: each has to show the figures worked out for a company
 * with two years of books, and producing it must not record findings. Further cases cover a
 * company without an analysis and the ways an amount may be written.
 */
import { expect, test } from 'vitest';
import {
  HESAP_RISK_REPORT_CODE,
  RISK_KURALLARI_REPORT_CODE,
  STRES_TESTLERI_REPORT_CODE,
  TREND_KPI_REPORT_CODE,
} from '#shared/rapor/codes.ts';
import { listBulgular } from '../db/stores/bulgu/findings.ts';
import { testAnalyses } from '../testing/test-analyses.ts';
import { reportText } from '../testing/test-reports.ts';
import { testTwoYears } from '../testing/two-years.ts';

// Each row has a report, its extra parameters and a pattern. The "s" flag lets a pattern run
// across line breaks, so it checks that the parts appear in this order, not that they share a
// line.
test.each([
  [HESAP_RISK_REPORT_CODE, {}, /15 hesap 25 kuralla tarandı.*En riskli hesap 120/s],
  [
    RISK_KURALLARI_REPORT_CODE,
    {},
    /Nakit akışı kalitesi uyarısı.*Aktif toplamı: mizan ↔ mali tablo.*1\.380\.000,00/s,
  ],
  // 200.000 of debt in foreign money uses up the profit of 75.000 at 37,5 %.
  [
    STRES_TESTLERI_REPORT_CODE,
    { ypTutar: '-200000', ypKaynak: 'Dipnot 24' },
    /Kur %37,5 yükselirse eşik aşılır/,
  ],
  [TREND_KPI_REPORT_CODE, {}, /en büyük değişimler: .*gün.*Cari Oran 1,30 1,17/is],
])('the report %s shows the figures of its screen and records no finding', async (code, more, expected) => {
  const { core, owner, companyId } = await testTwoYears();
  // Reads the total and not the rows, so a limit of 1 is enough to notice any added finding.
  const stored = () => listBulgular(core.database.db, {}, { limit: 1, offset: 0 }).total;
  const before = stored();
  expect(await reportText(owner, code, { sirket: companyId, ...more })).toMatch(expected);
  expect(stored()).toBe(before);
});

test('without an analysis the report on risk rules judges nothing', async () => {
  // This company has no books at all, so the report has to say that data is missing instead of
  // giving a level.
  const { owner, companyId } = await testAnalyses();
  expect(await reportText(owner, RISK_KURALLARI_REPORT_CODE, { sirket: companyId })).toMatch(
    /Düzey Veri eksik.*tamamlanmış analizi yok/,
  );
});

// The Turkish and the plain decimal form mean the same position and have to lead to the same 37,5
// %.
test.each(['-200.000,00', '-200000.00'])('the stress report reads the position %s', async (ypTutar) => {
  const { owner, companyId } = await testTwoYears();
  const params = { sirket: companyId, ypTutar, ypKaynak: 'Dipnot 24' };
  expect(await reportText(owner, STRES_TESTLERI_REPORT_CODE, params)).toMatch(/Kur %37,5 yükselirse/);
});
