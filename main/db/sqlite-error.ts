import { hataKodu } from '#shared/errors/system-errors.ts';

/** SQLite's result codes by number; the higher ones say more about the lower ones. */
const RESULT_CODES: Readonly<Record<number, string>> = {
  5: 'SQLITE_BUSY',
  6: 'SQLITE_LOCKED',
  8: 'SQLITE_READONLY',
  10: 'SQLITE_IOERR',
  11: 'SQLITE_CORRUPT',
  13: 'SQLITE_FULL',
  14: 'SQLITE_CANTOPEN',
  19: 'SQLITE_CONSTRAINT',
  26: 'SQLITE_NOTADB',
  787: 'SQLITE_CONSTRAINT_FOREIGNKEY',
  1299: 'SQLITE_CONSTRAINT_NOTNULL',
  1555: 'SQLITE_CONSTRAINT_PRIMARYKEY',
  1811: 'SQLITE_CONSTRAINT_TRIGGER',
  2067: 'SQLITE_CONSTRAINT_UNIQUE',
  // The index file beside the data couldn't grow.
  4874: 'SQLITE_FULL',
};
const PRIMARY_CODE = 0xff;

/** Puts SQLite's own code name into `code`, where the program's error messages look for it. */
export function nameSqliteError(error: unknown): unknown {
  if (error instanceof Error && 'errcode' in error && typeof error.errcode === 'number') {
    const code = RESULT_CODES[error.errcode] ?? RESULT_CODES[error.errcode & PRIMARY_CODE];
    if (code) Object.assign(error, { code });
  }
  return error;
}

const DAMAGE_CODES = ['SQLITE_CORRUPT', 'SQLITE_NOTADB'];

/** Whether SQLite couldn't make sense of what it read from the file. */
export const isDamage = (error: unknown): boolean =>
  DAMAGE_CODES.includes(hataKodu(nameSqliteError(error)) ?? '');
