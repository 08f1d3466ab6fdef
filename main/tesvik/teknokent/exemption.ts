/*
 * Works out the exempt income of one calculation file and its effect on tax. Revenues and expenses
 * are read in steps of days; each revenue is judged for its scope, each expense is checked against
 * the project's zone and for invoices entered twice. Staff costs not yet booked, the file's pool
 * lines and the legal parameters then join them in computeExemption, whose result feeds
 * tgbTaxEffect. The work is a generator that pauses between reads and returns the result at the
 * end.
 */
import { monthEnd } from '#shared/dates/months.ts';
import { meets } from '#shared/dates/span.ts';
import { noSurerThan } from '#shared/money/combine.ts';
import { type Decimal, ONE, ZERO } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import {
  computeExemption,
  type ExemptionCost,
  type ExemptionRevenue,
} from '#shared/tesvik/teknokent/exemption.ts';
import { qualifiedRatio, splitByKey } from '#shared/tesvik/teknokent/keys.ts';
import { tgbTaxEffect } from '#shared/tesvik/teknokent/tax-effect.ts';
import { exemptSpan } from '#shared/tesvik/teknokent/window.ts';
import { identityKey } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { lawDayOfDays } from '../../db/stores/sirket/fiscal-years.ts';
import {
  hasEarlierAssets,
  listTgbExpenses,
  listTgbRevenues,
  type TgbExpenseLine,
} from '../../db/stores/tesvik/teknokent/lines.ts';
import {
  listTgbPoolLines,
  listTgbRegistrations,
  type TgbCalculationRow,
  zoneReader,
} from '../../db/stores/tesvik/teknokent/records.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { entryDays } from '../destek/entry-days.ts';
import { lastByProject, unbookedStaffCosts } from '../destek/staff-costs.ts';
import { deductedInZone, repeatedInvoices } from '../uses.ts';
import { scopeReader } from './project.ts';

/**
 * An expense nobody has attributed keeps null in those fields instead of a default, so the
 * calculation can tell it apart. An asset capitalized on 2024-07-01 is unfinished for a file that
 * ends on 2024-06-30, but not for one that ends on the day itself.
 */
const costOf = (
  { amountMinor, kind, capitalizedOn, attribution }: TgbExpenseLine,
  repeated: string | null,
  periodTo: string,
): ExemptionCost => ({
  amountMinor,
  repeated,
  isAsset: kind === 'varlik' || capitalizedOn !== null,
  isUnfinished: capitalizedOn !== null && capitalizedOn > periodTo,
  costClass: attribution?.costClass ?? null,
  treatment: attribution?.treatment ?? null,
  keyNumerator: attribution?.keyNumerator ?? null,
  keyDenominator: attribution?.keyDenominator ?? null,
  keyRationale: attribution?.keyRationale ?? null,
});

/** Projects share an invoice by their keys as long as they take no more than all of it; under one project it stands once. */
function sharedInvoices(): (line: TgbExpenseLine) => boolean {
  // The tally lives as long as the returned function, so one calculation must use a single one for
  // all its expenses.
  const taken = new Map<string, { share: Decimal; projects: ReadonlySet<string> }>();
  return ({ documentNo, amountMinor, projectId, attribution }) => {
    const invoice = identityKey(documentNo ?? '', String(amountMinor));
    const before = taken.get(invoice) ?? { share: ZERO, projects: new Set() };
    // A line under vergiye_tabi takes nothing of the invoice, one under ortak the share of its
    // key, and the rest take all of it. Where the key yields no share, the line counts as taking
    // the whole.
    const own =
      attribution?.treatment === 'vergiye_tabi'
        ? ZERO
        : (attribution?.treatment === 'ortak' && splitByKey(amountMinor ?? 0, attribution)?.share) || ONE;
    const share = before.share.plus(own);
    taken.set(invoice, { share, projects: new Set([...before.projects, projectId]) });
    // Shares of 0.4 under two projects come to 0.8 and both pass; a third of 0.4 makes 1.2 and is
    // refused. A refused line has been added to the tally as well, so later ones are measured
    // against it too.
    return !before.projects.has(projectId) && share.lte(ONE);
  };
}

/** The exempt income of a calculation file and what it saves, from the records as they stand. */
export function* buildIstisna(db: Db, file: TgbCalculationRow) {
  const companyIds = [file.companyId];
  const { set } = legalParameterSet(db);
  const judge = scopeReader(db, { companyIds });
  const revenues: ExemptionRevenue[] = [];
  const exemptProjects = new Set<string>();
  const expenses: ExemptionCost[] = [];
  const staffExpenses: { projectId: string; expenseDate: string }[] = [];
  // Revenues and expenses get a reader each, so neither is compared with invoices of the other.
  const [repeatsRevenue, repeatsExpense] = [repeatedInvoices(), repeatedInvoices()];
  const isShared = sharedInvoices();
  const zoneOn = zoneReader(db, { companyIds });
  /** Whoever moves within a month has two zones in it. */
  const bears = (projectId: string, from: string, to = from) =>
    [from, to].some((day) => {
      // A project without a registration on the day still bears its costs. They drop out only if
      // the zones found at both ends have exempt spans that miss these days.
      const zone = zoneOn(projectId, day);
      return !zone || meets(exemptSpan(zone), { from, to });
    });
  const months = entryDays(db, file.companyId, { from: file.periodFrom, to: file.periodTo });
  for (const days of months) {
    for (const line of listTgbRevenues(db, { companyIds, ...days })) {
      // Revenues of all outcomes are handed on. Only exempt ones are checked for repeats and put
      // their project on the list that deductedInZone gets at the end.
      const judged = judge(line);
      const isExempt = judged?.result.outcome === 'kapsamda';
      if (isExempt) exemptProjects.add(line.projectId);
      revenues.push({
        amountMinor: line.amountMinor,
        outcome: judged?.result.outcome ?? null,
        ratio: judged?.ip?.ratioRequired ? qualifiedRatio(judged.ip).ratio : null,
        repeated: isExempt ? repeatsRevenue({ ...line, day: line.revenueDate }) : null,
      });
    }
    yield;
    for (const line of listTgbExpenses(db, { companyIds, ...days })) {
      if (!bears(line.projectId, line.expenseDate)) continue;
      const repeated = repeatsExpense({ ...line, day: line.expenseDate });
      // A share within the whole clears the mark of a repeat. isShared has to see each line that
      // gets here, repeated or not, because later lines are measured by its tally.
      expenses.push(costOf(line, isShared(line) ? null : repeated, file.periodTo));
      // Collected for booked below, so the loop must be through before the staff costs are worked
      // out.
      if (line.kind === 'personel' && line.attribution) staffExpenses.push(line);
    }
    yield;
  }
  const registrations = listTgbRegistrations(db, { companyIds, statuses: ['aktif'] });
  // Delegating passes on the pauses of the inner generator and gives its return value here.
  const staffCosts = yield* unbookedStaffCosts(db, {
    companyId: file.companyId,
    projectIds: registrations.map(({ projectId }) => projectId),
    days: months,
    counts: (projectId, month) => bears(projectId, `${month}-01`, monthEnd(month)),
    booked: lastByProject(staffExpenses),
  });
  const lawDay = lawDayOfDays(db, file.companyId, { from: file.periodFrom, to: file.periodTo });
  const pool = listTgbPoolLines(db, [file.id]);
  const exemption = computeExemption({
    lawDay,
    revenues,
    expenses,
    pool,
    staffCosts,
    hasEarlierAssets: hasEarlierAssets(db, file.companyId, file.periodFrom),
    set,
  });
  yield;
  const { exemptIncome } = exemption;
  const year = Number(lawDay.slice(0, 4));
  // A missing value is passed on as it is. A Decimal of zero is an object and therefore truthy, so
  // it is converted to 0.
  const exemptIncomeMinor = exemptIncome.value && decimalToMinor(exemptIncome.value);
  const { earnings } = exemption;
  // A loss is told only if the exempt income is exactly zero and the earnings are below it. The
  // sign is turned, so earnings of -1,250.00 lira give 125000.
  const lossMinor =
    exemptIncome.value?.isZero() && earnings.value?.isNegative() ? -decimalToMinor(earnings.value) : 0;
  const taxEffect = tgbTaxEffect({ ...file, year, exemptIncomeMinor, lossMinor }, set);
  const days = { from: file.periodFrom, to: file.periodTo };
  return {
    exemption,
    lossMinor,
    otherReliefs: deductedInZone(db, file.companyId, days, exemptProjects),
    // An effect of an exemption that isn't exact is no more exact than it.
    taxEffect: {
      ...taxEffect,
      exemptTax: noSurerThan(exemptIncome, taxEffect.exemptTax),
      effect: noSurerThan(exemptIncome, taxEffect.effect),
    },
  };
}
/**
 * Read off the generator's return value, so it follows changes of the result by itself.
 */
export type Istisna =
  ReturnType<typeof buildIstisna> extends Generator<unknown, infer Result> ? Result : never;
