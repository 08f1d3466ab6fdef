/*
 * Checks the eligibility evaluation, its report and the report on saved assessments, mostly
 * through signed-in users so that routing, rights and rendering take part. One shared input runs
 * through the first two tests; its figures are chosen so that the expected shares can be worked
 * out by hand. The later tests set the clock or store records themselves, each on a core of its
 * own.
 */
import { expect, test } from 'vitest';
import { eligibilityReportParams } from '#shared/tesvik/veri/eligibility-report.ts';
import {
  TESVIK_ASSESSMENTS_REPORT_CODE,
  TESVIK_ELIGIBILITY_REPORT_CODE,
} from '#shared/tesvik/veri/report-code.ts';
import {
  eligibilityInputFromReportParams,
  eligibilityInputSchema,
} from '#shared/tesvik/yatirim/uygunluk/input.ts';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { incentiveAssessments } from '../../db/schema/index.ts';
import { testCore } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';

/**
 * Amounts are in minor units: 50_000_000_50 is 50.000.000,50 lira, and the odd half lira shows up
 * any rounding in the shares. The province is in lower case and the region says 5 on purpose; the
 * tests below expect "Konya" and region 2 from the lists.
 */
const input = eligibilityInputSchema.parse({
  province: 'konya',
  district: 'Çumra',
  region: 5,
  industrialZone: true,
  investmentMinor: 50_000_000_50,
  naceCode: '26.11',
  priorityClause: 'b',
  declaredTechnology: 'yuksek',
  preApplicationSpending: true,
  annualTaxableBaseMinor: 8_000_000_00,
  discountRate: '0.361250',
});

test('the report evaluates what the screen has evaluated', () => {
  const params = eligibilityReportParams(input);
  // The rate loses its trailing zeros, 0.361250 becoming 36,125, while 0.400000 further down keeps
  // two decimals as 40,00.
  expect(params).toMatchObject({ il: 'Konya', tutar: '50.000.000,50', iskonto: '36,125' });
  // The way back from the report parameters must give the same input, apart from the province's
  // spelling; otherwise screen and report would judge different investments.
  expect(eligibilityInputFromReportParams(params)).toEqual({ ...input, province: 'Konya' });
  // A region of 0 and a missing amount both become empty text, not a printed zero.
  expect(eligibilityReportParams({ discountRate: '0.400000', region: 0 })).toMatchObject({
    iskonto: '40,00',
    bolge: '',
    tutar: '',
  });
});

test('a report tells each programme’s contribution with its reasons and legal values', async () => {
  const core = await testCore({ seeded: true });
  const owner = await core.signedIn('sahip');
  // Changes are spread last, so a test can blank or add a single parameter and keep the others.
  const read = (changes = {}) =>
    reportText(owner, TESVIK_ELIGIBILITY_REPORT_CODE, { ...eligibilityReportParams(input), ...changes });
  const { id: sirket } = await owner.call('companies.create', { code: 'ADA', name: 'Ada Yatırım' });
  const text = await read({ sirket });
  for (const part of [
    'Şirket: ADA · Ada Yatırım',
    'Konya EK-2 tablosuna göre 2. bölgededir.',
    // Technology: half of the investment; the target programme: a fifth.
    '25.000.000,25',
    '10.000.000,10',
    'Müracaat tarihinden önceki harcamalar',
    'Kullanılan yasal parametreler',
  ])
    expect(text).toContain(part);
  // An empty amount must stop the report with a message naming the field, rather than yield an
  // assessment of nothing.
  await expect(read({ tutar: '' })).rejects.toMatchObject({
    details: { issues: [{ message: 'Sabit yatırım tutarı (₺) seçilmelidir.' }] },
  });
  // Blanking the base leaves the discount rate filled in, and one without the other is refused.
  await expect(read({ matrah: '' })).rejects.toThrow('yıllık matrah ve iskonto oranı birlikte');
});

test('the lists of the decision know the day; an evaluation without a base has no worth', async () => {
  // The clock stands on the last application day, which must still count as open; moving it to the
  // next day below turns expired to true.
  const core = await testCore({ seeded: true, now: '2026-12-31T09:00:00.000Z' });
  const user = await core.signedIn('izleyici');
  const { provinces, earthquake, unresolvedParameters } = await user.call('tesvik.reference', {});
  expect(provinces.filter((province) => province.earthquake)).toHaveLength(11);
  expect(earthquake.expired).toBe(false);
  expect(unresolvedParameters).toEqual([]);
  core.setNow('2027-01-01T09:00:00.000Z');
  expect((await user.call('tesvik.reference', {})).earthquake.expired).toBe(true);

  const result = await user.call('tesvik.eligibility', { province: 'Hatay', investmentMinor: 9_000_000_00 });
  expect(result.region).toBe(5);
  // Usage and present value of all programmes are gathered into one Set. Equality with a Set
  // holding just null proves that none has a figure, and also that there was at least one
  // programme.
  const worth = result.programs.flatMap(({ usage, presentValue }) => [usage, presentValue]);
  expect(new Set(worth)).toEqual(new Set([null]));
});

test('saved assessments are judged anew, only those of the user’s companies, and none without an amount', async () => {
  const core = await testCore({ seeded: true });
  const owner = await core.signedIn('sahip');
  const repo = systemContext(core.database.db, '2026-01-15T09:00:00.000Z');
  // Creates a company of its own for each assessment, so that access by company can be told apart
  // later, and returns the company's id.
  const save = async (code: string, title: string, investmentMinor: number | null) => {
    const { id: companyId } = await owner.call('companies.create', { code, name: `${code} A.Ş.` });
    saveWithHistory(
      incentiveAssessments,
      { companyId, title, investmentMinor, province: 'Hatay', naceCode: '25.99', naceVerified: true },
      repo,
    );
    return companyId;
  };
  const own = await save('ADA', 'Döküm hattı', 9_000_000_00);
  // Without an amount this record has no verdict, yet it must still appear with its notice and its
  // next step.
  await save('DENIZ', 'Soğuk depo', null);
  const all = await reportText(owner, TESVIK_ASSESSMENTS_REPORT_CODE, {});
  expect(all).toContain('Uygun görünen: Hedef Yatırımlar Teşvik Sistemi.');
  expect(all).toContain('Yatırım tutarı girilmediği için değerlendirilemedi.');
  expect(all).toContain('Soğuk depo: Sabit yatırım tutarını girin.');

  // This reader reaches only the first company, so the second company's record must be missing
  // from the same report.
  const reader = await core.signedIn('finans', { companyIds: [own], allCompanies: false });
  expect(await reportText(reader, TESVIK_ASSESSMENTS_REPORT_CODE, {})).not.toContain('Soğuk depo');
});
