import { win32 } from 'node:path';
import { windowsProgram } from '#shell/desktop/windows-programs.ts';
import type { ShareSystem } from '../../../runtime/platform/share-system.ts';

const APP_PATH = 'Microsoft\\Windows\\CurrentVersion\\App Paths\\OUTLOOK.EXE';
const OUTLOOK_REGISTRY_KEYS = [
  `HKCU\\SOFTWARE\\${APP_PATH}`,
  `HKLM\\SOFTWARE\\${APP_PATH}`,
  `HKLM\\SOFTWARE\\WOW6432Node\\${APP_PATH}`,
];
const REGISTRY_TIMEOUT_MS = 3000;

/** A key's default value, out of what `reg query` prints. */
const parseRegistryDefault = (output: string): string | undefined =>
  /[ \t]REG_(?:EXPAND_)?SZ[ \t]+(\S.*)/
    .exec(output)?.[1]
    ?.trimEnd()
    .replace(/^"|"$/g, '')
    .replace(/%([^%]+)%/g, (whole, name: string) => process.env[name] ?? whole);

/** Outlook attaches a file by itself, which no mail link can ask for. */
export async function findOutlookPath({
  platform,
  execFile,
  fileExists,
}: ShareSystem): Promise<string | null> {
  if (platform !== 'win32') return null;
  for (const key of OUTLOOK_REGISTRY_KEYS) {
    // A key that isn't there fails the query.
    const answer = await execFile(windowsProgram('reg.exe'), ['query', key, '/ve'], {
      timeoutMs: REGISTRY_TIMEOUT_MS,
    }).catch(() => null);
    const path = answer && parseRegistryDefault(answer.stdout);
    if (path && win32.basename(path).toLowerCase() === 'outlook.exe' && fileExists(path)) return path;
  }
  return null;
}
