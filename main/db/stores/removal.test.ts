/*
 * Tries the permanent removal of companies and periods on a database with one company, its 2025
 * period and two rows in the derivation queue. The tests cover a removal that succeeds with all
 * that goes along, the cases in which a company is refused, and what does or doesn't hold a period
 * back. Each test builds its own database, so versions start anew at 1.
 */
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { testBooks } from '../../testing/test-books.ts';
import { TEST_TIME, testDatabase } from '../../testing/test-core.ts';
import { saveWithHistory, systemContext } from '../history/save.ts';
import { newId } from '../ids.ts';
import {
  companies,
  comparisonResults,
  findingScopes,
  fiscalPeriods,
  periodLocks,
  recordHistory,
  userCompanyScope,
} from '../schema/index.ts';
import { enqueueDerivation, getDerivationQueueRow } from './beyanname/derivation-queue.ts';
import { startDerivationRun } from './beyanname/derivation-runs.ts';
import { raiseAlert } from './bildirim/alerts.ts';
import { countCompanyRecords, countPeriodReferences } from './linkage.ts';
import { deleteEmptyCompany, deleteEmptyPeriod } from './removal.ts';
import { putSetting } from './settings.ts';

const REASON = 'Yanlış açıldı';

function companyWithPeriod() {
  const database = testDatabase();
  const { db } = database;
  const repo = systemContext(db, TEST_TIME);
  const company = saveWithHistory(companies, { code: 'ADA', name: 'Ada' }, repo);
  const range = { startDate: '2025-01-01', endDate: '2025-12-31' };
  const period = saveWithHistory(
    fiscalPeriods,
    { companyId: company.id, year: 2025, interimMonths: 12, label: '2025', ...range },
    repo,
  );
  const derive = { companyId: company.id, turler: ['mizan'], zorla: false, trigger: 'veri' } as const;
  enqueueDerivation(repo, { ...derive, periodId: period.id });
  // The first row belongs to the period, this one to the company as a whole; the last test needs
  // both to tell them apart.
  enqueueDerivation(repo, { ...derive, periodId: null });
  return { database, db, repo, company, period };
}

test('an empty company goes with its periods, settings, rights, alerts and pending work; its history stays', () => {
  const { db, repo, company, period } = companyWithPeriod();
  putSetting(repo, `company.${company.id}.renk`, 'mavi');
  db.insert(userCompanyScope).values({ userId: 'ayse', companyId: company.id }).run();
  // The alert names the company but doesn't count as a record that would keep it.
  raiseAlert(repo, {
    kind: 'veri',
    entityTable: 'derivation_queue',
    severity: 'uyari',
    title: 'Türetme durduruldu',
    companyId: company.id,
  });

  expect(deleteEmptyCompany(repo, company.id, 1, REASON)).toEqual({
    periodCount: 1,
    settingsKeys: [`company.${company.id}.renk`],
    scopeUserIds: ['ayse'],
  });
  expect(db.select().from(companies).all()).toEqual([]);
  const deleted = db.select().from(recordHistory).where(eq(recordHistory.action, 'delete')).all();
  // Each entry has the version after the last saved one, so 1 becomes 2. Period, setting and
  // company appear in the order in which they are deleted.
  expect(deleted.map(({ recordId, version }) => [recordId, version])).toEqual([
    [period.id, 2],
    [`company.${company.id}.renk`, 2],
    [company.id, 2],
  ]);
});

test('a company keeps its place once something hangs on it or a period of it is closed', () => {
  const { repo, company, period } = companyWithPeriod();
  // Version 1 stays right throughout, since the changes below touch the period and the locks but
  // not the company's own row.
  const remove = () => deleteEmptyCompany(repo, company.id, 1, REASON);
  // The company could still be removed at this point, so the wrong version alone causes the error.
  expect(() => deleteEmptyCompany(repo, company.id, 2, REASON)).toThrow(
    expect.objectContaining({ code: 'SURUM_CAKISMASI' }),
  );
  // Nothing refers to the period; being closed is enough to keep the company.
  saveWithHistory(fiscalPeriods, { id: period.id, version: 1, status: 'kapali' }, repo);
  expect(remove).toThrow(
    'Şirketin kapalı ya da kayıt bağlı bir dönemi var; kalıcı silinemez, önce arşive alın.',
  );
  // The lock is a record outside the periods, which is checked first. Its message therefore comes
  // instead of the one about the closed period, although that period is still there.
  saveWithHistory(periodLocks, { companyId: company.id, month: '2025-03', closed: true }, repo);
  expect(remove).toThrow('Şirkette kayıt bulunduğu için kalıcı silinemez; önce arşive alın.');
  // An unknown id gets an empty list instead of being left out. The rows in the derivation queue
  // are not counted.
  expect(countCompanyRecords(repo.db, [company.id, 'yok'])).toEqual(
    new Map([
      [
        company.id,
        [
          { table: 'fiscal_periods', count: 1 },
          { table: 'period_locks', count: 1 },
        ],
      ],
      ['yok', []],
    ]),
  );
});

test('a period goes with what the program noted of it, but not once a record refers to it', () => {
  const { database, db, repo, company, period } = companyWithPeriod();
  const ofPeriod = { companyId: company.id, periodId: period.id };
  // The run, the finding scope and the comparison result all point at the period, and yet the
  // removal at the end goes through.
  startDerivationRun(repo, { ...ofPeriod, node: 'karsilastirma', fingerprint: 'a', trigger: 'veri' });
  db.insert(findingScopes)
    .values({ id: newId(), ...ofPeriod, sourceType: 'karsilastirma', scopeKey: '' })
    .run();
  const missing = {
    tur: 'ekstre_102',
    durum: 'eksik',
    inputHash: '',
    resultJson: '{}',
    calculatedAt: '',
  } as const;
  saveWithHistory(comparisonResults, { ...ofPeriod, ...missing }, repo);
  const days = { startDate: '2024-01-01', endDate: '2024-12-31' };
  const year = { companyId: company.id, year: 2024, interimMonths: 12, label: '2024', ...days };
  const used = saveWithHistory(fiscalPeriods, year, repo);
  // The trial balance hangs on the 2024 period, so that one is refused while the period of 2025
  // remains free to go.
  testBooks(database).mizan(used);
  expect(countPeriodReferences(db, [used.id]).get(used.id)).toEqual([{ table: 'trial_balances', count: 1 }]);
  expect(() => deleteEmptyPeriod(repo, used.id, 1, REASON)).toThrow(
    'Döneme bağlı kayıt bulunduğu için kalıcı silinemez; arşive alın.',
  );

  // The row comes back as it was before the removal, still with version 1.
  expect(deleteEmptyPeriod(repo, period.id, 1, REASON)).toEqual(period);
  expect(getDerivationQueueRow(db, company.id, period.id)).toBeUndefined();
  // The row for the whole company has no period and must outlive the removal.
  expect(getDerivationQueueRow(db, company.id, null)).toBeDefined();
});
