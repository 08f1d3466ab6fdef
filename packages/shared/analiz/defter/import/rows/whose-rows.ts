// Flats, members and cars pay alike: what tells one from another may stand in a column that no field of an entry has.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row } from '../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../entries.ts';
import { isOfMonthColumn } from '../days/month-ends.ts';
import type { BookImportMapping } from '../headings/columns.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { KindColumn } from '../kinds/kind-column.ts';

/** "Daire", "Blok", "Üye No", "Öğrenci Numarası", "Araç Plakası" */
const WHOSE =
  /^(?:daire|bagimsiz bolum|kapi|konut|villa|dukkan|blok|uye|ogrenci|kursiyer|sporcu|abone|(?:arac )?plaka(?:si)?)(?: (?:no|numarasi|adi))?$/;
const AS_NUMBER = / (?:no|numaras[ıi])\.?$/iu;
const BLOCK = /^blok/;

/** "3" below "Daire No" is "Daire 3", "A" below "Blok" is "A Blok"; "Daire 3" and "34 ABC 12" say it themselves. */
export function namedBy(heading: Cell, cell: Cell): string {
  const [title, text] = [cellText(heading).replace(AS_NUMBER, ''), cellText(cell)];
  if (!text || /\p{L}{2}|\d\P{L}*\p{L}.*\d/u.test(text)) return text;
  return BLOCK.test(normalizeImportText(heading)) ? `${text} ${title}` : `${title} ${text}`;
}

/** Adds to what was received of whom or for which flat it came, where its list has a column of its own for that. */
export function whoseNamer(
  rows: readonly Row[],
  headerRow: number,
  mapping: BookImportMapping,
  ofKinds: readonly KindColumn[],
): (entry: ImportedEntry) => ImportedEntry {
  const headings = rows[headerRow] ?? [];
  // "Daire" beside "Dükkan" may hold what they paid.
  const used = new Set([...Object.values(mapping), ...ofKinds.map(({ column }) => column)]);
  const columns = headings.flatMap((heading, column) =>
    !used.has(column) && WHOSE.test(normalizeImportText(heading)) ? [column] : [],
  );
  if (!columns.length) return (entry) => entry;
  return (entry) => {
    const { kind, description, counterparty, rowNo } = entry;
    if (!SALES_KINDS.includes(kind) || isOfMonthColumn(description)) return entry;
    const told = ` ${normalizeImportText(`${description} ${counterparty ?? ''}`)} `;
    const names = columns
      .map((column) => namedBy(headings[column], rows[rowNo - 1]?.[column]))
      .filter((name) => name && !told.includes(` ${normalizeImportText(name)} `));
    return names.length ? { ...entry, description: [description, ...names].join(' · ') } : entry;
  };
}
