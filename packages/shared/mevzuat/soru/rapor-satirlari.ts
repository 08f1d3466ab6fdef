/*
 * Flattens a report into rows of text that each carry the citation under which they can be found
 * again, and shortens a long text to the part around a search term. Sections are handled in
 * document order, and their place supplies a name where a heading is lacking.
 */
import type { ReportDocument, ReportSection } from '../../rapor/document.ts';
import { formatReportCell } from '../../rapor/print/cell-format.ts';
import { foldChars } from '../../text/folding.ts';
import type { RaporSatiri } from './satir-arama.ts';
import { sozcukKoku } from './sozcukler.ts';

/**
 * `||` lets an empty heading fall back to the number as well. The number counts every section,
 * even those that give no row.
 */
function satirlari(section: ReportSection, index: number): RaporSatiri[] {
  const bolum = ('heading' in section && section.heading) || `Bölüm ${index + 1}`;
  switch (section.type) {
    case 'keyValue':
      return section.items.map((item) => ({
        atif: `${bolum} · ${item.label}`,
        bolum,
        metin: `${item.label}: ${formatReportCell(item.value, item).text}`,
      }));
    case 'paragraph':
      return [{ atif: bolum, bolum, metin: section.text }];
    case 'table':
      return section.rows.map((row, at) => ({
        atif: `${bolum}, satır ${at + 1}`,
        bolum,
        metin: section.columns
          .map((column) => `${column.label}: ${formatReportCell(row[column.key], column).text}`)
          .join(' · '),
      }));
    case 'warning': {
      const title = section.title ?? 'Uyarı';
      return [{ atif: title, bolum: title, metin: section.messages.join(' ') }];
    }
    case 'image':
      return [];
  }
}

/** What a report says, row by row; pictures say nothing. */
export const raporSatirlari = ({ sections }: ReportDocument): RaporSatiri[] => sections.flatMap(satirlari);

const BEFORE_MATCH = 80;

/** The text around the first of the terms, in at most that many characters. */
export function kesit(metin: string, terimler: readonly string[], sinir: number): string {
  if (metin.length <= sinir) return metin;
  // Places found in the folded text cut the original below, so folding must keep every character's
  // position.
  const folded = foldChars(metin);
  // Comparing by `sozcukKoku` lets "istisnalar" find "istisnası". Absent terms must go, or their
  // -1 would win the minimum.
  const places = terimler.map((term) => folded.indexOf(sozcukKoku(foldChars(term)))).filter((at) => at >= 0);
  // The earliest place wins, whatever the order of the terms. Near the end the window moves back
  // to stay full: for a match at 200 in 269 characters with a limit of 150, the start is 119, not
  // 120.
  const start = places.length
    ? Math.max(0, Math.min(Math.min(...places) - BEFORE_MATCH, metin.length - sinir))
    : 0;
  const end = start + sinir;
  return `${start ? '… ' : ''}${metin.slice(start, end).trim()}${end < metin.length ? ' …' : ''}`;
}
