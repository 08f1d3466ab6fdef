/*
 * Works out the exempt income of one or more calculation files and, for a single file, its effect
 * on tax with notes on records that don't fit together. exemptionOf reads the revenues and
 * expenses of the files' days, then staff costs and pool lines, and hands all of it to
 * computeExemption. buildIstisna runs it for one file, derives the tax from the result and gathers
 * the notes from what was collected on the way. Both are generators, so a caller can pause between
 * reads. The order of reading matters: pool lines are checked against the invoices that the
 * expenses have already claimed.
 */
import { addDays } from '#shared/dates/iso-date.ts';
import { monthEnd } from '#shared/dates/months.ts';
import { meets } from '#shared/dates/span.ts';
import { noSurerThan } from '#shared/money/combine.ts';
import { type Decimal, ONE, ZERO } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { settledFigures } from '#shared/money/settled.ts';
import { APPROVED_DECISIONS } from '#shared/tesvik/destek/support-records.ts';
import { TELL_PARTS_APART } from '#shared/tesvik/invoice-copies.ts';
import { type BilledIncome, billedAhead } from '#shared/tesvik/teknokent/billed-ahead.ts';
import {
  computeExemption,
  type ExemptionCost,
  type ExemptionRevenue,
} from '#shared/tesvik/teknokent/exemption.ts';
import { qualifiedRatio, splitByKey } from '#shared/tesvik/teknokent/keys.ts';
import { type TgbTaxEffect, tgbTaxEffect } from '#shared/tesvik/teknokent/tax-effect.ts';
import { exemptSpan } from '#shared/tesvik/teknokent/window.ts';
import { formatMoneyMinor, formatTRY } from '#shared/text/display.ts';
import { identityKey } from '#shared/text/folding.ts';
import type { Db } from '../../../db/connection.ts';
import { tgbCalculations } from '../../../db/schema/index.ts';
import { isInFirstYears, lawDayOfDays, paysIncomeTaxOn } from '../../../db/stores/sirket/fiscal-years.ts';
import { listDestekProjects } from '../../../db/stores/tesvik/destek/projects.ts';
import { listIncomePutAway } from '../../../db/stores/tesvik/destek/put-away.ts';
import { listDestekSupports } from '../../../db/stores/tesvik/destek/supports.ts';
import { listKosSupportLines } from '../../../db/stores/tesvik/kosgeb/records.ts';
import {
  hasEarlierAssets,
  listTgbExpenses,
  listTgbRevenues,
  type TgbExpenseLine,
} from '../../../db/stores/tesvik/teknokent/lines.ts';
import {
  listTgbCalculations,
  listTgbPoolLines,
  listTgbRegistrations,
  type TgbCalculationRow,
  type TgbPoolLineRow,
  zoneReader,
} from '../../../db/stores/tesvik/teknokent/records.ts';
import { listTkdClaims, listTkdFiles, listTkdPayments } from '../../../db/stores/tesvik/tubitak/records.ts';
import { legalParameterSet } from '../../../parametre/parameter-set.ts';
import { correctedProfit } from '../../corrected-profit.ts';
import { entryDays } from '../../destek/entry-days.ts';
import { lastByProject, unbookedStaffCosts } from '../../destek/staff-costs.ts';
import { amountKey, deductedInZone, repeatedInvoices } from '../../uses.ts';
import { scopeReader } from '../project.ts';
import { costsBesideProjects, deferredIncome, salesBeyondBooks } from './company-costs.ts';
import { outermost } from './file-days.ts';
import { grantsOfNoProject, missingPayments } from './missing-payments.ts';
import { wagesOfPartialMonths } from './partial-months.ts';

/**
 * Treatment, class and key stay null for an expense nobody has attributed. Whatever has a
 * capitalization date is an asset, whichever its kind; if that date lies after the last day of the
 * calculation, it is also unfinished.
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

/**
 * Just what the sharing of an invoice needs, so that pool lines, which carry treatment and keys
 * themselves, can go through the same tally as project expenses.
 */
type AttributedInvoice = Pick<TgbExpenseLine, 'documentNo' | 'amountMinor' | 'projectId'> & {
  attribution: Pick<TgbPoolLineRow, 'treatment' | 'keyNumerator' | 'keyDenominator' | 'keyRationale'> | null;
};

/** Projects share an invoice by their keys as long as they take no more than all of it; under one project it stands once. */
function sharedInvoices(): (line: AttributedInvoice) => boolean {
  // Kept per invoice for as long as the returned function lives. The expenses and the pool lines
  // of a calculation must go through the same one, or their shares wouldn't add up.
  const taken = new Map<string, { share: Decimal; projects: ReadonlySet<string> }>();
  return ({ documentNo, amountMinor, projectId, attribution }) => {
    // Document number and amount together name the invoice, so equal numbers with different
    // amounts are separate ones.
    const invoice = identityKey(documentNo ?? '', String(amountMinor));
    const before = taken.get(invoice) ?? { share: ZERO, projects: new Set() };
    // What the line takes of the invoice: nothing under vergiye_tabi, the key's share under ortak,
    // otherwise all. A key that yields no share counts as all.
    const own =
      attribution?.treatment === 'vergiye_tabi'
        ? ZERO
        : (attribution?.treatment === 'ortak' && splitByKey(amountMinor ?? 0, attribution)?.share) || ONE;
    const share = before.share.plus(own);
    taken.set(invoice, { share, projects: new Set([...before.projects, projectId]) });
    // The first line of an invoice passes, and a second one under the same project doesn't,
    // whatever its share. The tally was raised before this answer, so a refused line still weighs
    // on those that follow.
    return !before.projects.has(projectId) && share.lte(ONE);
  };
}

/** What a file adds to the records of its days. */
type FileDays = Pick<TgbCalculationRow, 'id' | 'periodFrom' | 'periodTo'>;

/** The days of some files, each once. */
function daysOf(files: readonly FileDays[]): { from: string; to: string }[] {
  const spans: { from: string; to: string }[] = [];
  // Sorted by their start, because each file is compared with the last span only.
  for (const { periodFrom, periodTo } of files.toSorted((a, b) => a.periodFrom.localeCompare(b.periodFrom))) {
    const last = spans.at(-1);
    // A new span opens only after a gap. Quarters of 01-01 to 03-31 and 04-01 to 06-30 become one
    // span, since the second starts on the day after the first ends; a start on 04-02 would open
    // another.
    if (!last || periodFrom > addDays(last.to, 1)) spans.push({ from: periodFrom, to: periodTo });
    else if (periodTo > last.to) last.to = periodTo;
  }
  return spans;
}

/** Within other files: the costs of the whole company that they name are costs of those, too. */
const partsOf = (files: readonly FileDays[], all: readonly FileDays[]): FileDays[] =>
  outermost(
    all.filter(
      (part) =>
        files.every(({ id }) => id !== part.id) &&
        files.some((file) => file.periodFrom <= part.periodFrom && file.periodTo >= part.periodTo),
    ),
  );

/**
 * The exempt income of calculation files together, from the records as they stand: what one quarter has lost lowers what
 * the others of its year have earned.
 */
export function* exemptionOf(db: Db, companyId: string, files: readonly FileDays[]) {
  const companyIds = [companyId];
  const spans = daysOf(files);
  // The outer ends of all spans, with any gap between them included. Only the monthly reads keep
  // to the spans themselves.
  const [from, to] = [spans[0]?.from ?? '', spans.at(-1)?.to ?? ''];
  const { set } = legalParameterSet(db);
  const judge = scopeReader(db, { companyIds });
  const revenues: ExemptionRevenue[] = [];
  const exemptProjects = new Set<string>();
  const costProjects = new Set<string>();
  // Revenue of the kind diger by project. An entry with a sum of 0 still counts as entered, since
  // withoutOtherIncome asks only whether the project is there.
  const otherIncome = new Map<string, number>();
  const exemptSales: BilledIncome[] = [];
  // The revenue of all other kinds, exempt or not, which salesBeyondBooks gets for comparison.
  let soldMinor = 0;
  const expenses: ExemptionCost[] = [];
  // Holds each expense line read, even those that the check of the zone keeps out of expenses.
  const ofBooks: TgbExpenseLine[] = [];
  const staffExpenses: { projectId: string; expenseDate: string }[] = [];
  const [repeatsRevenue, repeatsExpense] = [repeatedInvoices(), repeatedInvoices()];
  const isShared = sharedInvoices();
  // Invoices that projects bear as running costs. isRepeated looks pool lines up in it, so it must
  // be complete before the pool is read.
  const ofProjects = new Set<string | null>();
  const zoneOn = zoneReader(db, { companyIds });
  /** Whoever moves within a month has two zones in it. */
  const bears = (projectId: string, first: string, last = first) =>
    [first, last].some((day) => {
      // No registration on the day counts as bearing the cost. Otherwise the exempt span of the
      // zone at the first or at the last day has to meet these days.
      const zone = zoneOn(projectId, day);
      return !zone || meets(exemptSpan(zone), { from: first, to: last });
    });
  const months = spans.flatMap((span) => entryDays(db, companyId, span));
  for (const days of months) {
    for (const line of listTgbRevenues(db, { companyIds, ...days })) {
      // Each revenue goes on to the calculation with its outcome. Those in scope also mark their
      // project as exempt and are kept for billedAhead; only they are checked for repeated
      // invoices.
      const judged = judge(line);
      const isExempt = judged?.result.outcome === 'kapsamda';
      if (isExempt) {
        exemptProjects.add(line.projectId);
        exemptSales.push(line);
      }
      // A missing amount counts as 0 in both sums, while the calculation itself gets the null.
      if (line.kind === 'diger')
        otherIncome.set(line.projectId, (otherIncome.get(line.projectId) ?? 0) + (line.amountMinor ?? 0));
      else soldMinor += line.amountMinor ?? 0;
      revenues.push({
        amountMinor: line.amountMinor,
        outcome: judged?.result.outcome ?? null,
        ratio: judged?.ip?.ratioRequired ? qualifiedRatio(judged.ip).ratio : null,
        repeated: isExempt ? repeatsRevenue({ ...line, day: line.revenueDate }) : null,
      });
    }
    yield;
    for (const line of listTgbExpenses(db, { companyIds, ...days })) {
      // Comes before the check of the zone on purpose: a cost outside the exemption is still one
      // that the project records account for.
      ofBooks.push(line);
      const isWage = line.kind === 'personel';
      if (!bears(line.projectId, line.expenseDate)) continue;
      const repeated = repeatsExpense({ ...line, day: line.expenseDate, isWage });
      // isShared runs for each line that bears, not just for repeated ones, as it adds up the
      // shares by which later lines are measured. When it agrees, the mark of a repeat is cleared.
      const cost = costOf(line, isShared(line) ? null : repeated, to);
      expenses.push(cost);
      // Assets, taxable costs and costs without an attribution don't claim their invoice for a
      // project here, so a pool line with the same invoice isn't held to be a repeat because of
      // them.
      if (cost.treatment && cost.treatment !== 'vergiye_tabi' && !cost.isAsset) {
        ofProjects.add(amountKey(line));
        costProjects.add(line.projectId);
      }
      // Only attributed wages count as booked for the staff costs below.
      if (isWage && line.attribution) staffExpenses.push(line);
    }
    yield;
  }
  const registrations = listTgbRegistrations(db, { companyIds, statuses: ['aktif'] });
  const staffCosts = yield* unbookedStaffCosts(db, {
    companyId,
    projectIds: registrations.map(({ projectId }) => projectId),
    days: months,
    counts: (projectId, month) => bears(projectId, `${month}-01`, monthEnd(month)),
    booked: lastByProject(staffExpenses),
  });
  const lawDay = lawDayOfDays(db, companyId, { from, to });
  // An empty list of files is answered here without a read.
  const poolOf = (some: readonly FileDays[]) =>
    some.length
      ? listTgbPoolLines(
          db,
          some.map(({ id }) => id),
        )
      : [];
  // Remembers the pool lines seen so far by file, invoice and description.
  const named = new Set<string>();
  /** The company's own costs are those that no project bears. Equal parts of an invoice differ in what they are for. */
  const isRepeated = (line: TgbPoolLineRow): boolean => {
    const invoice = amountKey(line);
    // Without a key there is nothing to compare, so the line is never a repeat.
    if (!invoice) return false;
    // The file takes the place of the project in the tally, so the invoice can be shared between
    // projects and the company's own costs.
    const { calculationId: projectId, description } = line;
    const entry = identityKey(projectId, invoice, description);
    const isKnown = named.has(entry);
    named.add(entry);
    // The tally is asked only if the entry is new and projects bear the invoice too. If a project
    // took 0.6 of it and the pool line's key gives 0.4, the sum is 1 and the line stands; with a
    // key of 0.5 it is 1.1 and the line is a repeat.
    return isKnown || (ofProjects.has(invoice) && !isShared({ ...line, projectId, attribution: line }));
  };
  // Marks each line while walking in order, so of two equal entries the first stays and the second
  // carries its document number as the mark.
  const pool = poolOf(files).map((line) => ({
    ...line,
    repeated: isRepeated(line) ? line.documentNo : null,
  }));
  const poolOfParts = poolOf(partsOf(files, listTgbCalculations(db, { companyIds, statuses: ['aktif'] })));
  // Asked for only if some project has exempt revenue, as are the other figures from the books
  // below.
  const deferredMinor = exemptProjects.size ? deferredIncome(db, companyId, { from, to }) : 0;
  // The unnamed costs and unearned sales also need one unbroken span, because from and to would
  // otherwise take in the days between the files. Costs count as unnamed only while neither these
  // files nor the files within them have a pool line.
  const exemption = computeExemption({
    lawDay,
    revenues,
    expenses,
    pool,
    poolOfParts,
    unnamedMinor:
      exemptProjects.size && !pool.length && !poolOfParts.length && spans.length === 1
        ? costsBesideProjects(db, companyId, { from, to }, { expenses: ofBooks, staffCosts })
        : 0,
    unearnedMinor:
      exemptProjects.size && spans.length === 1
        ? salesBeyondBooks(db, companyId, { from, to }, soldMinor)
        : 0,
    deferredMinor,
    aheadMinor: billedAhead(exemptSales, to, deferredMinor),
    staffCosts,
    partialMonths: exemptProjects.size ? wagesOfPartialMonths(db, companyId, { from, to }) : [],
    hasEarlierAssets: hasEarlierAssets(db, companyId, from),
    set,
  });
  yield;
  const hasRepeated = [...revenues, ...expenses, ...pool].some(({ repeated }) => repeated);
  // Projects with exempt revenue or running costs, each once, that have no revenue of the kind
  // diger at all. grantsBeside looks for their grants.
  const withoutOtherIncome = [...new Set([...exemptProjects, ...costProjects])].filter(
    (id) => !otherIncome.has(id),
  );
  return { exemption, exemptProjects, otherIncome, withoutOtherIncome, lawDay, hasRepeated };
}

/** Supports of which no money had been granted by a day, as the claims and payments of their files tell. */
function grantedLater(db: Db, companyId: string, day: string): ReadonlySet<string | null> {
  const ofCompany = { companyIds: [companyId], statuses: ['aktif'] } as const;
  // Grouped once by file, so that each file below finds its claims and payments without another
  // read.
  const claims = Map.groupBy(listTkdClaims(db, ofCompany), ({ fileId }) => fileId);
  const payments = Map.groupBy(listTkdPayments(db, ofCompany), ({ fileId }) => fileId);
  const later = listTkdFiles(db, ofCompany).filter(({ id }) => {
    const [claimed = [], paid = []] = [claims.get(id), payments.get(id)];
    // A claim with an entitled amount but no decision date counts as decided by the day. A payment
    // must be incoming and have a date on or before it.
    const isGranted =
      claimed.some(({ entitledMinor, decisionOn }) => entitledMinor && (decisionOn ?? day) <= day) ||
      paid.some(({ direction, paidOn }) => direction === 'giris' && paidOn && paidOn <= day);
    // A file without claims or payments tells nothing about the time of the grant, so it isn't
    // counted as later.
    return claimed.length + paid.length > 0 && !isGranted;
  });
  // Here a line that is still expected and has no paid amount is enough, whatever its dates.
  const unpaid = listKosSupportLines(db, ofCompany).filter(
    ({ state, paidMinor }) => state === 'beklenen' && !paidMinor,
  );
  return new Set([...later, ...unpaid].map(({ supportId }) => supportId));
}

/** Grants of projects in the exemption that nobody has entered as their income: in the books they may be income, too. */
function grantsBeside(
  db: Db,
  { companyId, periodTo }: TgbCalculationRow,
  projectIds: readonly string[],
): string[] {
  if (!projectIds.length) return [];
  // Holds only the projects asked for, so a support of another project finds no code and is passed
  // over below.
  const codes = new Map(
    listDestekProjects(db, { companyIds: [companyId], projectIds }).map(({ id, code }) => [id, code]),
  );
  const later = grantedLater(db, companyId, periodTo);
  return listDestekSupports(db, { companyIds: [companyId], statuses: ['aktif'] }).flatMap(
    ({ id, projectId, benefitKind, decision, decisionDate, title }) => {
      const code = projectId && codes.get(projectId);
      const isGranted = benefitKind === 'hibe' && APPROVED_DECISIONS.includes(decision);
      // A grant without a decision date counts as decided. One decided on the last day of the
      // period is still told of, one decided the day after isn't.
      return code && isGranted && !(decisionDate && decisionDate > periodTo) && !later.has(id)
        ? `${code}: "${title}" hibesi projenin gelirleri arasında yok. Ticari kâra gelir olarak girdiyse projeye "Diğer gelir" olarak ekleyip kapsamını değerlendirin; özel fon hesabında duruyorsa eklemeyin.`
        : [];
    },
  );
}

/** Whoever typed a profit that the books have corrected since has worked out another tax. */
function taxOfTypedProfit(
  db: Db,
  file: TgbCalculationRow,
  effectOf: (bookProfitMinor: number | null) => TgbTaxEffect,
): TgbTaxEffect {
  const { id, companyId, periodFrom: startDate, periodTo: endDate, bookProfitMinor: typed } = file;
  const effect = effectOf(typed);
  const corrected = correctedProfit(db, tgbCalculations, { id, companyId, startDate, endDate, typed });
  // Without a typed profit, or without a correction of the books, there is nothing to compare and
  // the first effect stands.
  if (typed === null || !corrected) return effect;
  // The same calculation runs again with the typed profit moved along with the correction.
  const today = effectOf(corrected.moved(typed));
  const taxesOf = ({ normalTax, exemptTax }: TgbTaxEffect) =>
    [normalTax, exemptTax].map(({ value }) => formatTRY(value)).join();
  // The taxes are compared as they would be shown. A correction that changes neither of the two
  // leaves the effect as it is, without a warning.
  if (taxesOf(effect) === taxesOf(today)) return effect;
  const [before, now] = corrected.profits.map((profit) => formatTRY(profit));
  const why = `Vergi etkisi düzeltilen defterlere uymuyor: ticari kâr yazıldığında dönemin kârı ${before} idi, bugün ${now}. Hesap dosyasındaki ticari bilanço kârını düzeltin.`;
  // The figures stay those of the typed profit, and the reason is put ahead of the warnings
  // already there.
  return { ...settledFigures(effect, why), warnings: [why, ...effect.warnings] };
}

/** The exempt income of a calculation file and what it saves. */
export function* buildIstisna(db: Db, file: TgbCalculationRow) {
  // A list of one file gives a single span, so the figures taken from the books can apply here.
  const { exemption, exemptProjects, otherIncome, withoutOtherIncome, lawDay, hasRepeated } =
    yield* exemptionOf(db, file.companyId, [file]);
  const { exemptIncome } = exemption;
  const year = Number(lawDay.slice(0, 4));
  // A missing income is passed on as missing, whereas a zero one, being a Decimal object, is
  // converted to 0.
  const exemptIncomeMinor = exemptIncome.value && decimalToMinor(exemptIncome.value);
  // The loss counts only where the exempt income could be worked out; otherwise it is 0.
  const lossMinor = exemptIncome.value && exemption.loss?.value ? decimalToMinor(exemption.loss.value) : 0;
  const ofIncomeTax = paysIncomeTaxOn(db, file.companyId, file.periodTo);
  const inFirstYears = isInFirstYears(db, file.companyId, file.periodTo);
  // Everything but the profit is fixed here, so taxOfTypedProfit can work out the tax for two
  // profits. The argument stands after the spread of the file and so replaces the profit typed
  // there.
  const effectOf = (bookProfitMinor: number | null) =>
    tgbTaxEffect(
      { ...file, bookProfitMinor, year, exemptIncomeMinor, lossMinor, ofIncomeTax, inFirstYears },
      legalParameterSet(db).set,
    );
  const taxEffect = taxOfTypedProfit(db, file, effectOf);
  const days = { from: file.periodFrom, to: file.periodTo };
  // The last of the notes is asked for only if the file has other income or a project without any.
  return {
    exemption,
    lossMinor,
    /** What other records of the projects mean for it. */
    notes: [
      ...(hasRepeated
        ? [`Aynı fatura birden çok kayıtta. ${TELL_PARTS_APART}, değilse kayıtlardan birini arşive alın.`]
        : []),
      ...listIncomePutAway(db, file.companyId, days).map(
        ({ code, minor }) =>
          `${code}: projenin dönemdeki ${formatMoneyMinor(minor)} geliri istisnaya girmedi, çünkü proje ya da TGB kaydı arşivde. Bittiği için arşive alındıysa yeniden etkinleştirin.`,
      ),
      ...deductedInZone(db, file.companyId, days, exemptProjects),
      ...grantsBeside(db, file, withoutOtherIncome),
      ...missingPayments(db, file, otherIncome),
      ...(otherIncome.size || withoutOtherIncome.length ? grantsOfNoProject(db, file) : []),
    ],
    // An effect of an exemption that isn't exact is no more exact than it.
    taxEffect: {
      ...taxEffect,
      exemptTax: noSurerThan(exemptIncome, taxEffect.exemptTax),
      effect: noSurerThan(exemptIncome, taxEffect.effect),
    },
  };
}
/**
 * Taken from what the generator returns, not from what it yields, so the type follows the result.
 */
export type Istisna =
  ReturnType<typeof buildIstisna> extends Generator<unknown, infer Result> ? Result : never;
