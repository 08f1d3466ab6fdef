/*
 * Gives one company two trial balances and a bank statement that tell the same story, then asks
 * for the direct cash flow of the later year. The files are made first and analysed or seeded, and
 * the id of the 2025 run leads to the result. The amounts are tied together across the three
 * sources, so changing one of them means changing the others and the expected values.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { seedStatement } from '../actions/seed-statement.ts';
import { analyzeMizanFile } from '../actions/uploads.ts';
import { ekstreCsv } from '../fixtures/bank-statement.ts';
import { type MizanLine, mizanCsv } from '../fixtures/trial-balance.ts';
import { companyWithAccount } from '../scene/bank.ts';
import { newPeriod } from '../scene/company.ts';
import type { Scene } from '../scene/scene.ts';

/**
 * Accounts with a debit balance leave out the last argument; those with a credit balance pass 0
 * for the debit.
 */
const line = (
  accountCode: string,
  accountName: string,
  debitBalance: number,
  creditBalance = 0,
): MizanLine => ({
  accountCode,
  accountName,
  debitBalance,
  creditBalance,
});
const REASON = 'Smoke testi: nakit akım şirketi';

/**
 * The first row implies the opening balance: 276.500,50 − 96.500,50 = 180.000, the bank balance of
 * the 2024 trial balance. The last row ends at 231.750,50, that of 2025.
 */
const STATEMENT = ekstreCsv([
  ['10.01.2025', 'GELEN EFT ISIK GIDA', '96.500,50', '276.500,50'],
  ['05.03.2025', 'OFIS KIRASI MART', '-24.750,00', '251.750,50'],
  ['31.12.2025', 'SGK PRIM ODEMESI', '-20.000,00', '231.750,50'],
]);

/** The year's cash flow from the bank's statement agrees with that from the two balance sheets. */
export async function smokeWp71(scene: Scene): Promise<void> {
  const { core, dataDir } = scene.stage;
  const { companyId, accountId, periodId } = await companyWithAccount(scene, 'Nakit Akım', (id) => [
    {
      list: () => scene.call('bankStatements.list', { companyId: id }),
      archive: (change) =>
        scene.call('bankStatements.setStatus', { ...change, companyId: id, status: 'arsiv' }),
    },
  ]);
  const analyse = (year: string, place: string, lines: readonly MizanLine[]) =>
    analyzeMizanFile(scene, { companyId, periodId: place }, `nakit-${year}.csv`, mizanCsv(lines), REASON);
  await analyse('2024', await newPeriod(scene, companyId, 2024), [
    line('102', 'Bankalar', 180_000),
    line('500', 'Sermaye', 0, 180_000),
  ]);
  // Both sides come to 276.500,50. The expense of 44.750 is the statement's rent of 24.750 and
  // premiums of 20.000.
  const { run } = await analyse('2025', periodId, [
    line('102', 'Bankalar', 231_750.5),
    line('500', 'Sermaye', 0, 180_000),
    line('600', 'Yurt İçi Satışlar', 0, 96_500.5),
    line('632', 'Genel Yönetim Giderleri (-)', 44_750),
  ]);
  const path = join(dataDir, 'nakit-ekstre.csv');
  writeFileSync(path, STATEMENT);
  await seedStatement(core, companyId, accountId, path, 'Smoke testi: doğrudan nakit akış ekstresi');

  const { available, activities, cash, lines, bridge } = await scene.call('analiz.nakitAkimDogrudan', {
    runId: run.id,
  });
  scene.check('hesaplandı', available);
  // 96.500,50 − 24.750 − 20.000 = 51.750,50. Financing is zero because the capital is 180.000 in
  // both years.
  scene.check(
    'faaliyetler',
    [activities.isletme, activities.finansman, activities.netDegisim].map(({ value }) => value),
    ['51750.5', '0', '51750.5'],
  );
  // Classes without movement are left out. The amounts are text, and '0' counts as true, so Number
  // has to decide whether there is one.
  scene.check(
    'sınıflar',
    lines.flatMap(({ flowClass, inflow, outflow }) =>
      flowClass && (Number(inflow) || Number(outflow)) ? [[flowClass, inflow, outflow]] : [],
    ),
    [
      ['MUSTERI_TAHSILAT', '96500.5', '0'],
      ['VERGI_SGK', '0', '-20000'],
      ['KIRA', '0', '-24750'],
    ],
  );
  scene.check(
    'dönem başı ve sonu',
    [cash.statementOpening, cash.statementClosing, cash.ledgerOpening, cash.ledgerClosing].map(
      ({ value }) => value,
    ),
    ['180000', '231750.5', '180000', '231750.5'],
  );
  scene.check(
    'dolaylı yöntemle fark',
    bridge.rows.map(({ difference }) => difference.value),
    ['0', '0', '0'],
  );
}
