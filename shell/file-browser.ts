/*
 * Shows a file dialog drawn by the shell's page and turns each answer into a step through the
 * folders or into the final paths. Each round lists the current folder, or the drives when it
 * stands above them, sends that view to the page and waits for the user. Folder, name and filter
 * live in the loop's local variables, so a refused name or a declined overwrite leads to the next
 * round with the place kept. Typed text goes through a separate check before it may become a path,
 * because Windows gives some names another meaning.
 */
import { existsSync, mkdirSync, readdirSync, statSync } from 'node:fs';
import { access } from 'node:fs/promises';
import { basename, dirname, extname, join, posix, win32 } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { FileQuestion } from './desktop/desktop.ts';
import type { FileFilter } from './types.ts';
import type { FolderAnswer, FolderView } from './window/messages.ts';
import type { Page } from './window/page.ts';

/**
 * A missing path, or a link that leads nowhere, counts as no folder instead of throwing.
 */
const isFolder = (path: string) => statSync(path, { throwIfNoEntry: false })?.isDirectory() ?? false;

/** A folder that the user may not read shows nothing. */
function namesIn(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch {
    return [];
  }
}

/**
 * The name's case doesn't matter but the filter's does: "Mizan.XLSX" gives ".xlsx", which fits the
 * extension "xlsx", written in lower case and without a dot.
 */
const matches = (name: string, { extensions }: FileFilter) =>
  extensions.includes('*') || extensions.some((extension) => extname(name).toLowerCase() === `.${extension}`);

/**
 * Folders pass whatever the filter says, or the user couldn't walk through them to a fitting file.
 * They sort before files, and names follow Turkish order.
 */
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

/**
 * The answer is the index of a button: 0 is "Üzerine yaz", and any other answer leaves the file
 * alone.
 */
async function mayWrite(page: Page, path: string): Promise<boolean> {
  if (!existsSync(path)) return true;
  const message = `${basename(path)} bu klasörde zaten var. Üzerine yazılsın mı?`;
  return (await page.callShell<number>('shellMessage', { ...OVERWRITE, message })) === 0;
}

/** Above the drives of Windows, which have no folder in common. */
const COMPUTER = '';
const DRIVES = Array.from('ABCDEFGHIJKLMNOPQRSTUVWXYZ', (letter) => `${letter}:\\`);
/** A network drive whose server is gone answers late, and is left out. */
const DRIVE_PATIENCE_MS = 1500;

async function drives(): Promise<FolderView['entries']> {
  const found = new Set<string>();
  // A letter without a drive must not reject, since that would end the wait for the others.
  const asked = DRIVES.map((drive) =>
    access(drive).then(
      () => found.add(drive),
      () => {},
    ),
  );
  await Promise.race([Promise.all(asked), wait(DRIVE_PATIENCE_MS, null, { ref: false })]);
  // Filtering the fixed list gives the drives in letter order, however their answers came in; one
  // that answers after this point is left out.
  return DRIVES.filter((drive) => found.has(drive)).map((name) => ({ name, isFolder: true }));
}

function above(folder: string): string {
  if (folder === COMPUTER) return COMPUTER;
  const parent = dirname(folder);
  // The parent of a root is the root itself. So on Windows "C:\Raporlar" leads to "C:\" and then
  // to the list of drives, while elsewhere "/" stays where it is.
  return parent === folder && process.platform === 'win32' ? COMPUTER : parent;
}

const FORBIDDEN_BY_WINDOWS = /[<>:"|?*\p{Cc}]/u;
/** Whatever follows the dot, what is written there goes to a device and is lost. */
const DEVICE = /^(con|prn|aux|nul|(com|lpt)[1-9])\s*(\.|$)/i;

/** Where a typed name or whole path leads; null where Windows would write it elsewhere, behind a colon out of sight. */
export function typedPath(folder: string, name: string, platform = process.platform): string | null {
  if (platform !== 'win32') return posix.resolve(folder, name);
  if (folder === COMPUTER && !win32.isAbsolute(name)) return null;
  // "D:mizan.xlsx" would count from the drive's current folder, and "mizan.xlsx:ek" would write a
  // stream hidden behind the file.
  if (!win32.isAbsolute(name) && name.includes(':')) return null;
  const path = win32.resolve(folder, name);
  // The root's own colon is allowed, so the rest alone is tested: "D:\a:b" leaves "a:b" and gives
  // null.
  const inside = path.slice(win32.parse(path).root.length);
  return FORBIDDEN_BY_WINDOWS.test(inside) || DEVICE.test(win32.basename(path)) ? null : path;
}

const NOTE = { kind: 'warning', title: 'Dosya adı', buttons: ['Tamam'] } as const;
const UNUSABLE_NAME =
  'Bu adla dosya oluşturulamaz. Bir klasör seçip adı yazın ya da D:\\Raporlar\\mizan.xlsx gibi tam bir yol verin. Adda < > : " | ? * bulunamaz.';

/** The shell's own file dialog, for systems that bring none. Gives the chosen paths, none when cancelled. */
export async function browseFiles(page: Page, question: FileQuestion): Promise<string[]> {
  const { kind, title, filters } = question;
  const isOpening = kind === 'open' || kind === 'open-many';
  let { folder, name } = question;
  // Without filters this index finds nothing, and every file is shown.
  let filter = 0;
  const tell = (message: string) => page.callShell('shellMessage', { ...NOTE, message });
  for (;;) {
    const view: FolderView = {
      kind,
      title,
      folder: folder || 'Bilgisayar',
      entries: folder === COMPUTER ? await drives() : entriesOf(folder, filters[filter], kind === 'folder'),
      name,
      filters: filters.map((shown) => shown.name),
      filter,
    };
    const answer = await page.callShell<FolderAnswer>('shellFiles', view);
    const [first] = answer.chosen;
    const picked = first ? join(folder, first) : folder;
    filter = answer.filter;
    // When opening, the name goes with the old selection; otherwise it stays in the field for the
    // next round.
    name = isOpening ? '' : answer.name;
    if (answer.action === 'cancel') return [];
    // Order matters here: a typed name comes before the selection, unless it merely repeats a
    // chosen entry while opening. Then the branch below returns all the chosen files, not just
    // that one.
    if (answer.action === 'up') folder = above(folder);
    else if (answer.action === 'enter' && isFolder(picked)) folder = picked;
    else if (answer.name && !(isOpening && answer.chosen.includes(answer.name))) {
      const path = typedPath(kind === 'folder' ? picked : folder, answer.name);
      if (!path) await tell(UNUSABLE_NAME);
      else if (kind === 'folder') {
        if (!isFolder(path)) mkdirSync(path, { recursive: true });
        return [path];
      } else if (isFolder(path)) {
        // A typed folder is entered rather than overwritten, and the name first suggested comes
        // back into the field.
        folder = path;
        name = question.name;
      } else if (kind === 'save') {
        if (await mayWrite(page, path)) return [path];
      } else if (existsSync(path)) return [path];
      else await tell(`Böyle bir dosya yok: ${path}`);
    } else if (kind === 'folder') {
      // The list of drives is no folder to give back, so the dialog appears again.
      if (picked !== COMPUTER) return [picked];
    } else if (isOpening && first) {
      if (isFolder(picked)) folder = picked;
      else return answer.chosen.map((file) => join(folder, file));
    }
  }
}
