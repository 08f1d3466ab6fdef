/*
 * Writes one formatted value as a table cell or a list value. valueElement is the way in: it
 * gathers classes and inline style, while cellContent makes the escaped text and explains
 * uncertain figures.
 */
import { type CellAlign, ESTIMATED_MARK, type FormattedCell } from '#shared/rapor/print/cell-format.ts';
import { ESTIMATED_FOOTNOTE, PARTIAL_FOOTNOTE } from '#shared/rapor/print/footnotes.ts';
import { isQuantity } from '#shared/rapor/print/table-measure.ts';
import { MINUS_SIGN } from '#shared/text/display.ts';
import { attribute, escapeHtml, joined, textElement } from './markup.ts';

/**
 * Left is the normal case and needs no class.
 */
export const ALIGN_CLASSES: Readonly<Record<CellAlign, string>> = { left: '', right: 'sag', center: 'orta' };

/**
 * A quantity in a text column is set like a number too. The estimate mark is removed before the
 * sign is tested, so an estimated negative is still recognised.
 */
const cellClasses = ({ status, text }: FormattedCell, align: CellAlign, numeric: boolean): string =>
  joined(
    [
      ALIGN_CLASSES[align],
      (numeric || isQuantity(text)) && 'sayi',
      (status === 'tahmini' || status === 'kismi') && status,
      text.replace(ESTIMATED_MARK, '').startsWith(MINUS_SIGN) && 'negatif',
    ],
    ' ',
  );

function cellContent({ status, text, mark }: FormattedCell): string {
  if (status === 'kesin') return escapeHtml(text);
  if (status === 'eksik') return textElement('span', text, 'eksik');
  // What is left here is neither exact nor missing, so the reader gets an explanation as a
  // tooltip.
  const explanation = status === 'kismi' ? PARTIAL_FOOTNOTE : ESTIMATED_FOOTNOTE;
  const shown =
    mark === ESTIMATED_MARK
      ? textElement('span', mark, 'yaklasik') + escapeHtml(text.slice(mark.length))
      : escapeHtml(text);
  return `<span${attribute('title', explanation)}>${shown}</span>`;
}

export function valueElement(
  tag: 'td' | 'dd',
  cell: FormattedCell,
  align: CellAlign,
  numeric: boolean,
): string {
  // A bold value with indent 2 gives 'font-weight:600;--girinti:2'; the indent is handed to the
  // style sheet as a variable.
  const look = joined([cell.bold && 'font-weight:600', !!cell.indent && `--girinti:${cell.indent}`], ';');
  const attributes = attribute('class', cellClasses(cell, align, numeric)) + attribute('style', look);
  return `<${tag}${attributes}>${cellContent(cell)}</${tag}>`;
}
