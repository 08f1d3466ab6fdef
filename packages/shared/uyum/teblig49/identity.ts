// Whose return a PDF is, for which period and of which tax.
import { isValidIsoDate } from '../../dates/iso-date.ts';
import { normalizeForSearch } from '../../text/folding.ts';
import type { VergiTuru } from './items.ts';

const HEAD_LINES = 80;
const CONTINUATION_WITHIN = 3;
const DATE_RANGE = /(\d{2}[./-]\d{2}[./-]\d{4})\s*[-–]\s*(\d{2}[./-]\d{2}[./-]\d{4})/;
const YEAR = /(?<!\d)20\d{2}(?!\d)/g;

/** Empty for a number or a neighbouring label. */
export function temizDeger(text = ''): string {
  const folded = normalizeForSearch(text);
  const isLabel =
    /beyanname|vergilendirme|sicil|soyadi|unvan/.test(folded) ||
    (folded.includes('vergi') && folded.includes('kimlik'));
  return isLabel || /^[\d.,\s]*$/.test(text) ? '' : text.trim();
}

const TITLE_LABEL = /^.*?[uü]nvan\p{L}*(\s+devam\p{L}*)?\s*\)?\s*:?/iu;
const valueAt = (lines: readonly string[], index: number) =>
  temizDeger(lines[index]?.replace(TITLE_LABEL, '').trim() || lines[index + 1]);

export function kimlikCikar(allLines: readonly string[], gv: boolean) {
  const lines = allLines.slice(0, HEAD_LINES);
  const folded = lines.map((line) => normalizeForSearch(line));
  const kimlik = { unvan: '', vkn: '', donem: '' };
  for (const [index, label] of folded.entries()) {
    const withNext = lines.slice(index, index + 2).join(' ');
    if (label.includes('vergi kimlik')) kimlik.vkn ||= /(?<!\d)\d{10,11}(?!\d)/.exec(withNext)?.[0] ?? '';
    const value =
      !kimlik.unvan && label.includes('unvan') && !label.includes('devam') && valueAt(lines, index);
    if (value) {
      const offset = folded
        .slice(index + 1, index + 1 + CONTINUATION_WITHIN)
        .findIndex((next) => next.includes('devam'));
      const rest = offset < 0 ? '' : valueAt(lines, index + 1 + offset);
      // A person's surname stands first on the form.
      kimlik.unvan = (gv ? `${rest} ${value}` : `${value} ${rest}`).trim();
    }
    const range = DATE_RANGE.exec(label);
    if (range) kimlik.donem ||= `${range[1]} – ${range[2]}`;
    else if (/donem tipi|vergilendirme donemi|hesap donemi/.test(label))
      kimlik.donem ||= withNext.match(YEAR)?.[0] ?? '';
  }
  return kimlik;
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
