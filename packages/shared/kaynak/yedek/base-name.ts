// A backup is called after its database; the program, a plan or Windows adds the day, the time or a number.

const ENDINGS = /(?<=.)(?:\.(?:bak|yed|mdf|zip|rar|7z))+$/i;
const MONTH = '(?:0[1-9]|1[0-2])';
const DAY = '(?:0[1-9]|[12]\\d|3[01])';
const DATE = `(?:20\\d\\d[-_.]?${MONTH}[-_.]?${DAY}|${DAY}[-_.]?${MONTH}[-_.]?20\\d\\d)`;
const DATED = new RegExp(`^(.+)[-_. ]${DATE}(?:[-_. T]*\\d)*$`);
/** "ADA_2026" of "ADA_2026_backup" and "ADA_2026 (1)". */
const UP_TO_YEAR = /^.+_(?:19|20)\d\d(?=[-_. (]|$)/;

/** The database's name in that of its backup, or of what was called after the backup. */
export function databaseInName(text: string): string {
  const name = text.replace(ENDINGS, '');
  const undated = DATED.exec(name)?.[1] ?? name;
  return UP_TO_YEAR.exec(undated)?.[0] ?? undated;
}

export const backupBaseName = (fileName: string): string =>
  databaseInName(fileName.replace(/(?<=.)\.[^.]*$/, ''));
