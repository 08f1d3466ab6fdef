// Where GMS.NET on this computer finds its SQL Server.
import { win32 } from 'node:path';
import type { GmsClientConfig } from '#shared/contracts/kaynak/ortam.ts';
import {
  isInstanceName,
  portOf,
  type ServerText,
  splitServerText,
} from '#shared/kaynak/ortam/server-names.ts';
import { decodeEntities } from '#shared/text/xml-entities.ts';
import { type Computer, driveKind, readSettings, systemDrive } from './computer.ts';

/** The folders and file names are assumed; no installation has confirmed them. */
const GMS_CLIENT_CONFIG = {
  folders: ['MikroKom\\GMS.NET', 'GMS.NET', 'GMSNET'],
  pointerFile: 'surucu.txt',
  settingsFile: 'GMSNET\\Ayarlar.xml',
  secretPattern: /pass|pwd|parola|[sş]ifre|secret|token|user|kullan|^uid$/i,
  candidatePattern:
    /server|sunucu|host|makine|data\s*source|instance|[oö]rnek|(?<!re|ex|im)port|veritaban|database|catalog/i,
  /** Servers for mail, updates and the like. */
  otherServerPattern:
    /mail|smtp|pop3|imap|ftp|proxy|vekil|web|http|update|g[uü]ncelle|lisans|licen[cs]e|yede[kğg]|backup|sms|fat[uû]ra|timeout/i,
};

/**
 * Brings the different keys of a connection string down to two names that candidatePattern
 * accepts; "address" alone would not pass it.
 */
const CONNECTION_KEYS = new Map([
  ['data source', 'datasource'],
  ['server', 'datasource'],
  ['address', 'datasource'],
  ['initial catalog', 'database'],
  ['database', 'database'],
]);

type Setting = [name: string, value: string];

const isSecret = (name: string) => GMS_CLIENT_CONFIG.secretPattern.test(name);

/** A connection string counts by its parts: whole, it would be taken for a server's name. */
function settingsIn(name: string, raw = ''): Setting[] {
  // Judged by the name before the value is looked at, so a secret never becomes a setting.
  if (isSecret(name)) return [];
  const value = decodeEntities(raw).trim();
  if (!/(?:data\s*source|server|initial\s*catalog)\s*=/i.test(value)) return [[name, value]];
  // A quoted value, such as a password, may hold semicolons.
  return [...value.matchAll(/([^;=]+)=\s*("[^"]*"|'[^']*'|[^;]*)/g)].flatMap(
    ([, key = '', part = '']): Setting[] => {
      // Parts with other keys, the password among them, are dropped here. "Data Source=HOST,1500"
      // becomes the setting datasource with the value HOST,1500.
      const known = CONNECTION_KEYS.get(key.trim().toLowerCase());
      return known ? [[known, part.trim()]] : [];
    },
  );
}

/**
 * Goes through the text twice, first for attributes and then for the text of elements. As the
 * first valid value counts, attributes win over element text.
 */
function* settingsOf(xml: string): Generator<Setting> {
  for (const [, tag = '', rest = ''] of xml.matchAll(
    /<([^\s<>/?!]+)((?:\s+[^\s=<>]+\s*=\s*(?:"[^"]*"|'[^']*'))+)\s*\/?>/g,
  )) {
    if (isSecret(tag)) continue;
    const found = [...rest.matchAll(/([^\s=]+)\s*=\s*(["'])(.*?)\2/gs)];
    // Names are put in lower case so that connectionString is found however it is written.
    const attributes = new Map(found.map(([, name = '', , value = '']) => [name.toLowerCase(), value]));
    const named = attributes.get('key') ?? attributes.get('name');
    // An element with a key or name is one setting under that name: key="Sunucu" value="ANA\GMS"
    // gives Sunucu with ANA\GMS. Without either, each attribute is a setting by itself.
    if (named === undefined) for (const [name, value] of attributes) yield* settingsIn(name, value);
    else for (const holder of ['value', 'connectionstring']) yield* settingsIn(named, attributes.get(holder));
  }
  // The text may hold no tag and the closing tag must match, so only elements without children are
  // taken.
  for (const [, name = '', text] of xml.matchAll(/<([^\s<>/?!]+)(?:\s[^<>]*)?>([^<]*)<\/\1>/g))
    yield* settingsIn(name, text);
}

/** The first valid value of each field counts. A file that declares entities isn't read at all. */
export function scanGmsSettingsXml(xml: string): ServerText & { database: string | null } {
  const scan: ReturnType<typeof scanGmsSettingsXml> = {
    host: null,
    instance: null,
    port: null,
    database: null,
  };
  if (/<!(?:DOCTYPE|ENTITY)/i.test(xml)) return scan;
  for (const [name, whole] of settingsOf(xml)) {
    const value = whole.slice(0, 200);
    const { candidatePattern, otherServerPattern } = GMS_CLIENT_CONFIG;
    // The second pattern has the last word: MailServer and ServerTimeout both look like a server's
    // name, yet are skipped.
    if (!candidatePattern.test(name) || otherServerPattern.test(name)) continue;
    // The special names are tested before the general one, since a name like ServerPort would also
    // pass as a server. An invalid value gives null and leaves the field open: after Port 99999,
    // SqlPort 1433 still fills it.
    if (/port/i.test(name)) scan.port ??= portOf(value);
    else if (/veritaban|database|catalog/i.test(name))
      scan.database ??= /^[\p{L}\p{N} _$#@.-]{1,128}$/u.test(value) ? value : null;
    else if (/instance|[oö]rnek/i.test(name)) scan.instance ??= isInstanceName(value) ? value : null;
    else {
      // One text may name host, instance and port together, as ANA\GMS or HOST,1500 do. Fields
      // that are already filled keep their value.
      const { host, instance, port } = splitServerText(value);
      scan.host ??= host;
      scan.instance ??= instance;
      scan.port ??= port;
    }
  }
  return scan;
}

const gmsProgramDirs = (computer: Computer) =>
  [computer.env['ProgramFiles(x86)'], computer.env.ProgramFiles, systemDrive(computer)].flatMap((root) =>
    root ? GMS_CLIENT_CONFIG.folders.map((folder) => `${root}\\${folder}`) : [],
  );

/**
 * Takes a letter followed by a colon, or one that stands alone: "d:\x" and "D" both give D, while
 * "Data" gives nothing.
 */
const parseGmsPointer = (text: string) => /^\s*([A-Z])(?::|\s*$)/i.exec(text)?.[1]?.toUpperCase();

export async function readGmsClientConfig(computer: Computer): Promise<GmsClientConfig | null> {
  if (computer.platform !== 'win32') return null;
  // The first folder with a pointer file decides; the later ones aren't tried, even if its
  // settings can't be read.
  for (const folder of gmsProgramDirs(computer)) {
    const evidencePath = win32.join(folder, GMS_CLIENT_CONFIG.pointerFile);
    const pointer = await readSettings(computer, evidencePath);
    if (pointer === null) continue;
    // Scanning an empty text gives the result with all its fields null.
    const empty = { ...scanGmsSettingsXml(''), folder, evidencePath, verified: 'dogrulanmali' as const };
    const letter = parseGmsPointer(pointer);
    // Without a drive letter the settings can't be found, but the result still shows that the
    // pointer file exists.
    if (!letter) return { ...empty, driveKind: 'bilinmiyor' };
    const onDrive = { ...empty, driveKind: await driveKind(computer, `${letter}:`) };
    const path = `${letter}:\\${GMS_CLIENT_CONFIG.settingsFile}`;
    const xml = await readSettings(computer, path);
    // The evidence is the pointer file until the settings have been read; then folder and
    // evidencePath move on to the settings file.
    return xml === null
      ? onDrive
      : { ...onDrive, ...scanGmsSettingsXml(xml), folder: win32.dirname(path), evidencePath: path };
  }
  return null;
}
