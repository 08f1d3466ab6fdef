import { withPlainMinus } from '#shared/text/numbers.ts';
import { notifyInfo } from '../messages/toasts.ts';
import { displayedText } from './table-export.ts';
import { withSelectedRows } from './undrawn-rows.ts';

/** A cell that is nothing but a number, with the marks of an estimated or a partial one around it. */
const NUMBER = /^~?\s*(%?[−-]?[\d.]+(?:,\d+)?)\s*(₺?)\s*\*?$/;
const ESTIMATE = /^~\s*/;
/** How the published statements print what an item takes off. */
const DEDUCTION = /^(~?)\s*\(([\d.]+,\d+)\s*₺\)(?=\s*\*?$)/;

/**
 * As a spreadsheet adds it up: lira are plain numbers with the minus of the keyboard. Other currencies keep their sign,
 * so that nobody adds them to lira.
 */
function spreadsheetText(cell: Element): string {
  const text = (displayedText(cell) ?? '').replace(DEDUCTION, '$1-$2');
  const [, number] = NUMBER.exec(text) ?? [];
  return number ? withPlainMinus(number) : text.replace(ESTIMATE, '');
}

interface CopiedCell {
  text: string;
  /** How many columns it takes. */
  span: number;
}
type Piece = { text: string } | { rows: CopiedCell[][] };

/** What of the selection stands in tables, and the lines around them. */
function selectedPieces(root: Node, range: Range): Piece[] {
  const pieces: Piece[] = [];
  let line = '';
  const endLine = () => {
    const text = line.replace(/\s+/g, ' ').trim();
    if (text) pieces.push({ text });
    line = '';
  };
  const visit = (node: Node) => {
    if (!range.intersectsNode(node)) return;
    if (node instanceof Text) {
      const from = node === range.startContainer ? range.startOffset : 0;
      line += node.data.slice(from, node === range.endContainer ? range.endOffset : undefined);
    } else if (node instanceof HTMLTableElement) {
      endLine();
      const rows = [...node.rows].map((row) =>
        [...row.cells]
          .filter((cell) => range.intersectsNode(cell))
          .map((cell) => ({ text: spreadsheetText(cell), span: cell.colSpan })),
      );
      pieces.push({ rows: rows.filter(({ length }) => length) });
    } else if (node instanceof Element) {
      const { display } = getComputedStyle(node);
      if (display === 'none' || node.classList.contains('sr-only')) return;
      const ownLine = !display.startsWith('inline') && display !== 'contents';
      if (ownLine) endLine();
      for (const child of node.childNodes) visit(child);
      if (ownLine) endLine();
    }
  };
  visit(root);
  endLine();
  return pieces;
}

function plainText(piece: Piece): string {
  if ('text' in piece) return piece.text;
  return piece.rows
    .map((cells) => cells.map(({ text, span }) => text + '\t'.repeat(span - 1)).join('\t'))
    .join('\r\n');
}

function markup(piece: Piece): HTMLElement {
  if ('text' in piece) {
    const line = document.createElement('p');
    line.textContent = piece.text;
    return line;
  }
  const table = document.createElement('table');
  for (const cells of piece.rows) {
    const row = table.insertRow();
    for (const { text, span } of cells) {
      const cell = row.insertCell();
      cell.colSpan = span;
      cell.textContent = text;
    }
  }
  return table;
}

/** Listens to what is copied: several cells of a table reach a spreadsheet as cells, and their amounts as numbers. */
export function copyCells(event: ClipboardEvent): void {
  const selection = getSelection();
  const inField = event.target instanceof Element && event.target.closest('input, textarea');
  if (event.defaultPrevented || inField || !selection?.rangeCount) return;
  const range = selection.getRangeAt(0);
  const around = range.commonAncestorContainer;
  const root = (around instanceof Element ? around : around.parentElement)?.closest('table') ?? around;
  const pieces = withSelectedRows(range, () => selectedPieces(root, range));
  if (!pieces) {
    // A part of the rows would look like all of them.
    event.preventDefault();
    notifyInfo('Seçtiğiniz satırlar kopyalanamayacak kadar çok; listeyi “Dışa aktar” ile Excel’e alın.');
    return;
  }
  if (!pieces.some((piece) => 'rows' in piece && piece.rows.flat().length > 1)) return;
  event.preventDefault();
  event.clipboardData?.setData('text/plain', pieces.map(plainText).join('\r\n'));
  event.clipboardData?.setData('text/html', pieces.map((piece) => markup(piece).outerHTML).join(''));
}
