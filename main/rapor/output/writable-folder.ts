/*
 * Refuses an output folder, with an error tied to its form field, unless the path is absolute,
 * writable and a directory; a failed file system call counts as a refusal.
 */
import { accessSync, constants, statSync } from 'node:fs';
import { isAbsolute } from 'node:path';
import { fieldError } from '#shared/errors/field-issues.ts';

function isWritableFolder(path: string): boolean {
  try {
    accessSync(path, constants.W_OK);
    return statSync(path).isDirectory();
  } catch {
    return false;
  }
}

export function assertWritableFolder(path: string, field = 'outputFolder'): void {
  if (!isAbsolute(path) || !isWritableFolder(path))
    throw fieldError(field, 'Çıktı klasörü bulunamadı veya yazılamıyor. Klasörü yeniden seçin.');
}
