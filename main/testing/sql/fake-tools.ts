import type { ToolEnvironment } from '../../kaynak/tools.ts';

/** A computer with LocalDB and without 7-Zip. */
export const fakeTools = (): Partial<ToolEnvironment> => ({
  localDb: async () => ({ installed: true, version: '2022' }),
  localDbInstanceReady: async () => true,
  ensureLocalDbInstance: async () => {},
  find7zip: () => undefined,
});

/** Begins as a SQL Server backup does; different labels give different digests. */
export const fakeBakBytes = (label: string): Buffer => Buffer.from(`TAPE${'\0'.repeat(60)}${label}`);
