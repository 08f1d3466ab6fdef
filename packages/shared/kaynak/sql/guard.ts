// Nothing but one plain query reaches an accounting program's database.
import { UnsafeSqlError } from './errors.ts';
import { QUOTED } from './quoting.ts';

/** A server needs no semicolon between two statements, so every word that begins another kind is here. */
const FORBIDDEN_WORDS = `INSERT UPDATE DELETE MERGE INTO TRUNCATE WRITETEXT UPDATETEXT
  CREATE ALTER DROP ENABLE DISABLE ADD GRANT DENY REVOKE SETUSER REVERT
  EXEC EXECUTE DECLARE SET USE BEGIN COMMIT ROLLBACK SAVE WAITFOR WHILE GO SEND RECEIVE
  BACKUP RESTORE DBCC CHECKPOINT RECONFIGURE KILL SHUTDOWN BULK OPENROWSET OPENQUERY OPENDATASOURCE`;

/** A word may follow a number without a blank: "1DELETE" is two. */
export const FORBIDDEN_PATTERN = new RegExp(
  `(?<![a-z_@#])(${FORBIDDEN_WORDS.split(/\s+/).join('|')})\\b`,
  'i',
);
export const PROC_PATTERN = /\b(?:sp|xp)_\w+/i;

const COMMENT_OR_QUOTED = new RegExp(`--[^\\n]*|/\\*.*?(?:\\*/|$)|${QUOTED.source}|"(?:[^"]|"")*"?`, 'gs');

/** The statement without what its comments, texts and quoted names say. */
export const stripSqlLiterals = (sql: string): string =>
  sql.replace(COMMENT_OR_QUOTED, (part) => {
    if (part.startsWith("'")) return " '' ";
    return /^["[]/.test(part) ? ' [x] ' : ' ';
  });

export function readOnlyViolation(sql: string): string | null {
  const text = stripSqlLiterals(sql).trim();
  if (!/^(?:SELECT|WITH)\b/i.test(text)) return 'Sorgu SELECT veya WITH ile başlamıyor.';
  const word = FORBIDDEN_PATTERN.exec(text)?.[1];
  if (word) return `Sorguda okuma dışı sözcük var: ${word.toUpperCase()}.`;
  if (PROC_PATTERN.test(text)) return 'Sorguda saklı yordam çağrısı var.';
  return text.replace(/;$/, '').includes(';') ? 'Sorgu birden fazla ifade içeriyor.' : null;
}

export function assertReadOnlySql(sql: string): void {
  const violation = readOnlyViolation(sql);
  if (violation) throw new UnsafeSqlError(violation);
}
