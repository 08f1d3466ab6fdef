// What clients' returns ask for though nobody has opened the work of their day.
import { addDays } from '#shared/dates/iso-date.ts';
import { addMonthsClamped, monthOf } from '#shared/dates/months.ts';
import { holdsOn } from '#shared/dates/span.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import { monthsOfLabel, taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import type { UnopenedTax } from '#shared/takvim/ofis/summary.ts';
import { OFIS_LISTE_GUN } from '#shared/takvim/ofis/vocabulary.ts';
import { engagedFor } from '#shared/takvim/ofis/work.ts';
import type { Db } from '../../db/connection.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { taxRecords } from '../../db/stores/takvim/filed-taxes.ts';
import {
  listCalendarWork,
  type listOfisClients,
  listTaxedWorkByHand,
} from '../../db/stores/takvim/office.ts';
import { unpaidTaxes } from '../../db/stores/takvim/overpaid-taxes.ts';
import {
  companiesByDeadlines,
  owesTax,
  type TaxDeadlineRow,
  taxDeadlinesBetween,
} from '../../db/stores/takvim/tax-calendar.ts';

const MONTHS_BACK = 12;

/**
 * The suffix keeps a short year's deadline apart from the ordinary one with the same id; without
 * it, one being told would count for both.
 */
const keyOf = (companyId: string, { id, ofShortYear }: TaxDeadlineRow) =>
  `${companyId} ${id}${ofShortYear ? ' kısa' : ''}`;

type WorkByHand = ReturnType<typeof listTaxedWorkByHand>[number];

/**
 * Work entered by hand is matched by content: it must share at least one named tax with the
 * deadline, and then the period must agree.
 */
function isOfDeadline(work: WorkByHand, deadline: TaxDeadlineRow): boolean {
  const taxes = taxesNamedIn(`${deadline.taxType} ${deadline.title}`);
  const named = taxesNamedIn(`${work.taxType ?? ''} ${work.title}`);
  if (![...named].some((tax) => taxes.has(tax))) return false;
  const [own, asked] = [work.periodLabel ?? '', deadline.periodLabel].map(monthsOfLabel);
  // When both labels can be read, only their last months are compared, so January to March matches
  // March alone. If either cannot be read, the months of the two due dates decide: 5 April and 26
  // April match, 30 April and 2 May do not.
  return own && asked ? own.last === asked.last : monthOf(work.dueDate) === monthOf(deadline.dueDate);
}

export function unopenedTaxes(
  db: Db,
  clients: ReturnType<typeof listOfisClients>,
  today: string,
): UnopenedTax[] {
  const clientOf = new Map(clients.map((client) => [client.companyId, client]));
  // Deadlines are read from twelve months back up to `OFIS_LISTE_GUN` days ahead. With today at
  // 2024-05-15, the window opens on 2023-05-15.
  const [from, to] = [addMonthsClamped(today, -MONTHS_BACK), addDays(today, OFIS_LISTE_GUN)];
  // Of a tax whose day has passed so long ago only the record of its payment is missing most often.
  const quiet = addDays(today, -UNPAID_TAX_TOLD_DAYS.value);
  const byHand = Map.groupBy(listTaxedWorkByHand(db, [...clientOf.keys()]), ({ companyId }) => companyId);
  const companies = new Map(
    listCompanies(db, { companyIds: [...clientOf.keys()] }).map((company) => [company.id, company]),
  );
  /** What the bell asks for. */
  let told: ReadonlySet<string> | undefined;
  const isTold = (companyId: string, deadline: TaxDeadlineRow) => {
    // Built on the first question and kept for the rest of the call, for all companies at once. A
    // run with no long overdue tax never pays for it.
    told ??= new Set(
      unpaidTaxes(db, [...companies.values()], today).flatMap(({ company, later, ...first }) =>
        [first, ...later].map(({ deadline }) => keyOf(company.id, deadline)),
      ),
    );
    return told.has(keyOf(companyId, deadline));
  };
  // Companies come in groups that share their `years`, so deadlines, tax records and opened work
  // are read once per group, not once per company.
  return companiesByDeadlines(db, [...clientOf.keys()], from).flatMap(({ companyIds, years }) => {
    const { deadlines, rowIdsOf } = taxDeadlinesBetween(db, from, to, years);
    const { filingOf, toPayOf, stateOf } = taxRecords(db, deadlines, companyIds);
    // Keys pair the client's id, not the company's, with the calendar row's id; the lookup in
    // `isOpened` must build them the same way.
    const opened = new Set(
      listCalendarWork(
        db,
        deadlines.flatMap(({ id }) => rowIdsOf(id)),
      )
        // Work in the archive counts nowhere, though its return still has to be paid.
        .filter(({ status }) => status === 'aktif')
        .map(({ clientId, calendarId }) => `${clientId} ${calendarId}`),
    );
    return companyIds.flatMap((companyId) => {
      const client = clientOf.get(companyId);
      const company = companies.get(companyId);
      if (!client || !company) return [];
      const isOpened = (deadline: TaxDeadlineRow) =>
        (!deadline.ofShortYear && rowIdsOf(deadline.id).some((id) => opened.has(`${client.id} ${id}`))) ||
        byHand.get(companyId)?.some((work) => isOfDeadline(work, deadline));
      return deadlines.flatMap((deadline): UnopenedTax | [] => {
        // Null and zero differ here: a known amount of 0 passes, and is dropped later if nothing
        // is left unpaid.
        if (toPayOf(companyId, deadline) === null && !filingOf(companyId, deadline)) return [];
        // The client must have been engaged on the due date itself, not today.
        if (!holdsOn(engagedFor(client), deadline.dueDate) || isOpened(deadline)) return [];
        if (!owesTax(db, company, deadline)) return [];
        const { isSettled, unpaidMinor } = stateOf(companyId, deadline);
        const { id, title, dueDate } = deadline;
        if (isSettled || unpaidMinor === 0) return [];
        // Being exactly on the `quiet` day is not yet long. If the limit were 30 days and today
        // 2024-03-31, `quiet` would be 2024-03-01: a tax due that day is listed plainly, while one
        // due on 2024-02-29 is marked perhaps paid unless the bell still asks for it.
        const isLong = dueDate < quiet && !isTold(companyId, deadline);
        return { id, title, dueDate, minor: unpaidMinor, isPerhapsPaid: isLong };
      });
    });
  });
}
