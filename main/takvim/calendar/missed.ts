import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { addMonthsClamped } from '#shared/dates/months.ts';
import { holdsOn } from '#shared/dates/span.ts';
import { ofisTaxKey } from '#shared/parametre/tax-deadline.ts';
import { owesPeriod } from '#shared/takvim/ofis/work.ts';
import type { Db } from '../../db/connection.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { taxRecords } from '../../db/stores/takvim/filed-taxes.ts';
import { engagementSpans, formerTaxes, listCalendarWork } from '../../db/stores/takvim/office.ts';
import {
  companiesByDeadlines,
  owesTax,
  type TaxDeadlineRow,
  taxDeadlinesBetween,
} from '../../db/stores/takvim/tax-calendar.ts';

/** Returns that are due each time, whatever the company did. */
const ALWAYS_DUE: readonly (DeclarationKind | null)[] = ['kdv1', 'muhtasar', 'gecici', 'kurumlar'];

/** For so long a missing return is told; the one before it may be a year older. */
const MONTHS_TOLD = 12;

interface MissedReturn {
  row: TaxDeadlineRow;
  company: CompanyRow;
  /** Those after it that are missing, too. */
  later: readonly TaxDeadlineRow[];
}

/**
 * The returns whose last day has passed and that nobody has recorded, though the company has recorded the one before, or the
 * office has begun to work on its first one.
 */
export function missedReturns(db: Db, companies: readonly CompanyRow[], today: string): MissedReturn[] {
  const since = addMonthsClamped(today, -MONTHS_TOLD);
  const engagement = engagementSpans(
    db,
    companies.map(({ id }) => id),
  );
  const former = formerTaxes(
    db,
    companies.map(({ id }) => id),
  );
  const from = addMonthsClamped(since, -MONTHS_TOLD);
  const groups = companiesByDeadlines(
    db,
    companies.map(({ id }) => id),
    from,
  );
  return groups.flatMap(({ companyIds, years }) => {
    const { deadlines, rowIdsOf } = taxDeadlinesBetween(db, from, addDays(today, -1), years);
    const { kindOf, filingOf, comesWithQuarter } = taxRecords(db, deadlines, companyIds);
    const due = deadlines
      .filter((row) => ALWAYS_DUE.includes(kindOf(row)))
      .toSorted((a, b) => a.dueDate.localeCompare(b.dueDate));
    const byKind = [...Map.groupBy(due, kindOf).values()];
    const inWork = new Set(
      listCalendarWork(
        db,
        due.flatMap(({ id }) => rowIdsOf(id)),
      )
        .filter(({ status, stage }) => status === 'aktif' && stage !== 'tamamlandi')
        .map(({ companyId, calendarId }) => `${companyId} ${calendarId}`),
    );
    return companies
      .filter(({ id }) => companyIds.includes(id))
      .flatMap((company) =>
        byKind.flatMap((rows) => {
          const owed = rows.filter((row) => owesTax(db, company, row) && !comesWithQuarter(company.id, row));
          const taxes = former.get(company.id);
          const hasTax = (row: TaxDeadlineRow) => owesPeriod(taxes?.get(ofisTaxKey(row.taxType)) ?? {}, row);
          const filings = owed.map((row) => filingOf(company.id, row));
          const isDue = (row: TaxDeadlineRow) => hasTax(row) && holdsOn(engagement(company.id), row.dueDate);
          const isInWork = ({ id }: TaxDeadlineRow) =>
            rowIdsOf(id).some((rowId) => inWork.has(`${company.id} ${rowId}`));
          const first = filings.some(Boolean) ? -1 : owed.findIndex((row) => isDue(row) && isInWork(row));
          return owed.flatMap((row, at): MissedReturn | [] => {
            if (row.dueDate < since || !isDue(row) || filings[at]) return [];
            if (!filings[at - 1] && at !== first) return [];
            const next = filings.findIndex((filing, index) => index > at && filing);
            return { row, company, later: owed.slice(at + 1, next < 0 ? undefined : next).filter(isDue) };
          });
        }),
      );
  });
}
