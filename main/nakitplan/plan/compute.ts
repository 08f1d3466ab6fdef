import type { PlanDto, PlanRequest, PlanSeriesDto } from '#shared/contracts/nakitplan/plan.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { type Issue, issue } from '#shared/money/issue.ts';
import { decimalToMinor, sumMinor } from '#shared/money/minor.ts';
import type { DeclaredTax, DeclaredTaxes } from '#shared/nakit/daily/forecast.ts';
import { zeroMoney } from '#shared/nakit/daily/totals.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { buildCashPlan, type CashPlan } from '#shared/nakitplan/engine/build.ts';
import type { CashPlanInput, PlanTaxDate } from '#shared/nakitplan/engine/plan-input.ts';
import type { PlanSeries } from '#shared/nakitplan/engine/series.ts';
import { paidTooMuchTexts } from '#shared/nakitplan/paid-too-much.ts';
import {
  DEFAULT_PLAN_OPTIONS,
  type PlanOptions,
  planEndDate,
  TAX_COVER_WINDOW_DAYS,
  UNPAID_TAX_TOLD_DAYS,
} from '#shared/nakitplan/plan.ts';
import type { PlanLoan } from '#shared/nakitplan/scenario.ts';
import { loanFromTrial } from '#shared/nakitplan/trial-loan.ts';
import { calendarEndNote } from '#shared/parametre/tax-deadline.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { cappedFigures } from '#shared/wire/capped-figures.ts';
import { toSourceRefDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { decisionTrials } from '../../db/schema/index.ts';
import { type AddedTax, taxAddedSince } from '../../db/stores/beyanname/late-returns.ts';
import { type TaxState, taxRecords } from '../../db/stores/takvim/filed-taxes.ts';
import { lateTaxes } from '../../db/stores/takvim/late-taxes.ts';
import { knownToOwe } from '../../db/stores/takvim/office.ts';
import { unpaidTaxes } from '../../db/stores/takvim/overpaid-taxes.ts';
import {
  companiesByDeadlines,
  lastTaxDeadline,
  listTaxCalendar,
  owesTax,
  type TaxDeadlineRow,
  taxDeadlinesBetween,
} from '../../db/stores/takvim/tax-calendar.ts';
import { type NakitData, requestData } from '../../nakit/records/cash-data.ts';
import type { TaxedCash } from '../../nakit/records/declared-taxes.ts';
import { moneyUnderway } from '../../nakit/records/money-underway.ts';
import { unappliedMatchIssues } from '../../nakit/records/unapplied-matches.ts';
import type { HandlerContext } from '../../router/context.ts';

/** Who asks for a plan: a request, or a report. */
export type PlanReader = Pick<HandlerContext, 'db' | 'scope' | 'assertCompanyAccess'>;

export function resolveLoanScenario(
  ctx: PlanReader,
  trialId: string,
  companyId: string | null | undefined,
): PlanLoan {
  const trial = findById(ctx, decisionTrials, trialId);
  if (trial?.status !== 'aktif')
    throw new ZvError('BULUNAMADI', 'Seçilen kredi denemesi bulunamadı veya arşivde.');
  ctx.assertCompanyAccess(trial.companyId);
  if (companyId && trial.companyId !== companyId)
    throw new ZvError(
      'DOGRULAMA',
      'Seçilen kredi denemesi başka bir şirkete ait. Planın şirketine ait bir deneme seçin.',
    );
  const { loan, problem } = loanFromTrial(trial);
  if (!loan) throw new ZvError('DOGRULAMA', problem ?? 'Kredi denemesi kullanılamıyor.');
  return loan;
}

interface PlannedTaxes {
  taxCalendar: PlanTaxDate[];
  issues: Issue[];
  /** Those of which a bank's movements have paid a part, which the plan no longer expects. */
  rests?: ReadonlySet<PlanTaxDate>;
  /** Those whose planned payment the office has made since the last balance; the plan begins there and still expects it. */
  paidSince?: readonly DeclaredTax[];
}

/** What a company has planned for a tax beside what its return asks for; nothing where both are the same. */
function differenceNote(
  { title, dueDate }: TaxDeadlineRow,
  { payments, paidInOffice, toPayMinor, slipMinor, paidMinor, loweredFromMinor }: TaxState,
  company: string,
  lastBalance: string,
) {
  const open = payments.filter(({ item }) => isOpenCashflowItem(item));
  const enteredMinor = payments.reduce((sum, { minor }) => sum + minor, 0);
  // What is just the tax before a correction has lowered it holds no stamp duties.
  const isOwed = [enteredMinor, enteredMinor + (paidInOffice?.minor ?? 0)].some(
    (minor) => minor >= (toPayMinor ?? 0) && minor <= (slipMinor ?? 0) && !loweredFromMinor.includes(minor),
  );
  // A deferred tax bears interest, and whoever raises the amount after its day has added the surcharge.
  const isDeferred = open.some(({ item }) => item.dueDate > addDays(dueDate, TAX_COVER_WINDOW_DAYS.value));
  const isRaised =
    enteredMinor > (slipMinor ?? 0) &&
    open.some(({ item }) => localDateIso(new Date(item.updatedAt)) > dueDate);
  // The plan expects no more than what is left to pay.
  const isLowered =
    paidMinor > 0 &&
    (paidInOffice?.on ?? '') <= lastBalance &&
    enteredMinor + (paidInOffice?.minor ?? 0) > (slipMinor ?? 0);
  if (toPayMinor === null || !open.length || isOwed || isDeferred || isRaised || isLowered) return [];
  const entered = `${company}${title} için ${formatMoneyMinor(enteredMinor, 'TRY')} planlanmış`;
  return toPayMinor
    ? issue(
        'vergi_tutari_farkli',
        'uyari',
        `${entered}, beyannamede ödenecek tutar ${formatMoneyMinor(toPayMinor, 'TRY')}. Planlanan tutar olduğu gibi alındı; mahsup yoksa kalemi düzeltin.`,
      )
    : issue(
        'vergi_odenmeyecek',
        'bilgi',
        `${entered}, beyannamede ödenecek vergi yok. Ödeme plana alınmadı; kalemi iptal edebilirsiniz.`,
      );
}

const LATE_TAX = 'vergi_odemesi_kayitsiz';
const UNPAID_SURCHARGE = 'gecikme_zammi_kayitsiz';

interface LateTax {
  title: string;
  minor: number;
}

/** Nobody knows whether a tax whose day has passed was paid without a record of it: the plan leaves it out and says so. */
function lateTaxNote(late: readonly LateTax[]): Issue[] {
  const [first, ...others] = late;
  if (!first) return [];
  const total = formatMoneyMinor(sumMinor(late.map(({ minor }) => minor)), 'TRY');
  const what = others.length ? `${late.length} vergi` : `"${first.title}"`;
  return [
    issue(
      LATE_TAX,
      'uyari',
      `Son günü geçen ${what} için ödenecek ${total} tutarının ödeme kaydı yok; plana alınmadı. Ödendiyse ödemesini kaydedin, ödenmediyse Vergi Takvimi ekranından plana ekleyin; mahsup edildiyse 0 tutarla ekleyip gerçekleşti olarak işaretleyin.`,
    ),
  ];
}

/**
 * A return that is filed or corrected long after its day is paid within a month (VUK md. 112/1). What the one before it
 * asked for was most likely paid then.
 */
function lateTaxOf(
  { filing, payments, unplannedMinor }: TaxState,
  added: ReturnType<typeof taxAddedSince>,
): number {
  const since = added.get(filing?.declarationId ?? '');
  if (!since || !unplannedMinor) return 0;
  const paidMinor = payments
    .filter(({ item }) => (item.settledOn ?? item.dueDate) >= since.filedAt)
    .reduce((sum, { minor }) => sum + minor, 0);
  return Math.max(0, Math.min(unplannedMinor, since.minor - paidMinor));
}

/** Of returns whose day lies before the calendar nobody can tell what was paid. */
function oldTaxNote(old: readonly AddedTax[]): Issue[] {
  const [first, ...others] = old;
  if (!first) return [];
  const total = formatMoneyMinor(sumMinor(old.map(({ minor }) => minor)), 'TRY');
  const what = others.length ? `${old.length} beyanname` : first.title;
  return [
    issue(
      'eski_donem_vergisi',
      'uyari',
      `Vergi Takvimi’nin başladığı günden önceki dönemler için verilen ${what} ${total} vergi ekledi. Program bu dönemlerin ödemesini izlemez; vergi ödenmediyse ve planda yoksa ödeme olarak ekleyin.`,
    ),
  ];
}

/**
 * The deadlines for which some company has neither planned a payment nor filed and paid, each with what its return asks
 * for. A cancelled payment covers none.
 */
export function unplannedTaxes(db: Db, data: TaxedCash): PlannedTaxes {
  const companies = data.companies.filter(({ status }) => status !== 'arsiv');
  const groups = companiesByDeadlines(
    db,
    companies.map(({ id }) => id),
    data.asOf,
  );
  const owes = knownToOwe(db, companies);
  const dates = new Map<string, PlanTaxDate>();
  const rests = new Set<PlanTaxDate>();
  const paidSince: DeclaredTax[] = [];
  const issues: Issue[] = [];
  const late = new Map<string, LateTax>();
  const corrected = new Set<string>();
  const keyOf = (company: { id: string }, deadline: { id: string }) => `${company.id} ${deadline.id}`;
  const old: AddedTax[] = [];
  const [{ dueDate: calendarBegins } = { dueDate: '' }] = listTaxCalendar(db);
  const told = addDays(data.asOf, -UNPAID_TAX_TOLD_DAYS.value);
  // A late payment counts for as long as it is planned, and one that was made twice is told as long as it is new.
  const planned = data.cashflowItems.filter(
    (item) => item.source === 'vergi' && (isOpenCashflowItem(item) || (item.settledOn ?? '') >= told),
  );
  for (const { companyIds, years } of groups) {
    const added = taxAddedSince(db, companyIds, told);
    const earlier = [
      ...[...added.values()].map(({ dueFrom }) => dueFrom),
      ...planned.map(({ dueDate }) => addDays(dueDate, -TAX_COVER_WINDOW_DAYS.value)),
    ];
    const from = [told, ...earlier].sort()[0] ?? told;
    const { deadlines } = taxDeadlinesBetween(db, from, planEndDate(data.asOf), years);
    const { stateOf, filingOf, comesWithQuarter } = taxRecords(db, deadlines, companyIds);
    const isInCalendar = ({ companyId }: AddedTax, id: string) =>
      deadlines.some((deadline) => filingOf(companyId, deadline)?.declarationId === id);
    // Provisional tax of a year that is over stands in its annual return.
    for (const [id, tax] of added)
      if (tax.kind !== 'gecici' && tax.dueFrom < calendarBegins && !isInCalendar(tax, id)) old.push(tax);
    for (const deadline of deadlines)
      for (const company of companies) {
        if (!companyIds.includes(company.id) || !owesTax(db, company, deadline)) continue;
        if (comesWithQuarter(company.id, deadline)) continue;
        const state = stateOf(company.id, deadline);
        const { paidInOffice: paid, unplannedMinor } = state;
        const owner = companies.length > 1 ? `${company.name}: ` : '';
        for (const text of paidTooMuchTexts(deadline.title, { ...state, overpaidMinor: 0 }))
          issues.push(issue('vergi_fazla_odendi', 'uyari', `${owner}${text}`));
        // A payment that is still planned stands for it.
        const isPlanned = state.payments.some(({ item }) => isOpenCashflowItem(item));
        if (isPlanned && paid && paid.on > data.lastBalanceOf(company.id))
          paidSince.push({
            ...deadline,
            companyId: company.id,
            amountMinor: paid.minor,
            paid: {
              ...paid,
              plans: state.payments.flatMap(({ item }) => (isOpenCashflowItem(item) ? item.id : [])),
            },
          });
        const isPast = deadline.dueDate < data.asOf;
        // What a correction has added to a planned tax is expected beside it.
        if (isPast || !isPlanned || !unplannedMinor)
          issues.push(...[differenceNote(deadline, state, owner, data.lastBalanceOf(company.id))].flat());
        if (isPast) {
          const minor = deadline.dueDate < told ? lateTaxOf(state, added) : unplannedMinor;
          if (added.has(state.filing?.declarationId ?? '')) corrected.add(keyOf(company, deadline));
          if (minor && !isPlanned) late.set(keyOf(company, deadline), { title: deadline.title, minor });
          continue;
        }
        const unseenMinor = paid && !isPlanned && paid.on > data.lastBalanceOf(company.id) ? paid.minor : 0;
        const amountMinor = unplannedMinor === null ? null : unplannedMinor + unseenMinor;
        // What he isn't known to owe counts by its return alone.
        if (amountMinor === 0 || (amountMinor === null && !state.filing && !owes(company, deadline)))
          continue;
        const seen = unseenMinor && paid ? { paid: { on: paid.on, minor: unseenMinor } } : {};
        const own = amountMinor === null ? null : { id: company.id, amountMinor, ...seen };
        const date = { ...deadline, company: own };
        dates.set([deadline.id, deadline.dueDate, own?.id].join(' '), date);
        if (state.payments.some(({ isMoved }) => isMoved)) rests.add(date);
      }
  }
  // What the bell still asks for lacks in the plan.
  for (const { company, later, ...first } of unpaidTaxes(db, companies, data.asOf))
    for (const { deadline, minor, isPlanned } of [first, ...later])
      if (deadline.dueDate < told && !isPlanned && !corrected.has(keyOf(company, deadline)))
        late.set(keyOf(company, deadline), { title: deadline.title, minor });
  for (const { company, text } of lateTaxes(db, companies, data.asOf))
    issues.push(issue(UNPAID_SURCHARGE, 'uyari', companies.length > 1 ? `${company.name}: ${text}` : text));
  return {
    taxCalendar: [...dates.values()],
    issues: [...issues, ...lateTaxNote([...late.values()]), ...oldTaxNote(old)],
    rests,
    paidSince,
  };
}

/** Those of them whose amount a return tells, for whoever looks at the coming cash without the plan. */
export function declaredTaxesOf(db: Db, data: TaxedCash): DeclaredTaxes {
  const { taxCalendar, issues, paidSince = [] } = unplannedTaxes(db, data);
  const unplanned = taxCalendar.flatMap(({ id, title, dueDate, company }) =>
    company
      ? { id, title, dueDate, companyId: company.id, amountMinor: company.amountMinor, paid: company.paid }
      : [],
  );
  return {
    taxes: [...unplanned, ...paidSince],
    notes: issues.flatMap(({ code, message }) =>
      code === LATE_TAX || code === UNPAID_SURCHARGE ? message : [],
    ),
  };
}

export const buildPlanInput = (
  data: NakitData,
  { includeProbable, includeFinancing }: PlanOptions,
  scenario: CashPlanInput['scenario'],
  { taxCalendar, issues }: PlannedTaxes = { taxCalendar: [], issues: [] },
): CashPlanInput => ({
  ...data,
  earlierTerms: includeFinancing ? data.earlierTerms() : new Map(),
  cashflowItems: data.cashflowWithPromises,
  promiseIssues: [...data.promiseMerge.issues, ...issues],
  includeProbable,
  includeFinancing,
  scenario,
  taxCalendar,
});

/** The plan of the loaded companies. */
export function computePlan(
  db: Db,
  data: NakitData,
  options: PlanOptions,
  scenario?: CashPlanInput['scenario'],
): CashPlan {
  const taxes = options.includeTaxCalendar ? unplannedTaxes(db, data) : undefined;
  const input = buildPlanInput(data, options, scenario, taxes);
  const plan = buildCashPlan(taxes ? withCalendarEnd(db, input) : input);
  const expected = (taxes?.taxCalendar ?? []).flatMap((date) => {
    const { company, ...tax } = date;
    return company && !taxes?.rests?.has(date)
      ? { ...tax, companyId: company.id, amountMinor: company.amountMinor }
      : [];
  });
  return {
    ...plan,
    issues: [
      ...plan.issues,
      ...data.uncountedAccounts(),
      ...unappliedMatchIssues(data, expected),
      ...moneyUnderway(db, data),
    ],
  };
}

/** The plan by which the company is judged. A tax whose amount nobody knows would leave every week unjudged. */
export function judgedPlan(db: Db, data: NakitData): CashPlan {
  const { taxCalendar, issues } = unplannedTaxes(db, data);
  const known = { taxCalendar: taxCalendar.filter(({ company }) => company), issues };
  return buildCashPlan(buildPlanInput(data, DEFAULT_PLAN_OPTIONS, null, known));
}

/** Weeks after the calendar's end lack their taxes. */
function withCalendarEnd(db: Db, input: CashPlanInput): CashPlanInput {
  const message = calendarEndNote(lastTaxDeadline(db), planEndDate(input.asOf));
  if (!message) return input;
  const ended = { code: 'vergi_takvimi_bitti', severity: 'uyari', message } as const;
  return { ...input, promiseIssues: [...input.promiseIssues, ended] };
}

export function planFromRequest(
  ctx: HandlerContext,
  { companyId, scenario, ...options }: PlanRequest,
): CashPlan {
  // Within a comparison the router doesn't see the company.
  if (companyId) ctx.assertCompanyAccess(companyId);
  const newLoan = scenario.loanTrialId ? resolveLoanScenario(ctx, scenario.loanTrialId, companyId) : null;
  return computePlan(ctx.db, requestData(ctx, companyId, planEndDate), options, { ...scenario, newLoan });
}

export const seriesDto = (series: PlanSeries): PlanSeriesDto =>
  cappedFigures({
    ...series,
    weeks: series.weeks.map((week) => ({
      ...week,
      categories: series.categories.map((category) => ({
        category,
        figure: week.categories.get(category) ?? zeroMoney(),
      })),
    })),
  });

export function toPlanDto(plan: CashPlan, { companyId, includeTaxCalendar }: PlanRequest): PlanDto {
  const { scenario, weekOneCheck } = plan;
  const loan = scenario.newLoan;
  return {
    ...plan,
    companyId: companyId ?? null,
    options: { ...plan.options, includeTaxCalendar },
    scenario: {
      ...scenario,
      newLoan: loan && {
        id: loan.id,
        label: loan.label,
        currency: loan.currency,
        disbursementDate: loan.startDate,
        installmentCount: loan.installments.length,
      },
    },
    currencies: plan.currencies.map(seriesDto),
    tryEquivalent: plan.tryEquivalent && seriesDto(plan.tryEquivalent),
    lines: plan.lines.map(({ amount, sources, note, ...line }) => ({
      ...line,
      amountMinor: amount && decimalToMinor(amount),
      sources: sources.map(toSourceRefDto),
      note: note ?? null,
    })),
    weekOneCheck: {
      ...weekOneCheck,
      rows: weekOneCheck.rows.map(({ plan: planned, card, ...row }) => ({
        ...row,
        planMinor: decimalToMinor(planned),
        cardMinor: decimalToMinor(card),
      })),
    },
    issues: plan.issues.map(({ code, severity, message }) => ({ code, severity, message })),
    taxCalendarCount: plan.lines.filter(({ category }) => category === 'vergi_takvimi').length,
  };
}
