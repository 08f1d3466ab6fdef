import { existsSync, mkdirSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';

// Windows refuses to make a drive's root although it is there, and many a backup goes straight to a USB stick.

/** Makes a folder that the user chose, unless it is there. */
export async function makeFolder(path: string, make = mkdir): Promise<void> {
  if (!existsSync(path)) await make(path, { recursive: true });
}

/** For a step that must not wait for anything else. */
export function makeFolderAtOnce(path: string, make = mkdirSync): void {
  if (!existsSync(path)) make(path, { recursive: true });
}
