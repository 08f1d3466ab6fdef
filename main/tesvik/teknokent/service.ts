/*
 * Connects the technopark contracts to their handlers, and registers the zone report and the alert
 * scanner on the way. Plain saves are handed over as they are and take input and context. The
 * heavier reads and the draft work are split in two: a `prepare` step does the asynchronous part,
 * and its result reaches the handler as a third argument. Within `prepare`, withPauses gets the
 * work together with setImmediate, whose promise resolves on a later turn of the event loop.
 */
import { setImmediate } from 'node:timers/promises';
import {
  teknokentGelirDegerlendir,
  teknokentGiderAtfet,
  teknokentHavuzKaydet,
  teknokentHesapKaydet,
} from '#shared/contracts/tesvik/teknokent/calculations.ts';
import {
  teknokentDurumDegistir,
  teknokentFaaliyetKaydet,
  teknokentFikriHakKaydet,
  teknokentKabulKaydet,
  teknokentOlayEkle,
} from '#shared/contracts/tesvik/teknokent/projects.ts';
import {
  teknokentRaporOlay,
  teknokentRaporOlustur,
  teknokentRaporTaslak,
  teknokentSablonKaydet,
  teknokentTaslakIndir,
} from '#shared/contracts/tesvik/teknokent/reports.ts';
import {
  type TeknokentIstisnaView,
  type TeknokentRaporlarView,
  teknokentIstisna,
  teknokentProjeler,
  teknokentRaporlar,
} from '#shared/contracts/tesvik/teknokent/views.ts';
import { withPauses } from '#shared/data/steps.ts';
import { companyIdsInReach, todayOf } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { buildIstisnaView } from './exemption/view.ts';
import { buildProjelerView } from './projects-view.ts';
import {
  addEvent,
  assessRevenue,
  attributeExpense,
  saveActivity,
  saveCalculation,
  saveIpRight,
  savePoolLine,
  saveRegistration,
} from './records.ts';
import { registerTeknokentReport } from './report.ts';
import { outdatedDraft, readZoneReports } from './reports-view.ts';
import { zoneReportScanner } from './scanner.ts';
import { setTgbStatus } from './status.ts';
import {
  addReportEvent,
  askDraftPath,
  draftOf,
  keepDraft,
  openReport,
  prepareDraft,
  saveTemplate,
  writeDraft,
} from './zone-reports.ts';

export function registerTeknokentService(router: Router, deps: ServiceDeps): void {
  registerTeknokentReport();
  deps.yonetim.alerts.registerScanner(zoneReportScanner);
  // The caller's companyId is taken out of the filters and goes on only as the list that
  // companyIdsInReach returns.
  router.handle(teknokentProjeler, ({ companyId, ...input }, ctx) =>
    buildProjelerView(ctx.db, {
      ...input,
      companyIds: companyIdsInReach(ctx, companyId),
      today: todayOf(ctx),
    }),
  );
  // The view is finished by the time the handler runs, so the handler only passes it on.
  router.handle(teknokentIstisna, (_input, _ctx, view: TeknokentIstisnaView) => view, {
    prepare: (input, ctx) => withPauses(buildIstisnaView(ctx, input, todayOf(ctx)), setImmediate),
  });
  router.handle(teknokentRaporlar, (_input, _ctx, view: TeknokentRaporlarView) => view, {
    prepare({ companyId, ...input }, ctx) {
      // A company asked for by id is checked before the list is read; without an id this step is
      // skipped.
      if (companyId) requireCompany(ctx.db, companyId);
      // The day is read once here, so the whole list is judged by the same day even if midnight
      // passes during a pause.
      const scope = { ...input, companyIds: companyIdsInReach(ctx, companyId), today: todayOf(ctx) };
      return withPauses(readZoneReports(ctx.db, scope), setImmediate);
    },
  });
  router.handle(teknokentKabulKaydet, saveRegistration);
  router.handle(teknokentOlayEkle, addEvent);
  router.handle(teknokentFaaliyetKaydet, saveActivity);
  router.handle(teknokentFikriHakKaydet, saveIpRight);
  router.handle(teknokentGelirDegerlendir, assessRevenue);
  router.handle(teknokentGiderAtfet, attributeExpense);
  router.handle(teknokentHesapKaydet, saveCalculation);
  router.handle(teknokentHavuzKaydet, savePoolLine);
  router.handle(teknokentSablonKaydet, saveTemplate);
  router.handle(teknokentRaporOlustur, openReport);
  // prepareDraft builds the draft and keepDraft stores it. Other requests can run between the two,
  // which is why keepDraft checks the report again.
  router.handle(teknokentRaporTaslak, keepDraft, { prepare: prepareDraft });
  router.handle(teknokentTaslakIndir, writeDraft, {
    async prepare(input, ctx) {
      // draftOf throws for a report without a draft, so the user isn't asked for a place to save a
      // file that can't be written.
      const outdated = await withPauses(outdatedDraft(ctx.db, draftOf(ctx, input).report), setImmediate);
      return { path: await askDraftPath(input, ctx, deps), outdated };
    },
  });
  router.handle(teknokentRaporOlay, addReportEvent);
  router.handle(teknokentDurumDegistir, setTgbStatus);
}
