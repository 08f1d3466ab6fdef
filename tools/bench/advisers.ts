// A sworn adviser's list of files: 200 clients, each with research, a technopark, services sold abroad and incentives.
import { withTransaction } from '#main/db/connection.ts';
import { saveWithHistory, systemContext } from '#main/db/history/save.ts';
import {
  argeIndExpenseClasses,
  argeIndPeriods,
  argeIndProjectLinks,
  tgbCalculations,
  ymmFiles,
  ymmItems,
} from '#main/db/schema/index.ts';
import { testBooks } from '#main/testing/test-books.ts';
import { TEST_TIME, testCore } from '#main/testing/test-core.ts';
import { researchProject } from '#main/testing/test-research.ts';
import { YMM_KALEM_BAGLARI } from '#shared/uyum/ymm/bindings.ts';
import { longestStretch } from './parts/longest-stretch.ts';
import type { Measurement } from './run.ts';

const IMMEDIATE_MS = 100;
/** The list is read aside, so that only its own screen waits. */
const PATIENCE_MS = 2000;
/**
 * The shortest of the rounds counts, since other work on the computer can only lengthen a
 * measurement.
 */
const ROUNDS = 3;
const COMPANIES = 200;
/**
 * For each company, so the list has 200 × 40 = 8.000 classified expenses behind it.
 */
const EXPENSES = 40;
const PERIOD = { periodFrom: '2025-01-01', periodTo: '2025-12-31' };

export default async function measure(): Promise<Measurement[]> {
  const core = await testCore({ seeded: true });
  const owner = await core.signedIn('sahip');
  const { db } = core.database;
  const repo = systemContext(db, TEST_TIME);
  // One transaction around all companies: committing each of these many thousand writes by itself
  // would make the preparation far longer. Nothing in here is measured.
  withTransaction(core.database, () => {
    for (let number = 0; number < COMPANIES; number++) {
      const companyId = testBooks(core.database).company(`S${number}`).id;
      const { project, expense } = researchProject(db, companyId);
      // Ties the link to the project that the expenses below also come from, so that company,
      // project and expenses belong together.
      const link = { companyId, projectId: project.id } as const;
      saveWithHistory(
        argeIndProjectLinks,
        { ...link, beneficiaryPath: 'destekli_proje', activityKind: 'arge' },
        repo,
      );
      for (let n = 0; n < EXPENSES; n++)
        saveWithHistory(
          argeIndExpenseClasses,
          { companyId, expenseId: expense(1000).id, expenseClass: 'ilk_madde', deductionBasis: 'esas' },
          repo,
        );
      // Three years for each company, 600 periods in all, while the file itself is only about
      // 2025.
      for (const fiscalYear of [2025, 2024, 2023])
        saveWithHistory(
          argeIndPeriods,
          {
            companyId,
            deductionKind: 'arge',
            fiscalYear,
            periodKind: 'yillik',
            periodFrom: `${fiscalYear}-01-01`,
            periodTo: `${fiscalYear}-12-31`,
            profitMinor: 900_00,
          },
          repo,
        );
      saveWithHistory(tgbCalculations, { companyId, title: '2025', ...PERIOD }, repo);
      const { id: fileId } = saveWithHistory(
        ymmFiles,
        { companyId, title: '2025', taxKind: 'KV', year: 2025, phase: 'hazirlik' },
        repo,
      );
      // The file is for the tax `KV`, so it gets an item only for the bindings of that tax; the
      // others are passed over.
      for (const { kalemId, vergi } of YMM_KALEM_BAGLARI)
        if (vergi === 'KV')
          saveWithHistory(
            ymmItems,
            { companyId, fileId, kalemId, docState: 'bekliyor', basisJson: '{}' },
            repo,
          );
    }
  });
  const [stretches, times]: [number[], number[]] = [[], []];
  for (let round = 0; round < ROUNDS; round++) {
    // After a write nothing that is kept answers.
    testBooks(core.database).company(`Y${round}`);
    // Taken after the write above, so that the write isn't counted. This is processor time of the
    // calling thread alone: waiting, and work done on other threads, doesn't show in it.
    const before = process.threadCpuUsage();
    stretches.push(await longestStretch(() => owner.call('ymm.dosyalar', {})));
    const { user, system } = process.threadCpuUsage(before);
    // Microseconds become milliseconds, the unit of `PATIENCE_MS`.
    times.push((user + system) / 1000);
  }
  // The same call is judged twice: by the longest time it holds up the thread, and by all the
  // processor time it takes there. A longest stretch of 80 ms gives 0.8, and 1.000 ms of processor
  // time gives 0.5.
  return [
    {
      name: '200 mükellefli YMM dosya listesinde duraklama, fark edilene göre',
      ratio: Math.min(...stretches) / IMMEDIATE_MS,
      goal: 1,
    },
    {
      name: '200 mükellefli YMM dosya listesi, beklenebilecek süreye göre',
      ratio: Math.min(...times) / PATIENCE_MS,
      goal: 1,
    },
  ];
}
