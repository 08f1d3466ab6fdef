// Whose return a PDF is, for which period and of which tax.
import { textLines } from '../../belge/taninma/beyanname/text-lines.ts';
import { readPaper } from '../../belge/vergi/paper.ts';
import { isValidIsoDate } from '../../dates/iso-date.ts';
import { normalizeForSearch } from '../../text/folding.ts';
import type { VergiTuru } from './items.ts';

const HEAD_LINES = 80;
const YEAR = /(?<!\d)20\d{2}(?!\d)/g;

export function kimlikCikar(lines: readonly string[], gv: boolean) {
  const { title, taxNo, period } = readPaper(textLines(lines), gv);
  return {
    unvan: title ?? '',
    vkn: taxNo ?? '',
    donem: period.days?.join(' – ') ?? String(period.year ?? ''),
  };
}

/** The calendar year in which the return's period begins. */
export const donemYiliCikar = (donem: string): number | null => Number(donem.match(YEAR)?.[0]) || null;

/** The last day of the return's period; none where it names only a year. */
export function donemSonuCikar(donem: string): string | null {
  const day = donem.match(/\d+/g)?.slice(3).toReversed().join('-') ?? '';
  return isValidIsoDate(day) ? day : null;
}

export function beyannameTuruTahmin(lines: readonly string[]): VergiTuru | null {
  const [, tax] =
    /(kurumlar|gelir) vergisi beyanname/.exec(normalizeForSearch(lines.slice(0, HEAD_LINES).join(' '))) ?? [];
  if (!tax) return null;
  return tax === 'gelir' ? 'GV' : 'KV';
}
