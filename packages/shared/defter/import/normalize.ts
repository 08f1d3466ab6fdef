import { cellText } from '../../sheets/sheet.ts';
import { foldChars } from '../../text/folding.ts';

/** Folds headings, codes and document numbers: plain lower-case letters, digits and "%", words apart by one space. */
export const normalizeImportText = (value: unknown): string =>
  foldChars(cellText(value))
    .replace(/[^a-z0-9%]+/g, ' ')
    .trim();
