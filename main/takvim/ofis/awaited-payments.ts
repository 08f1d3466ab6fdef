// Whether taxes that look unpaid are late, or nothing would show their payment yet.
import { addDays } from '#shared/dates/iso-date.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import { repeatedDeadlines } from '#shared/parametre/tax-deadline.ts';
import type { AssessedWork } from '#shared/takvim/ofis/work.ts';
import type { Db } from '../../db/connection.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { loadedStatements } from '../../db/stores/takvim/loaded-statements.ts';
import { missedPremiums } from '../../db/stores/takvim/missed-premiums.ts';
import type { OfisWorkItemRow } from '../../db/stores/takvim/office.ts';
import { unpaidTaxes } from '../../db/stores/takvim/overpaid-taxes.ts';
import { listTaxCalendar } from '../../db/stores/takvim/tax-calendar.ts';

/** An account without any statement for longer than this is no longer used. */
const DAYS_IN_USE = 62;

type Work = Pick<OfisWorkItemRow, 'companyId' | 'calendarId' | 'dueDate'>;

const keyOf = (companyId: string, calendarId: string | null) => `${companyId} ${calendarId}`;

interface Told {
  isAsked: boolean;
  /** Something else tells that it may be paid. */
  mayBePaid: boolean;
}

/** What the alerts tell of taxes and premiums, by company and calendar row. */
function toldByAlerts(db: Db, companyIds: readonly string[], today: string): ReadonlyMap<string, Told> {
  const companies = listCompanies(db, { companyIds });
  const repeats = repeatedDeadlines(listTaxCalendar(db));
  const told = [
    ...unpaidTaxes(db, companies, today).map((one) => ({
      ...one,
      deadlines: [one.deadline, ...one.later.map(({ deadline }) => deadline)],
      mayBePaid:
        one.isDeferred ||
        one.mayBeInAnnualTax ||
        one.creditMinor > 0 ||
        [one.perhaps, one.missing, one.unseen].some(({ length }) => length > 0),
    })),
    ...missedPremiums(db, companies, today).map(({ company, deadline, later, isUnsure, ...one }) => ({
      company,
      deadlines: [deadline, ...later],
      isAsked: isUnsure,
      mayBePaid: Boolean(one.isUnseen || one.isDeferred),
    })),
  ];
  return new Map(
    told.flatMap(({ company, deadlines, isAsked, mayBePaid }) =>
      deadlines.flatMap(({ id }) =>
        [id, ...(repeats.get(id) ?? [])].map(
          (one) => [keyOf(company.id, one), { isAsked, mayBePaid }] as const,
        ),
      ),
    ),
  );
}

/**
 * Tells of work of which only the payment is open whether that is late: where statements or ledgers would show it and don't, or by
 * what the alerts tell once its day has long passed.
 */
export function awaitedPayments(db: Db, works: readonly Work[], today: string) {
  const companyIds = [...new Set(works.map(({ companyId }) => companyId))];
  const [first = today] = works.map(({ dueDate }) => dueDate).sort();
  const quiet = addDays(today, -UNPAID_TAX_TOLD_DAYS.value);
  let statements: ReturnType<typeof loadedStatements> | undefined;
  let alerts: ReturnType<typeof toldByAlerts> | undefined;
  return (
    { companyId, calendarId, dueDate }: Work,
    /** Something went to the tax office that may have paid it. */
    mayBePaid: boolean,
  ): AssessedWork['paymentIs'] => {
    if (dueDate < quiet) alerts ??= toldByAlerts(db, companyIds, today);
    const told = dueDate < quiet ? alerts?.get(keyOf(companyId, calendarId)) : undefined;
    if (told && !told.isAsked) return null;
    statements ??= loadedStatements(db, companyIds, addDays(first, -DAYS_IN_USE));
    const isShown = statements.isShownFor(companyId, dueDate);
    if (told?.mayBePaid || (isShown && mayBePaid)) return 'asked';
    if (isShown) return null;
    return told ? 'asked' : 'awaited';
  };
}
