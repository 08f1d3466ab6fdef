/*
 * Holds the admin guard to its list from both sides: statements that stray from an allowed form
 * are refused, and the whole sequence that readerSetupStatements builds passes with its kinds in
 * order. The last refused statement has the shape of a SELECT, so the read-only check has to stop
 * it.
 */
import { expect, test } from 'vitest';
import { assertAdminSql } from './admin-guard.ts';
import { readerSetupStatements } from './reader-login.ts';

const COPY = '[ZEVRA_KOPYA_ADA_202601150900]';

test.each([
  'DROP DATABASE [ADA_2025]',
  `DROP DATABASE ${COPY}, [ADA_2025]`,
  `DROP DATABASE ${COPY}; DROP DATABASE [ADA_2025]`,
  'USE [a] DROP DATABASE [b]',
  "ALTER LOGIN [sa] WITH PASSWORD = N'x'",
  "ALTER LOGIN [zevra_okuyucu] WITH PASSWORD = N'x' SHUTDOWN --'",
  'ALTER ROLE [db_owner] ADD MEMBER [zevra_okuyucu]',
  'ALTER USER [dbo] WITH LOGIN = [zevra_okuyucu]',
  `RESTORE DATABASE ${COPY} FROM DISK = N'a' WITH MOVE N'a' TO N'b', REPLACE, RECOVERY`,
  "RESTORE HEADERONLY FROM DISK = N'a\n:!! calc\n'",
  'SELECT 1 DELETE FROM yevmiye',
])('%j is refused', (sql) => {
  expect(() => assertAdminSql(sql)).toThrow(expect.objectContaining({ name: 'UnsafeSqlError' }));
});

test('the reader is set up in an old server’s words, each database once and the password last', () => {
  // Major version 10 is below 11, so the roles come through sp_addrolemember; the name given twice
  // leaves one USE.
  const statements = readerSetupStatements(['A]B', 'A]B'], "p'1", 10);
  expect(statements.map(assertAdminSql)).toEqual([
    'createLogin',
    'use',
    'createUser',
    'alterUser',
    'addRole',
    'addRole',
    'alterLogin',
  ]);
  expect(statements).toContain('USE [A]]B]');
  expect(statements).toContain("EXEC sp_addrolemember N'db_datareader', N'zevra_okuyucu'");
});
