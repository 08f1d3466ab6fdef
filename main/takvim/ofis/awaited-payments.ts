// Whether taxes that look unpaid are late, or nothing would show their payment yet.
import { addDays } from '#shared/dates/iso-date.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import { repeatedDeadlines, returnKey } from '#shared/parametre/tax-deadline.ts';
import type { AssessedWork } from '#shared/takvim/ofis/work.ts';
import type { Db } from '../../db/connection.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { DAYS_IN_USE, loadedStatements } from '../../db/stores/takvim/loaded-statements.ts';
import { missedPremiums } from '../../db/stores/takvim/missed-premiums.ts';
import type { OfisWorkItemRow } from '../../db/stores/takvim/office.ts';
import { unpaidTaxes } from '../../db/stores/takvim/overpaid-taxes.ts';
import { listTaxCalendar } from '../../db/stores/takvim/tax-calendar.ts';

type Work = Pick<OfisWorkItemRow, 'companyId' | 'calendarId' | 'dueDate'>;

const keyOf = (companyId: string, calendarId: string | null) => `${companyId} ${calendarId}`;

interface Told {
  isAsked: boolean;
  /** Something else tells that it may be paid. */
  mayBePaid: boolean;
}

/** What the alerts tell of taxes and premiums, by company and calendar row. */
function toldByAlerts(db: Db, companyIds: readonly string[], today: string) {
  const companies = listCompanies(db, { companyIds });
  const calendar = listTaxCalendar(db);
  const repeats = repeatedDeadlines(calendar);
  const taxes = new Map(calendar.map((row) => [row.id, returnKey(row)]));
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
  const byRow: ReadonlyMap<string, Told> = new Map(
    told.flatMap(({ company, deadlines, isAsked, mayBePaid }) =>
      deadlines.flatMap(({ id }) =>
        [id, ...(repeats.get(id) ?? [])].map(
          (one) => [keyOf(company.id, one), { isAsked, mayBePaid }] as const,
        ),
      ),
    ),
  );
  /** The taxes of which no payment was ever seen. */
  const neverSeen = new Set(
    told.flatMap(({ company, deadlines, isAsked, mayBePaid }) =>
      isAsked && !mayBePaid ? deadlines.map((deadline) => keyOf(company.id, returnKey(deadline))) : [],
    ),
  );
  return {
    toldOf: ({ companyId, calendarId }: Work) => byRow.get(keyOf(companyId, calendarId)),
    isNeverSeen: ({ companyId, calendarId }: Work) =>
      neverSeen.has(keyOf(companyId, taxes.get(calendarId ?? '') ?? null)),
  };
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
    work: Work,
    /** Something went to the tax office that may have paid it. */
    mayBePaid: boolean,
    /** Of the return in force: what a correction has added is paid after it. */
    declaredOn: string | null,
  ): AssessedWork['paymentIs'] => {
    const { companyId, dueDate } = work;
    const byAlerts = () => {
      alerts ??= toldByAlerts(db, companyIds, today);
      return alerts;
    };
    const told = dueDate < quiet ? byAlerts().toldOf(work) : undefined;
    if (told) return told.isAsked ? 'asked' : null;
    statements ??= loadedStatements(db, companyIds, addDays(first, -DAYS_IN_USE));
    const isLater = declaredOn !== null && declaredOn > dueDate;
    if (!statements.isShownFor(companyId, isLater ? declaredOn : dueDate)) return 'awaited';
    return mayBePaid || byAlerts().isNeverSeen(work) ? 'asked' : null;
  };
}
