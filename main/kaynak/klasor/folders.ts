// Looking into folders of the user's. Nothing here opens a file or follows a link.
import type { Dirent } from 'node:fs';
import { opendir, readdir } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import { ZvError } from '#shared/errors/zv-error.ts';
import { compareText } from '#shared/text/folding.ts';

export const VERI_KLASORU = 'zirvedata';
export const YEDEK_KLASORU = 'Yedek';

export function stopIfCancelled(signal: AbortSignal | undefined): void {
  if (signal?.aborted) throw new ZvError('DOGRULAMA', 'İşlem iptal edildi.', { cancelled: true });
}

export const relativePath = (root: string, path: string): string => relative(root, path).split(sep).join('/');

/** A folder that can't be read has none. */
async function* entriesOf(folder: string): AsyncGenerator<Dirent> {
  try {
    yield* await opendir(folder);
  } catch {
    return;
  }
}

export interface Listing {
  dizinler: string[];
  dosyalar: string[];
}

export async function girdileriOku(folder: string): Promise<Listing | null> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => null);
  const names = (fits: (entry: Dirent) => boolean) =>
    (entries ?? [])
      .filter(fits)
      .map(({ name }) => name)
      .sort(compareText);
  return (
    entries && { dizinler: names((entry) => entry.isDirectory()), dosyalar: names((entry) => entry.isFile()) }
  );
}

export const veriKlasoruAdi = (listing: Listing | null): string | undefined =>
  listing?.dizinler.find((name) => name.toLowerCase() === VERI_KLASORU);

export interface WalkedEntry {
  path: string;
  name: string;
  isFile: boolean;
}

/** Every entry down to a depth, the folders depth first and in the order of their names. */
export async function* walk(root: string, deepest: number): AsyncGenerator<WalkedEntry> {
  const stack = [{ folder: root, level: 0 }];
  for (let top = stack.pop(); top; top = stack.pop()) {
    const below: string[] = [];
    for await (const entry of entriesOf(top.folder)) {
      const path = join(top.folder, entry.name);
      if (entry.isDirectory() && top.level < deepest) below.push(path);
      yield { path, name: entry.name, isFile: entry.isFile() };
    }
    for (const folder of below.sort(compareText).reverse()) stack.push({ folder, level: top.level + 1 });
  }
}

/** The plain files that lie directly in the folders; a folder named twice counts once. */
export async function filesIn(folders: readonly string[]): Promise<WalkedEntry[]> {
  const files: WalkedEntry[] = [];
  for (const folder of new Map(folders.map((path) => [path.toLowerCase(), path])).values())
    for await (const entry of walk(folder, 0)) if (entry.isFile) files.push(entry);
  return files;
}
