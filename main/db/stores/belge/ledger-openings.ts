// On which days a company's ledgers open their accounts, and for whom.
import { eq } from 'drizzle-orm';
import { anaHesapKodu, canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { BORC_KAPATMAYAN_HESAPLAR, CARI_ANA_HESAPLAR } from '#shared/belge/muavin/cari-accounts.ts';
import type { EngineEntry } from '#shared/belge/muavin/entry.ts';
import type { Steps } from '#shared/data/steps.ts';
import { addDays, DATE_RANGE } from '#shared/dates/iso-date.ts';
import { addMonthsClamped, monthOf } from '#shared/dates/months.ts';
import { meets, type Span } from '#shared/dates/span.ts';
import type { Db } from '../../connection.ts';
import { ledgerEntries } from '../../schema/index.ts';
import { companyYears } from '../sirket/fiscal-years.ts';
import { type CarriedVouchers, carriedVouchersInSteps } from './carried-vouchers.ts';
import type { CurrentLedger } from './current-ledger.ts';
import { hasLedgerEntries } from './ledger-entries.ts';
import type { CountedUpload } from './ledger-parts.ts';
import { holdsBothSides, isCard, opensWholeBooks } from './newer-uploads.ts';

/** Receivables, payables and advances: some programs print the counterparty's code on all lines of its voucher. */
const OWED = /^(1[23]|159|19[56]|2[23]|3[234]|4[234])/;

/** Whether an entry is its counterparty's, or of an account that is named itself; a whole ledger has others, too. */
export const isOfCounterparty =
  (isWhole: boolean, named?: readonly string[] | null) =>
  ({ accountCode, counterpartyCode }: EngineEntry): boolean => {
    const account = anaHesapKodu(accountCode);
    if (named?.includes(accountCode)) return true;
    if (BORC_KAPATMAYAN_HESAPLAR.includes(account)) return false;
    if (!isWhole) return true;
    return counterpartyCode?.trim() ? OWED.test(accountCode) : CARI_ANA_HESAPLAR.includes(account);
  };

export interface Part extends CountedUpload, CarriedVouchers {
  isWhole: boolean;
  opensWhole: boolean;
  isCard: boolean;
  /** What a journal carried into its period may bear the day on which it arose. */
  opens: string;
  /** The days of its other entries. */
  days: Span;
  loadedAt: string;
}

export function* partsOf(
  db: Db,
  { ledger, partiler }: Pick<CurrentLedger, 'ledger' | 'partiler'>,
): Steps<Part[]> {
  const parts: Part[] = [];
  for (const upload of ledger) {
    const vouchers = yield* carriedVouchersInSteps(db, upload.batchId);
    const batch = partiler.find((detail) => detail.batch.id === upload.batchId)?.batch;
    const opens = (batch?.source === 'yevmiye' && batch.periodStart) || '';
    parts.push({
      ...upload,
      ...vouchers,
      openingDays: vouchers.openingDays.map((day) => [day, opens].sort()[1] ?? day),
      opens,
      days: { from: batch?.periodStart, to: batch?.periodEnd },
      loadedAt: batch?.createdAt ?? '',
      isWhole: batch !== undefined && holdsBothSides(db, batch),
      opensWhole: batch !== undefined && opensWholeBooks(db, batch),
      isCard: isCard(db, upload.batchId),
    });
    yield;
  }
  return parts;
}

/** "102.01": a customer may have any number where the chart of accounts has "102". */
const OF_CHART = /^\d{3}(\.|$)/;

/**
 * A file of the bank account alone is no customers' list where other files keep the counterparties on the accounts that the
 * chart has for them.
 */
export function withoutOthers(db: Db, parts: readonly Part[], keys: readonly string[] | null = null): Part[] {
  const accountsOf = ({ batchId }: Part) =>
    db
      .selectDistinct({ accountCode: ledgerEntries.accountCode })
      .from(ledgerEntries)
      .where(eq(ledgerEntries.batchId, batchId))
      .all()
      .map(({ accountCode }) => accountCode);
  const isOther = (code: string) => OF_CHART.test(canonicalCode(code)) && !OWED.test(code);
  const others = parts.filter(
    (part) =>
      !part.isWhole &&
      !hasLedgerEntries(db, part.batchId, CARI_ANA_HESAPLAR) &&
      accountsOf(part).every((code) => isOther(code) && !keys?.includes(code)),
  );
  const isChart = (code: string) =>
    OF_CHART.test(canonicalCode(code)) && CARI_ANA_HESAPLAR.includes(anaHesapKodu(code));
  const isProven =
    others.length > 0 && parts.some((part) => !others.includes(part) && accountsOf(part).some(isChart));
  return parts.filter((part) => !isProven || !others.includes(part));
}

/** Whoever has been owed something for longer is the oldest debtor anyway. */
const YEARS_BACK = 3;

export interface Turn {
  day: string;
  isWhole: boolean;
}

/**
 * From when on an upload's movements come after an opening. That of a month's last day holds what the other ledgers have of
 * the day: it is dated so by a program that begins with the next one.
 */
export function movesFrom({ openingDays }: Part, opened: string): string {
  const next = addDays(opened, 1);
  return monthOf(next) === monthOf(opened) || openingDays.includes(opened) ? opened : next;
}

/** Whether an upload names on a day all that its accounts are owed. */
export const opensAll = ({ openingDays, carriedDays }: Part, day: string): boolean =>
  openingDays.includes(day) && !carriedDays.includes(day);

/**
 * Who moves in the ledgers that carry something forward on a day, or open their accounts with a voucher after a month that no
 * ledger has. Where one has it, whoever isn't in the voucher was left out of the file.
 */
export function moversSince(parts: readonly Part[], day: string, lastDay: string): ReadonlySet<string> {
  const isKnown = parts.some(({ days }) => meets(days, { from: `${monthOf(lastDay)}-01`, to: lastDay }));
  return new Set(
    parts.flatMap(({ openingDays, carriedDays, movers }) =>
      (isKnown ? carriedDays : openingDays).includes(day) ? [...movers] : [],
    ),
  );
}

/** Whether what a month carries forward is older than a ledger of the days before it, which may have been corrected since. */
export function isCorrectedSince(parts: readonly Part[], day: string, before: Span): boolean {
  const openers = parts.filter(({ openingDays }) => openingDays.includes(day));
  return openers.every(
    (part) =>
      !opensAll(part, day) &&
      parts.some((other) => !other.isCard && other.loadedAt > part.loadedAt && meets(other.days, before)),
  );
}

export const carriedSince = (parts: readonly Part[], opened: string, asOf: string): string[] =>
  [...new Set(parts.flatMap(({ openingDays }) => openingDays))]
    .filter((day) => day > opened && day <= asOf)
    .filter((day) => !isCorrectedSince(parts, day, { from: opened, to: addDays(day, -1) }))
    .sort();

/** Another program kept the year's first months: what it was owed is older than this opening. */
export function isAmidYear(db: Db, companyId: string, openingDay: string): boolean {
  // Some openings are dated on the last day of the year before.
  const day = addDays(openingDay, 1);
  return monthOf(companyYears(db, companyId).fiscalYearAt(day).startDate) !== monthOf(day);
}

/** The days on which the accounts were opened anew, from the last one before which nothing matters any more. */
export function turnsOf(
  parts: readonly Part[],
  asOf: string,
  apart: boolean,
): { turns: Turn[]; begins: string } {
  const days = [...new Set(parts.flatMap(({ openingDays }) => openingDays))].sort();
  const turns = days
    .filter((day) => day <= asOf)
    .map((day) => ({ day, isWhole: parts.some((part) => part.opensWhole && opensAll(part, day)) }));
  const opened = turns.findLast(({ isWhole }) => isWhole)?.day ?? asOf;
  // Without ages only the year before the last opening matters: it tells whether that is right.
  const earliest = apart ? addDays(opened, -1) : addMonthsClamped(asOf, -12 * YEARS_BACK);
  const first = turns.findLastIndex(({ day, isWhole }) => isWhole && day <= earliest);
  return { turns: turns.slice(Math.max(first, 0)), begins: turns[first]?.day ?? DATE_RANGE.value.from };
}
