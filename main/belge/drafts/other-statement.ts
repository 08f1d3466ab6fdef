// Accountants hand over the balance sheet and the income statement as two files, and a period has one analysis.
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { accountSum } from '#shared/analiz/tablolar/lines/sums.ts';
import { isBalancingLine } from '#shared/belge/taninma/beyanname/balancing-entry.ts';
import type { DataQualityCheck } from '#shared/belge/taninma/kontroller/check.ts';
import { renumbered, totalsOf } from '#shared/belge/taninma/mizan/totals.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import { formatTRY } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { trialBalanceLinesOf } from '../../db/stores/analiz/trial-balance-steps.ts';
import { listTrialBalances } from '../../db/stores/analiz/trial-balances.ts';
import type { DraftPlace, DraftSource } from './create.ts';
import { withIncomeBeforeClosing } from './income-before-closing.ts';

/**
 * `accounts` tells by the first digit which lines belong to a statement, and `result` names the
 * accounts whose sum is the result of the period there.
 */
const STATEMENTS = {
  bilanco: { name: 'bilanço', accounts: /^[1-5]/, result: ['59'] },
  gelir: { name: 'gelir tablosu', accounts: /^6/, result: ['6'] },
} as const;
type Statement = (typeof STATEMENTS)[keyof typeof STATEMENTS];

/**
 * The patterns look at the first character, so a code with a leading space would match neither
 * statement without the trim.
 */
const linesOf = (lines: readonly ParsedMizanLine[], { accounts }: Statement) =>
  lines.filter(({ accountCode }) => accounts.test(accountCode.trim()));

/**
 * Summed on the credit side, so a loss is negative in both statements: sales of 500 less costs of
 * 400, 130 and 10 give -40, as does a loss of 40 in group 59.
 */
const resultOf = (lines: readonly ParsedMizanLine[], { result }: Statement): Decimal =>
  accountSum(
    lines.filter((line) => !isBalancingLine(line)),
    result,
    'alacak',
  );

/** A file with one statement keeps the other one of its period when both have the same result. */
export function withOtherStatement(db: Db, place: DraftPlace, source: DraftSource): DraftSource {
  const { companyId, periodId, scale } = place;
  const { outcome } = source;
  const { result, sourceInfo } = outcome;
  if (sourceInfo.kind === 'MIZAN') return withIncomeBeforeClosing(db, place, source);
  const { bilanco, gelir } = STATEMENTS;
  // One line outside its accounts is enough to rule a statement out, so a file that holds both is
  // returned unchanged below.
  const own = [bilanco, gelir].find((one) => linesOf(result.lines, one).length === result.lines.length);
  if (!sourceInfo.statementSource || !own) return source;
  const other = own === gelir ? bilanco : gelir;
  // A draft that was not analysed yet does not count as the earlier upload.
  const [latest] = listTrialBalances(db, {
    companyIds: [companyId],
    periodId,
    statuses: ['analiz_edildi'],
  });
  if (!latest || latest.detectedKind === 'MIZAN') return source;
  const kept = linesOf(trialBalanceLinesOf(db, latest.id) ?? [], other);
  if (!kept.length) return source;
  const [here, there] = [resultOf(result.lines, own), resultOf(kept, other)];
  // The scale is applied later, by writeLinesAhead, to the whole source, so kept lines would be
  // multiplied along with the file's own. Two results of zero agree without proving anything.
  const isProven = scale === '1' && !here.isZero() && here.equals(there);
  const check: DataQualityCheck = {
    checkCode: 'DIGER_TABLO',
    severity: isProven ? 'INFO' : 'WARNING',
    passed: isProven,
    message: isProven
      ? `Belgede olmayan ${other.name} bu dönemin önceki yüklemesinden (${latest.sourceLabel}) alındı: dönem sonucu ikisinde de ${formatTRY(here)}.`
      : `Belgede ${other.name} yok, analiz onsuz yapılır. Bu dönemin önceki yüklemesindeki (${latest.sourceLabel}) alınmadı: orada dönem sonucu ${formatTRY(there)}, bu belgede ${formatTRY(here)}. İki tabloyu tek Excel dosyasının iki sayfası olarak da yükleyebilirsiniz.`,
  };
  const checks = [...outcome.checks, check];
  // The file's own lines stay as they are, and the warning tells both results.
  if (!isProven) return { ...source, outcome: { ...outcome, checks } };
  // The balance sheet goes first, whichever file came later. Rows are numbered anew because both
  // parts bring their own numbers.
  const lines = renumbered(own === gelir ? [...kept, ...result.lines] : [...result.lines, ...kept]);
  return { ...source, outcome: { ...outcome, checks, result: { ...result, lines, ...totalsOf(lines) } } };
}
