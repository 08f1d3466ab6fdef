/*
 * Checks that a report made through createReportsAside equals one made directly on this thread
 * from the same order. The data lies on disk because the other thread opens the file by its path.
 */
import { expect, test } from 'vitest';
import { ORANLAR_REPORT_CODE } from '#shared/rapor/codes.ts';
import { evaluateReport } from '../../rapor/assessment/evaluate-report.ts';
import { requireReport } from '../../rapor/definitions/registry.ts';
import { buildReportDocument } from '../../rapor/pipeline/build.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';
import { createReportsAside } from './reports-aside.ts';

test('another thread builds and judges a report as this one does, with the data as it stands', async () => {
  const { core, owner, companyId, run } = await testAnalyses({ onDisk: true });
  const { database, paths, deps, log } = core;
  const program = { file: database.file, paths, appVersion: deps.app.appVersion, logger: deps.logger };
  // With 0 as the threshold a file of any size counts as large, so ask never answers null on
  // account of the size.
  const aside = createReportsAside(program, 0);
  const order = {
    ...{ code: ORANLAR_REPORT_CODE, params: { sirket: companyId } },
    ...{ user: owner.user, now: deps.yonetim.clock() },
  };
  // A refusal must be thrown on: null would only tell the caller to build the report itself.
  await expect(aside.build(order)).rejects.toMatchObject({ code: 'DOGRULAMA' });

  await run(2025, [
    ['102', '1000'],
    ['500', '', '1000'],
  ]);
  const env = { db: database.db, files: deps.files, appVersion: program.appVersion };
  const here = { ...order, env, definition: requireReport(order.code) };
  // The thread opens the file anew for this call, so it sees the rows written since the refusal.
  expect(await aside.build(order)).toEqual(await buildReportDocument(here));
  expect(await aside.evaluate(order)).toEqual(await evaluateReport(here));
  expect(log.filter(({ level }) => level !== 'info')).toEqual([]);
}, 60_000);
