/*
 * Checks that the chosen company and period decide which figures the screens show, and that the
 * choice survives or is replaced as expected when the window reloads. The scenarios upload small
 * trial balances through the same helper, choose a company or period, and then read the top bar or
 * a financial screen. Each uses amounts of its own, so a figure left over from another company
 * would be noticed. The last scenario checks how the upload itself reads its columns.
 */
import { D } from '#shared/money/decimal.ts';
import { choosePaletteRow, openPalette } from '../actions/palette.ts';
import { analyze, mizanYukle } from '../actions/uploads.ts';
import { csv, type MizanRow, mizanCsv } from '../fixtures/trial-balance.ts';
import { reloadAndWait } from '../probes.ts';
import { newPeriod, ownCompany, select } from '../scene/company.ts';
import type { Scene } from '../scene/scene.ts';
import { baglamYaz } from '../set-up.ts';
import { User } from '../user.ts';

/**
 * Evaluated in the page as text; the doubled backslash leaves \s for the expression there. With
 * white space folded, a name and the year after it can be searched for as one string.
 */
const TOP_BAR = `document.querySelector('[data-zv="ustcubuk"]').innerText.replace(/\\s+/g, ' ')`;
const TOTAL = 'Aktif (Varlıklar) Toplamı';

/** A company whose whole wealth is its cash; a part of it may be owed to suppliers. */
async function analysedYear(
  scene: Scene,
  companyId: string,
  year: number,
  cash: string,
  debts = '0',
): Promise<string> {
  const periodId = await newPeriod(scene, companyId, year);
  // The capital takes up what the debts leave, so that the two sides agree: 5.000 of cash with
  // 1.250 owed gives 3.750. The subtraction is done in decimals, so amounts such as 1500.25 stay
  // exact.
  const text = mizanCsv([
    { accountCode: '100', accountName: 'Kasa', debitBalance: cash, creditBalance: 0 },
    { accountCode: '320', accountName: 'Satıcılar', debitBalance: 0, creditBalance: debts },
    { accountCode: '500', accountName: 'Sermaye', debitBalance: 0, creditBalance: D(cash).minus(debts) },
  ]);
  // The upload only gives a draft. The analysis has to follow before the period has figures to
  // show, and the caller gets the period's id to select it by.
  const draft = await mizanYukle(scene, { companyId, periodId }, `${scene.shortName}-${year}.csv`, text);
  await analyze(scene, draft.id);
  return periodId;
}

/** The figures on the screen are those of the chosen period. */
export async function donemSecimi(scene: Scene): Promise<void> {
  const companyId = await ownCompany(scene, { name: 'İki Dönem A.Ş.' });
  const first = await analysedYear(scene, companyId, 2024, '1500.25');
  // Both years are analysed before the first is looked at, so the first screen has to leave out
  // 2025 although its figures exist.
  const second = await analysedYear(scene, companyId, 2025, '2750.5');
  const user = new User(scene.stage.window);
  await select(scene, companyId, first);
  await user.opens('/analiz/mali-tablolar');
  await scene.shows('ilk dönem', user.reads({ [TOTAL]: ['1.500,25'] }));
  await select(scene, companyId, second);
  await user.opens('/analiz/mali-tablolar');
  // The later year also shows the one before it, in this order; the first period had a single
  // amount.
  await scene.shows('ikinci dönem', user.reads({ [TOTAL]: ['2.750,50', '1.500,25'] }));
}

/** The bar names the chosen company and period, and the ratios are theirs. */
export async function secilenDonem(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const companyId = await ownCompany(scene, { name: 'Seçilen Dönem A.Ş.' });
  // 3.000 against 1.500, and 5.000 against 1.250.
  const periods = {
    2024: { periodId: await analysedYear(scene, companyId, 2024, '3000', '1500'), ratio: '2,00' },
    2025: { periodId: await analysedYear(scene, companyId, 2025, '5000', '1250'), ratio: '4,00' },
  };
  const user = new User(window);
  // Object.entries gives the years as text, in ascending order, which is the form that the bar and
  // the check names need.
  for (const [year, { periodId, ratio }] of Object.entries(periods)) {
    await select(scene, companyId, periodId);
    const bar = await window.run<string>(TOP_BAR);
    scene.check(`${year} üst çubukta`, bar.includes(`Seçilen Dönem A.Ş. ${year}`));
    await user.opens('/analiz/oranlar');
    // The search is limited to the header of the one ratio's card, since a short text such as 2,00
    // could also stand elsewhere on the page.
    await scene.shows(`${year} cari oranı`, user.sees(ratio, 'article[aria-label="Cari Oran"] header'));
  }
}

/** A choice written down by another window holds from the next start on. */
export async function sonrakiAcilis(scene: Scene): Promise<void> {
  const { window, core } = scene.stage;
  const companyId = await ownCompany(scene, { name: 'Sonraki Açılış A.Ş.' });
  await analysedYear(scene, companyId, 2025, '7250.75');
  // The window is first put on the scene's own company. Otherwise it might already show the new
  // one, and the check before the reload would prove nothing.
  await select(scene, scene.stage.companyId);
  // Without a period the choice covers the whole company, which the bar shows as 'Tüm dönemler'
  // after the reload.
  await baglamYaz(window, core, { companyId, periodId: null });
  const bar = () => window.run<string>(TOP_BAR);
  scene.check('açık pencere değişmez', (await bar()).includes('Smoke Deneme A.Ş.'));
  await reloadAndWait(window, 'ana');
  scene.check('yeni açılış', (await bar()).includes('Sonraki Açılış A.Ş. Tüm dönemler'));
  const user = new User(window);
  await user.opens('/analiz/mali-tablolar');
  await scene.shows('şirketin toplamı', user.reads({ [TOTAL]: ['7.250,75'] }));
}

/** The palette leads to the figures of the company at hand. */
export async function paletleRakama(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const companyId = await ownCompany(scene, { name: 'Paletten Gelen A.Ş.' });
  // The inner call finishes first: the year is uploaded and analysed, and its period id then goes
  // to select.
  await select(scene, companyId, await analysedYear(scene, companyId, 2025, '4321.75'));
  await openPalette(window, 'mali tablolar', 'Mali tablolar');
  await choosePaletteRow(window);
  await scene.shows('şirketin toplamı', new User(window).reads({ [TOTAL]: ['4.321,75'] }));
}

/** A window that has forgotten its company opens the first one, and keeps the next choice again. */
export async function unutulanSecim(scene: Scene): Promise<void> {
  const { window } = scene.stage;
  const user = new User(window);
  const companyId = await ownCompany(scene, { name: 'Unutulan Seçim A.Ş.' });
  await newPeriod(scene, companyId, 2025);
  await select(scene, companyId);
  // Object.keys returns a finished list, so removing entries during the loop skips none. The
  // reload has to come afterwards, for the window to start without the stored choice.
  await window.run(`Object.keys(localStorage)
    .filter((key) => key.startsWith('zv.baglam'))
    .forEach((key) => localStorage.removeItem(key))`);
  await reloadAndWait(window, 'ana');
  const [first] = await scene.call('companies.list', {});
  // If the new company were itself the first in the list, the check after this couldn't tell a
  // forgotten choice from a kept one.
  scene.check('ilk şirket başkasıdır', first && first.id !== companyId);
  await scene.shows('ilk şirket açıldı', user.sees(first?.name ?? '?', '[data-sirket-secici]'));
  await select(scene, companyId);
  await scene.shows('yeni seçim', user.sees('Unutulan Seçim A.Ş.', '[data-sirket-secici]'));
}

/**
 * The columns are code, name, debit total, credit total, debit balance and credit balance; for
 * cash 9.000 − 7.765,50 = 1.234,50. The totals agree at 14.100 a side and the balances at
 * 1.834,50, so a test for equal sides alone wouldn't reveal that the wrong pair was read.
 */
const WITH_TOTALS: readonly MizanRow[] = [
  ['100', 'Kasa', '9000', '7765.5', '1234.5', 0],
  ['120', 'Alıcılar', '5000', '4400', '600', 0],
  ['320', 'Satıcılar', '100', '834.5', 0, '734.5'],
  ['500', 'Sermaye', 0, '1100', 0, '1100'],
];

/** The totals of a six-column trial balance aren't taken for its balances. */
export async function altiSutunluMizan(scene: Scene): Promise<void> {
  const companyId = await ownCompany(scene, { name: 'Altı Sütun A.Ş.' });
  const place = { companyId, periodId: await newPeriod(scene, companyId, 2025) };
  const draft = await mizanYukle(scene, place, 'alti-sutun.csv', csv(WITH_TOTALS));
  const { rowCount, totalDebitMinor, totalCreditMinor } = draft;
  // In hundredths. Reading the totals in place of the balances would give 1_410_000 on both sides.
  scene.check(
    'taslağın toplamları',
    { rowCount, totalDebitMinor, totalCreditMinor },
    { rowCount: 4, totalDebitMinor: 1_834_50, totalCreditMinor: 1_834_50 },
  );
  const { id: runId } = await analyze(scene, draft.id);
  const { balanceSheet } = await scene.call('analiz.tablolar', { runId });
  const current = balanceSheet.lines.find(({ label }) => label.includes('Dönen Varlıklar'));
  // Cash and receivables: 1.234,50 + 600.
  scene.check('dönen varlıklar', current?.current.value, '1834.5');
}
