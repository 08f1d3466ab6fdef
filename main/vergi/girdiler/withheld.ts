import { debitNetOf, linesUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { Steps } from '#shared/data/steps.ts';
import { Decimal } from '#shared/money/decimal.ts';
import { estimated, type Figure } from '#shared/money/figure.ts';
import type { RunChoice } from '#shared/rapor/params.ts';
import { formatTRY } from '#shared/text/display.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { isWithheldTax, PREPAID_TAX_ACCOUNT } from '#shared/vergi/withheld-tax.ts';
import { openingForRunInSteps } from '../../analiz/context/related-lines.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import { completedRunRef } from '../../db/stores/analiz/analysis-runs.ts';
import { heldBooks } from '../../db/stores/belge/journal-opening.ts';
import { mizanSatirlariInSteps } from './analysis.ts';

/**
 * What a trial balance without vouchers tells of tax that others withheld. It may hold last year's, too, unless that year is
 * known to have left none.
 */
export function* withheldOnBalances(
  db: Db,
  companyId: string,
  choice: RunChoice,
): Steps<{ figure: Figure } | { doubt: string } | null> {
  const books = yield* mizanSatirlariInSteps(db, companyId, [PREPAID_TAX_ACCOUNT], choice);
  const run = books && completedRunRef(db, books.run.id);
  const lines = books?.satirlar.filter(({ ad }) => isWithheldTax(ad)) ?? [];
  // Closing the year moves them to 371.
  const amount = topla(lines.map(({ net, borc }) => (net.isZero() ? borc : net)));
  if (!run || !amount.gt(0)) return null;
  const mizan = findById({ db }, trialBalances, run.trialBalanceId);
  const held = mizan && heldBooks(mizan);
  // Vouchers tell what this year's are, unless another program kept the first ones.
  if (held?.journalId && !held.movedFrom) return null;
  const opening = yield* openingForRunInSteps(db, run);
  const before = opening && linesUnder(opening.lines, [PREPAID_TAX_ACCOUNT]);
  const isOwn = before && sumOf(before, debitNetOf).isZero();
  const carried = before?.filter(({ accountName }) => isWithheldTax(accountName)) ?? [];
  const debited = topla(lines.map(({ borc }) => borc));
  // Nothing but what last year left there, which its own returns have set off.
  const left = sumOf(carried, debitNetOf);
  if (amount.eq(left) && (debited.eq(amount) || debited.isZero())) return null;
  const added = Decimal.max(amount, debited).minus(left);
  return isOwn
    ? {
        figure: estimated(
          amount,
          lines.map(({ source }) => source),
          'Adında kesinti ya da stopaj geçen 193 alt hesaplarıdır; önceki yıldan devir yoktur.',
          'para',
        ),
      }
    : {
        doubt: `193’te adı kesinti ya da stopaj olan hesaplarda ${formatTRY(left.gt(0) && added.gt(0) ? added : amount)} var; bu yıl kesildiyse kesilen vergi olarak yazın.`,
      };
}
