import { foldChars } from '../../text/folding.ts';

const REVERSAL = /\bters (kay|fis|madde)|\b(storno|iptal|yanlis|hatali)/;

/** Whether an entry says that it takes back another one. */
export const namesReversal = (description: string | null | undefined): boolean =>
  REVERSAL.test(foldChars(description ?? ''));
