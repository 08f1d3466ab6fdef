/*
 * Works out what importing a bank statement file into one chosen account would do, and returns it
 * as data for the preview step. The account comes first, because its currency and the balance it
 * held before the statement decide which way of reading the file is right. The file as read that
 * way, not as picked, then goes through the search for duplicates and overlaps, the matching with
 * stored records and the checks that yield sentences for the user. Blockers and warnings are built
 * as lists in which a check that finds nothing leaves false, which is filtered out at the end.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { DuplicateStatement, statementImportPreview } from '#shared/contracts/nakit/statements.ts';
import { compareKeys } from '#shared/dates/compare-keys.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { addMonthsClamped } from '#shared/dates/months.ts';
import { FOREIGN, mayHold } from '#shared/kur/heading-currency.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS, STATEMENT_MAX_TOLERANCE_DAYS } from '#shared/nakit/ekstre/limits.ts';
import { matchLines } from '#shared/nakit/ekstre/matching/match.ts';
import { rowsBehindGap, runningFrom } from '#shared/nakit/ekstre/reading/balances.ts';
import { formatDate, formatDateTime } from '#shared/text/dates.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import type { ReadStatement } from '#workers/parse/read-statement.ts';
import type { Db } from '../../db/connection.ts';
import { bankAccounts } from '../../db/schema/index.ts';
import { listAccountBalances } from '../../db/stores/nakit/account-balances.ts';
import { repeatedMovements } from '../../db/stores/nakit/bank-statement-lines.ts';
import {
  findActiveStatementBySha,
  findOverlappingStatements,
} from '../../db/stores/nakit/bank-statements.ts';
import type { PickedFile } from '../../files/lists/read-picked.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireOwned } from '../../router/guards.ts';
import { otherCompanyWarning } from '../../sirket/companies/other-company.ts';
import { othersReader, ownerReader } from '../flow-classes/own-transfers.ts';
import { loadCandidates } from './candidates.ts';
import { statementSummary } from './views.ts';

export type StatementFile = PickedFile & ReadStatement;

/**
 * Caps the row numbers named in both the warning about unread rows and the one about balance gaps.
 * With five such rows the sentence counts 5, names the first three and ends in " …".
 */
const NAMED_SKIPPED_ROWS = 3;

/** The content alone decides, across companies; of one that the user may not see, nothing is named. */
export function duplicateOf({ db, scope }: HandlerContext, sha256: string): DuplicateStatement | null {
  const statement = findActiveStatementBySha(db, sha256);
  if (!statement) return null;
  const summary = statementSummary(db, statement);
  if (scope.all || scope.ids.has(statement.companyId)) return { ...summary, statementId: statement.id };
  // The spread comes first so that the three fields after it replace the real ones. Whatever else
  // the summary holds, such as the period and the time of import, still reaches the user.
  return {
    ...summary,
    statementId: null,
    accountLabel: 'erişiminiz olmayan bir şirketin hesabı',
    fileName: 'Ekstre',
  };
}

/**
 * Also serves a statement that the user may not see, since duplicateOf has already put neutral
 * words in place of the account and the file name.
 */
export const duplicateSentence = (earlier: DuplicateStatement): string =>
  `Bu ekstre ${formatDateTime(earlier.importedAt)} tarihinde zaten yüklenmiş (${earlier.accountLabel}, ${formatDate(earlier.periodStart)} – ${formatDate(earlier.periodEnd)}, ${earlier.fileName}). Yeniden yüklemek için önce o ekstreyi arşive alın.`;

/** What an account held on the evening before a statement's first day, if that is known. */
function balanceBefore(db: Db, bankAccountId: string, { periodStart }: StatementFile): number | null {
  // Stops one day early because a balance of the first day may already hold that day's movements.
  // For a period from 2026-01-13 it asks for balances up to 2026-01-12.
  const to = addDays(periodStart, -1);
  const [last] = listAccountBalances(db, { bankAccountId, statuses: ['aktif'], to, limit: 1 });
  // Null means unknown and must not become 0, which readingOf would take for a real starting
  // balance.
  return last?.totalMinor ?? null;
}

/** What a way to read the file would bring in; the account's currency, or what it held before, may tell the right one. */
function readingOf(
  file: StatementFile,
  currency: string,
  chosen: number | undefined,
  beforeMinor: number | null,
) {
  const { choices } = file;
  const own = choices.filter(({ amountCurrency }) => amountCurrency === currency);
  // Beside amounts in lira "Döviz" means the account's own currency.
  const ofCurrency =
    own.length || currency === 'TRY'
      ? own
      : choices.filter(({ amountCurrency }) => amountCurrency === FOREIGN);
  // An unknown balance gives null, so the tests below treat it like lines that don't run on from
  // the balance.
  const runFrom = (lines: StatementFile['lines']) =>
    beforeMinor === null ? null : runningFrom(lines, beforeMinor);
  // Where no choice fits the account's currency, the balance is tried on all of them instead of
  // giving up.
  const continuing = (ofCurrency.length ? ofCurrency : choices).filter(({ lines }) => runFrom(lines));
  // The balance has the first say and the currency the second. If two choices are left, "another"
  // is set and neither is taken; the user then has to choose.
  const [only = null, another] = continuing.length ? continuing : ofCurrency;
  // Compared with undefined because 0 is a valid choice, the first one. An index outside the list
  // gives null, as if nothing had been settled.
  const choice = chosen === undefined ? (another ? null : only) : (choices[chosen] ?? null);
  const read = { ...file, ...choice, format: file.format };
  // The same lines with the opposite sign, used when only they run on from the known balance. With
  // 100000 held before and a single row of 9000 beside a balance of 91000, the movement must be
  // -9000.
  const paid = read.lines.map((line) => ({ ...line, amountMinor: -line.amountMinor }));
  // Amounts without signs were taken for receipts.
  const lines = read.isGuess && !runFrom(read.lines) && runFrom(paid) ? paid : read.lines;
  // For MT940 nothing is taken over from the running balances. Elsewhere a successful run
  // overrides the file's own fields and ends the guess; false or null spreads to nothing.
  const running = file.format !== 'mt940' && runFrom(lines);
  return {
    file: { ...read, lines, ...(running && { ...running, isGuess: false }) },
    reading: choice && choices.indexOf(choice),
    choices: choices.map(({ label, lines }) => {
      // Sums one side of a choice: amounts above zero when isIn is true, the others when it is
      // false. The label can then show the user how the readings differ.
      const sumOf = (isIn: boolean) =>
        formatMoneyMinor(
          lines.reduce((sum, line) => sum + (line.amountMinor > 0 === isIn ? line.amountMinor : 0), 0),
          currency,
        );
      return `${label}: giriş ${sumOf(true)}, çıkış ${sumOf(false)}`;
    }),
  };
}

const CHOOSE_READING =
  'Ekstrenin hareketleri birden fazla yolla okunabiliyor ve bakiyeler hangisinin doğru olduğunu göstermiyor. Önizleme adımında doğru olanı seçin.';

/** What the balances tell of that no movement shows. */
function gapWarning({ format, lines, openingMinor, closingMinor }: StatementFile, currency: string) {
  const rows = rowsBehindGap(lines);
  if (rows.length)
    return `Ekstredeki bakiyeler ${rows.length} yerde hareketlerin tutarıyla ilerlemiyor (satır ${rows.slice(0, NAMED_SKIPPED_ROWS).join(', ')}${rows.length > NAMED_SKIPPED_ROWS ? ' …' : ''}). Eksik bir hareket ya da ayrı kesilmiş bir masraf olabilir; bankanın ekstresiyle karşılaştırın.`;
  // Totals are compared for MT940 only, and only when both balances are known; the false is
  // dropped by warningsOf.
  if (format !== 'mt940' || openingMinor === null || closingMinor === null) return false;
  // Opening plus movements minus closing. 100 + 50 - 150 gives 0 and no warning; with a closing of
  // 160 it gives -10, so movements worth 10 don't show up in the file.
  const gap = lines.reduce((balance, { amountMinor }) => balance + amountMinor, openingMinor) - closingMinor;
  return (
    gap !== 0 &&
    `Hareketlerin toplamı açılış ve kapanış bakiyelerinin farkını ${formatMoneyMinor(Math.abs(gap), currency)} ${gap > 0 ? 'aşıyor' : 'karşılamıyor'}. Dosyada eksik hareket olabilir; bankanın ekstresiyle karşılaştırın.`
  );
}

/** An account whose last statement is older wasn't kept until now. */
const MONTHS_MISSED = 3;

/** Where the account's last statement before this one ended with another balance, no statement shows what moved between them. */
function missingDaysWarning(
  db: Db,
  bankAccountId: string,
  { periodStart, openingMinor }: StatementFile,
  currency: string,
) {
  // The window ends the day before this statement begins, and the sort puts the latest end first,
  // so the comparison is with the nearest earlier statement.
  const [last] = findOverlappingStatements(db, {
    bankAccountId,
    periodStart: addMonthsClamped(periodStart, -MONTHS_MISSED),
    periodEnd: addDays(periodStart, -1),
  }).toSorted((a, b) => compareKeys(b.periodEnd, a.periodEnd));
  if (openingMinor === null || !last?.periodEnd || last.closingMinor === null) return [];
  // A statement found in the window may still run into this one's period, and then no days lie
  // between them. If the last one ended on 8 January with 2000 and this one opens on the 12th with
  // 1900, the user is warned; with 2000 he isn't.
  return last.periodEnd < periodStart && last.closingMinor !== openingMinor
    ? [
        `Bu hesabın önceki ekstresi ${formatDate(last.periodEnd)} günü ${formatMoneyMinor(last.closingMinor, currency)} ile bitiyor, bu ekstre ${formatMoneyMinor(openingMinor, currency)} ile başlıyor. Aradaki hareketler hiçbir ekstrede yok; o günleri de içeren bir ekstre yükleyin.`,
      ]
    : [];
}

function warningsOf(
  file: StatementFile,
  currency: string,
  ibanLast4: string | null,
  today: string,
  overlapCount: number,
): string[] {
  const { errors, doubts, isGuess, lines, closingMinor, accountEnd } = file;
  const skipped = errors
    .slice(0, NAMED_SKIPPED_ROWS)
    .map(({ rowNo, message }) => `satır ${rowNo}: ${message}`);
  const more = errors.length > NAMED_SKIPPED_ROWS ? ' …' : '';
  // Days are ISO strings, so comparing text compares dates. A movement of today isn't ahead.
  const ahead = lines.filter(({ txDate }) => txDate > today).length;
  return [
    accountEnd !== null &&
      ibanLast4 !== null &&
      accountEnd !== ibanLast4 &&
      `Ekstre sonu ${accountEnd} olan bir hesabın, seçtiğiniz hesabın IBAN’ı ise ${ibanLast4} ile bitiyor. Başka bir hesabın ekstresini yüklemediğinizden emin olun.`,
    errors.length > 0 &&
      `Ekstrede ${formatInteger(errors.length)} satır okunamadı ve atlandı (${skipped.join('; ')}${more}). Atlanan hareketler eşleştirilmez; dosyayı kontrol edin.`,
    ...doubts,
    gapWarning(file, currency),
    ahead > 0 &&
      `${formatInteger(ahead)} hareketin tarihi bugünden sonra. İleri tarihli hareket için ödeme veya bakiye önerisi uygulanamaz.`,
    (isGuess || closingMinor === null) &&
      lines.every(({ amountMinor }) => amountMinor > 0) &&
      'Ekstredeki bütün tutarlar artı ve yönlerini gösteren bir bilgi yok; hepsi hesaba giriş sayıldı. Ödemeler de varsa ekstreyi borç ve alacak sütunlarıyla yeniden alın.',
    closingMinor === null &&
      'Ekstrede güvenilir bir kapanış bakiyesi bulunamadı; "Günlük bakiyeyi ekstre kapanışıyla güncelle" önerisi pasif kalır.',
    overlapCount > 0 &&
      `Bu hesapta dönemi çakışan ${overlapCount} ekstre daha var. Aynı hareketi iki kez işlememek için önceki ekstredeki eşleşmeleri kontrol edin; eşleşen kayıtlar ikinci ekstrede yeniden eşleştirilmez.`,
  ].filter((warning) => warning !== false);
}

export function computePreview(
  ctx: HandlerContext,
  picked: StatementFile,
  input: InputOf<typeof statementImportPreview>,
) {
  const { companyId, bankAccountId, toleranceDays = STATEMENT_MATCH_TOLERANCE_DAYS.value } = input;
  const account = requireOwned(ctx, bankAccounts, { id: bankAccountId, companyId }, 'Banka hesabı');
  const { currency } = account;
  const { file, reading, choices } = readingOf(
    picked,
    currency,
    input.reading,
    balanceBefore(ctx.db, bankAccountId, picked),
  );
  // Takes the hash from the file as read, after the choice was laid over it, so that two accounts
  // in one file can each be imported once.
  const duplicate = duplicateOf(ctx, file.sha256);
  const overlaps = findOverlappingStatements(ctx.db, { ...file, bankAccountId });
  const otherCompany = otherCompanyWarning(ctx, companyId, file.titles);
  const { today, names, unheld } = loadCandidates(ctx, account);
  const records = unheld(file.lines);
  const byKey = new Map(records.map((record) => [record.key, record]));
  const repeated = repeatedMovements(ctx.db, { bankAccountId }, file.lines);
  // The result is read by position below, so matches must stay in the order of file.lines.
  const matches = matchLines(file.lines, records, {
    toleranceDays,
    lateDays: STATEMENT_MAX_TOLERANCE_DAYS.value,
    repeated,
    namesOnlyOwner: ownerReader(ctx.db, companyId, { alsoExchanges: true }),
    ...othersReader(ctx.db, companyId),
  });
  // The spread of the file comes first, so reading and choices from readingOf win over its fields.
  // Missing days are looked for only when no statement overlaps, since an overlap has its own
  // warning.
  return {
    ...file,
    currency,
    choices,
    reading,
    toleranceDays,
    duplicate,
    overlaps,
    accountLabel: account.label,
    bankName: names.bankName(account.bankId),
    lineCount: file.lines.length,
    blockers: [
      account.status === 'arsiv' && 'Arşivdeki banka hesabına ekstre yüklenemez.',
      duplicate !== null && duplicateSentence(duplicate),
      choices.length > 0 && reading === null && CHOOSE_READING,
      !mayHold(file.currency ?? undefined, currency) &&
        `Ekstre ${file.currency === FOREIGN ? 'döviz' : file.currency} cinsinden, seçilen hesap ${currency} cinsinden. Para birimi aynı olan hesabı seçin.`,
    ].filter((blocker) => blocker !== false),
    warnings: [
      ...(otherCompany ? [otherCompany] : []),
      ...warningsOf(file, currency, account.ibanLast4, today, overlaps.length),
      ...(overlaps.length ? [] : missingDaysWarning(ctx.db, bankAccountId, file, currency)),
    ],
    lines: file.lines.flatMap((line, index) => {
      // A line without an entry in matches is left out. An entry without a candidate keeps its
      // line, with null as the candidate.
      const match = matches[index];
      return match
        ? { ...line, match: { ...match, candidate: byKey.get(match.candidateKey ?? '') ?? null } }
        : [];
    }),
  };
}
