import type { ReportDocument, ReportSection, TableSection } from '#shared/rapor/document.ts';
import { prepareTable } from '#shared/rapor/print/table-measure.ts';

export type PageOrientation = 'dikey' | 'yatay';

/** What an upright A4 page holds side by side in a table's small print. */
const PORTRAIT_CHARS = 116;
const GAP_CHARS = 2;
/** A text wraps well at this width; it alone is no reason to turn the page. */
const WRAPPED_TEXT_CHARS = 20;
/** So few rows may wrap as they must: a turned page would be as good as empty. */
const FEW_ROWS = 5;
/** The first rows and the totals tell how wide a table runs. */
const MEASURED_ROWS = 200;

export function isWideTable(section: TableSection): boolean {
  if (section.landscape !== undefined) return section.landscape;
  const { minChars, charWidths } = prepareTable({
    ...section,
    columns: section.columns.map((column) => ({ ...column, weight: 1 })),
    rows: section.rows.slice(0, MEASURED_ROWS),
  });
  const needs =
    section.rows.length <= FEW_ROWS
      ? minChars
      : minChars.map((least, index) => Math.max(least, Math.min(charWidths[index] ?? 0, WRAPPED_TEXT_CHARS)));
  return needs.reduce((sum, chars) => sum + chars + GAP_CHARS, 0) > PORTRAIT_CHARS;
}

/** A table that asks for a landscape page gets one; then the document's wish holds; then the table's width. */
export function sectionOrientation(section: ReportSection, document: ReportDocument): PageOrientation {
  if (section.type === 'table' && section.landscape) return 'yatay';
  if (document.orientation === 'dikey' || document.orientation === 'yatay') return document.orientation;
  return section.type === 'table' && isWideTable(section) ? 'yatay' : 'dikey';
}

export interface OrientationGroup {
  orientation: PageOrientation;
  sections: ReportSection[];
}

const isText = ({ type }: ReportSection) => type === 'paragraph' || type === 'warning';

/** A sentence between two turned tables needs no upright page for itself. */
function staysTurned(document: ReportDocument, index: number): boolean {
  const next = document.sections.slice(index).find((section) => !isText(section));
  return next !== undefined && sectionOrientation(next, document) === 'yatay';
}

/** Sections that share their pages; there is always one group, for the title. */
export function orientationGroups(document: ReportDocument): OrientationGroup[] {
  const groups: OrientationGroup[] = [];
  for (const [index, section] of document.sections.entries()) {
    const last = groups.at(-1);
    const orientation =
      last?.orientation === 'yatay' && staysTurned(document, index)
        ? 'yatay'
        : sectionOrientation(section, document);
    if (last?.orientation === orientation) last.sections.push(section);
    else groups.push({ orientation, sections: [section] });
  }
  return groups.length ? groups : [{ orientation: 'dikey', sections: [] }];
}
