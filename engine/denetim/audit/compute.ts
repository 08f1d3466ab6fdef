/*
 * Turns one period's trial balances and a parameter set into an audit result with one finding for
 * each catalogue scenario, plus scores, a heatmap, readiness and parameter counts. Control first
 * builds a shared context of prepared books, then runs the tax risk signals on it, then walks the
 * catalogue and sends each scenario down one of several routes to a finding. Thresholds are read
 * through a single cached lookup, which also records what was read, so the parameter counts can be
 * taken only after the last scenario has run. The work is a generator that can pause between
 * steps; a plain wrapper runs it in one go.
 */
import { lacksBalanceSheet, NO_BALANCE_SHEET } from '#shared/analiz/tablolar/lines/income-alone.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { AUDIT_SCENARIOS } from '#shared/denetim/audit/catalogue/index.ts';
import { type AuditScenario, isScenarioRetired } from '#shared/denetim/audit/catalogue/scenario.ts';
import { AUDIT_RISK_PACK_VERSION } from '#shared/denetim/audit/method.ts';
import type { AuditFinding, AuditRiskResult } from '#shared/denetim/audit/result.ts';
import { AUDIT_OFFICIAL_CODES, type ThresholdCode } from '#shared/denetim/audit/thresholds.ts';
import { D } from '#shared/money/decimal.ts';
import { type ParameterSet, parameterDecimal, resolveParameter } from '#shared/parametre/versions.ts';
import { partnerInterestOf } from '../../kapanis/items/partners.ts';
import { taxRiskInSteps } from '../../uyum/tax-risk/run.ts';
import { findingFromOutcome, findingFromTaxRisk, retiredFinding, type Threshold } from './findings.ts';
import { BEHAVIOUR_EVALUATORS } from './gib/behaviour.ts';
import { STANDING_EVALUATORS } from './gib/standing.ts';
import { SUPPLIER_EVALUATORS } from './gib/suppliers.ts';
import { TRANSFER_EVALUATORS } from './gib/transfer-pricing.ts';
import { VAT_EVALUATORS } from './gib/vat.ts';
import type { AuditInput, AuditPeriod } from './input.ts';
import { readiness } from './readiness.ts';
import { heatmap, scoresOf } from './scores.ts';
import { booksOf } from './toolkit/books.ts';
import { type AuditEvalContext, type Evaluators, notComputable } from './toolkit/outcomes.ts';
import { ACCOUNT_EVALUATORS } from './vdk/accounts.ts';
import { DECLARATION_EVALUATORS } from './vdk/declarations.ts';
import { INCOME_EVALUATORS } from './vdk/income.ts';
import { PARTNER_EVALUATORS } from './vdk/partners.ts';
import { VALUATION_EVALUATORS } from './vdk/valuation.ts';

/**
 * Spread order matters if two tables share a scenario code: the later one silently wins. A
 * catalogue row with neither an entry here nor a tax risk code stops the run with an error, unless
 * it is retired or is settled earlier for want of a balance sheet.
 */
const AUDIT_EVALUATORS: Evaluators = {
  ...INCOME_EVALUATORS,
  ...PARTNER_EVALUATORS,
  ...DECLARATION_EVALUATORS,
  ...VALUATION_EVALUATORS,
  ...ACCOUNT_EVALUATORS,
  ...SUPPLIER_EVALUATORS,
  ...TRANSFER_EVALUATORS,
  ...VAT_EVALUATORS,
  ...BEHAVIOUR_EVALUATORS,
  ...STANDING_EVALUATORS,
};

/** The day on which a limit counts. */
function limitDate(code: ThresholdCode, { endDate, returnDue, taxDay }: AuditPeriod, asOf: string): string {
  // GVK mükerrer md. 121: the cap is that of the year in which the return is filed.
  if (code === 'GV_UYUMLU_MUKELLEF_TAVANI') return returnDue;
  if (code === 'ORTULU_SERMAYE_KATI') return taxDay;
  // Official limits follow the audited period, the rest follow the day of the analysis. Moving
  // asOf can therefore change the second group but leaves the first alone. The two codes above
  // must be tested before this line, or they would get one of these dates.
  return AUDIT_OFFICIAL_CODES.includes(code) ? endDate : asOf;
}

function readThreshold(params: ParameterSet, code: ThresholdCode, date: string): Threshold {
  const version = resolveParameter(params, code, date);
  const value = parameterDecimal(version);
  // An absent parameter becomes a threshold with status 'yok' and a null value, so that findings
  // can name the code that is lacking.
  if (!version || !value)
    return { code, value: null, status: 'yok', basis: null, officialSource: null, validFrom: null };
  // Any status other than 'ONAYLI' ends up as 'dogrulanmali', so a new status in the parameter set
  // counts as unverified until it is mapped here.
  const { status, basis = null, officialSource = null, validFrom } = version;
  return {
    code,
    value: value.toString(),
    status: status === 'ONAYLI' ? 'onayli' : 'dogrulanmali',
    basis,
    officialSource,
    validFrom,
  };
}

function* contextOf(
  input: AuditInput,
  params: ParameterSet,
  lookUp: (code: ThresholdCode) => Threshold,
): Steps<AuditEvalContext> {
  const { current, previous, opening: opened, period } = input;
  const prev = previous && (yield* booksOf(previous.lines));
  // Of a whole year the two are the same trial balance.
  const isPrevious = opened?.lines === previous?.lines;
  // Compares the arrays by identity, so the books are built once when both point to the same
  // lines. If both are absent the test also holds, and opening takes the empty prev.
  const opening = isPrevious ? prev : opened && (yield* booksOf(opened.lines));
  // Turnovers that start on 1 March in a period that starts on 1 January give false; starting on
  // or before 1 January gives true, unless the first months may be lacking.
  const totalsWhole = period.turnoversFrom <= period.startDate && !period.mayLackFirstMonths;
  // Opening balances are handed on as carried only if the totals are whole and the period opens
  // the year; otherwise booksOf gets null.
  const carried = totalsWhole && period.opensYear ? opening : null;
  return {
    input,
    prev,
    cur: current && (yield* booksOf(current.lines, { totalsWhole, carried })),
    partnerInterest:
      current &&
      partnerInterestOf({
        lines: current.lines,
        parameters: params,
        period: { months: period.interimMonths, endDate: period.endDate },
        ledger: input.partnerYear,
        earlierBalances: input.earlierBalances,
      }),
    opening,
    // Goes through lookUp so that a limit read only inside an evaluator is still recorded in the
    // parameter counts. Evaluators must handle null.
    threshold(code) {
      const { value } = lookUp(code);
      return value === null ? null : D(value);
    },
  };
}

/** One finding for each scenario. What can't be evaluated says what it waits for; missing data never raises. */
export const computeAuditRisk = (...of: Parameters<typeof auditRiskInSteps>): AuditRiskResult =>
  atOnce(auditRiskInSteps(...of));

export function* auditRiskInSteps(
  input: AuditInput,
  params: ParameterSet,
  asOf: string,
): Steps<AuditRiskResult> {
  const periodEnd = input.period.endDate;
  // Both cache and record: a code is resolved once per run, and the counts at the end are drawn
  // from this map.
  const used = new Map<string, Threshold>();
  const lookUp = (code: ThresholdCode) => {
    const threshold = used.get(code) ?? readThreshold(params, code, limitDate(code, input.period, asOf));
    used.set(code, threshold);
    return threshold;
  };
  const ctx = yield* contextOf(input, params, lookUp);
  // Without a current trial balance the signals are null, not an empty list. findingFromTaxRisk
  // relies on the difference to ask for the books.
  const { items: signals } = ctx.cur
    ? yield* taxRiskInSteps(
        {
          lines: ctx.cur.lines,
          balanceSheet: ctx.cur.sheet,
          income: ctx.cur.income,
          openingLines: ctx.opening?.lines,
          openingSheet: ctx.opening?.sheet,
          foundedOn: input.foundedOn,
          declaration: input.beyanname,
          marks: input.marks,
          sisterAccounts: input.sisterAccounts,
          ...(input.partnerYear && { partnerYear: input.partnerYear }),
          ...(input.earlierBalances && { earlierBalances: input.earlierBalances }),
          months: input.period.interimMonths,
          closesYear: input.period.partLabel === null,
          taxDay: input.period.taxDay,
          companyType: input.company.companyType,
          naceCode: input.company.naceCode,
        },
        params,
        periodEnd,
      )
    : { items: null };

  const isIncomeAlone = ctx.cur !== null && lacksBalanceSheet(ctx.cur.lines);
  // A previous year without a balance sheet is passed as no previous year, but only to scenarios
  // that take the trial balance as input; the others still see it.
  const ofBalances = ctx.prev && lacksBalanceSheet(ctx.prev.lines) ? { ...ctx, prev: null } : ctx;
  const findingOf = (row: AuditScenario): AuditFinding => {
    // Looked up before any early return, so the codes of retired and tax risk scenarios are
    // counted as well.
    const thresholds = row.thresholdCodes.map(lookUp);
    // Retirement is tested first, so a retired scenario needs neither data nor an evaluator.
    if (isScenarioRetired(row, periodEnd)) return retiredFinding(row, thresholds);
    if (row.taxRiskCode) return findingFromTaxRisk(row, signals, thresholds);
    if (isIncomeAlone && row.inputs.includes('mizan'))
      return findingFromOutcome(row, notComputable(NO_BALANCE_SHEET, 'mizan'), thresholds);
    const evaluate = AUDIT_EVALUATORS[row.code];
    if (!evaluate) throw new Error(`Senaryo değerlendiricisi tanımlı değil: ${row.code}`);
    return findingFromOutcome(
      row,
      evaluate(row.inputs.includes('mizan') ? ofBalances : ctx, row),
      thresholds,
    );
  };
  const evaluated: { row: AuditScenario; finding: AuditFinding }[] = [];
  for (const row of AUDIT_SCENARIOS) {
    // Hands control back before each scenario, which lets a stepwise caller interrupt a long run.
    yield;
    evaluated.push({ row, finding: findingOf(row) });
  }
  // Retired scenarios stay in the findings list but are kept out of the scores, the heatmap and
  // readiness.
  const active = evaluated.flatMap(({ row, finding }) => (isScenarioRetired(row, periodEnd) ? [] : finding));
  // Run this only after all findings exist. With 12 codes read, 2 of them 'yok' and 3
  // 'dogrulanmali', the result shows used 10, unverified 3 and the 2 missing codes; the unverified
  // are part of the 10.
  const having = (wanted: Threshold['status']) =>
    [...used.values()].filter(({ status }) => status === wanted).map(({ code }) => code);
  return {
    packVersion: AUDIT_RISK_PACK_VERSION,
    asOf,
    periodEnd,
    applicability: null,
    findings: evaluated.map(({ finding }) => finding),
    scores: scoresOf(active),
    heatmap: heatmap(active),
    readiness: readiness(ctx, active),
    parameters: {
      used: used.size - having('yok').length,
      unverified: having('dogrulanmali').length,
      missing: having('yok'),
    },
  };
}
