// What companies have filed and paid: the one place that holds returns, the office's work and the cash plan together.
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { otherTaxIn } from '#shared/beyanname/records/other-tax.ts';
import { sumMinor } from '#shared/money/minor.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { calendarPeriod, periodsOfReturn } from '#shared/takvim/vergi/calendar.ts';
import type { Db } from '../../connection.ts';
import { listFiledReturns, taxToPayBy } from '../beyanname/declarations.ts';
import { type CashflowItemRow, listPlannedTaxItems } from '../nakit/cashflow-items.ts';
import { listCompanies } from '../sirket/companies.ts';
import { listSentCalendarReturns } from './office.ts';
import {
  listTaxCalendar,
  owesTax,
  type TaxCalendarRow,
  type TaxDeadlineRow,
  type taxDeadlinesBetween,
} from './tax-calendar.ts';
import { type NamedDeadline, paymentsByHand } from './tax-payments.ts';

interface ReturnName {
  kind: DeclarationKind;
  periodLabel: string;
  /** Two corporate returns may bear one year's name, that of a short fiscal year and that of the next one. */
  ofLastYear?: boolean;
  /** Of a return without a kind of its own. */
  otherTax?: string | null;
}

const keyOf = ({ kind, periodLabel, ofLastYear = true, otherTax }: ReturnName) =>
  `${kind} ${periodLabel}${ofLastYear ? '' : ' kısa'}${otherTax ? ` ${otherTax}` : ''}`;

/** Stamp duty is declared under "Diğer", where only few record it: its row doesn't wait for a return. */
const stampDutyReturn = ({ taxType, periodLabel }: TaxCalendarRow): ReturnName | null =>
  taxType === TAKVIM_VERGI_TURLERI.damga
    ? { kind: 'diger', periodLabel, otherTax: otherTaxIn(taxType) }
    : null;

interface FiledReturn {
  id: string;
  filedAt: string | null;
  isQuarterly: boolean;
  /** A return of three months asks for its tax with the last of them. */
  endsHere: boolean;
}

/** The returns that stand in the companies' own lists, a quarterly one for each of its months. */
export function filedReturns(db: Db, asked: readonly ReturnName[], companyIds: readonly string[]) {
  const years = new Set(asked.map(({ periodLabel }) => periodLabel.slice(0, 4)));
  const found = new Map<string, FiledReturn>();
  for (const { id, companyId, kind, periodLabel, filedAt, ofLastYear, otherTax } of years.size
    ? listFiledReturns(db, [...years], companyIds)
    : []) {
    const labels = periodsOfReturn(kind, periodLabel);
    for (const label of labels)
      found.set(`${companyId} ${keyOf({ kind, periodLabel: label, ofLastYear, otherTax })}`, {
        id,
        filedAt,
        isQuarterly: labels.length > 1,
        endsHere: label === labels.at(-1),
      });
  }
  return (companyId: string, name: ReturnName): FiledReturn | undefined =>
    found.get(`${companyId} ${keyOf(name)}`);
}

interface Filing {
  /** None when only the office's work tells of it. */
  declarationId: string | null;
  filedAt: string | null;
  /** One return for three months. */
  isQuarterly: boolean;
}

export interface TaxState {
  /** None while it isn't filed, and for a deadline that is only a payment. */
  filing: Filing | null;
  /** The return's amount, else the accrual in the office's work; none when nobody knows. */
  toPayMinor: number | null;
  /** The cash plan and the office tell of the same money: the larger counts. */
  paidMinor: bigint;
  planned: readonly CashflowItemRow[];
  /** Payments that were entered for no deadline, but cover this one. */
  byHand: readonly CashflowItemRow[];
  /** It is filed, where it asks for a return, and paid. */
  isSettled: boolean;
}

export type Deadline = NamedDeadline & Pick<TaxDeadlineRow, 'ofShortYear'>;

export interface TaxRecords {
  /** The return for which a deadline asks; none where it is only a payment. */
  kindOf(deadline: Deadline): DeclarationKind | null;
  filingOf(companyId: string, deadline: Deadline): Filing | null;
  stateOf(companyId: string, deadline: Deadline): TaxState;
}

/** What each company has filed and paid for the deadlines, of which several rows of the calendar may tell. */
export function taxRecords(
  db: Db,
  deadlines: readonly Deadline[],
  rowIdsOf: (id: string) => readonly string[],
  companyIds: readonly string[],
): TaxRecords {
  const calendar = new Map(listTaxCalendar(db).map((row) => [row.id, row]));
  const named = new Map(
    deadlines.map((deadline) => [
      deadline,
      rowIdsOf(deadline.id).flatMap((rowId): ReturnName | [] => {
        const row = calendar.get(rowId);
        const name = row && (calendarPeriod(row) ?? stampDutyReturn(row));
        return name ? { ...name, ofLastYear: !deadline.ofShortYear } : [];
      }),
    ]),
  );
  const returns = filedReturns(db, [...named.values()].flat(), companyIds);
  const works = new Map(
    listSentCalendarReturns(db, companyIds).flatMap((work) => {
      const row = calendar.get(work.calendarId ?? '');
      const name = row && calendarPeriod(row);
      return [work.calendarId, name && keyOf(name)].map((key) => [`${work.companyId} ${key}`, work] as const);
    }),
  );
  const plans = Map.groupBy(
    listPlannedTaxItems(db, { companyIds, calendarIds: deadlines.flatMap(({ id }) => rowIdsOf(id)) }),
    ({ companyId, linkedId }) => `${companyId} ${linkedId}`,
  );

  const returnOf = (companyId: string, deadline: Deadline) =>
    named
      .get(deadline)
      ?.map((name) => returns(companyId, name))
      .find(Boolean);
  const workOf = (companyId: string, deadline: Deadline) =>
    [...rowIdsOf(deadline.id), ...(named.get(deadline) ?? []).map(keyOf)]
      .map((key) => works.get(`${companyId} ${key}`))
      .find((work) => work && !deadline.ofShortYear);
  const byHand = paymentsByHand(db, deadlines, companyIds);
  let amounts: ReturnType<typeof taxToPayBy> | undefined;
  const declaredMinor = ({ id, endsHere }: FiledReturn) => {
    amounts ??= taxToPayBy(db, [
      ...new Set(
        companyIds.flatMap((companyId) =>
          deadlines.flatMap((deadline) => returnOf(companyId, deadline)?.id ?? []),
        ),
      ),
    ]);
    return endsHere ? (amounts.get(id) ?? null) : 0;
  };

  function filingOf(companyId: string, deadline: Deadline): Filing | null {
    const [declared, work] = [returnOf(companyId, deadline), workOf(companyId, deadline)];
    if (!declared && !work) return null;
    return {
      declarationId: declared?.id ?? null,
      filedAt: declared?.filedAt ?? work?.sentOn ?? null,
      isQuarterly: declared?.isQuarterly ?? false,
    };
  }

  function stateOf(companyId: string, deadline: Deadline): TaxState {
    const [declared, work] = [returnOf(companyId, deadline), workOf(companyId, deadline)];
    const planned = rowIdsOf(deadline.id).flatMap((id) => plans.get(`${companyId} ${id}`) ?? []);
    const toPayMinor = (declared && declaredMinor(declared)) ?? work?.accrualMinor ?? null;
    const isPaidItem = ({ status }: CashflowItemRow) => status === 'gerceklesti';
    const inPlan = sumMinor(planned.filter(isPaidItem).map(({ amountMinor }) => amountMinor));
    const inOffice = BigInt((work?.state === 'odendi' && work.paidMinor) || 0);
    const paidMinor = inPlan > inOffice ? inPlan : inOffice;
    const filing = filingOf(companyId, deadline);
    const isPaid =
      toPayMinor === null
        ? inOffice > 0n || (planned.length > 0 && planned.every(isPaidItem))
        : paidMinor >= toPayMinor;
    const awaitsReturn = named.get(deadline)?.some(({ otherTax }) => !otherTax) ?? false;
    const isFiled = filing !== null || !awaitsReturn;
    return {
      filing,
      toPayMinor,
      paidMinor,
      planned,
      byHand: byHand(companyId, deadline),
      isSettled: isPaid && isFiled,
    };
  }
  return { kindOf: (deadline) => named.get(deadline)?.[0]?.kind ?? null, filingOf, stateOf };
}

/** The deadlines for which every company that owes them has filed, and paid what there is to pay. */
export function settledDeadlines(
  db: Db,
  { deadlines, rowIdsOf }: ReturnType<typeof taxDeadlinesBetween>,
  companyIds: readonly string[],
): ReadonlySet<string> {
  const companies = listCompanies(db, { companyIds }).filter(({ status }) => status === 'aktif');
  const { stateOf } = taxRecords(db, deadlines, rowIdsOf, companyIds);
  return new Set(
    deadlines.flatMap((row) => {
      const owing = companies.filter((company) => owesTax(company, row));
      return owing.length && owing.every(({ id }) => stateOf(id, row).isSettled) ? row.id : [];
    }),
  );
}
