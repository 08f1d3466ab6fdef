// The statements that give the program a login of its own, which can read and can't write.
import { adminStatement, READER_LOGIN, READER_ROLES } from './admin-guard.ts';
import { quoteIdent, quoteText } from './quoting.ts';

/** SQL Server 2012 brought ALTER ROLE … ADD MEMBER. */
const FIRST_WITH_ADD_MEMBER = 11;

const LOGIN = quoteIdent(READER_LOGIN);
const unlessListed = (view: string) =>
  `IF NOT EXISTS (SELECT 1 FROM sys.${view} WHERE name = ${quoteText(READER_LOGIN)})`;

/** 16 for "16.0.1000.6 RTM"; an unknown server gets the older syntax, which all understand. */
export const majorVersion = (serverVersion: string | null): number =>
  Number.parseInt(serverVersion ?? '', 10) || 0;

export const readerLoginStatements = (
  defaultDatabase: string,
  password: string,
): [create: string, alter: string] => [
  adminStatement(
    `${unlessListed('server_principals')} CREATE LOGIN ${LOGIN} WITH PASSWORD = ${quoteText(password)}, CHECK_POLICY = ON, DEFAULT_DATABASE = ${quoteIdent(defaultDatabase)}`,
  ),
  adminStatement(`ALTER LOGIN ${LOGIN} WITH PASSWORD = ${quoteText(password)}`),
];

export const readerGrantStatements = (databases: readonly string[], major: number): string[] =>
  [...new Set(databases)]
    .flatMap((database) => [
      `USE ${quoteIdent(database)}`,
      `${unlessListed('database_principals')} CREATE USER ${LOGIN} FOR LOGIN ${LOGIN}`,
      // A database from another server brings along a user that belongs to the login there.
      `ALTER USER ${LOGIN} WITH LOGIN = ${LOGIN}`,
      ...READER_ROLES.map((role) =>
        major >= FIRST_WITH_ADD_MEMBER
          ? `ALTER ROLE ${quoteIdent(role)} ADD MEMBER ${LOGIN}`
          : `EXEC sp_addrolemember ${quoteText(role)}, ${quoteText(READER_LOGIN)}`,
      ),
    ])
    .map(adminStatement);

/** The password changes last: a failure before it leaves the sources that use the login their old one. */
export function readerSetupStatements(
  databases: readonly string[],
  password: string,
  major: number,
): string[] {
  const [create, alter] = readerLoginStatements(databases[0] ?? 'master', password);
  return [create, ...readerGrantStatements(databases, major), alter];
}
