import { accessSync, constants, statSync } from 'node:fs';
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
      return [
        ...combine((env.PATH ?? '').split(delimiter), COMMANDS),
        ...combine(['/usr/bin', '/snap/bin'], COMMANDS),
      ];
  }
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

/** The feature that makes date fields read as the page's language has them, 31.12.2025, whatever the browser's own is. */
export const DATES_OF_PAGE = 'LangAttributeAwareFormControlUI';

/** The installed browser that draws the program's windows; `ZV_TARAYICI` names one by its path. */
export function findBrowser(
  env: Environment = process.env,
  platform: NodeJS.Platform = process.platform,
): string | undefined {
  return [env.ZV_TARAYICI ?? '', ...candidates(platform, env)].find(isProgram);
}
