/** The self-check to run in place of ordinary work. */
export type SmokeMode = 'off' | 'basic' | 'full' | 'kaynak';

/** The shares of a full self-check: the screens in the smallest window, in the dark, and the scenarios. */
export const SMOKE_PARTS = ['dar', 'koyu', 'senaryolar'] as const;

export type SmokePart = (typeof SMOKE_PARTS)[number];

/** Every item of a list whose place leaves this rest when it is divided: neighbours, often alike, go to different shares. */
export interface SmokeShare {
  rest: number;
  of: number;
}

/** What the program was asked for when it was started. */
export interface CommandLine {
  /** Replaces the standard data folder. */
  dataDir?: string;
  smoke: SmokeMode;
  /** The screens that the self-check visits. */
  smokeRoutes: string[];
  /** The only scenarios that the self-check plays; all of its mode without it. */
  smokeScenarios?: string[];
  /** The only share that the self-check does; the others run beside it in programs of their own. */
  smokePart?: SmokePart | undefined;
  /** What it does of that part's screens or scenarios; all of them without it. */
  smokeShare?: SmokeShare;
  /** Describes the real data source of a self-check. */
  kaynakConfig?: string;
  fabrikaSifirla?: true;
  fabrikaDevam?: true;
  /** The token with which a confirmed factory reset goes on after the restart. */
  fabrikaUygula?: string;
}

const SHARE = /^(\d)\/([1-9])$/;
const RESET_TOKEN = /^[0-9a-f]{64}$/;

/** Shells and shortcuts leave the quotes of a path in place. */
export const unquoted = (text: string) => text.trim().replace(/^"|"$/g, '').trim();

/** A later option overrides an earlier one; what the program doesn't know is passed over. */
export function parseArgs(args: readonly string[]): CommandLine {
  const options: CommandLine = { smoke: 'off', smokeRoutes: [] };
  for (const arg of args) {
    const nameEnd = arg.indexOf('=') + 1 || arg.length;
    const value = arg.slice(nameEnd);
    const path = unquoted(value);
    switch (arg.slice(0, nameEnd)) {
      case '--data-dir=':
        if (path) options.dataDir = path;
        break;
      case '--smoke-test':
      case '--smoke-test=':
        options.smoke = value === 'full' || value === 'kaynak' ? value : 'basic';
        break;
      case '--smoke-routes=':
        options.smokeRoutes = routesOf(value);
        break;
      case '--smoke-scenarios=':
        options.smokeScenarios = value.split(',').map((code) => code.trim());
        break;
      case '--smoke-part=':
        options.smokePart = SMOKE_PARTS.find((part) => part === value);
        break;
      case '--smoke-share=': {
        const [, rest, of] = SHARE.exec(value) ?? [];
        if (of) options.smokeShare = { rest: Number(rest), of: Number(of) };
        break;
      }
      case '--kaynak-gercek=':
        if (path) options.kaynakConfig = path;
        break;
      case '--fabrika-sifirla':
        options.fabrikaSifirla = true;
        break;
      case '--fabrika-sifirla-devam':
        options.fabrikaDevam = true;
        break;
      case '--fabrika-sifirla-uygula=':
        if (RESET_TOKEN.test(path)) options.fabrikaUygula = path;
        break;
    }
  }
  return options;
}

/** Screens of the temporary company are written "gecici:/…". */
const routesOf = (list: string) =>
  list
    .split(',')
    .map((route) => route.trim())
    .filter((route) => /^(gecici:)?\//.test(route));

/** What the next start is to do about a factory reset. */
export interface RestartWish {
  token?: string;
  devamOnayli?: boolean;
}

/**
 * How to start the program again as it was started; `argv` begins with the program file. A portable program
 * unpacks itself for each run: its own file is the one to start, not the unpacked copy.
 */
export function yenidenBaslatSecenekleri(
  env: NodeJS.ProcessEnv,
  argv: readonly string[],
  execPath: string,
  { token, devamOnayli = false }: RestartWish = {},
): { execPath: string; args: string[] } {
  const portable = env.PORTABLE_EXECUTABLE_FILE;
  const args = argv.slice(1).filter((arg) => !arg.startsWith('--fabrika-sifirla'));
  if (token) args.push(`--fabrika-sifirla-uygula=${token}`);
  if (devamOnayli) args.push('--fabrika-sifirla-devam');
  return { execPath: portable?.trim() ? portable : execPath, args };
}
