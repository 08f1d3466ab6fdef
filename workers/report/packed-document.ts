// Handing a long table to a thread in one go would hold up the main process: its rows are packed bit by bit.
import { setImmediate } from 'node:timers/promises';
import { deserialize, serialize } from 'node:v8';
import type { ReportDocument, ReportSection, TableSection } from '#shared/rapor/document.ts';

const ROWS_AT_ONCE = 500;

type PackedSection =
  Exclude<ReportSection, TableSection> | (Omit<TableSection, 'rows'> & { rows: Uint8Array<ArrayBuffer>[] });

export type PackedDocument = Omit<ReportDocument, 'sections'> & { sections: PackedSection[] };

async function packRows(rows: TableSection['rows']): Promise<Uint8Array<ArrayBuffer>[]> {
  const pieces: Uint8Array<ArrayBuffer>[] = [];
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

/** Where the packed rows lie: given to a thread, they needn't be copied. */
export const packedMemory = ({ sections }: PackedDocument): ArrayBuffer[] =>
  sections.flatMap((section) => (section.type === 'table' ? section.rows.map(({ buffer }) => buffer) : []));

export const unpackDocument = (packed: PackedDocument): ReportDocument => ({
  ...packed,
  sections: packed.sections.map((section) =>
    section.type === 'table'
      ? { ...section, rows: section.rows.flatMap((piece) => deserialize(piece)) }
      : section,
  ),
});
