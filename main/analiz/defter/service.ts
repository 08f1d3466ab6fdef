/*
 * Connects the book's functions to the router and to the modules that build on them. Long reads
 * are computed in a prepare step that pauses between its parts, and the handler then only passes
 * on or maps the result. Changes go to functions of their own modules, and a run joins both ways:
 * it prepares a view and then stores it.
 */
import { setImmediate } from 'node:timers/promises';
import { INDICATORS_HEADING } from '#shared/analiz/defter/report/common-sections.ts';
import {
  type BookView,
  defterCalistir,
  defterCalistirmalar,
  defterKayitEkle,
  defterKayitIptal,
  defterKayitlar,
  defterKayitlariIptal,
  defterKayitTahsil,
  defterOzet,
  defterOzetKaydet,
  defterProgramKesfi,
} from '#shared/contracts/analiz/defter.ts';
import { withPauses } from '#shared/data/steps.ts';
import { type BookEntryRow, entriesOfPeriodInSteps } from '../../db/stores/analiz/books.ts';
import { rentOwners } from '../../db/stores/takvim/tax-calendar.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { todayOf } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { periodOf } from '../context/records.ts';
import { addEntries, cancelEntries, cancelEntry, setCollection } from './entries.ts';
import { registerBookImportHandlers } from './import/service.ts';
import { livesOfRents } from './lives-of-rents.ts';
import { savePeriodSummary } from './period-summary.ts';
import { discoverBookTables } from './program-tables.ts';
import { toBookEntryDto } from './records.ts';
import { bookSummaryReport } from './report.ts';
import { listRunsOfPeriod } from './run-list.ts';
import { saveRun, viewToSave } from './runs.ts';
import { bookViewInSteps } from './view.ts';
import { lateFees, lateRents } from './year.ts';

export function registerDefterService(router: Router, deps: ServiceDeps): void {
  // Reports and rents are offered to registries that other modules keep, which is why registration
  // does more than add handlers.
  offerReports(bookSummaryReport);
  // Hands livesOfRents to the tax calendar's store, so that the store can ask about rents through
  // what is provided here.
  rentOwners.provide({ livesOfRents });
  // Takes its code from the report itself, so the document summary and the offered report can't
  // drift apart.
  registerBelgeOzeti({
    kod: bookSummaryReport.code,
    konu: 'Hesap özeti',
    rota: '/analiz/defter-ozeti',
    dayanak: ['Defter kayıtları'],
    istegeBagli: INDICATORS_HEADING,
  });
  registerBookImportHandlers(router, deps);
  // The view arrives complete from prepare as the third argument, so nothing is left to compute
  // here.
  router.handle(defterOzet, (_input, _ctx, view: BookView) => view, {
    prepare: ({ companyId, periodId, span }, ctx) =>
      withPauses(bookViewInSteps(ctx.db, companyId, periodId, span, todayOf(ctx)), setImmediate),
  });
  router.handle(defterKayitlar, (_input, _ctx, entries: BookEntryRow[]) => entries.map(toBookEntryDto), {
    async prepare({ companyId, periodId }, { db }) {
      // The period's own entries are read in steps with pauses. The late fees and rents are
      // fetched after the last pause, without another await, and are placed ahead of them in the
      // list.
      const own = await withPauses(entriesOfPeriodInSteps(db, companyId, periodId), setImmediate);
      const period = periodOf(db, periodId, companyId);
      return [...lateFees(db, period), ...lateRents(db, period), ...own];
    },
  });
  router.handle(defterKayitEkle, addEntries);
  router.handle(defterKayitTahsil, setCollection);
  router.handle(defterKayitIptal, cancelEntry);
  router.handle(defterKayitlariIptal, cancelEntries);
  router.handle(defterOzetKaydet, savePeriodSummary);
  // The view made by viewToSave reaches saveRun as its third argument. Only the computation
  // pauses; the run's number is taken and its records are written in one synchronous stretch.
  router.handle(defterCalistir, saveRun, { prepare: viewToSave });
  // Reads the list directly, without a prepare step or pauses.
  router.handle(defterCalistirmalar, ({ companyId, periodId }, { db }) =>
    listRunsOfPeriod(db, companyId, periodId),
  );
  router.handle(defterProgramKesfi, ({ companyId }, { db }) => discoverBookTables(db, companyId));
}
