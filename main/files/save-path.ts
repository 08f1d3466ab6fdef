import { existsSync } from 'node:fs';
import { basename, dirname } from 'node:path';
import type { FileDialogs, SaveOptions } from './dialogs.ts';

/** The dialog warns of overwriting the name as it was typed; of the name with its extension it knows nothing. */
export async function askSavePath(
  deps: Pick<FileDialogs, 'saveFile'>,
  extension: string,
  question: SaveOptions,
): Promise<string | null> {
  const chosen = await deps.saveFile(question);
  if (!chosen || chosen.toLowerCase().endsWith(`.${extension}`)) return chosen;
  const path = `${chosen}.${extension}`;
  if (!existsSync(path)) return path;
  return askSavePath(deps, extension, {
    ...question,
    defaultDir: dirname(path),
    defaultFileName: basename(path),
  });
}
