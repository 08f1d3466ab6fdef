/*
 * Finds the tax deadlines on which all the companies that owe them are done. It collects the
 * return periods behind each deadline, loads filings, tax to pay and planned payments in bulk, and
 * only then judges each company against each deadline. Filings and payments are found by text keys
 * that start with the company, so a key must be built the same way where it is stored and where it
 * is looked up.
 */
import { sumMinor } from '#shared/money/minor.ts';
import { calendarPeriod, periodsOfReturn } from '#shared/takvim/vergi/calendar.ts';
import type { Db } from '../../db/connection.ts';
import { listFiledReturns, taxToPayBy } from '../../db/stores/beyanname/declarations.ts';
import { listPlannedTaxItems } from '../../db/stores/nakit/cashflow-items.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { getTaxCalendarRow, owesTax, type taxDeadlinesBetween } from '../../db/stores/takvim/tax-calendar.ts';

/** Two corporate returns may bear one year's name, that of a short fiscal year and that of the next one. */
const keyOf = (one: { kind: string; periodLabel: string; ofLastYear: boolean }) =>
  `${one.kind} ${one.periodLabel}${one.ofLastYear ? '' : ' kısa'}`;

/** The deadlines for which every company that owes them has filed, and paid what there is to pay. */
export function settledDeadlines(
  db: Db,
  { deadlines, rowIdsOf }: ReturnType<typeof taxDeadlinesBetween>,
  companyIds?: readonly string[] | null,
): ReadonlySet<string> {
  const companies = listCompanies(db, companyIds ? { companyIds } : {}).filter(
    ({ status }) => status === 'aktif',
  );
  // A deadline can stand for several stored rows, so the periods of all of them are gathered. A
  // row that isn't found or has no period adds none.
  const wanted = deadlines.map((row) => {
    const ids = rowIdsOf(row.id);
    const periods = ids.flatMap((id) => {
      const one = getTaxCalendarRow(db, id);
      return (one && calendarPeriod(one)) ?? [];
    });
    return { row, ids, returns: periods.map((period) => keyOf({ ...period, ofLastYear: !row.ofShortYear })) };
  });
  // The year is read back out of the key, which needs kinds without spaces: 'kdv 2026-01' gives
  // 2026.
  const years = new Set(
    wanted.flatMap(({ returns }) => returns.map((one) => one.split(' ')[1]?.slice(0, 4) ?? '')),
  );
  const asked = new Set(wanted.flatMap(({ returns }) => returns));
  // One return can cover several periods, and only those asked for are kept. Where two returns
  // share a key, the later one in the list wins.
  const filedIds = new Map(
    (years.size
      ? listFiledReturns(
          db,
          [...years],
          companies.map(({ id }) => id),
        )
      : []
    ).flatMap(({ id, companyId, kind, periodLabel, ofLastYear }) =>
      periodsOfReturn(kind, periodLabel)
        .map((label) => keyOf({ kind, periodLabel: label, ofLastYear }))
        .filter((key) => asked.has(key))
        .map((key) => [`${companyId} ${key}`, id] as const),
    ),
  );
  const toPay = taxToPayBy(db, [...filedIds.values()]);
  const plans = Map.groupBy(
    listPlannedTaxItems(db, { companyIds, calendarIds: wanted.flatMap(({ ids }) => ids) }),
    ({ companyId, linkedId }) => `${companyId} ${linkedId}`,
  );
  // With no return to file, the payments alone decide. With no payments, only a known tax of 0
  // settles it. For 1000 owed, realised payments of 600 and 400 are enough, 600 alone is not.
  const isSettled = (companyId: string, { ids, returns: keys }: (typeof wanted)[number]): boolean => {
    const filedId = keys.map((key) => filedIds.get(`${companyId} ${key}`)).find(Boolean);
    if (keys.length && !filedId) return false;
    const payments = ids.flatMap((id) => plans.get(`${companyId} ${id}`) ?? []);
    const owed = toPay.get(filedId ?? '') ?? null;
    if (!payments.length) return owed === 0;
    // A part of the tax may have been paid, or a correction may have raised it.
    const paid = sumMinor(payments.map(({ amountMinor }) => amountMinor));
    return payments.every(({ status }) => status === 'gerceklesti') && paid >= (owed ?? 0);
  };
  // A deadline that nobody owes is left out by the length check, since every is true for an empty
  // list.
  return new Set(
    wanted.flatMap((one) => {
      const owing = companies.filter((company) => owesTax(company, one.row));
      return owing.length && owing.every(({ id }) => isSettled(id, one)) ? one.row.id : [];
    }),
  );
}
