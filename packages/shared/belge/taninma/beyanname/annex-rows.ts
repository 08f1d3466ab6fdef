import type { Decimal } from '../../../money/decimal.ts';
import { parseAmount } from '../../../text/number-cell.ts';
import type { StatementRow } from '../kalemler/column-lines.ts';
import { groupOfCode, partOfCode, type StatementPart } from '../kalemler/groups.ts';
import { foldLabel, isLettered, isNumbered, withoutNumber } from '../kalemler/item-label.ts';
import { type PlacedLabel, placeLabel, type StatementPlace } from '../kalemler/place-label.ts';
import { PRINTED_AMOUNT, type TextLine, tutarSatirdan } from './text-lines.ts';

/** The balance sheet and income statement that a return carries as annexes. */
export interface AnnexRows {
  rows: StatementRow[];
  /** Provisional returns print one amount column, others the previous and the current period. */
  singleColumn: boolean;
  /** The amounts of the current period are those after the correction for inflation. */
  isAdjusted: boolean;
  unmatchedLabels: string[];
}

interface PrintedRow {
  label: string;
  /** The line above when it ends in text: the beginning of a broken label, or a heading. */
  above: string;
  /** None beside headings. */
  amounts: readonly Decimal[];
}

/** Labels with the amounts behind them; a line may hold several. */
function* printedRows(lines: readonly TextLine[]): Generator<PrintedRow> {
  let above = '';
  for (const { raw } of lines) {
    let label = '';
    let end = 0;
    let amounts: Decimal[] = [];
    for (const match of raw.matchAll(PRINTED_AMOUNT)) {
      const text = raw.slice(end, match.index).trim();
      if (text && amounts.length) {
        yield { label: label || above, above, amounts };
        amounts = [];
      }
      label = text || label;
      const amount = parseAmount(match[0]);
      if (amount) amounts.push(amount);
      end = match.index + match[0].length;
    }
    const rest = raw.slice(end).trim();
    if (amounts.length) yield { label: label || above, above, amounts };
    if (rest) yield { label: rest, above, amounts: [] };
    above = rest;
  }
}

const RETURN_COLUMNS = 2;

type Columns = Pick<AnnexRows, 'rows' | 'singleColumn' | 'unmatchedLabels'>;

/** Rows of one amount among rows of two don't tell the period to which they belong. */
function inColumns(rows: readonly StatementRow[]): Columns {
  const full = rows.filter(({ amounts }) => amounts.length >= RETURN_COLUMNS);
  if (full.length * 2 < rows.length) return { rows: [...rows], singleColumn: true, unmatchedLabels: [] };
  const unclear = rows.filter(({ amounts }) => amounts.length < RETURN_COLUMNS);
  return { rows: full, singleColumn: false, unmatchedLabels: unclear.map(({ label }) => label) };
}

/** Over the last column; its end may be cut off. */
const ADJUSTED = /\benflasyon\b/;

/**
 * Some years' returns print the current period twice, the second time after the correction for inflation, with which the
 * books go on (VUK geçici md. 33 and mük. md. 298). A statement without that column keeps its own.
 */
function withoutUnadjusted(lines: readonly TextLine[], rows: readonly StatementRow[]): StatementRow[] | null {
  const heading = lines.findIndex((line) => ADJUSTED.test(line.text) && !tutarSatirdan(line));
  if (heading < 0) return null;
  const headings = lines.slice(Math.max(heading - HEADING_LINES, 0), heading + HEADING_LINES);
  const unadjusted = headings.some(({ text }) => text.includes('onceki')) ? 1 : 0;
  const isWide = ({ amounts }: StatementRow) => amounts.length === unadjusted + 2;
  const wideParts = new Set(
    Array.from(
      Map.groupBy(rows, ({ code }) => partOfCode(code) === 'GELIR'),
      ([isIncome, own]) => (own.filter(isWide).length * 2 > own.length ? isIncome : null),
    ),
  );
  const isPrintedTwice = ({ code }: StatementRow) => wideParts.has(partOfCode(code) === 'GELIR');
  if (!rows.some(isPrintedTwice)) return null;
  return rows.map((row) =>
    isPrintedTwice(row) && isWide(row) ? { ...row, amounts: row.amounts.toSpliced(unadjusted, 1) } : row,
  );
}
const HEADING_LINES = 3;

const OUTSIDE: StatementPlace = { part: null, group: null };

/** The section or statement that begins here; the income statement begins with its first group. */
const openedPart = (label: string, placed: PlacedLabel | null): StatementPart | null =>
  placed?.kind === 'bolum' ? placed.part : foldLabel(label).startsWith('brut satislar') ? 'GELIR' : null;

/** Tables after the statements repeat some of their words. */
const closesStatement = (label: string, { part }: StatementPlace) =>
  part === 'GELIR' ? /net kari?( |$)/.test(foldLabel(label)) : /^(aktif|pasif)/.test(foldLabel(label));

/** What a label is at this place, and whether the line below goes on with it: its amounts stand beside the first line. */
function placeRow(row: PrintedRow, below: PrintedRow | undefined, place: StatementPlace) {
  const { label, above, amounts } = row;
  if (isNumbered(above) && !isNumbered(label) && !placeLabel(above, place)) {
    const placed = placeLabel(`${above} ${label}`, place);
    if (placed) return { placed, goesOn: false };
  }
  const own = placeLabel(label, place);
  const isOpen = own?.kind !== 'kalem' || isLettered(label);
  const mayGoOn = isOpen && amounts.length && isNumbered(label) && below && isRestOfLabel(below);
  const whole = mayGoOn ? placeLabel(`${label} ${below.label}`, place) : null;
  return whole && !isSame(whole, own) ? { placed: whole, goesOn: true } : { placed: own, goesOn: false };
}

const isRestOfLabel = ({ label, amounts }: PrintedRow): boolean => {
  const kind = placeLabel(label, OUTSIDE)?.kind;
  return !amounts.length && !isNumbered(label) && kind !== 'bolum' && kind !== 'toplam';
};
const isSame = (one: PlacedLabel, other: PlacedLabel | null): boolean =>
  JSON.stringify(one) === JSON.stringify(other);

/** The group of the items below a heading that the chart of accounts doesn't know. */
function groupOfItems(below: readonly PrintedRow[], place: StatementPlace): string | null {
  const end = below.findIndex(({ label }) => isNumbered(label) && !isDigit(label));
  const items = below.slice(0, end < 0 ? below.length : end).filter(({ label }) => isDigit(label));
  const codes = items.flatMap(({ label }) => {
    const placed = placeLabel(label, { ...place, group: null });
    return placed?.kind === 'kalem' ? groupOfCode(placed.code) : [];
  });
  return codes[0] ?? null;
}
const isDigit = (label: string) => /^[.\s]*\d/.test(label);

export function readAnnexes(lines: readonly TextLine[]): AnnexRows {
  const rows: StatementRow[] = [];
  const unmatchedLabels: string[] = [];
  const opened = new Set<StatementPart>();
  let place = OUTSIDE;
  /** Stands for items that the chart of accounts doesn't know. */
  let heading: string | null = null;
  const printed = [...printedRows(lines)];
  for (let index = 0; index < printed.length; index++) {
    const row = printed[index];
    if (!row) break;
    const { label, amounts } = row;
    const part = openedPart(label, placeLabel(label, OUTSIDE));
    if (part && !opened.has(part)) {
      opened.add(part);
      place = { part, group: null };
      heading = null;
    }
    if (!place.part) continue;
    const { placed, goesOn } = placeRow(row, printed[index + 1], place);
    if (goesOn) index++;
    if (placed?.kind === 'bolum') continue;
    if (placed?.kind === 'toplam') {
      place = closesStatement(label, place) ? OUTSIDE : { ...place, group: null };
      heading = null;
      continue;
    }
    const isGroup = placed?.kind === 'grup' || isLettered(label);
    if (isGroup) {
      heading = placed?.code ?? groupOfItems(printed.slice(index + 1), place);
      place = { ...place, group: heading && groupOfCode(heading) };
    }
    if (!amounts.length) continue;
    const code = placed?.code ?? heading;
    const kind = isGroup ? 'GRUP' : 'KALEM';
    if (code) rows.push({ rowNo: rows.length + 1, code, label: withoutNumber(label), kind, amounts });
    else unmatchedLabels.push(label);
  }
  const adjusted = withoutUnadjusted(lines, rows);
  const columns = inColumns(adjusted ?? rows);
  return {
    ...columns,
    isAdjusted: adjusted !== null,
    unmatchedLabels: [...unmatchedLabels, ...columns.unmatchedLabels],
  };
}
