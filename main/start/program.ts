import type { MainWindow, Shell, WindowCrash } from '#shell/types.ts';
import { createOpenFileQueue, type OpenFileRequest } from '../files/open-file-queue.ts';
import { respondPreview } from '../files/preview-tokens.ts';
import { registerIpc } from '../router/ipc.ts';
import type { DataPaths } from '../runtime/data-paths.ts';
import type { Logger } from '../runtime/log/logger.ts';
import type { PlatformAdapters } from '../runtime/platform/platform.ts';
import { resetIsDue } from '../yonetim/factory-reset/due.ts';
import { korunanYollariTopla, type SifirlamaOrtami } from '../yonetim/factory-reset/roots.ts';
import { resolveHelpDir } from '../yonetim/help/booklet-folder.ts';
import { respondHelp } from '../yonetim/help/booklet-route.ts';
import { checkUpdatesFromMenu } from '../yonetim/updates/menu-check.ts';
import { type ResetRestart, restartForReset, restartWithInstaller, shutdown } from './closing.ts';
import {
  type CommandLine,
  type RestartWish,
  type SmokeMode,
  yenidenBaslatSecenekleri,
} from './command-line.ts';
import { keepCompiledCode } from './compiled-code.ts';
import type { Core } from './core.ts';
import { navigateWhenReady } from './navigate.ts';
import { findOpenFileRequest } from './open-file.ts';
import { createReloadOffer } from './reload-offer.ts';
import { firstScreenShown } from './window/first-screen.ts';
import { createMainWindow, warmUpWindow } from './window/main-window.ts';
import { buildAppMenu } from './window/menu/app-menu.ts';

/** Leaves the user time to read where his backup is. */
const RESET_NOTICE_MS = 5000;
/** The first screen gets its answers before the jobs that are due take the main thread. */
const FIRST_JOBS_AFTER_MS = 1000;

/** The log's line about the start; `npm run bench` waits for it. */
export const FIRST_SCREEN_SHOWN = 'İlk ekran açıldı.';

/** What a self-check drives the program with. */
export interface SmokeRun {
  mode: Exclude<SmokeMode, 'off'>;
  shell: Shell;
  window: MainWindow;
  core: Core;
  /** The window's console errors since its start; it grows. */
  consoleErrors: readonly string[];
}

export interface ProgramParts {
  shell: Shell;
  /** Begins with the program file. */
  argv: readonly string[];
  options: CommandLine;
  paths: DataPaths;
  appDataDir: string;
  logger: Logger;
  appVersion: string;
  /** Running from its sources. */
  development: boolean;
  /** The folder of the window's built files. */
  rendererDir: string;
  /** Replaces what the run really has. */
  platform?: Partial<PlatformAdapters>;
  /** Gives the self-check's verdict. */
  runSmoke(run: SmokeRun): Promise<boolean>;
  exit(code: number): void;
}

/** The program from its start to its orderly end. */
export class Program {
  readonly #parts: ProgramParts;
  readonly #openFiles = createOpenFileQueue();
  #smokePassed = false;
  #startFailed = false;
  readonly #offerReload: (detail: string) => Promise<void>;
  #core: Core | null = null;
  #window: MainWindow | null = null;
  /** A confirmed factory reset: whichever way the program ends, it starts again and resets the data before it opens it. */
  #reset: ResetRestart | null = null;
  /** The end starts the program or its installer by itself: one more start would get in its way. */
  #startsAgain = false;
  /** Set from the first wish to end the program; every further one waits for the same end. */
  #end: Promise<void> | null = null;

  constructor(parts: ProgramParts) {
    this.#parts = parts;
    this.#offerReload = createReloadOffer(parts.shell.dialogs, parts.logger, () => this.#window);
  }

  get #inSmoke(): boolean {
    return this.#parts.options.smoke !== 'off';
  }

  async run(): Promise<void> {
    const { shell, paths, options, logger, development, exit } = this.#parts;
    try {
      if (!(await shell.lockSingleInstance((args) => this.#receiveSecondStart(args)))) return exit(0);
      if (!this.#inSmoke && resetIsDue(options, paths) && !(await this.#passReset())) return;
      await this.#start(warmUpWindow(shell, { show: !this.#inSmoke, isDev: development }));
    } catch (error) {
      // When the user closes the window before it stands, the program ends as it was asked to.
      if (this.#end) return;
      const { logStartFailure, showStartFailure } = await import('./start-failure.ts');
      logStartFailure(error, logger);
      this.#startFailed = true;
      if (!this.#inSmoke) await showStartFailure(error, { shell, paths, logger });
      await this.quit();
    }
  }

  get #resetEnvironment(): SifirlamaOrtami {
    const { shell, paths, appDataDir, options } = this.#parts;
    const korunanYollar = korunanYollariTopla([shell.documentsDir]);
    return { paths, appDataDir, override: options.dataDir, korunanYollar };
  }

  /** What a factory reset asks of a start, before the data is opened; false when the program ends for it. */
  async #passReset(): Promise<boolean> {
    const { shell, logger, options, appVersion: surum, exit } = this.#parts;
    const reset = { shell, logger, options, surum, ortam: this.#resetEnvironment };
    const startAgain = (wish: RestartWish) => this.#startAgain(wish);
    let exitCode = 0;
    if (options.fabrikaSifirla) {
      const { komutSatiriSifirlamaAkisi } = await import('../yonetim/factory-reset/command-line/flow.ts');
      exitCode = await komutSatiriSifirlamaAkisi({
        ...reset,
        yenidenBaslat: (token) => startAgain({ token }),
      });
    } else {
      const { resetAtStart } = await import('../yonetim/factory-reset/at-start.ts');
      const devamIcinYenidenBaslat = () => startAgain({ devamOnayli: true });
      if (await resetAtStart({ ...reset, devamIcinYenidenBaslat })) return !this.#end;
    }
    if (this.#end) return false;
    await shell.close();
    exit(exitCode);
    return false;
  }

  #startAgain(wish: RestartWish): void {
    const { shell, argv } = this.#parts;
    shell.relaunch(yenidenBaslatSecenekleri(process.env, argv, process.execPath, wish));
  }

  async #start(browserReady: Promise<number | null>): Promise<void> {
    const { shell, options, argv, logger, development, rendererDir } = this.#parts;
    const core = await this.#openCore();
    if (!core) return;
    const dataReady = performance.now();
    this.#core = core;
    // The first screen asks for the key store, which some systems take half a second to open.
    shell.secrets.available();
    const helpDir = resolveHelpDir();
    const window = await createMainWindow(shell, {
      rendererDir,
      dynamicRoutes: [
        (path) => respondHelp(path, helpDir),
        async (path) => respondPreview(path, core.deps.previews, core.deps.files),
      ],
      isDev: development,
      show: !this.#inSmoke,
      onBridgeCall: registerIpc(core.router, logger),
    });
    if (this.#end) return;
    this.#window = window;
    this.#installMenu(window, core, helpDir);
    const consoleErrors = this.#watch(window);
    this.#handleOpenFile(findOpenFileRequest(argv.slice(1)) ?? this.#openFiles.peek());
    if (await firstScreenShown(window))
      logger.info(
        FIRST_SCREEN_SHOWN,
        `${Math.round(performance.now())} ms (veri ${Math.round(dataReady)}, tarayıcı ${Math.round((await browserReady) ?? 0)})`,
      );
    await core.loadServices();
    if (this.#end) return;
    setTimeout(() => this.#end ?? core.yonetim.scheduler.start(), FIRST_JOBS_AFTER_MS).unref();
    if (options.smoke !== 'off')
      await this.#runSmoke({ mode: options.smoke, shell, window, core, consoleErrors });
  }

  async #openCore(): Promise<Core | null> {
    const { paths, appVersion, development } = this.#parts;
    if (!development) void keepCompiledCode(paths.windowDir, appVersion);
    // The largest part of the program is read while the window comes up.
    const { openCore } = await import('./open-core.ts');
    if (this.#end) return null;
    return openCore({
      ...this.#parts,
      inSmoke: this.#inSmoke,
      openFiles: this.#openFiles,
      emit: (event, payload) => this.#window?.send(event, payload),
      isAppFocused: () => this.#window?.focused ?? false,
      installAfterExit: (installer) => {
        this.#startsAgain = true;
        void this.#endWith(() => restartWithInstaller(installer, { ...this.#parts, core: this.#core }));
      },
      fabrikaSifirla: {
        ...this.#resetEnvironment,
        yenidenBaslat: (reset) => {
          if (this.#inSmoke) return;
          this.#reset = reset;
          this.#startsAgain = true;
          setTimeout(() => this.quit(), RESET_NOTICE_MS);
        },
      },
    });
  }

  #installMenu(window: MainWindow, core: Core, helpDir: string | undefined): void {
    const { development: isDev, ...parts } = this.#parts;
    const { updates } = core.yonetim;
    const { dialogs } = parts.shell;
    window.setMenu(
      buildAppMenu({
        ...parts,
        window,
        isDev,
        helpDir,
        quit: () => window.askToClose(),
        checkUpdates: () => checkUpdatesFromMenu({ updates, sessions: core.sessions, window, dialogs }),
      }),
    );
  }

  /** What goes wrong in the window stands in the log; gives its console errors, which grow. */
  #watch(window: MainWindow): readonly string[] {
    const consoleErrors: string[] = [];
    window.onPageError((text) => {
      consoleErrors.push(text);
      this.#parts.logger.error('Pencerede hata oluştu.', text);
    });
    window.onCrashed((crash) => this.#reportLostProcess(crash));
    window.onClosed(() => this.quit());
    return consoleErrors;
  }

  #reportLostProcess({ process, reason, exitCode }: WindowCrash): void {
    if (reason === 'clean-exit') return;
    this.#parts.logger.error('Yardımcı süreç beklenmedik biçimde kapandı (child-process-gone).', {
      process,
      reason,
      exitCode,
    });
    // Without its browser the window is gone too, and the program ends.
    if (process === 'renderer' && reason !== 'killed')
      this.offerReload('Programın yardımcı süreçlerinden biri beklenmedik biçimde kapandı.');
  }

  /** For failures that leave the program running but its window in doubt. */
  async offerReload(detail: string): Promise<void> {
    if (this.#window && !this.#inSmoke && !this.#end) await this.#offerReload(detail);
  }

  async #runSmoke(run: SmokeRun): Promise<void> {
    try {
      this.#smokePassed = await this.#parts.runSmoke(run);
    } catch (error) {
      this.#parts.logger.error('Smoke testi başlatılamadı.', error);
    }
    await this.quit();
  }

  /** `args` begins with the other start's program file. */
  #receiveSecondStart(args: readonly string[]): void {
    const { shell } = this.#parts;
    if (this.#end) {
      // This instance is past opening anything: the other start gets its turn once the data is closed.
      if (!this.#startsAgain) shell.relaunch({ execPath: process.execPath, args });
    } else if (args.includes('--fabrika-sifirla')) {
      shell.dialogs.messageBox({
        kind: 'info',
        title: 'Fabrika ayarlarına sıfırla',
        message:
          'Zevra zaten açık. Fabrika ayarlarına sıfırlama komut satırından yalnız program kapalıyken başlatılır; programı kapatıp komutu yeniden çalıştırın. Giriş yapabiliyorsanız Yönetim > Ayarlar ve Hesabım > Veri ve sıfırlama sekmesindeki bölümü kullanabilirsiniz.',
        buttons: ['Tamam'],
      });
    } else {
      this.#window?.focus();
      this.#handleOpenFile(findOpenFileRequest(args.slice(1)));
    }
  }

  #handleOpenFile(request: OpenFileRequest | null): void {
    if (!request) return;
    this.#openFiles.set(request);
    this.#parts.logger.info('Dosya ilişkilendirmesiyle açma isteği alındı.', { kind: request.kind });
    const window = this.#window;
    // The screen may stand already: then only the event tells it of the file.
    if (window)
      navigateWhenReady(window, request.route).then((shown) => shown && window.send('file.opened', {}));
  }

  /** Ends the program in order; completes when the data is closed. */
  quit(): Promise<void> {
    return this.#endWith(async () => {
      // A start that failed has changed nothing that needs saving, and its services may never have stood.
      if (this.#core && !this.#startFailed) await shutdown(this.#core, this.#parts.logger);
    });
  }

  #endWith(closing: () => Promise<void>): Promise<void> {
    this.#end ??= Promise.resolve().then(async () => {
      // The window goes first: whatever is still typed into it would be lost.
      this.#window?.close().catch(() => {});
      if (this.#reset) await restartForReset(this.#reset, { ...this.#parts, core: this.#core });
      else await closing();
      await this.#parts.shell.close();
      this.#parts.exit(this.#startFailed || (this.#inSmoke && !this.#smokePassed) ? 1 : 0);
    });
    return this.#end;
  }
}
