// Single-entry books.
import {
  and,
  asc,
  eq,
  gt,
  gte,
  inArray,
  isNull,
  like,
  ne,
  or,
  type SQL,
  type SQLWrapper,
  sql,
} from 'drizzle-orm';
import { SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import type { KeptCharge } from '#shared/analiz/defter/import/book/charged-twice.ts';
import type { CountedInvoice } from '#shared/analiz/defter/import/book/paid-invoices.ts';
import type { BookedName } from '#shared/analiz/defter/import/judged/unclear-entries.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import type { Db } from '../../connection.ts';
import {
  analysisRuns,
  bookEntries,
  bookListAnswers,
  bookSummaries,
  gelirGiderOzeti,
  trialBalances,
} from '../../schema/index.ts';
import { inList, ofPeriod, onlyActive, sameOrEmpty, within } from '../conditions.ts';
import { countRows } from '../totals.ts';

export type BookEntryRow = typeof bookEntries.$inferSelect;
export type BookSummaryRow = typeof bookSummaries.$inferSelect;
export type BookListAnswersRow = typeof bookListAnswers.$inferSelect;

interface OfPeriod {
  companyId: string;
  periodId?: string;
}

const READ_AT_ONCE = 2000;

/** In the order of the book. A busy shop's year at once would hold up the window. */
function* entriesInSteps(db: Db, condition: SQL | undefined): Steps<BookEntryRow[]> {
  const { entryDate, createdAt, id } = bookEntries;
  const entries: BookEntryRow[] = [];
  for (let last: BookEntryRow | undefined; ; last = entries.at(-1)) {
    const page = db
      .select()
      .from(bookEntries)
      .where(
        and(
          condition,
          last &&
            sql`(${entryDate}, ${createdAt}, ${id}) > (${last.entryDate}, ${last.createdAt}, ${last.id})`,
        ),
      )
      .orderBy(asc(entryDate), asc(createdAt), asc(id))
      .limit(READ_AT_ONCE)
      .all();
    for (const entry of page) entries.push(entry);
    if (page.length < READ_AT_ONCE) return entries;
    yield;
  }
}

/** What was written into one period, cancelled entries too. What counts of a year tells `bookYearInSteps`. */
export const entriesOfPeriodInSteps = (db: Db, companyId: string, periodId: string): Steps<BookEntryRow[]> =>
  entriesInSteps(db, ofPeriod(bookEntries, companyId, periodId));

/** Whichever of the periods holds them, cancelled entries too. */
export const entriesOfDaysInSteps = (
  db: Db,
  periods: readonly { id: string; companyId: string }[],
  { startDate, endDate }: Days,
): Steps<BookEntryRow[]> => entriesInSteps(db, heldOn(periods, startDate, endDate));

/** What one company's periods hold of some days. */
const heldOn = (
  periods: readonly { id: string; companyId: string }[],
  from: string | undefined,
  to: string,
): SQL | undefined =>
  and(
    eq(bookEntries.companyId, periods[0]?.companyId ?? ''),
    within(bookEntries.entryDate, from, to),
    inList(
      bookEntries.periodId,
      periods.map(({ id }) => id),
    ),
  );

const LEAST_OF_A_LIST = 2;

/** Which of the companies have all these entries in their books, as if the same list had been read there. */
export function companiesWithEntries(
  db: Db,
  companyIds: readonly string[],
  entries: readonly Pick<
    BookEntryRow,
    'entryDate' | 'documentNo' | 'counterparty' | 'description' | 'amountMinor'
  >[],
): Set<string> {
  let found = companyIds;
  // What an office charges all its clients stands in each of their books.
  if (new Set(entries.map(({ amountMinor }) => amountMinor)).size < LEAST_OF_A_LIST) return new Set();
  for (const { entryDate, documentNo, counterparty, description, amountMinor } of entries) {
    if (!found.length) break;
    found = db
      .selectDistinct({ companyId: bookEntries.companyId })
      .from(bookEntries)
      .where(
        and(
          inList(bookEntries.companyId, found),
          eq(bookEntries.entryDate, entryDate),
          eq(bookEntries.amountMinor, amountMinor),
          eq(bookEntries.description, description),
          sameOrEmpty(bookEntries.documentNo, documentNo),
          // The least wage is the same at every employer's.
          sameOrEmpty(bookEntries.counterparty, counterparty),
          eq(bookEntries.status, 'aktif'),
        ),
      )
      .all()
      .map(({ companyId }) => companyId);
  }
  return new Set(found);
}

/** Which companies' newest file of some list had these very bytes. */
export const companiesWithFile = (db: Db, companyIds: readonly string[], sha256: string): Set<string> =>
  new Set(
    db
      .select({ companyId: bookListAnswers.companyId })
      .from(bookListAnswers)
      .where(
        and(
          inList(bookListAnswers.companyId, companyIds),
          sql`instr(${bookListAnswers.choiceJson}, ${sha256}) > 0`,
        ),
      )
      .all()
      .map(({ companyId }) => companyId),
  );

/** By what names a company's entries since a day were booked. */
export const listBookedNames = (db: Db, companyId: string, since: string): BookedName[] =>
  db
    .select({
      kind: bookEntries.kind,
      description: bookEntries.description,
      amountMinor: sql<number>`max(${bookEntries.amountMinor})`,
    })
    .from(bookEntries)
    .where(
      and(
        eq(bookEntries.companyId, companyId),
        gte(bookEntries.entryDate, since),
        onlyActive(bookEntries.status),
      ),
    )
    // Of fixed assets each price.
    .groupBy(
      bookEntries.kind,
      bookEntries.description,
      sql`iif(${bookEntries.kind} = 'demirbas', ${bookEntries.amountMinor}, 0)`,
    )
    .all();

/** Whose names a company's entries bear, but for what the law doesn't deduct. */
export const listParties = (db: Db, companyId: string): string[] =>
  db
    .selectDistinct({ counterparty: bookEntries.counterparty })
    .from(bookEntries)
    .where(
      and(eq(bookEntries.companyId, companyId), ne(bookEntries.kind, 'kkeg'), onlyActive(bookEntries.status)),
    )
    .all()
    .flatMap(({ counterparty }) => counterparty ?? []);

const ofActive = (pick: SQL, column: SQLWrapper) =>
  sql<string>`${pick}(iif(${bookEntries.status} = 'aktif', ${column}, null))`;

interface WrittenMonth {
  first: string;
  last: string;
  firstId: string;
  lastId: string;
  /** When the first of those that no longer count was taken back. */
  cancelled: string | null;
}

/** When a company's entries of each month were written, the first and the last. */
export function writtenByMonth(db: Db, companyId: string): Map<string, WrittenMonth> {
  const month = sql<string>`substr(${bookEntries.entryDate}, 1, 7)`;
  const rows = db
    .select({
      month,
      first: ofActive(sql`min`, bookEntries.createdAt),
      last: ofActive(sql`max`, bookEntries.createdAt),
      firstId: ofActive(sql`min`, bookEntries.id),
      lastId: ofActive(sql`max`, bookEntries.id),
      cancelled: sql<
        string | null
      >`min(iif(${bookEntries.status} = 'iptal', ${bookEntries.updatedAt}, null))`,
    })
    .from(bookEntries)
    .where(eq(bookEntries.companyId, companyId))
    .groupBy(month)
    .having(sql`${ofActive(sql`min`, bookEntries.id)} is not null`)
    .all();
  return new Map(rows.map((row) => [row.month, row]));
}

/** The rents and what else has its withheld tax that were typed by hand since a day. */
export const typedWithTax = (db: Db, companyId: string, since: string): BookEntryRow[] =>
  db
    .select()
    .from(bookEntries)
    .where(
      and(
        eq(bookEntries.companyId, companyId),
        eq(bookEntries.source, 'elle'),
        eq(bookEntries.kind, 'gider'),
        gte(bookEntries.entryDate, since),
        or(gt(bookEntries.withholdingMinor, 0), eq(bookEntries.expenseCategory, 'kira')),
        onlyActive(bookEntries.status),
      ),
    )
    .all();

/** What a company's book has with VAT or withheld tax since a day. */
export const listTaxedEntries = (db: Db, companyId: string, since: string): CountedInvoice[] =>
  db
    .select({
      entryDate: bookEntries.entryDate,
      documentNo: bookEntries.documentNo,
      kind: bookEntries.kind,
      counterparty: bookEntries.counterparty,
      description: bookEntries.description,
      amountMinor: bookEntries.amountMinor,
      vatMinor: bookEntries.vatMinor,
      vatWithheldMinor: bookEntries.vatWithheldMinor,
      withholdingMinor: bookEntries.withholdingMinor,
      collected: bookEntries.collected,
      collectedOn: bookEntries.collectedOn,
    })
    .from(bookEntries)
    .where(
      and(
        eq(bookEntries.companyId, companyId),
        gte(bookEntries.entryDate, since),
        or(
          gt(bookEntries.vatMinor, 0),
          gt(bookEntries.withholdingMinor, 0),
          // Of a gross rent the tax may be paid next year.
          eq(bookEntries.expenseCategory, 'kira'),
        ),
        onlyActive(bookEntries.status),
      ),
    )
    .all();

/** The VAT of a company's sales and purchases since a day, by month and kind. */
export const vatByMonth = (db: Db, companyId: string, since: string) => {
  const month = sql<string>`substr(${bookEntries.entryDate}, 1, 7)`;
  return db
    .select({
      month,
      kind: bookEntries.kind,
      vatMinor: sql<number>`sum(${bookEntries.vatMinor})`,
      vatWithheldMinor: sql<number>`sum(${bookEntries.vatWithheldMinor})`,
    })
    .from(bookEntries)
    .where(
      and(
        eq(bookEntries.companyId, companyId),
        gte(bookEntries.entryDate, since),
        gt(bookEntries.vatMinor, 0),
        onlyActive(bookEntries.status),
      ),
    )
    .groupBy(month, bookEntries.kind)
    .all();
};

/**
 * What a company's book has since a day as costs without a document or a seller that stood on the rows of sales, by month and
 * name.
 */
export const listUnnamedCosts = (db: Db, companyId: string, since: string): KeptCharge[] => {
  const month = sql<string>`substr(${bookEntries.entryDate}, 1, 7)`;
  const counted = and(
    eq(bookEntries.companyId, companyId),
    gte(bookEntries.entryDate, since),
    onlyActive(bookEntries.status),
  );
  const sold = db
    .select({
      sourceRef: bookEntries.sourceRef,
      soldMinor: sql<number>`sum(${bookEntries.amountMinor})`.as('sold_minor'),
    })
    .from(bookEntries)
    .where(and(counted, inArray(bookEntries.kind, [...SALES_KINDS])))
    .groupBy(bookEntries.sourceRef)
    .as('sold');
  return db
    .select({
      month,
      description: bookEntries.description,
      sumMinor: sql<number>`sum(${bookEntries.amountMinor} + ${bookEntries.vatMinor})`,
      soldMinor: sql<number>`sum(${sold.soldMinor})`,
    })
    .from(bookEntries)
    .innerJoin(sold, eq(sold.sourceRef, bookEntries.sourceRef))
    .where(
      and(
        counted,
        eq(bookEntries.kind, 'gider'),
        isNull(bookEntries.documentNo),
        isNull(bookEntries.counterparty),
      ),
    )
    .groupBy(month, bookEntries.description)
    .all();
};

/** Whether a sale before a day bore VAT. */
export const hadVatOnSales = (db: Db, companyId: string, day: string): boolean =>
  db
    .select({ id: bookEntries.id })
    .from(bookEntries)
    .where(
      and(
        eq(bookEntries.companyId, companyId),
        within(bookEntries.entryDate, undefined, addDays(day, -1)),
        inList(bookEntries.kind, SALES_KINDS),
        ne(bookEntries.vatMinor, 0),
        onlyActive(bookEntries.status),
      ),
    )
    .limit(1)
    .get() !== undefined;

/** "Satış", "eski", "kullanılmış" and "ikinci el", in letters that have one case each. */
const MAYBE_OF_ASSET = or(
  ...['sat', 'esk', 'kullan', ' el '].map((word) => like(bookEntries.description, `%${word}%`)),
);

/** What was bought in some days to be used for years, and the sales that may be of such things; cancelled entries too. */
export const listAssetTrades = (
  db: Db,
  periods: readonly { id: string; companyId: string }[],
  { startDate, endDate }: Days,
): BookEntryRow[] =>
  db
    .select()
    .from(bookEntries)
    .where(
      and(
        heldOn(periods, startDate, endDate),
        or(eq(bookEntries.kind, 'demirbas'), and(inList(bookEntries.kind, SALES_KINDS), MAYBE_OF_ASSET)),
      ),
    )
    .orderBy(asc(bookEntries.entryDate), asc(bookEntries.id))
    .all();

/** Income of earlier documents that nobody had paid before a day, and all that was cancelled. */
export const listLateIncome = (
  db: Db,
  periods: readonly { id: string; companyId: string }[],
  day: string,
): BookEntryRow[] =>
  db
    .select()
    .from(bookEntries)
    .where(
      and(
        heldOn(periods, undefined, addDays(day, -1)),
        inList(bookEntries.kind, SALES_KINDS),
        or(
          eq(bookEntries.collected, false),
          gte(bookEntries.collectedOn, day),
          eq(bookEntries.status, 'iptal'),
        ),
      ),
    )
    .orderBy(asc(bookEntries.entryDate), asc(bookEntries.createdAt), asc(bookEntries.id))
    .all();

export const countBookEntries = (db: Db, companyId: string, periodId?: string): number =>
  countRows(db, bookEntries, and(ofPeriod(bookEntries, companyId, periodId), onlyActive(bookEntries.status)));

export const listBookSummaries = (
  db: Db,
  { companyId, periodId, includeArchived }: OfPeriod & { includeArchived?: boolean },
): BookSummaryRow[] =>
  db
    .select()
    .from(bookSummaries)
    .where(
      and(ofPeriod(bookSummaries, companyId, periodId), onlyActive(bookSummaries.status, includeArchived)),
    )
    .orderBy(asc(bookSummaries.periodId), asc(bookSummaries.span))
    .all();

export const findActiveBookSummary = (
  db: Db,
  companyId: string,
  periodId: string,
  span: string,
): BookSummaryRow | undefined =>
  listBookSummaries(db, { companyId, periodId }).find((summary) => summary.span === span);

/** Whether a company's books still have something of some files. */
export const hasEntriesOf = (db: Db, companyId: string, fileNames: readonly string[]): boolean =>
  db
    .select({ id: bookEntries.id })
    .from(bookEntries)
    .where(
      and(
        eq(bookEntries.companyId, companyId),
        onlyActive(bookEntries.status),
        or(...fileNames.map((name) => sql`instr(${bookEntries.sourceRef}, ${name}) = 1`)),
      ),
    )
    .limit(1)
    .get() !== undefined;

export const listAnswersOf = (db: Db, companyId: string) =>
  db.select().from(bookListAnswers).where(eq(bookListAnswers.companyId, companyId)).all();

/** What a company recorded in all its periods; with any record its book type changes only for a reason. */
export const countPeriodRecords = (db: Db, companyId: string): number =>
  countRows(
    db,
    trialBalances,
    and(eq(trialBalances.companyId, companyId), ne(trialBalances.status, 'reddedildi')),
  ) +
  countRows(db, analysisRuns, eq(analysisRuns.companyId, companyId)) +
  countBookEntries(db, companyId) +
  listBookSummaries(db, { companyId }).length;

const { month, gelirRows, giderRows } = gelirGiderOzeti;

/** An accounting program's single-entry book was read, and held anything. */
export const hasReadBook = (db: Db, companyId: string): boolean =>
  countRows(
    db,
    gelirGiderOzeti,
    and(
      eq(gelirGiderOzeti.companyId, companyId),
      onlyActive(gelirGiderOzeti.status),
      eq(month, 0),
      or(gt(gelirRows, 0), gt(giderRows, 0)),
    ),
  ) > 0;
