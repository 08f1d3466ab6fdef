// Which ledger lines stand for some accounts on some days: those of all active ledgers (muavin) together, each once.
import { and, eq, gt, lt, or, type SQL, sql } from 'drizzle-orm';
import type { Steps } from '#shared/data/steps.ts';
import { isWorkingDay } from '#shared/dates/due-day.ts';
import { addDays, daysBetween, localDateIso } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import type { Db } from '../../connection.ts';
import { noteBooks } from '../../noted-books.ts';
import {
  dataSources,
  journalImports,
  type LedgerSource,
  ledgerEntries,
  trialBalances,
} from '../../schema/index.ts';
import { readOnce } from '../known-until-written.ts';
import { companyYears } from '../sirket/fiscal-years.ts';
import { type FiscalPeriodRow, getFiscalPeriod, listFiscalPeriods } from '../sirket/periods.ts';
import { type LedgerBatchDetail, listLedgerBatches } from './ledger-batches.ts';
import { hasLedgerEntries, longestSilence } from './ledger-entries.ts';
import type { CountedUpload } from './ledger-parts.ts';
import {
  type DatedUpload,
  type HeldDays,
  holdsBothSides,
  isCard,
  linesHeldElsewhere,
} from './newer-uploads.ts';
import { silentLedgers } from './silent-days.ts';

export const MUAVIN_DONEM_YOK_NEDENI =
  'Muavin için bir dönem seçilmedi. Üst çubuktan şirketi ve dönemi seçin; seçili dönemin muavini başka dönemden alınmaz.';
export const MUAVIN_YOK_NEDENI =
  'Seçili dönem için muavin yok. Muhasebe programından yevmiye aktarın (muavin yevmiyeden türetilir) ya da yedek yol olarak muavin Excel dosyası yükleyin.';
export const YEVMIYE_KULLANILIYOR = 'Excel muavini yerine programdan gelen yevmiye kullanılıyor.';
const LIRA = 'TRY';

export interface CurrentLedger {
  durum: 'var';
  /** What counts of each upload. The readers and sums of this folder take it as they take a single upload's id. */
  ledger: readonly CountedUpload[];
  /** The newest of the uploads on which it rests, where one has to be named. */
  parti: LedgerBatchDetail;
  /** All of them, the newest first. */
  partiler: readonly LedgerBatchDetail[];
  kaynak: LedgerSource;
  currency: string;
  /** Changes with whatever decides which lines count. */
  basis: string;
  /** The days that the ledgers hold without a gap, up to the last one: a journal holds its period's. */
  held: WholeDays | null;
  /** From the first to the last entry of these days. */
  kapsam: HeldDays | null;
  /** The same of each upload, whatever is missing between them. */
  spans: readonly HeldDays[];
  /** There is a spreadsheet too, which is not used. */
  excelYerineYevmiye: boolean;
  not: string | null;
}

export type GuncelMuavin = CurrentLedger | { durum: 'eksik'; neden: string };

type DateRange = Pick<FiscalPeriodRow, 'startDate' | 'endDate'>;

function overlaps(detail: LedgerBatchDetail, { startDate, endDate }: DateRange): boolean {
  const days = daysOfUpload(detail);
  return days !== null && days.from <= endDate && days.to >= startDate;
}

/** A batch that names its period belongs to no other, whatever its dates. */
function belongsTo(period: FiscalPeriodRow, detail: LedgerBatchDetail): boolean {
  const { periodId } = detail.batch;
  if (periodId !== null || detail.kaynak === 'yevmiye') return periodId === period.id;
  return overlaps(detail, period);
}

const inLira = ({ batch }: LedgerBatchDetail) => batch.currency === LIRA;

/** The newest first. */
export const activeLedgers = (db: Db, companyId: string) =>
  listLedgerBatches(db, { companyIds: null, companyId, kind: 'muavin', ofLivePeriods: true });

/** The period, when it is the company's. */
export function donemOf(db: Db, companyId: string, periodId: string): FiscalPeriodRow | undefined {
  const period = getFiscalPeriod(db, periodId);
  return period?.companyId === companyId ? period : undefined;
}

/** The single ledgers of a period among which a user may choose: the derived ones first, then those in lira. */
export function listDonemMuavinleri(db: Db, companyId: string, periodId: string): LedgerBatchDetail[] {
  const period = donemOf(db, companyId, periodId);
  if (!period) return [];
  const own = activeLedgers(db, companyId).filter((ledger) => belongsTo(period, ledger));
  const sheets = own.filter(({ kaynak }) => kaynak === 'excel');
  return [
    ...own.filter(({ kaynak }) => kaynak === 'yevmiye'),
    ...sheets.filter(inLira),
    ...sheets.filter((ledger) => !inLira(ledger)),
  ];
}

interface Upload extends DatedUpload {
  detail: LedgerBatchDetail;
  /** The last day up to which nothing is missing: vouchers may be dated ahead, and a backup is older than its reading. */
  wholeTo: string;
}

/** The last day that each journal's reading holds, as its trial balance tells. */
function readUntil(db: Db, companyId: string): ReadonlyMap<string | null, string | null> {
  const until = sql<
    string | null
  >`coalesce(json_extract(${trialBalances.sourceInfoJson}, '$.held.until'), json_extract(${trialBalances.sourceInfoJson}, '$.held.endDate'))`;
  const rows = db
    .select({ id: journalImports.id, until })
    .from(journalImports)
    .innerJoin(trialBalances, eq(trialBalances.id, journalImports.trialBalanceId))
    .where(eq(journalImports.companyId, companyId))
    .all();
  return new Map(rows.map((row) => [row.id, row.until]));
}

/** From its first to its last entry, or as its title states. */
export function daysOfUpload({ batch }: Pick<LedgerBatchDetail, 'batch'>): HeldDays | null {
  const { periodStart, periodEnd, statedStart, statedEnd } = batch;
  const [from, to] = [statedStart ?? periodStart, statedEnd ?? periodEnd];
  return from && to ? { from, to } : null;
}

/** A file holds the days that it states. A journal holds its period's, up to its last entry if it was read before the end. */
function daysOf(detail: LedgerBatchDetail, period: DateRange | undefined): HeldDays | null {
  const { periodStart, periodEnd, createdAt } = detail.batch;
  const stated = daysOfUpload(detail);
  if (!period || (stated && detail.kaynak === 'excel')) return stated;
  const isOver = localDateIso(new Date(createdAt)) > period.endDate;
  return {
    from: periodStart && periodStart < period.startDate ? periodStart : period.startDate,
    to: isOver || !periodEnd ? period.endDate : periodEnd,
  };
}

/** The one that goes before the others first: the program's own journals, then the newest. */
const uploadsOfCompany = readOnce((db, companyId: string): readonly Upload[] => {
  const periods = new Map(
    listFiscalPeriods(db, companyId, { includeArchived: true }).map((period) => [period.id, period]),
  );
  // A company that has changed its program brings files from then on.
  const ofArchivedSources = new Set(
    db
      .select({ id: journalImports.id })
      .from(journalImports)
      .innerJoin(dataSources, eq(dataSources.id, journalImports.dataSourceId))
      .where(and(eq(journalImports.companyId, companyId), eq(dataSources.status, 'arsiv')))
      .all()
      .map(({ id }) => id),
  );
  const readings = readUntil(db, companyId);
  const uploads = activeLedgers(db, companyId).flatMap((detail): Upload[] => {
    const { id, periodId, journalImportId } = detail.batch;
    const days = daysOf(detail, periods.get(periodId ?? ''));
    const isOwnJournal = detail.kaynak === 'yevmiye' && !ofArchivedSources.has(journalImportId ?? '');
    return days
      ? [{ id, days, isOwnJournal, detail, wholeTo: readings.get(journalImportId) ?? days.to }]
      : [];
  });
  const journals = uploads.filter(({ isOwnJournal }) => isOwnJournal);
  const inOrder = [...journals, ...uploads.filter(({ isOwnJournal }) => !isOwnJournal)];
  // On a journal's days nothing else counts.
  return inOrder.filter(
    ({ days, detail }, place) =>
      !journals.some(
        (journal, before) =>
          before < place &&
          journal.detail.batch.currency === detail.batch.currency &&
          journal.days.from <= days.from &&
          journal.days.to >= days.to,
      ),
  );
});

export interface LedgerQuestion {
  companyId: string;
  /** The beginnings of the accounts that are read; without any all of them. */
  accounts: readonly string[];
  /** Without a first day, all that came before. */
  from?: string | undefined;
  until: string;
  /** Without one the lira counts where it is there, else the currency that is. */
  currency?: string | null | undefined;
}

const isHeld = (days: HeldDays, { from = '', until }: LedgerQuestion) =>
  days.from <= until && days.to >= from;

/**
 * The uploads of these days and accounts, the newest first, but for those that the program's own journal replaces
 * whole. Whoever only has to know whether there is a newer one needn't work out what counts of each.
 */
export function ledgersOf(db: Db, question: LedgerQuestion): LedgerBatchDetail[] {
  const { companyId, accounts, currency } = question;
  return uploadsOfCompany(db, companyId)
    .filter(({ days, detail }) => isHeld(days, question) && (!currency || detail.batch.currency === currency))
    .filter(({ id }) => !accounts.length || hasLedgerEntries(db, id, accounts))
    .map(({ detail }) => detail)
    .sort(newest);
}

/** The uploads on which a period's current ledger may rest, the newest first. */
export function periodLedgers(db: Db, companyId: string, periodId: string): LedgerBatchDetail[] {
  const period = donemOf(db, companyId, periodId);
  if (!period) return [];
  const question = { companyId, accounts: [], from: period.startDate, until: period.endDate };
  const [currency] = ledgerCurrencies(db, question);
  return ledgersOf(db, { ...question, currency });
}

/** Whether the program's journal is read in place of a spreadsheet. */
export const usesJournalForSheets = (
  used: readonly LedgerBatchDetail[],
  all: readonly LedgerBatchDetail[],
): boolean =>
  used.some(({ kaynak }) => kaynak === 'yevmiye') &&
  all.some(({ kaynak, batch }) => kaynak === 'excel' && !used.some((other) => other.batch.id === batch.id));

/** In which currencies there are ledgers of these accounts and days, the lira first, then the newest. */
export function ledgerCurrencies(db: Db, question: LedgerQuestion): string[] {
  const found = ledgersOf(db, question).map(({ batch }) => batch.currency);
  return [...new Set([...found.filter((currency) => currency === LIRA), ...found])];
}

/** Of balances also what comes later is there: whoever reads them tells how much that is. */
const isOutside = ({ from, until }: LedgerQuestion): SQL | undefined =>
  from === undefined ? undefined : or(lt(ledgerEntries.txDate, from), gt(ledgerEntries.txDate, until));

/** For `sort`. */
const newest = (a: LedgerBatchDetail, b: LedgerBatchDetail) =>
  b.batch.createdAt.localeCompare(a.batch.createdAt) || b.batch.id.localeCompare(a.batch.id);

/** Monthly files seldom end and begin on the very days of their month; some carry forward on the last day before it. */
const DAYS_AT_MONTHS_TURN = 7;

/** Whether nothing is missing between a last and a next first day. */
export function follow(last: string, next: string, areFiles = true): boolean {
  const days = daysBetween(last, next) ?? 0;
  if (days <= 1 || (areFiles && days <= DAYS_AT_MONTHS_TURN && monthOf(last) !== monthOf(addDays(next, 1))))
    return true;
  for (let day = addDays(last, 1); day < next; day = addDays(day, 1)) if (isWorkingDay(day)) return false;
  return true;
}

/** The first of the wanted days that aren't there; days without work are no gap. */
export function missingDays(held: HeldDays, wanted: HeldDays): HeldDays | null {
  const { from, to } = held;
  if (from > wanted.from && !follow(addDays(wanted.from, -1), from, false))
    return { from: wanted.from, to: from > wanted.to ? wanted.to : addDays(from, -1) };
  const next = addDays(wanted.to, 1);
  return to < wanted.to && !follow(to, next, false) ? { from: addDays(to, 1), to: wanted.to } : null;
}

export interface WholeDays extends HeldDays {
  /** The last day that is there before a gap. */
  before?: string;
}

/**
 * The days up to the last one that are there without a gap. `endsYear` tells of an upload whether it may be all that a
 * year had before the next one begins.
 */
function wholeDays(
  spans: readonly (HeldDays & { id: string })[],
  endsYear: (id: string, last: string, next: string) => boolean,
): WholeDays | null {
  const [first, ...others] = spans.toSorted((a, b) => a.from.localeCompare(b.from));
  if (!first) return null;
  let { id, from, to } = first;
  let before: string | undefined;
  for (const next of others) {
    if (!follow(to, next.from) && !endsYear(id, to, next.from)) [before, from] = [to, next.from];
    if (next.to > to) ({ id, to } = next);
  }
  return { from, to, ...(before && { before }) };
}

/** The file of the month before or after tells that nothing moved between the two. */
function withSilentEdges(
  held: WholeDays | null,
  { from: first, until: last }: LedgerQuestion,
  uploads: readonly Upload[],
  isTelling: (upload: Upload) => boolean,
): WholeDays | null {
  if (!held || !first) return held;
  const isTold = (isNext: (upload: Upload) => boolean) =>
    uploads.some((upload) => isNext(upload) && isTelling(upload));
  const isBegun =
    first < held.from && isTold(({ days, wholeTo }) => days.to < first && follow(wholeTo, held.from));
  const isEnded = held.to < last && isTold(({ days }) => days.from > last && follow(held.to, days.from));
  return { ...held, from: isBegun ? first : held.from, to: isEnded ? last : held.to };
}

/** Whether books that seldom move have only been silent until a fiscal year's end, as they were before. */
const endsYearOf =
  (db: Db, companyId: string) =>
  (id: string, last: string, next: string): boolean => {
    const { startDate } = companyYears(db, companyId).fiscalYearAt(next);
    return (
      last < startDate &&
      !missingDays({ from: next, to: next }, { from: startDate, to: next }) &&
      longestSilence(db, id) >= (daysBetween(last, startDate) ?? 0)
    );
  };

/**
 * Which ledger lines stand for these accounts on these days, in one currency. A newer upload replaces what it itself
 * holds and hides nothing else.
 */
export function* currentLedger(db: Db, question: LedgerQuestion): Steps<CurrentLedger | null> {
  const { companyId, accounts } = question;
  const [usual = LIRA] = ledgerCurrencies(db, question);
  const currency = question.currency ?? usual;
  const ofCompany = uploadsOfCompany(db, companyId);
  const all = ofCompany.filter(({ detail }) => detail.batch.currency === currency);
  const isWhole = ({ id }: DatedUpload) =>
    all.some(({ detail }) => detail.batch.id === id && holdsBothSides(db, detail.batch));
  const ofDays = all.filter(({ days }) => isHeld(days, question));
  const basis = JSON.stringify(all.map(({ id, days, isOwnJournal }) => [id, days, isOwnJournal]));
  const elsewhere = yield* linesHeldElsewhere(db, all, basis, isWhole);
  const counted = ofDays.map((upload) => ({
    ...upload,
    lines: { batchId: upload.id, without: or(elsewhere.get(upload.id), isOutside(question)) },
  }));
  const found = counted.filter(({ lines }) => !accounts.length || hasLedgerEntries(db, [lines], accounts));
  const used = found.length ? found : counted.slice(0, 1);
  const partiler = used.map(({ detail }) => detail).sort(newest);
  const [parti] = partiler;
  if (!parti) return null;
  // One customer's card tells nothing of the others.
  const holding = ofDays.filter(({ id }) => !accounts.length || hasLedgerEntries(db, id, accounts));
  const ofMany = holding.filter(({ id }) => !isCard(db, id));
  const telling = ofMany.length ? ofMany : used;
  const spans = telling.map(({ id, detail, days }) => ({ id, ...(daysOfUpload(detail) ?? days) }));
  const endsYear = endsYearOf(db, companyId);
  const heldBy = (uploads: readonly Upload[]) =>
    wholeDays(
      uploads.map(({ id, days, wholeTo }) => ({ id, from: days.from, to: wholeTo })),
      endsYear,
    );
  const ownDays = withSilentEdges(
    heldBy(telling),
    question,
    all,
    ({ id }) => (!accounts.length || hasLedgerEntries(db, id, accounts)) && !isCard(db, id),
  );
  const lira = ofCompany.filter((upload) => isHeld(upload.days, question) && inLira(upload.detail));
  const isLacking = ({ days }: Upload) =>
    !ownDays || ownDays.before !== undefined || days.from < ownDays.from || days.to > ownDays.to;
  const silent = currency !== LIRA && lira.some(isLacking) ? silentLedgers(db, lira, holding, accounts) : [];
  const excelYerineYevmiye = usesJournalForSheets(
    partiler,
    activeLedgers(db, companyId).filter(
      (ledger) =>
        ledger.batch.currency === currency &&
        overlaps(ledger, { startDate: question.from ?? '', endDate: question.until }),
    ),
  );
  return {
    durum: 'var',
    ledger: used.map(({ lines }) => lines),
    parti,
    partiler,
    kaynak: parti.kaynak,
    currency,
    basis,
    held: silent.length ? heldBy([...telling, ...silent]) : ownDays,
    kapsam: wholeDays(spans, endsYear),
    spans,
    excelYerineYevmiye,
    not: excelYerineYevmiye ? YEVMIYE_KULLANILIYOR : null,
  };
}

/** Of whoever tells what these ledgers hold: a report that is saved says when they were read anew. */
export const noteLedgers = ({ partiler }: Pick<CurrentLedger, 'partiler'>): void =>
  noteBooks(...partiler.map(({ batch }) => batch.id));

/** What the ledgers in lira hold of some days; none where they have no entry of the accounts. */
export function* liraLedger(
  db: Db,
  days: { companyId: string; from: string; until: string },
  accounts: readonly string[] = [],
): Steps<CurrentLedger['ledger'] | null> {
  const current = yield* currentLedger(db, { ...days, accounts: [], currency: LIRA });
  if (!current || (accounts.length && !hasLedgerEntries(db, current.ledger, accounts))) return null;
  noteLedgers(current);
  return current.ledger;
}

/** `accounts` are the codes, or beginnings of codes, that are read. */
export function* guncelMuavin(
  db: Db,
  companyId: string,
  periodId: string | null,
  accounts: readonly string[],
  currency?: string,
): Steps<GuncelMuavin> {
  if (!periodId) return { durum: 'eksik', neden: MUAVIN_DONEM_YOK_NEDENI };
  const period = donemOf(db, companyId, periodId);
  const found =
    period &&
    (yield* currentLedger(db, {
      companyId,
      accounts,
      from: period.startDate,
      until: period.endDate,
      currency,
    }));
  return found ?? { durum: 'eksik', neden: MUAVIN_YOK_NEDENI };
}

/** For whoever holds the ledger against books in lira. */
export function* guncelTlMuavin(
  db: Db,
  companyId: string,
  periodId: string | null,
  accounts: readonly string[],
): Steps<GuncelMuavin> {
  const found = yield* guncelMuavin(db, companyId, periodId, accounts, LIRA);
  if (found.durum === 'var') return found;
  const other = yield* guncelMuavin(db, companyId, periodId, accounts);
  if (other.durum === 'eksik') return other;
  return {
    durum: 'eksik',
    neden: `Seçili dönemin muavini ${other.currency} cinsinden; TL defterlerle karşılaştırılamaz. TL muavin yükleyin ya da muhasebe programından yevmiye aktarın.`,
  };
}

/** A ledger in a list from which users choose. */
export const etiketOf = ({ kaynak, fileName }: LedgerBatchDetail): string =>
  kaynak === 'yevmiye' ? `Programdan · ${fileName}` : fileName;
