/*
 * Gathers from the database what the office screens show and derives from it the state of each
 * piece of work, the fees that are lacking and the summary. viewOptions turns a request into the
 * companies, dates and reach that loadOfisData reads by; summarize and commonFields build on the
 * data it returns. Works are assessed once while loading, from the office's own filings and the
 * company's tax records together, so later steps only filter and count them. Archived companies
 * are kept apart: silentIds holds their records back from what is to be done, while the fees they
 * still owe stay in.
 */
import type { OfisCommon } from '#shared/contracts/takvim/ofis-views.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { addMonths, monthOf } from '#shared/dates/months.ts';
import { holdsOn } from '#shared/dates/span.ts';
import { sirketBulunamadi } from '#shared/errors/zv-error.ts';
import { sumMinor } from '#shared/money/minor.ts';
import { isTaxDeadline, ofisTaxKey } from '#shared/parametre/tax-deadline.ts';
import {
  feesBelowContract,
  feesNotEntered,
  feesSinceRenewal,
  monthsNotEntered,
} from '#shared/takvim/ofis/fee-book.ts';
import { isFilingSettled, isProvenSent, unpaidOfSent } from '#shared/takvim/ofis/filing.ts';
import {
  attentionOf,
  buildOfficeSummary,
  headlineOf,
  issuesOf,
  nextOf,
  type OfficeSummary,
  OUTSIDE_NEXT,
  OUTSIDE_PORTFOLIO,
} from '#shared/takvim/ofis/summary.ts';
import { OFIS_LISTE_GUN, type OFIS_PATHS, OFIS_YAKLASAN_GUN } from '#shared/takvim/ofis/vocabulary.ts';
import { type AssessedWork, endOfWork, isOverUnmarked, isPaymentOnly } from '#shared/takvim/ofis/work.ts';
import { isBeforeItsLife } from '#shared/takvim/own-days.ts';
import { sumOfPayments } from '#shared/takvim/vergi/paid-tax.ts';
import { formatDate, formatMonth } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { surchargesOn } from '../../db/stores/beyanname/slip-duties.ts';
import { type CompanyRow, getCompany, listCompanies } from '../../db/stores/sirket/companies.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { type TaxState, taxRecords } from '../../db/stores/takvim/filed-taxes.ts';
import { lateTaxes } from '../../db/stores/takvim/late-taxes.ts';
import {
  countOfisWork,
  formerTaxes,
  listOfisClients,
  listOfisContracts,
  listOfisDocRequests,
  listOfisFeePayments,
  listOfisFees,
  listOfisFilings,
  listOfisObligations,
  listOfisWorkItems,
  type OfisWorkItemRow,
} from '../../db/stores/takvim/office.ts';
import { listTaxCalendar } from '../../db/stores/takvim/tax-calendar.ts';
import { companyIdsEvenArchived, companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { listColleagues, workersAmong } from '../../users/colleagues.ts';
import { awaitedPayments } from './awaited-payments.ts';
import { beforeFirstSigns } from './perhaps-new.ts';
import { unopenedTaxes } from './unopened-taxes.ts';
import { unseenFilings } from './unseen-filings.ts';

export interface ViewOptions {
  /** The company that was chosen; none for all. */
  chosen: string | null;
  /**
   * Whose records are read. The reach below serves to find former clients and to tell whether the
   * office has clients at all.
   */
  companyIds: readonly string[] | undefined;
  /** All that the user may see, archived companies too; none stands for every company. */
  reach: readonly string[] | undefined;
  /**
   * Asks for archived companies and for archived records alike.
   */
  includeArchived: boolean;
  /**
   * An ISO day in local time, so that days can be compared as text.
   */
  today: string;
  from?: string | undefined;
  to?: string | undefined;
}

/**
 * Without a chosen company, archived ones come into the view only when asked for. The reach takes
 * them in either way, because the fees of former clients are shown without the archive being asked
 * for.
 */
export const viewOptions = (
  {
    companyId,
    includeArchived,
    from,
    to,
  }: { companyId?: string | null | undefined } & Omit<
    ViewOptions,
    'chosen' | 'companyIds' | 'reach' | 'today'
  >,
  ctx: Pick<HandlerContext, 'db' | 'scope' | 'nowDate'>,
): ViewOptions => ({
  chosen: companyId ?? null,
  companyIds: includeArchived && !companyId ? companyIdsEvenArchived(ctx) : companyIdsInReach(ctx, companyId),
  reach: companyIdsEvenArchived(ctx),
  includeArchived,
  today: localDateIso(ctx.nowDate),
  from,
  to,
});

/** Unless dates are chosen, the work list reaches a month back. */
const DAYS_BACK = 31;

export const isActive = ({ status }: { status: string }): boolean => status === 'aktif';

/**
 * Asked only about a chosen company that is no active client, to tell an office without clients
 * from a company outside its portfolio.
 */
const hasClients = (db: Db, reach: ViewOptions['reach']) =>
  listOfisClients(db, {
    companyIds: listCompanies(db, { companyIds: reach }).map(({ id }) => id),
    includeArchived: false,
  }).length > 0;

/** What a former client still owes the office, though all else of its archived company is silent; `settled` is the rest. */
function feesOfFormerClients(db: Db, companyIds: readonly string[]) {
  const filter = { companyIds };
  const payments = Map.groupBy(listOfisFeePayments(db, filter), ({ feeId }) => feeId);
  // A fee without payments has 0 paid. For a fee of 1,000.00, payments of 400.00 and 600.00 make
  // it settled, while 400.00 alone leaves it open.
  const paidOf = (id: string) => sumMinor((payments.get(id) ?? []).map(({ amountMinor }) => amountMinor));
  const { open = [], settled = [] } = Object.groupBy(listOfisFees(db, filter), ({ id, amountMinor }) =>
    paidOf(id) < amountMinor ? 'open' : 'settled',
  );
  // A fee goes together with its part payments, or its whole amount would look owed.
  const withPayments = (fees: typeof open) => ({
    fees,
    payments: fees.flatMap(({ id }) => payments.get(id) ?? []),
  });
  return { owed: withPayments(open), settled: withPayments(settled) };
}

/** Tells of a client's work why it is no longer the office's. */
export function endsOfWork(db: Db, companies: readonly CompanyRow[]) {
  // Archived clients are read too, since the work of such a client needs the days of its
  // engagement as well.
  const filter = { companyIds: companies.map(({ id }) => id), includeArchived: true };
  const company = new Map(companies.map((one) => [one.id, one]));
  const client = new Map(listOfisClients(db, filter).map((one) => [one.id, one]));
  const taxes = formerTaxes(db, filter.companyIds);
  const calendar = new Map(listTaxCalendar(db).map((row) => [row.id, row]));
  /** Its founding day may be written after the work was opened. What books alone tell of it may be wrong. */
  const beforeFounding = ({ companyId, calendarId, isOwed }: OfisWorkItemRow & { isOwed: boolean }) => {
    // There is no reason here unless the work comes from a calendar row that is a tax deadline,
    // nothing of it is owed and the company can't be older than its years tell.
    const row = calendar.get(calendarId ?? '');
    const years = companyYears(db, companyId);
    return row && !isOwed && !years.mayBeOlder && isTaxDeadline(row) && isBeforeItsLife(row, years)
      ? `şirket ${formatDate(years.beganOn)} gününde işe başladı`
      : null;
  };
  // The founding day is tried only if endOfWork gives no reason. Work of a company that isn't in
  // the list gets none.
  return (work: OfisWorkItemRow & { isOwed: boolean }): string | null => {
    const owner = company.get(work.companyId);
    return owner
      ? (endOfWork(work, {
          startedOn: client.get(work.clientId)?.startedOn ?? null,
          endedOn: client.get(work.clientId)?.endedOn ?? null,
          company: owner,
          formerTaxes: taxes.get(work.companyId),
        }) ?? beforeFounding(work))
      : null;
  };
}

/** The day on which the cash plan has paid a whole tax that its office has paid on another one, in the same amount. */
function equalPaidOn(
  { payments, toPayMinor }: TaxState,
  { state, paidOn, paidMinor }: ReturnType<typeof listOfisFilings>[number],
): string | null {
  // Only settled plan items count. For a tax of 5,000.00 that the office paid on the 26th, items
  // of 3,000.00 and 2,000.00 settled on the 25th and 27th give the 27th, the last in their order.
  // If one of them was settled on the 26th the result is null, as it is for an office payment
  // below the tax.
  const made = payments.flatMap(({ item, minor }) => (item.settledOn ? { minor, on: item.settledOn } : []));
  const isWhole = state === 'odendi' && toPayMinor && paidMinor && paidMinor >= toPayMinor;
  const isEqual = isWhole && sumOfPayments(made) === paidMinor && made.every(({ on }) => on !== paidOn);
  return isEqual ? (made.at(-1)?.on ?? null) : null;
}

/**
 * Tells of work whether its return was sent and its tax paid, and what the cash plan has paid of that tax: as the office's
 * own records and the company's have it.
 */
function stateOfWork(
  db: Db,
  works: readonly OfisWorkItemRow[],
  filings: ReturnType<typeof listOfisFilings>,
  today: string,
): (
  work: OfisWorkItemRow,
) => Pick<
  AssessedWork,
  | 'isSettled'
  | 'declaredOn'
  | 'paymentIs'
  | 'isUnseenInBank'
  | 'dueMinor'
  | 'paidTaxMinor'
  | 'isOneOfTwo'
  | 'equalPaidOn'
  | 'heldMinor'
  | 'overpaidMinor'
  | 'paidTwiceMinor'
  | 'paidBeyondMinor'
  | 'surchargeMinor'
  | 'unpaidMinor'
  | 'endedBecause'
> & { isPaidLate: boolean } {
  const calendar = listTaxCalendar(db);
  // Only calendar rows that some work refers to are kept. Work without a calendarId finds no
  // deadline and so has no tax state.
  const asked = new Set(works.map(({ calendarId }) => calendarId));
  const deadlines = new Map(calendar.filter(({ id }) => asked.has(id)).map((row) => [row.id, row]));
  const companyIds = [...new Set(works.map(({ companyId }) => companyId))];
  const { stateOf, comesWithQuarter, perhapsPaidBy, deferredFor } = taxRecords(
    db,
    [...deadlines.values()],
    companyIds,
  );
  // Archived filings are left out, so that one of them can't mark its work as sent or paid.
  const own = new Map(filings.filter(isActive).map((filing) => [filing.workItemId, filing]));
  const surcharges = surchargesOn(db);
  const awaited = awaitedPayments(db, works, today);
  const isUnseen = unseenFilings(db, [...deadlines.values()], companyIds);
  return (work) => {
    const { id, companyId, calendarId, dueDate, title } = work;
    const deadline = deadlines.get(calendarId ?? '');
    const state = deadline && stateOf(companyId, deadline);
    const filing = own.get(id);
    // Without a tax state the amounts are null, which stands for unknown and not for zero.
    const { toPayMinor = null, slipMinor = null, atOnceMinor = null } = state ?? {};
    const inOffice = filing?.paidMinor ?? 0;
    // The office's payment day and those of the cash plan together; a single one after the due
    // date makes the work paid late.
    const paidOn = [filing?.paidOn, ...(state?.payments ?? []).map(({ item }) => item.settledOn)];
    // A corrected return may ask for more than the office has paid.
    const isSettled = state?.isSettled ?? (filing !== undefined && isFilingSettled(filing));
    const declaredOn = state?.filing?.filedAt ?? null;
    const isFiled = declaredOn !== null || (filing !== undefined && isProvenSent(filing));
    // Work due today isn't told of yet, as its day must have passed. Work that is only a payment
    // by its title needs no sent return.
    const isPaymentOpen = !isSettled && dueDate < today && (isFiled || isPaymentOnly(title));
    // Either lookup is enough, and without a deadline there is nothing to look up.
    const perhapsPaid = (one: typeof deadline) =>
      one !== undefined &&
      [perhapsPaidBy, deferredFor].some((paymentsOf) => paymentsOf(companyId, one).length > 0);
    // For dueMinor the largest of three amounts holds, so that neither what a slip adds nor what a
    // correction adds is lost. With toPayMinor and atOnceMinor 1000, slipMinor 1100, 1100 paid in
    // the office's filing and 1000 in the tax state, the first two both give 1100. With 800 paid
    // and 500 unpaid in the state, the third gives 1300. unpaidMinor stays null if there is
    // neither a state nor a filing.
    return {
      isPaidLate: paidOn.some((day) => day && day > dueDate),
      isSettled,
      declaredOn,
      paymentIs: isPaymentOpen ? awaited(work, perhapsPaid(deadline), declaredOn) : null,
      isUnseenInBank: deadline && state ? isUnseen(deadline, state, filing) : false,
      // Nothing more is asked of what the annual return took over, or was offset with a refund for instance.
      dueMinor:
        state?.isInAnnualTax || (state?.unpaidMinor === 0 && state.paidMinor < (toPayMinor ?? 0))
          ? Math.max(inOffice, state.paidMinor)
          : toPayMinor === null || slipMinor === null || atOnceMinor === null
            ? null
            : // The accrual slip adds stamp duties to the tax, and so did that of a return which was corrected.
              Math.max(
                toPayMinor + Math.max(0, inOffice - (state?.paidMinor ?? inOffice)),
                Math.min(inOffice, atOnceMinor + slipMinor - toPayMinor),
                state?.unpaidMinor ? state.paidMinor + state.unpaidMinor : 0,
              ),
      paidTaxMinor: state?.paidMinor ?? 0,
      isOneOfTwo: state?.isOneOfTwo ?? false,
      equalPaidOn: state && filing ? equalPaidOn(state, filing) : null,
      heldMinor: state?.heldMinor ?? 0,
      overpaidMinor: state?.isInAnnualTax ? 0 : (state?.overpaidMinor ?? 0),
      paidTwiceMinor: state?.paidTwiceMinor ?? 0,
      paidBeyondMinor: state?.paidBeyondMinor ?? 0,
      surchargeMinor: filing ? surcharges.most(dueDate, filing.accrualMinor ?? toPayMinor, filing.paidOn) : 0,
      unpaidMinor: state?.isInAnnualTax
        ? 0
        : state
          ? state.unpaidMinor
          : filing
            ? unpaidOfSent(filing)
            : null,
      endedBecause:
        deadline && comesWithQuarter(companyId, deadline)
          ? 'şirket bu beyannameyi üç ayda bir, çeyreğin son ayıyla veriyor'
          : null,
    };
  };
}

/**
 * The steps build on each other: the range limits the works, the works decide which filings are
 * read, and both are needed before any work can be assessed. A chosen company that doesn't exist
 * throws before anything else is read.
 */
export function loadOfisData(
  db: Db,
  { chosen, companyIds, reach, includeArchived, today, from, to }: ViewOptions,
) {
  if (chosen && !getCompany(db, chosen)) throw sirketBulunamadi();
  const companies = listCompanies(db, { companyIds, includeArchived });
  const filter = { companyIds: companies.map(({ id }) => id), includeArchived };
  const asked = chosen ? [chosen] : reach;
  // Former companies are looked up only when the archive isn't shown: otherwise the list above may
  // hold them already, and their open fees would be added twice.
  const former = includeArchived
    ? []
    : listCompanies(db, { companyIds: asked, includeArchived: true }).filter(
        ({ status }) => status === 'arsiv',
      );
  const formerIds = former.map(({ id }) => id);
  const { owed, settled } = feesOfFormerClients(db, formerIds);
  // A missing end follows from the one given, so that the range can't turn round. With no dates on
  // 2026-05-15 the list starts on 2026-04-14. With only a past end of 2026-03-01 it starts on
  // 2026-01-29, and with only a future start the end is counted from that start.
  const range = {
    from: from ?? addDays(to && to < today ? to : today, -DAYS_BACK),
    to: to ?? addDays(from && from > today ? from : today, OFIS_LISTE_GUN),
  };
  const users = listColleagues(db);
  // Null may be looked up as well, for work that nobody is assigned to, and finds no name.
  const userName = new Map<string | null, string>(users.map(({ id, displayName }) => [id, displayName]));
  // What somebody has checked stays checked.
  const workerOf = workersAmong(users);
  const clientOf = new Map(listOfisClients(db, filter).map((client) => [client.companyId, client]));
  /** The open work of somebody who left passes to whoever the client was handed to. */
  const heirOf = (userId: string | null, companyId: string, role: 'responsibleUserId' | 'reviewerUserId') =>
    userId && (workerOf(userId, companyId) ?? workerOf(clientOf.get(companyId)?.[role] ?? null, companyId));
  const endOf = endsOfWork(db, companies);
  const stored = listOfisWorkItems(db, filter, range);
  // Only filings of work within the range are read, so the filings returned don't cover work
  // outside it.
  const filings = listOfisFilings(db, { includeArchived, workItemIds: stored.map(({ id }) => id) });
  const stateOf = stateOfWork(db, stored, filings, today);
  const assessed = stored.map((work) => [work, stateOf(work)] as const);
  // Only companies with a payment after its due date go to lateTaxes, whose amounts are then found
  // by company and calendar row.
  const paidLate = new Set(
    assessed.flatMap(([{ companyId }, { isPaidLate }]) => (isPaidLate ? companyId : [])),
  );
  const lateMinorOf = new Map(
    lateTaxes(
      db,
      companies.filter(({ id }) => paidLate.has(id)),
      today,
    ).flatMap(({ company, rowIds, missingMinor }) =>
      rowIds.map((id) => [`${company.id} ${id}`, missingMinor]),
    ),
  );
  // Only clients with unfinished work past its day are handed to beforeFirstSigns.
  const lateIds = new Set(
    stored.flatMap(({ companyId, stage, dueDate }) =>
      stage !== 'tamamlandi' && dueDate < today ? companyId : [],
    ),
  );
  const isBeforeSigns = beforeFirstSigns(
    db,
    [...clientOf.values()].filter(({ companyId }) => lateIds.has(companyId)),
  );
  // isPaidLate has served above and is dropped. An end that endOf finds wins over the one in the
  // state. An unknown unpaidMinor counts as not owed, so the founding day may still end such work.
  // Finished work keeps its stored assignee and reviewer.
  const works = assessed.map(([work, { isPaidLate: _, ...state }]) => {
    return {
      ...work,
      ...state,
      isOfNewCompany: work.calendarId === null ? null : isBeforeSigns(work),
      lateMinor: lateMinorOf.get(`${work.companyId} ${work.calendarId}`) ?? 0,
      endedBecause: endOf({ ...work, isOwed: (state.unpaidMinor ?? 0) > 0 }) ?? state.endedBecause,
      ...(work.stage !== 'tamamlandi' && {
        assigneeUserId: heirOf(work.assigneeUserId, work.companyId, 'responsibleUserId'),
        reviewerUserId: heirOf(work.reviewerUserId, work.companyId, 'reviewerUserId'),
      }),
    };
  });
  // Each company is a client once; forms and lists show them in the companies' order.
  const clients = companies.flatMap(({ id }) => {
    const client = clientOf.get(id);
    if (!client) return [];
    // Both roles pass through workerOf, so a client may be shown without a person whom the stored
    // record still names.
    const responsibleUserId = workerOf(client.responsibleUserId, id);
    return [{ ...client, responsibleUserId, reviewerUserId: workerOf(client.reviewerUserId, id) }];
  });
  // Has entries only as far as archived companies are among those listed.
  const silentIds = new Set(companies.flatMap(({ id, status }) => (status === 'arsiv' ? id : [])));
  // Some parts have to stay in step. The fees and the payments both take in what former clients
  // owe, or their part payments would be missed, and formerContracts and companyName let those
  // fees find their contract and name. The completed count adds active work that is over without
  // being marked so, which can be seen only for work within the range.
  return {
    companies,
    silentIds,
    companyName: new Map([...companies, ...former].map(({ id, name }) => [id, name])),
    clients,
    /** The office has clients, but the chosen company is none of them. */
    outsidePortfolio: chosen !== null && !clients.some(isActive) && hasClients(db, reach),
    obligations: listOfisObligations(db, filter),
    range,
    works,
    unopenedTaxes: unopenedTaxes(
      db,
      clients.filter((client) => isActive(client) && !silentIds.has(client.companyId)),
      today,
    ),
    workCounts: countOfisWork(db, filter.companyIds).map((counts) => ({
      ...counts,
      completed:
        counts.completed +
        works.filter((work) => work.companyId === counts.companyId && isActive(work) && isOverUnmarked(work))
          .length,
    })),
    filings,
    docs: listOfisDocRequests(db, filter),
    contracts: listOfisContracts(db, filter),
    formerContracts: listOfisContracts(db, { companyIds: formerIds, includeArchived: true }),
    fees: [...listOfisFees(db, filter), ...owed.fees],
    payments: [...listOfisFeePayments(db, filter), ...owed.payments],
    /** Fees that former clients have paid: no list holds them, but the office did earn them. */
    settled,
    users,
    userName,
    calendarTaxes: new Set(listTaxCalendar(db).map(({ taxType }) => ofisTaxKey(taxType))),
  };
}
export type OfisData = ReturnType<typeof loadOfisData>;

/**
 * A general word stands in for a company that was not loaded.
 */
export const nameOf = (data: OfisData, companyId: string): string =>
  data.companyName.get(companyId) ?? 'Şirket';

/**
 * Fees of former clients refer to contracts that only formerContracts holds, so a lookup by
 * contractId needs both lists.
 */
export const contractsOfFees = ({ contracts, formerContracts }: OfisData) => [
  ...contracts,
  ...formerContracts,
];

/** A contract ends with its own last day, or with the client's engagement before it. */
export function endsOfContracts({ clients }: OfisData) {
  // Days are ISO text, so sorting puts the earlier one first: a contract until 2026-12-31 of a
  // client who left on 2026-10-15 ends on 2026-10-15. With neither day the result is null. For a
  // contract whose client isn't in the list, only its own last day counts.
  const leftOn = new Map(clients.map(({ id, endedOn }) => [id, endedOn]));
  return ({ clientId, endsOn }: OfisData['contracts'][number]): string | null =>
    [endsOn, leftOn.get(clientId)].flatMap((day) => day ?? []).sort()[0] ?? null;
}

/** An archived company's records are listed when they are asked for, but nothing is left to do about them. */
export const isLive =
  ({ silentIds }: OfisData) =>
  (record: { status: string; companyId: string }): boolean =>
    isActive(record) && !silentIds.has(record.companyId);

/** Whether a client still owes the office a document: none that is for a day after his engagement ended. */
export function isAwaited(data: OfisData, today: string) {
  // A document without neededBy is judged by today. Of an engagement that ended on 2026-06-30, a
  // document needed by 2026-06-15 is still awaited later on, one needed by 2026-07-10 isn't.
  const endOf = new Map(data.clients.map(({ id, endedOn }) => [id, endedOn]));
  return (doc: OfisData['docs'][number]): boolean =>
    isLive(data)(doc) &&
    doc.state !== 'alindi' &&
    holdsOn({ to: endOf.get(doc.clientId) }, doc.neededBy ?? today);
}

export const activeClients = (data: OfisData) =>
  data.clients
    .filter(isLive(data))
    .map(({ id, companyId }) => ({ id, companyId, companyName: nameOf(data, companyId) }));

/** Where the fees of a contract don't make what it asks for by now. */
function lackingFees(data: OfisData, today: string) {
  // Archived fees don't count as entered, so the period of such a fee can be told as lacking.
  const fees = Map.groupBy(data.fees.filter(isActive), ({ contractId }) => contractId);
  const endOf = endsOfContracts(data);
  const contracts = data.contracts.filter(isLive(data));
  const lacking = contracts.map((contract) => {
    const { id, clientId, companyId, title, startsOn } = contract;
    const card = { ...contract, endedOn: endOf(contract), enteredOn: contract.createdAt.slice(0, 10) };
    const own = fees.get(id) ?? [];
    // Each year's raise may come as a new contract, beside the old one that has no last day.
    const [newer] = contract.endsOn
      ? []
      : contracts
          .filter(
            (one) => one.clientId === clientId && one.startsOn > startsOn && one.cycle !== 'tek_seferlik',
          )
          .sort((a, b) => a.startsOn.localeCompare(b.startsOn));
    // The earliest later contract counts as the newer one. Fees lacking since it began are told
    // apart from plain gaps, as the old contract may just lack its last day. With nine lacking,
    // three of them since then, count is 6 and renewed is 3, and the months from the newer one's
    // first month on are left out of the text. With none since then, no month is left out.
    const renewed = newer ? feesSinceRenewal(card, own, today, newer.startsOn) : 0;
    const isBefore = (month: string) => !renewed || !newer || month < monthOf(newer.startsOn);
    const count = feesNotEntered(card, own, today) - renewed;
    const months = monthsText(monthsNotEntered(card, own, today).filter(isBefore));
    const of = { id, clientId, companyId };
    const since = formatDate(newer?.startsOn ?? null);
    return {
      missing: count
        ? {
            ...of,
            count,
            message: `${title}: dönemi biten ${count} ücret girilmemiş${months && ` (${months})`}; alacakta yok.`,
          }
        : [],
      renewed: renewed
        ? {
            ...of,
            message: `${title}: ${since} gününde “${newer?.title}” başladı, bu sözleşmeden o günden beri ücret girilmedi. Yerine geçtiyse bu sözleşmenin bitiş tarihini yazın, ikisi de sürüyorsa ${renewed} ücreti girin.`,
          }
        : [],
    };
  });
  // The id is that of the fee here, while the other two lists carry the contract's.
  const low = contracts.flatMap(({ id, clientId, companyId, feeMinor, updatedAt: changedAt }) =>
    feesBelowContract({ feeMinor, changedAt }, fees.get(id) ?? []).map((fee) => ({
      id: fee.id,
      clientId,
      companyId,
      message: `${fee.label}: sözleşme ${formatMoneyMinor(feeMinor ?? 0, 'TRY')}, girilen ücret ${formatMoneyMinor(fee.amountMinor, 'TRY')}. Zam unutulduysa ücreti düzeltin.`,
    })),
  );
  // flatMap drops the empty lists that stand for nothing to tell and keeps the objects.
  return {
    missing: lacking.flatMap(({ missing }) => missing),
    renewed: lacking.flatMap(({ renewed }) => renewed),
    low,
  };
}

/** "Ekim 2026, Aralık 2026–Nisan 2027" */
function monthsText(months: readonly string[]): string {
  // The months must come in ascending order. One starts a run if the month before it in the list
  // isn't its neighbour, and ends a run if the next isn't, so both lists are equally long and pair
  // by position. In the example firsts are Ekim and Aralık, lasts are Ekim and Nisan; the Set
  // keeps Ekim from being written twice.
  const isNext = (month: string, before = '') => before !== '' && addMonths(before, 1) === month;
  const firsts = months.filter((month, at) => !isNext(month, months[at - 1]));
  const lasts = months.filter((month, at) => !isNext(months[at + 1] ?? '', month));
  return firsts
    .map((first, at) => [...new Set([first, lasts[at]])].map((month) => formatMonth(month)).join('–'))
    .join(', ');
}

/** What the receivable lacks, in short. */
function notEnteredText(
  data: OfisData,
  { missing, renewed, low }: ReturnType<typeof lackingFees>,
): string | null {
  const [first] = missing;
  const count = missing.reduce((sum, one) => sum + one.count, 0);
  // Counted by company, not by contract: gaps at three companies name the first and add two more.
  const names = new Set(missing.map(({ companyId }) => companyId));
  const others = names.size > 1 ? ` ve ${names.size - 1} mükellef daha` : '';
  // Only the first fee below its contract is told in full, the others by their number.
  const [lowest] = low;
  const texts = [
    ...(first
      ? [
          `Sözleşmelere göre dönemi biten ${count} ücret girilmemiş görünüyor (${nameOf(data, first.companyId)}${others}); alacakta yoklar.`,
        ]
      : []),
    ...(renewed.length
      ? [
          `Yerine yenisi başlayan ${renewed.length} sözleşmenin bitip bitmediği yazılmamış; ücretleri alacakta yok.`,
        ]
      : []),
    ...(lowest ? [`${nameOf(data, lowest.companyId)}, ${lowest.message}`] : []),
    ...(low.length > 1 ? [`${low.length - 1} ücret daha böyle.`] : []),
  ];
  // Null, not an empty text, if nothing is lacking.
  return texts.join(' ') || null;
}

/**
 * Narrows the loaded data to what still counts and hands it to buildOfficeSummary. Works and
 * documents of archived companies fall away, but fees and payments are filtered by their own
 * status alone, so that what a former client owes stays in the receivable.
 */
export function summarize(data: OfisData, today: string): OfficeSummary {
  const contracts = new Map(contractsOfFees(data).map((contract) => [contract.id, contract]));
  const endOf = endsOfContracts(data);
  const lacking = lackingFees(data, today);
  // These counts are read without the range, so the total isn't limited to the works listed.
  const counted = data.workCounts.filter(({ companyId }) => !data.silentIds.has(companyId));
  const sum = (key: 'total' | 'completed') => counted.reduce((all, counts) => all + counts[key], 0);
  return buildOfficeSummary({
    works: data.works.filter(isLive(data)),
    workCount: { total: sum('total'), completed: sum('completed') },
    unopenedTaxes: data.unopenedTaxes,
    filings: data.filings.filter(isActive),
    docs: data.docs.filter(isAwaited(data, today)),
    fees: data.fees.filter(isActive).map((fee) => {
      // The client and the last day of a fee come through its contract, which is why the contracts
      // of former clients are needed too.
      const contract = contracts.get(fee.contractId);
      return { ...fee, clientId: contract?.clientId ?? '', endedOn: contract ? endOf(contract) : null };
    }),
    payments: data.payments.filter(isActive),
    notEntered: notEnteredText(data, lacking),
    feesLacking: [...lacking.missing, ...lacking.low],
    renewed: lacking.renewed,
    today,
    windowDays: OFIS_YAKLASAN_GUN,
  });
}

/**
 * Sends the same window that the summary was built with, so the number of days shown fits the
 * figures.
 */
const summaryDto = ({ figures }: OfficeSummary) => ({
  ...figuresToDto(figures),
  windowDays: OFIS_YAKLASAN_GUN,
});

/**
 * Headline, attention and next step draw on the issues picked for this screen, while the summary's
 * figures are the same for every screen. For a chosen company outside the portfolio, fixed texts
 * take the place of the headline and of the screen's own empty text.
 */
export const commonFields = (
  screen: keyof typeof OFIS_PATHS,
  data: OfisData,
  summary: OfficeSummary,
  { today }: ViewOptions,
  emptyText: string,
): OfisCommon => {
  const issues = issuesOf(summary.issues, screen);
  return {
    headline: data.outsidePortfolio ? OUTSIDE_PORTFOLIO : headlineOf(issues, activeClients(data).length),
    attention: attentionOf(issues, data.companyName, data.companyName.size > 1),
    next: nextOf(issues, data.outsidePortfolio ? OUTSIDE_NEXT : emptyText),
    outsidePortfolio: data.outsidePortfolio,
    asOf: today,
    users: data.users,
    summary: summaryDto(summary),
  };
};
