import {
  defterCalistir,
  defterCalistirmalar,
  defterKayitEkle,
  defterKayitIptal,
  defterKayitlar,
  defterOzet,
  defterOzetKaydet,
  defterProgramKesfi,
} from '#shared/contracts/analiz/defter.ts';
import { listBookEntries } from '../../db/stores/analiz/books.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { addEntries, cancelEntry } from './entries.ts';
import { registerBookImportHandlers } from './import/service.ts';
import { savePeriodSummary } from './period-summary.ts';
import { discoverBookTables } from './program-tables.ts';
import { toBookEntryDto } from './records.ts';
import { bookSummaryReport } from './report.ts';
import { listRunsOfPeriod } from './run-list.ts';
import { saveRun } from './runs.ts';
import { computeView } from './view.ts';

export function registerDefterService(router: Router, deps: ServiceDeps): void {
  offerReports(bookSummaryReport);
  registerBookImportHandlers(router, deps);
  router.handle(defterOzet, ({ companyId, periodId, span }, { db }) =>
    computeView(db, companyId, periodId, span),
  );
  router.handle(defterKayitlar, ({ companyId, periodId }, { db }) =>
    listBookEntries(db, { companyId, periodId, includeCancelled: true }).map(toBookEntryDto),
  );
  router.handle(defterKayitEkle, addEntries);
  router.handle(defterKayitIptal, cancelEntry);
  router.handle(defterOzetKaydet, savePeriodSummary);
  router.handle(defterCalistir, saveRun);
  router.handle(defterCalistirmalar, ({ companyId, periodId }, { db }) =>
    listRunsOfPeriod(db, companyId, periodId),
  );
  router.handle(defterProgramKesfi, ({ companyId }, { db }) => discoverBookTables(db, companyId));
}
