// A program may print sales and purchases under the same headings: the numbers and the names in them tell which they are.

import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type SheetData } from '../../../../sheets/sheet.ts';
import { partyKey } from '../../../../text/party-key.ts';
import { type BookEntryKind, SALES_KINDS } from '../../entries.ts';
import type { BookImportMapping } from './columns.ts';

/** Whom an entry or a row names, and its paper's number. */
export interface NamedPaper {
  kind: BookEntryKind;
  counterparty: string | null;
  documentNo: string | null;
}
type Paper = Omit<NamedPaper, 'kind'>;

/** Where a list's papers stand. */
export interface PapersLayout {
  headerRow: number;
  mapping: BookImportMapping;
}

/** "ABC" of "ABC2025000000012": a seller numbers his papers in one series, his suppliers in theirs; "GIB" is everybody's. */
const seriesOf = (paper: Paper): string =>
  /^(?!gib)[a-z]+/.exec(normalizeImportText(paper.documentNo))?.[0] ?? '';
const partyOf = (paper: Paper): string => partyKey(paper.counterparty);
/** Of anybody; "Hasta" or "Kiracı" says who pays. */
const NAMES_ANYBODY = /^(?:cari|firma|sirket|unvan|karsi taraf|hesap)\b/;

const papersIn = (
  { rows }: SheetData,
  { headerRow, mapping: { counterparty = -1, documentNo = -1 } }: PapersLayout,
): Paper[] =>
  rows.slice(headerRow + 1).map((row) => ({
    counterparty: cellText(row[counterparty]),
    documentNo: cellText(row[documentNo]),
  }));

const ofSide = (papers: readonly NamedPaper[], kind: BookEntryKind): NamedPaper[] =>
  papers.filter((paper) => SALES_KINDS.includes(paper.kind) === SALES_KINDS.includes(kind));

/**
 * Whether invoices may be those of the other side: they name no firm and no series that the book knows on their own. Without
 * either a list tells nothing of it.
 */
export function mayBeOtherSides(
  sheet: SheetData,
  layout: PapersLayout,
  kind: BookEntryKind,
  papers: readonly NamedPaper[],
): boolean {
  const headed: Cell = sheet.rows[layout.headerRow]?.[layout.mapping.counterparty ?? -1] ?? null;
  const isOfAnybody =
    layout.mapping.counterparty === undefined || NAMES_ANYBODY.test(normalizeImportText(headed));
  const listed = papersIn(sheet, layout);
  const own = ofSide(papers, kind);
  const [isSeriesKnown = null, isPartyKnown = null] = [seriesOf, partyOf].map((nameOf) => {
    const [named, known] = [listed, own].map((some) => new Set(some.map(nameOf).filter(Boolean)));
    return named?.size && known?.size ? [...named].some((name) => known.has(name)) : null;
  });
  // A customer may sell something, too.
  const isKnown = SALES_KINDS.includes(kind)
    ? (isSeriesKnown ?? isPartyKnown)
    : isSeriesKnown || (isPartyKnown ?? isSeriesKnown);
  return isOfAnybody && isKnown === false;
}

/** On which side the book knows most of a list's papers, where it is clear: a sale's number is of one's own series. */
export function sideOfPapers(
  sheet: SheetData,
  layout: PapersLayout,
  kinds: readonly BookEntryKind[],
  papers: readonly NamedPaper[],
): BookEntryKind | undefined {
  const listed = papersIn(sheet, layout).filter((paper) => seriesOf(paper) || partyOf(paper));
  const seriesAs = (kind: BookEntryKind) => new Set(ofSide(papers, kind).map(seriesOf).filter(Boolean));
  const issued = seriesAs('emtia_satis');
  const isIssued = (paper: Paper) => issued.has(seriesOf(paper));
  const knownAs = (kind: BookEntryKind) => {
    // Without a series a sale is told by its customer, who may be a supplier, too.
    if (issued.size && SALES_KINDS.includes(kind)) return listed.filter(isIssued).length;
    const [series, parties] = [seriesAs(kind), new Set(ofSide(papers, kind).map(partyOf).filter(Boolean))];
    return listed.filter(
      (paper) => !isIssued(paper) && (series.has(seriesOf(paper)) || parties.has(partyOf(paper))),
    ).length;
  };
  const [most, next] = kinds
    .map((kind) => ({ kind, known: knownAs(kind) }))
    .sort((one, other) => other.known - one.known);
  if (!most || !next || most.known <= next.known * 2) return undefined;
  // Names alone have to be most of them.
  const least = issued.size ? listed.length : listed.length + 1;
  return most.known * 2 >= least ? most.kind : undefined;
}
