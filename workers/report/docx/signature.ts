/*
 * Builds the signature table at the end of a Word report, one column for each signer, or nothing
 * when no signature columns are set.
 */
import { SIGNATURE_DATE, SIGNATURE_HEADING, SIGNATURE_LINE, signatureColumns } from '../layout/wording.ts';
import type { ReportRenderContext } from '../render-context.ts';
import { type Block, type Docx, fixedTable, textParagraph, twips } from './units.ts';

export function signatureBlock(docx: Docx, rc: ReportRenderContext, width: number): Block[] {
  const columns = signatureColumns(rc);
  if (!columns) return [];
  // Rounded down so that the columns together never exceed the page: four columns on 10206 twips
  // get 2551 each.
  const columnWidth = Math.floor(width / columns.length);
  const title = { size: 9, bold: true };
  // Every paragraph is kept with the next and the row may not split, so the heading and the
  // signature fields stay on one page.
  const field = (text: string, before: number) =>
    textParagraph(docx, text, { size: 8.5 }, { spacing: { before }, keepNext: true });
  const cells = columns.map(
    ({ role, name }) =>
      new docx.TableCell({
        width: twips(columnWidth),
        children: [
          textParagraph(docx, role, title, { keepNext: true }),
          field(`Ad soyad: ${name ?? SIGNATURE_LINE}`, 160),
          field(SIGNATURE_DATE, 160),
          field(`İmza: ${SIGNATURE_LINE}`, 400),
        ],
      }),
  );
  // The right cell margin leaves a gap between one signer's lines and the next column.
  return [
    textParagraph(docx, SIGNATURE_HEADING, title, { spacing: { before: 360, after: 80 }, keepNext: true }),
    fixedTable(
      docx,
      columns.map(() => columnWidth),
      [new docx.TableRow({ children: cells, cantSplit: true })],
      { margins: { left: 0, right: 200 } },
    ),
  ];
}
