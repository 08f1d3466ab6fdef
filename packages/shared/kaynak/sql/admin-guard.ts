// The few statements that change anything on a server: they concern the program's own copies and its own login.
import { OWNED_NAME_PATTERN } from '../copy-names.ts';
import { UnsafeSqlError } from './errors.ts';
import { assertReadOnlySql } from './guard.ts';
import { hasControlCharacter } from './quoting.ts';

export const READER_LOGIN = 'zevra_okuyucu';
export const READER_ROLES = ['db_datareader', 'db_denydatawriter'] as const;

/**
 * A lone quote ends the text; one inside must be doubled. In N'x' SHUTDOWN --' the text therefore
 * stops after x, and what follows fits no form that ends there.
 */
const TEXT = "N'(?:[^']|'')*'";
const NAME = String.raw`\[(?:[^\]]|\]\])+\]`;
const COPY = String.raw`\[${OWNED_NAME_PATTERN}\]`;
const LOGIN = String.raw`\[${READER_LOGIN}\]`;
const ROLE = `(?:${READER_ROLES.join('|')})`;
const FILE = String.raw`\(FILENAME = ${TEXT}\)`;
const IF_COPY = String.raw`(?:IF DB_ID\(N'${OWNED_NAME_PATTERN}'\) IS NOT NULL )?`;
const unlessListed = (view: string) =>
  String.raw`IF NOT EXISTS \(SELECT 1 FROM sys\.${view} WHERE name = N'${READER_LOGIN}'\)`;

/**
 * Builders must write these spellings to the letter, since matching minds case and single blanks.
 * LOGIN and ROLE admit fixed names and COPY an owned one, while NAME takes any bracketed name.
 */
const FORMS = {
  use: `USE ${NAME}`,
  createLogin: `${unlessListed('server_principals')} CREATE LOGIN ${LOGIN} WITH PASSWORD = ${TEXT}, CHECK_POLICY = ON, DEFAULT_DATABASE = ${NAME}`,
  alterLogin: `ALTER LOGIN ${LOGIN} WITH PASSWORD = ${TEXT}`,
  createUser: `${unlessListed('database_principals')} CREATE USER ${LOGIN} FOR LOGIN ${LOGIN}`,
  alterUser: `ALTER USER ${LOGIN} WITH LOGIN = ${LOGIN}`,
  addRole: String.raw`ALTER ROLE \[${ROLE}\] ADD MEMBER ${LOGIN}|EXEC sp_addrolemember N'${ROLE}', N'${READER_LOGIN}'`,
  inspectBackup: String.raw`RESTORE (?:HEADERONLY|FILELISTONLY) FROM DISK = ${TEXT}(?: WITH FILE = \d+)?`,
  restore: String.raw`RESTORE DATABASE ${COPY} FROM DISK = ${TEXT} WITH (?:FILE = \d+, )?(?:MOVE ${TEXT} TO ${TEXT}, )+RECOVERY`,
  attach: `CREATE DATABASE ${COPY} ON ${FILE}(?:, ${FILE})? FOR (?:ATTACH|ATTACH_REBUILD_LOG)`,
  alterCopy: `${IF_COPY}ALTER DATABASE ${COPY} SET (?:READ_ONLY|AUTO_CLOSE OFF|SINGLE_USER)(?: WITH (?:ROLLBACK IMMEDIATE|NO_WAIT))?`,
  drop: `${IF_COPY}DROP DATABASE ${COPY}`,
  select: 'SELECT .*',
};

/**
 * The group matters for addRole: without it ^ would bind to the first alternative and $ to the
 * second, so a statement that merely begins like the first would match.
 */
export const ADMIN_STATEMENT_PATTERNS = Object.entries(FORMS).map(([kind, form]) => ({
  kind,
  pattern: new RegExp(`^(?:${form})$`),
}));

/** Gives the statement's kind. It stands on one line: the command-line tool takes some lines for its own commands. */
export function assertAdminSql(sql: string): string {
  const text = sql.trim().replace(/;$/, '').trimEnd();
  const kind = ADMIN_STATEMENT_PATTERNS.find(({ pattern }) => pattern.test(text))?.kind;
  // TEXT and NAME accept a line break, so a statement of two lines can match a form; the control
  // character test is what refuses it.
  if (!kind || hasControlCharacter(text))
    throw new UnsafeSqlError('Yönetici ifadesi izin verilen ifadeler arasında değil; çalıştırılmadı.');
  // The select form admits whatever follows the word on its line, so the read-only guard decides
  // here: SELECT 1 DELETE FROM yevmiye is refused for its DELETE.
  if (kind === 'select') assertReadOnlySql(text);
  return kind;
}

/** For the builders of statements: the statement itself, once it has passed. */
export function adminStatement(sql: string): string {
  assertAdminSql(sql);
  return sql;
}
