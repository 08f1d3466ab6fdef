/*
 * Finds installed browsers by testing a fixed list of possible paths for the platform. The path in
 * `ZV_TARAYICI` is put ahead of the list, whatever can't be run is dropped, and paths to the same
 * file are reduced to the first.
 */
import { accessSync, constants, realpathSync, statSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const COMMANDS = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'microsoft-edge-stable',
  'microsoft-edge',
];
const MAC_PROGRAMS = ['Google Chrome', 'Microsoft Edge', 'Chromium'];
const WINDOWS_PROGRAMS = [
  'Google\\Chrome\\Application\\chrome.exe',
  'Microsoft\\Edge\\Application\\msedge.exe',
  'Chromium\\Application\\chrome.exe',
];

type Environment = Readonly<Record<string, string | undefined>>;

function candidates(platform: NodeJS.Platform, env: Environment): string[] {
  // Program order outranks folder order. With PATH '/a:/b' the list starts /a/chromium,
  // /b/chromium, /a/chromium-browser. Unset folders are skipped.
  const combine = (folders: (string | undefined)[], programs: readonly string[]) =>
    programs.flatMap((program) => folders.flatMap((folder) => (folder ? [join(folder, program)] : [])));
  switch (platform) {
    case 'win32':
      return combine([env.ProgramFiles, env['ProgramFiles(x86)'], env.LOCALAPPDATA], WINDOWS_PROGRAMS);
    case 'darwin':
      return combine(
        ['/Applications', env.HOME && join(env.HOME, 'Applications')],
        MAC_PROGRAMS.map((name) => `${name}.app/Contents/MacOS/${name}`),
      );
    default:
      // The fixed folders come after all of PATH, for when PATH lacks them.
      return [
        ...combine((env.PATH ?? '').split(delimiter), COMMANDS),
        ...combine(['/usr/bin', '/snap/bin'], COMMANDS),
      ];
  }
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    // Folders can pass the execute check too, so it must also be a file.
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

/** The feature that makes date fields read as the page's language has them, 31.12.2025, whatever the browser's own is. */
export const DATES_OF_PAGE = 'LangAttributeAwareFormControlUI';

/** The installed browsers that may draw the program's windows, each once; `ZV_TARAYICI` names the first by its path. */
export function findBrowsers(
  env: Environment = process.env,
  platform: NodeJS.Platform = process.platform,
): string[] {
  const found = [env.ZV_TARAYICI ?? '', ...candidates(platform, env)].filter(isProgram);
  // Resolving links throws for a missing path, so this must follow the filter.
  const files = found.map((path) => realpathSync(path));
  // If two names link to one file, the earlier is kept, under the path it was found by, not the
  // resolved one.
  return found.filter((path, index) => files.indexOf(realpathSync(path)) === index);
}

/**
 * Undefined when nothing runnable was found.
 */
export const findBrowser = (...where: Parameters<typeof findBrowsers>): string | undefined =>
  findBrowsers(...where)[0];
