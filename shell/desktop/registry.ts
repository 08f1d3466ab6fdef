import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { windowsProgram } from './windows-programs.ts';

/** A text value out of an exported key: quoted, or as the UTF-16 bytes of a text that holds variables. */
export function exportedText(exported: string, name: string): string | undefined {
  const start = `"${name}"=`;
  const lines = exported.replace(/\\\r?\n\s*/g, '').split(/\r?\n/);
  const value = lines.find((line) => line.startsWith(start))?.slice(start.length);
  if (value?.startsWith('"')) return value.slice(1, -1).replace(/\\(.)/g, '$1');
  const bytes = value?.match(/^hex\(2\):(.*)/)?.[1]?.replaceAll(',', '');
  return bytes && Buffer.from(bytes, 'hex').toString('utf16le').replaceAll('\0', '');
}

/** `reg query` answers in the console's code page, which differs between computers; an export is always UTF-16. */
export function readRegistryText(key: string, name: string): string | undefined {
  const folder = mkdtempSync(join(tmpdir(), 'zevra-kayit-'));
  const file = join(folder, 'anahtar.reg');
  try {
    execFileSync(windowsProgram('reg.exe'), ['export', key, file, '/y'], {
      windowsHide: true,
      stdio: 'ignore',
    });
    return exportedText(readFileSync(file, 'utf16le'), name);
  } finally {
    try {
      rmSync(folder, { recursive: true, force: true });
    } catch {
      // A virus scanner still holds the file: what was read in it counts all the same.
    }
  }
}
