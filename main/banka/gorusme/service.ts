/*
 * Connects the bank file to the router and offers its report, so the screen and the report both
 * rest on buildBankFile. Reading the file and storing covenant measurements are separate requests.
 */
import { gorusmeDosyasiGetir, gorusmeDosyasiOlcumKaydet } from '#shared/contracts/banka/gorusme.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { measureCompanyCovenants, ratiosOfRun, storeCovenantMeasurements } from '../covenants/measure.ts';
import { announce } from '../records/writer.ts';
import { buildBankFile, requireCompanyRun } from './file.ts';
import { createBankFileReport } from './report.ts';

export function registerBankFileHandlers(router: Router): void {
  router.handle(gorusmeDosyasiGetir, buildBankFile);
  router.handle(gorusmeDosyasiOlcumKaydet, storeMeasurements);
  offerReports(createBankFileReport());
}

function storeMeasurements(
  { companyId, runId }: InputOf<typeof gorusmeDosyasiOlcumKaydet>,
  ctx: HandlerContext,
) {
  // The run is checked against the company first, because everything measured and stored below
  // relies on it.
  const run = requireCompanyRun(ctx, companyId, runId);
  const after = storeCovenantMeasurements(
    ctx.repo,
    runId,
    measureCompanyCovenants(ctx.db, run, ratiosOfRun(ctx, run)),
  );
  // The measurements are announced together under the run's id, not one by one.
  announce(ctx, { table: 'covenant_measurements', id: runId, companyId, after });
  return after;
}
