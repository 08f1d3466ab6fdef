/*
 * Gathers the footnotes of a report from its cells. A generator walks the key-value items and
 * table cells in document order, normalizeCell supplies each one's status and note, and the result
 * puts the document's own footnotes first, then the legend of the statuses found, then the notes.
 * The legend goes by status, so a partial null, which prints no mark, is still explained.
 */
import { withReadableDays } from '../../text/dates.ts';
import type { ReportCell, ReportDocument } from '../document.ts';
import { ESTIMATED_MARK, MISSING_TEXT, normalizeCell, PARTIAL_MARK } from './cell-format.ts';

export const PARTIAL_FOOTNOTE = `${PARTIAL_MARK} Kısmi değer: kaynakların bir bölümü eksik olduğundan yalnız eldeki kayıtlardan hesaplanmıştır.`;
export const ESTIMATED_FOOTNOTE = `${ESTIMATED_MARK} Tahmini değer: kesin kayda değil, bir varsayıma ya da yaklaşık hesaba dayanır.`;
export const MISSING_FOOTNOTE = `${MISSING_TEXT}: değeri hesaplamak için gereken kayıt henüz yoktur; sıfır anlamına gelmez.`;

/** In the order in which they are explained. */
const UNCERTAIN = {
  kismi: { footnote: PARTIAL_FOOTNOTE, prefix: `${PARTIAL_MARK} ` },
  tahmini: { footnote: ESTIMATED_FOOTNOTE, prefix: `${ESTIMATED_MARK} ` },
  eksik: { footnote: MISSING_FOOTNOTE, prefix: '' },
} as const;

export function* documentCells(document: ReportDocument): Generator<ReportCell> {
  for (const section of document.sections) {
    if (section.type === 'keyValue') for (const { value } of section.items) yield value;
    if (section.type !== 'table') continue;
    // The totals come last, as one more row. Only keys of declared columns are read, so a value
    // under another key adds no footnote.
    for (const row of section.totals ? [...section.rows, section.totals] : section.rows)
      for (const { key } of section.columns) yield row[key];
  }
}

/** The document's own footnotes, then what the marks in it mean, then why each marked value isn't exact. */
export function collectFootnotes(document: ReportDocument): string[] {
  const found = new Set<string>();
  /** Each with the mark of the first value that has it. */
  const notes = new Map<string, string>();
  for (const cell of documentCells(document)) {
    const { status, note, notCalculable } = normalizeCell(cell);
    // Such a note gets no mark in front, and it is kept even when the status is exact. Being
    // stored first, it also stays unmarked if the same cell is uncertain.
    if (notCalculable && note && !notes.has(note)) notes.set(note, note);
    if (status === 'kesin') continue;
    found.add(status);
    if (note && !notes.has(note)) notes.set(note, UNCERTAIN[status].prefix + note);
  }
  const legend = Object.entries(UNCERTAIN).flatMap(([status, { footnote }]) =>
    found.has(status) ? [footnote] : [],
  );
  // An own footnote that repeats a cell's note is dropped here, as the note comes later with its
  // mark and the final Set would take the two for different texts.
  const own = (document.footnotes ?? []).filter((footnote) => !notes.has(footnote));
  // Duplicates are removed after the days are rewritten, so notes that differ only in how a day is
  // written become one.
  return [...new Set([...own, ...legend, ...notes.values()].map(withReadableDays))];
}
