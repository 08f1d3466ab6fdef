// Handing a long table to a thread in one go would hold up the main process: its rows are packed bit by bit.
import { setImmediate } from 'node:timers/promises';
import { deserialize, serialize } from 'node:v8';
import type { ReportDocument, ReportSection, TableSection } from '#shared/rapor/document.ts';

const ROWS_AT_ONCE = 500;

type PackedSection =
  Exclude<ReportSection, TableSection> | (Omit<TableSection, 'rows'> & { rows: Uint8Array[] });

export type PackedDocument = Omit<ReportDocument, 'sections'> & { sections: PackedSection[] };

async function packRows(rows: TableSection['rows']): Promise<Uint8Array[]> {
  const pieces: Uint8Array[] = [];
  for (let from = 0; from < rows.length; from += ROWS_AT_ONCE) {
    pieces.push(serialize(rows.slice(from, from + ROWS_AT_ONCE)));
    await setImmediate();
  }
  return pieces;
}

export async function packDocument(document: ReportDocument): Promise<PackedDocument> {
  const sections: PackedSection[] = [];
  for (const section of document.sections)
    sections.push(section.type === 'table' ? { ...section, rows: await packRows(section.rows) } : section);
  return { ...document, sections };
}

export const unpackDocument = (packed: PackedDocument): ReportDocument => ({
  ...packed,
  sections: packed.sections.map((section) =>
    section.type === 'table'
      ? { ...section, rows: section.rows.flatMap((piece) => deserialize(piece)) }
      : section,
  ),
});
