import { spawn } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Duplex } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import { DATES_OF_PAGE, findBrowsers } from '../browser.ts';
import type { Size } from '../types.ts';
import { Connection, EngineClosedError, type Session } from './connection.ts';
import { isLockedByAnother, prepareProfile, unlockProfile } from './profile.ts';

export interface EngineOptions {
  title: string;
  size: Size;
  backgroundColor: string;
  /** false draws into memory only. */
  show: boolean;
  /** Kept between runs; without one the window forgets everything when it closes. */
  profileDir?: string;
  /** Which hosts the engine itself may reach: none, this computer (a development server) or all. */
  network: 'yok' | 'yerel' | 'acik';
  developerTools?: boolean;
  /** Out of sight until its page is painted. Window managers of Linux would not leave it there. */
  offScreen?: boolean;
}

const OFF_SCREEN = -32_000;
const startsOffScreen = ({ show, offScreen = show && process.platform !== 'linux' }: EngineOptions) =>
  offScreen;

/** A running browser that shows one window with one page. */
export interface Engine {
  readonly root: Session;
  session(id: string): Session;
  readonly page: { session: Session; targetId: string };
  readonly pageClosed: Promise<void>;
  /** The window was started out of sight; where it really stands depends on the display's scale. */
  readonly isOffScreen: boolean;
  /** Gives the exit code. The engine also ends when the program does, however that happens: its pipe then closes. */
  readonly exited: Promise<number | null>;
  close(): Promise<void>;
}

/**
 * The engine knows no scheme but the web's, so the program's own pages stand at a web address that no server can
 * have (RFC 6761 keeps ".invalid" free).
 */
export const PAGE_ORIGIN = 'https://app.zv.invalid';

const FLAGS = [
  '--remote-debugging-pipe',
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-extensions',
  '--disable-sync',
  '--disable-default-apps',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-breakpad',
  '--disable-search-engine-choice-screen',
  '--hide-crash-restore-bubble',
  // The program's own pages keep no passwords, so the system's key ring need not be asked for.
  '--password-store=basic',
  '--use-mock-keychain',
  '--lang=tr',
];
const FEATURES_OFF = [
  'Translate',
  'MediaRouter',
  'OptimizationHints',
  'CalculateNativeWinOcclusion',
  // A process kept ready for a next page, which a window of the program doesn't open.
  'SpareRendererForSitePerProcess',
];
/** Every request waits for the engine's network part. Where no host is reached it needs no process of its own. */
const NO_NETWORK_PROCESS = 'NetworkServiceInProcess2';
/** Without it the engine warns of host rules, and of a missing sandbox, in a bar above the page. */
const NO_WARNING_BAR = '--test-type';
const noHosts = (exceptions = '') => [
  '--no-proxy-server',
  `--host-resolver-rules=MAP * ~NOTFOUND${exceptions}`,
  NO_WARNING_BAR,
];
const NETWORK_FLAGS = {
  yok: noHosts(),
  yerel: noHosts(', EXCLUDE localhost, EXCLUDE 127.0.0.1'),
  acik: [],
};
/** An engine that still ends holds its folder for a moment, and a new one then gives up at once. */
const START_TRIES = 10;
const START_PAUSE_MS = 300;
const CLOSE_TIMEOUT_MS = 3000;
/** Under a policy against remote debugging a browser starts and never answers; a slow computer needs half of this. */
const START_WAIT_MS = 30_000;
const SILENT = Symbol('the browser runs and gives no answer');
const POLICY_ADVICE =
  'Tarayıcı programa yanıt vermedi; kurumunuzun tarayıcı ilkesi uzaktan hata ayıklamayı ya da geliştirici araçlarını kapatmış olabilir. Bilgi işlem sorumlunuzdan RemoteDebuggingAllowed ve DeveloperToolsAvailability ilkelerinde izin vermesini isteyin ya da bu ilkelere bağlı olmayan bir Chromium, Chrome veya Edge kurun.';

/** No window can be drawn, so the reason must be told in another way. */
export class NoBrowserError extends Error {}

function engineArguments(options: EngineOptions, profileDir: string): string[] {
  const { title, size, show, network } = options;
  const features = [DATES_OF_PAGE, ...(network === 'acik' ? [] : [NO_NETWORK_PROCESS])];
  return [
    ...FLAGS,
    `--enable-features=${features.join()}`,
    `--disable-features=${FEATURES_OFF.join()}`,
    ...NETWORK_FLAGS[network],
    `--user-data-dir=${profileDir}`,
    // Otherwise Linux and macOS keep it elsewhere, out of reach of whoever deletes the profile.
    `--disk-cache-dir=${join(profileDir, 'Onbellek')}`,
    `--window-size=${size.width},${size.height}`,
    `--class=${title}`,
    ...(startsOffScreen(options) ? [`--window-position=${OFF_SCREEN},${OFF_SCREEN}`] : []),
    ...(show ? [] : ['--headless=new']),
    // The engine refuses to run its sandbox for root.
    ...(process.getuid?.() === 0 ? ['--no-sandbox', NO_WARNING_BAR] : []),
    // An engine with a network would ask for that address, and the office's proxy for a password.
    `--app=${network === 'acik' ? 'data:text/html,' : PAGE_ORIGIN}`,
  ];
}

function launch(browser: string, args: readonly string[]) {
  const child = spawn(browser, args, {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    // Ctrl+C in a terminal is the program's to answer: it saves before its window goes.
    detached: process.platform !== 'win32',
    env: { ...process.env, LANGUAGE: 'tr' },
  });
  const exited = new Promise<number | null>((resolve) => {
    child.on('exit', resolve);
    child.on('error', () => resolve(null));
  });
  const [, , , output, input] = child.stdio;
  if (!(output instanceof Duplex && input instanceof Duplex)) throw new Error(`Açılamadı: ${browser}`);
  return { connection: new Connection(output, input), exited, kill: () => child.kill('SIGKILL') };
}

/** The window opens at the address of the program's pages, so that their process is ready; nothing is fetched from there. */
function showBlank(
  session: Session,
  frameId: string,
  { title, backgroundColor }: Pick<EngineOptions, 'title' | 'backgroundColor'>,
): void {
  const html = `<title>${title}</title><body style="background:${backgroundColor}">`;
  // The page may already be on its way to the next one.
  for (const sent of [
    session.send('Page.stopLoading'),
    session.send('Page.setDocumentContent', { frameId, html }),
  ])
    sent.catch(() => {});
}

/** The browser's print window: the page that it draws is one of its own. */
const PRINT_WINDOW = /^(chrome|edge):\/\/print\//;

/** Gives the window's page. Any further page or tool window that the user gets to open is closed at once. */
function findPage(
  connection: Connection,
  { network, developerTools = false, ...look }: EngineOptions,
): Promise<Engine['page']> {
  const { root } = connection;
  const close = (targetId: string) => void root.send('Target.closeTarget', { targetId }).catch(() => {});
  const isAllowed = (url: string) =>
    network === 'acik' || PRINT_WINDOW.test(url) || (url.startsWith('devtools:') && developerTools);
  /** What the browser itself opens tells its address only once it runs. */
  const unnamed = new Set<string>();
  root.on('Target.targetInfoChanged', ({ targetInfo: { targetId, url } }) => {
    if (url && unnamed.delete(targetId) && !isAllowed(url)) close(targetId);
  });
  return new Promise((resolve, reject) => {
    let found = false;
    root.on('Target.attachedToTarget', ({ sessionId, targetInfo: { targetId, type, url } }) => {
      if (type === 'page' && !found) {
        found = true;
        const session = connection.session(sessionId);
        showBlank(session, targetId, look);
        resolve({ session, targetId });
        return;
      }
      const isUnnamed = type === 'other' && !url;
      if (isUnnamed) unnamed.add(targetId);
      if (!isUnnamed && !isAllowed(url)) close(targetId);
      // After the other listeners, which set the page up before it moves.
      else
        queueMicrotask(() =>
          connection
            .session(sessionId)
            .send('Runtime.runIfWaitingForDebugger')
            .catch(() => {}),
        );
    });
    const filter = [{ type: 'page' }, { type: 'other' }];
    root.send('Target.setDiscoverTargets', { discover: true, filter }).catch(reject);
    root
      .send('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
        filter,
      })
      .catch(reject);
  });
}

/** null when the browser ended at once. */
async function tryStart(
  browser: string,
  options: EngineOptions,
  waitMs: number,
): Promise<Engine | typeof SILENT | null> {
  const profileDir = options.profileDir ?? mkdtempSync(join(tmpdir(), 'zevra-pencere-'));
  prepareProfile(profileDir, options.network === 'acik');
  // Without a pause where none is needed: the program reads its code next, and the browser starts meanwhile.
  if (isLockedByAnother(profileDir)) await unlockProfile(profileDir);
  const { connection, exited, kill } = launch(browser, engineArguments(options, profileDir));
  const { root } = connection;
  const forgotten = exited
    .then(async () => {
      if (!options.profileDir) await rm(profileDir, { recursive: true, force: true, maxRetries: 5 });
    })
    .catch(() => {});

  const page = await Promise.race([
    findPage(connection, options),
    exited.then(() => null),
    wait<typeof SILENT>(waitMs, SILENT, { ref: false }),
  ]).catch((error) => {
    if (error instanceof EngineClosedError) return null;
    throw error;
  });
  if (!page) return null;
  if (page === SILENT) {
    kill();
    await forgotten;
    return SILENT;
  }
  const detached = new Promise<void>((resolve) => {
    root.on('Target.detachedFromTarget', ({ sessionId }) => sessionId === page.session.id && resolve());
  });
  return {
    root,
    session: (id) => connection.session(id),
    page,
    exited,
    isOffScreen: startsOffScreen(options),
    pageClosed: Promise.race([detached, exited.then(() => {})]),
    async close() {
      root.send('Browser.close').catch(() => {});
      const ended = await Promise.race([
        exited.then(() => true),
        wait(CLOSE_TIMEOUT_MS, false, { ref: false }),
      ]);
      if (!ended) kill();
      await forgotten;
    },
  };
}

/** Browsers that never answered are not waited for a second time. */
const silentBrowsers = new Set<string>();

async function startWith(browser: string, options: EngineOptions, waitMs: number): Promise<Engine | null> {
  for (let tries = 0; tries < START_TRIES && !silentBrowsers.has(browser); tries++) {
    const engine = await tryStart(browser, options, waitMs);
    if (engine === SILENT) silentBrowsers.add(browser);
    else if (engine) return engine;
    else await wait(START_PAUSE_MS);
  }
  return null;
}

/** Takes the first of the browsers that lets itself be steered. */
export async function startEngine(
  options: EngineOptions,
  { browsers = findBrowsers(), waitMs = START_WAIT_MS } = {},
): Promise<Engine> {
  if (!browsers.length)
    throw new NoBrowserError('Pencereyi çizecek bir tarayıcı bulunamadı. Chromium, Chrome ya da Edge kurun.');
  for (const browser of browsers) {
    const engine = await startWith(browser, options, waitMs);
    if (engine) return engine;
  }
  const advice = browsers.some((browser) => silentBrowsers.has(browser)) ? ` ${POLICY_ADVICE}` : '';
  throw new NoBrowserError(`Pencere açılamadı: ${browsers.join(', ')}.${advice}`);
}
