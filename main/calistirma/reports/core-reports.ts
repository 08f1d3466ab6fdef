/*
 * Defines the report of the financial statements and that of the direct cash flow, each with a
 * summary for its assessment. A report and its summary go through the same loader, which picks the
 * run and builds the view; the report then makes a document of it and the summary a short
 * judgement. registerAnalizCoreReports has to run before the registry can find either of them.
 */
import { setImmediate } from 'node:timers/promises';
import { directCashflowDocument } from '#shared/analiz/tablolar/report/direct-cashflow-document.ts';
import { STATEMENT_REPORT_PARAMS, statementOptions } from '#shared/analiz/tablolar/report/options.ts';
import { financialStatementsDocument } from '#shared/analiz/tablolar/report/statements-document.ts';
import {
  directCashflowSummary,
  financialStatementsSummary,
} from '#shared/analiz/tablolar/report/statements-summary.ts';
import { withPauses } from '#shared/data/steps.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { DIRECT_CASHFLOW_REPORT_CODE, FINANCIAL_STATEMENTS_REPORT_CODE } from '#shared/rapor/codes.ts';
import {
  COMPANY_PARAM,
  RAPOR_CALISTIRMA_PARAMLARI,
  type ReportParams,
  raporBaglami,
  textParam,
} from '#shared/rapor/params.ts';
import { companyLabel as labelOf } from '#shared/sirket/companies/company-label.ts';
import { oncePerRequest, reportRun } from '../../analiz/reports/run-report.ts';
import { lostCapital } from '../../analiz/runs/lost-capital.ts';
import { withPeriodBasis } from '../../analiz/runs/period-basis.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import { resolveCompareRun } from '../../analiz/views/compare-run.ts';
import { resmiTablolarView } from '../../analiz/views/formal.ts';
import { cashflowView } from '../../analiz/views/statements.ts';
import type { Db } from '../../db/connection.ts';
import { getAnalysisRun } from '../../db/stores/analiz/analysis-runs.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import { offerReports, type ReportDefinition } from '../../rapor/definitions/registry.ts';
import { raporCalistirmasi } from '../../rapor/definitions/run-choice.ts';
import { directCashflowInSteps } from '../cash-flow/direct.ts';

/**
 * Handed to cashflowView as the reason to give when the indirect table can't be made.
 */
const NO_CASHFLOW_REASON = 'Önceki dönem mizanı olmadığı için dolaylı yöntem nakit akış tablosu üretilmedi.';

const companyIdOf = (params: ReportParams) => textParam(params, COMPANY_PARAM.key) ?? '';

/**
 * Null means that the user chose nothing and leaves the comparison to resolveCompareRun. An id
 * that leads to no run raises an error, so a report never appears with another comparison than the
 * one asked for. The company of the run isn't looked at here; a run of another company is refused
 * later in the build.
 */
function chosenComparison(db: Db, params: ReportParams) {
  const id = textParam(params, 'karsilastirma');
  if (!id) return null;
  const run = getAnalysisRun(db, id);
  if (!run) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Karşılaştırma çalıştırması'));
  return run;
}

const loadStatements = oncePerRequest((params: ReportParams, ctx: ReportBuildContext) => {
  // The run comes first because the comparison is resolved against it.
  const { run, companyLabel } = reportRun(ctx, companyIdOf(params), raporBaglami(params));
  const compare = resolveCompareRun(ctx.db, run, chosenComparison(ctx.db, params));
  return { run, companyLabel, view: resmiTablolarView(ctx.db, run, compare) };
});

const loadDirectCashflow = oncePerRequest(async (params: ReportParams, ctx: ReportBuildContext) => {
  const company = getCompany(ctx.db, companyIdOf(params));
  if (!company) throw new ZvError('DOGRULAMA', 'Doğrudan nakit akış raporu için şirket seçin.');
  // Access is checked before any run of the company is looked up, so a refused user learns nothing
  // about its analyses.
  ctx.assertCompanyAccess(company.id);
  const run = raporCalistirmasi(ctx.db, company.id, params);
  // The view is computed in steps with a setImmediate between them, which lets the event loop
  // serve other work during a long calculation.
  return { company, run, view: await withPauses(directCashflowInSteps(ctx.db, run), setImmediate) };
});

const financialStatementsReport: ReportDefinition = {
  code: FINANCIAL_STATEMENTS_REPORT_CODE,
  moduleId: 'analiz',
  title: 'Mali tablolar',
  description:
    'Tekdüzen bilanço, gelir tablosu, nakit akım ve diğer MSUGT tabloları; önceki dönemle birlikte.',
  permission: 'export',
  params: STATEMENT_REPORT_PARAMS,
  build(params, ctx) {
    const { db } = ctx;
    const { run, companyLabel, view } = loadStatements(params, ctx);
    const indirect = cashflowView(db, run.id, resultOf(run), NO_CASHFLOW_REASON);
    // An indirect cash flow without lines is passed on as unavailable, so the document gives a
    // reason and not an empty table.
    const document = financialStatementsDocument({
      companyLabel,
      view,
      indirect: { ...indirect, available: indirect.available && indirect.lines.length > 0 },
      options: statementOptions(params),
    });
    return withPeriodBasis(document, db, run);
  },
};

const directCashflowReport: ReportDefinition = {
  code: DIRECT_CASHFLOW_REPORT_CODE,
  moduleId: 'analiz',
  title: 'Nakit akış (doğrudan yöntem)',
  description: 'Banka ekstrelerinden nakit giriş ve çıkışları; mizanla ve dolaylı yöntemle karşılaştırması.',
  permission: 'export',
  params: [COMPANY_PARAM, ...RAPOR_CALISTIRMA_PARAMLARI],
  async build(params, ctx) {
    const { db } = ctx;
    const { company, run, view } = await loadDirectCashflow(params, ctx);
    // The run number goes in separately, as the document gets the view and the company but not the
    // run itself.
    return withPeriodBasis(directCashflowDocument({ company, runNo: run.runNo, view }), db, run);
  },
};

/**
 * Both summaries are registered under the codes of their reports; a summary is found only by the
 * same code.
 */
export function registerAnalizCoreReports(): void {
  offerReports(financialStatementsReport, directCashflowReport);
  registerOzetSaglayici(FINANCIAL_STATEMENTS_REPORT_CODE, ({ params, ctx }) => {
    const { run, view, companyLabel } = loadStatements(params, ctx);
    // The type may be missing, for which lostCapital gets an empty text while the summary gets the
    // undefined itself.
    const companyType = getCompany(ctx.db, run.companyId)?.companyType;
    return financialStatementsSummary(
      view,
      companyLabel,
      {
        companyType,
        lostCapital: lostCapital(run, companyType ?? ''),
        longTermWork: resultOf(run).longTermWork ?? false,
      },
      statementOptions(params).tables,
    );
  });
  // Waits for the same loader as the report, so its checks of company and access hold for the
  // summary too.
  registerOzetSaglayici(DIRECT_CASHFLOW_REPORT_CODE, async ({ params, ctx }) => {
    const { view, company } = await loadDirectCashflow(params, ctx);
    return directCashflowSummary(view, labelOf(company));
  });
}
