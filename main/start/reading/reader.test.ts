/*
 * Compares answers from the reading threads with those worked out on the main thread, which must
 * be equal. The first test goes through the router of a whole core and crosses the office size at
 * which views move to the thread; the second calls a reader directly. An empty list of warnings
 * matters as much as the equal answers, because a failed thread is replaced silently by the main
 * one.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { ORANLAR_REPORT_CODE } from '#shared/rapor/codes.ts';
import { evaluateReport } from '../../rapor/assessment/evaluate-report.ts';
import { requireReport } from '../../rapor/definitions/registry.ts';
import { buildReportDocument } from '../../rapor/pipeline/build.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCore } from '../../testing/test-core.ts';
import { createReader, LARGE_OFFICE } from './reader.ts';

test('the reading thread answers as the main thread does, and anew after a write', async () => {
  // On disk, because a second thread can't open a database in memory; there the reader would never
  // use it.
  const core = await testCore({ onDisk: true });
  const owner = await core.signedIn('sahip');
  const books = testBooks(core.database);
  for (const code of ['ADA', 'BEL']) books.company(code);
  const small = await owner.call('ofis.portfoy', {});
  const home = await owner.call('genelbakis.ozet', {});
  // Numbers 2 to 19 add 18 archived companies to the two above: 20, exactly the limit. Being
  // archived, they leave both views unchanged.
  for (let number = 2; number < LARGE_OFFICE; number++) books.company(`S${number}`, 'arsiv');
  const running = ['gecici/acilan.sqlite', 'yedek.parca'].map((name) => join(core.paths.backupDir, name));
  mkdirSync(join(core.paths.backupDir, 'gecici'), { recursive: true });
  for (const file of running) writeFileSync(file, '');

  expect(await owner.call('genelbakis.ozet', {})).toEqual(home);
  expect(await owner.call('ofis.portfoy', {})).toEqual(small);
  await expect(core.call('ofis.portfoy', {})).rejects.toMatchObject({ code: 'OTURUM_YOK' });
  // Falling back to this thread logs a warning, so an empty list shows that the thread really
  // answered.
  expect(core.log.filter(({ level }) => level !== 'info')).toEqual([]);
  expect(running.filter((file) => !existsSync(file))).toEqual([]);

  // The write changes the data's state, so the kept answer no longer counts: ADA, BEL and CAN make
  // three.
  books.company('CAN');
  expect(await owner.call('genelbakis.ozet', {})).toMatchObject({ companyCount: 3 });
});

test('another thread builds and judges a report as this one does, with the data as it stands', async () => {
  const { core, owner, companyId, run } = await testAnalyses({ onDisk: true });
  const { database, paths, deps, log } = core;
  const { appVersion } = deps.app;
  // A limit of 0 bytes makes even this small file count as large.
  const reader = createReader({ database, paths, appVersion, logger: deps.logger }, 0);
  const order = {
    code: ORANLAR_REPORT_CODE,
    params: { sirket: companyId },
    user: owner.user,
    now: deps.yonetim.clock(),
  };
  await expect(reader.reports.build(order)).rejects.toMatchObject({ code: 'DOGRULAMA' });

  await run(2025, [
    ['102', '1000'],
    ['500', '', '1000'],
  ]);
  const env = { db: database.db, files: deps.files, appVersion };
  const here = { ...order, env, definition: requireReport(order.code) };
  expect(await reader.reports.build(order)).toEqual(await buildReportDocument(here));
  expect(await reader.reports.evaluate(order)).toEqual(await evaluateReport(here));
  await reader.close();
  // After the close the reader throws instead of giving null, which would send the caller to build
  // from closed data.
  await expect(reader.reports.build(order)).rejects.toMatchObject({ code: 'IC_HATA' });
  expect(log.filter(({ level }) => level !== 'info')).toEqual([]);
});
