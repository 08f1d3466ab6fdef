/*
 * Turns the three figures of a cash flow into Turkish sentences for its reader: first what the
 * flows brought or used, then warnings about the operating result and about a gap to the balance
 * sheets.
 */
import { DEPRECIATION_OBSTACLE } from '#shared/analiz/snapshot/extended-snapshot.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import type { Figure } from '#shared/money/figure.ts';
import { formatTRY } from '#shared/text/display.ts';
import type { IndirectCashflow } from './cash-flow.ts';

/** What a reader should see first in a cash flow. */
export function commentsOf(
  { faaliyet, yatirim, finansman }: IndirectCashflow['figures'],
  netProfit: Decimal,
  difference: Decimal,
): string[] {
  const operating = faaliyet.value;
  const comments = [
    flowSentence('Faaliyetler', faaliyet),
    flowSentence('Yatırımlar', yatirim),
    flowSentence('Finansman', finansman),
  ].filter((sentence) => sentence !== null);
  // The second warning can't join the first: an operating figure that is mixed with investment
  // doesn't tell whether the operations used cash.
  if (faaliyet.status === 'kismi')
    comments.push(`Faaliyet ve yatırım nakdi birbirinden ayrılamadı: ${DEPRECIATION_OBSTACLE}.`);
  else if (operating?.lessThan(0) && netProfit.greaterThan(0))
    comments.push(
      'Dönem kârla kapandığı hâlde faaliyetler nakit tüketti: kâr varlık satışından gelmiş, alacak ve stoka bağlanmış ya da borçlar ödenmiş olabilir.',
    );
  if (!difference.isZero())
    comments.push(
      `Tablo ile bilançodaki nakit değişimi arasında ${formatTRY(difference.abs())} fark var; açılış ve dönem sonu bilançolarının denkliğini kontrol edin.`,
    );
  return comments;
}

function flowSentence(subject: string, { value, status }: Figure): string | null {
  if (!value || value.isZero() || status === 'kismi') return null;
  // The amount is printed without its sign and the verb carries the direction: -1500 is shown as
  // 1500 with 'kullandı'.
  return `${subject} ${formatTRY(value.abs())} nakit ${value.greaterThan(0) ? 'sağladı' : 'kullandı'}.`;
}
