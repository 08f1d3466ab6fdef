import { readDate } from '../../sheets/list-cells.ts';
import { cellText, type Row } from '../../sheets/sheet.ts';

interface EntryDays {
  periodStart: string | null;
  periodEnd: string | null;
}

const NONE = { statedStart: null, statedEnd: null };

const DAY = /\b(\d{1,2}[./-]\d{1,2}[./-]\d{4}|\d{4}-\d{2}-\d{2})\b/g;

/**
 * The days that a ledger's title names ("01.01.2025 - 31.12.2025"): its first and last entry may lie within them. What
 * was printed while they last holds nothing of later days.
 */
export function statedDays(
  title: readonly Row[],
  { periodStart, periodEnd }: EntryDays,
  today: string,
): { statedStart: string | null; statedEnd: string | null } {
  if (!periodStart || !periodEnd) return NONE;
  for (const row of title) {
    const [from, to] = Array.from(row.map(cellText).join(' ').matchAll(DAY), ([day]) => readDate(day));
    if (!from || !to || from > periodStart || to < periodEnd) continue;
    const [printed = to] = [to, today].sort();
    return { statedStart: from, statedEnd: [printed, periodEnd].sort()[1] ?? to };
  }
  return NONE;
}
