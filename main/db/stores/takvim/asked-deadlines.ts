// For which return a row of the tax calendar asks, and what else must be known to tell what was paid of its tax.
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { otherTaxIn } from '#shared/beyanname/records/other-tax.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { repeatedDeadlines } from '#shared/parametre/tax-deadline.ts';
import { calendarPeriod } from '#shared/takvim/vergi/calendar.ts';
import type { Db } from '../../connection.ts';
import { listTaxCalendar, type TaxCalendarRow, type TaxDeadlineRow } from './tax-calendar.ts';

export interface ReturnName {
  kind: DeclarationKind;
  periodLabel: string;
  /** Two corporate returns may bear one year's name, that of a short fiscal year and that of the next one. */
  ofLastYear?: boolean;
  /** Of a return without a kind of its own. */
  otherTax?: string | null;
}

/** These are declared under "Diğer", where only few record them: their rows don't wait for a return. */
const DECLARED_AS_OTHER: readonly string[] = [
  TAKVIM_VERGI_TURLERI.damga,
  TAKVIM_VERGI_TURLERI.gelir,
  TAKVIM_VERGI_TURLERI.konaklama,
];

type NamedRow = Pick<TaxCalendarRow, 'taxType' | 'title' | 'periodLabel'>;

export const otherReturn = ({ taxType, periodLabel }: NamedRow): ReturnName | null =>
  DECLARED_AS_OTHER.includes(taxType) ? { kind: 'diger', periodLabel, otherTax: otherTaxIn(taxType) } : null;

/** The return for which a row asks; none for one that is only a payment. */
export const returnNameOf = (row: NamedRow): ReturnName | null =>
  calendarPeriod(row) ?? (row.title.includes('Beyan') ? otherReturn(row) : null);

/** A year's income tax is paid in two equal parts, in March and July (GVK md. 117). */
export function instalmentOf({ taxType, title }: TaxCalendarRow): 1 | 2 | null {
  if (taxType !== TAKVIM_VERGI_TURLERI.gelir) return null;
  if (title.includes('2. taksit')) return 2;
  return title.includes('1. taksit') ? 1 : null;
}

/** The provisional period for which a row asks. */
function provisionalOf(row: TaxCalendarRow | undefined): string[] {
  const name = row && returnNameOf(row);
  return name?.kind === 'gecici' ? [name.periodLabel] : [];
}

export type Deadline = Pick<TaxDeadlineRow, 'id' | 'dueDate' | 'ofShortYear'>;

/**
 * The calendar's rows about some deadlines, with the other instalment beside each one, and the other provisional periods of a
 * year: what was paid of one tax is told by them together.
 */
export function withDeadlinesBeside(db: Db, asked: readonly Deadline[]) {
  const calendar = new Map(listTaxCalendar(db).map((row) => [row.id, row]));
  const repeats = repeatedDeadlines([...calendar.values()]);
  /** Of all rows that tell of a deadline. */
  const rowIdsOf = (id: string) => [id, ...(repeats.get(id) ?? [])];
  const instalmentIn = ({ id }: Deadline) =>
    rowIdsOf(id)
      .flatMap((rowId) => calendar.get(rowId) ?? [])
      .map(instalmentOf)
      .find(Boolean) ?? null;
  const isFirstOf = (second: Deadline) => {
    const years = new Set(rowIdsOf(second.id).map((id) => calendar.get(id)?.periodLabel));
    return (first: Deadline) =>
      instalmentIn(first) === 1 && rowIdsOf(first.id).some((id) => years.has(calendar.get(id)?.periodLabel));
  };
  const known: readonly Deadline[] = [...asked, ...calendar.values()];
  const firsts = new Map<Deadline, Deadline | undefined>();
  /** Of a second instalment the first one, with which the whole year may have been paid. */
  const firstOf = (deadline: Deadline): Deadline | undefined => {
    if (!firsts.has(deadline))
      firsts.set(deadline, instalmentIn(deadline) === 2 ? known.find(isFirstOf(deadline)) : undefined);
    return firsts.get(deadline);
  };
  /** Of a first instalment the second one, as it stands among some deadlines. */
  const secondOf = (first: Deadline, among: readonly Deadline[]): Deadline | undefined =>
    instalmentIn(first) === 1
      ? among.find((one) => rowIdsOf(firstOf(one)?.id ?? '').includes(first.id))
      : undefined;
  const seconds = asked.flatMap((first) => secondOf(first, known) ?? []);
  const quartersOf = (deadline: Deadline) =>
    rowIdsOf(deadline.id).flatMap((id) => provisionalOf(calendar.get(id)));
  const askedQuarters = new Set(asked.flatMap(quartersOf));
  /** A fiscal year may begin or end in the calendar year beside the quarter's. */
  const askedYears = new Set(
    [...askedQuarters].flatMap((quarter) =>
      [-1, 0, 1].map((years) => String(Number(quarter.slice(0, 4)) + years)),
    ),
  );
  /** The other provisional periods of a year: only together they tell what its annual return left unpaid. */
  const siblings = new Map<string, Deadline>(
    [...calendar.values()].flatMap((row) =>
      provisionalOf(row).flatMap((quarter) =>
        askedYears.has(quarter.slice(0, 4)) && !askedQuarters.has(quarter) ? [[quarter, row] as const] : [],
      ),
    ),
  );
  const deadlines = [
    ...new Set([
      ...asked,
      ...seconds,
      ...[...asked, ...seconds].flatMap((deadline) => firstOf(deadline) ?? []),
      ...siblings.values(),
    ]),
  ];
  return { calendar, rowIdsOf, instalmentIn, firstOf, secondOf, quartersOf, deadlines };
}
