import { existsSync, mkdirSync, readdirSync, statSync } from 'node:fs';
import { basename, dirname, extname, join } from 'node:path';
import type { FileQuestion } from './desktop/desktop.ts';
import type { FileFilter } from './types.ts';
import type { FolderAnswer, FolderView } from './window/messages.ts';
import type { Page } from './window/page.ts';

const isFolder = (path: string) => statSync(path, { throwIfNoEntry: false })?.isDirectory() ?? false;

/** A folder that the user may not read shows nothing. */
function namesIn(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch {
    return [];
  }
}

const matches = (name: string, { extensions }: FileFilter) =>
  extensions.includes('*') || extensions.some((extension) => extname(name).toLowerCase() === `.${extension}`);

function entriesOf(
  folder: string,
  filter: FileFilter | undefined,
  onlyFolders: boolean,
): FolderView['entries'] {
  return namesIn(folder)
    .filter((name) => !name.startsWith('.'))
    .map((name) => ({ name, isFolder: isFolder(join(folder, name)) }))
    .filter((entry) => entry.isFolder || (!onlyFolders && (!filter || matches(entry.name, filter))))
    .sort((a, b) => Number(b.isFolder) - Number(a.isFolder) || a.name.localeCompare(b.name, 'tr'));
}

const OVERWRITE = {
  kind: 'question',
  title: 'Dosya zaten var',
  buttons: ['Üzerine yaz', 'Vazgeç'],
  defaultButton: 1,
} as const;

async function mayWrite(page: Page, path: string): Promise<boolean> {
  if (!existsSync(path)) return true;
  const message = `${basename(path)} bu klasörde zaten var. Üzerine yazılsın mı?`;
  return (await page.callShell<number>('shellMessage', { ...OVERWRITE, message })) === 0;
}

/** The shell's own file dialog, for systems that bring none. Gives the chosen paths, none when cancelled. */
export async function browseFiles(page: Page, question: FileQuestion): Promise<string[]> {
  const { kind, title, filters } = question;
  let { folder, name } = question;
  let filter = 0;
  for (;;) {
    const view: FolderView = {
      kind,
      title,
      folder,
      entries: entriesOf(folder, filters[filter], kind === 'folder'),
      name,
      filters: filters.map((shown) => shown.name),
      filter,
    };
    const answer = await page.callShell<FolderAnswer>('shellFiles', view);
    const [first = ''] = answer.chosen;
    const target = join(folder, first);
    filter = answer.filter;
    name = answer.name;
    if (answer.action === 'cancel') return [];
    if (answer.action === 'up') folder = dirname(folder);
    else if (answer.action === 'enter' && isFolder(target)) folder = target;
    else if (kind === 'folder') {
      const made = join(target, name);
      mkdirSync(made, { recursive: true });
      return [made];
    } else if (kind === 'save') {
      if (name && (await mayWrite(page, join(folder, name)))) return [join(folder, name)];
    } else if (first && isFolder(target)) folder = target;
    else if (first) return answer.chosen.map((file) => join(folder, file));
  }
}
