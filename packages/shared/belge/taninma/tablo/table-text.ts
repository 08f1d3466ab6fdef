import { cellText, type Row } from '../../../sheets/sheet.ts';
import { foldChars } from '../../../text/folding.ts';

/** The row as one folded text in which phrases are sought. */
export const rowText = (row: Row): string => foldChars(row.map(cellText).join(' '));
