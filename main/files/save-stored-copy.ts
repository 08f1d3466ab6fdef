/*
 * Fetches the stored bytes, asks for a target and writes them there. The extension of the original
 * name decides which dialog is used.
 */
import { writeFile } from 'node:fs/promises';
import { basename, extname } from 'node:path';
import type { UploadedFileRow } from '../db/stores/uploaded-files.ts';
import type { FileDialogs } from './dialogs.ts';
import type { FileStore } from './file-store.ts';
import { askSavePath } from './save-path.ts';

/** Copies a stored file to where the user wants it; gives the copy's name, none when the user cancelled. */
export async function saveStoredCopy(
  deps: FileDialogs & { files: FileStore },
  file: UploadedFileRow,
  title = 'Belgeyi kaydet',
): Promise<string | null> {
  // Read before the dialog opens, so a missing or damaged file throws before the user picks a
  // place.
  const bytes = deps.files.read(file);
  // "Rapor.PDF" gives "pdf"; a name without an extension gives "", which leads to the plain dialog
  // with nothing appended.
  const extension = extname(file.originalName).slice(1).toLowerCase();
  const question = {
    title,
    defaultFileName: file.originalName,
    filters: [
      extension
        ? { name: `${extension.toUpperCase()} dosyası`, extensions: [extension] }
        : { name: 'Tüm dosyalar', extensions: ['*'] },
    ],
  };
  const path = await (extension ? askSavePath(deps, extension, question) : deps.saveFile(question));
  if (!path) return null;
  await writeFile(path, bytes);
  return basename(path);
}
