import { addDays, daysBetween } from '#shared/dates/iso-date.ts';
import { filled, locked } from '#shared/ozet/overview/card-state.ts';
import type { OverviewSummary, TaxDeadline } from '#shared/ozet/overview/cards.ts';
import { calendarEndNote } from '#shared/parametre/tax-deadline.ts';
import { takvimiSuz, takvimSuzgeci } from '#shared/takvim/calendar-filter.ts';
import { VERGI_SON_GUN_PENCERESI_GUN } from '#shared/takvim/vergi/calendar.ts';
import { compareText } from '#shared/text/folding.ts';
import { listPlannedTaxItems } from '../../../db/stores/nakit/cashflow-items.ts';
import { companyYears } from '../../../db/stores/sirket/fiscal-years.ts';
import { lastTaxDeadline, taxDeadlinesBetween } from '../../../db/stores/takvim/tax-calendar.ts';
import { settledDeadlines } from '../../../takvim/calendar/settled.ts';
import type { OverviewView } from './view.ts';

const VERGI_TAKVIMI_PENCERESI_GUN = 7;

/** The coming deadlines; for a single company without those of the other kind of taxpayer. */
export function upcomingTaxDeadlines({ ctx: { db }, asOf, scope, companies, closed }: OverviewView): {
  items: TaxDeadline[];
  suzgec: string | null;
  endNote: string | null;
} {
  if (closed.uyum) return { items: [], suzgec: null, endNote: null };
  const lastDay = addDays(asOf, VERGI_SON_GUN_PENCERESI_GUN);
  const company = scope?.length === 1 && companies[0];
  const years = company ? companyYears(db, company.id) : undefined;
  const found = taxDeadlinesBetween(db, asOf, lastDay, years);
  const { deadlines, rowIdsOf } = found;
  const settled = closed.nakit ? null : settledDeadlines(db, found, scope);
  const planned = new Set(
    closed.nakit
      ? []
      : listPlannedTaxItems(db, {
          companyIds: scope,
          calendarIds: deadlines.flatMap(({ id }) => rowIdsOf(id)),
        }).map(({ linkedId }) => linkedId),
  );
  const items = deadlines
    .map(({ id, dueDate, title, taxType, periodLabel }) => ({
      id,
      dueDate,
      title,
      taxType,
      periodLabel: periodLabel || null,
      daysLeft: daysBetween(asOf, dueDate) ?? 0,
      planned: rowIdsOf(id).some((rowId) => planned.has(rowId)),
      settled: settled?.has(id) ?? false,
    }))
    .sort((a, b) => a.daysLeft - b.daysLeft || compareText(a.title, b.title));
  const endNote = calendarEndNote(lastTaxDeadline(db), addDays(asOf, VERGI_TAKVIMI_PENCERESI_GUN));
  if (!company) return { items, suzgec: null, endNote };
  const filter = takvimSuzgeci(company.name, company.companyType);
  return { items: takvimiSuz(items, filter).kalan, suzgec: filter.aciklama, endNote };
}

export function vergiTakvimiKarti(
  { closed }: OverviewView,
  deadlines: ReturnType<typeof upcomingTaxDeadlines>,
): OverviewSummary['vergiTakvimi'] {
  const pencereGun = VERGI_TAKVIMI_PENCERESI_GUN;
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
