// Two years of one company's books, with its research centre, a grant and a certificate: whichever year comes first.
import { turetmeKuyruguOf } from '#main/calistirma/derivation/queue/queue.ts';
import { newPeriod, ownCompany, select } from '../scene/company.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

type Year = 2024 | 2025;

/** In thousands, a credit balance below zero. Cash went below zero in 2025. */
const BOOKS: Readonly<Record<Year, Readonly<Record<string, number>>>> = {
  2024: { 102: 300, 120: 200, 253: 400, 257: -100, 320: -200, 500: -400, 600: -1000, 621: 700, 632: 100 },
  2025: {
    100: -50,
    102: 500,
    120: 300,
    253: 400,
    257: -150,
    320: -250,
    500: -400,
    570: -200,
    600: -1500,
    621: 1000,
    632: 350,
  },
};

/**
 * Built while the module loads, so researchOf2024 must stay a hoisted function declaration;
 * saveDeduction is a const further down and is reached only when the arrow runs.
 */
const SUPPORTS: Readonly<Record<Year, (scene: Scene, companyId: string) => Promise<unknown>>> = {
  2024: researchOf2024,
  // No carry-in is given for 2025: the program has to find it from 2024, even when 2024 is entered
  // later. Minor amounts are in hundredths, so 300_000_00 is 300.000,00.
  2025: (scene, companyId) => saveDeduction(scene, companyId, 2025, { profitMinor: 300_000_00 }),
};

/**
 * Builds the same company twice with the years in opposite order and demands equal figures, then
 * checks known amounts on the one that began with 2025. The fixed amounts are needed because two
 * equal results could both be wrong.
 */
export async function ikiYilIkiSira(scene: Scene): Promise<void> {
  const forwards = await company(scene, 'ONCE24', [2024, 2025]);
  const backwards = await company(scene, 'ONCE25', [2025, 2024]);
  const expected = await figuresOf(scene, forwards);
  scene.check('iki sırada aynı rakamlar', await figuresOf(scene, backwards), expected);

  const { runId, periodId } = await latestRun(scene, backwards, 2025);
  const { totals, cashSteps } = await scene.call('analiz.karsilastirma', { runId });
  const sales = totals.find(({ key }) => key === 'netSales');
  scene.check('net satışlar', [sales?.previous.value, sales?.current.value], ['1000000', '1500000']);
  // A profit of 150.000 and 50.000 of depreciation; customers owe 100.000 more, suppliers are owed 50.000 more.
  const cash = cashSteps.slice(0, 2).map(({ figure }) => figure.value);
  // Opening cash is account 102 of 2024, 300.000. Operations give 150.000 + 50.000 − 100.000 +
  // 50.000 = 150.000. Together that is 450.000, the 2025 balance of 102 less the overdrawn 100:
  // 500.000 − 50.000.
  scene.check('dönem başı nakit ve faaliyetlerden gelen', cash, ['300000', '150000']);
  // 150.000 and that year's 25,49 % more.
  scene.check('2024’ten devreden indirim', expected.years[1]?.research[0], '188235');
  scene.check('yatırıma katkı', expected.contribution, [['150000', '90000', '60000']]);
  // The last two are the carried deduction and the contribution used, as checked above.
  scene.check('kurumlar vergisine önerilenler', expected.offered, ['150000', '188235', '90000']);
  // These amounts are numbers in hundredths, unlike the strings above: the carried deduction, and
  // the base of 600.000 that spendContribution enters.
  scene.check('YMM dosyasındaki sonuçlar', expected.adviser, [188_235_00, 600_000_00]);

  await select(scene, backwards, periodId);
  const user = new User(scene.stage.window);
  await user.opens('/uyum/risk-masasi');
  const found = 'Hesap karakterine aykırı (ters) bakiye';
  // The 2025 books hold account 100 at −50.000, a credit balance on a cash account. The finding
  // has to be there before any of CONTROLS is called.
  await scene.shows('eksi kasa, taraması açılmadan', user.sees(found, 'main table'));
  const open = async () => (await scene.call('bulgu.ozet', { companyId: backwards, periodId })).acik;
  const before = await open();
  // The count of open findings taken before must still hold after every control has run, so that
  // what is found does not depend on which controls somebody opened.
  for (const control of CONTROLS) await scene.call(control, { runId });
  await scene.call('attention.issues', { companyId: backwards });
  scene.check('kontroller açılınca yeni bulgu çıkmaz', await open(), before);
}

const CONTROLS = [
  'hesapRisk.tarama',
  'analizGelismis.riskZinciri',
  'analiz.beneish',
  'uyum.benford',
  'analiz.kapanisKontrol',
  'analiz.enflasyonEtkisi',
] as const;

/** Enters each year's books and supports, the years in the given order, and waits for what follows from them. */
async function company(scene: Scene, code: string, years: readonly Year[]): Promise<string> {
  const companyId = await ownCompany(scene, { code, name: `${code} Makine A.Ş.` });
  for (const year of years) {
    // The sign picks the column and three zeros are appended to the digits: −50 becomes a credit
    // of '50000', 300 a debit of '300000'.
    const rows = Object.entries(BOOKS[year]).map(([accountCode, thousands]) => ({
      accountCode,
      [thousands < 0 ? 'credit' : 'debit']: `${Math.abs(thousands)}000`,
    }));
    await scene.call('analizYukleme.elleGiris', {
      companyId,
      periodId: await newPeriod(scene, companyId, year),
      rows,
    });
    await SUPPORTS[year](scene, companyId);
    // The queue must be idle before the next year is entered; otherwise both years could be
    // derived together and the order being tested would be lost.
    await turetmeKuyruguOf(scene.stage.core.database.db)?.bosta();
  }
  // Certificate and finalising come once, after both years, and so in the same order for either
  // company.
  await spendContribution(scene, companyId);
  await finalize2025(scene, companyId);
  await turetmeKuyruguOf(scene.stage.core.database.db)?.bosta();
  return companyId;
}

/** 500.000 spent in the centre, of which a grant pays 150.000. Earnings of 200.000 leave 150.000 for the next year. */
async function researchOf2024(scene: Scene, companyId: string): Promise<void> {
  // Ids returned here feed the later calls, which fixes their order: project before expense and
  // grant, both of these before the allocation that joins them, and the deduction last, when all
  // it draws on is entered.
  const { id: centerId } = await scene.call('argeInd.merkezKaydet', {
    companyId,
    centerKind: 'arge_merkezi',
    minimumRoles: [],
    name: 'Fırın merkezi',
    filePhase: 'belgelendi',
    certificateRef: '24/7',
  });
  const { id: projectId } = await scene.call('destek.projeKaydet', {
    companyId,
    code: 'AR-1',
    title: 'Az yakan fırın',
  });
  const { id: expenseId } = await scene.call('destek.giderKaydet', {
    companyId,
    projectId,
    kind: 'malzeme',
    expenseDate: '2024-03-10',
    description: 'Refrakter tuğla',
    amountMinor: 500_000_00,
  });
  const { id: supportId } = await scene.call('destek.destekKaydet', {
    companyId,
    projectId,
    title: 'Sanayi hibesi',
    benefitKind: 'hibe',
    decision: 'onaylandi',
    amountState: 'kesin',
    amountMinor: 150_000_00,
  });
  // Ties the whole grant to the one expense, which leaves 500.000 − 150.000 = 350.000 to deduct.
  const { id: allocationId } = await scene.call('destek.tahsisKaydet', {
    companyId,
    supportId,
    sourceKind: 'gider',
    sourceId: expenseId,
    amountMinor: 150_000_00,
  });
  await scene.call('argeInd.projeBagiKaydet', {
    companyId,
    projectId,
    centerId,
    beneficiaryPath: 'arge_merkezi',
    activityKind: 'arge',
  });
  await scene.call('argeInd.giderSinifiKaydet', {
    companyId,
    expenseId,
    expenseClass: 'ilk_madde',
    deductionBasis: 'esas',
  });
  await scene.call('argeInd.hibeEtkisiKaydet', {
    companyId,
    allocationId,
    effect: 'dusulur',
    basisRef: '5746 sayılı Kanun md. 3/A',
  });
  // Carry-in and earlier spending are entered as zero, since these books begin with 2024. Of the
  // 350.000, earnings use 200.000 and 150.000 is left.
  const { id, version } = await saveDeduction(scene, companyId, 2024, {
    profitMinor: 200_000_00,
    carryInManualMinor: 0,
    priorSpendManualMinor: 0,
  });
  await scene.call('argeInd.donemKesinlestir', { companyId, id, version, finalize: true });
}

/**
 * The two manual amounts stay out of the request unless the caller gives them. The returned id and
 * version are what finalising asks for.
 */
const saveDeduction = (
  scene: Scene,
  companyId: string,
  fiscalYear: Year,
  amounts: { profitMinor: number; carryInManualMinor?: number; priorSpendManualMinor?: number },
) =>
  scene.call('argeInd.donemKaydet', {
    companyId,
    deductionKind: 'arge',
    fiscalYear,
    ...amounts,
    periodFrom: `${fiscalYear}-01-01`,
    periodTo: `${fiscalYear}-12-31`,
  });

/** 30 % of the 500.000 that were spent; earnings of 600.000 at 15 points less use 90.000 of it. */
async function spendContribution(scene: Scene, companyId: string): Promise<void> {
  const { id: certificateId } = await scene.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: '512',
    investmentMinor: 1_000_000_00,
    contributionRate: '0.3',
    discountRate: '0.6',
    applicationDate: '2024-02-01',
    issueDate: '2024-03-01',
  });
  await scene.call('tesvik.spendingAdd', {
    companyId,
    certificateId,
    spentOn: '2024-06-03',
    amountMinor: 500_000_00,
    kind: 'makine',
    tags: ['vergi'],
  });
  // Gives only the base; the 90.000 used is worked out by the program and comes back as ledgerUse.
  await scene.call('tesvik.useAdd', {
    companyId,
    certificateId,
    period: '2025',
    source: 'yatirim',
    taxableBaseMinor: 600_000_00,
  });
}

/**
 * What saving 2025 returned was not kept, so id and version are read here. This runs after the
 * loop in company, when 2024 is final in both orders and its carry-over can be known.
 */
async function finalize2025(scene: Scene, companyId: string): Promise<void> {
  const { periods } = await scene.call('argeInd.harcama', { companyId, year: 2025, kind: 'arge' });
  for (const { id, version } of periods)
    await scene.call('argeInd.donemKesinlestir', { companyId, id, version, finalize: true });
}

/** The year's corporate tax as its calculator and the adviser's file find it. */
async function taxOf2025(scene: Scene, companyId: string) {
  const { alanlar } = await scene.call('vergiHesap.oneriler', { companyId, arac: 'kurumlar', yil: 2025 });
  const { id } = await scene.call('ymm.dosyaKaydet', {
    companyId,
    title: '2025 dosyası',
    taxKind: 'KV',
    year: 2025,
    phase: 'hazirlik',
  });
  const { items } = await scene.call('ymm.dosyaDetay', { companyId, id });
  // Items without an amount drop out of the list; an amount of zero stays.
  return {
    offered: alanlar.map(({ figure }) => figure.value),
    adviser: items.flatMap(({ result }) => result.amountMinor ?? []),
  };
}

/**
 * Takes the first run of that year, so it counts on the list giving newer runs first. A year
 * without a run throws.
 */
async function latestRun(scene: Scene, companyId: string, year: Year) {
  const runs = await scene.call('analiz.calistirmalar', { companyId });
  const run = runs.find(({ periodYear }) => periodYear === year);
  if (!run) throw new Error(`${year} analiz edilmemiş.`);
  return { runId: run.id, periodId: run.periodId };
}

/** What the screens show of both years, without what names the company or counts its versions. */
async function figuresOf(scene: Scene, companyId: string) {
  // The results keep the order of this array, whichever year answers first; ikiYilIkiSira reads
  // 2025 as years[1].
  const years = await Promise.all(
    ([2024, 2025] as const).map(async (year) => {
      const { runId, periodId } = await latestRun(scene, companyId, year);
      const { totals, ratios, cashSteps } = await scene.call('analiz.karsilastirma', { runId });
      const { health } = await scene.call('analiz.skor', { runId });
      const { items } = await scene.call('bulgu.liste', { companyId, periodId });
      const { periods } = await scene.call('argeInd.harcama', { companyId, year, kind: 'arge' });
      // Each period is computed but only the first result is kept; without a period both research
      // figures are undefined.
      const [research] = await Promise.all(
        periods.map(({ id }) => scene.call('argeInd.hesap', { companyId, periodId: id })),
      );
      // Findings are sorted because the order of entry may change the order of the list, and only
      // their content is to be compared.
      return {
        year,
        health: health.total,
        totals: totals.map(({ key, current, previous }) => [key, current.value, previous.value]),
        ratios: ratios.map(({ code, current, previous }) => [code, current.value, previous?.value]),
        cash: cashSteps.map(({ label, figure }) => [label, figure.value]),
        findings: items.map(({ severity, title }) => `${severity} ${title}`).sort(),
        research: [research?.deduction.carryInRevalued.value, research?.totalUsed.value],
      };
    }),
  );
  const { pools } = await scene.call('tesvik.ledger', { companyId });
  const returns = await scene.call('beyanname.liste', { companyId });
  // taxOf2025 creates an adviser's file, so it runs after the reads above have finished.
  return {
    ...(await taxOf2025(scene, companyId)),
    years,
    contribution: pools.map(({ pool, ledgerUse, remaining }) => [
      pool.value,
      ledgerUse.value,
      remaining.value,
    ]),
    returns: returns.map(({ kind, periodLabel, status, totals }) => [kind, periodLabel, status, totals]),
  };
}
