// Exported goods are sold on the day on which they leave the country, at that day's rate (KDVK md. 12/1-b and 26). Only
// the ledger tells this day, by the invoice's number.

import { numberOf } from '#shared/belge/muavin/entry.ts';
import { isLira } from '#shared/beyanname/efatura/lira.ts';
import { numaraKatla } from '#shared/beyanname/efatura/merge.ts';
import { type DonemAraligi, type IadeFaturasi, inLira } from '#shared/beyanname/kdv-iade/pool.ts';
import { NO_DEDUCTIONS, type UnnamedDeductions } from '#shared/beyanname/kdv-iade/sales.ts';
import { isOneExport } from '#shared/beyanname/mutabakat/matching/exports.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addMonthsIso } from '#shared/dates/add-months.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { D } from '#shared/money/decimal.ts';
import { compareText } from '#shared/text/folding.ts';
import { namedMuavin } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { currentLedger, daysOfUpload, missingDays } from '../../db/stores/belge/current-ledger.ts';
import type { LedgerBatchDetail } from '../../db/stores/belge/ledger-batches.ts';
import {
  hasLedgerEntries,
  type LedgerEntryRow,
  type LedgerSlice,
} from '../../db/stores/belge/ledger-entries.ts';
import { holdsBothSides } from '../../db/stores/belge/newer-uploads.ts';
import { einvoiceHeadPages, getEinvoice } from '../../db/stores/beyanname/einvoices.ts';
import { readLedgerSlice } from '../ledger-movements.ts';

/** So long at most pass between an invoice and its goods' leaving. */
const MONTHS_APART = 12;

const SALES = '60';
const SALES_ABROAD = '601';
const SALES_VAT = '391';
const VAT_ACCOUNTS = [SALES_VAT, '191'];

/** Where an export is booked: its sale, else what its customer owes, which payments lower. */
const BOOKED_ON = [
  {
    accountPrefix: SALES_ABROAD,
    minorOf: ({ creditMinor, debitMinor }: LedgerEntryRow) => creditMinor - debitMinor,
  },
  { accountPrefix: '120', minorOf: ({ debitMinor }: LedgerEntryRow) => debitMinor },
] as const;

/** What lowers sales: goods that came back, and discounts. */
const DEDUCTIONS = '61';
const RETURNS = '610';

interface Asked {
  companyId: string;
  /** An upload that the user names is read alone. */
  muavinBatchId: string | null;
  days: DonemAraligi;
}

/** Below zero what lowered the sale later. */
interface BookedLine {
  tarih: string;
  minor: number;
}

/** The first day and all that was booked since, over the years and in the period alone. */
interface Booking extends BookedLine {
  /** Without what lowered the sale later. */
  soldMinor: number;
  ofPeriod: BookedLine | null;
}

/** Without the lines that others took back, and these. */
function standingLines(lines: readonly BookedLine[]): BookedLine[] {
  const standing = lines.filter(({ minor }) => minor > 0);
  for (const line of lines.filter(({ minor }) => minor < 0)) {
    const takenBack = standing.findIndex(({ minor }) => minor === -line.minor);
    if (takenBack < 0) standing.push(line);
    else standing.splice(takenBack, 1);
  }
  return standing.sort((a, b) => compareText(a.tarih, b.tarih));
}

function sumOfLines([first, ...others]: readonly BookedLine[]): BookedLine | null {
  return first ? { ...first, minor: others.reduce((sum, { minor }) => sum + minor, first.minor) } : null;
}

const isWithin = ({ tarih }: Pick<BookedLine, 'tarih'>, { baslangic, bitis }: DonemAraligi) =>
  tarih >= baslangic && tarih <= bitis;

function bookingOf(lines: readonly BookedLine[], days: DonemAraligi): Booking | null {
  const standing = standingLines(lines);
  const whole = sumOfLines(standing);
  const ofPeriod = sumOfLines(standing.filter((line) => isWithin(line, days)));
  const soldMinor = standing.reduce((sum, { minor }) => sum + Math.max(minor, 0), 0);
  return whole && { ...whole, soldMinor, ofPeriod };
}

const voucherOf = ({ batchId, txDate, documentNo }: LedgerEntryRow) =>
  [batchId, txDate, documentNo].join(' ');

const isReturn = ({ accountCode }: LedgerEntryRow) => accountCode.startsWith(RETURNS);

/** What lowered sales without VAT, as it lowers exports: goods that came back, and cuts of their price. */
function* untaxedDeductions(
  db: Db,
  ledger: LedgerSlice['ledger'],
  { baslangic: from, bitis: to }: DonemAraligi,
  deductions: readonly LedgerEntryRow[],
): Steps<UnnamedDeductions> {
  if (!deductions.length) return NO_DEDUCTIONS;
  const taxed = new Set<string>();
  for (const accountPrefix of VAT_ACCOUNTS)
    for (const line of yield* readLedgerSlice(db, { ledger, accountPrefix, from, to }))
      taxed.add(voucherOf(line));
  const untaxed = deductions.filter((line) => !taxed.has(voucherOf(line)));
  const sumOf = (lines: readonly LedgerEntryRow[]) => {
    const debited = lines.reduce((sum, { debitMinor }) => sum + debitMinor, 0);
    const left = lines.reduce((sum, { creditMinor }) => sum - creditMinor, debited);
    // The year's closing empties the accounts of what earlier months had, too.
    return left < 0 ? debited : left;
  };
  return {
    iadeMinor: sumOf(untaxed.filter(isReturn)),
    indirimMinor: sumOf(untaxed.filter((line) => !isReturn(line))),
  };
}

/** When the exports with these numbers were booked, and with how much. */
function* bookingsOf(db: Db, { companyId, muavinBatchId, days }: Asked, numbers: ReadonlySet<string>) {
  const lines = new Map<string, BookedLine[]>();
  const [from, to] = [addMonthsIso(days.baslangic, -MONTHS_APART), addMonthsIso(days.bitis, MONTHS_APART)];
  const accounts = [...BOOKED_ON.map(({ accountPrefix }) => accountPrefix), DEDUCTIONS];
  const { ledger, held, partiler } = muavinBatchId
    ? namedMuavin(db, companyId, muavinBatchId)
    : ((yield* currentLedger(db, { companyId, accounts, from, until: to, currency: 'TRY' })) ?? {
        ledger: [],
        held: null,
        partiler: [],
      });
  const add = (line: LedgerEntryRow, minor: number) => {
    const number = numaraKatla(numberOf(line));
    const known = lines.get(number);
    if (known) known.push({ tarih: line.txDate, minor });
    else lines.set(number, [{ tarih: line.txDate, minor }]);
  };
  const namedSales = new Set<string>();
  for (const { accountPrefix, minorOf } of BOOKED_ON) {
    const open = new Set([...numbers].filter((number) => !lines.has(number)));
    if (!open.size) break;
    const isWanted = (entry: Parameters<typeof numberOf>[0]) => open.has(numaraKatla(numberOf(entry)));
    for (const line of yield* readLedgerSlice(db, { ledger, accountPrefix, from, to }, isWanted)) {
      const minor = minorOf(line);
      if (minor) add(line, minor);
    }
    if (accountPrefix === SALES_ABROAD) for (const number of lines.keys()) namedSales.add(number);
  }
  const isExported = (entry: Parameters<typeof numberOf>[0]) => lines.has(numaraKatla(numberOf(entry)));
  const returned = new Set<string>();
  const others: LedgerEntryRow[] = [];
  const isAsked = (line: LedgerEntryRow) => isExported(line) || isWithin({ tarih: line.txDate }, days);
  for (const line of yield* readLedgerSlice(db, { ledger, accountPrefix: DEDUCTIONS, from, to }, isAsked))
    if (!isExported(line)) others.push(line);
    else if (!isReturn(line)) add(line, line.creditMinor - line.debitMinor);
    else if (line.debitMinor) returned.add(numaraKatla(numberOf(line)));
  const unnamed = yield* untaxedDeductions(db, ledger, days, others);
  const found = new Map<string, Booking>();
  let unnamedMinor = 0;
  for (const [number, own] of lines) {
    const booking = bookingOf(own, days);
    if (booking) found.set(number, booking);
    if (namedSales.has(number)) continue;
    for (const line of own) if (line.minor > 0 && isWithin(line, days)) unnamedMinor += line.minor;
  }
  const isWhole = held && !missingDays(held, { from: days.baslangic, to: days.bitis });
  const isNamed = namedSales.size > 0 || unnamedMinor > 0;
  const isTold = isWhole && (isNamed || holdAllSales(db, partiler, days));
  return { found, returned, unnamed, unnamedMinor, isNamed, ledger: isTold ? ledger : null };
}

/** Whether what was loaded of these days are whole books: a file of some accounts may lack the sales abroad. */
function holdAllSales(db: Db, uploads: readonly LedgerBatchDetail[], days: DonemAraligi): boolean {
  return uploads.every((upload) => {
    const { batch } = upload;
    const held = daysOfUpload(upload);
    if (held && (held.from > days.bitis || held.to < days.baslangic)) return true;
    const evensOut = batch.totalDebitMinor === batch.totalCreditMinor;
    return holdsBothSides(db, batch) && (evensOut || hasLedgerEntries(db, batch.id, [SALES]));
  });
}

/** Tells whether so much of an export can't have left within the period, since its whole books hold too little for it. */
type LeavesLater = (minor: number) => boolean;

interface KnownExports {
  known: ReadonlySet<string>;
  /** Some export was booked under its number. */
  isNamed: boolean;
  /** Sold under numbers that only the customers' accounts bear. */
  unnamedMinor: number;
}

function* leavingLater(
  db: Db,
  ledger: LedgerSlice['ledger'],
  { baslangic, bitis }: DonemAraligi,
  { known, isNamed, unnamedMinor }: KnownExports,
): Steps<LeavesLater | null> {
  const accountPrefix = isNamed ? SALES_ABROAD : SALES;
  const slice = { ledger, accountPrefix, from: baslangic, to: bitis };
  const unnamed = yield* readLedgerSlice(db, slice, (entry) => !known.has(numaraKatla(numberOf(entry))));
  if (!isNamed) {
    // Nothing was sold abroad yet, unless it stands among the other sales.
    if (unnamed.some(({ accountCode }) => accountCode.startsWith(SALES_ABROAD))) return null;
    const taxed = new Set(
      (yield* readLedgerSlice(db, { ...slice, accountPrefix: SALES_VAT })).map(voucherOf),
    );
    const untaxed = unnamed.filter((line) => !line.documentNo || !taxed.has(voucherOf(line)));
    return (minor) => !untaxed.some(({ creditMinor }) => isOneExport(minor, creditMinor));
  }
  const soldMinor = unnamed.reduce((sum, { creditMinor }) => sum + creditMinor, 0);
  // Exports that stand on another account prove nothing on this one.
  if (soldMinor < unnamedMinor && !isOneExport(unnamedMinor, soldMinor)) return null;
  const unexplained = Math.max(soldMinor - unnamedMinor, 0);
  return (minor) => unexplained < minor && !isOneExport(minor, unexplained);
}

const EXPORT_PROFILE = 'IHRACAT';
const GOODS_ABROAD = '301';

/** Of goods: a service is sold when it is rendered, whatever its currency. */
function isExport({ yon, profil, satisTuru, kdvMinor, kirilimlar }: IadeFaturasi): boolean {
  if (yon !== 'satis') return false;
  if (profil === EXPORT_PROFILE) return true;
  const codes = kirilimlar.flatMap(({ istisnaKodu }) => istisnaKodu ?? []);
  return kdvMinor === 0 && (codes.length ? codes.includes(GOODS_ABROAD) : satisTuru === 'ihracat');
}

/** Whether what was booked is the export, or those of its parts that have left. */
function isBookedRightly(
  invoiced: number,
  { tarih, minor, soldMinor }: Booking,
  { baslangic }: DonemAraligi,
  leavesLater: LeavesLater | null,
): boolean {
  if (isOneExport(invoiced, minor) || isOneExport(invoiced, soldMinor)) return true;
  return soldMinor < invoiced && (tarih < baslangic || Boolean(leavesLater?.(invoiced - soldMinor)));
}

/**
 * An export on the day and with the amount of its booking. What its exchange rate or a discount changes later is declared in
 * the month in which it arises (KDV Genel Uygulama Tebliği IV/A-5).
 */
function withBooking(
  invoice: IadeFaturasi,
  booking: Booking,
  days: DonemAraligi,
  leavesLater: LeavesLater | null,
): IadeFaturasi {
  const { matrahMinor, paraBirimi } = invoice;
  const { tarih, ofPeriod } = booking;
  const invoiced = inLira(invoice, matrahMinor);
  if (!matrahMinor || !invoiced || !ofPeriod || !isBookedRightly(invoiced, booking, days, leavesLater))
    return { ...invoice, cikisGunu: tarih };
  const booked = { ...invoice, cikisGunu: ofPeriod.tarih };
  const share = D(ofPeriod.minor).div(matrahMinor);
  if (!isLira(paraBirimi)) return { ...booked, kur: share.toFixed(10) };
  const kirilimlar = invoice.kirilimlar.map((part) => ({
    ...part,
    matrahMinor: part.matrahMinor && share.times(part.matrahMinor).round().toNumber(),
  }));
  return { ...booked, matrahMinor: ofPeriod.minor, kirilimlar };
}

interface BookedInvoices {
  faturalar: IadeFaturasi[];
  sahipsiz: UnnamedDeductions;
}

/** The period's invoices, with each export as it was booked. */
export function* withExportDays(
  db: Db,
  asked: Asked,
  invoices: readonly IadeFaturasi[],
  listedBefore: readonly IadeFaturasi[],
  read: (row: NonNullable<ReturnType<typeof getEinvoice>>) => IadeFaturasi,
): Steps<BookedInvoices> {
  const { companyId, days } = asked;
  const older: { id: string; number: string }[] = [];
  const before = {
    companyId,
    direction: 'satis',
    from: addMonthsIso(days.baslangic, -MONTHS_APART),
    to: addDays(days.baslangic, -1),
  } as const;
  for (const page of einvoiceHeadPages(db, before)) {
    for (const { id, profileId, invoiceNo, vatMinor } of page)
      if (profileId === EXPORT_PROFILE || vatMinor === 0) older.push({ id, number: numaraKatla(invoiceNo) });
    yield;
  }
  const own = [...invoices, ...listedBefore].filter(isExport).map(({ belgeNo }) => numaraKatla(belgeNo));
  const numbers = new Set([...own, ...older.map(({ number }) => number)]);
  if (!numbers.size) return { faturalar: [...invoices], sahipsiz: NO_DEDUCTIONS };
  const { found: bookings, returned, unnamed, ledger, ...told } = yield* bookingsOf(db, asked, numbers);
  const known = new Set([...numbers, ...invoices.map(({ belgeNo }) => numaraKatla(belgeNo))]);
  const leavesLater =
    ledger && (told.isNamed || own.length) ? yield* leavingLater(db, ledger, days, { known, ...told }) : null;
  const asBooked = (invoice: IadeFaturasi): IadeFaturasi => {
    if (!isExport(invoice)) return invoice;
    const number = numaraKatla(invoice.belgeNo);
    const booking = bookings.get(number);
    if (booking)
      return { ...withBooking(invoice, booking, days, leavesLater), geriGeldi: returned.has(number) };
    const invoiced = inLira(invoice, invoice.matrahMinor);
    return invoiced !== null && leavesLater?.(invoiced) ? { ...invoice, cikmadi: true } : invoice;
  };
  const hasLeft = (number: string) => Boolean(bookings.get(number)?.ofPeriod);
  const left = older.flatMap(({ id, number }) => {
    const row = hasLeft(number) ? getEinvoice(db, id) : undefined;
    return row ? read(row) : [];
  });
  const listed = listedBefore.filter(({ belgeNo }) => hasLeft(numaraKatla(belgeNo)));
  const faturalar = [...invoices, ...[...left, ...listed].filter(isExport)].map(asBooked);
  return { faturalar, sahipsiz: unnamed };
}
