/*
 * Runs produceReport against a test database, with a report that offers HTML alone and takes a
 * company as its parameter. The tests check that the stored template and settings reach the file,
 * and that a refused format is explained according to the user's rights. setting prepares the
 * company, the signed-in user and a produce function bound to both.
 */
import { createHash } from 'node:crypto';
import { expect, test } from 'vitest';
import { ALL_REPORTS_CODE } from '#shared/rapor/codes.ts';
import type { ReportFormat } from '#shared/rapor/formats.ts';
import { COMPANY_PARAM } from '#shared/rapor/params.ts';
import { REPORT_SETTINGS_KEY } from '#shared/settings/setting-keys.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { reportTemplates } from '../../db/schema/index.ts';
import { putSetting } from '../../db/stores/settings.ts';
import { FileStore } from '../../files/file-store.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCore } from '../../testing/test-core.ts';
import { testReport } from '../../testing/test-reports.ts';
import type { TestUserFields } from '../../testing/test-users.ts';
import { produceReport } from './produce.ts';

async function setting(rights: TestUserFields = {}) {
  const core = await testCore();
  const { db, repo, company } = testBooks(core.database);
  const sirket = company('ADA').id;
  const { user } = await core.signedIn('sahip', rights);
  // The clock is fixed so that the whole file name can be compared. Months count from 0, so this
  // is 5 March 2025, 14:07.
  const produce = (format: ReportFormat) =>
    produceReport({
      env: { db, files: new FileStore(core.paths.filesDir), appVersion: '1.0.0' },
      user,
      now: new Date(2025, 2, 5, 14, 7),
      definition: testReport({ formats: ['html'], params: [COMPANY_PARAM] }),
      params: { sirket },
      format,
    });
  return { repo, sirket, produce };
}

test('a report is laid out by its template and named by the settings', async () => {
  const { repo, sirket, produce } = await setting();
  // Setting and template are stored before produce is called, because it reads them from the
  // database as it runs.
  putSetting(repo, REPORT_SETTINGS_KEY, { fileNamePattern: 'tarih_ad' });
  const layoutJson = '{"footerText":"Yalnız yönetim için"}';
  // The request names no template, so this one has to be found as the default, and through the
  // code for all reports and not the report's own.
  const template = {
    name: 'Ofis',
    moduleId: 'rapor',
    reportCode: ALL_REPORTS_CODE,
    layoutJson,
    isDefault: true,
  };
  const { id: templateId } = saveWithHistory(reportTemplates, template, repo);

  const { buffer, ...produced } = await produce('html');
  expect(Buffer.from(buffer).toString()).toContain('Yalnız yönetim için');
  // The pattern puts the date and time, 2025-03-05_1407, before the company code and the title.
  // The hash is computed anew from the returned bytes, which ties it to what would be saved.
  expect(produced).toMatchObject({
    fileName: '2025-03-05_1407_ADA Deneme.html',
    sha256: createHash('sha256').update(buffer).digest('hex'),
    params: { sirket },
    companyId: sirket,
    companyIds: [sirket],
    templateId,
  });
});

// The first user may produce the report and hears of the format; the second lacks its module and
// hears of that instead, because rights are checked before the format is blamed.
test.each<[TestUserFields, RegExp]>([
  [{}, /^Bu rapor seçilen biçimde üretilemez\.$/],
  [{ modules: ['yonetim'] }, /modülünün açık olması gerekir/],
])('a format that the report does not offer is refused for %j', async (rights, message) => {
  const { produce } = await setting(rights);
  await expect(produce('pdf')).rejects.toThrow(message);
});
