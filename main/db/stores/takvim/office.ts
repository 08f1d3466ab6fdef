import { and, asc, count, desc, eq, isNotNull, isNull, ne, or, type SQL, sql } from 'drizzle-orm';
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core';
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { NEVER, type Span } from '#shared/dates/span.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { isFiledByQuarter, ofisTaxKey, returnKey, taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { quarterOf } from '#shared/sirket/periods/period-label.ts';
import { engagedFor, owesPeriod } from '#shared/takvim/ofis/work.ts';
import { onOwnDay } from '#shared/takvim/own-days.ts';
import { CALENDAR_DECLARATION_KIND } from '#shared/takvim/vergi/calendar.ts';
import type { Db } from '../../connection.ts';
import {
  declarations,
  ofisClients,
  ofisContracts,
  ofisDocRequests,
  ofisFeePayments,
  ofisFees,
  ofisFilings,
  ofisObligations,
  ofisWorkItems,
} from '../../schema/index.ts';
import { listFiledReturns } from '../beyanname/declarations.ts';
import { inList, ofCompanies, onlyActive, within } from '../conditions.ts';
import { listHistoryOfTable } from '../history.ts';
import type { CompanyRow } from '../sirket/companies.ts';
import { companyYears } from '../sirket/fiscal-years.ts';
import { returnNameOf } from './asked-deadlines.ts';
import { calendarOnListedDays, owesTax, type TaxCalendarRow } from './tax-calendar.ts';

export type OfisWorkItemRow = typeof ofisWorkItems.$inferSelect;

export interface OfisFilter {
  companyIds?: readonly string[] | null;
  includeArchived?: boolean;
}

const matching = (
  table: { companyId: SQLiteColumn; status: SQLiteColumn },
  { companyIds, includeArchived }: OfisFilter,
) => and(ofCompanies(table.companyId, companyIds), onlyActive(table.status, includeArchived));

export const listOfisClients = (db: Db, filter: OfisFilter) =>
  db.select().from(ofisClients).where(matching(ofisClients, filter)).orderBy(asc(ofisClients.id)).all();

/**
 * From when to when the office files a company's returns; one that is no client files its own. Who has left stays so when
 * his record is put away.
 */
export function engagementSpans(db: Db, companyIds: readonly string[]): (companyId: string) => Span {
  const clients = listOfisClients(db, { companyIds, includeArchived: true }).filter(
    ({ status, endedOn }) => status === 'aktif' || endedOn,
  );
  const spans = new Map(clients.map((one) => [one.companyId, engagedFor(one)]));
  return (companyId) => spans.get(companyId) ?? {};
}

export const listOfisObligations = (
  db: Db,
  { clientIds, ...filter }: OfisFilter & { clientIds?: readonly string[] },
) =>
  db
    .select()
    .from(ofisObligations)
    .where(and(matching(ofisObligations, filter), clientIds && inList(ofisObligations.clientId, clientIds)))
    .orderBy(asc(ofisObligations.taxType), asc(ofisObligations.id))
    .all();

/**
 * Until when clients had to do with the taxes whose obligations are archived, by company and `ofisTaxKey`. Nothing in the
 * archive changes, so the last change put them there; what was entered that same day was a mistake. Of a client who was put
 * away himself they tell nothing.
 */
export function formerTaxes(
  db: Db,
  companyIds: readonly string[],
): ReadonlyMap<string, ReadonlyMap<string, Span>> {
  const dayOf = (time: string) => localDateIso(new Date(time));
  const clients = new Set(listOfisClients(db, { companyIds }).map(({ id }) => id));
  const former = listOfisObligations(db, { companyIds, includeArchived: true })
    .filter(({ status, clientId }) => status === 'arsiv' && clients.has(clientId))
    .map(({ companyId, taxType, createdAt, updatedAt }) => {
      const endedOn = dayOf(updatedAt);
      const taxed: Span = dayOf(createdAt) === endedOn ? NEVER : { to: addDays(endedOn, -1) };
      return { companyId, tax: ofisTaxKey(taxType), taxed };
    });
  return new Map(
    Array.from(
      Map.groupBy(former, ({ companyId }) => companyId),
      ([id, own]) => [id, new Map(own.map(({ tax, taxed }) => [tax, taxed]))],
    ),
  );
}

const KIND_OF_TAX = new Map(
  Array.from(CALENDAR_DECLARATION_KIND, ([taxType, kind]) => [ofisTaxKey(taxType), kind]),
);
const PREMIUMS = ofisTaxKey(TAKVIM_VERGI_TURLERI.sgk);

const quarterAt = (time: string): string => quarterOf(localDateIso(new Date(time)).slice(0, 7));

interface Wording {
  /** The quarter in which it was written. */
  since: string;
  isByQuarter: boolean | null;
}

/** What an obligation's wordings have said of filing by the quarter, oldest first. */
function wordingsOf(db: Db, obligations: ReturnType<typeof listOfisObligations>) {
  const changed = obligations.flatMap(({ id, version }) => (version > 1 ? id : []));
  const earlier = Map.groupBy(listHistoryOfTable(db, 'ofis_obligations', changed), (row) => row.recordId);
  return ({ id, taxType, createdAt }: (typeof obligations)[number]): Wording[] => {
    const wordings: Wording[] = [];
    for (const row of earlier.get(id) ?? [
      { changedAt: createdAt, payloadJson: JSON.stringify({ taxType }) },
    ]) {
      const then: Pick<typeof ofisObligations.$inferSelect, 'taxType'> = JSON.parse(row.payloadJson);
      // Who takes "3 aylık" out of it says that the return comes each month again.
      const isByQuarter = isFiledByQuarter(then.taxType) ?? (wordings.at(-1)?.isByQuarter ? false : null);
      wordings.push({ since: quarterAt(row.changedAt), isByQuarter });
    }
    return wordings;
  };
}

/**
 * Whether the office has noted that a client files a month's return by the quarter; none where it hasn't said. What it says
 * holds from that quarter on, its first word also before. Whoever has staff declares their premiums each month, in the
 * return of withheld tax.
 */
export function notedQuarters(
  db: Db,
  companyIds: readonly string[],
): (companyId: string, kind: DeclarationKind, month: string) => boolean | null {
  const obligations = listOfisObligations(db, { companyIds });
  const staffSince = new Map(
    obligations.flatMap(({ companyId, taxType, createdAt }) =>
      ofisTaxKey(taxType) === PREMIUMS ? [[companyId, quarterAt(createdAt)] as const] : [],
    ),
  );
  const wordings = wordingsOf(db, obligations);
  const noted = new Map(
    obligations.map((obligation) => [
      `${obligation.companyId} ${KIND_OF_TAX.get(ofisTaxKey(obligation.taxType))}`,
      wordings(obligation),
    ]),
  );
  return (companyId, kind, month) => {
    const [said, quarter] = [noted.get(`${companyId} ${kind}`) ?? [], quarterOf(month)];
    const then = said.findLastIndex(({ since }) => since <= quarter);
    const holds = said.slice(Math.max(then, 0)).find(({ isByQuarter }) => isByQuarter !== null);
    const hired = kind === 'muhtasar' ? staffSince.get(companyId) : undefined;
    const hasStaff = hired !== undefined && (hired <= quarter || hired <= (said[0]?.since ?? ''));
    return hasStaff ? false : (holds?.isByQuarter ?? null);
  };
}

const keysOf = (...taxes: (keyof typeof TAKVIM_VERGI_TURLERI)[]): ReadonlySet<string> =>
  new Set(taxes.map((tax) => ofisTaxKey(TAKVIM_VERGI_TURLERI[tax])));
/** Whose yearly tax is on record has all of his taxes there. */
const YEARLY_TAXES = [...keysOf('gelir', 'kurumlar')];
/** An office that has none of its clients on record with one of these may have forgotten it. */
const USUAL_TAXES = keysOf('kdv', 'muhtasar', 'sgk', 'gecici', 'gelir', 'kurumlar');
/** Whoever declares one of these has a business, whose profit is taxed each quarter. */
const BUSINESS_TAXES = [...keysOf('kdv', 'kurumlar')];
const [PROVISIONAL_TAX = ''] = keysOf('gecici');
/** What one owns is taxed without a return: offices keep no record of who owes it. */
const PROPERTY_TAXES = keysOf('mtv', 'emlak');

const isNeverOnRecord = ({ taxType, title }: TaxCalendarRow, tax: string): boolean =>
  PROPERTY_TAXES.has(tax) || !taxesNamedIn(`${taxType} ${title}`).size;

const MONTH = /^\d{4}-\d{2}$/;
/** Who has filed the returns of so many months and never one of another tax most often doesn't owe that. */
const MONTHS_WITHOUT = 3;

/** Tells whether a company files a month's other returns, but never that of a tax which few owe each month. */
function neverFiled(db: Db) {
  const filedBy = new Map<string, ReturnType<typeof listFiledReturns>>();
  return (companyId: string, deadline: TaxCalendarRow): boolean => {
    const name = USUAL_TAXES.has(returnKey(deadline)) ? null : returnNameOf(deadline);
    if (!name || !MONTH.test(name.periodLabel)) return false;
    const year = Number(name.periodLabel.slice(0, 'yyyy'.length));
    const key = `${companyId} ${year}`;
    const filed = filedBy.get(key) ?? listFiledReturns(db, [`${year - 1}`, `${year}`], [companyId]);
    filedBy.set(key, filed);
    const months = new Set(filed.flatMap(({ periodLabel }) => (MONTH.test(periodLabel) ? periodLabel : [])));
    const isSame = ({ kind, otherTax }: (typeof filed)[number]) =>
      kind === name.kind && otherTax === (name.otherTax ?? null);
    return months.size >= MONTHS_WITHOUT && !filed.some(isSame);
  };
}

/**
 * Whether a company owes a deadline's tax, as far as anybody has told: a client whose taxes the office has on record owes
 * no others, and one that he no longer has for its last periods. Of what no client of the office has on record, though he may
 * owe it, nobody knows ("belki").
 */
export function knownToOwe(
  db: Db,
  companies: readonly CompanyRow[],
): (company: CompanyRow, deadline: TaxCalendarRow) => 'evet' | 'belki' | null {
  const former = formerTaxes(
    db,
    companies.map(({ id }) => id),
  );
  const owedBy = new Map(
    [...Map.groupBy(listOfisObligations(db, {}), ({ companyId }) => companyId)].map(([id, own]) => [
      id,
      new Set(own.map(({ taxType }) => ofisTaxKey(taxType))),
    ]),
  );
  const isNeverFiled = neverFiled(db);
  const owedByAny = new Set([...owedBy.values()].flatMap((taxes) => [...taxes]));
  const toldOf = (companyId: string, deadline: TaxCalendarRow) => {
    const tax = returnKey(deadline);
    const taxed = former.get(companyId)?.get(tax);
    if (taxed) return owesPeriod(taxed, deadline) ? 'evet' : null;
    const own = owedBy.get(companyId);
    if (!own) return isNeverFiled(companyId, deadline) ? 'belki' : 'evet';
    if (own.has(tax)) return 'evet';
    if (owedByAny.has(tax)) return null;
    // Somebody has entered the day himself.
    if (deadline.source === 'manuel') return 'evet';
    const isForgotten =
      (USUAL_TAXES.has(tax) && !YEARLY_TAXES.some((yearly) => own.has(yearly))) ||
      (tax === PROVISIONAL_TAX && BUSINESS_TAXES.some((other) => own.has(other)));
    return isForgotten || isNeverOnRecord(deadline, tax) ? 'belki' : null;
  };
  return (company, deadline) => {
    const told = toldOf(company.id, deadline);
    return told && owesTax(db, company, deadline) ? told : null;
  };
}

/** Gives work from the calendar with the day and basis that its company's calendar has by now. */
export function onCalendarDays(db: Db, calendar = calendarOnListedDays(db)) {
  const years = new Map<string, ReturnType<typeof companyYears>>();
  return <Work extends Pick<OfisWorkItemRow, 'companyId' | 'calendarId' | 'dueDate' | 'dueBasis'>>(
    item: Work,
  ): Work => {
    const row = calendar.get(item.calendarId);
    if (!row) return item;
    const own = years.get(item.companyId) ?? companyYears(db, item.companyId);
    years.set(item.companyId, own);
    return { ...item, dueDate: onOwnDay(row, own).dueDate, dueBasis: row.basis };
  };
}

const [work, filing] = [ofisWorkItems, ofisFilings];
const ownFiling = sql`SELECT 1 FROM ${filing} WHERE ${filing.workItemId} = ${work.id} AND ${filing.status} = 'aktif'`;

/** What the calendar asks to be paid, without a return. */
const isPaymentOnly = sql`(${work.title} LIKE '%öde%' OR ${work.title} LIKE '%taksit%') AND ${work.title} NOT LIKE '%beyan%'`;

/** A return of the same year that was corrected may ask for more than was paid. */
const mayBeCorrected = sql`(${work.companyId}, substr(${work.periodLabel}, 1, 4)) IN (
  SELECT ${declarations.companyId}, substr(${declarations.periodLabel}, 1, 4) FROM ${declarations}
  WHERE ${declarations.status} = 'verildi' AND (${declarations.replacesId} IS NOT NULL OR ${declarations.version} > 1))`;

/** Something may be left to do or to say: all but work that is checked, approved, filed in time and paid. */
const unsettled: SQL = sql`(${work.stage} <> 'tamamlandi' OR ${work.reviewerUserId} IS NULL OR ${work.checkedOn} IS NULL
  OR ${work.clientApproval} IN ('bekliyor', 'reddedildi')
  OR NOT (EXISTS (${ownFiling} AND ${filing.sentOn} <= ${work.dueDate} AND ${filing.accrualMinor} = coalesce(${filing.paidMinor}, 0))
    OR ((${work.dueSource} = 'manuel' OR ${isPaymentOnly}) AND NOT EXISTS (${ownFiling})))
  OR ${mayBeCorrected})`;

/**
 * Years of settled work stay unread: of those, only what falls due in the range or has a document request. Work from
 * the calendar has the calendar's day, also when the authority has moved it since.
 */
export function listOfisWorkItems(db: Db, filter: OfisFilter, { from, to }: { from: string; to: string }) {
  const calendar = calendarOnListedDays(db);
  const dueInRange = [...calendar.values()].filter(({ dueDate }) => dueDate >= from && dueDate <= to);
  return db
    .select()
    .from(work)
    .where(
      and(
        matching(work, filter),
        or(
          within(work.dueDate, from, to),
          inList(
            work.calendarId,
            dueInRange.map(({ id }) => id),
          ),
          sql`${work.id} IN (SELECT ${ofisDocRequests.workItemId} FROM ${ofisDocRequests} WHERE ${ofisDocRequests.state} <> 'alindi')`,
          unsettled,
        ),
      ),
    )
    .orderBy(asc(work.dueDate), asc(work.id))
    .all()
    .map(onCalendarDays(db, calendar));
}

/** Whether nothing is left to do about work: it is done, or was put away. */
export const isOfisWorkOver = (db: Db, id: string): boolean =>
  db
    .select({ id: work.id })
    .from(work)
    .where(and(eq(work.id, id), or(eq(work.stage, 'tamamlandi'), ne(work.status, 'aktif'))))
    .get() !== undefined;

export const ofisWorkTitles = (db: Db, ids: readonly string[]): Map<string, string> =>
  new Map(
    db
      .select({ id: work.id, title: work.title })
      .from(work)
      .where(inList(work.id, ids))
      .all()
      .map(({ id, title }) => [id, title]),
  );

/** The active work items of each company. */
export const countOfisWork = (db: Db, companyIds: readonly string[]) =>
  db
    .select({
      companyId: work.companyId,
      total: count(),
      completed: sql<number>`sum(${work.stage} = 'tamamlandi')`,
    })
    .from(work)
    .where(matching(work, { companyIds }))
    .groupBy(work.companyId)
    .all();

/** Which clients have a work item for these rows of the calendar, archived ones too. */
export const listCalendarWork = (db: Db, calendarIds: readonly string[]) =>
  db
    .select({
      clientId: work.clientId,
      companyId: work.companyId,
      calendarId: work.calendarId,
      stage: work.stage,
      status: work.status,
    })
    .from(work)
    .where(inList(work.calendarId, calendarIds))
    .all();

export const listOfisFilings = (
  db: Db,
  { workItemIds, ...filter }: OfisFilter & { workItemIds: readonly string[] },
) =>
  db
    .select()
    .from(filing)
    .where(and(matching(filing, filter), inList(filing.workItemId, workItemIds)))
    .orderBy(asc(filing.id))
    .all();

/** The calendar's rows for which an office has sent the return, with its day and number, and what it has paid. */
export const listSentCalendarReturns = (db: Db, companyIds?: readonly string[]) =>
  db
    .select({
      id: filing.id,
      version: filing.version,
      companyId: work.companyId,
      calendarId: work.calendarId,
      sentOn: filing.sentOn,
      state: filing.state,
      accrualMinor: filing.accrualMinor,
      paidMinor: filing.paidMinor,
      paidOn: filing.paidOn,
      evidenceRef: filing.evidenceRef,
    })
    .from(filing)
    .innerJoin(work, eq(work.id, filing.workItemId))
    .where(
      and(
        matching(filing, { companyIds }),
        eq(work.status, 'aktif'),
        isNotNull(work.calendarId),
        ne(filing.state, 'hazirlandi'),
        isNotNull(filing.sentOn),
        isNotNull(filing.officialRef),
      ),
    )
    .orderBy(asc(filing.companyId), asc(filing.id))
    .all();

/** The work that somebody has entered without the calendar and whose filing tells its tax. */
export const listTaxedWorkByHand = (db: Db, companyIds: readonly string[]) =>
  db
    .select({
      companyId: work.companyId,
      taxType: work.taxType,
      title: work.title,
      periodLabel: work.periodLabel,
      dueDate: work.dueDate,
    })
    .from(filing)
    .innerJoin(work, eq(work.id, filing.workItemId))
    .where(
      and(
        matching(filing, { companyIds }),
        eq(work.status, 'aktif'),
        isNull(work.calendarId),
        isNotNull(filing.accrualMinor),
      ),
    )
    .all();

type FilingVersion = Pick<typeof ofisFilings.$inferSelect, 'id' | 'version'>;

/** A filing as it was written each time, and on which day. */
const filingVersions = (db: Db, { id, version }: FilingVersion) =>
  listHistoryOfTable(db, 'ofis_filings', version > 1 ? [id] : []).map((row) => {
    const then: Partial<typeof ofisFilings.$inferSelect> = JSON.parse(row.payloadJson);
    return { ...then, version: row.version, writtenOn: localDateIso(new Date(row.changedAt)) };
  });

/** The accruals that a filing has had, the oldest first, each with the day on which somebody wrote it. */
export function accrualsOf(
  db: Db,
  filing: FilingVersion & { accrualMinor: number | null; sentOn: string | null },
): { minor: number; on: string }[] {
  const { accrualMinor, sentOn } = filing;
  const written = filingVersions(db, filing).flatMap((then) =>
    typeof then.accrualMinor === 'number' ? { minor: then.accrualMinor, on: then.writtenOn } : [],
  );
  const accruals =
    written.length || accrualMinor === null ? written : [{ minor: accrualMinor, on: sentOn ?? '' }];
  return accruals.filter(({ minor }, index) => minor !== accruals[index - 1]?.minor);
}

/** What a filing told as paid before somebody changed it. */
export const paymentsBefore = (db: Db, filing: FilingVersion) =>
  filingVersions(db, filing).flatMap(({ version, state, paidMinor, paidOn = null }) =>
    version < filing.version && state === 'odendi' && paidMinor ? { minor: paidMinor, on: paidOn } : [],
  );

export const listOfisDocRequests = (db: Db, filter: OfisFilter) =>
  db
    .select()
    .from(ofisDocRequests)
    .where(matching(ofisDocRequests, filter))
    .orderBy(
      asc(ofisDocRequests.clientId),
      asc(ofisDocRequests.periodLabel),
      asc(ofisDocRequests.title),
      asc(ofisDocRequests.id),
    )
    .all();

export const listOfisContracts = (db: Db, filter: OfisFilter) =>
  db
    .select()
    .from(ofisContracts)
    .where(matching(ofisContracts, filter))
    .orderBy(desc(ofisContracts.startsOn), asc(ofisContracts.id))
    .all();

export const listOfisFees = (db: Db, filter: OfisFilter) =>
  db
    .select()
    .from(ofisFees)
    .where(matching(ofisFees, filter))
    .orderBy(desc(ofisFees.dueOn), asc(ofisFees.id))
    .all();

export const listOfisFeePayments = (db: Db, filter: OfisFilter) =>
  db
    .select()
    .from(ofisFeePayments)
    .where(matching(ofisFeePayments, filter))
    .orderBy(asc(ofisFeePayments.paidOn), asc(ofisFeePayments.id))
    .all();

/** Whether an active record refers to this one through the column. */
export const hasActiveChild = (db: Db, status: SQLiteColumn, parent: SQLiteColumn, id: string): boolean =>
  db
    .select({ status })
    .from(parent.table)
    .where(and(eq(parent, id), eq(status, 'aktif')))
    .get() !== undefined;

/** What the record with this id holds in the column that names its parent. */
export const parentIdOf = (db: Db, idColumn: SQLiteColumn, parent: SQLiteColumn, id: string): string =>
  String(db.select({ parent }).from(parent.table).where(eq(idColumn, id)).get()?.parent);
