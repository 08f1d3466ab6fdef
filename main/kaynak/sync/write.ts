// What a sync leaves behind: a draft trial balance, the journal with its ledger, and a row of history.

import { z } from 'zod';
import { withoutFirstMonths } from '#engine/analiz/open-books.ts';
import { anaHesapKodu } from '#shared/analiz/accounts/account-code.ts';
import type { HeldBooks, ParseOutcome } from '#shared/belge/taninma/outcome.ts';
import type { JournalOutcome, SourceSync } from '#shared/contracts/kaynak/senkron.ts';
import { monthOf } from '#shared/dates/months.ts';
import { sameText } from '#shared/kaynak/firms/database-names.ts';
import { KAYNAK_PROGRAM_LABELS } from '#shared/kaynak/programs.ts';
import {
  compareFingerprints,
  fingerprintSchema,
  fingerprintText,
  type SourceFingerprint,
} from '#shared/kaynak/sync/fingerprint.ts';
import { formatPeriod } from '#shared/sirket/periods/periods.ts';
import { formatDate, formatDateTime, formatMonth } from '#shared/text/dates.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import { foldText } from '#shared/text/folding.ts';
import { partyKey } from '#shared/text/party-key.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { changedMonths, correctedBooks } from '../../analiz/runs/corrected-books.ts';
import { olderListsComparedAgain } from '../../belge/comparisons.ts';
import { createDraft, withLines } from '../../belge/drafts/create.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { dataSources, journalImports, trialBalances } from '../../db/schema/index.ts';
import { isMadeByHand, listTrialBalanceLines } from '../../db/stores/analiz/trial-balance-lines.ts';
import { guncelMizan } from '../../db/stores/analiz/trial-balances.ts';
import { getActiveJournalImport, type JournalImportRow } from '../../db/stores/belge/journal-imports.ts';
import { sharedLines } from '../../db/stores/belge/journal-lines.ts';
import {
  COUNTED_AS_LIRA,
  currencyDoubtOf,
  heldBooks,
  incomeBeginsOn,
  lacksOpening,
} from '../../db/stores/belge/journal-opening.ts';
import type { DataSourceRow } from '../../db/stores/kaynak/data-sources.ts';
import {
  insertSourceSync,
  latestFingerprintSync,
  type SourceSyncRow,
} from '../../db/stores/kaynak/source-syncs.ts';
import { type FiscalPeriodRow, getPeriodLock, listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import type { WriteContext } from '../../router/context.ts';
import { veriDegisti } from '../../runtime/data-changed.ts';
import { formerFirm } from '../sources/firm.ts';
import { backupOf } from '../sources/source.ts';
import { writeJournal } from './journal.ts';
import { muavinMetni, turetYevmiyeMuavini } from './ledger.ts';
import type { ReadyBooks } from './prepare.ts';
import { CUT_READ, type SourceBooks } from './read.ts';
import { linkRenumbered, presentChart } from './renumbered.ts';

/** What every row of the history tells. */
export interface SyncRun {
  source: DataSourceRow;
  period: FiscalPeriodRow;
  /**
   * Also the time shown in the source label when the figures don't come from a backup.
   */
  startedAt: string;
  /**
   * With 'zamanlayici', newerBooksStand refuses more: nobody is there to decide between rival
   * books.
   */
  triggeredBy: SourceSyncRow['triggeredBy'];
  profileVerified: boolean;
  /** What became of the watched folder's newest backup before the reading. */
  note?: string | null | undefined;
}

/**
 * Both ids and yevmiye are null together when the reading had no lines; the history row is written
 * all the same.
 */
export interface WrittenSync {
  sync: SourceSyncRow;
  trialBalanceId: string | null;
  ledgerBatchId: string | null;
  /**
   * The same array that storeBooks adds to, so it also holds warnings that the message of the sync
   * leaves out.
   */
  warnings: string[];
  yevmiye: JournalOutcome | null;
}

const diffSchema = z.object({ summary: z.string() });

/**
 * A diffJson that doesn't fit the schema gives a null summary instead of failing the whole list.
 */
export const syncDto = (row: SourceSyncRow): SourceSync => ({
  ...row,
  diffSummary: diffSchema.safeParse(parseJson(row.diffJson ?? '')).data?.summary ?? null,
});

/** Names where figures were read from. */
export function sourceLabelOf(db: Db, source: DataSourceRow, periodLabel: string, at: string): string {
  const program = KAYNAK_PROGRAM_LABELS[source.program];
  const backup = backupOf(db, source);
  // Figures from a backup are as old as the backup, so its file and date are named instead of the
  // time of the sync.
  if (!backup)
    return [program, source.databaseName ?? source.host, periodLabel, formatDateTime(at)].join(' · ');
  const taken = backup.backupDate ? formatDate(backup.backupDate) : 'yedek tarihi bilinmiyor';
  return [program, `Yedek: ${backup.fileName}`, taken, periodLabel].join(' · ');
}

/**
 * Undefined for a missing sync, for one saved without a fingerprint, as failures are, and for a
 * stored one that no longer fits the schema.
 */
export const fingerprintOf = (sync: SourceSyncRow | undefined): SourceFingerprint | undefined =>
  fingerprintSchema.safeParse(parseJson(sync?.fingerprintJson ?? '')).data;

/** What is different since the last sync. The fingerprint misses a line moved to another account; the digest doesn't. */
export function changesSince(
  db: Db,
  { source, period }: Pick<SyncRun, 'source' | 'period'>,
  books: ReadyBooks,
): string[] {
  const last = latestFingerprintSync(db, source.id, period.id);
  const { fields } = compareFingerprints(fingerprintOf(last), books.fingerprint);
  // Differing fields are answer enough. The digest is looked at only when they all agree, and not
  // at all for a reading without lines.
  if (fields.length || !books.derived.lines.length) return fields;
  const journal = getActiveJournalImport(db, source.companyId, period.id);
  // A period without an active journal ends here too, as undefined never equals the digest; below
  // this line a journal is certain.
  if (journal?.sourceSha256 !== books.journal.sha256) return ['fiş içeriği'];
  const mizan = journal.trialBalanceId && findById({ db }, trialBalances, journal.trialBalanceId);
  const held = mizan ? heldBooks(mizan) : undefined;
  // For until only its presence counts: if it moves from 10 to 20 May with the same endDate,
  // nothing has changed, but if it disappears the answer is 'biten ay'.
  const now = books.outcome.sourceInfo?.held;
  // A month or year that has ended since counts as a whole one, also without further entries.
  return held?.endDate === now?.endDate && !held?.until === !now?.until ? [] : ['biten ay'];
}

const ANYWAY =
  'Yine de bunları istiyorsanız önce Veri > Çalıştırmalar ekranında yeni kayıtların taslağını reddedin ya da analizini geri çekin.';

/**
 * An unknown moment on either side gives false, so missing times never block a write. The values
 * are compared as text, which needs a format that sorts by date.
 */
const isBefore = (a: string | undefined, b: string | undefined) =>
  a !== undefined && b !== undefined && a < b;

interface BooksReader extends Partial<Pick<SyncRun, 'triggeredBy'>> {
  companyId: string;
  periodId: string;
  /**
   * Undefined matches no stored source, so such books are judged as those of another program.
   */
  sourceId: string | undefined;
}

/** Why the books can't be written: those that stand in the period were read later, and would be lost unnoticed. */
export function newerBooksStand(
  db: Db,
  { companyId, periodId, sourceId, triggeredBy }: BooksReader,
  { outcome, journal, derived, ahead }: ReadyBooks,
): string | null {
  // The checks below run in order and the first reason found is returned, so the more specific
  // messages must stay ahead of the general ones. The check for handmade books needs an earlier
  // sync of this source with a fingerprint; a source's first scheduled run gets past it.
  const mizan = guncelMizan(db, companyId, periodId);
  // Whoever corrected the program's books in a file or by hand finds that in place until he reads them anew himself.
  if (
    mizan &&
    triggeredBy === 'zamanlayici' &&
    latestFingerprintSync(db, sourceId ?? '', periodId) &&
    isMadeByHand(db, mizan)
  )
    return `Dönemde elle düzeltilmiş ya da dosyadan yüklenmiş bir mizan duruyor (${mizan.sourceLabel}); zamanlanmış senkron onun yerine programın kayıtlarını yazmaz. Programınkileri istiyorsanız bu kaynağı bir kez elle senkronlayın.`;
  // If either side doesn't tell what books it holds, their age can't be compared and the write is
  // allowed.
  const [present, now] = [mizan && heldBooks(mizan), outcome.sourceInfo?.held];
  if (!present || !now) return null;
  const isSameDay = now.readOn === present.readOn;
  // Days decide first, and times only within one day. Present books read on 3 May stop a backup of
  // 2 May, and the message shows dates; if both are from 3 May, 14:00 stops 09:00 and the message
  // shows times.
  if (isSameDay ? isBefore(now.readAt, present.readAt) : isBefore(now.readOn, present.readOn)) {
    const [since, until] = [present, now].map(({ readOn, readAt }) =>
      isSameDay ? formatDateTime(readAt) : formatDate(readOn),
    );
    return `Dönemde ${since} tarihli daha yeni kayıtlar duruyor; ${until} tarihli yedeğinkiler yazılmadı. ${ANYWAY}`;
  }
  const standing = standingBooks(db, mizan);
  if (!standing) return null;
  // From here on the standing books have a known source that isn't archived. If they carry a
  // movedFrom of 1 April, a reading with none compares as '' and is refused, unless it is the same
  // source and its last entry is at least as late as the stored one.
  const { stored, from } = standing;
  // A source may have had its opening voucher moved to the year's first day.
  const isOwn = from.id === sourceId && (journal.lastDate ?? '') >= (stored.lastDate ?? '');
  // The program that kept the year's first months is still there, and may be read every hour.
  if (present.movedFrom && (now.movedFrom ?? '') < present.movedFrom && !isOwn)
    return `Dönemde ${formatDate(present.movedFrom)} gününden beri başka bir programda tutulan daha yeni kayıtlar duruyor; yılın ilk aylarını tutan bu kaynağınkiler yazılmadı. Artık kullanılmıyorsa bu kaynağı arşivleyin. ${ANYWAY}`;
  // The same source should bring the same firm's books, so it is tested for a changed firm and for
  // an outdated copy. All paths return inside this block; what follows concerns two different
  // sources.
  if (from.id === sourceId) {
    const firm = formerFirm(from.program, present.books, now.books);
    // Without rows written ahead there are no lines to compare. The share then counts as 1, which
    // is proof, and the party check is skipped.
    const share = ahead ? sharedPart(db, stored.id, ahead.importId) : 1;
    const hasOthersLines = share !== null && share < MOST_BY_CHANCE;
    // With 1000 known lines, 60 shared (0.06) mean another firm and 600 (0.6) prove the same one.
    // With 300 (0.3), or a null share, the names of the parties decide.
    const isProven = share !== null && share > 1 / 2;
    // Tested only while no former firm is known, because the message further down can name that
    // firm.
    if (!firm && mizan && !isProven && (hasOthersLines || isOtherFirm(db, mizan.id, outcome)))
      return `“${from.name}” kaynağının veri tabanında dönemdeki kayıtların ${hasOthersLines ? 'fişlerinden neredeyse' : 'cari hesaplarından'} hiçbiri yok: başka bir firmanın kayıtları olabilir, yazılmadı. Kaynağın veri tabanını ve firmasını denetleyin; doğruysa bu kaynağı arşivleyip yenisini ekleyin.`;
    if (firm)
      return `“${from.name}” kaynağı şimdiye kadar ${firm} firmasını okuyordu, şimdi başka bir firmayı okuyor; dönemdeki kayıtların yerine onunkiler yazılmadı. Kaynağın veri tabanını ve firmasını düzeltin; yeni seçim doğruysa bu kaynağı arşivleyip yenisini ekleyin.`;
    // A copied data file bears the day on which it was copied.
    const isDataFile = backupOf(db, from)?.sourceDatabaseName === null;
    // Only a data file is refused here. For any other source with fewer vouchers that end earlier,
    // storeBooks writes the books and adds a warning.
    return isDataFile && mayBeOlder(stored, { journal, derived })
      ? `Dönemde ${extentOf(stored.voucherCount, stored.lastDate)} duruyor; okunan veri dosyasında ${extentOf(derived.stats.vouchers, journal.lastDate)} var. Dosya eski bir kopya olabilir, yazılmadı. ${ANYWAY}`
      : null;
  }
  // Which of two programs is the company's own now, only a person can tell.
  if (triggeredBy === 'zamanlayici')
    return `Dönemde “${from.name}” kaynağının kayıtları duruyor; zamanlanmış senkron onların yerine başka bir kaynağınkileri yazmaz. Artık kullanmadığınız kaynağı arşivleyin ya da bu kaynağı bir kez elle senkronlayın.`;
  // A reading with a later movedFrom continues the standing books and skips the two checks of
  // extent: '2024-04-01' against none is a successor, as any date sorts after ''.
  const isSuccessor = (now.movedFrom ?? '') > (present.movedFrom ?? '');
  const [until, vouchers] = [journal.lastDate ?? '', derived.stats.vouchers];
  if (!isSuccessor && isSameExtent(db, { stored, from, sourceId, present, now }, journal))
    return `Dönemde “${from.name}” kaynağının kayıtları duruyor ve aynı güne kadar gidiyor: ${extentOf(stored.voucherCount, stored.lastDate)}. Bu kaynakta ${extentOf(vouchers, until)} var. Hangisinin güncel olduğu kayıtlardan anlaşılmadığı için yazılmadı. Doğrusu bu kaynaksa önce “${from.name}” kaynağını arşivleyin.`;
  // Either shortfall is enough. Stored books with 900 vouchers up to 31 March stop a reading with
  // 850 up to 30 April, because 900 is more than 850.
  return !isSuccessor && ((stored.lastDate ?? '') > until || stored.voucherCount > vouchers)
    ? `Dönemde “${from.name}” kaynağının kayıtları duruyor: ${extentOf(stored.voucherCount, stored.lastDate)}. Bu kaynakta ${extentOf(vouchers, until)} var; daha eksik olduğu için yazılmadı. Doğrusu bu kaynaksa önce “${from.name}” kaynağını arşivleyin.`
    : null;
}

/** With whom a company deals: no other firm has the same ones. */
const PARTY_ACCOUNTS = ['120', '159', '320', '340'];
/** So few may all have been renamed. */
const FEWEST_PARTIES = 3;

/**
 * Collects names that can tell one firm from another. The four main accounts themselves, names
 * without three letters in a row and the filler name made from the code are left out, as they
 * could be alike anywhere.
 */
function partiesOf(lines: readonly { accountCode: string; accountName: string }[]): ReadonlySet<string> {
  const named = lines.filter(
    ({ accountCode, accountName }) =>
      PARTY_ACCOUNTS.includes(anaHesapKodu(accountCode)) &&
      !PARTY_ACCOUNTS.includes(accountCode) &&
      /\p{L}{3}/u.test(accountName) &&
      accountName !== `Hesap ${accountCode}`,
  );
  // Names are reduced to a key, so that small differences in spelling don't count; where the key
  // comes out empty, the folded name stands in for it.
  return new Set(named.map(({ accountName }) => partyKey(accountName) || foldText(accountName)));
}

/** A database may be swapped for another firm's under the same name: then none of the known parties is in it. */
function isOtherFirm(db: Db, mizanId: string, { result }: ParseOutcome): boolean {
  const before = partiesOf(listTrialBalanceLines(db, mizanId, { prefixes: PARTY_ACCOUNTS }));
  const now = partiesOf(result?.lines ?? []);
  // Both sides need at least three names, and a single common one is enough to rule out another
  // firm. With two known parties the answer is false whatever their names are.
  return Math.min(before.size, now.size) >= FEWEST_PARTIES && ![...before].some((name) => now.has(name));
}

const COMPARED_LINES = 1000;
/**
 * Below this the share is null, which counts neither as proof nor as doubt.
 */
const FEWEST_LINES = 20;
/** Firms may pay the same wages on the same day. */
const MOST_BY_CHANCE = 0.1;

/**
 * How much of the stored lines a reading holds; none of a few lines. Corrections and new charts of accounts leave most
 * lines their day and amount.
 */
function sharedPart(db: Db, storedId: string, readId: string): number | null {
  const { known, shared } = sharedLines(db, storedId, readId, COMPARED_LINES);
  // The lower limit also keeps the division away from zero. With 19 known lines the result is
  // null; with 20 of which one is shared it is 0.05, under MOST_BY_CHANCE.
  return known >= FEWEST_LINES ? shared / known : null;
}

/**
 * The stored journal with its source, set against a reading that comes from another source.
 */
interface Rivals {
  stored: JournalImportRow;
  from: DataSourceRow;
  sourceId: string | undefined;
  present: HeldBooks;
  now: HeldBooks;
}

/** Books of two programs that go as far: an old program may have been read once more after its successor. */
function isSameExtent(
  db: Db,
  { stored, from, sourceId, present, now }: Rivals,
  { sha256, lastDate }: ReadyBooks['journal'],
): boolean {
  // Without a sourceId no reader is found; its program is then undefined, so the two can't count
  // as the same database.
  const reader = findById({ db }, dataSources, sourceId ?? '');
  const isSameDatabase =
    reader?.program === from.program && sameText(present.books?.database, now.books?.database);
  // Equal digests mean equal content, so there is nothing to choose between. Two sources set up
  // for one database of one program aren't rivals either.
  return stored.lastDate === lastDate && stored.sourceSha256 !== sha256 && !isSameDatabase;
}

/** Vouchers are missing, those of the last days too. */
const mayBeOlder = (
  { voucherCount, lastDate }: JournalImportRow,
  { journal, derived }: Pick<ReadyBooks, 'journal' | 'derived'>,
) => derived.stats.vouchers < voucherCount && (journal.lastDate ?? '') < (lastDate ?? '');

/**
 * An empty string counts as undated like null does; newerBooksStand passes a missing last day that
 * way.
 */
const extentOf = (vouchers: number, until: string | null) =>
  `${formatInteger(vouchers)} fiş, son kayıt ${until ? formatDate(until) : 'tarihsiz'}`;

/** The books that the period's trial balance was read from, unless their source was archived since. */
function standingBooks(db: Db, mizan: Parameters<typeof heldBooks>[0] | undefined) {
  // Follows the ids from trial balance to journal to source, and a break anywhere gives null. That
  // is why the messages advise archiving: once the source has the status 'arsiv', its books no
  // longer stand in the way of another source.
  const id = mizan && heldBooks(mizan)?.journalId;
  const stored = id ? findById({ db }, journalImports, id) : undefined;
  const from = stored && findById({ db }, dataSources, stored.dataSourceId);
  return from && from.status !== 'arsiv' ? { stored, from } : null;
}

/**
 * The three omitted fields are filled in by record from the run and its source.
 */
type Outcome = Omit<Parameters<typeof insertSourceSync>[1], 'dataSourceId' | 'companyId' | 'startedAt'>;
/**
 * A failure may come before a period is known, so writeFailure takes this wider type; the other
 * writers insist on a period.
 */
type AnyRun = Omit<SyncRun, 'period'> & { period: FiscalPeriodRow | undefined };

/**
 * The common end of writeUnchanged, writeFailure and writeSync: one history row and one audit
 * entry that points to it, so neither is written without the other being attempted.
 */
function record(
  ctx: WriteContext,
  { source, period, note, ...run }: AnyRun,
  outcome: Outcome,
  details: object,
): SourceSyncRow {
  const { companyId } = source;
  // The order of the spreads matters. The outcome may override the defaults above it, and message
  // comes last because it joins the outcome's text with the note; if both are empty, null is
  // stored.
  const sync = insertSourceSync(ctx.repo, {
    ...run,
    dataSourceId: source.id,
    companyId,
    finishedAt: ctx.now,
    periodId: period?.id ?? null,
    periodLabel: period ? formatPeriod(period) : null,
    ...outcome,
    message: [outcome.message, note].filter(Boolean).join(' ') || null,
  });
  const after = { kaynak: source.name, sonuc: sync.status, ...details };
  ctx.audit({ action: 'kaynak.senkron', entityTable: 'source_syncs', entityId: sync.id, companyId, after });
  return sync;
}

/**
 * The default wording of writeUnchanged; a caller can pass OVERTAKEN in its place.
 */
const UNCHANGED = {
  summary: 'Sunucudaki özet değişmedi; yeni mizan üretilmedi.',
  message: 'Değişiklik yok: son fiş tarihi, fiş sayısı ve toplamlar önceki senkronla aynı.',
};

/** Who reads long is overtaken by who began later and has newer books. */
export const OVERTAKEN: typeof UNCHANGED = {
  summary: 'Daha sonra başlayan bir senkron önce bitti; mizan onunkidir.',
  message:
    'Bu okuma sürerken daha sonra başlayan bir senkron bitti; dönemde onun daha yeni kayıtları duruyor.',
};

/**
 * The fingerprint is kept although no draft is made. The outcome names no trial balance, so
 * differenceOf has nothing to compare for such a row.
 */
export const writeUnchanged = (
  ctx: WriteContext,
  run: SyncRun,
  { fingerprint, durationMs }: SourceBooks,
  { summary, message } = UNCHANGED,
): SourceSyncRow =>
  record(
    ctx,
    run,
    {
      status: 'degisiklik_yok',
      rowsRead: 1,
      durationMs,
      fingerprintJson: JSON.stringify(fingerprint),
      diffJson: JSON.stringify({ summary }),
      message,
    },
    { ozet: fingerprintText(fingerprint), sureMs: durationMs },
  );

/**
 * The text is cut to 1000 characters for the history and to 300 for the audit entry. The note is
 * joined after the cut, so the stored message can be longer than 1000.
 */
export const writeFailure = (ctx: WriteContext, run: AnyRun, message: string): SourceSyncRow =>
  record(ctx, run, { status: 'hata', message: message.slice(0, 1000) }, { ileti: message.slice(0, 300) });

/** A reading without lines leaves the period's trial balance and journal alone. */
export function writeSync(ctx: WriteContext, run: SyncRun, books: ReadyBooks, label?: string): WrittenSync {
  const { fingerprint, durationMs, derived, customerMoves } = books;
  // Must run before storeBooks, which replaces the journal and trial balance that the reading is
  // compared with; afterwards the books would be compared with themselves.
  const changes = changesSince(ctx.db, run, books);
  const sourceLabel = label ?? sourceLabelOf(ctx.db, run.source, formatPeriod(run.period), run.startedAt);
  // Storing also adds to derived.warnings, which the message below searches, so it can't be moved
  // after it.
  const stored = derived.lines.length ? storeBooks(ctx, run, books, sourceLabel) : null;
  const ids = {
    trialBalanceId: stored?.trialBalanceId ?? null,
    ledgerBatchId: stored?.ledgerBatchId ?? null,
  };
  const rowsRead = derived.stats.readLines + (customerMoves?.lines ?? 0);
  // Puts the parts that apply into one text and drops the rest. Warnings that begin with a name or
  // a date are found by their fixed ending, so storeBooks must keep that constant at the very end
  // of the text. If nothing was stored, the first warning serves as the reason.
  const message = [
    stored
      ? `${formatInteger(derived.stats.readLines)} fiş satırından ${formatInteger(books.outcome.result?.lines.length ?? 0)} hesaplı taslak mizan üretildi. ${stored.yevmiye.mesaj}`
      : (derived.warnings[0] ?? 'Dönemde fiş satırı yok; mizan üretilmedi.'),
    books.truncated && CUT_READ,
    derived.warnings.includes(OPENING_MISSING) && OPENING_MISSING,
    derived.warnings.find((warning) => warning.endsWith(COUNTED_AS_LIRA)),
    derived.warnings.find((warning) => warning.endsWith(BY_OPENING)),
    derived.warnings.find((warning) => warning.endsWith(OTHERS_REPLACED)),
    derived.warnings.find((warning) => warning.endsWith(HANDMADE_REPLACED)),
    derived.warnings.find((warning) => warning.endsWith(MAY_BE_OLDER)),
    stored && run.period.status === 'kapali' && PERIOD_CLOSED,
    derived.warnings.find((warning) => warning.endsWith(MONTHS_CLOSED)),
    customerMoves &&
      `${formatInteger(customerMoves.lines)} cari hareket okundu (borç ${formatMoneyMinor(customerMoves.debit)}, alacak ${formatMoneyMinor(customerMoves.credit)}); cari dökümler muavinden üretilir.`,
  ]
    .filter(Boolean)
    .join(' ');
  // No change and yet a write means that the sync was asked for regardless.
  const summary = changes.length
    ? `Değişen: ${changes.join(', ')}.`
    : 'Kaynak değişmedi; mizan istek üzerine yeniden üretildi.';
  const sync = record(
    ctx,
    run,
    {
      status: 'basarili',
      rowsRead,
      durationMs,
      sourceLabel,
      message,
      ...ids,
      fingerprintJson: JSON.stringify(fingerprint),
      diffJson: JSON.stringify({ summary }),
    },
    { ozet: fingerprintText(fingerprint), okunanSatir: rowsRead, sureMs: durationMs, ...ids },
  );
  // All warnings are returned, also those that the message doesn't repeat, such as the ones from
  // linkRenumbered and correctedBooks.
  return { sync, ...ids, warnings: derived.warnings, yevmiye: stored?.yevmiye ?? null };
}

/**
 * Looked up with includes, which compares the whole text, so storeBooks must push it without
 * anything added.
 */
const OPENING_MISSING =
  'Dönemin açılış fişi yok, önceki yılın kayıtları da programda değil: bilançoda yalnız bu dönemin hareketleri var, bakiyelere dayanan sonuçlar kesin değildir ve bulgu üretmez. Önceki yılı senkronlayıp bu dönemi yeniden senkronlayın. Şirket bu yıl kurulduysa dönemin ilk gününü kuruluş günü yapın.';

/**
 * Follows the sentence from withoutFirstMonths, which names the day from which income is known.
 */
const BY_OPENING =
  'Programa, önceki programın son mizanından gelir ve gider hesaplarını da içeren bir açılış fişi girip dönemi yeniden senkronlayın.';

/**
 * Goes straight into the message and isn't among the returned warnings.
 */
const PERIOD_CLOSED =
  'Dönem kapalı: kapanıştan sonra değişen kayıtlar da alındı; dönemin verilmiş beyannamelerini ve raporlarını kontrol edin.';

/**
 * Comes after the list of months; its opening words refer back to the changed entries named there.
 */
const MONTHS_CLOSED = 'Onlar da alındı; bu ayların verilmiş beyannamelerini ve raporlarını kontrol edin.';

/**
 * Begins in mid-sentence, because the quoted name of the replaced source goes in front.
 */
const OTHERS_REPLACED =
  'kaynağının kayıtları duruyordu; onların yerine bu kaynağınkiler geçti. Yanlışsa o kaynağı yeniden senkronlayın; doğruysa onu arşivleyin.';

const MAY_BE_OLDER =
  'Programda fiş silinmediyse eski bir kopya okunmuştur: kaynağın veri tabanını ya da dosyasını denetleyin.';

/**
 * Also a sentence ending: the label of the replaced trial balance comes before it.
 */
const HANDMADE_REPLACED =
  'duruyordu; onun yerine programın kayıtları geçti. Dosyada ya da elle yapılmış düzeltmeler bunlarda yoktur: programa da girin.';

/**
 * Stays among the warnings only; writeSync doesn't copy it into the message, since leaving the
 * vouchers out was a choice.
 */
const OPENING_LEFT_OUT =
  'Açılış fişleri istendiği gibi hariç tutuldu: bakiyelere dayanan sonuçlar kesin değildir ve bulgu üretmez.';

/** The draft passes the same checks as an uploaded trial balance. */
function storeBooks(ctx: WriteContext, { source, period }: SyncRun, books: ReadyBooks, sourceLabel: string) {
  const place = { companyId: source.companyId, periodId: period.id };
  // Fetched before the draft is created. The comparisons below need the books that are being
  // replaced, and a later call could return the new ones.
  const present = guncelMizan(ctx.db, place.companyId, place.periodId);
  if (present && isMadeByHand(ctx.db, present))
    books.derived.warnings.push(`Dönemde “${present.sourceLabel}” mizanı ${HANDMADE_REPLACED}`);
  const standing = standingBooks(ctx.db, present);
  const former = standing?.from;
  if (former && former.id !== source.id) books.derived.warnings.push(`“${former.name}” ${OTHERS_REPLACED}`);
  // The counterpart of the refusal in newerBooksStand: the books are written, but fewer vouchers
  // with an earlier last day are reported with both extents.
  if (standing && former?.id === source.id && mayBeOlder(standing.stored, books)) {
    const [{ voucherCount, lastDate }, { vouchers }] = [standing.stored, books.derived.stats];
    books.derived.warnings.push(
      `Dönemde ${extentOf(voucherCount, lastDate)} duruyordu; okunan kayıtlarda ${extentOf(vouchers, books.journal.lastDate)} var. ${MAY_BE_OLDER}`,
    );
  }
  // What was read before a month was closed may have lacked entries that its returns hold.
  const readAt = present && heldBooks(present)?.readAt;
  // Keeps closed months from the period's start on, and only if the old books were read at or
  // after the closing. With a closing on 10 April, books read on the 15th make a change worth
  // reporting; if they were read on the 5th, the difference may predate the closing. Without a
  // readAt no month is reported.
  const changedSince = changedMonths(present, books.outcome.sourceInfo?.held).filter((month) => {
    const lock = getPeriodLock(ctx.db, place.companyId, month);
    return month >= monthOf(period.startDate) && lock?.closed && readAt && (lock.closedAt ?? '') <= readAt;
  });
  if (changedSince.length)
    books.derived.warnings.push(
      `Kapalı aylarda değişen kayıtlar var: ${changedSince.map(formatMonth).join(', ')}. ${MONTHS_CLOSED}`,
    );
  // Taken before the draft exists, so that linkRenumbered can set the former accounts against the
  // new ones.
  const chart = presentChart(ctx.db, period);
  // An interrupted read is marked in the draft's label only; the history row keeps the plain label
  // and tells of the cut in its message.
  const mizan = createDraft(
    ctx,
    { ...place, scale: '1' },
    {
      sourceType: 'sql',
      sourceLabel: books.truncated ? `${sourceLabel} · okuma kesildi` : sourceLabel,
      outcome: withLines(books.outcome),
    },
    books.draft ?? undefined,
  );
  const trialBalanceId = mizan.id;
  books.derived.warnings.push(...linkRenumbered(ctx, chart, trialBalanceId));
  // Goes through all periods of the company, not just this one, so corrected books in another year
  // are reported as well.
  for (const { id } of listFiscalPeriods(ctx.db, place.companyId)) {
    const other = guncelMizan(ctx.db, place.companyId, id);
    const corrected = other && correctedBooks(ctx.db, other.id);
    if (corrected) books.derived.warnings.push(corrected);
  }
  const inOtherCurrency = currencyDoubtOf(ctx.db, mizan);
  if (inOtherCurrency) books.derived.warnings.push(inOtherCurrency);
  // At most one warning about the opening is given: a known first day for income takes precedence,
  // and after it the rule decides whether the opening was left out on purpose or is missing.
  const beginsOn = incomeBeginsOn(ctx.db, mizan);
  if (beginsOn) books.derived.warnings.push(`${withoutFirstMonths(beginsOn)} ${BY_OPENING}`);
  else if (lacksOpening(ctx.db, mizan))
    books.derived.warnings.push(books.rule.openingRule === 'haric' ? OPENING_LEFT_OUT : OPENING_MISSING);
  // The journal is tied to the new trial balance; changesSince later follows this link to find out
  // which books were held.
  const journalPlace = { ...place, dataSourceId: source.id, trialBalanceId };
  const journal = writeJournal(ctx.repo, journalPlace, books);
  // Sums prepared ahead belong to rows that were written just now. If the journal wasn't written
  // anew, missingLedger is used, and null becomes undefined for the call.
  const summed = journal.durum === 'yazildi' ? books.ahead : books.missingLedger;
  const ledger = turetYevmiyeMuavini(ctx, journal.importId, summed ?? undefined);
  // Announced after both journal and ledger are in place, so whoever reacts finds the two in step.
  veriDegisti(ctx, { ...place, turler: ['yevmiye', 'muavin'] });
  olderListsComparedAgain(ctx, place.companyId, period.startDate);
  // The two messages are joined without a separator, so any space between them has to come from
  // muavinMetni.
  return {
    trialBalanceId,
    ledgerBatchId: ledger.batchId,
    yevmiye: { ...journal, mesaj: journal.mesaj + muavinMetni(ledger) },
  };
}
