/*
 * Turns an opened limit list into bank limit records, one for a bank and currency. Both handlers
 * go through `preview`, which reads the lines, pairs them with the company's active records and
 * decides whether a line is new, an update, the same or older. Apply repeats that work instead of
 * trusting an earlier screen, refuses the list as a whole if a kept line has a problem, and then
 * saves the new and updated lines under one stored file. The report day decides throughout whether
 * the list or the record is the more recent.
 */
import { unmatchedBanks } from '#shared/banka/liste/bank-names.ts';
import {
  extractLimitLines,
  limitAction,
  limitLineErrors,
  otherReportDays,
  outdatedAmounts,
  pastLimits,
} from '#shared/banka/liste/limit-list.ts';
import type { LimitAction } from '#shared/banka/liste/vocabulary.ts';
import { limitImportApply, limitImportPreview } from '#shared/contracts/banka/imports.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { bankLimits } from '../../db/schema/index.ts';
import { type BankLimitRow, listBankLimits } from '../../db/stores/banka/bank-limits.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { announce } from '../records/writer.ts';
import {
  activeBanks,
  assertApplicable,
  assertNotAhead,
  type ImportSessions,
  otherOwner,
  sheetOf,
} from './import-file.ts';

type Input = InputOf<typeof limitImportPreview>;

export function registerLimitImport(router: Router, sessions: ImportSessions): void {
  router.handle(limitImportPreview, (input, ctx) => preview(input, ctx, sessions));
  router.handle(limitImportApply, (input, ctx) => apply(input, ctx, sessions));
}

/**
 * The key under which lines and records meet, such as `<bankId>:TRY`. A line whose bank wasn't
 * recognised gets `null` in its place, so it must not reach the save step.
 */
const scopeOf = ({ bankId, currency }: { bankId: string | null; currency: string }) =>
  `${bankId}:${currency}`;

/** A limit that a bank has taken back is in no list any more, but would go on counting as room for loans. */
function lackingLimits(records: readonly BankLimitRow[], bankNames: ReadonlyMap<string, string>): string[] {
  // The total limit is shown if the record has one, even when it is 0; the cash limit stands in
  // for a null total. A bank that isn't among the active ones has no name here.
  const named = records.map(
    ({ bankId, currency, totalLimitMinor, cashLimitMinor }) =>
      `${bankNames.get(bankId) ?? 'Kapalı banka'} ${formatMoneyMinor(totalLimitMinor ?? cashLimitMinor, currency)}`,
  );
  return named.length
    ? [
        `Listede olmayan ${named.length} limit kaydı olduğu gibi kalacak ve kullanılabilir limitte sayılacak: ${named.join(', ')}. Banka limiti kaldırdıysa kaydı Limit ve Findeks ekranında arşivleyin.`,
      ]
    : [];
}

/**
 * Apply calls this again, so what gets written follows the records and exclusions at that moment.
 */
function preview(input: Input, ctx: HandlerContext, sessions: ImportSessions) {
  const { companyId, mapping, defaultCurrency = '', asOf, takenOlder } = input;
  const file = sessions.fileOf(ctx, input.token, 'limit');
  const company = requireActiveCompany(ctx, companyId);
  const { banks, findBank } = activeBanks(ctx, input.bankAssignments);
  const sheet = sheetOf(file, input.sheet);
  const read = extractLimitLines(sheet, mapping, defaultCurrency, findBank);
  // Holds one record per key; if two active rows shared a bank and currency, the later one would
  // take the place of the earlier.
  const records = new Map(
    listBankLimits(ctx.db, { companyIds: [companyId], statuses: ['aktif'] }).map((row) => [
      scopeOf(row),
      row,
    ]),
  );
  // Excluded lines are left out first, so taking out one of two rows for the same bank and
  // currency resolves the conflict: without row 3, row 4 becomes the first.
  const used = Map.groupBy(
    read.lines.filter(({ key }) => !input.excluded.includes(key)),
    scopeOf,
  );

  const lines = read.lines.map((line) => {
    const excluded = input.excluded.includes(line.key);
    const problems = excluded ? [] : limitLineErrors(line, company.name);
    // An excluded line may have no group at all, and then stands for itself.
    const [first = line] = used.get(scopeOf(line)) ?? [];
    // The comparison is by object, which works because the grouping holds the very lines being
    // mapped. The first row of a group stays free of this problem, and a line with other problems
    // shows those alone.
    if (!excluded && !problems.length && first !== line)
      problems.push(
        `Bu banka ve para birimi ${first.sourceRow}. satırda da var. Tekrarsa birini çıkarın; ayrı ürünlerse bankanın toplamını tek satırda yazıp dosyayı yeniden seçin.`,
      );
    // Days are year-first strings, so comparing them as text orders them by date. A line that is
    // excluded or has problems gets no action and falls out of the counts by action.
    const stored = records.get(scopeOf(line));
    return {
      ...line,
      excluded,
      problems,
      stored,
      action:
        excluded || problems.length ? null : limitAction(line, stored, asOf, takenOlder.includes(line.key)),
      newerReport: stored && stored.reportDate > asOf ? stored.reportDate : null,
    };
  });
  // A record reported after this list's day may be newer than the list, so its absence proves
  // nothing. A record whose line was excluded does count as lacking.
  const lacking = [...records.values()].filter(
    (record) => !used.has(scopeOf(record)) && record.reportDate <= asOf,
  );
  // Warnings about past limits and other report days concern the lines to be saved, so excluded
  // ones are left out.
  const taken = lines.filter(({ excluded }) => !excluded);
  const count = (wanted: LimitAction) => lines.filter(({ action }) => action === wanted).length;
  return {
    file,
    fileName: file.fileName,
    lines,
    banks,
    totalsSkipped: read.totalsSkipped,
    unmatchedBanks: unmatchedBanks(lines),
    // One bank's own list says nothing of the others, and a name that isn't recognised may be any.
    warnings: [
      ...otherOwner(ctx, companyId, sheet, mapping),
      ...read.warnings,
      ...pastLimits(taken, asOf),
      ...otherReportDays(taken, asOf),
      ...(lines.every(({ bankId }) => bankId) && new Set(lines.map(({ bankId }) => bankId)).size > 1
        ? lackingLimits(lacking, new Map(banks.map(({ id, name }) => [id, name])))
        : []),
    ],
    summary: {
      newCount: count('new'),
      updateCount: count('update'),
      sameCount: count('same'),
      olderCount: count('older'),
      errorCount: lines.filter(({ problems }) => problems.length).length,
    },
  };
}

function apply(input: Input, ctx: HandlerContext, sessions: ImportSessions) {
  const { companyId, asOf } = input;
  // The result includes the stored rows with their versions, which the saves below need.
  const { file, fileName, lines, summary } = preview(input, ctx, sessions);
  const { errorCount, newCount: created, updateCount: updated } = summary;
  const unchanged = summary.sameCount + summary.olderCount;
  assertNotAhead(ctx, asOf);
  // Same and older lines don't count as work: a list with nothing else in it is refused, and no
  // file is saved for it.
  assertApplicable(
    errorCount,
    created + updated,
    'Uygulanacak yeni veya değişen satır yok; kayıtlar zaten güncel.',
  );
  // Comes after the checks, so a refused list leaves no stored file behind.
  const fileId = sessions.saveImportFile(ctx, input, file);
  const reason = `Excel yüklemesi: ${fileName}`;
  for (const { action, bankId, currency, values, stored } of lines) {
    if ((action !== 'new' && action !== 'update') || !bankId) continue;
    // Amounts of the record that this report makes outdated are replaced only if the list is of a
    // later day than the record.
    const outdated = stored && asOf > stored.reportDate ? outdatedAmounts(values, stored) : {};
    // The list's own values are spread after the outdated ones and win where both name an amount.
    const reported = { ...outdated, ...values, reportDate: asOf, source: 'excel' as const };
    // An update passes the version that was read along with the id; a new record needs its
    // company, bank and currency as well.
    if (stored)
      saveWithHistory(bankLimits, { id: stored.id, version: stored.version, ...reported }, ctx.repo, reason);
    else saveWithHistory(bankLimits, { companyId, bankId, currency, ...reported }, ctx.repo, reason);
  }
  const result = { created, updated, unchanged, fileId };
  // One announcement covers the whole list, under the file's id and not that of a limit.
  announce(ctx, { table: 'bank_limits', id: fileId, companyId, after: { ...result, fileName, asOf } });
  return result;
}
