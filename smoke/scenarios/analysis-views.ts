/*
 * Four scenarios follow figures from their entry to what the user gets to see: a tax return's
 * activity code, the account risk report, half-year ratios and the printout for currency support.
 * The first three load a document or a sample and work with the run it gives, while the last one
 * enters its sale through the router. Each works in a company named for it, selected before the
 * window is used. Expected values are read from the router, the window or a saved report.
 */
import { readFileSync } from 'node:fs';
import { atlasOpenPeriodLines } from '#main/calistirma/samples/atlas-lines.ts';
import { HESAP_RISK_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportFormat } from '#shared/rapor/formats.ts';
import { DOVIZ_DONUSUM_REPORT_CODE, DOVIZ_DONUSUM_ROUTE } from '#shared/tesvik/doviz/yerler.ts';
import { clickSelector, waitForSelector } from '../actions/fields.ts';
import { savedFile, saveReport, textOfPage } from '../actions/report-window.ts';
import { checkScreens } from '../actions/screens.ts';
import { analyzeMizanFile } from '../actions/uploads.ts';
import { inEachView } from '../actions/views.ts';
import { buildTextPdf } from '../fixtures/text-pdf.ts';
import { mizanCsv } from '../fixtures/trial-balance.ts';
import { waitUntil } from '../probes.ts';
import { newPeriod, ownCompany, select } from '../scene/company.ts';
import { sampleCompany } from '../scene/sample-company.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

/**
 * One value in three places: the suggestion's selector, the return's text, where it stands without
 * dots as 620101, and the code expected on the card at the end.
 */
const BEYANNAME_CODE = '62.01.01';
const SUGGESTION = `[data-nace-oneri="${BEYANNAME_CODE}"]`;

/** Without the Turkish letters, which the page's font lacks. */
const CORPORATE_RETURN = [
  'KURUMLAR VERGISI BEYANNAMESI',
  'Vergilendirme Donemi 01.01.2025 - 31.12.2025',
  `Faaliyet Kodu ${BEYANNAME_CODE.replaceAll('.', '')}`,
  'Ticari Bilanco Kari 50.000,00',
  'BILANCO (AYRINTILI) Onceki Donem (2024) Cari Donem (2025)',
  'I. DONEN VARLIKLAR 100.000,00 350.000,00',
  'A. Hazir Degerler 100.000,00 350.000,00',
  '1. Kasa 100.000,00 350.000,00',
  'AKTIF TOPLAMI 100.000,00 350.000,00',
  'V. OZ KAYNAKLAR 100.000,00 350.000,00',
  'A. Odenmis Sermaye 100.000,00 300.000,00',
  '1. Sermaye 100.000,00 300.000,00',
  'F. Donem Net Kari (Zarari) 0,00 50.000,00',
  'PASIF TOPLAMI 100.000,00 350.000,00',
  'GELIR TABLOSU',
  'A. Brut Satislar 0,00 50.000,00',
  '1. Yurtici Satislar 0,00 50.000,00',
  'DONEM NET KARI VEYA ZARARI 0,00 50.000,00',
];

/** The activity code of a tax return is offered for the company's card. */
export async function beyannameNace(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const companyId = await ownCompany(scene, { name: 'Beyanname Veren A.Ş.' });
  const periodId = await newPeriod(scene, companyId, 2025);
  const { run } = await analyzeMizanFile(
    scene,
    { companyId, periodId },
    'kurumlar-beyannamesi-2025.pdf',
    buildTextPdf(CORPORATE_RETURN),
    'Smoke testi: beyanname',
  );
  await select(scene, companyId, periodId);
  scene.check('kod önerildi', await openBeyanname(scene, run.id));
  await new User(window).presses('Şirket kartına yaz', SUGGESTION);
  await waitUntil(window, `document.querySelector('${SUGGESTION}') === null`);
  // Read after the suggestion has left the page, so that the write has had time to arrive; the
  // check below then judges the stored code, not the screen.
  const { naceCode } = await scene.call('companies.get', { id: companyId });
  scene.check('şirket kartındaki kod', naceCode, BEYANNAME_CODE);
}

async function openBeyanname({ stage: { window } }: Scene, runId: string): Promise<boolean> {
  const button = '[data-beyanname-nace-oner]';
  await new User(window).opens(`/uyum/beyanname-analizi?calistirma=${runId}`);
  // Stops at the first thing that doesn't appear or can't be clicked, so false here means that no
  // suggestion was reached.
  return (
    (await waitForSelector(window, button)) &&
    (await clickSelector(window, button)) &&
    waitForSelector(window, SUGGESTION)
  );
}

/**
 * Eight tabs of one screen and three screens beside it, eleven addresses in all.
 */
const AUDIT_SCREENS = [
  ...['ozet', 'vdk', 'gib', 'gostergeler', 'benford', 'savunma', 'aksiyon', 'yazi'].map(
    (tab) => `/uyum/denetim-riski?sekme=${tab}`,
  ),
  '/uyum/denetim-rehberi',
  '/uyum/risk-masasi',
  '/analiz/hesap-risk-taramasi',
];

/** The account scan names the riskiest account in its report; the audit screens fit the smallest window with its findings. */
export async function hesapRiski(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const { companyId, periodId, runId } = await sampleCompany(
    scene,
    { name: 'Genel Değerlendirme A.Ş.' },
    'Smoke testi: genel değerlendirme şirketi',
  );
  // The parameter yorumlar is the one difference between the two reports that are compared below.
  const report = async (yorumlar: 'evet' | 'hayir') => {
    const params = { sirket: companyId, calistirma: runId, yorumlar };
    // Without as const the format would widen to string.
    const input = { code: HESAP_RISK_REPORT_CODE, format: 'html', params } as const;
    const { fileName } = await saveReport(scene, input, 'Hesap Risk Taraması raporu kaydedilmedi.');
    return textOfPage(readFileSync(savedFile(scene, fileName), 'utf8'));
  };
  // 400.000 of balances that add up to 90.680.000.
  const scanned = 'Yüksek 1 %0,4';
  const riskiest = 'En riskli hesap 131 Ortaklardan Alacaklar';
  // Gives a pair for each report: has it the scan's figures, has it the sentence on the riskiest
  // account.
  const seen = [await report('evet'), await report('hayir')].map((text) =>
    [scanned, riskiest].map((words) => text.includes(words)),
  );
  // The figures must stand in both; the sentence belongs to the commentary, so without it the
  // second pair ends in false.
  scene.check('yorumlu ve yorumsuz rapor', seen, [
    [true, true],
    [true, false],
  ]);

  await select(scene, companyId, periodId);
  await inEachView(
    window,
    (view) => checkScreens(scene, view, AUDIT_SCREENS, `smoke-${scene.shortName}-${view}-`),
    ['min'],
  );
}

/** Half a year's ratios are shown as a year would give them and, when asked, as they are. */
export async function donemselGorunum(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const companyId = await ownCompany(scene, { name: 'Dönemsel Görünüm A.Ş.' });
  // Six months, so a year's figure is twice the period's: 3.050.000 / 37.070.000 is 0,0823 and,
  // doubled before rounding, 0,1646.
  const { id: periodId } = await scene.call('periods.create', { companyId, year: 2025, interimMonths: 6 });
  const { run } = await analyzeMizanFile(
    scene,
    { companyId, periodId },
    'wp75-mizan-2025-06.csv',
    mizanCsv(atlasOpenPeriodLines()),
    'Smoke testi: dönemsel görünüm',
  );
  // Half a year's profit of 3.050.000 on assets of 37.070.000.
  const { ratios } = await scene.call('analiz.oranlar', { runId: run.id });
  const onAssets = ratios.find(({ code }) => code === 'ROA');
  // A ratio that isn't there becomes NaN and fails the comparison.
  scene.check(
    'aktif kârlılığı',
    [onAssets?.value.value, onAssets?.periodValue].map((value) => Number(value).toFixed(4)),
    ['0.1646', '0.0823'],
  );
  await select(scene, companyId, null);
  const user = new User(window);
  await user.opens('/analiz/oranlar');
  const card = 'article[aria-label="Aktif Kârlılığı (ROA)"]';
  await scene.shows('yıllıklandırılmış', user.sees('%16,5', card));
  // The screen opens with the annualised figure; this press changes the same card to the period's
  // own 8,2 percent.
  await user.presses('Dönemsel');
  await scene.shows('dönemsel', user.sees('%8,2', card));
}

/** The support for foreign currency that was sold, as it is printed for the bank. */
export async function dovizDonusumDestegi(scene: Scene): Promise<void> {
  const companyId = await ownCompany(scene, { name: 'Döviz Satan A.Ş.' });
  await select(scene, companyId, null);
  // Minor amounts count hundredths: 900_000_00 stands for 900.000,00.
  const { id: fileId } = await scene.call('dovizDonusum.dosyaKaydet', {
    companyId,
    label: 'Aralık satışları',
    formDate: '2026-11-01',
    netSalesMinor: 900_000_00,
    denominatorMinor: 1_000_000_00,
    noItemsConfirmed: true,
  });
  await scene.call('dovizDonusum.islemKaydet', {
    companyId,
    fileId,
    kind: 'ihracat',
    saleDate: '2026-12-01',
    currency: 'USD',
    amountMinor: 12_345_00,
    rate: '40.5',
  });
  // The report is saved anew for each format, and the path given back is what the checks read.
  const reportOf = async (format: ReportFormat) => {
    const input = { code: DOVIZ_DONUSUM_REPORT_CODE, format, params: { sirket: companyId, dosya: fileId } };
    const { fileName } = await saveReport(scene, input, 'Döviz dönüşüm desteği raporu kaydedilmedi.');
    return savedFile(scene, fileName);
  };
  // A PDF starts with these five characters; what the report says is checked in the HTML further
  // down.
  scene.check(
    'PDF',
    readFileSync(await reportOf('pdf'))
      .subarray(0, 5)
      .toString(),
    '%PDF-',
  );
  // 12.345 dollars at 40,5.
  const user = new User(scene.stage.window);
  await user.opens(DOVIZ_DONUSUM_ROUTE);
  await user.presses('İşlem geçmişi');
  await scene.shows('ekrandaki satış', user.sees('499.972,50 ₺', 'main'));
  // 12.345,00 × 40,5 = 499.972,50, the same amount that the screen showed.
  const text = textOfPage(readFileSync(await reportOf('html'), 'utf8'));
  scene.check('satışın TL karşılığı', text.includes('12.345,00 $ 40,5 (1 USD) 499.972,50 ₺'));
}
