const LETTERS = 26;
const FIRST_LETTER = 'A'.charCodeAt(0);

/** "A" for 0, "AA" for 26. */
export const columnLetters = (index: number): string =>
  (index < LETTERS ? '' : columnLetters(Math.floor(index / LETTERS) - 1)) +
  String.fromCharCode(FIRST_LETTER + (index % LETTERS));

/** A range for formulas: unquoted, a blank in the sheet's name would spoil the file. */
export const onSheet = (name: string, range: string): string => `'${name.replaceAll("'", "''")}'!${range}`;
