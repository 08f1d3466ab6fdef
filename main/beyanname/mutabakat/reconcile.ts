/*
 * Compares one stored invoice list with the ledger of its company and builds the result shown to
 * the user. The exported generators first check access, list and ledger, then cut the requested
 * days twice: to the months of the list, and from there to the months the ledger covers. Ledger
 * lines become candidate movements, list rows become invoices, and both go to the matcher along
 * with invoices of earlier days and bookings of later ones. What the matching leaves over then
 * feeds the declaration test, the notes and the warnings. The order matters, because later reads
 * are narrowed by the document numbers that earlier reads left open.
 */
import { z } from 'zod';
import { numberOf } from '#shared/belge/muavin/entry.ts';
import { numaraKatla } from '#shared/beyanname/efatura/merge.ts';
import {
  bookedOf,
  type FaturaSatiri,
  MUTABAKAT_DOSYA_TURLERI,
  TOLERATED_MINOR,
} from '#shared/beyanname/mutabakat/invoice-list.ts';
import { bookedTwice, withSecondBookings } from '#shared/beyanname/mutabakat/matching/booked-twice.ts';
import {
  declarationTest,
  NO_DECLARATION_TEST,
} from '#shared/beyanname/mutabakat/matching/declaration-test.ts';
import {
  type Invoice,
  invoicesOf,
  type LedgerLine,
  type Movement,
  movementsOf,
  withoutTakenBack,
} from '#shared/beyanname/mutabakat/matching/documents.ts';
import { openNumbersOf } from '#shared/beyanname/mutabakat/matching/exports.ts';
import {
  BOOKING_DELAY_DAYS,
  type BookedElsewhere,
  eslestirMutabakat,
  type Pairs,
} from '#shared/beyanname/mutabakat/matching/match.ts';
import { outcomeOf } from '#shared/beyanname/mutabakat/matching/outcome.ts';
import {
  type Amounts,
  type BookedByNumber,
  leftOver,
  paidAtOnce,
  totalsByNumber,
  unnumberedVat,
  untoldByVat,
  vatByNumber,
  vatSums,
} from '#shared/beyanname/mutabakat/matching/paid-at-once.ts';
import type { Eslestirme, MutabakatSonucu } from '#shared/contracts/beyanname/mutabakat-sonucu.ts';
import { forEachInSteps, type Steps } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { addMonths, monthEnd, monthKey, monthOf } from '#shared/dates/months.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { src } from '#shared/money/source-ref.ts';
import { lastDayOfMonth, monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { type ChosenLedger, namedMuavin } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { carriedVouchersInSteps } from '../../db/stores/belge/carried-vouchers.ts';
import { currentLedger, etiketOf, MUAVIN_YOK_NEDENI } from '../../db/stores/belge/current-ledger.ts';
import {
  hasLedgerEntries,
  type LedgerEntryRow,
  type LedgerSlice,
  ledgerEntriesOfAmounts,
} from '../../db/stores/belge/ledger-entries.ts';
import {
  getReconciliationFile,
  type ReconciliationFileHead,
} from '../../db/stores/beyanname/reconciliation-files.ts';
import type { HandlerContext } from '../../router/context.ts';
import { readLedgerSlice, unlistedPurchases } from '../ledger-movements.ts';
import { beyanAylari } from './declared-months.ts';
import { readListRows } from './list-rows.ts';
import { invoicesInUse, isPurchases, olderInvoices } from './lists-in-use.ts';

/**
 * Both ends belong to the range. The dates are ISO strings, so plain string comparison and sorting
 * put them in calendar order.
 */
interface Days {
  from: string;
  to: string;
}
/**
 * Days and ledger without an account, so that the same part can be read for the party account, the
 * VAT account and the other side's accounts in turn.
 */
type LedgerPart = Omit<LedgerSlice, 'accountPrefix'>;

type Booked = ReturnType<typeof bookedOf>;
const sumOfCredits = (lines: readonly { creditMinor: number }[]) =>
  lines.reduce((sum, { creditMinor }) => sum + creditMinor, 0);

/**
 * Caps the list's own warnings and the hints about opening entries separately, so a result can
 * name up to this many of both.
 */
const NAMED_WARNINGS = 5;
const LIRA = 'TRY';

/** The calendar's, by which the law counts the deduction of VAT. */
const yearOf = (date: string) => Number(date.slice(0, 4));

/**
 * Builds the months of the calendar years touched, then cuts both ends by string comparison. From
 * 2023-11-15 to 2024-02-10 there are 24 months at first, of which 2023-11, 2023-12, 2024-01 and
 * 2024-02 stay.
 */
export function monthsOf({ from, to }: Days): string[] {
  const [first, last] = [Number(from.slice(0, 4)), Number(to.slice(0, 4))];
  return Array.from({ length: last - first + 1 }, (_, index) => monthsOfPeriod(String(first + index)))
    .flat()
    .filter((month) => month >= monthOf(from) && month <= monthOf(to));
}

/** The days that lie in a book's months, too: what it has in none of them would all be reported as missing. */
function comparedDays(
  { from: first, to: last }: Days,
  { periodStart, periodEnd }: Pick<ReconciliationFileHead, 'periodStart' | 'periodEnd'>,
): Days {
  // The later of the two starts wins. A book that starts on 2024-02-15 counts from 2024-02-01,
  // while a request from 2024-02-20 stays as it is. Without a period start the fallback is the
  // first day of the request's own month, which cannot be later than the request.
  const from = [first, `${monthOf(periodStart ?? first)}-01`].sort().at(-1) ?? first;
  // Sorted upwards, the first entry is the earlier end; the book's last month counts to its last
  // day. If request and book do not overlap, `from` ends up after `to`, no row lies within, and
  // the caller turns that into an error.
  const [to = last] = [last, lastDayOfMonth(monthOf(periodEnd ?? last))].sort();
  return { from, to };
}

/**
 * Takes the range first and the row second, so that it can be handed straight to `filter` and
 * `some`.
 */
const isWithin =
  ({ from, to }: Days) =>
  ({ tarih }: FaturaSatiri): boolean =>
    tarih >= from && tarih <= to;

/**
 * A list that does not exist and one of another company give the same answer: the missing file has
 * an undefined company, which differs from the requested one. The archive check comes after, so it
 * tells nothing about other companies' lists.
 */
function requireList(db: Db, { companyId, dosyaId }: Eslestirme): ReconciliationFileHead {
  const file = getReconciliationFile(db, dosyaId);
  if (file?.companyId !== companyId) throw new ZvError('BULUNAMADI', bulunamadiIletisi('e-Fatura listesi'));
  if (file.status !== 'aktif') throw fieldError('dosyaId', 'Bu liste arşivde. Etkin bir liste seçin.');
  return file;
}

/** An upload that the user names, or what all ledgers hold of the compared days. */
function* requireLedger(
  db: Db,
  { companyId, muavinBatchId, hesapOneki, baslangic: from, bitis: until }: Eslestirme,
): Steps<ChosenLedger> {
  if (muavinBatchId) {
    // A ledger named by the user is checked for its currency here, because the lookup by days
    // below, which asks for lira itself, is skipped for it.
    const named = namedMuavin(db, companyId, muavinBatchId);
    if (named.currency === LIRA) return named;
    throw fieldError(
      'muavinBatchId',
      `Bu muavin ${named.currency} cinsinden; fatura listesi TL’dir. TL muavin seçin.`,
    );
  }
  const found = yield* currentLedger(db, { companyId, accounts: [], from, until, currency: LIRA });
  if (!found) throw fieldError('muavinBatchId', MUAVIN_YOK_NEDENI);
  const { partiler, parti } = found;
  // Only names the upload shown in the result: the first one with entries under the requested
  // account, else the default one. The ledger that is read stays the whole of what was found.
  const detail = partiler.find(({ batch }) => hasLedgerEntries(db, batch.id, [hesapOneki])) ?? parti;
  return { ...found, detail };
}

/** Until the end of the year after an invoice's own its VAT may be deducted (KDVK md. 29/3). */
export const lastBookingDay = (date: string): string => monthEnd(monthKey(yearOf(date) + 1, 12));

/** What was booked after the compared days, also in the next year's ledger. A ledger that the user names is read alone. */
function* laterLedger(
  db: Db,
  { companyId, muavinBatchId }: Eslestirme,
  { ledger, kapsam }: ChosenLedger,
  { to }: Days,
): Steps<LedgerPart & { heldTo: string | undefined }> {
  // Starts the day after the compared days, so nothing is read twice. For an end of 2024-03-31
  // this gives 2024-04-01 to 2025-12-31.
  const days = { from: addDays(to, 1), to: lastBookingDay(to) };
  const heldTo = kapsam?.to;
  // To learn that a ledger holds nothing of these days, all of it would be read at a stretch.
  if (muavinBatchId) return { ...days, ledger: kapsam && kapsam.to < days.from ? [] : ledger, heldTo };
  // Asked anew for the later days, since the ledger chosen for the compared days need not hold
  // them.
  const question = { companyId, accounts: [], from: days.from, until: days.to, currency: LIRA };
  const found = yield* currentLedger(db, question);
  // If no later ledger is found, the end of the chosen one still tells how far the books go, which
  // `withLateExports` needs.
  return { ...days, ledger: found?.ledger ?? [], heldTo: found?.kapsam?.to ?? heldTo };
}

/**
 * Goods of an export may still leave, all or some, and are sold on that day, while the books end before the month after the
 * invoice's is over.
 */
const withLateExports = (invoices: readonly Invoice[], heldTo: string | undefined): Invoice[] =>
  invoices.map((invoice) => {
    const { isExport, tarih } = invoice;
    // An export invoice of 2024-03-20 has until 2024-04-30. Books that end on 2024-04-15 leave it
    // open, books that reach 2024-04-30 do not. With an unknown end no invoice is marked.
    const mayStillLeave = isExport && heldTo !== undefined && heldTo < monthEnd(addMonths(monthOf(tarih), 1));
    // Marks a copy and leaves the given invoice alone. Pairs are looked up by the invoice object,
    // so the steps after this one must go on with the returned array and not with the one passed
    // in.
    return mayStillLeave ? { ...invoice, mayStillLeave } : invoice;
  });

/**
 * Returns and invoices of earlier days are left out, as is whatever the first matching found in
 * the books. Needs the pairs of a finished matching, hence its place between the two runs.
 */
const notYetLeft = (invoices: readonly Invoice[], pairs: Pairs) =>
  new Set(
    invoices.filter(
      (invoice) => invoice.mayStillLeave && invoice.minor > 0 && !invoice.isNextTo && !pairs.has(invoice),
    ),
  );

/**
 * Stored warnings of another shape become an empty list, so that they cannot stop the
 * reconciliation.
 */
const listWarningsSchema = z.array(z.object({ rowNo: z.number(), message: z.string() })).catch([]);

function warningsOf(
  file: ReconciliationFileHead,
  stored: readonly FaturaSatiri[],
  held: Days | null,
  days: Days,
): string[] {
  // Without a known ledger range the compared days stand in for it, and then nothing falls short.
  const { from, to } = held ?? days;
  // Compares months, not days: a ledger whose last entry is of 2024-03-28 does not fall short of
  // 2024-03-31.
  const fallsShort = monthOf(from) > monthOf(days.from) || monthOf(to) < monthOf(days.to);
  const own = listWarningsSchema.parse(parseJson(file.warningsJson));
  // The stored row count less the rows that could be read, over the whole list and not just the
  // compared days. Only XML lists are counted this way.
  const archived = file.format === 'xml' ? file.rowCount - stored.length : 0;
  // The list's own warnings come last and are cut: of 7, five are quoted and the closing line
  // counts the other 2. A row number of 0 leaves the row out of the text.
  return [
    ...(archived
      ? [`Listedeki ${archived} fatura, XML kaydı arşive alındığı için mutabakata katılmadı.`]
      : []),
    ...(fallsShort
      ? [
          `Muavin yalnız ${formatDate(from)} – ${formatDate(to)} aralığını kapsıyor; diğer ayların faturaları onunla karşılaştırılmadı.`,
        ]
      : []),
    ...own
      .slice(0, NAMED_WARNINGS)
      .map(({ rowNo, message }) => `Liste${rowNo ? `, ${rowNo}. satır` : ''}: ${message}`),
    ...(own.length > NAMED_WARNINGS
      ? [`Liste okunurken ${own.length - NAMED_WARNINGS} uyarı daha verilmişti.`]
      : []),
  ];
}

function declarationNotes(rows: readonly FaturaSatiri[], { from, to }: Days): string[] {
  // Either end can cut a month: 2024-01-01 to 2024-01-31 does not, 2024-01-01 to 2024-01-30 does.
  const cutsMonth = !from.endsWith('-01') || to !== lastDayOfMonth(monthOf(to));
  // Conditions that do not hold leave `false` in the array, which the filter removes. Returns are
  // excluded from the last condition, so a return without VAT brings up the note on returns alone.
  return [
    cutsMonth && 'Tarih aralığı bir ayı ortasından bölüyor; beyan edilen matrah ayın tamamına aittir.',
    rows.some(({ iade }) => iade) &&
      'İade faturaları beyan karşılaştırmasına katılmadı; beyannamede matrahın dışında gösterilirler.',
    rows.some(({ iade, matrahDisi }) => matrahDisi && !iade) &&
      'KDV hesaplanmayan faturalar (ihracat ve istisnalar) beyan karşılaştırmasına katılmadı; beyannamede matrahın dışında gösterilirler.',
  ].filter((note) => typeof note === 'string');
}

/** Whoever returns goods issues the invoice, so a list's returns belong to the other side's accounts. */
const RETURNS_ELSEWHERE = {
  sales: {
    prefix: '320',
    own: { prefix: '120', vat: '391' },
    note: 'Satış listesindeki iade faturaları satıcılara kesilmiştir; 320 hesaplarında da arandı.',
  },
  purchases: {
    prefix: '120',
    own: { prefix: '320', vat: '191' },
    note: 'Alış listesindeki iade faturaları müşterilerden gelmiştir; 120 hesaplarında da arandı.',
  },
};

/** What a list may be booked as: its invoices under the account, and its returns on the other side's accounts, too. */
function* candidatesOf(
  db: Db,
  rows: readonly FaturaSatiri[],
  slice: LedgerPart,
  prefixes: { own: string; returns: string },
  { isNextTo = false, isWanted }: { isNextTo?: boolean; isWanted?: (entry: LedgerEntryRow) => boolean } = {},
) {
  // Without `isWanted` the slice is read unfiltered; with it, only entries that pass become
  // movements.
  const lines = yield* readLedgerSlice(db, { ...slice, accountPrefix: prefixes.own }, isWanted);
  // Needed for supplier accounts only: there, bookings can come from documents that the purchase
  // lists do not contain, and the notes later count these by kind.
  const unlistedOf = prefixes.own.startsWith('320') ? yield* unlistedPurchases(db, slice.ledger) : undefined;
  const movements = yield* movementsOf(lines, prefixes.own, { isNextTo, unlistedOf });
  // The other side is read only if the rows have a return to look for. If the requested account
  // already lies under that prefix, its returns are among the movements, and a second read would
  // double them.
  if (!rows.some(({ iade }) => iade) || prefixes.own.startsWith(prefixes.returns)) return movements;
  const others = yield* readLedgerSlice(db, { ...slice, accountPrefix: prefixes.returns }, isWanted);
  // Positive amounts on the other side's accounts are that side's ordinary invoices and would
  // offer false matches, so only negative ones are kept.
  const returns = (yield* movementsOf(others, prefixes.returns, { isNextTo })).filter(
    ({ minor }) => minor < 0,
  );
  return [...movements, ...returns];
}

/** Those of the days before, which may be booked in the compared days; older ones only where a booking bears their number. */
function* invoicesBefore(
  db: Db,
  file: ReconciliationFileHead,
  stored: readonly FaturaSatiri[],
  { from }: Days,
  numbers: readonly string[],
  accountPrefix: string,
) {
  const isSales = !isPurchases(file);
  // The window ends the day before the compared days, and is as long as the delay within which a
  // booking can be matched without its number.
  const before = { from: addDays(from, -BOOKING_DELAY_DAYS.value), to: addDays(from, -1) };
  const ofList = stored.filter(({ tarih }) => tarih >= before.from && tarih <= before.to);
  const { own, beside } = yield* invoicesInUse(db, file, ofList, before);
  // Reaches back to January of the previous year, the mirror image of `lastBookingDay`: for
  // compared days from 2024-04-01 it begins on 2023-01-01. It stops right before the window above,
  // so no invoice comes from both.
  const older = { from: `${monthKey(yearOf(from) - 1, 1)}-01`, to: addDays(before.from, -1) };
  const late = yield* olderInvoices(db, file, older, numbers);
  // The mark tells later steps that these invoices are not of the compared days; `notYetLeft`, for
  // one, passes over them.
  return yield* invoicesOf([...own, ...beside, ...late], { isSales, accountPrefix, isNextTo: true });
}

/** The older invoices that the books had before the compared days: what bears their number now is a second booking, no late one. */
function* olderBookedTwice(
  db: Db,
  { companyId, muavinBatchId }: Eslestirme,
  { from, ledger }: LedgerPart,
  older: readonly Invoice[],
  now: { movements: readonly Movement[]; vatLines: readonly LedgerEntryRow[] },
  accounts: { party: string; vat: string | null; isSales: boolean },
): Steps<ReadonlySet<Invoice>> {
  // Numbers borne by the bookings of the compared days, on the party account as well as on the VAT
  // account, since an invoice paid at once may show up on the latter alone.
  const borne = new Set<string>();
  yield* forEachInSteps(now.movements, ({ number }) => void borne.add(number));
  yield* forEachInSteps(now.vatLines, (line) => void borne.add(numaraKatla(numberOf(line))));
  // An invoice without a number cannot be claimed, even if some booking has none either.
  const claimed = older.filter(({ number }) => number && borne.has(number));
  const [first] = claimed.map(({ tarih }) => tarih).sort();
  // With nothing claimed, the earlier ledger is not read at all.
  if (!first) return new Set();
  // From the month of the oldest claimed invoice to the day before the compared days. If that
  // invoice is of 2023-11-20 and the days begin on 2024-02-01, this is 2023-11-01 to 2024-01-31.
  const days = { from: `${monthOf(first)}-01`, to: addDays(from, -1) };
  const question = { companyId, accounts: [], from: days.from, until: days.to, currency: LIRA };
  // A ledger named by the user is read alone here too; otherwise the earlier days get a lookup of
  // their own, as they may lie in another ledger.
  const slice = {
    ...days,
    ledger: muavinBatchId ? ledger : ((yield* currentLedger(db, question))?.ledger ?? []),
  };
  const numbers = new Set(claimed.map(({ number }) => number));
  // Booked numbers are folded before the comparison, as the invoices' numbers are; raw ones could
  // miss over mere spelling.
  const isWanted = (entry: LedgerEntryRow) => numbers.has(numaraKatla(numberOf(entry)));
  const lines = yield* readLedgerSlice(db, { ...slice, accountPrefix: accounts.party }, isWanted);
  const before = {
    movements: yield* movementsOf(lines, accounts.party),
    vatLines: accounts.vat
      ? yield* readLedgerSlice(db, { ...slice, accountPrefix: accounts.vat }, isWanted)
      : [],
  };
  return yield* bookedTwice(claimed, before, now, accounts.isSales);
}

/** A voucher's number has no letters. */
const mayBeInvoices = (number: string) => /[A-Z]/.test(number);

/** Numbers of bookings that none of the invoices bears. What was paid at once has its number on the VAT account alone. */
function* openNumbers(
  movements: readonly Movement[],
  vatLines: readonly LedgerEntryRow[],
  invoices: readonly Invoice[],
): Steps<string[]> {
  const own = new Set<string>();
  yield* forEachInSteps(invoices, ({ number }) => void own.add(number));
  const open = new Set<string>();
  // Compared by the folded number but collected as written in the booking. Amounts of zero or less
  // are passed over, so payments and returns do not call for older invoices.
  yield* forEachInSteps(movements, ({ minor, number, belgeNo }) => {
    if (minor > 0 && number && belgeNo && !own.has(number)) open.add(belgeNo);
  });
  // These lines carry no folded number yet, so it is made here. The letter test keeps plain
  // voucher numbers from being searched as invoices.
  yield* forEachInSteps(vatLines, (line) => {
    const belgeNo = numberOf(line);
    const number = numaraKatla(belgeNo);
    if (belgeNo && mayBeInvoices(number) && !own.has(number)) open.add(belgeNo);
  });
  return [...open];
}

/** The invoices that were paid at once, by their VAT, else by the whole amount of their voucher. */
function* paidOf(
  db: Db,
  invoices: readonly Invoice[],
  candidates: readonly Movement[],
  vat: BookedByNumber,
  {
    isSales,
    to,
    parts,
    vatLines,
  }: { isSales: boolean; to: string; parts: readonly LedgerPart[]; vatLines: readonly LedgerLine[] },
) {
  // No parts means that a single sub-account is compared. The matcher then gets no paid invoices
  // at all, not an empty finding.
  if (!parts.length) return undefined;
  // Only numbers that the VAT does not settle go on to the wider and dearer read below.
  const untold = yield* untoldByVat(invoices, candidates, vat, isSales);
  const ofUntold = (entry: LedgerEntryRow) => untold.has(numaraKatla(numberOf(entry)));
  const lines: LedgerEntryRow[] = [];
  // Read part by part, and filtered to the untold numbers while reading, so that the collected
  // lines stay few.
  if (untold.size)
    for (const part of parts)
      for (const line of yield* readLedgerSlice(db, { ...part, accountPrefix: '' }, ofUntold))
        lines.push(line);
  const totals = yield* totalsByNumber(lines, untold);
  // Purchases only. For sales the caller works out VAT sums itself and hands them to the matcher
  // separately.
  const unnumbered = yield* unnumberedVat(isSales ? [] : vatLines, candidates);
  return yield* paidAtOnce(invoices, candidates, { vat, totals, unnumbered }, { isSales, to });
}

/** Invoices that may stand among the lines with which a ledger of these accounts alone opens them without a word. */
function* perhapsOpened(
  db: Db,
  { ledger, from, to }: LedgerPart,
  accountPrefix: string,
  amounts: readonly number[],
): Steps<string[]> {
  // With no unmatched amount there is nothing to explain, and the search for opening days is
  // spared.
  if (!amounts.length) return [];
  const { openingDays } = yield* carriedVouchersInSteps(db, ledger);
  // An entry is reported only if it lies on an opening day, has one of the amounts, belongs to the
  // account and has neither description nor document number. It stays a hint: the matching is not
  // changed by it.
  return openingDays
    .filter((day) => day >= from && day <= to)
    .flatMap((day) => ledgerEntriesOfAmounts(db, ledger, { from: day, to: day, amounts }))
    .filter(
      ({ accountCode, description, documentNo }) =>
        accountCode.startsWith(accountPrefix) && !description?.trim() && !documentNo?.trim(),
    )
    .map(
      ({ txDate, accountCode, debitMinor, creditMinor }) =>
        `Muavinin ${formatDate(txDate)} günlü ${accountCode} kaydı (${formatMoneyMinor(debitMinor + creditMinor)}) açıklamasız ve numarasız olduğu için açılış sayıldı; aynı tutardaki eşleşmeyen fatura bu kayıt olabilir.`,
    );
}

/** One list against one ledger. It only reads, and what it reads is never changed in place. */
export function* hesaplaMutabakat(
  ctx: Pick<HandlerContext, 'db' | 'assertCompanyAccess'>,
  request: Eslestirme,
): Steps<MutabakatSonucu> {
  return (yield* listeyiEslestir(ctx, request)).sonuc;
}

/**
 * Also tells whether a later list has taken the place of this one, and what was booked in other months than its
 * invoices are dated.
 */
export function* listeyiEslestir(
  { db, assertCompanyAccess }: Pick<HandlerContext, 'db' | 'assertCompanyAccess'>,
  request: Eslestirme,
): Steps<{
  sonuc: MutabakatSonucu;
  isReplaced: boolean;
  deferredMinor: number;
  /**
   * What the matching left over, already reduced by the second bookings of older invoices.
   */
  leftOver: Amounts;
  elsewhere: Record<keyof BookedElsewhere, Booked>;
}> {
  const { companyId, hesapOneki, beyanMatrahMinor } = request;
  // Must come before the first read, as nothing below asks again whether the user may see this
  // company.
  assertCompanyAccess(companyId);
  const file = requireList(db, request);
  const chosen = yield* requireLedger(db, request);
  const { detail, ledger, kapsam, not } = chosen;
  // The requested days within the list's months. The declaration is tested on this range, even if
  // the ledger covers less.
  const days = comparedDays({ from: request.baslangic, to: request.bitis }, file);
  const stored = yield* readListRows(db, file.id);
  if (!stored)
    throw new ZvError(
      'DOGRULAMA',
      'Kayıtlı listenin satırları okunamadı; listeyi arşive alıp yeniden yükleyin.',
    );
  const ofDays = stored.filter(isWithin(days));
  if (!ofDays.length)
    throw fieldError(
      'baslangic',
      'Listede bu tarih aralığına düşen fatura yok. Tarihleri listenin dönemine göre seçin.',
    );

  // Brings the ledger's range into the shape that `comparedDays` takes. With an unknown range both
  // are null and the days stay as they are.
  const held = { periodStart: kapsam?.from ?? null, periodEnd: kapsam?.to ?? null };
  // The range for everything held against the ledger. With a list of January to March 2024 and a
  // ledger that ends on 2024-02-15, `days` runs to 2024-03-31 but `booked` to 2024-02-29.
  const booked = comparedDays(days, held);
  if (!ofDays.some(isWithin(booked)))
    throw fieldError(
      'muavinBatchId',
      `Muavin yalnız ${formatDate(held.periodStart)} – ${formatDate(held.periodEnd)} aralığını kapsıyor; listenin bu aylarda faturası yok. Listenin aylarını içeren bir muavin seçin.`,
    );

  // The bare yields hand control back between heavy stages, so that whoever drives the steps can
  // do other work.
  yield;
  const muavin = { id: detail.batch.id, label: etiketOf(detail), periodId: detail.batch.periodId };
  const isSales = !isPurchases(file);
  const elsewhere = RETURNS_ELSEWHERE[isSales ? 'sales' : 'purchases'];
  const inUse = yield* invoicesInUse(db, file, ofDays, days);
  const { replacedBy, isReplaced } = inUse;
  yield;
  // Kept for the full list range, whereas `rows` and `beside` below are cut to what the ledger
  // covers. Mixing them up would report months without a ledger as missing or test a declaration
  // on half its invoices.
  const declared = inUse.own.concat(inUse.beside);
  const rows = inUse.own.filter(isWithin(booked));
  const beside = inUse.beside.filter(isWithin(booked));
  const together = rows.concat(beside);
  const prefixes = { own: hesapOneki, returns: elsewhere.prefix };
  const inDays = { ledger, ...booked };
  const movements = yield* candidatesOf(db, together, inDays, prefixes);
  const booking = { isSales, accountPrefix: hesapOneki };
  // Other lists' invoices take part so that their bookings find an owner. The mark keeps them
  // apart from this list's own, for example in the count of waiting exports.
  const listed = (yield* invoicesOf(rows, booking)).concat(
    yield* invoicesOf(beside, { ...booking, isBeside: true }),
  );
  const later = yield* laterLedger(db, request, chosen, booked);
  // The later days are split in two: up to the booking delay, where party, amount and date may
  // still match, and beyond it. `muchLater` begins the day after this part ends, so they neither
  // overlap nor leave a gap.
  const soon = { ...later, to: addDays(booked.to, BOOKING_DELAY_DAYS.value) };
  const bookedSoon = yield* candidatesOf(db, together, soon, prefixes, { isNextTo: true });
  // Whatever was booked later still is looked for by its number alone.
  const muchLater = { ...later, from: addDays(soon.to, 1) };
  // Depends on the bookings read so far: what is still open decides which numbers the long later
  // range is searched for, and whether it is read at all.
  const open = yield* openNumbersOf(listed, movements.concat(bookedSoon));
  const isWanted = (entry: LedgerEntryRow) => open.has(numaraKatla(numberOf(entry)));
  const bookedLate = open.size
    ? yield* candidatesOf(db, together, muchLater, prefixes, { isNextTo: true, isWanted })
    : [];
  const candidates = movements.concat(bookedSoon, bookedLate);
  const ofVat: LedgerEntryRow[] = [];
  // Of a single account's invoices, those of the others would pass for paid.
  const isWhole = hesapOneki === elsewhere.own.prefix;
  if (isWhole) {
    const accountPrefix = elsewhere.own.vat;
    // These two parts are read in full; the much later days below only give lines with open
    // numbers, as for the party account.
    for (const part of [inDays, soon])
      for (const line of yield* readLedgerSlice(db, { ...part, accountPrefix })) ofVat.push(line);
    if (open.size)
      for (const line of yield* readLedgerSlice(db, { ...muchLater, accountPrefix }, isWanted))
        ofVat.push(line);
  }
  // The later VAT lines are left out here, since second bookings and older invoices are sought for
  // bookings of the compared days alone.
  const vatOfDays = ofVat.filter(({ txDate }) => txDate <= booked.to);
  const numbers = yield* openNumbers(movements, vatOfDays, listed);
  const older = yield* invoicesBefore(db, file, stored, booked, numbers, hesapOneki);
  const twice = yield* olderBookedTwice(
    db,
    request,
    inDays,
    older,
    { movements, vatLines: vatOfDays },
    { party: hesapOneki, vat: isWhole ? elsewhere.own.vat : null, isSales },
  );
  // Older invoices that were booked before are taken out, so that their second booking is not
  // matched as a late first one. They come back through `withSecondBookings`.
  const known = withLateExports(listed, later.heldTo).concat(older.filter((invoice) => !twice.has(invoice)));
  // Sales VAT stands on the credit side, purchase VAT on the debit side.
  const vatLines = yield* withoutTakenBack(ofVat, isSales ? 'credit' : 'debit');
  const vat = yield* vatByNumber(vatLines, isSales);
  // `later` spans both later parts and is needed only if numbers are open; otherwise the near days
  // are enough.
  const parts = isWhole ? [inDays, open.size ? later : soon] : [];
  const paid = yield* paidOf(db, known, candidates, vat, { isSales, to: booked.to, parts, vatLines });
  const ofSales = isSales ? yield* vatSums(vatLines, known, booked.to) : [];
  // A first run with the waiting exports still in, because only its pairs show which of them the
  // books already have.
  const first = yield* eslestirMutabakat(known, candidates, paid, ofSales);
  const waiting = notYetLeft(known, first.pairs);
  // Without this, exports that have not left yet would be reported as missing from the books.
  const invoices = waiting.size ? known.filter((invoice) => !waiting.has(invoice)) : known;
  const waitingCount = [...waiting].filter(({ isBeside }) => !isBeside).length;
  // Rows and counts come from the matcher, so they cannot be corrected by dropping a few invoices
  // afterwards: it runs again on the reduced set, or the first result is used if none is waiting.
  const {
    rows: pairedRows,
    counted,
    elsewhere: moved,
    paidCount,
    unlisted,
    pairs,
  } = waiting.size ? yield* eslestirMutabakat(invoices, candidates, paid, ofSales) : first;
  const matched = withSecondBookings(pairedRows, twice);
  const left = yield* leftOver(invoices, pairs, vat, isSales);
  // The older invoices were not in the matching, so their bookings are accounted for here: VAT as
  // the ledger has it under the number, the base from the invoice's own rows. Without it they
  // would pass for receipts in the test below.
  for (const { number, rows: own } of twice) {
    left.vatMinor -= vat.get(number)?.minor ?? 0;
    left.baseMinor -= bookedOf(own, isSales).baseMinor ?? 0;
  }
  const outcome = yield* outcomeOf(
    counted,
    matched,
    {
      list: src('kayit', file.id, file.fileName, { table: 'reconciliation_files' }),
      ledger: src('kayit', muavin.id, `${muavin.label} (${hesapOneki})`, { table: 'ledger_batches' }),
    },
    isSales,
  );
  yield;
  // A stored kind that is not among the known ones is shown as a sales list.
  const kind = MUTABAKAT_DOSYA_TURLERI.find((known) => known === file.kind) ?? 'efatura_satis';
  // Retail sales have receipts in place of invoices: they are declared, and the VAT account has more than the lists.
  const bookedVat = sumOfCredits(vatLines.filter(({ txDate }) => txDate <= booked.to));
  const listedVat = bookedOf(together, isSales).vatMinor;
  // VAT booked beyond what the lists explain. With 100,000 booked, 80,000 listed and 5,000 left
  // over, 75,000 is explained and 25,000 is the surplus. If the listed VAT is unknown, no receipts
  // are assumed.
  const hasReceipts = listedVat !== null && bookedVat - (listedVat - left.vatMinor) > TOLERATED_MINOR;
  const beyan = isSales
    ? yield* declarationTest(
        declared,
        beyanAylari(db, companyId, monthsOf(days)),
        beyanMatrahMinor,
        hasReceipts,
      )
    : NO_DECLARATION_TEST;
  yield;
  // Taken without their sign, because the ledger keeps debit and credit as separate amounts: a
  // return of -125000 is sought as 125000. Rows without an amount have nothing to search by.
  const unbooked = matched.flatMap(({ durum, faturaMinor }) =>
    durum === 'yalniz_fatura' && faturaMinor ? [Math.abs(faturaMinor)] : [],
  );
  const opened = yield* perhapsOpened(db, inDays, hesapOneki, unbooked);
  // The note on the other side's accounts is worth showing only if a return was not found there
  // either.
  const lacksReturn = matched.some(
    ({ durum, faturaMinor }) => durum === 'yalniz_fatura' && (faturaMinor ?? 0) < 0,
  );
  // The dates given are those compared with the ledger, which can be fewer than the user asked
  // for; `warningsOf` explains the gap.
  const sonuc: MutabakatSonucu = {
    dosya: { id: file.id, fileName: file.fileName, kind },
    muavin,
    hesapOneki,
    baslangic: booked.from,
    bitis: booked.to,
    ...outcome,
    gecSatisSayisi: isSales ? matched.filter(({ gecKayit }) => gecKayit).length : 0,
    beyan,
    notlar: [
      `Belgeler önce numarasıyla, sonra karşı taraf, tutar ve tarihle (en çok ${BOOKING_DELAY_DAYS.value} gün farkla) eşleştirildi; numarası bulunan fatura daha geç kaydedilmiş de olabilir. Ödemeler, kur değerlemeleri, açılış ve kapanış kayıtları karşılaştırmaya girmez.`,
      ...(lacksReturn ? [elsewhere.note] : []),
      ...(paidCount
        ? [
            `${formatInteger(paidCount)} fatura peşin ya da avansla ödendiği için tutarıyla ${hesapOneki} hesaplarında değil; belge numarasıyla ya da günün KDV toplamıyla defterin öbür hesaplarında bulundu.`,
          ]
        : []),
      ...(unlisted.ithalat
        ? [
            `Yurt dışındaki satıcılardan KDV’siz alınan ${formatInteger(unlisted.ithalat)} belge (ithalat, yurt dışı hizmet) GİB listelerinde olmadığı için karşılaştırmaya girmedi.`,
          ]
        : []),
      ...(unlisted.gumruk
        ? [
            `Gümrük müşavirinin şirket adına ödediği ithalat vergilerini gösteren ${formatInteger(unlisted.gumruk)} belge fatura olmadığı için karşılaştırmaya girmedi.`,
          ]
        : []),
      ...(unlisted.makbuz
        ? [
            `Gelir vergisi kesilerek alınan ${formatInteger(unlisted.makbuz)} belge (serbest meslek makbuzu, müstahsil makbuzu, kira) e-Fatura listelerinde olmadığı için karşılaştırmaya girmedi.`,
          ]
        : []),
      ...(counted.some((row) => row.satisTuru === 'ihracat') && isSales
        ? ['İhracat faturaları, malın yurt dışına çıktığı günün kuruyla kaydedildikleri tutarla sayıldı.']
        : []),
      ...(waitingCount
        ? [
            `${formatInteger(waitingCount)} ihracat faturası henüz defterde yok ve karşılaştırmaya girmedi: ihracat, malın yurt dışına çıktığı gün kaydedilir.`,
          ]
        : []),
      ...(unlisted.police
        ? [`${formatInteger(unlisted.police)} sigorta poliçesi fatura olmadığı için karşılaştırmaya girmedi.`]
        : []),
      ...(replacedBy.length
        ? [
            `Bu listedeki faturaları sonra yüklenen ${replacedBy.join(', ')} listesi de içeriyor${isReplaced ? '; karşılaştırmalarda o kullanılır' : ' ve orada sayıldı'}.`,
          ]
        : []),
      ...(beside.length
        ? [
            'Aynı ayların öbür listelerindeki faturalar da deftere karşı sayıldı; satırları kendi listelerindedir.',
          ]
        : []),
      ...(not ? [not] : []),
      ...(isSales ? declarationNotes(declared, days) : []),
    ],
    uyarilar: [
      ...(movements.length
        ? []
        : [`Muavinde bu tarihlerde ${hesapOneki} ile başlayan hesapların hareketi yok.`]),
      ...opened.slice(0, NAMED_WARNINGS),
      ...warningsOf(file, stored, kapsam, days),
    ],
  };
  // The sums for later and earlier bookings come from the same run as the rows, so they agree with
  // `sonuc` when exports were set aside.
  return {
    sonuc,
    isReplaced,
    deferredMinor: bookedOf(counted, isSales).deferredMinor,
    leftOver: left,
    elsewhere: { later: bookedOf(moved.later, isSales), earlier: bookedOf(moved.earlier, isSales) },
  };
}
