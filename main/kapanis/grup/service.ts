/*
 * Connects the contracts for consolidation, intercompany accounts, management sheets and income
 * plans to the code that answers them. Most handlers only pass their input on; groupPeriods is the
 * one that works something out here. Eliminations and intercompany entries are saved in a fixed
 * order: two different companies, no twin, then the shared save, which checks access and writes
 * the audit entry. Each register function also offers its reports and registers document summaries
 * under the same report codes.
 */
import { eq } from 'drizzle-orm';
import { BAND_CODE_LABELS } from '#shared/analiz/bands.ts';
import {
  gelirPlaniGetir,
  gelirPlaniKaydet,
  sirketlerArasiDurum,
  sirketlerArasiEslestir,
  sirketlerArasiKaydet,
  sirketlerArasiListe,
  yonetimBilancosuDurum,
  yonetimBilancosuGetir,
  yonetimBilancosuKaydet,
  yonetimBilancosuKonsolide,
  yonetimBilancosuListe,
} from '#shared/contracts/kapanis/grup.ts';
import {
  type ConsolidationView,
  konsolidasyonDonemler,
  konsolidasyonEliminasyonDurum,
  konsolidasyonEliminasyonKaydet,
  konsolidasyonEliminasyonlar,
  konsolidasyonOnizleme,
} from '#shared/contracts/kapanis/konsolidasyon.ts';
import { periodKeyOf } from '#shared/kapanis/grup/names.ts';
import { KONSOLIDASYON_REPORT_CODE } from '#shared/rapor/codes.ts';
import { compute, computeAsJob } from '../../analiz/runs/compute.ts';
import type { AnalizRuntime } from '../../belge/uploads/runtime.ts';
import { analysisRuns } from '../../db/schema/index.ts';
import { latestCompletedRunRef } from '../../db/stores/analiz/analysis-runs.ts';
import type { GroupEliminationRow } from '../../db/stores/kapanis/group-eliminations.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { getFiscalPeriod, periodLengths } from '../../db/stores/sirket/periods.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { companyIdsInReach, type HandlerContext, todayOf } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { consolidationView, ELIMINATION, eliminationList, refuseTwinElimination } from './consolidation.ts';
import { consolidationReport, RATIOS_HEADING } from './consolidation-report.ts';
import { incomePlanView, saveIncomePlan } from './income-plan.ts';
import { incomePlanReport, WARNINGS_HEADING } from './income-plan-report.ts';
import { assertTwoCompanies, requireRecord, saveGroupRecord, setGroupStatus } from './records.ts';
import { intercompanyReport, managementReport } from './sheet-reports.ts';
import {
  ENTRY,
  intercompanyList,
  intercompanyMatch,
  managementConsolidated,
  managementSheetList,
  refuseTwinEntry,
  SHEET,
  saveSheet,
  sheetDetail,
} from './sheets.ts';

/**
 * The store calls the field periodLabel and the contract periodKey. Each elimination that goes out
 * passes through here, and the save handler does the reverse for what comes in.
 */
const eliminationDto = (row: GroupEliminationRow) => ({ ...row, periodKey: row.periodLabel });

export function registerConsolidationHandlers(router: Router, runtime: AnalizRuntime): void {
  // The view is built in prepare, which gets its heavy work done through computeAsJob under the
  // caller's job id and user. The handler itself has nothing left to do but return the result.
  router.handle(konsolidasyonOnizleme, (_input, _ctx, view: ConsolidationView) => view, {
    prepare: (input, ctx) =>
      consolidationView(ctx, input, (task) => computeAsJob(runtime, input.jobId, ctx.requireUser().id, task)),
  });
  router.handle(konsolidasyonDonemler, (_input, ctx) => groupPeriods(ctx));
  router.handle(konsolidasyonEliminasyonlar, ({ periodKey, includeArchived }, ctx) =>
    eliminationList(ctx, periodKey, includeArchived).map(eliminationDto),
  );
  router.handle(konsolidasyonEliminasyonKaydet, ({ periodKey: periodLabel, ...values }, ctx) => {
    assertTwoCompanies(values.fromCompanyId, values.toCompanyId, 'toCompanyId');
    // Runs before the save, since a twin found afterwards would already be stored. It gets the
    // renamed periodLabel, the same values that are then saved.
    refuseTwinElimination(ctx, { ...values, periodLabel });
    return eliminationDto(saveGroupRecord(ctx, ELIMINATION, { ...values, periodLabel }));
  });
  router.handle(konsolidasyonEliminasyonDurum, (change, ctx) => {
    // Only a return to active can bring back a twin, as another elimination may have been entered
    // while this one was inactive. The stored row is needed for that check because the change
    // carries no companies or amounts, and requireRecord also checks access to it first.
    if (change.status === 'aktif') refuseTwinElimination(ctx, requireRecord(ctx, ELIMINATION, change.id));
    return eliminationDto(setGroupStatus(ctx, ELIMINATION, change, ['aktif']));
  });
  // The report uses plain compute, not computeAsJob: there is no job id from a screen to run it
  // under.
  offerReports(consolidationReport((task) => compute(runtime, task)));
  registerBelgeOzeti({
    kod: KONSOLIDASYON_REPORT_CODE,
    konu: 'Konsolidasyon',
    rota: '/analiz/konsolidasyon',
    dar: true,
    dayanak: ['Grup şirketlerinin analizleri ve eliminasyon kayıtları'],
    bekleyen: [
      {
        tablo: RATIOS_HEADING,
        // Compared with the label, not the code, because the rows of the report's table carry the
        // band as it is shown.
        bekler: ({ band }) => band === BAND_CODE_LABELS.KRITIK,
        oncelik: 'orta',
        metin: (rows) => `${rows.length} oran kritik bantta: ${rows.map(({ name }) => name).join(', ')}.`,
      },
    ],
  });
}

export function registerGroupHandlers(router: Router): void {
  router.handle(sirketlerArasiListe, (input, ctx) => intercompanyList(ctx, input));
  router.handle(sirketlerArasiKaydet, (values, ctx) => {
    assertTwoCompanies(values.creditorCompanyId, values.debtorCompanyId, 'debtorCompanyId');
    refuseTwinEntry(ctx, values);
    return saveGroupRecord(ctx, ENTRY, values);
  });
  router.handle(sirketlerArasiDurum, (change, ctx) => {
    // As with eliminations, the twin check is needed only when an entry becomes active again;
    // other changes of status go straight to setGroupStatus.
    if (change.status === 'aktif') refuseTwinEntry(ctx, requireRecord(ctx, ENTRY, change.id));
    return setGroupStatus(ctx, ENTRY, change, ['aktif']);
  });
  router.handle(sirketlerArasiEslestir, ({ companyIds }, ctx) => intercompanyMatch(ctx, companyIds));
  router.handle(yonetimBilancosuListe, (input, ctx) => managementSheetList(ctx, input));
  // requireRecord comes first, so a sheet of a company outside the user's reach is refused before
  // its detail is put together.
  router.handle(yonetimBilancosuGetir, ({ id }, ctx) => sheetDetail(ctx, requireRecord(ctx, SHEET, id)));
  router.handle(yonetimBilancosuKaydet, saveSheet);
  router.handle(yonetimBilancosuDurum, (change, ctx) =>
    sheetDetail(ctx, setGroupStatus(ctx, SHEET, change, ['aktif'])),
  );
  router.handle(yonetimBilancosuKonsolide, ({ companyIds }, ctx) => managementConsolidated(ctx, companyIds));
  offerReports(intercompanyReport, managementReport);
  registerBelgeOzeti({
    kod: intercompanyReport.code,
    konu: 'Şirketler arası hesap',
    rota: '/analiz/sirketler-arasi',
    dayanak: ['Şirketler arası borç ve alacak kayıtları'],
  });
  registerBelgeOzeti({
    kod: managementReport.code,
    konu: 'Yönetim bilançosu',
    rota: '/analiz/yonetim-bilancosu',
    dayanak: ['Yönetim bilançosuna girilen tutarlar'],
  });
}

export function registerIncomePlans(router: Router): void {
  // Today is taken from the request's context and handed in, so the view doesn't read the clock
  // through this call.
  router.handle(gelirPlaniGetir, ({ companyId, year }, ctx) =>
    incomePlanView(ctx.db, companyId, year, todayOf(ctx)),
  );
  router.handle(gelirPlaniKaydet, saveIncomePlan);
  offerReports(incomePlanReport);
  registerBelgeOzeti({
    kod: incomePlanReport.code,
    konu: 'Gelir-gider planı',
    rota: '/analiz/gelir-gider-plani',
    dayanak: ['Plan kayıtları ve taksit planları'],
    bekleyen: [
      {
        tablo: WARNINGS_HEADING,
        oncelik: 'orta',
        // The first warning is quoted and the rest only counted, hence the added one: three rows
        // leave two in further and give 3. It needs at least one row to be true.
        metin: ([first, ...further]) => `${further.length + 1} plan uyarısı var; ilki: ${first?.text}`,
      },
    ],
  });
}

/** What most of the companies have analysed last: one with another fiscal year is ahead of its group, or behind it. */
function groupPeriods(ctx: HandlerContext) {
  const { db } = ctx;
  const companyIds = companyIdsInReach(ctx);
  // A company without a completed run, or whose run has no period to be found, gives an empty list
  // and so has no vote below.
  const latest = listCompanies(db, { companyIds }).flatMap(({ id }) => {
    const run = latestCompletedRunRef(db, eq(analysisRuns.companyId, id));
    return (run && getFiscalPeriod(db, run.periodId)) ?? [];
  });
  // Periods are grouped by year and length, and the largest group wins. The count leaves out the
  // first member, which changes nothing in the order: groups of 3, 3 and 2 count as 2, 2 and 1.
  // Between the two equal ones the later end date decides, and ISO dates can be compared as text
  // for that.
  const [common] = [
    ...Map.groupBy(latest, ({ year, interimMonths }) => periodKeyOf(year, interimMonths)).values(),
  ]
    .map(([period, ...others]) => ({ period, count: others.length }))
    .sort((a, b) => b.count - a.count || (b.period?.endDate ?? '').localeCompare(a.period?.endDate ?? ''));
  // Undefined when no company has a completed analysis; the answer then carries null, while the
  // period lengths are still given.
  const analysed = common?.period;
  return {
    uzunluklar: periodLengths(db, companyIds),
    sonAnaliz: analysed ? { year: analysed.year, interimMonths: analysed.interimMonths } : null,
  };
}
