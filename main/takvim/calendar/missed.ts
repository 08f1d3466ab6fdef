import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { NO_DATE } from '#shared/dates/compare-keys.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { addMonthsClamped } from '#shared/dates/months.ts';
import { holdsOn } from '#shared/dates/span.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { ofisTaxKey, returnKey } from '#shared/parametre/tax-deadline.ts';
import type { CompanyType } from '#shared/sirket/companies/company-types.ts';
import { CALENDAR_YEARS } from '#shared/sirket/periods/fiscal-year.ts';
import { owesPeriod } from '#shared/takvim/ofis/work.ts';
import { periodOfRow } from '#shared/takvim/own-days.ts';
import type { Db } from '../../db/connection.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { foundingDays } from '../../db/stores/sirket/company-profile.ts';
import { listPeriodsOfCompanies } from '../../db/stores/sirket/periods.ts';
import { taxRecords } from '../../db/stores/takvim/filed-taxes.ts';
import {
  engagementSpans,
  formerTaxes,
  listCalendarWork,
  listOfisObligations,
} from '../../db/stores/takvim/office.ts';
import {
  companiesByDeadlines,
  owesTax,
  type TaxDeadlineRow,
  taxDeadlinesBetween,
} from '../../db/stores/takvim/tax-calendar.ts';

/** Returns that are due each time, whatever the company did. */
const ALWAYS_DUE: readonly (DeclarationKind | null)[] = ['kdv1', 'muhtasar', 'gecici', 'kurumlar'];
/** It is recorded under “Diğer”. */
const INCOME_TAX = ofisTaxKey(TAKVIM_VERGI_TURLERI.gelir);
/** Who has declared a quarter's profit declares that of the year. */
const OF_YEAR: readonly (DeclarationKind | null)[] = ['kurumlar', 'diger'];

/** They declare their profit each quarter and year, even where there is none (GVK md. 85, mükerrer md. 120; KVK md. 14, 32). */
const BUSINESSES: readonly CompanyType[] = ['AS', 'LTD', 'SAHIS', 'SERBEST_MESLEK'];
const OF_PROFIT: readonly (DeclarationKind | null)[] = ['gecici', ...OF_YEAR];
/** Who has recorded such a return for none of more companies keeps them elsewhere. */
const MOST_WITHOUT = 3;

/** For so long a missing return is told; the one before it may be a year older. */
const MONTHS_TOLD = 12;

/** VAT is due some days after the tax that was withheld in the same month. */
const DAYS_AFTER = 7;

/** The last day of a month's return may be put off beyond the end of the next month. */
const DAYS_PUT_OFF = 7;

interface MissedReturn {
  row: TaxDeadlineRow;
  company: CompanyRow;
  /** Those after it that are missing, too. */
  later: readonly TaxDeadlineRow[];
  /** The office has opened its work, but nothing tells that the company existed by then. */
  isPerhapsNew: boolean;
  /** Nothing of the company is recorded, and the office took it after the return's period. */
  isOfNewcomer?: boolean;
  /** None of its kind was ever recorded: only the company's VAT returns tell that it was due. */
  isFirst: boolean;
  /** Of withheld tax that is declared by the quarter: in the months between only the staff's premiums are. */
  isOfPremiums?: boolean;
}

/**
 * The returns whose last day has passed and that nobody has recorded, though the company has recorded the one before, or the
 * office has begun to work on its first one. Of a tax that the office has noted, any other return tells that the company's are
 * recorded, and of the year's profit those of its quarters. The first return of a profit is asked about where VAT was declared for its
 * period.
 */
export function missedReturns(db: Db, companies: readonly CompanyRow[], today: string): MissedReturn[] {
  const since = addMonthsClamped(today, -MONTHS_TOLD);
  const ids = companies.map(({ id }) => id);
  const engagement = engagementSpans(db, ids);
  const former = formerTaxes(db, ids);
  const from = addMonthsClamped(since, -MONTHS_TOLD);
  const notedOn = new Map(
    listOfisObligations(db, { companyIds: ids }).map(
      ({ companyId, taxType, createdAt }) =>
        [`${companyId} ${ofisTaxKey(taxType)}`, localDateIso(new Date(createdAt))] as const,
    ),
  );
  const founded = foundingDays(db, ids);
  const periods = Map.groupBy(listPeriodsOfCompanies(db, ids), ({ companyId }) => companyId);
  const recorded = new Set<DeclarationKind | null>();
  const missing = companiesByDeadlines(db, ids, from).flatMap(({ companyIds, years }) => {
    const { deadlines, rowIdsOf } = taxDeadlinesBetween(db, from, addDays(today, DAYS_AFTER), years);
    const { kindOf, filingOf, comesWithQuarter } = taxRecords(db, deadlines, companyIds);
    const isOfIncome = (row: TaxDeadlineRow) =>
      kindOf(row) === 'diger' && ofisTaxKey(row.taxType) === INCOME_TAX;
    const asked = deadlines
      .filter((row) => ALWAYS_DUE.includes(kindOf(row)) || isOfIncome(row))
      .toSorted((a, b) => a.dueDate.localeCompare(b.dueDate));
    const due = asked.filter(({ dueDate }) => dueDate < today);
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
      .flatMap((company) => {
        const periodOf = (row: TaxDeadlineRow) => periodOfRow(row, years ?? CALENDAR_YEARS);
        const clientSince = engagement(company.id).from ?? '';
        // Of a new client's first quarter the months before him tell nothing.
        const filed = asked.filter((row) => {
          const filing = filingOf(company.id, row);
          return filing && (filing.endsHere || clientSince <= (periodOf(row)?.endDate ?? row.dueDate));
        });
        for (const row of filed) recorded.add(kindOf(row));
        /** Since when it is known to exist: who began in January owes no return of the year before. */
        const known = [
          founded.get(company.id),
          ...(periods.get(company.id) ?? []).map(({ startDate, status }) =>
            status === 'arsiv' ? null : startDate,
          ),
          // One for a quarter or a year shows no more than that it existed when that was over.
          ...filed.map((row) => periodOf(row)?.endDate),
        ].flatMap((day) => day ?? []);
        const existed = (row: TaxDeadlineRow) => {
          const lastDay = periodOf(row)?.endDate ?? row.dueDate;
          return [...known, engagement(company.id).from ?? NO_DATE].some((day) => day <= lastDay);
        };
        const areOthersFiled = (row: TaxDeadlineRow) => {
          if (!existed(row)) return false;
          const yearBefore = addMonthsClamped(row.dueDate, -MONTHS_TOLD);
          // October's VAT, declared later than the third quarter's profit, tells as much of it.
          const until = addDays(row.dueDate, -DAYS_PUT_OFF);
          const others = filed.filter(
            (other) =>
              yearBefore < other.dueDate &&
              (other.dueDate <= row.dueDate || (periodOf(other)?.endDate ?? NO_DATE) <= until),
          );
          const noted = notedOn.get(`${company.id} ${returnKey(row)}`);
          return noted && noted <= row.dueDate
            ? others.length > 0
            : OF_YEAR.includes(kindOf(row)) && others.some((other) => kindOf(other) === 'gecici');
        };
        const isSalesDeclared = (row: TaxDeadlineRow) => {
          const period = periodOf(row);
          return filed.some((other) => {
            const its = kindOf(other) === 'kdv1' ? periodOf(other) : null;
            return its && period && its.startDate <= period.endDate && period.startDate <= its.endDate;
          });
        };
        return byKind.flatMap((rows) => {
          const owed = rows.filter((row) => owesTax(db, company, row) && !comesWithQuarter(company.id, row));
          const taxes = former.get(company.id);
          const hasTax = (row: TaxDeadlineRow) => owesPeriod(taxes?.get(ofisTaxKey(row.taxType)) ?? {}, row);
          const filings = owed.map((row) => filingOf(company.id, row));
          const isDue = (row: TaxDeadlineRow) => hasTax(row) && holdsOn(engagement(company.id), row.dueDate);
          const isInWork = ({ id }: TaxDeadlineRow) =>
            rowIdsOf(id).some((rowId) => inWork.has(`${company.id} ${rowId}`));
          const firstFiled = filings.findIndex(Boolean);
          const untilFiled = owed.slice(0, firstFiled < 0 ? undefined : firstFiled);
          const opened = untilFiled.filter((row) => isDue(row) && isInWork(row));
          const perhapsNew = opened.filter(
            (row) => known.length > 0 && !existed(row) && row.dueDate >= since,
          );
          const first = owed.findIndex(
            (row) =>
              isDue(row) && !perhapsNew.includes(row) && opened.some(({ dueDate }) => dueDate <= row.dueDate),
          );
          const isKnown = (row: TaxDeadlineRow, at: number) =>
            Boolean(filings[at - 1]) || at === first || areOthersFiled(row);
          const isFirst = (row: TaxDeadlineRow) =>
            !filings.some(Boolean) &&
            OF_PROFIT.includes(kindOf(row)) &&
            BUSINESSES.includes(company.companyType) &&
            isSalesDeclared(row);
          const isMissed = owed.map(
            (row, at) =>
              row.dueDate >= since && isDue(row) && !filings[at] && (isKnown(row, at) || isFirst(row)),
          );
          const missed = owed.flatMap((row, at): MissedReturn | [] => {
            const last = filings.findLastIndex((filing, index) => index < at && filing);
            if (!isMissed[at] || isMissed.slice(last + 1, at).includes(true)) return [];
            const next = filings.findIndex((filing, index) => index > at && filing);
            const later = owed.slice(at + 1, next < 0 ? undefined : next).filter(isDue);
            const isOfPremiums = kindOf(row) === 'muhtasar' && filings[last]?.isQuarterly;
            const isOfNewcomer = !known.length && engagement(company.id).from != null && !existed(row);
            const isUnknown = !isKnown(row, at);
            return {
              row,
              company,
              later,
              isPerhapsNew: false,
              isOfNewcomer,
              isFirst: isUnknown,
              isOfPremiums,
            };
          });
          return [
            ...perhapsNew.map((row) => ({ row, company, later: [], isPerhapsNew: true, isFirst: false })),
            ...missed,
          ];
        });
      })
      .map((missed) => ({ ...missed, kind: kindOf(missed.row) }));
  });
  const firsts = Map.groupBy(
    missing.filter(({ isFirst }) => isFirst),
    ({ kind }) => kind,
  );
  return missing.filter(
    ({ isFirst, kind }) => !isFirst || recorded.has(kind) || (firsts.get(kind)?.length ?? 0) <= MOST_WITHOUT,
  );
}
