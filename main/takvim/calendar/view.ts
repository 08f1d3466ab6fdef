/*
 * Assembles the tax calendar for one company or for all within the reader's reach. Stored rows are
 * first put on the days that hold. For a chosen company they are then moved to its own days and
 * filtered to its taxes; without one, extra entries are added for companies whose day differs. The
 * chosen span and the attention list are both cut from that one sorted list, and plans, filings
 * and payments are looked up for the two together. The order matters, as each step works on the
 * dates left by the one before.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { TaxCalendarItem, TaxCalendarView, uyumTakvim } from '#shared/contracts/takvim/vergi-takvimi.ts';
import { addDays, daysBetween, isValidIsoDate } from '#shared/dates/iso-date.ts';
import {
  calendarEndNote,
  isTaxDeadline,
  onDaysThatHold,
  repeatedDeadlines,
} from '#shared/parametre/tax-deadline.ts';
import { takvimiSuz } from '#shared/takvim/calendar-filter.ts';
import { onOwnDays, ownDaysNote, rowlessReturnsNote } from '#shared/takvim/own-days.ts';
import {
  phaseOf,
  TAX_ATTENTION_DAYS,
  TAX_CALENDAR_NOTE,
  TAX_CALENDAR_SOURCE_LABELS,
  VERGI_SON_GUN_PENCERESI_GUN,
} from '#shared/takvim/vergi/calendar.ts';
import { formatInteger } from '#shared/text/display.ts';
import { compareText } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { type CompanyRow, getCompany, listCompanies } from '../../db/stores/sirket/companies.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { taxRecords } from '../../db/stores/takvim/filed-taxes.ts';
import { lateTaxes } from '../../db/stores/takvim/late-taxes.ts';
import { missedPremiums } from '../../db/stores/takvim/missed-premiums.ts';
import { overpaidTaxes } from '../../db/stores/takvim/overpaid-taxes.ts';
import {
  calendarFilter,
  lastTaxDeadline,
  listTaxCalendar,
  type TaxCalendarRow,
  type TaxDeadlineRow,
} from '../../db/stores/takvim/tax-calendar.ts';
import { unseenPayments } from '../../db/stores/takvim/unseen-payments.ts';
import { type CompanyScope, companyIdsInReach } from '../../router/context.ts';
import { movedDeadlines, owingCompanies } from './deadlines.ts';

type Reader = { db: Db; scope: CompanyScope };
/** A row of the calendar, or a company's own day of one. */
type CalendarEntry = TaxDeadlineRow & { owner: string | null; entityId: string };
type Companies = ReadonlyMap<string, CompanyRow>;

const nameOf = (companies: Companies, id: string) => companies.get(id)?.name ?? 'Bilinmeyen şirket';

/**
 * The filter is only described here: the counts come from the rows handed in, which must still
 * include the ones to be hidden. An unknown company yields uygulandi false and a text that says
 * so, not an error.
 */
function filterView(
  db: Db,
  companyId: string,
  company: CompanyRow | undefined,
  rows: readonly TaxCalendarRow[],
  ownDays: string,
): TaxCalendarView['suzgec'] {
  if (!company) {
    const aciklama = 'Seçili şirket bulunamadı; süzgeç uygulanmadı ve takvimin tümü gösteriliyor.';
    return { companyId, sirketAdi: '', uygulandi: false, mukellefiyetAdi: null, gizlenen: 0, aciklama };
  }
  const filter = calendarFilter(db, company);
  const { gizlenen, belirlenemeyen } = takvimiSuz(rows, filter);
  const undecided = belirlenemeyen
    ? ` ${formatInteger(belirlenemeyen)} satırın türü (kurum / gelir) başlığından belirlenemedi; gizlenmedi, gösteriliyor.`
    : '';
  return {
    companyId,
    sirketAdi: company.name,
    uygulandi: filter.uygulandi,
    mukellefiyetAdi: filter.mukellefiyetAdi,
    gizlenen,
    aciklama: `${filter.aciklama}${ownDays}${undecided} Listedeki, yaklaşan ve toplam sayılar süzülmüş takvime göredir.`,
  };
}

/** The deadlines of a company's own taxes, apart from those whose return comes with a quarter's last month. */
function ownDeadlines(db: Db, company: CompanyRow, rows: readonly TaxCalendarRow[]) {
  const own = takvimiSuz(rows, calendarFilter(db, company)).kalan;
  const { comesWithQuarter, plannedFor } = taxRecords(db, own, [company.id]);
  // A row with a plan is kept even when its return comes with the quarter, so its payment doesn't
  // vanish from the list. An empty group is absent from the result, hence the defaults where
  // buildTakvim unpacks it.
  return Object.groupBy(own, (row) =>
    comesWithQuarter(company.id, row) && !plannedFor(company.id, row).length ? 'withQuarter' : 'kept',
  );
}

/**
 * No hidden rows give an empty text, so the result can be appended without a check.
 */
function quarterNote(withQuarter: readonly TaxCalendarRow[]): string {
  const taxes = [...new Set(withQuarter.map(({ taxType }) => taxType))].join(', ');
  return taxes
    ? ` Şirket üç ayda bir beyanname verdiğinden (${taxes}) çeyreğin ilk iki ayının ${formatInteger(withQuarter.length)} satırı da gizlendi.`
    : '';
}

/**
 * asOf must be an ISO date: its first four characters are the default year, and dates are compared
 * as text.
 */
export function buildTakvim(
  reader: Reader,
  choice: InputOf<typeof uyumTakvim> & { asOf: string },
): TaxCalendarView {
  const { db } = reader;
  const { asOf, month, taxType, companyId } = choice;
  const company = companyId ? getCompany(db, companyId) : undefined;
  // This is a prefix for ISO dates: 2026 with month 3 gives '2026-03', and without a month
  // '2026-'.
  const span = `${choice.year ?? asOf.slice(0, 4)}-${month ? String(month).padStart(2, '0') : ''}`;
  const isChosen = (row: TaxCalendarRow) =>
    row.dueDate.startsWith(span) && (!taxType || row.taxType === taxType);
  const attentionEnd = addDays(asOf, TAX_ATTENTION_DAYS.value);

  // Every month has deadlines up to its 28th.
  const lastAsked = `${span}${month ? '' : '12'}-28`;
  // The end note has to cover the attention window too. March 2025 read on 2026-02-10 gives
  // 2025-03-28, so the end of the window is taken instead.
  const until = lastAsked > attentionEnd ? lastAsked : attentionEnd;

  // Rows with an invalid date are dropped first, before any day is compared or shifted.
  const stored = listTaxCalendar(db).filter(({ dueDate }) => isValidIsoDate(dueDate));
  const repeats = repeatedDeadlines(stored);
  const listed = onDaysThatHold(stored, repeats);
  const years = company && companyYears(db, company.id);
  const all = years ? onOwnDays(listed, years) : listed;

  // Archived companies are loaded so that their status can be seen, and inUse then drops them. An
  // id in reach that has no row stays in inUse and gets the fallback name.
  const companies = new Map(listCompanies(db, { includeArchived: true }).map((row) => [row.id, row]));
  const seen = companyIdsInReach(reader) ?? [...companies.keys()];
  const inUse = seen.filter((id) => companies.get(id)?.status !== 'arsiv');
  const owing = owingCompanies(
    db,
    inUse.flatMap((id) => companies.get(id) ?? []),
    asOf,
  );
  const { kept = [], withQuarter = [] } = company ? ownDeadlines(db, company, all) : { kept: all };
  // With a company chosen, the rows already stand on its own days, so no separate entries are
  // needed.
  const moved = companyId ? [] : movedDeadlines(db, owing, listed);
  // By these keys toItem leaves a company out of the shared row when it has an entry of its own,
  // so a plan isn't shown under both.
  const hasOwnDay = new Set(moved.map(({ row, company: owner }) => `${row.id} ${owner.id}`));
  const owed: CalendarEntry[] = [
    ...kept.map((row) => ({ ...row, owner: null, entityId: row.id })),
    ...moved.map(({ row, entityId, company: owner }) => ({
      ...row,
      title: `${row.title} (${owner.name})`,
      owner: owner.id,
      entityId,
    })),
  ].toSorted((a, b) => a.dueDate.localeCompare(b.dueDate));
  const chosen = owed.filter(isChosen);
  // The chosen year, month and tax type play no part here. Both asOf and the last day of the
  // window count.
  const attention = owed.filter(
    (row) => isTaxDeadline(row) && row.dueDate >= asOf && row.dueDate <= attentionEnd,
  );
  // An entry that is in both lists stands here twice; this list only feeds the lookups below.
  const shown = [...chosen, ...attention];
  const chosenIds = new Set(chosen.map(({ id }) => id));
  // Nobody reads of days of a tax that isn't his.
  const own = company ? takvimiSuz(listed, calendarFilter(db, company)).kalan : [];
  // A row counts if either its own day or its listed day falls in the chosen span, so a day moved
  // from March to April is still explained to someone reading March.
  const ownDays = years
    ? ownDaysNote(
        own.filter((row) => chosenIds.has(row.id) || isChosen(row)),
        years,
      ) +
      rowlessReturnsNote(own, years, span) +
      quarterNote(withQuarter.filter(isChosen))
    : '';

  const rowIdsOf = (id: string) => [id, ...(repeats.get(id) ?? [])];
  // A chosen company that is archived or out of reach leaves this empty, and the items then carry
  // no plans or filings.
  const asked = companyId ? inUse.filter((id) => id === companyId) : inUse;
  const { filingOf, plannedFor, stateOf } = taxRecords(db, shown, asked);
  const isUnseen = unseenPayments(db, shown, asked);
  // These are the package rows among the chosen ones, by which a GIB row for the same deadline is
  // marked as a repeat.
  const ofProgram = new Set(chosen.flatMap(({ id, source }) => (source === 'paket' ? id : [])));
  const toItem = (entry: CalendarEntry): TaxCalendarItem => {
    // ofShortYear is taken out so that it doesn't travel with the item.
    const { owner, entityId, ofShortYear: _, ...row } = entry;
    const daysLeft = daysBetween(asOf, row.dueDate) ?? 0;
    // A shared row in the general view has no single payer, so its unplannedMinor is null.
    const payer = owner ?? company?.id;
    // An own-day entry concerns its owner alone, a shared row everyone but the companies with
    // their own day for it.
    const concerns = (id: string) => (owner ? id === owner : !hasOwnDay.has(`${row.id} ${id}`));
    return {
      ...row,
      id: entityId,
      calendarId: row.id,
      companyId: owner,
      periodLabel: row.periodLabel || null,
      sourceLabel: TAX_CALENDAR_SOURCE_LABELS[row.source],
      isRepeat: !owner && row.source === 'GIB' && rowIdsOf(row.id).some((id) => ofProgram.has(id)),
      daysLeft,
      phase: phaseOf(daysLeft),
      plans: asked.filter(concerns).flatMap((id) =>
        plannedFor(id, entry).map((plan) => ({
          cashflowItemId: plan.id,
          companyId: id,
          companyName: nameOf(companies, id),
          dueDate: plan.dueDate,
          amountMinor: plan.amountMinor,
          currency: plan.currency,
          status: plan.status,
          isUnseenInBank:
            id === company?.id &&
            plan.settledOn !== null &&
            isUnseen({
              id: plan.id,
              companyId: id,
              deadline: entry,
              on: plan.settledOn,
              minor: plan.amountMinor,
            }),
        })),
      ),
      filed: asked.filter(concerns).flatMap((id) => {
        const filing = filingOf(id, entry);
        if (!filing) return [];
        const { declarationId, filedAt } = filing;
        return { companyId: id, companyName: nameOf(companies, id), declarationId, filedAt };
      }),
      unplannedMinor: payer && asked.includes(payer) ? stateOf(payer, entry).unplannedMinor : null,
    };
  };
  const paying = asked.flatMap((id) => companies.get(id) ?? []);
  // Tax types, years and the total come from kept and not from chosen, so they stay the same
  // whichever month or type is picked. lastGibFetch is the greatest fetchedAt when compared as
  // text, and null if no GIB row has one.
  return {
    asOf,
    items: chosen.map(toItem),
    attention: attention.map(toItem),
    attentionDays: TAX_ATTENTION_DAYS.value,
    deadlineWindowDays: VERGI_SON_GUN_PENCERESI_GUN,
    taxTypes: [...new Set(kept.map((row) => row.taxType))].sort(compareText),
    years: [...new Set(kept.map(({ dueDate }) => Number(dueDate.slice(0, 4))))],
    totalCount: kept.length,
    lastGibFetch:
      all
        .flatMap(({ source, fetchedAt }) => (source === 'GIB' && fetchedAt) || [])
        .sort()
        .at(-1) ?? null,
    overpaid: [
      ...overpaidTaxes(db, paying, asOf),
      ...lateTaxes(db, paying, asOf),
      ...missedPremiums(db, paying, asOf),
    ].map((tax) => (companyId ? tax.text : `${tax.company.name}: ${tax.text}`)),
    endNote: calendarEndNote(lastTaxDeadline(db), until),
    note: TAX_CALENDAR_NOTE,
    suzgec: companyId ? filterView(db, companyId, company, all.filter(isChosen), ownDays) : null,
  };
}
