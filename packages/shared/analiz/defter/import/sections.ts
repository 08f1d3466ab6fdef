// Printed books keep receipts and expenses apart: one below the other, or side by side as on paper.
import { normalizeImportText } from '../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../sheets/sheet.ts';
import type { BookEntryKind } from '../entries.ts';
import { detectBookImportLayout } from './layout.ts';

const TITLE =
  /^(?:20\d\d )?(?:(?:yili|donemi) )?(?:(gelir|hasilat)|gider|masraf)(?:ler|lar)?i?(?: (?:kayitlari|listesi|bolumu|tablosu|sayfasi))?$/;

export function kindOfTitle(cell: Cell): BookEntryKind | null {
  const title = typeof cell === 'string' ? TITLE.exec(normalizeImportText(cell)) : null;
  return title && (title[1] ? 'gelir' : 'gider');
}

/** The kind of entry that a title above each row names; none where a list has no section for each side. */
export function sectionKinds(rows: readonly Row[]): (at: number) => BookEntryKind | null {
  const titles = rows.flatMap((row, at) => {
    const [only, another] = row.filter((cell) => cellText(cell));
    const kind = another === undefined ? kindOfTitle(only) : null;
    return kind ? [{ at, kind }] : [];
  });
  const hasBoth = new Set(titles.map(({ kind }) => kind)).size > 1;
  return (at) => (hasBoth && titles.findLast((title) => title.at < at)?.kind) || null;
}

/** A sheet whose receipts stand beside its expenses has them below each other. */
export function withSidesStacked(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const headerRow = detectBookImportLayout(rows)?.headerRow ?? 0;
  const titles = rows[headerRow - 1] ?? [];
  const [first, second, third] = titles.flatMap((cell, column) => {
    const kind = kindOfTitle(cell);
    return kind ? [{ kind, column }] : [];
  });
  if (!first || !second || third || first.kind === second.kind) return sheet;
  const headings = (rows[headerRow] ?? []).map(normalizeImportText);
  const right = headings.indexOf(headings.find(Boolean) ?? '', second.column);
  const left = headings.findIndex(Boolean);
  const own = headings.slice(left, right).filter(Boolean);
  if (right < 0 || String(own) !== String(headings.slice(right).filter(Boolean))) return sheet;
  const below = rows.slice(headerRow + 1);
  return {
    ...sheet,
    rows: [
      ...rows.slice(0, headerRow - 1),
      [titles[first.column]],
      ...rows.slice(headerRow).map((row) => row.slice(left, right)),
      [titles[second.column]],
      ...below.map((row) => row.slice(right)),
    ],
  };
}
