import type { ToolEnvironment } from '../../kaynak/tools.ts';

/** A computer with LocalDB and the SQL command-line tool, and without 7-Zip. */
export const fakeTools = (): ToolEnvironment => ({
  findSqlcmd: () => ({ path: 'C:\\Zevra\\Araclar\\sqlcmd.exe', origin: 'indirilen' }),
  sqlcmdVersion: async () => '1.10.0',
  localDb: async () => ({ installed: true, version: '2022' }),
  localDbInstanceReady: async () => true,
  ensureLocalDbInstance: async () => {},
  find7zip: () => undefined,
  extractWith7zip: () => Promise.reject(new Error('7-Zip yok')),
});

/** Begins as a SQL Server backup does; different labels give different digests. */
export const fakeBakBytes = (label: string): Buffer => Buffer.from(`TAPE${'\0'.repeat(60)}${label}`);
