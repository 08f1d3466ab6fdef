import { UnsafeSqlError } from './errors.ts';

/** Follows a table's name: reading then never makes the accounting program wait. */
export const NOLOCK = 'WITH (NOLOCK)';

export const hasControlCharacter = (text: string): boolean => /[\p{Cc}\u2028\u2029]/u.test(text);

/**
 * Names come from a database that someone else made. No line may begin inside one: the command-line tool
 * takes some lines for commands of its own.
 */
export function quoteIdent(name: string): string {
  if (hasControlCharacter(name))
    throw new UnsafeSqlError(
      'Veri tabanındaki bir tablo ya da sütun adı denetim karakteri içeriyor; okunmadı.',
    );
  return `[${name.replaceAll(']', ']]')}]`;
}

export const quoteText = (text: string): string => `N'${text.replaceAll("'", "''")}'`;

/** A text in single quotes, or a name in square brackets: its closing mark is doubled inside, or missing. */
export const QUOTED = /'(?:[^']|'')*'?|\[(?:[^\]]|\]\])*\]?/;
