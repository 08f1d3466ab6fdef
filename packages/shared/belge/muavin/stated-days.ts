import type { Row } from '../../sheets/sheet.ts';
import { readTitleDates } from '../taninma/title-dates.ts';
import type { ParsedLedger } from './rows.ts';

type EntryDays = Pick<ParsedLedger, 'periodStart' | 'periodEnd' | 'ofAllCurrencies'>;

const NONE = { statedStart: null, statedEnd: null };

/**
 * The days that a ledger's title names ("01.01.2025 - 31.12.2025"): its first and last entry may lie within them. What
 * was printed while they last holds nothing of later days. Without them a ledger in another currency goes as far as its file.
 */
export function statedDays(
  title: readonly Row[],
  { periodStart, periodEnd, ofAllCurrencies }: EntryDays,
  today: string,
): { statedStart: string | null; statedEnd: string | null } {
  if (!periodStart || !periodEnd) return NONE;
  // Some programs print the fiscal year above the days that were asked for.
  const spans = title
    .flatMap((row) => readTitleDates([row]) ?? [])
    .filter(({ from, to }) => from < to && from <= periodStart && to >= periodEnd);
  const [from] = spans
    .map((span) => span.from)
    .sort()
    .reverse();
  const [to] = spans.map((span) => span.to).sort();
  if (!from || !to)
    return ofAllCurrencies ? { statedStart: ofAllCurrencies.from, statedEnd: ofAllCurrencies.to } : NONE;
  const [printed = to] = [to, today].sort();
  return { statedStart: from, statedEnd: [printed, periodEnd].sort()[1] ?? to };
}
