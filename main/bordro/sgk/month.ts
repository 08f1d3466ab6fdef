/*
 * Evaluates which incentive each listed employee of a workplace gets in a month, and saves the
 * outcome. `prepareMonth` gathers staff, answers, rights, used months and averages from the
 * database; `evaluateMonth` passes them to the shared calculation and adds names, alerts and
 * doubts; `saveMonth` runs the same evaluation and stores one usage row for each employee that
 * could be evaluated. Evaluating writes nothing. The research shares are read beforehand and
 * handed in.
 */
import { moneyFigure } from '#shared/bordro/calculation.ts';
import { INVESTMENT_SUPPORT_KEY } from '#shared/bordro/tesvik/incentives.ts';
import { eligibilityDefinition, incentiveName } from '#shared/bordro/uygunluk/catalog.ts';
import { employmentSpan, isEarlierTimeOf } from '#shared/bordro/uygunluk/employment.ts';
import { evaluateWorkplaceMonth } from '#shared/bordro/uygunluk/month.ts';
import type { EmployeeInput } from '#shared/bordro/uygunluk/options.ts';
import { notInsured } from '#shared/bordro/uygunluk/outcome.ts';
import { buildUsageAlerts } from '#shared/bordro/uygunluk/usage.ts';
import type { SgkEmployeeResult, SgkMonthInput, SgkMonthResult } from '#shared/contracts/bordro/sgk-aylik.ts';
import { repeatedIn } from '#shared/data/repeated.ts';
import { holdsIn } from '#shared/dates/span.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { D } from '#shared/money/decimal.ts';
import { decimalToMinor, minorToDecimal } from '#shared/money/minor.ts';
import { type Basis, basisJson } from '#shared/money/settled.ts';
import { formatInteger } from '#shared/text/display.ts';
import { partyKey } from '#shared/text/party-key.ts';
import { type FigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { sgkUsage } from '../../db/schema/index.ts';
import { listSgkAssessments, listSgkEntitlements } from '../../db/stores/bordro/sgk-answers.ts';
import {
  listSgkEmployees,
  listSgkWorkplaces,
  type SgkEmployeeRow,
} from '../../db/stores/bordro/sgk-staff.ts';
import { listSgkUsage, sumSgkUsageBefore } from '../../db/stores/bordro/sgk-usage.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { loadLedger } from '../ledger.ts';
import { inUse, ownWorkplace } from './access.ts';
import { averagesOf } from './averages.ts';
import { isOfNewDecree } from './investment-support.ts';
import type { ResearchShares } from './research-share.ts';

/**
 * Null means that no amount is known and stays null both ways; it must not become 0. 718403 in
 * minor units is 7184.03.
 */
export const lira = (minor: number | null) => (minor === null ? null : minorToDecimal(minor));
export const minorOf = ({ value }: FigureDto) => (value === null ? null : decimalToMinor(D(value)));
/**
 * Rows without an employee are grouped under null, which is where the workplace's own answers are
 * found.
 */
const byEmployee = <Row extends { employeeId: string | null }>(rows: readonly Row[]) =>
  Map.groupBy(rows, ({ employeeId }) => employeeId);

/**
 * What the company's other records tell of the months that its people have used before: by employee and incentive. What
 * was typed as used counts once, on whichever record of a person it stands.
 */
function earlierEmployments(db: Db, companyId: string, period: string) {
  // Goes through the company's workplaces, archived ones and archived employees included, because
  // an earlier employment usually stands on a record that is archived by now.
  const records = listSgkWorkplaces(db, companyId, true).flatMap(({ id }) => {
    const used = byEmployee(sumSgkUsageBefore(db, id, period));
    const rights = byEmployee(listSgkEntitlements(db, id));
    return listSgkEmployees(db, id, true).map((employee) => ({
      ...employee,
      used: used.get(employee.id) ?? [],
      rights: rights.get(employee.id) ?? [],
    }));
  });
  // The employee's code links the records of one person, across workplaces too.
  const ofCode = Map.groupBy(records, ({ code }) => code);
  // `typed` holds the months entered as used on the current record. They are taken off here
  // because the caller counts them already.
  return (employee: SgkEmployeeRow, typed: Readonly<Record<string, number>>): Record<string, number> => {
    const earlier = (ofCode.get(employee.code) ?? []).filter((one) => isEarlierTimeOf(employee, one));
    const months: Record<string, number> = {};
    // The greatest typed number counts, not the sum, since several records may repeat the same
    // months. With 4 and 6 typed on earlier records and 1 on the current one, the result goes from
    // 3 to 5; together with the current 1 that makes 6.
    for (const { incentiveKey: key, usedBeforeMonths } of earlier.flatMap(({ rights }) => rights))
      months[key] = Math.max(months[key] ?? 0, usedBeforeMonths - (typed[key] ?? 0));
    // Declared months are added up, because each record has its own. 4 typed and 2 declared months
    // give 6. Months without a declared incentive use up nothing.
    for (const { usedKey, months: count } of earlier.flatMap(({ used }) => used))
      if (usedKey) months[usedKey] = (months[usedKey] ?? 0) + count;
    return months;
  };
}

type PreparedEmployee = EmployeeInput & { displayName: string | null; previousUsedKey: string | null };

/**
 * Checks the listed rows and collects what the calculation needs. Lookups are grouped once before
 * the loop, so the rows don't cause a query each.
 */
function prepareMonth(
  ctx: HandlerContext,
  { workplaceId, period, insuredCount, rows }: SgkMonthInput,
  shares: ResearchShares,
) {
  const { db } = ctx;
  const workplace = ownWorkplace(ctx, workplaceId);
  if (workplace.status !== 'aktif')
    throw new ZvError('DOGRULAMA', 'Arşivdeki işyeri için değerlendirme yapılamaz.');
  // Archived employees are loaded as well: they are refused as rows of the month, but are needed
  // further down for the places they held.
  const staff = new Map(listSgkEmployees(db, workplaceId, true).map((employee) => [employee.id, employee]));
  const answers = byEmployee(listSgkAssessments(db, workplaceId));
  const rights = byEmployee(listSgkEntitlements(db, workplaceId));
  // Takes months before `period` only, so evaluating January again isn't affected by what was
  // declared for February.
  const earlier = byEmployee(sumSgkUsageBefore(db, workplaceId, period));
  const earlierMonthsOf = earlierEmployments(db, workplace.companyId, period);

  const employees = new Map<string, PreparedEmployee>();
  for (const { employeeId, fullMonthWageMinor, days, realizedPekMinor } of rows) {
    const employee = staff.get(employeeId);
    if (employee?.status !== 'aktif')
      throw new ZvError('DOGRULAMA', 'Seçilen çalışanlardan biri bu işyerinde bulunamadı ya da arşivde.');
    // A second row would replace the first in the map and leave fewer employees than rows, which
    // would upset the pairing by position in `saveMonth`.
    if (employees.has(employeeId))
      throw new ZvError('DOGRULAMA', `${employee.code} kodlu çalışan listede birden fazla kez var.`);
    const [own, declared] = [rights.get(employeeId) ?? [], earlier.get(employeeId) ?? []];
    const typed = Object.fromEntries(own.map((right) => [right.incentiveKey, right.usedBeforeMonths]));
    // A copy, because `typed` has to keep the typed months alone for `earlierMonthsOf` below. With
    // 10 months typed and 2 declared, `usedMonths` comes to 12.
    const usedMonths = { ...typed };
    for (const { usedKey, months } of declared)
      if (usedKey) usedMonths[usedKey] = (usedMonths[usedKey] ?? 0) + months;
    // `previousUsedKey` is the incentive of the latest declared month: the groups are sorted by
    // `lastMonth`, newest first. It stays null when nothing was declared.
    employees.set(employeeId, {
      ...employee,
      fullMonthWage: lira(fullMonthWageMinor),
      realizedPek: lira(realizedPekMinor),
      days,
      researchShare: shares.get(employeeId) ?? null,
      entitledMonths: Object.fromEntries(own.map((right) => [right.incentiveKey, right.entitledMonths])),
      usedMonths,
      earlierMonths: earlierMonthsOf(employee, typed),
      criteria: answers.get(employeeId) ?? [],
      previousUsedKey:
        declared.toSorted((a, b) => b.lastMonth.localeCompare(a.lastMonth))[0]?.usedKey ?? null,
    });
  }
  // Whoever was archived after leaving, or was saved by himself, keeps his place among the added staff of the month.
  const placed = listSgkUsage(db, workplaceId, period).flatMap(({ employeeId, usedKey, recommendedKey }) => {
    // Employees of the current list are left out, as the calculation gives them their places
    // itself; counting them here too would take a place twice.
    const employee = employees.has(employeeId) ? undefined : staff.get(employeeId);
    // What was declared goes before what was recommended, since the declared incentive is the one
    // that took the place.
    const basis = eligibilityDefinition(usedKey ?? recommendedKey ?? '')?.additionalBasis;
    return basis && employee && holdsIn(employmentSpan(employee), period)
      ? { basis, hireDate: employee.hireDate }
      : [];
  });
  const averages = averagesOf(db, workplace);
  // The workplace's own answers are those under the null key.
  return {
    workplace: { ...workplace, insuredCount, averages, criteria: answers.get(null) ?? [] },
    employees,
    placed,
  };
}

export function evaluateMonth(
  input: SgkMonthInput,
  ctx: HandlerContext,
  shares: ResearchShares,
): SgkMonthResult {
  const { workplaceId, period } = input;
  const { workplace, employees, placed } = prepareMonth(ctx, input, shares);
  const ledger = loadLedger(ctx.db);
  // `certain` names the incentive whose amount needn't be an estimate, which depends on the
  // decrees that rule the company's completed investments.
  const result = evaluateWorkplaceMonth(ledger.set, {
    period,
    workplace,
    employees: [...employees.values()],
    placed,
    certain: isOfNewDecree.get()(ctx.db, workplace.companyId, period) ? [INVESTMENT_SUPPORT_KEY] : [],
  });
  // An id that isn't among the prepared employees counts as insured, so its alerts aren't
  // suppressed.
  const isInsured = (id: string) => {
    const employee = employees.get(id);
    return !employee || !notInsured(employee, period);
  };
  // Maps the later of two matching records to a warning that names the first one's code. The first
  // record itself gets no entry, so one of the two amounts stays undoubted.
  const twins = new Map(
    repeatedIn([...employees.values()], {
      // Without a name or a hire date the key is the record's own id, which matches nobody else,
      // so an incomplete record isn't taken for a twin.
      keyOf: ({ displayName, hireDate, id }) =>
        displayName && hireDate ? `${partyKey(displayName)}:${hireDate}` : id,
      // A constant amount, together with `isSame`, leaves the key alone to decide what is a
      // repetition.
      amountsOf: () => [1],
      isSame: () => true,
    }).map(({ first, row }) => [
      row.id,
      `${row.displayName}: aynı adla ve aynı gün işe girmiş bir çalışan ${first.code} koduyla da listede. Aynı kişiyse birini arşive alın, desteği iki kez hesaplanıyor; ayrı kişilerse adlarını ayırın.`,
    ]),
  );
  return {
    ...result,
    quotas: [...result.quotas],
    workplaceId,
    parameters: ledger.withIds(result.parameters),
    parameterNote: result.employees.find(({ ok }) => !ok)?.errors[0] ?? null,
    employees: result.employees.map(({ options, totalSupport, ...employee }) => {
      const { displayName = null, previousUsedKey = null } = employees.get(employee.employeeId) ?? {};
      const doubt = twins.get(employee.employeeId);
      // The doubt is put on every source of the amount, so that it travels with the figure into
      // later sums. A support of zero or without a value is passed on as it is, since it can't
      // inflate a total.
      return {
        ...employee,
        warnings: doubt ? [doubt, ...employee.warnings] : employee.warnings,
        displayName,
        chosenName: employee.chosenKey && incentiveName(employee.chosenKey),
        totalSupport: toFigureDto(
          doubt && totalSupport.value?.greaterThan(0)
            ? moneyFigure(
                totalSupport.value,
                totalSupport.sources.map((source) => ({ ...source, doubt })),
              )
            : totalSupport,
        ),
        // Whoever has left loses no right.
        alerts: isInsured(employee.employeeId) ? buildUsageAlerts(options, previousUsedKey) : [],
        options: options.map((option) => ({
          ...option,
          reasons: option.reasons.slice(0, 1),
          support: toFigureDto(option.support),
          total: toFigureDto(option.total),
        })),
      };
    }),
  };
}

/**
 * Keeps what a later look at the month is compared with. Amounts are stored in minor units, and an
 * option without a reason gets an empty string. An undefined `doubt` disappears when the snapshot
 * is turned into JSON.
 */
const snapshotOf = ({ chosenReason, warnings, alerts, options, totalSupport }: SgkEmployeeResult) => ({
  /** Why the support may be another one. */
  doubt: totalSupport.status === 'tahmini' ? totalSupport.note : undefined,
  chosenReason,
  warnings,
  alerts,
  options: options.map(
    ({ key, name, outcome, reasons: [reason = ''], entitledMonths, remainingMonths, total }) => ({
      key,
      name,
      outcome,
      reason,
      entitledMonths,
      remainingMonths,
      totalMinor: minorOf(total),
    }),
  ),
});

/** Who works at the place in a month: one who is entered later is missing in what was saved. */
export const staffBasis = (staff: readonly SgkEmployeeRow[], period: string): Basis => ({
  'ayda çalışan': formatInteger(staff.filter((one) => holdsIn(employmentSpan(one), period)).length),
});

/** What the user entered of the declaration survives a second save of the month. */
export function saveMonth(input: SgkMonthInput, ctx: HandlerContext, shares: ResearchShares) {
  const { workplaceId, period, insuredCount, rows } = input;
  // Stricter than evaluating: the company has to be active here, while `evaluateMonth` asks for
  // access and an active workplace.
  const { companyId } = inUse(ctx, ownWorkplace(ctx, workplaceId));
  // The whole month is evaluated before the first row is written, so a refused employee stops the
  // save with nothing stored.
  const result = evaluateMonth(input, ctx, shares);
  const stored = byEmployee(listSgkUsage(ctx.db, workplaceId, period));
  // Counts the whole staff of the month and not just the listed rows, and is the same for each row
  // saved here.
  const basis = basisJson(staffBasis(listSgkEmployees(ctx.db, workplaceId, true), period));
  const counts = { saved: 0, updated: 0 };
  for (const [index, employee] of result.employees.entries()) {
    // The pairing rests on the results standing in the order of the input rows.
    const row = rows[index];
    // An employee who couldn't be evaluated, for instance for want of a wage, is passed over. A
    // row that was saved for him earlier stays as it was.
    if (!employee.ok || !row) continue;
    const [before] = stored.get(row.employeeId) ?? [];
    // The declared incentive and its accrued amount aren't among these fields; that is what lets
    // them outlive the update. The stored id and version make it an update of the same row.
    saveWithHistory(
      sgkUsage,
      {
        ...row,
        id: before?.id,
        version: before?.version,
        companyId,
        workplaceId,
        periodKey: period,
        insuredCount,
        recommendedKey: employee.chosenKey,
        calculatedSupportMinor: minorOf(employee.totalSupport),
        snapshotJson: JSON.stringify(snapshotOf(employee)),
        basisJson: basis,
      },
      ctx.repo,
      before ? 'Aylık değerlendirme yenilendi' : 'Aylık değerlendirme kaydedildi',
    );
    counts[before ? 'updated' : 'saved']++;
  }
  // One audit entry covers the month. It stands under the workplace's id and tells the counts.
  auditRecord(ctx, { table: 'sgk_usage', id: workplaceId, companyId, after: { period, ...counts } });
  return { ...counts, result };
}
