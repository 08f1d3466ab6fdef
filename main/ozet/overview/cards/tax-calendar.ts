/*
 * Collects the coming tax deadlines for the companies in view and makes the calendar card from
 * them. The first exported function does all the database reading and returns items, a filter note
 * and an end note; the card function takes that result, narrows it to its own days and adds the
 * state, so it must be called second. A single company gets its personal filter, while several
 * share merged deadlines. Closed modules shape both: compliance empties the list, and cash hides
 * what was paid.
 */
import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { filled, locked } from '#shared/ozet/overview/card-state.ts';
import type { OverviewSummary, TaxDeadline } from '#shared/ozet/overview/cards.ts';
import { calendarEndNote } from '#shared/parametre/tax-deadline.ts';
import { takvimiSuz } from '#shared/takvim/calendar-filter.ts';
import { VERGI_SON_GUN_PENCERESI_GUN } from '#shared/takvim/vergi/calendar.ts';
import { compareText } from '#shared/text/folding.ts';
import { taxRecords } from '../../../db/stores/takvim/filed-taxes.ts';
import { knownToOwe } from '../../../db/stores/takvim/office.ts';
import { calendarFilter, lastTaxDeadline } from '../../../db/stores/takvim/tax-calendar.ts';
import { owingCompanies, sharedDeadlines } from '../../../takvim/calendar/deadlines.ts';
import type { OverviewView } from './view.ts';

/**
 * Counted inclusively: a deadline seven days away is on the card, one eight days away isn't. The
 * same number decides how far the calendar is checked for its end.
 */
const VERGI_TAKVIMI_PENCERESI_GUN = 7;

/** One client's payment is none of the others'. */
const isPlannedByAll = (payers: readonly { id: string }[], isPlanned: (companyId: string) => boolean) =>
  payers.length > 0 && payers.every(({ id }) => isPlanned(id));

/** The coming deadlines; for a single company without those of the other kind of taxpayer. */
export function upcomingTaxDeadlines({ ctx: { db }, asOf, scope, companies, closed }: OverviewView): {
  items: TaxDeadline[];
  suzgec: string | null;
  endNote: string | null;
} {
  // Returns before any read; the card then shows the reason for the lock in place of a note.
  if (closed.uyum) return { items: [], suzgec: null, endNote: null };
  // False for several companies, for no scope at all, and for a scope of one whose company is
  // missing from the list, as an archived one is.
  const single = scope?.length === 1 && companies[0];
  // A single company isn't tested for owing here; its own filter removes rows at the end instead.
  const owing = single ? [single] : owingCompanies(db, companies, asOf);
  const deadlines = sharedDeadlines(db, owing, asOf, addDays(asOf, VERGI_SON_GUN_PENCERESI_GUN));
  // With the cash module closed, no company's payment records are asked for, and `settled` is
  // forced to false below.
  const payers = closed.nakit ? [] : owing.map(({ id }) => id);
  const rows = deadlines.map(({ row }) => row);
  const { plannedFor, byHandFor } = taxRecords(db, rows, payers);
  const owes = knownToOwe(db, owing);
  // A row that belongs to one company looks at that company's payment alone. A shared row needs a
  // plan or a manual record from each company known to owe it: two out of three leave it
  // unplanned, and so does nobody owing it.
  const items = deadlines
    .map(({ row, entityId, isSettled, company }) => ({
      id: single ? row.id : entityId,
      dueDate: row.dueDate,
      title: company && !single ? `${row.title} (${company.name})` : row.title,
      taxType: row.taxType,
      periodLabel: row.periodLabel || null,
      daysLeft: daysBetween(asOf, row.dueDate) ?? 0,
      planned: isPlannedByAll(
        company ? [company] : owing.filter((payer) => owes(payer, row)),
        (payer) => plannedFor(payer, row).length > 0 || byHandFor(payer, row).length > 0,
      ),
      settled: !closed.nakit && isSettled,
    }))
    .sort((a, b) => a.daysLeft - b.daysLeft || compareText(a.title, b.title));
  const endNote = calendarEndNote(lastTaxDeadline(db), addDays(asOf, VERGI_TAKVIMI_PENCERESI_GUN));
  // The filter is one company's, so a list for several goes out unfiltered.
  if (!single) return { items, suzgec: null, endNote };
  const filter = calendarFilter(db, single);
  return { items: takvimiSuz(items, filter).kalan, suzgec: filter.aciklama, endNote };
}

export function vergiTakvimiKarti(
  { closed }: OverviewView,
  deadlines: ReturnType<typeof upcomingTaxDeadlines>,
): OverviewSummary['vergiTakvimi'] {
  const pencereGun = VERGI_TAKVIMI_PENCERESI_GUN;
  // Today's count below takes items with zero days left that aren't settled. While cash is closed
  // nothing is settled, so all of today's items count. An end note is shown even when there are
  // items.
  const items = deadlines.items.filter(({ daysLeft }) => daysLeft <= pencereGun);
  return {
    ...(closed.uyum
      ? locked(closed.uyum)
      : filled(
          deadlines.endNote ??
            (items.length
              ? null
              : `Bugün ve önümüzdeki ${pencereGun} gün içinde son günü gelen yükümlülük yok.`),
        )),
    pencereGun,
    items,
    bugunSayisi: items.filter(({ daysLeft, settled }) => !daysLeft && !settled).length,
    suzgec: deadlines.suzgec,
    link: { path: '/uyum/vergi-takvimi' },
  };
}
