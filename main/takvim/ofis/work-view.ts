/*
 * Builds the screen of period work: the work items with their filings, the deadlines that can
 * still be turned into work, and notes on what is missed or left out. The core is candidatesOf,
 * which matches obligations with the calendar; it runs for the shown range, for the past months
 * and for archived obligations. Candidates of closed companies go into a note, as no work can be
 * opened for them. Days are ISO strings and are compared as text. When a first day is asked for,
 * passed days count as ordinary candidates and the separate search for missed ones is skipped.
 */
import type { DonemIsleriView } from '#shared/contracts/takvim/ofis-views.ts';
import { NO_DATE } from '#shared/dates/compare-keys.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { addMonthsClamped } from '#shared/dates/months.ts';
import { holdsOn } from '#shared/dates/span.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import {
  ofisTaxKey,
  onDaysThatHold,
  repeatedDeadlines,
  withoutPutOff,
} from '#shared/parametre/tax-deadline.ts';
import { FOUNDING_DAY_PLACE } from '#shared/sirket/periods/company-months.ts';
import { takvimiSuz } from '#shared/takvim/calendar-filter.ts';
import { assessWorkWithFiling } from '#shared/takvim/ofis/summary.ts';
import { OFIS_YAKLASAN_GUN } from '#shared/takvim/ofis/vocabulary.ts';
import {
  engagedFor,
  isOverUnmarked,
  ofisDuePhase,
  owesPeriod,
  suggestWorkItems,
  type WorkSuggestion,
} from '#shared/takvim/ofis/work.ts';
import { onOwnDays } from '#shared/takvim/own-days.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { returnNameOf } from '../../db/stores/takvim/asked-deadlines.ts';
import { taxRecords } from '../../db/stores/takvim/filed-taxes.ts';
import { lateTaxes } from '../../db/stores/takvim/late-taxes.ts';
import {
  formerTaxes,
  listCalendarWork,
  listOfisClients,
  listOfisObligations,
} from '../../db/stores/takvim/office.ts';
import { type OverpaidTax, overpaidTaxes } from '../../db/stores/takvim/overpaid-taxes.ts';
import { filedReturns } from '../../db/stores/takvim/paid/asked/filed-returns.ts';
import {
  companiesByDeadlines,
  listTaxCalendar,
  officeFilter,
  type TaxCalendarRow,
  taxDeadlinesBetween,
} from '../../db/stores/takvim/tax-calendar.ts';
import {
  activeClients,
  commonFields,
  isActive,
  isLive,
  loadOfisData,
  nameOf,
  type OfisData,
  summarize,
  type ViewOptions,
} from './data.ts';
import { beforeFirstSigns } from './perhaps-new.ts';

type Repeats = ReturnType<typeof repeatedDeadlines>;

/** A download repeats what the program's own list holds; offering both would open every work item twice. */
function ofOneSource(rows: readonly TaxCalendarRow[], repeats: Repeats): TaxCalendarRow[] {
  const keyOf = ({ taxType }: TaxCalendarRow) => ofisTaxKey(taxType);
  // Tax and year of each packaged row. A "GIB" row of the same tax due in the same year is dropped
  // even if its day differs; with packaged rows for 2025 only, the tax's "GIB" rows of 2026 stay,
  // unless they repeat a packaged row.
  const own = new Set(
    rows.filter(({ source }) => source === 'paket').map((row) => `${keyOf(row)} ${row.dueDate.slice(0, 4)}`),
  );
  // The ids come from the rows handed in, so a repeat whose packaged twin was filtered out earlier
  // doesn't count as covered by it.
  const packaged = new Set(rows.flatMap(({ id, source }) => (source === 'paket' ? id : [])));
  return onDaysThatHold(rows, repeats).filter(
    (row) =>
      row.source !== 'GIB' ||
      !(
        repeats.get(row.id)?.some((id) => packaged.has(id)) ||
        own.has(`${keyOf(row)} ${row.dueDate.slice(0, 4)}`)
      ),
  );
}

type Candidate = DonemIsleriView['candidates'][number] & WorkSuggestion;

/** The deadlines for which clients have no work yet, apart from those whose return comes with a quarter's last month. */
function candidatesOf(
  db: Db,
  data: OfisData,
  range: { from: string; to: string },
  obligations: OfisData['obligations'],
): Candidate[] {
  const calendar = listTaxCalendar(db);
  // Taken from the whole calendar, before put-off rows are removed, so that ids of rows which are
  // no longer offered still lead to the row that is.
  const repeats = repeatedDeadlines(calendar);
  const rows = ofOneSource(withoutPutOff(calendar), repeats);
  // Silent companies, archived clients and clients without a loaded company are missing from these
  // maps, and their suggestions are dropped further down.
  const companies = new Map(
    data.companies.filter(({ id }) => !data.silentIds.has(id)).map((company) => [company.id, company]),
  );
  const clients = new Map(data.clients.filter(isActive).map((client) => [client.id, client]));
  // Leads from each offered row and from the rows it repeats to the offered one. If P repeats G,
  // both P and G give P.
  const own = new Map(
    rows.flatMap(({ id }) => [id, ...(repeats.get(id) ?? [])].map((one) => [one, id] as const)),
  );
  // Work opened from a repeated row is rewritten to the offered row's id; without this step
  // suggestWorkItems would propose the same deadline again.
  const existing = listCalendarWork(db, [...own.keys()]).map(({ clientId, calendarId }) => ({
    clientId,
    calendarId: (calendarId && own.get(calendarId)) ?? null,
  }));
  const obliged = [...new Set(obligations.map(({ companyId }) => companyId))];
  // Companies are handled in groups that share the same fiscal years. A group with years of its
  // own gets the rows moved to its days, the others the calendar as it is, and each group sees
  // only its own obligations. The groups are joined one after another, so the sort is needed: the
  // notes take the first element as the earliest day.
  const suggestions = companiesByDeadlines(db, obliged, range.from)
    .flatMap(({ companyIds, years }) =>
      suggestWorkItems(
        obligations.filter(({ companyId }) => companyIds.includes(companyId)),
        years ? onOwnDays(rows, years) : rows,
        existing,
        range,
      ),
    )
    .toSorted((a, b) => a.dueDate.localeCompare(b.dueDate));
  const offered = new Map(rows.map((row) => [row.id, row]));
  // Looked up for the suggested rows only, not for the whole calendar.
  const { comesWithQuarter } = taxRecords(
    db,
    [...new Set(suggestions.flatMap(({ calendarId }) => offered.get(calendarId) ?? []))],
    obliged,
  );
  // The client must have been engaged on the due date itself. The office filter differs by
  // company, so each suggestion is filtered in a list of its own, which gives back either it or
  // nothing.
  const ofOffice = suggestions.flatMap((suggestion) => {
    const [client, company] = [clients.get(suggestion.clientId), companies.get(suggestion.companyId)];
    if (!client || !company || !holdsOn(engagedFor(client), suggestion.dueDate)) return [];
    return takvimiSuz([{ ...suggestion, companyName: company.name }], officeFilter(db, company)).kalan;
  });
  // A monthly return that is filed with the quarter's needs no work of its own. A suggestion whose
  // row isn't found is kept.
  return ofOffice.filter(({ companyId, calendarId }) => {
    const row = offered.get(calendarId);
    return !row || !comesWithQuarter(companyId, row);
  });
}

/** The last returns of taxes that clients no longer have, where nobody has opened work for them. */
function formerTaxNote(db: Db, data: OfisData, range: { from: string; to: string }): string[] {
  // Limited to active companies, since the note asks the user to reactivate the obligation and
  // open the work.
  const companyIds = data.companies.flatMap(({ id, status }) => (status === 'aktif' ? id : []));
  const taxes = formerTaxes(db, companyIds);
  const archived = listOfisObligations(db, { companyIds, includeArchived: true }).filter(
    (obligation) => !isActive(obligation),
  );
  // Leaves before the costly search for candidates when nothing was archived.
  if (!archived.length) return [];
  // An archived obligation still matches each later deadline of its tax, so only those whose
  // period the client was still taxed in are kept.
  const owed = candidatesOf(db, data, range, archived).filter((suggestion) => {
    const taxed = taxes.get(suggestion.companyId)?.get(ofisTaxKey(suggestion.taxType));
    return taxed && owesPeriod(taxed, suggestion);
  });
  const [first] = owed;
  if (!first) return [];
  // The note counts deadlines but names clients: three last returns of two clients give the number
  // 3 and two names.
  const names = [...new Set(owed.map(({ companyName }) => companyName))];
  return [
    `Arşive alınan yükümlülüklerin (${named(names)}) son döneminden işi açılmamış ${owed.length} son gün var; ilki ${formatDate(first.dueDate)}: ${first.title}. Beyannamesi verilecekse yükümlülüğü Mükellef Portföyü ekranından kısa süre yeniden etkinleştirip işini açın.`,
  ];
}

/** The return of a year that ended early has no row of its own from which work could be opened. */
function shortYearNotes(db: Db, data: OfisData, { from, to }: { from: string; to: string }): string[] {
  const tax = ofisTaxKey(TAKVIM_VERGI_TURLERI.kurumlar);
  const obliged = data.obligations
    .filter(isLive(data))
    .filter(({ taxType }) => ofisTaxKey(taxType) === tax)
    .map(({ companyId }) => companyId);
  // Keyed by company, because the deadlines below are worked out for companies, while the span of
  // the engagement is the client's.
  const clients = new Map(data.clients.filter(isLive(data)).map((client) => [client.companyId, client]));
  return companiesByDeadlines(db, obliged, from).flatMap(({ companyIds, years }) => {
    // A company that follows the plain calendar has no short year to tell of.
    if (!years) return [];
    const { deadlines } = taxDeadlinesBetween(db, from, to, years);
    const ofShortYear = deadlines.filter((deadline) => deadline.ofShortYear);
    const { filingOf } = taxRecords(db, ofShortYear, companyIds);
    return companyIds.flatMap((companyId) => {
      const client = clients.get(companyId);
      // Work for such a return can't point to a calendar row, so work without one is matched by
      // its due date alone. Once the user adds it with the day named in the note, the note goes
      // away.
      const byHand = new Set(
        data.works
          .filter((work) => work.companyId === companyId && !work.calendarId)
          .map(({ dueDate }) => dueDate),
      );
      // A day is told only if the client was engaged on it, no work was added by hand for it and
      // no filing of it is on record.
      return ofShortYear
        .filter((deadline) => client && holdsOn(engagedFor(client), deadline.dueDate))
        .filter((deadline) => !byHand.has(deadline.dueDate) && !filingOf(companyId, deadline))
        .map(
          ({ title, dueDate }) =>
            `${nameOf(data, companyId)}: “${title}” takvimde ayrı satır olmadığından listede önerilmez; son günü ${formatDate(dueDate)}. İşini bu vadeyle elle ekleyin.`,
        );
    });
  });
}

/** For so long a day that has passed is told while nobody has opened its work. */
const MONTHS_TOLD = 12;

/**
 * From which day on the office answers for a client's tax here. What was due before it began to keep its clients in the
 * program, or before it knew of the tax, was seen to elsewhere.
 */
function answersSince(db: Db, data: OfisData): (clientId: string, taxType: string) => string {
  const dayOf = ({ createdAt }: { createdAt: string }) => localDateIso(new Date(createdAt));
  // The earliest day on which any client was entered, archived ones included, so that archiving
  // the first client doesn't move the office's beginning.
  const begun = listOfisClients(db, { includeArchived: true }).map(dayOf).sort()[0] ?? '';
  const clients = new Map(data.clients.map((client) => [client.id, client]));
  const since = new Map(
    data.obligations.filter(isActive).flatMap((obligation) => {
      const client = clients.get(obligation.clientId);
      if (!client) return [];
      // A tax entered on the same day as its client belongs to the client's first setup. If the
      // office began on 2025-01-10 and the client and tax were entered on 2025-03-20, a start on
      // 2025-03-01 makes the office answer from that day. A start on 2024-06-01 lies before the
      // office's beginning, so 2025-03-20 counts; so does the entry day of a tax added later.
      const [entered, told] = [dayOf(client), dayOf(obligation)];
      const { startedOn } = client;
      const isNewClient = told === entered && startedOn && startedOn >= begun;
      return [[`${client.id} ${ofisTaxKey(obligation.taxType)}`, isNewClient ? startedOn : told] as const];
    }),
  );
  return (clientId, taxType) => since.get(`${clientId} ${ofisTaxKey(taxType)}`) ?? NO_DATE;
}

/**
 * What the office has missed: the days that passed without work since it answers for the tax, or had opened the client's work of
 * it before. What its company's records tell to be filed and paid isn't among them.
 */
function missedDays(db: Db, data: OfisData, today: string): Candidate[] {
  // Today is left out because it can still be met. On 2025-06-15 the range runs from 2024-06-15 to
  // 2025-06-14.
  const range = { from: addMonthsClamped(today, -MONTHS_TOLD), to: addDays(today, -1) };
  const calendar = new Map(listTaxCalendar(db).map((row) => [row.id, row]));
  // The earliest passed deadline for which a client had work, by tax. Falling back to today below
  // keeps out deadlines that are still to come.
  const firstWork = new Map<string, string>();
  for (const { clientId, calendarId } of listCalendarWork(db, [...calendar.keys()])) {
    const row = calendar.get(calendarId ?? '');
    const key = `${clientId} ${ofisTaxKey(row?.taxType ?? '')}`;
    if (row && row.dueDate < (firstWork.get(key) ?? today)) firstWork.set(key, row.dueDate);
  }
  const since = answersSince(db, data);
  // Strictly later, as the first day itself has its work. Without earlier work the bound is today,
  // which no passed day exceeds, so the answer is no.
  const isAfterWork = ({ clientId, taxType, dueDate }: Candidate) =>
    dueDate > (firstWork.get(`${clientId} ${ofisTaxKey(taxType)}`) ?? today);
  // Either reason is enough: a tax entered late can still have missed days if the office had
  // already opened work for it.
  const passed = candidatesOf(db, data, range, data.obligations.filter(isActive)).filter(
    (one) => isAfterWork(one) || one.dueDate >= since(one.clientId, one.taxType),
  );
  const rows = [...new Set(passed.flatMap(({ calendarId }) => calendar.get(calendarId) ?? []))];
  const { stateOf } = taxRecords(db, rows, [...new Set(passed.map(({ companyId }) => companyId))]);
  // Settled deadlines are no miss. One with a filing but without work counts only where the office
  // had opened work for this tax before, since there the gap breaks its own habit.
  return passed.filter((one) => {
    const row = calendar.get(one.calendarId);
    const state = row && stateOf(one.companyId, row);
    // An office may keep its returns without any work.
    return state && !state.isSettled && (!state.filing || isAfterWork(one));
  });
}

/** The last periods' returns are due after their end, the year's by April. */
const MONTHS_OF_LAST_RETURNS = 4;

/** Who files the last returns of a client that has left, the contracts alone tell: nothing of them is offered. */
function endedNote(data: OfisData, today: string): string[] {
  // Clients without an active obligation are left out, for they have no last return to speak of.
  const taxed = new Set(data.obligations.filter(isActive).map(({ clientId }) => clientId));
  // On 2025-06-15 this gives 2025-02-15. Ends from that day up to 2025-06-14 are told; an end
  // today isn't over yet, and older ones are past their last returns.
  const since = addMonthsClamped(today, -MONTHS_OF_LAST_RETURNS);
  const names = data.clients
    .filter(isLive(data))
    .filter(({ id, endedOn }) => taxed.has(id) && endedOn && since <= endedOn && endedOn < today)
    .map(({ companyId }) => nameOf(data, companyId));
  return names.length
    ? [
        `Hizmeti yeni biten mükelleflerin (${named(names)}) bitişten sonra verilecek son beyannameleri için iş önerilmez. Bunları siz verecekseniz bitiş tarihini Mükellef Portföyü ekranında son beyannamenin gününe alın.`,
      ]
    : [];
}

function missedNote(missed: readonly Candidate[]): string[] {
  // The candidates arrive sorted by due date and grouping keeps that order, so the first is the
  // oldest miss.
  const [first] = missed;
  if (!first) return [];
  const names = [...new Set(missed.map(({ companyName }) => companyName))];
  return [
    `Son günü geçmiş ${formatInteger(missed.length)} yükümlülüğün işi hiç açılmamış (${named(names)}); ilki ${formatDate(first.dueDate)}: ${first.title}. “İlk vade”yi o güne alıp işini açın.`,
  ];
}

/** Of work that was opened, the list itself tells what was paid too much. */
function paidWrongNotes(db: Db, data: OfisData, today: string): string[] {
  // Restricts the two lookups below to companies with a live client, and supplies the engagement
  // that each deadline is tested against.
  const clients = new Map(
    data.clients.filter(isLive(data)).map((client) => [client.companyId, client] as const),
  );
  const companies = data.companies.filter(({ id }) => clients.has(id));
  const overpaid = overpaidTaxes(db, companies, today);
  const late: readonly OverpaidTax[] = lateTaxes(db, companies, today);
  // Asked for the overpaid rows only, as opened work silences just those; late payments are told
  // in either case.
  const opened = new Set(
    listCalendarWork(db, [...new Set(overpaid.flatMap(({ rowIds }) => rowIds))]).map(
      ({ clientId, calendarId }) => `${clientId} ${calendarId}`,
    ),
  );
  return [...overpaid, ...late].flatMap((tax) => {
    const { company, deadline, rowIds, text } = tax;
    const client = clients.get(company.id);
    // One tax may rest on several calendar rows, and work on one of them is enough. The deadline
    // of a short year has no row of its own, so work found on its rows doesn't count as its own
    // and the note stays.
    const isOpened =
      !late.includes(tax) && rowIds.some((id) => opened.has(`${client?.id} ${id}`)) && !deadline.ofShortYear;
    // Money paid wrongly for a day outside the client's engagement isn't the office's to tell.
    return client && !isOpened && holdsOn(engagedFor(client), deadline.dueDate)
      ? `${company.name}: ${text}`
      : [];
  });
}

/** No work can be opened for them. */
function closedNote(owed: readonly Candidate[], today: string): string[] {
  // Relies on the caller to put passed days before coming ones, so that the first is the earliest
  // and can be marked as late.
  const [first] = owed;
  if (!first) return [];
  // Joined in full, unlike the other notes, which shorten long lists through named.
  const names = [...new Set(owed.map(({ companyName }) => companyName))].join(', ');
  return [
    `Kapalı şirketlerin (${names}) takvimde işi açılmamış ${owed.length} son günü daha var; ilki ${formatDate(first.dueDate)}${first.dueDate < today ? ' (gecikti)' : ''}: ${first.title}. İş açmak için şirketi Veri > Şirketler ekranından yeniden etkinleştirin.`,
  ];
}

const MOST_NAMES = 10;
/**
 * Thirteen names give the first ten and then " ve 3 mükellef daha"; with ten or fewer nothing is
 * added. Functions above may use it because they run only after the module has loaded.
 */
const named = (names: readonly string[]): string =>
  names.slice(0, MOST_NAMES).join(', ') +
  (names.length > MOST_NAMES ? ` ve ${names.length - MOST_NAMES} mükellef daha` : '');

/**
 * Clients of closed companies are passed over, as the advice to add obligations wouldn't let work
 * be opened for them. A client without an end date is treated as ending today and so passes the
 * test; one that ended earlier doesn't.
 */
function untaxedNote(data: OfisData, closed: ReadonlySet<string>, today: string): string[] {
  const taxed = new Set(data.obligations.filter(isActive).map(({ clientId }) => clientId));
  const names = data.clients
    .filter(isLive(data))
    .filter(({ id, endedOn }) => !taxed.has(id) && !closed.has(id) && (endedOn ?? today) >= today)
    .map(({ companyId }) => nameOf(data, companyId));
  return names.length
    ? [
        `Yükümlülüğü kaydedilmemiş mükelleflere (${named(names)}) takvimden iş önerilmez; yükümlülüklerini Mükellef Portföyü ekranından ekleyin.`,
      ]
    : [];
}

/** Returns of the months before a company's first day are still due in the second month after it. */
const MONTHS_OWED_AFTER = 2;

/** Clients who were taken over look newly founded where only their books tell: the returns before these are offered to none. */
function newcomersNote(db: Db, data: OfisData, from: string): string[] {
  const newcomers = data.clients.filter(isLive(data)).flatMap(({ companyId }) => {
    const { beganOn, mayBeOlder } = companyYears(db, companyId);
    // Told only while returns from before the first day could still fall in the range. Books that
    // began on 2025-05-10 give 2025-07-10, so the note shows for a range from 2025-06-15 and is
    // gone from 2025-07-10 on.
    return beganOn && mayBeOlder && addMonthsClamped(beganOn, MONTHS_OWED_AFTER) > from
      ? nameOf(data, companyId)
      : [];
  });
  return newcomers.length
    ? [
        `Defterleri yeni başlayan mükelleflere (${named(newcomers)}) önceki ayların beyannameleri için iş önerilmez. Şirket daha eskiyse kuruluş tarihini ${FOUNDING_DAY_PLACE} yazın.`,
      ]
    : [];
}

/** Of whoever was taken over with his first books, those that are due next are returns of the months before. */
function perhapsNewNote(db: Db, data: OfisData, offered: readonly Candidate[]): string[] {
  const isBeforeSigns = beforeFirstSigns(db, data.clients);
  // A client may have several such deadlines; the set names its company once.
  const perhapsNew = new Set(offered.filter(isBeforeSigns).map(({ companyId }) => companyId));
  return perhapsNew.size
    ? [
        `Ofise yeni gelen ya da defterleri yeni başlayan mükelleflere (${named([...perhapsNew].map((id) => nameOf(data, id)))}) önceki ayların beyannameleri için de iş önerilir. İşe yeni başladılarsa kuruluş tarihini ${FOUNDING_DAY_PLACE} yazın.`,
      ]
    : [];
}

/** Gives the day on which a work item's return was filed, as the company's list of declarations has it. */
function declarationDays(db: Db, works: OfisData['works']) {
  // Work without a tax type or period label can't be matched with a declaration, so it gets no
  // entry and its day is null.
  const returns = new Map(
    works.flatMap((work) => {
      const { taxType, title, periodLabel } = work;
      const period = taxType && periodLabel ? returnNameOf({ taxType, title, periodLabel }) : null;
      return period ? [[work.id, period] as const] : [];
    }),
  );
  // Reads the declarations of all the work items in one go; the function returned below only looks
  // up what was found.
  const filed = filedReturns(
    db,
    [...returns.values()],
    [...new Set(works.map(({ companyId }) => companyId))],
  );
  return ({ id, companyId }: OfisData['works'][number]): string | null => {
    const period = returns.get(id);
    return (period && filed(companyId, period)?.filedAt) ?? null;
  };
}

/**
 * Holds just what isOver reads, so the finished rows can be passed to it as they are.
 */
type ShownWork = Pick<DonemIsleriView['items'][number], 'openMinor' | 'issues'> & {
  work: OfisData['works'][number];
};

/**
 * Work counts as over only if nothing is left to do about it: open money or a single issue keeps
 * it among the current rows. The list uses this twice, to hide such rows from before the range and
 * to put the others last.
 */
const isOver = ({ work, openMinor, issues }: ShownWork) =>
  isOverUnmarked(work) && !openMinor && !issues.length;

export function buildDonemIsleriView(db: Db, options: ViewOptions): DonemIsleriView {
  const { today, from, to } = options;
  const data = loadOfisData(db, options);
  // Prepared once for all the work, before the rows are built, so that they don't each query the
  // declarations.
  const declaredOn = declarationDays(db, data.works);
  const filings = Map.groupBy(data.filings, ({ workItemId }) => workItemId);
  const responsibleOf = new Map(data.clients.map((client) => [client.id, client.responsibleUserId]));
  // A bound that isn't given is replaced by the row's own date, which then passes. The last filter
  // works on finished rows because isOver needs their money and issues, and the stable sort moves
  // finished work to the end while each half keeps its order.
  const items = data.works
    .filter(({ dueDate }) => dueDate >= (from ?? dueDate) && dueDate <= (to ?? dueDate))
    .map((work) => {
      // Archived filings stay with the row for display, but only the active one is assessed. The
      // declared day is looked up only where there is no active filing, which would otherwise tell
      // the day itself.
      const own = filings.get(work.id) ?? [];
      const filing = own.find(isActive);
      const { openMinor, issues } = assessWorkWithFiling(work, filing, today, OFIS_YAKLASAN_GUN);
      // Work that isn't live is still listed, but without a phase or issues, so it doesn't call
      // for action.
      const live = isLive(data)(work);
      return {
        id: work.id,
        companyId: work.companyId,
        companyName: nameOf(data, work.companyId),
        work,
        filing: filing ?? null,
        declaredOn: filing ? null : declaredOn(work),
        archivedFilings: own.filter((one) => !isActive(one)),
        openMinor,
        isSettled: work.isSettled,
        phase: (live && ofisDuePhase(work, today, OFIS_YAKLASAN_GUN)?.phase) || null,
        assigneeName: data.userName.get(work.assigneeUserId) ?? null,
        responsibleName:
          data.userName.get(work.assigneeUserId ?? responsibleOf.get(work.clientId) ?? null) ?? null,
        reviewerName: data.userName.get(work.reviewerUserId) ?? null,
        issues: live ? issues : [],
      };
    })
    .filter((row) => row.work.dueDate >= data.range.from || !isOver(row))
    .toSorted((a, b) => Number(isOver(a)) - Number(isOver(b)));
  // Days that have passed are offered only when they are asked for.
  const range = { from: from ?? today, to: data.range.to };
  const owed = candidatesOf(db, data, range, data.obligations.filter(isActive));
  // Status is kept on the company while candidates are sorted by client, so the closed companies
  // are turned into a set of client ids.
  const closedIds = new Set(data.companies.flatMap(({ id, status }) => (status === 'kapali' ? id : [])));
  const closed = new Set(data.clients.flatMap(({ id, companyId }) => (closedIds.has(companyId) ? id : [])));
  // Days that have passed are among the owed ones when they are asked for.
  const { missed = [], ofClosed = [] } = Object.groupBy(
    from ? [] : missedDays(db, data, today),
    ({ clientId }) => (closed.has(clientId) ? 'ofClosed' : 'missed'),
  );
  // Counts live work in the whole data, so the sentence may speak of items outside the chosen
  // dates.
  const inReview = data.works.filter((work) => isLive(data)(work) && work.stage === 'kontrolde').length;
  const emptyText = items.length
    ? inReview
      ? `${formatInteger(inReview)} iş kontrol bekliyor.`
      : 'Bekleyen bir adım görünmüyor.'
    : 'Takvimden iş oluşturun ya da elle bir iş ekleyin.';
  // The candidates leave out closed companies, whose days go to the closing note instead. There,
  // missed days are put before the owed ones, which gives closedNote the order it relies on.
  // Missed days are also handed to perhapsNewNote, since returns from before a client's first
  // books may be among them.
  return {
    ...commonFields('donemIsleri', data, summarize(data, today), options, emptyText),
    range: data.range,
    items,
    candidates: owed.filter(({ clientId }) => !closed.has(clientId)),
    leftOut: [
      ...(from ? [] : [...missedNote(missed), ...paidWrongNotes(db, data, today)]),
      ...shortYearNotes(db, data, range),
      ...untaxedNote(data, closed, today),
      ...endedNote(data, today),
      ...formerTaxNote(db, data, range),
      ...newcomersNote(db, data, from ?? today),
      ...perhapsNewNote(db, data, [...owed, ...missed]),
      ...closedNote([...ofClosed, ...owed.filter(({ clientId }) => closed.has(clientId))], today),
    ],
    clients: activeClients(data),
  };
}
