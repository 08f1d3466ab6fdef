// Where Zirve on this computer finds its SQL Server.
import { win32 } from 'node:path';
import type { ZirveClientConfig } from '#shared/contracts/kaynak/ortam.ts';
import { isInstanceName, portOf, splitServerText } from '#shared/kaynak/ortam/server-names.ts';
import { type Computer, fixedDrives, readSettings, resolveShortcuts, systemDrive } from './computer.ts';

/** The pointer file, the section and the program's file name are assumed; no installation has confirmed them. */
const ZIRVE_CLIENT_CONFIG = {
  folderName: 'zirvenet',
  pointerFile: 'yol.txt',
  configFile: 'Ayar.ini',
  section: 'Ayarlar',
  /** No other key is read, so no password is. */
  allowedKeys: ['Bilgisayar', 'SQLAdi', 'Port', 'Sunucu', 'Paylasim', 'Yili', 'SQLMode'],
  backupFolder: 'Yedek',
  exeName: 'zirvenet.exe',
} as const;

const MOST_SHORTCUTS = 80;
const VALUE_LENGTH = 200;

type Settings = Partial<Record<(typeof ZIRVE_CLIENT_CONFIG.allowedKeys)[number], string>>;

/**
 * Keys match without regard to case but are stored under the spelling of the allowed list. Where a
 * key occurs twice, the later line wins.
 */
function parseZirveAyarIni(text: string): Settings {
  const { section, allowedKeys } = ZIRVE_CLIENT_CONFIG;
  const settings: Settings = {};
  // True from the start, so keys that stand before the first section header are taken too.
  let inside = true;
  for (const line of text.split(/[\r\n]+/).map((raw) => raw.trim())) {
    // Each header switches reading on or off: "[AYARLAR]" turns it on and a different section's
    // header turns it off until the next one.
    if (line.startsWith('[')) inside = line.toLowerCase() === `[${section}]`.toLowerCase();
    // "Port = 1450" gives the name "Port" and the value "1450"; the name ends at the first "=", so
    // a value may hold more of them. A line without "=" leaves the name undefined, which matches
    // no key.
    const [, name, value = ''] = /^([^=]+?)\s*=\s*(.*)$/.exec(line) ?? [];
    const key = allowedKeys.find((allowed) => allowed.toLowerCase() === name?.toLowerCase());
    if (inside && key) settings[key] = value.slice(0, VALUE_LENGTH);
  }
  return settings;
}

/**
 * Control characters and quotes go before the trim and the cut, so blanks inside the quotes are
 * trimmed too and the limit counts only what is kept. A missing key comes out as empty text, like
 * an empty one.
 */
const cleanValue = (value = '', most = VALUE_LENGTH) =>
  value
    .replace(/[\p{Cc}"]/gu, '')
    .trim()
    .slice(0, most);

function zirveConfigOf(
  settings: Settings,
  folder: string,
  evidencePath: string,
  foundVia: string,
): ZirveClientConfig {
  // This one value may also carry an instance and a port. They serve below only when SQLAdi or
  // Port gives nothing valid.
  const server = splitServerText(cleanValue(settings.Bilgisayar));
  // "server\instance" or the instance alone.
  const instance = cleanValue(settings.SQLAdi, 64).replace(/^.*\\/, '');
  // Anything but exactly "0" or "1" becomes null, which keeps "not stated" apart from "not the
  // server".
  const isServer = cleanValue(settings.Sunucu, 4);
  const year = cleanValue(settings.Yili, 8);
  // Takes the longest valid run from the start, so "Zirve\alt" gives "Zirve". The first character
  // can't be a dot or a blank, so ".." gives null and can't end up in the share path.
  const shareName =
    /^[\p{L}\p{N}_$][\p{L}\p{N}_$. -]*$/u.exec(cleanValue(settings.Paylasim, 80))?.[0] ?? null;
  // Without a host or a share name this isn't a path, and backupPath below follows it.
  const sharePath = server.host && shareName && `\\\\${server.host}\\${shareName}`;
  return {
    program: 'zirve',
    folder,
    host: server.host,
    instance: isInstanceName(instance) ? instance : server.instance,
    port: portOf(cleanValue(settings.Port, 8)) ?? server.port,
    sqlMode: cleanValue(settings.SQLMode, 16) || null,
    isServer: /^[01]$/.test(isServer) ? isServer === '1' : null,
    shareName,
    sharePath,
    backupPath: sharePath && `${sharePath}\\${ZIRVE_CLIENT_CONFIG.backupFolder}`,
    year: /^\d{4}$/.test(year) ? Number(year) : null,
    evidencePath,
    foundVia,
  };
}

/** The first path that the file holds: on a drive or, at a terminal, on the main machine. */
const parseZirvePointer = (text: string) => /(?:\b[A-Za-z]:|\\\\[^\\\s"]+)\\[^\r\n"]*/.exec(text)?.[0].trim();

/** The cheaper guesses come first. */
async function* likelyFolders(computer: Computer): AsyncGenerator<[folder: string, foundVia: string]> {
  const { folderName, pointerFile, exeName } = ZIRVE_CLIENT_CONFIG;
  const pointer = `${systemDrive(computer)}\\${folderName}\\${pointerFile}`;
  // An unreadable pointer file counts as empty text, holds no path and just leaves this guess out.
  const pointed = parseZirvePointer((await readSettings(computer, pointer)) ?? '');
  // Resolving drops a trailing backslash, so "C:\zirvenet\" equals the drive guess below and is
  // recognised as already tried.
  if (pointed) yield [win32.resolve(pointed), `${pointer} dosyasındaki klasör yolu`];
  for (const drive of await fixedDrives(computer))
    yield [`${drive}\\${folderName}`, `${drive} sürücüsündeki Zirve klasörü`];
  const shortcuts: string[] = [];
  // The flatMap drops a variable that is unset or empty.
  for (const home of [computer.env.PUBLIC, computer.env.USERPROFILE].flatMap((path) => path || [])) {
    const desktop = win32.join(home, 'Desktop');
    for (const name of await computer.listFiles(desktop))
      if (/\.lnk$/i.test(name)) shortcuts.push(win32.join(desktop, name));
  }
  // The cap bounds how many shortcuts are resolved, however full the desktops are.
  for (const { path, target } of await resolveShortcuts(computer, shortcuts.slice(0, MOST_SHORTCUTS)))
    if (win32.basename(target).toLowerCase() === exeName)
      yield [win32.dirname(target), `${win32.basename(path)} kısayolunun hedefi`];
}

/**
 * Takes the first folder whose settings file can be read. The generator runs on only when the next
 * folder is asked for, so drives and shortcuts aren't looked at once an earlier guess succeeds.
 */
export async function readZirveClientConfig(computer: Computer): Promise<ZirveClientConfig | null> {
  if (computer.platform !== 'win32') return null;
  const tried = new Set<string>();
  for await (const [folder, foundVia] of likelyFolders(computer)) {
    // Windows paths ignore case, so the lower-case form decides whether a folder was tried.
    if (tried.has(folder.toLowerCase())) continue;
    tried.add(folder.toLowerCase());
    const path = win32.join(folder, ZIRVE_CLIENT_CONFIG.configFile);
    const text = await readSettings(computer, path);
    // An empty file is not null: it ends the search too, with a configuration built from no
    // settings.
    if (text !== null) return zirveConfigOf(parseZirveAyarIni(text), folder, path, foundVia);
  }
  return null;
}
