/*
 * Takes tables that hold only awaited values out of a built report. One closing paragraph names
 * them, and the notes of their missing cells join the footnotes. A report without such tables is
 * returned as the same object.
 */
import type { ReportDocument, TableSection } from '#shared/rapor/document.ts';
import { normalizeCell } from '#shared/rapor/print/cell-format.ts';
import { documentCells } from '#shared/rapor/print/footnotes.ts';

const NOT_SHOWN = 'Verisi bulunmadığı için rapora alınmayan tablolar';

/** Whether nothing but the names of its rows could be filled. */
function isValueless({ columns, rows }: TableSection): boolean {
  // Skips the numbering column and the first one after it, which names the rows.
  const [, ...values] = columns.filter(({ key }) => key !== 'no');
  // Stays false for a table without rows or with merely blank values, which is therefore kept.
  let awaited = false;
  for (const row of rows)
    for (const { key } of values) {
      const { status, value, notCalculable } = normalizeCell(row[key]);
      // One such cell keeps the table, and so does a 0, which is a value; an 'eksik' cell beside
      // blanks doesn't.
      if (notCalculable) return false;
      if (status === 'eksik') awaited = true;
      else if (value !== null && value !== '') return false;
    }
  return awaited;
}

/** Nobody reads a page of awaited values: one line names such tables, and the footnotes tell what they lack. */
export function withoutValuelessTables(built: ReportDocument): ReportDocument {
  const dropped = built.sections.filter((section) => section.type === 'table' && isValueless(section));
  if (!dropped.length) return built;
  const names = dropped.map((section) => ('heading' in section && section.heading) || built.title);
  const reasons = [...documentCells({ ...built, sections: dropped })].flatMap((cell) => {
    const { status, note } = normalizeCell(cell);
    return status === 'eksik' && note ? [note] : [];
  });
  // The Set lists a shared reason once, after the footnotes that were there.
  return {
    ...built,
    sections: [
      ...built.sections.filter((section) => !dropped.includes(section)),
      { type: 'paragraph', text: `${NOT_SHOWN}: ${names.join(', ')}.` },
    ],
    footnotes: [...new Set([...(built.footnotes ?? []), ...reasons])],
  };
}
