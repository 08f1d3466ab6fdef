// The main road through the router: a trial balance becomes ratios, findings and a forecast.

import {
  atlasMizanLines,
  atlasOpenPeriodLines,
  atlasPreviousOpenPeriodLines,
} from '#main/calistirma/samples/atlas-lines.ts';
import { kredi } from '#renderer/karar/hesap/araclar/credit.ts';
import { requestOf } from '#renderer/karar/hesap/form/request.ts';
import { toJpeg } from '../actions/picture.ts';
import { analyzeMizanFile, pickFixture } from '../actions/uploads.ts';
import { scannedPdf } from '../fixtures/scanned-pdf.ts';
import { mizanCsv } from '../fixtures/trial-balance.ts';
import { afterPaint } from '../probes.ts';
import { newPeriod, ownCompany, select } from '../scene/company.ts';
import { sampleCompany } from '../scene/sample-company.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

/**
 * Takes the first period of the list, so it is the newest only as far as the router lists them in
 * that order; a company without periods ends the step.
 */
async function latestPeriod(scene: Scene) {
  const [period] = await scene.call('periods.list', { companyId: scene.stage.companyId });
  if (!period) throw new Error('Smoke analiz adımı için mali dönem yok.');
  return period;
}

/** The closed year gives every ratio; only the open one, which still has its income, gives a forecast. */
export async function smokeAnalysisStep(scene: Scene): Promise<void> {
  const { companyId } = scene.stage;
  const { id: periodId, year } = await latestPeriod(scene);
  const { draft, run } = await analyzeMizanFile(
    scene,
    { companyId, periodId },
    'atlas-mizan-2025.csv',
    mizanCsv(atlasMizanLines()),
    'Smoke testi: Zodoz altın veri seti',
  );
  // Minor units: 45.340.000,00 of debits over 35 rows. A wrong reading of the file shows here,
  // before any ratio is judged.
  const { rowCount, totalDebitMinor } = draft;
  scene.check('mizan', { rowCount, totalDebitMinor }, { rowCount: 35, totalDebitMinor: 45_340_000_00 });
  const { ratios } = await scene.call('analiz.oranlar', { runId: run.id });
  scene.check('oran sayısı', ratios.length, 28);
  // 18.420.000 of current assets against 12.970.000 of short-term debts.
  const current = ratios.find(({ code }) => code === 'CARI_ORAN');
  scene.check('cari oran', Number(current?.value.value).toFixed(4), '1.4202');
  // Asks for findings from ratios alone, since the check below compares the whole list: a second
  // title fails it as much as a missing one.
  const { items } = await scene.call('bulgu.liste', { companyId, periodId, sourceTypes: ['oran'] });
  // 3.050.000 of profit on 16.400.000 of equity.
  const titles = items.map(({ title }) => title);
  scene.check('zayıf tek oranın bulgusu', titles, ['Özkaynak Kârlılığı (ROE): "Kritik" bant']);
  // Comes after the findings, which are asked by period: it analyses a second trial balance into
  // the same one.
  await forecastFromOpenPeriod(scene, { companyId, periodId }, year);
}

/**
 * Shares are decimal strings, so 0.25 is a quarter; capexMinor counts hundredths and stands for
 * 1.000.000,00.
 */
const GROWTH_OF_A_QUARTER = {
  salesGrowth: '0.25',
  grossMargin: '0.3',
  opexPct: '0.1',
  amortRate: '0.1',
  interestRate: '0.4',
  payoutRatio: '0',
  dso: 80,
  dio: 120,
  dpo: 90,
  capexMinor: 1_000_000_00,
};

async function forecastFromOpenPeriod(
  scene: Scene,
  place: { companyId: string; periodId: string },
  startYear: number,
): Promise<void> {
  const { companyId } = place;
  // A function, because it is asked twice: the answer must change once the open trial balance is
  // analysed.
  const options = async () => {
    const { bases, runs } = await scene.call('karar.forecastOptions', { companyId });
    return { available: bases.find(({ kind }) => kind === 'analiz')?.available, newest: runs[0]?.runId };
  };
  // The closed year's run exists by now, yet it is neither offered as a base nor listed among the
  // runs.
  scene.check('kapanmış yıl temel olamaz', await options(), { available: false, newest: undefined });
  const { run } = await analyzeMizanFile(
    scene,
    place,
    'atlas-mizan-2025-acik-donem.csv',
    mizanCsv(atlasOpenPeriodLines()),
    'Smoke testi: Zodoz açık dönem mizanı',
  );
  scene.check('açık yıl temel olur', await options(), { available: true, newest: run.id });
  const forecast = await scene.call('karar.forecastRun', {
    companyId,
    startYear,
    base: 'analiz',
    runId: run.id,
    yearCount: 2,
    assumptions: GROWTH_OF_A_QUARTER,
  });
  const { available, baseCheck, years } = forecast;
  const base = { available, balanced: baseCheck.balanced, assets: baseCheck.assets };
  scene.check('tahminin temeli', base, { available: true, balanced: true, assets: '37070000.00' });
  // The year's 28.000.000 and a quarter more, twice.
  const sales = years.map(({ year, income }) => [year, income.netSales].join(': '));
  // 28.000.000 × 1,25 = 35.000.000, and × 1,25 again = 43.750.000. The years count on from the
  // base, so 2025 gives 2026 and 2027.
  scene.check('tahmini satışlar', sales, [`${startYear + 1}: 35000000`, `${startYear + 2}: 43750000`]);
}

/** What the window shows, printed and scanned, is read again. */
export async function taranmisBelge(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const { companyId, periodId } = await sampleCompany(scene, { name: 'Taranan Belge A.Ş.' });
  await select(scene, companyId, periodId);
  const user = new User(window);
  await user.opens('/analiz/mali-tablolar');
  // The figures must be on the screen before the table is copied, or the paper would hold an
  // unfinished one.
  await user.reads({ 'Aktif (Varlıklar) Toplamı': ['37.070.000,00'] });
  // On paper the statement stands alone.
  await window.run(`(() => {
    const paper = document.createElement('div');
    paper.id = 'kagit';
    paper.style = 'position: fixed; inset: 0; z-index: 9999; background: white; padding: 24px';
    paper.append(document.querySelector('main table').closest('.grid').cloneNode(true));
    document.body.append(paper);
  })()`);
  // The capture takes what is painted, so the paper has to be drawn first; it can be removed once
  // the picture is made.
  await afterPaint(window);
  const page = await toJpeg(window, await window.capturePng());
  await window.run(`document.getElementById('kagit').remove()`);
  // Puts the PDF in place for the open call, which names no file itself, so this has to come
  // first.
  pickFixture(scene, 'taranmis-ornek.pdf', scannedPdf(page));
  const opened = await scene.call('analizYukleme.dosyaAc', {
    companyId,
    kind: 'dosya',
    jobId: scene.jobId('ocr'),
  });
  if (opened.status !== 'ok') throw new Error('Taranmış belge açılamadı.');
  const { token, ocr, previewLines } = opened.session;
  // Without this flag the amounts below could have been right without any recognition.
  scene.check('OCR ile okundu', ocr);
  // Finds the line by the end of its name, so characters read in front of it don't matter. A debit
  // of 0.00 counts as none and gives way to the credit.
  const amountOf = (name: string) => {
    const line = previewLines.find(({ accountName }) => accountName.endsWith(name));
    return line && Number(line.debitBalance) ? line.debitBalance : line?.creditBalance;
  };
  scene.check(
    'okunan tutarlar',
    ['Maddi Duran Varlıklar', 'Ödenmiş Sermaye', 'Geçmiş Yıllar Kârları'].map(amountOf),
    ['18350000.00', '8000000.00', '4150000.00'],
  );
  await scene.call('analizYukleme.kapat', { token });
  const kept = await scene.call('analizYukleme.liste', { companyId });
  // The one that stays is the sample company's own; the scanned document was opened and closed
  // without being kept.
  scene.check('kapatılan belge mizan olmaz', kept.length, 1);
}

/** Two years side by side: each amount stands beside that of the year before. */
export async function smokeComparisonCompany(scene: Scene): Promise<void> {
  const companyId = await ownCompany(scene, {
    code: 'KRS',
    name: 'Karşılaştırma Smoke A.Ş.',
    groupRole: 'bagli',
    naceCode: '28.99',
  });
  // 2024 comes first, so that it is there when 2025 is analysed; newPeriod runs before the upload,
  // as its id is an argument.
  await analyzeMizanFile(
    scene,
    { companyId, periodId: await newPeriod(scene, companyId, 2024) },
    'atlas-mizan-2024-acik-donem.csv',
    mizanCsv(atlasPreviousOpenPeriodLines()),
    'Smoke testi: Zodoz 2024 mizanı',
  );
  const { run } = await analyzeMizanFile(
    scene,
    { companyId, periodId: await newPeriod(scene, companyId, 2025) },
    'atlas-mizan-2025-karsilastirma.csv',
    mizanCsv(atlasOpenPeriodLines()),
    'Smoke testi: Zodoz 2025 mizanı',
  );
  const { incomeStatement } = await scene.call('analiz.tablolar', { runId: run.id });
  const sales = incomeStatement.lines.find(({ itemCode }) => itemCode === 'GT.NET_SATIS');
  // Only the run of 2025 was asked for; 24.000.000 reaches it from the trial balance of 2024.
  scene.check('net satışlar', [sales?.current.value, sales?.previous?.value], ['28000000', '24000000']);
}

/**
 * Code, name, debit and, where there is one, credit. Both sides add up to 6.043.650,75, so a
 * changed amount needs its counterpart. Amounts with kuruş are strings. No stock account is among
 * them, which the last check of the company relies on.
 */
const SERVICE_COMPANY = [
  ['100', 'Kasa', '42350.25'],
  ['102', 'Bankalar', 615_800],
  ['120', 'Alıcılar', '1240500.5'],
  ['255', 'Demirbaşlar', 380_000],
  ['257', 'Birikmiş Amortismanlar (-)', 0, 95_000],
  ['320', 'Satıcılar', 0, '210400.75'],
  ['360', 'Ödenecek Vergi ve Fonlar', 0, 88_250],
  ['500', 'Sermaye', 0, 1_000_000],
  ['600', 'Yurt İçi Satışlar', 0, 4_650_000],
  ['622', 'Satılan Hizmet Maliyeti (-)', 3_120_000],
  ['632', 'Genel Yönetim Giderleri (-)', 645_000],
] as const;

/** A company without stocks isn't judged by how fast it turns them over. */
export async function smokeServiceCompany(scene: Scene): Promise<void> {
  const companyId = await ownCompany(scene, {
    code: 'HZM',
    name: 'Hizmet Smoke A.Ş.',
    groupRole: 'bagli',
  });
  const { run } = await analyzeMizanFile(
    scene,
    { companyId, periodId: await newPeriod(scene, companyId, 2025) },
    'hizmet-mizan-2025.csv',
    mizanCsv(
      SERVICE_COMPANY.map(([accountCode, accountName, debitBalance, creditBalance = 0]) => ({
        accountCode,
        accountName,
        debitBalance,
        creditBalance,
      })),
    ),
    'Smoke testi: hizmet mizanı',
  );
  const { incomeStatement } = await scene.call('analiz.tablolar', { runId: run.id });
  const grossProfit = incomeStatement.lines.find(({ itemCode }) => itemCode === 'GT.BRUT_KAR');
  // 4.650.000 of sales less 3.120.000 of service cost.
  scene.check('brüt kâr', grossProfit?.current.value, '1530000');
  const { ratios } = await scene.call('analiz.oranlar', { runId: run.id });
  const stockDays = ratios.find(({ code }) => code === 'DIO');
  // No value at all, rather than zero days, and the reason beside it.
  scene.check(
    'stokta kalma süresi',
    [stockDays?.value.value, stockDays?.missing],
    [null, 'işletmede dönem sonu stok bulunmuyor'],
  );
}

/** The loan that the help tells of, with the instalment and the total that stand there. */
export async function smokeHesapStep(scene: Scene): Promise<void> {
  const { companyId } = scene.stage;
  // Built from the calculator's own example by the form's code, so a changed example changes the
  // amounts expected below.
  const { request } = requestOf(kredi, kredi.example());
  if (!request) throw new Error('Kredi örneği eksik.');
  const { errors, figures, tables } = await scene.call('hesap.kredi', { ...request.input, companyId });
  const amountOf = (name: string) => figures.find(({ key }) => key === name)?.figure.value;
  scene.check('girdi hataları', errors, []);
  scene.check('taksit', amountOf('taksit'), '9455.96');
  // The last instalment takes the kuruş that rounding left over.
  scene.check('toplam ödeme', amountOf('toplamOdeme'), '113471.53');
  // Twelve times 9.455,96 is 113.471,52, a kuruş short of the total, so the twelfth row carries
  // 9.455,97.
  scene.check('ödeme planı', tables.find(({ key }) => key === 'plan')?.rows.length, 12);
  const saved = await scene.call('hesap.kaydet', { companyId, title: 'Kitapçık kredi örneği', request });
  // Saving takes the request and not the figures, so what is stored must come out the same as what
  // was just calculated.
  scene.check('saklanan sonuç', saved.result?.figures, figures);
}
