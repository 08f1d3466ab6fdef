import type { Decimal } from '../../../money/decimal.ts';
import { parseAmount } from '../../../text/number-cell.ts';
import type { StatementRow } from '../kalemler/column-lines.ts';
import { groupOfCode, type StatementPart } from '../kalemler/groups.ts';
import { foldLabel, isNumbered, withoutNumber } from '../kalemler/item-label.ts';
import { type PlacedLabel, placeLabel, type StatementPlace } from '../kalemler/place-label.ts';
import { PRINTED_AMOUNT, type TextLine } from './text-lines.ts';

/** The balance sheet and income statement that a return carries as annexes. */
export interface AnnexRows {
  rows: StatementRow[];
  /** Provisional returns print one amount column, others the previous and the current period. */
  singleColumn: boolean;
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

/** Rows of one amount among rows of two don't tell the period to which they belong. */
function inColumns(rows: readonly StatementRow[]): AnnexRows {
  const full = rows.filter(({ amounts }) => amounts.length >= RETURN_COLUMNS);
  if (full.length * 2 < rows.length) return { rows: [...rows], singleColumn: true, unmatchedLabels: [] };
  const unclear = rows.filter(({ amounts }) => amounts.length < RETURN_COLUMNS);
  return { rows: full, singleColumn: false, unmatchedLabels: unclear.map(({ label }) => label) };
}

const OUTSIDE: StatementPlace = { part: null, group: null };

/** The section or statement that begins here; the income statement begins with its first group. */
const openedPart = (label: string, placed: PlacedLabel | null): StatementPart | null =>
  placed?.kind === 'bolum' ? placed.part : foldLabel(label).startsWith('brut satislar') ? 'GELIR' : null;

/** Tables after the statements repeat some of their words. */
const closesStatement = (label: string, { part }: StatementPlace) =>
  part === 'GELIR' ? /net kari?( |$)/.test(foldLabel(label)) : /^(aktif|pasif)/.test(foldLabel(label));

export function readAnnexes(lines: readonly TextLine[]): AnnexRows {
  const rows: StatementRow[] = [];
  const unmatchedLabels: string[] = [];
  const opened = new Set<StatementPart>();
  let place = OUTSIDE;
  /** Stands for items that the chart of accounts doesn't know. */
  let heading: string | null = null;
  for (const { label, above, amounts } of printedRows(lines)) {
    const part = openedPart(label, placeLabel(label, OUTSIDE));
    if (part && !opened.has(part)) {
      opened.add(part);
      place = { part, group: null };
      heading = null;
    }
    if (!place.part) continue;
    const isContinued = isNumbered(above) && !isNumbered(label) && !placeLabel(above, place);
    const placed = (isContinued && placeLabel(`${above} ${label}`, place)) || placeLabel(label, place);
    if (placed?.kind === 'bolum') continue;
    if (placed?.kind === 'toplam') {
      place = closesStatement(label, place) ? OUTSIDE : { ...place, group: null };
      heading = null;
      continue;
    }
    if (placed?.kind === 'grup') {
      heading = placed.code;
      place = { ...place, group: groupOfCode(placed.code) };
    }
    if (!amounts.length) continue;
    const code = placed?.code ?? heading;
    const kind = placed?.kind === 'grup' ? 'GRUP' : 'KALEM';
    if (code) rows.push({ rowNo: rows.length + 1, code, label: withoutNumber(label), kind, amounts });
    else unmatchedLabels.push(label);
  }
  const columns = inColumns(rows);
  return { ...columns, unmatchedLabels: [...unmatchedLabels, ...columns.unmatchedLabels] };
}
