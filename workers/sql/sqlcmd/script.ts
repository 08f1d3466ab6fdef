// The command-line tool takes no parameters and prints only text: values go into the statement, rows come as JSON.

import { SqlDriverError } from '#shared/kaynak/sql/errors.ts';
import { hasControlCharacter, QUOTED, quoteText } from '#shared/kaynak/sql/quoting.ts';
import type { SqlParams, SqlRow, SqlValue } from '#shared/kaynak/sql/task.ts';
import { parseJson } from '#shared/wire/parse-json.ts';

const QUOTED_OR_PARAMETER = new RegExp(`${QUOTED.source}|@@|@([A-Za-z_]\\w*)`, 'g');
const QUOTED_OR_STRUCTURE = new RegExp(`${QUOTED.source}|[()]|\\bSELECT\\b`, 'gi');

export const bindLiterals = (sql: string, params: SqlParams): string =>
  sql.replace(QUOTED_OR_PARAMETER, (part, name?: string) => {
    if (!name) return part;
    if (Object.hasOwn(params, name)) return sqlLiteral(params[name]);
    throw new SqlDriverError(`Sorgu parametresi verilmedi: @${name}.`, 'parametre');
  });

function sqlLiteral(value: SqlValue = null): string {
  if (value === null) return 'NULL';
  if (typeof value === 'string') {
    if (!hasControlCharacter(value)) return quoteText(value);
    throw new SqlDriverError('Parametre denetim karakteri içeriyor.', 'parametre');
  }
  if (Number.isFinite(Number(value))) return String(Number(value));
  throw new SqlDriverError('Geçersiz sayısal parametre.', 'parametre');
}

/** The server then answers with one cell that holds all rows. */
export function wrapForJson(sql: string): string {
  const text = sql.trim().replace(/;$/, '');
  const at = mainSelectIndex(text);
  return `${text.slice(0, at)}SELECT (${text.slice(at)} FOR JSON PATH, INCLUDE_NULL_VALUES) AS j`;
}

/** The tool cuts a cell off after a megabyte, whatever its letters take. */
const PIECE_LENGTH = 250_000;

/** Has the one cell of a statement printed piece by piece, each between tabs: JSON holds none. */
export const inPieces = (sql: string): string =>
  `DECLARE @answer TABLE (j nvarchar(max)); INSERT @answer EXEC (${quoteText(sql)});
DECLARE @json nvarchar(max) = (SELECT j FROM @answer), @at bigint = 1;
WHILE @at <= LEN(@json) BEGIN SELECT NCHAR(9) + SUBSTRING(@json, @at, ${PIECE_LENGTH}) + NCHAR(9); SET @at += ${PIECE_LENGTH}; END`;

/** Common table expressions hold theirs in parentheses. */
function mainSelectIndex(sql: string): number {
  let depth = 0;
  for (const { 0: part, index } of sql.matchAll(QUOTED_OR_STRUCTURE)) {
    if (part === '(') depth++;
    else if (part === ')') depth--;
    else if (depth === 0 && part.toUpperCase() === 'SELECT') return index;
  }
  throw new SqlDriverError('Sorgunun ana SELECT bölümü bulunamadı.', 'sorgu');
}

/** The tool breaks long lines, and may print the server's warnings around and between them. */
export function parseJsonOutput(output: string): SqlRow[] {
  const printed = output.replace(/[\r\n]/g, '');
  const pieces = printed.split('\t').filter((_, index) => index % 2);
  const text = (pieces.length ? pieces.join('') : printed).trim();
  if (/^(?:NULL)?$/i.test(text)) return [];
  const rows = parseJson(text.slice(text.indexOf('['), text.lastIndexOf(']') + 1));
  if (Array.isArray(rows)) return rows;
  throw new SqlDriverError(`sqlcmd çıktısı okunamadı: ${text.slice(0, 200)}`, 'cikti');
}

/** A table is its headings, a line of dashes and its rows; the server's messages may stand before it. */
export function parseTabularOutput(output: string): SqlRow[] {
  const lines = output.split(/\r?\n/).filter((line) => line.trim());
  const at = lines.findIndex(
    (line, index) => line.includes('\t') && /^[-\t ]+$/.test(lines[index + 1] ?? ''),
  );
  if (at < 0) return [];
  const [names = [], , ...rows] = lines.slice(at).map((line) => line.split('\t').map((cell) => cell.trim()));
  return rows.map((cells) =>
    Object.fromEntries(
      names.map((name, index) => [name, cells[index] === 'NULL' ? null : (cells[index] ?? '')]),
    ),
  );
}
